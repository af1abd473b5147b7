/*
 * Shapes, breaks, fits and paints a text, and maps between bytes and horizontal places. The work
 * is cached in two stages: Shaped holds the letters for text, font and markup, and Fitted holds
 * the lines and size for one room, with a shortened copy where needed. Both are made on demand
 * from const methods, and the setters throw away only the stage that their change touches. Widths
 * and offsets of shaped letters are shares of the font size, so one shaping serves every size that
 * is tried.
 */
#include "engine/ui/Text.h"

#include "engine/base/Common.h"
#include "engine/ui/Style.h"
#include "engine/ui/TextLines.h"

namespace engine {

void Text::Describe(TypeBuilder<Text>& type) {
    type.Base<Graphic>()
        .Property<&Text::StyleName, &Text::SetStyle>("style")  // first: what follows overrules it
        .Property<&Text::GetColor, &Text::SetColor>("color")
        .Property<&Text::GetText, &Text::SetText>("text")
        .Property<&Text::GetFont, &Text::SetFont>("font")
        .Property<&Text::FontSize, &Text::SetFontSize>("fontSize")
        .Property<&Text::GetAlign, &Text::SetAlign>("align")
        .Property<&Text::Wrap, &Text::SetWrap>("wrap")
        .Property<&Text::Markup, &Text::SetMarkup>("markup")
        .Property<&Text::LineSpacing, &Text::SetLineSpacing>("lineSpacing")
        .Property<&Text::LetterSpacing, &Text::SetLetterSpacing>("letterSpacing")
        .Property<&Text::Overflow, &Text::SetOverflow>("overflow")
        .Property<&Text::MinSize, &Text::SetMinSize>("minSize");
}

Text::Text() {
    pointerTarget = false;
}
Text::~Text() = default;

void Text::Changed() {
    // No rectangle has a negative size, so the next Fitted can't match this and works out its
    // lines again.
    blockRoom_ = Vec2(-1);
    ContentChanged();
}
void Text::SetText(std::string text) {
    if (text == text_) return;
    text_ = std::move(text);
    // Only text, font and markup need a new shaping; size, spacing and wrapping merely break the
    // same letters differently.
    shaped_ = nullptr;
    Changed();
}
void Text::SetStyle(std::string styleName) {
    styleName_ = std::move(styleName);
    const TextStyle* style = styleName_.empty() ? nullptr : Style::FindText(styleName_);
    // An empty or unknown name leaves the look as it is, though the name itself is kept.
    if (!style) return;
    SetFont(Font::ByName(style->font));
    SetFontSize(style->size);
    SetLineSpacing(style->lineSpacing);
    SetLetterSpacing(style->letterSpacing);
    SetColor(style->color);
}
void Text::SetFont(std::shared_ptr<Font> font) {
    if (font == font_) return;
    font_ = std::move(font);
    shaped_ = nullptr;
    Changed();
}
void Text::SetMarkup(bool markup) {
    if (markup == markup_) return;
    markup_ = markup;
    shaped_ = nullptr;
    Changed();
}
void Text::SetFontSize(float size) {
    // At least 1, because measuring and fitting divide by the size.
    Change(size_, std::max(1.f, size));
}
void Text::SetAlign(Align align) {
    Change(align_, align);
}
void Text::SetWrap(bool wrap) {
    Change(wrap_, wrap);
}
void Text::SetLineSpacing(float share) {
    Change(lineSpacing_, share);
}
void Text::SetLetterSpacing(float units) {
    Change(letterSpacing_, units);
}
void Text::SetOverflow(TextOverflow overflow) {
    Change(overflow_, overflow);
}
void Text::SetMinSize(float size) {
    // Takes effect only above 0 and below the font size; otherwise Fitted never shrinks the text.
    Change(minSize_, size);
}

const TextLines& Text::Shaped() const {
    if (!shaped_) {
        // Without a live font the result is empty instead of null, so callers need no test of
        // their own.
        shaped_ = std::make_unique<TextLines>(Live(font_) ? TextLines::Shape(text_, *font_, markup_) : TextLines{});
    }
    return *shaped_;
}

float Text::LineHeight(float size) const {
    // Ascent and descent are shares of the size: 0.8 and 0.2 at size 32 with a line spacing of 1.2
    // give 38.4.
    return Live(font_) ? (font_->Ascent() + font_->Descent()) * size * lineSpacing_ : 0;
}

float Text::PreferredWidth() const {
    float widest = 0;
    // The letter spacing is in units and has to be divided by the size to match the letters. The
    // result is rounded up to the next eighth: a width of 100 becomes 100.125.
    for (const TextLine& line : Shaped().Break(INFINITY, letterSpacing_ / size_)) widest = std::max(widest, line.width);
    // A little more, or rounding would wrap the last word of a rectangle of just this width.
    return widest > 0 ? std::ceil(widest * size_ * 8 + 0.1f) / 8 : 0;
}
float Text::PreferredHeight() const {
    // An empty text keeps the height of one line, so a field doesn't collapse when it is cleared.
    if (text_.empty()) return LineHeight(size_);
    // Depends on the current width when wrapping, so the width has to be settled before the height
    // is asked for.
    float width = wrap_ ? GetRect().Width() : INFINITY;
    return float(Shaped().Break(width / size_, letterSpacing_ / size_).size()) * LineHeight(size_);
}
void Text::Measure(Axis axis, LayoutSize& size) const {
    size.preferred = std::max(size.preferred, axis == Axis::Horizontal ? PreferredWidth() : PreferredHeight());
}

// Breaks at the full size first, then shrinks, and shortens only what still doesn't fit. The
// result refers to block_, so a call with another room changes it under the caller.
const Text::Block& Text::Fitted(Vec2 room) const {
    if (blockRoom_ == room) return block_;
    blockRoom_ = room;
    shortened_ = nullptr;
    const TextLines& shaped = Shaped();
    // A line that ends at a letter without a break after it was split within a word, for lack of
    // width. The end of the whole text doesn't count as such.
    auto cutsWord = [&](const TextLine& line) {
        size_t end = line.first + line.count;
        return end < shaped.letters.size() && !shaped.letters[end - 1].breakAfter;
    };
    // A split word counts as not fitting, so the size shrinks until words stay whole. Half a unit
    // of tolerance absorbs rounding.
    auto fits = [&] {
        if (std::ranges::any_of(block_.lines, cutsWord)) return false;
        float widest = 0;
        for (const TextLine& line : block_.lines) widest = std::max(widest, line.width * block_.size);
        return widest <= room.x + 0.5f && float(block_.lines.size()) * LineHeight(block_.size) <= room.y + 0.5f;
    };
    auto breakAt = [&](float size) {
        block_.size = size;
        block_.lines = shaped.Break(wrap_ ? room.x / size : INFINITY, letterSpacing_ / size);
    };
    breakAt(size_);
    if (minSize_ > 0 && minSize_ < size_ && !fits()) {
        float low = minSize_, high = size_;
        // Halves the span until half a unit is left: from 16 to 32 that takes five tries.
        while (high - low > 0.5f) {
            float middle = (low + high) / 2;
            breakAt(middle);
            (fits() ? low : high) = middle;
        }
        // The last try may have been one that didn't fit. low is the largest size found to fit, or
        // the minimum if none did.
        breakAt(low);
    }
    if (overflow_ == TextOverflow::Ellipsis && !fits() && Live(font_)) {
        // As many whole lines as the height holds, but at least one: a room of 100 with lines of
        // 32 gives 3.
        auto lines = size_t(std::max(1.f, (room.y + 0.5f) / std::max(1.f, LineHeight(block_.size))));
        float width = room.x / block_.size;
        bool cut = block_.lines.size() > lines;
        if (cut) block_.lines.resize(lines);
        // A reference into the block, so Shorten changes the line that will be painted.
        TextLine& last = block_.lines.back();
        if (cut || last.width > width) {
            // Works on a copy, as the full letters are needed again for other rooms and for
            // PositionOf and ByteAt.
            shortened_ = std::make_unique<TextLines>(shaped);
            shortened_->Shorten(last, width, letterSpacing_ / block_.size, *font_);
        }
    }
    return block_;
}

void Text::Paint(const Painter& painter) const {
    if (text_.empty() || !Live(font_)) return;
    Rect rect = GetRect().LocalRect();
    // Has to come before the next line, since it is Fitted that makes or drops shortened_.
    const Block& block = Fitted(rect.Size());
    const TextLines& text = shortened_ ? *shortened_ : Shaped();
    float size = block.size, height = LineHeight(size), spacing = letterSpacing_;
    // Room above and below the letters of a line, however far the lines are apart.
    float above = font_->Ascent() * size + (height - (font_->Ascent() + font_->Descent()) * size) / 2;
    Vec2 share = AlignShare(align_);
    // In a height of 100, two lines of 20 with a share of 0.5 begin 30 below the upper edge.
    float top = rect.YMax() - (rect.height - height * float(block.lines.size())) * share.y;
    if (painter.clip) {
        Rect area = BoxAround(painter.toLayer, {rect.x, top - height * float(block.lines.size()), rect.width,
                                                height * float(block.lines.size())});
        // Lines wholly above or below the clip area are given up before any glyph is looked up.
        if (area.y >= painter.clip->YMax() || area.YMax() <= painter.clip->y) return;
    }

    Color plain = Shown(painter);
    if (plain.a <= 0.002f) return;
    std::vector<uint32_t> colors;
    // Colours from the markup keep their own hue but fade along with the text.
    for (const Color& color : text.colors) {
        colors.push_back(PackColor({color.r, color.g, color.b, color.a * plain.a}));
    }
    uint32_t packed = PackColor(plain);
    painter.quads.SetEffect(Effect(painter));

    // Upright texts at their natural size meet the screen's pixels exactly; turned or growing ones are drawn as they
    // come.
    const Mat4& place = painter.toLayer;
    float scale = painter.scale, pixels = size * scale;
    bool exact =
        std::abs(place[0][0] - 1) < 1e-4f && std::abs(place[1][1] - 1) < 1e-4f && std::abs(place[0][1]) < 1e-4f;
    // The shift of the transform moves into the origin, in pixels, because the transform itself is
    // replaced by the identity. Only then can places be rounded to whole pixels.
    Vec2 origin = exact ? Vec2(place[3]) * scale + painter.origin : Vec2(0);
    if (exact) painter.quads.SetTransform(Mat4(1));
    // Small letters get finer steps between pixels, where uneven gaps show most; from 48 pixels on
    // whole ones do.
    int phases = pixels < 24 ? 4 : pixels < 48 ? 2 : 1;

    for (size_t i = 0; i < block.lines.size(); ++i) {
        const TextLine& line = block.lines[i];
        float x = rect.x + (rect.width - line.width * size) * share.x, baseline = top - height * float(i) - above;
        float y = baseline * scale + origin.y;
        // Rounded once per line, so all its letters share one baseline.
        if (exact) y = std::round(y);
        for (size_t k = line.first; k < line.first + line.count; ++k) {
            const Letter& letter = text.letters[k];
            if (!letter.blank) {
                float at = (x + letter.offset.x * size) * scale + origin.x;
                int phase = 0;
                if (exact) {
                    // With four phases, 10.3 snaps to 10.25, which becomes pixel 10 and phase 1.
                    // The phase counts in quarters even if there are only two steps, then as 0 or
                    // 2.
                    at = std::floor(at * float(phases) + 0.5f) / float(phases);
                    phase = int((at - std::floor(at)) * 4);
                    at = std::floor(at);
                }
                const Glyphs::Place& glyph = Glyphs::Find(*letter.face, letter.glyph, pixels, phase);
                if (glyph.size.x > 0) {
                    // Back from pixels to units. The painter's origin was added only for the
                    // rounding and is taken out again.
                    Vec2 corner = (Vec2(at, y + std::round(letter.offset.y * pixels)) + glyph.corner -
                                   (exact ? painter.origin : Vec2(0))) /
                                  scale;
                    Vec2 far = corner + glyph.size / scale;
                    const Rect& uv = glyph.uv;
                    // A negative index means the text's own colour.
                    uint32_t color = letter.color < 0 ? packed : colors[size_t(letter.color)];
                    const QuadVertex corners[4] = {{corner, {uv.x, uv.y}, color},
                                                   {{corner.x, far.y}, {uv.x, uv.YMax()}, color},
                                                   {far, {uv.XMax(), uv.YMax()}, color},
                                                   {{far.x, corner.y}, {uv.XMax(), uv.y}, color}};
                    painter.quads.Add(Glyphs::Sheet(), corners);
                }
            }
            // Blanks advance too, and the spacing is in units, so it doesn't shrink with the size.
            x += letter.advance * size + spacing;
        }
    }
    // Transform and effect belong to the shared quads, so both are put back for whatever is drawn
    // next.
    if (exact) painter.quads.SetTransform(place);
    painter.quads.SetEffect({});
}

// Distance from the rectangle's left edge to the place before this byte. It starts at the first
// line and adds up the letters without regard to line breaks, so it is meant for texts of one
// line.
float Text::PositionOf(size_t byte) const {
    Vec2 room = GetRect().Size();
    const Block& block = Fitted(room);
    const TextLine& line = block.lines.front();
    float x = (room.x - line.width * block.size) * AlignShare(align_).x;
    for (const Letter& letter : Shaped().letters) {
        // A byte inside a letter that takes several gives the place after that letter.
        if (letter.byte >= byte) break;
        x += letter.advance * block.size + letterSpacing_;
    }
    return x;
}
size_t Text::ByteAt(float position) const {
    const TextLines& shaped = Shaped();
    float x = PositionOf(0), size = Fitted(GetRect().Size()).size;
    for (const Letter& letter : shaped.letters) {
        float advance = letter.advance * size + letterSpacing_;
        // The nearer side of a letter wins: with letters 10 wide from 0, a position of 14 gives
        // the second letter's byte and 16 the third's.
        if (position < x + advance / 2) return letter.byte;
        x += advance;
    }
    // Right of the last letter's middle it is the end of the shown text.
    return shaped.shown.size();
}

}  // namespace engine
