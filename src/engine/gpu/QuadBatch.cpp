#include "engine/gpu/QuadBatch.h"

#include "engine/base/Common.h"

namespace engine {

namespace {

constexpr float Cell = 36;       // canvas units; the grid repeats every 32 columns and 64 rows
constexpr size_t LookBack = 48;  // draws that a quad may join past

uint32_t Byte(float value) {
    return uint32_t(Clamp01(value) * 255 + 0.5f);
}

QuadVertex Between(const QuadVertex& a, const QuadVertex& b, float t) {
    QuadVertex v = a;
    v.position = glm::mix(a.position, b.position, t);
    v.uv = glm::mix(a.uv, b.uv, t);
    if (a.color == b.color) return v;
    v.color = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        float from = float(a.color >> shift & 255), to = float(b.color >> shift & 255);
        v.color |= uint32_t(from + (to - from) * t + 0.5f) << shift;
    }
    return v;
}

// Cuts a convex outline at one side of the clip; returns the new count of corners.
int CutAt(const QuadVertex* from, int count, QuadVertex* to, int axis, float limit, float sign) {
    int kept = 0;
    for (int i = 0; i < count; ++i) {
        const QuadVertex &a = from[i], &b = from[(i + 1) % count];
        float da = (a.position[axis] - limit) * sign, db = (b.position[axis] - limit) * sign;
        if (da >= 0) to[kept++] = a;
        if ((da < 0) != (db < 0)) to[kept++] = Between(a, b, da / (da - db));
    }
    return kept;
}

}  // namespace

uint32_t PackColor(const Color& c) {
    return Byte(c.r) | Byte(c.g) << 8 | Byte(c.b) << 16 | Byte(c.a) << 24;
}

void QuadBatch::Clear() {
    for (size_t i = 0; i < used_; ++i) {
        draws_[i].texture = nullptr;
        draws_[i].material = nullptr;
        draws_[i].vertices.clear();
    }
    used_ = 0;
    material_ = nullptr;
    transform_.reset();
    clip_.reset();
    effect_ = 0;
    ++version_;
}

void QuadBatch::SetTransform(const Mat4& transform) {
    transform_ = transform;
}
void QuadBatch::SetClip(std::optional<Rect> clip) {
    clip_ = clip;
}
void QuadBatch::SetEffect(const QuadEffect& e) {
    effect_ = Byte(e.grey) | Byte(e.white) << 8 | Byte(e.glow) << 16;
}
void QuadBatch::SetMaterial(std::shared_ptr<Material> material) {
    material_ = std::move(material);
}

// Finds the draw that a quad can join without changing what lies on top of what.
QuadBatch::Draw& QuadBatch::DrawFor(const std::shared_ptr<Texture>& texture, Vec2 min, Vec2 max) {
    if (used_ == 0) {
        min_ = min, max_ = max;
    } else {
        min_ = glm::min(min_, min), max_ = glm::max(max_, max);
    }
    auto cell = [](float at) { return int(std::floor(std::clamp(at, -1e6f, 1e6f) / Cell)); };
    int left = cell(min.x), right = cell(max.x), bottom = cell(min.y), rows = std::min(cell(max.y) - bottom + 1, Rows);
    uint32_t columns = right - left >= 31 ? ~0u : (2u << (right - left)) - 1;
    columns = std::rotl(columns, left & 31);

    Draw* found = nullptr;
    for (size_t i = used_, tried = 0; i-- > 0 && tried < LookBack && !found; ++tried) {
        Draw& draw = draws_[i];
        if (draw.texture == texture && draw.material == material_) {
            found = &draw;
            break;
        }
        bool covers = false;
        for (int row = 0; row < rows && !covers; ++row) covers = draw.cells[(bottom + row) & (Rows - 1)] & columns;
        if (covers) break;
    }
    if (!found) {
        if (used_ == draws_.size()) draws_.emplace_back();
        found = &draws_[used_++];
        found->texture = texture;
        found->material = material_;
        std::fill_n(found->cells, Rows, 0u);
        found->effects = false;
    }
    for (int row = 0; row < rows; ++row) found->cells[(bottom + row) & (Rows - 1)] |= columns;
    found->effects = found->effects || effect_ != 0;
    ++version_;
    return *found;
}

void QuadBatch::Add(const std::shared_ptr<Texture>& texture, const Rect& rect, const Rect& uv, const Color& color) {
    uint32_t packed = PackColor(color);
    const QuadVertex corners[4] = {{{rect.x, rect.y}, {uv.x, uv.y}, packed},
                                   {{rect.x, rect.YMax()}, {uv.x, uv.YMax()}, packed},
                                   {{rect.XMax(), rect.YMax()}, {uv.XMax(), uv.YMax()}, packed},
                                   {{rect.XMax(), rect.y}, {uv.XMax(), uv.y}, packed}};
    Add(texture, corners);
}

static std::shared_ptr<Texture> whiteTexture;
static Vec2 whitePlace;

void QuadBatch::ShareWhite(std::shared_ptr<Texture> texture, Vec2 uv) {
    whiteTexture = std::move(texture);
    whitePlace = uv;
}

void QuadBatch::Add(const std::shared_ptr<Texture>& texture, const QuadVertex corners[4]) {
    bool plain = !texture && !material_ && Live(whiteTexture);
    QuadVertex placed[4];
    for (int i = 0; i < 4; ++i) {
        placed[i] = corners[i];
        placed[i].effect = effect_;
        if (plain) placed[i].uv = whitePlace;
        if (transform_) {
            Vec4 moved = *transform_ * Vec4(corners[i].position, 0, 1);
            placed[i].position = {moved.x, moved.y};
        }
    }
    AddClipped(plain ? whiteTexture : texture, placed);
}

void QuadBatch::AddClipped(const std::shared_ptr<Texture>& texture, const QuadVertex corners[4]) {
    auto bounds = [](const QuadVertex* v, int count) {
        Vec2 min = v[0].position, max = min;
        for (int i = 1; i < count; ++i) min = glm::min(min, v[i].position), max = glm::max(max, v[i].position);
        return std::pair(min, max);
    };
    auto [min, max] = bounds(corners, 4);
    bool inside =
        !clip_ || (min.x >= clip_->x && min.y >= clip_->y && max.x <= clip_->XMax() && max.y <= clip_->YMax());
    if (inside) {
        auto& vertices = DrawFor(texture, min, max).vertices;
        vertices.insert(vertices.end(), corners, corners + 4);
        return;
    }
    if (min.x >= clip_->XMax() || min.y >= clip_->YMax() || max.x <= clip_->x || max.y <= clip_->y) return;
    QuadVertex a[12], b[12];
    int count = CutAt(corners, 4, a, 0, clip_->x, 1);
    count = CutAt(a, count, b, 0, clip_->XMax(), -1);
    count = CutAt(b, count, a, 1, clip_->y, 1);
    count = CutAt(a, count, b, 1, clip_->YMax(), -1);
    if (count < 3) return;
    std::tie(min, max) = bounds(b, count);
    auto& vertices = DrawFor(texture, min, max).vertices;
    for (int i = 1; i + 1 < count; i += 2) {
        for (const QuadVertex* v : {&b[0], &b[i], &b[i + 1], &b[std::min(i + 2, count - 1)]}) vertices.push_back(*v);
    }
}

int PartsOf(const Sprite& sprite, const Rect& rect, SpritePart parts[9]) {
    Rect uv = sprite.Uv();
    SpriteBorder border = sprite.Border();
    parts[0] = {rect, uv};
    if (!border.Any() || !Live(sprite.GetTexture())) return 1;
    float unit = 1 / sprite.PixelsPerUnit();
    Vec2 size = sprite.Area().Size();
    // All borders shrink together where the rectangle has no room for them: round corners stay round.
    unit *= std::min({1.f, rect.width / std::max(1e-3f, (border.left + border.right) * unit),
                      rect.height / std::max(1e-3f, (border.bottom + border.top) * unit)});
    float x[4] = {rect.x, rect.x + border.left * unit, rect.XMax() - border.right * unit, rect.XMax()};
    float y[4] = {rect.y, rect.y + border.bottom * unit, rect.YMax() - border.top * unit, rect.YMax()};
    float u[4] = {uv.x, uv.x + uv.width * border.left / size.x, uv.XMax() - uv.width * border.right / size.x,
                  uv.XMax()};
    float v[4] = {uv.y, uv.y + uv.height * border.bottom / size.y, uv.YMax() - uv.height * border.top / size.y,
                  uv.YMax()};
    int count = 0;
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            Rect part{x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]};
            if (part.width <= 0 || part.height <= 0) continue;
            parts[count++] = {part, {u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]}};
        }
    }
    return count;
}
void QuadBatch::AddSprite(const Sprite& sprite, const Rect& rect, const Color& color) {
    SpritePart parts[9];
    int count = PartsOf(sprite, rect, parts);
    for (int i = 0; i < count; ++i) Add(sprite.GetTexture(), parts[i].rect, parts[i].uv, color);
}

void QuadBatch::AddRounded(const Rect& rect, float radius, const Color& color, const std::shared_ptr<Texture>& texture,
                           const Rect& uv) {
    constexpr int MostSteps = 24;
    constexpr float Smooth = 1;  // canvas units over which the edge fades out
    radius = std::clamp(radius, 0.f, std::min(rect.width, rect.height) / 2);
    const int steps = radius < 48 ? 8 : radius < 160 ? 16 : MostSteps;  // for each corner
    uint32_t solid = PackColor(color), faded = solid & 0xffffffu;
    auto vertex = [&](Vec2 at, uint32_t packed) {
        Vec2 part = glm::clamp((at - rect.Position()) / rect.Size(), 0.f, 1.f);
        return QuadVertex{at, {uv.x + part.x * uv.width, uv.y + part.y * uv.height}, packed};
    };
    QuadVertex inner[4 * (MostSteps + 1)], outer[4 * (MostSteps + 1)];
    int count = 0;
    const Vec2 centers[4] = {{rect.XMax() - radius, rect.YMax() - radius},
                             {rect.XMax() - radius, rect.y + radius},
                             {rect.x + radius, rect.y + radius},
                             {rect.x + radius, rect.YMax() - radius}};
    for (int corner = 0; corner < 4; ++corner) {
        for (int step = 0; step <= steps; ++step) {
            float angle = glm::half_pi<float>() * (float(corner) + float(step) / float(steps));
            Vec2 out{std::sin(angle), std::cos(angle)};
            inner[count] = vertex(centers[corner] + out * std::max(0.f, radius - Smooth / 2), solid);
            outer[count++] = vertex(centers[corner] + out * (radius + Smooth / 2), faded);
        }
    }
    // The middle as bands between the left and right outline, then the fading edge.
    const int half = steps + 1;
    for (int i = 0; i + 1 < 2 * half; ++i) {
        const QuadVertex band[4] = {inner[4 * half - 1 - i], inner[i], inner[i + 1], inner[4 * half - 2 - i]};
        Add(texture, band);
    }
    for (int i = 0; i < count; ++i) {
        int next = (i + 1) % count;
        const QuadVertex edge[4] = {inner[i], outer[i], outer[next], inner[next]};
        Add(texture, edge);
    }
}

size_t QuadBatch::QuadCount() const {
    size_t count = 0;
    for (size_t i = 0; i < used_; ++i) count += draws_[i].vertices.size() / 4;
    return count;
}
Rect QuadBatch::Area() const {
    return used_ ? Rect{min_.x, min_.y, max_.x - min_.x, max_.y - min_.y} : Rect{};
}

}  // namespace engine
