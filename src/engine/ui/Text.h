// Words on the screen, in any language that the fonts know, sharp at every window size. Names and messages of players
// are shown as they are; only texts of our own may carry marks: <b>bold</b>, <color=#21A092>coloured</color>.
#pragma once

#include "engine/ui/Font.h"
#include "engine/ui/Graphic.h"

namespace engine {

struct TextLine;
struct TextLines;

enum class TextOverflow { Overflow, Ellipsis };

class Text : public Graphic {
    DESCRIBED(Text)
public:
    Text();
    ~Text() override;

    const std::string& GetText() const { return text_; }
    void SetText(std::string text);
    // Size, font, colour and spacing by one name of the style sheet: "title", "body".
    const std::string& StyleName() const { return styleName_; }
    void SetStyle(std::string styleName);
    const std::shared_ptr<Font>& GetFont() const { return font_; }
    void SetFont(std::shared_ptr<Font> font);
    float FontSize() const { return size_; }
    void SetFontSize(float size);
    Align GetAlign() const { return align_; }
    void SetAlign(Align align);
    bool Wrap() const { return wrap_; }
    void SetWrap(bool wrap);
    bool Markup() const { return markup_; }
    void SetMarkup(bool markup);
    // Share of the font's own line height.
    float LineSpacing() const { return lineSpacing_; }
    void SetLineSpacing(float share);
    float LetterSpacing() const { return letterSpacing_; }
    void SetLetterSpacing(float units);
    // Where the rectangle is too small: ends with "…", or shrinks first down to `minSize` where that is above 0.
    TextOverflow Overflow() const { return overflow_; }
    void SetOverflow(TextOverflow overflow);
    float MinSize() const { return minSize_; }
    void SetMinSize(float size);

    // On one line but for its own line breaks; right at once after a change.
    float PreferredWidth() const;
    // Wrapped to the width of the rectangle.
    float PreferredHeight() const;
    // From the left edge of the rectangle to the letter at that byte, and back; for one-line input fields.
    float PositionOf(size_t byte) const;
    size_t ByteAt(float position) const;

    void Paint(const Painter& painter) const override;

protected:
    void Measure(Axis axis, LayoutSize& size) const override;

private:
    // The text as shaped, and how it stands in a rectangle of some size.
    struct Block {
        std::vector<TextLine> lines;
        float size = 0;  // of the font, after shrinking
    };
    void Changed();
    const TextLines& Shaped() const;
    const Block& Fitted(Vec2 room) const;
    float LineHeight(float size) const;
    template <class V>
    void Change(V& value, V to) {
        if (value == to) return;
        value = std::move(to);
        Changed();
    }

    std::string text_, styleName_;
    std::shared_ptr<Font> font_;
    float size_ = 32, lineSpacing_ = 1, letterSpacing_ = 0, minSize_ = 0;
    Align align_ = Align::MiddleLeft;
    TextOverflow overflow_ = TextOverflow::Overflow;
    bool wrap_ = true, markup_ = false;
    mutable std::unique_ptr<TextLines> shaped_;
    mutable std::unique_ptr<TextLines> shortened_;  // where dots stand in for the rest
    mutable Block block_;
    mutable Vec2 blockRoom_{-1};
};

}  // namespace engine
