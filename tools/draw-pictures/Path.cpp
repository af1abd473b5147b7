/*
 * Reads SVG path data into contours of lines and cubic curves, and derives ellipses, rounded
 * rectangles, transformed copies and dashes from the same pieces. A small reader splits the text
 * into numbers and flags, and the path's loop turns each command into calls that append pieces.
 * Quadratic curves and arcs become cubics at once, so later steps meet only two kinds of piece.
 */
#include "Path.h"

#include "engine/base/Common.h"
#include "engine/base/Text.h"

using namespace engine;

// Also skips spaces and commas, so after a false answer the position is at the next character that
// counts. Read relies on this to look for a command letter.
bool Numbers::End() {
    while (at < text.size() && (isspace(uint8_t(text[at])) || text[at] == ',')) ++at;
    return at >= text.size();
}
std::optional<float> Numbers::Next() {
    if (End()) return {};
    size_t from = at;
    bool point = false;
    if (text[at] == '-' || text[at] == '+') ++at;
    while (at < text.size()) {
        char c = text[at];
        // A sign belongs to the number only behind an exponent: "1e-5" is one number, "1-5" two.
        bool exponentSign = (c == '-' || c == '+') && (text[at - 1] | 32) == 'e';
        // A second point starts a new number, so "1.5.5-2" gives 1.5, 0.5 and -2.
        if (c == '.' ? std::exchange(point, true) : !isdigit(uint8_t(c)) && (c | 32) != 'e' && !exponentSign) break;
        ++at;
    }
    auto number = ReadFloat(text.substr(from, at - from));
    // The position goes back, so text that is no number stays unread.
    if (!number) at = from;
    return number ? std::optional(float(*number)) : std::nullopt;
}
// Takes a single digit, since flags may be written without a gap: "0110" is the flags 0 and 1 and
// then the number 10.
std::optional<float> Numbers::Flag() {
    if (End() || (text[at] != '0' && text[at] != '1')) return {};
    return float(text[at++] - '0');
}
std::vector<float> Numbers::All() {
    std::vector<float> all;
    while (auto number = Next()) all.push_back(*number);
    return all;
}

void Path::ArcTo(Vec2 radii, float turn, bool large, bool sweep, Vec2 to) {
    Vec2 from = At();
    radii = glm::abs(radii);
    if (from == to) return;
    if (radii.x < 1e-6f || radii.y < 1e-6f) return LineTo(to);
    // On the unit circle: the middle, then the angles, then at most a quarter turn for each curve.
    float c = std::cos(glm::radians(turn)), s = std::sin(glm::radians(turn));
    // Turns back and divides by the radii, which makes the ellipse a unit circle; outward undoes
    // it. Both see the radii by reference, so they follow when these grow below.
    auto inward = [&](Vec2 p) { return Vec2(c * p.x + s * p.y, c * p.y - s * p.x) / radii; };
    auto outward = [&](Vec2 p) {
        p *= radii;
        return Vec2(c * p.x - s * p.y, s * p.x + c * p.y);
    };
    Vec2 a = inward(from), b = inward(to), half = (b - a) / 2.f;
    float reach = glm::length(half);
    // The ends lie too far apart for the ellipse, so it grows until it just reaches. With radii of
    // 5 and ends 20 apart, the reach is 2 and the radii become 10.
    if (reach > 1) {
        radii *= reach;
        a = inward(from), b = inward(to), half = (b - a) / 2.f;
        reach = 1;
    }
    // The middle lies at a right angle to the chord, at a distance by Pythagoras. It is divided by
    // the length of half, which gives the direction.
    float away = std::sqrt(std::max(0.f, 1 - reach * reach)) / std::max(1e-6f, glm::length(half));
    // Two circles pass through both ends; the two flags pick one.
    Vec2 middle = (a + b) / 2.f + Vec2(-half.y, half.x) * (large == sweep ? -away : away);
    float begin = std::atan2(a.y - middle.y, a.x - middle.x), end = std::atan2(b.y - middle.y, b.x - middle.x);
    constexpr float Round = 6.2831853f;
    // The angles come from one round only, so the end may have to move by a full turn to lie in
    // the wanted direction.
    if (sweep && end < begin) end += Round;
    if (!sweep && end > begin) end -= Round;
    // The small allowance keeps rounding from splitting an exact quarter turn in two.
    int count = std::max(1, int(std::ceil(std::abs(end - begin) / (Round / 4) - 1e-3f)));
    // The length of the control arms for a circle; for a quarter turn it is about 0.552.
    float step = (end - begin) / float(count), pull = 4.f / 3 * std::tan(step / 4);
    for (int i = 0; i < count; ++i) {
        float from1 = begin + step * float(i), to1 = from1 + step;
        Vec2 p(std::cos(from1), std::sin(from1)), q(std::cos(to1), std::sin(to1));
        // The last curve ends exactly at the given point, without the rounding of the way there
        // and back.
        Vec2 target = i + 1 == count ? to : outward(middle + q);
        CurveTo(outward(middle + p + pull * Vec2(-p.y, p.x)), outward(middle + q - pull * Vec2(-q.y, q.x)), target);
    }
}

// Appends to the path. When the text is malformed the answer is false, and the pieces read so far
// stay.
bool Path::Read(std::string_view text) {
    Numbers numbers{text};
    char command = 0, previous = 0;
    Vec2 control(0);  // of the curve before, for smooth ones
    while (!numbers.End()) {
        if (isalpha(uint8_t(text[numbers.at]))) {
            command = text[numbers.at++];
        } else if (!command || (command | 32) == 'z') {
            // Numbers without a letter repeat the last command, but there is none at the start,
            // and closing takes no numbers.
            return false;
        }
        bool relative = command >= 'a';
        char kind = char(command | 32);
        if (kind == 'z') {
            Close();
            previous = kind;
            continue;
        }
        if (contours.empty() && kind != 'm') return false;
        // Taken once for each command, so all its relative points count from where it began.
        Vec2 at = At(), base = relative ? at : Vec2(0);
        bool whole = true;
        auto number = [&] {
            auto read = numbers.Next();
            // A missing number reads as 0 and is remembered here, so the branches needn't check
            // each one.
            whole &= read.has_value();
            return read.value_or(0);
        };
        auto point = [&] {
            // Read on its own, because the order in which a call's arguments are evaluated isn't
            // fixed.
            float x = number();
            return base + Vec2(x, number());
        };
        if (kind == 'm') {
            MoveTo(point());
            command = relative ? 'l' : 'L';  // further points are lines
        } else if (kind == 'l') {
            LineTo(point());
        } else if (kind == 'h') {
            LineTo({base.x + number(), at.y});
        } else if (kind == 'v') {
            LineTo({at.x, base.y + number()});
        } else if (kind == 'c' || kind == 's') {
            // A smooth curve mirrors the last control point: from (8, 3) at (10, 0) it gets (12,
            // -3). After another kind of command it starts from the current point.
            Vec2 a = kind == 'c' ? point() : previous == 'c' || previous == 's' ? 2.f * at - control : at;
            control = point();
            CurveTo(a, control, point());
        } else if (kind == 'q' || kind == 't') {
            control = kind == 'q' ? point() : previous == 'q' || previous == 't' ? 2.f * at - control : at;
            Vec2 to = point();
            // As a cubic, the arms reach two thirds of the way to the single control point. That
            // point itself is kept for a following 't'.
            CurveTo(at + (control - at) * (2.f / 3), to + (control - to) * (2.f / 3), to);
        } else if (kind == 'a') {
            float x = number();
            Vec2 radii(x, number());
            float turn = number();
            auto large = numbers.Flag(), sweep = numbers.Flag();
            if (!large || !sweep) return false;
            ArcTo(radii, turn, *large > 0, *sweep > 0, point());
        } else {
            return false;
        }
        if (!whole) return false;
        previous = kind;
    }
    return true;
}

void Path::AddEllipse(Vec2 center, Vec2 radii) {
    MoveTo(center + Vec2(radii.x, 0));
    // Two halves, because an arc that ends where it starts draws nothing.
    ArcTo(radii, 0, false, true, center - Vec2(radii.x, 0));
    ArcTo(radii, 0, false, true, center + Vec2(radii.x, 0));
    Close();
}
void Path::AddRectangle(Vec2 corner, Vec2 size, Vec2 radii) {
    // Larger radii would make the corners overlap. With radii of 0 the arcs have no length and add
    // nothing.
    radii = glm::min(radii, size / 2.f);
    Vec2 end = corner + size;
    MoveTo({corner.x + radii.x, corner.y});
    LineTo({end.x - radii.x, corner.y});
    ArcTo(radii, 0, false, true, {end.x, corner.y + radii.y});
    LineTo({end.x, end.y - radii.y});
    ArcTo(radii, 0, false, true, {end.x - radii.x, end.y});
    LineTo({corner.x + radii.x, end.y});
    ArcTo(radii, 0, false, true, {corner.x, end.y - radii.y});
    LineTo({corner.x, corner.y + radii.y});
    ArcTo(radii, 0, false, true, {corner.x + radii.x, corner.y});
    Close();
}

Path Path::Moved(const Mat3& transform) const {
    Path moved = *this;
    for (Contour& contour : moved.contours) {
        contour.start = Apply(transform, contour.start);
        for (auto& piece : contour.pieces) {
            piece.control1 = Apply(transform, piece.control1);
            piece.control2 = Apply(transform, piece.control2);
            piece.end = Apply(transform, piece.end);
        }
    }
    return moved;
}

Path Path::Dashed(const std::vector<float>& dashes) const {
    // A length of zero or less would keep the walk from getting on, so the path stays whole. The
    // list needs at least one length.
    if (std::ranges::any_of(dashes, [](float length) { return length <= 0; })) return *this;
    Path result;
    for (const Contour& contour : contours) {
        size_t at = 0;
        float left = dashes[0];
        Vec2 from = contour.start;
        result.MoveTo(from);
        // Goes straight to a point and cuts at each change of the pattern. With dashes of 4 and 2,
        // a line of 10 is drawn from 0 to 4 and from 6 to 10. What is left of a dash goes on
        // around the corner.
        auto walk = [&](Vec2 to) {
            float length = glm::distance(from, to);
            while (length > left) {
                from += (to - from) * (left / length);
                length -= left;
                if (at % 2 == 0) result.LineTo(from);
                // The count itself isn't wrapped, so with an odd number of lengths dashes and gaps
                // swap in the next round.
                left = dashes[++at % dashes.size()];
                if (at % 2 == 0) result.MoveTo(from);
            }
            left -= length;
            from = to;
            if (at % 2 == 0) result.LineTo(to);
        };
        for (const auto& piece : contour.pieces) {
            constexpr int Steps = 24;
            // The walk moves its own start, but the curve's formula needs the piece's start
            // throughout.
            Vec2 begin = from;
            for (int i = 1; i <= (piece.line ? 1 : Steps); ++i) {
                float t = piece.line ? 1 : float(i) / Steps, s = 1 - t;
                walk(s * s * s * begin + 3 * s * s * t * piece.control1 + 3 * s * t * t * piece.control2 +
                     t * t * t * piece.end);
            }
        }
        // The closing line has no piece of its own, so it is walked here.
        if (contour.closed) walk(contour.start);
    }
    return result;
}
