/*
 * Turns a text into one row of letters and then into lines, which are index ranges of that row.
 * Shape takes out the marks, which leaves spans of one style, cuts each span into runs of one face
 * and has HarfBuzz shape them. Break walks the advances and ends lines by the breakAfter flags
 * that Shape set, with Measure for the widths. Shorten cuts the row itself, so ranges made earlier
 * that reach beyond its line no longer hold.
 */
#include "engine/ui/TextLines.h"

#include "engine/base/Common.h"
#include "engine/base/Text.h"
#include "engine/base/ValueTypes.h"
#include "engine/ui/Font.h"

namespace engine {

namespace {

// A stretch of one style. Spans follow each other without gaps or overlap, and none is empty.
// `color` is an index into TextLines::colors, or -1 outside every colour mark.
struct Span {
    size_t begin, end;  // bytes of the text as shown
    int color;
    bool bold;
};

// Takes out the marks that it knows; everything else stays as written.
std::vector<Span> ReadMarks(const std::string& text, TextLines& into) {
    std::vector<Span> spans;
    std::vector<int> colors{-1};
    int bold = 0;
    size_t from = 0;
    auto close = [&] {
        if (into.shown.size() > from) spans.push_back({from, into.shown.size(), colors.back(), bold > 0});
        from = into.shown.size();
    };
    for (size_t at = 0; at < text.size();) {
        size_t end = text[at] == '<' ? text.find('>', at) : std::string::npos;
        std::string_view mark;
        if (end != std::string::npos) mark = std::string_view(text).substr(at + 1, end - at - 1);
        Color color;
        if (mark == "b" || (mark == "/b" && bold > 0)) {
            close();
            bold += mark == "b" ? 1 : -1;
        } else if (mark == "/color" && colors.size() > 1) {
            close();
            colors.pop_back();
        } else if (mark.starts_with("color=") && detail::ColorFromValue(std::string(mark.substr(6)), color)) {
            close();
            colors.push_back(int(into.colors.size()));
            into.colors.push_back(color);
        } else {
            // Only this one byte is copied, not everything up to the ">", so a real mark further
            // on is still found: in "1 < 2" before a bold mark the first stretch is unknown, but
            // the bold mark is reached later.
            into.shown += text[at++];
            continue;
        }
        at = end + 1;
    }
    close();
    return spans;
}

bool IsWide(char32_t c) {  // Chinese, Japanese and Korean letters and their marks
    return (c >= 0x2E80 && c <= 0xA4CF) || (c >= 0xAC00 && c <= 0xD7AF) || (c >= 0xF900 && c <= 0xFAFF) ||
           (c >= 0xFE30 && c <= 0xFE4F) || (c >= 0xFF00 && c <= 0xFFEF) || (c >= 0x20000 && c <= 0x3FFFF);
}
bool In(char32_t c, std::u32string_view set) {
    return set.find(c) != std::u32string_view::npos;
}
bool NeverBegins(char32_t c) {  // a line
    return In(c, U"，。、；：？！）」』】》〉〕］｝…—·・”’%％!?,.;:)]}~～ー々");
}
bool NeverEnds(char32_t c) {
    return In(c, U"（「『【《〈〔［｛“‘([{$＄￥€£#");
}
bool Joins(char32_t c) {  // marks that belong to the letter before them
    return (c >= 0x300 && c <= 0x36F) || c == 0x200D || c == WordJoiner || (c >= 0xFE00 && c <= 0xFE0F) ||
           (c >= 0x1F3FB && c <= 0x1F3FF);
}
bool MayBreak(char32_t before, char32_t after) {
    if (before == ' ' || before == '\t' || before == 0x200B || before == 0x3000) return after != ' ';
    // These refusals have to come before the permissions below, as a full stop after a Chinese
    // letter would otherwise pass for a break beside a wide letter.
    if (after == ' ' || NeverBegins(after) || NeverEnds(before) || Joins(after) || before == WordJoiner) return false;
    // A hyphen allows a break only before a character above "9", so "well-known" may part but
    // "3-5" stays whole.
    return IsWide(before) || IsWide(after) || (before == '-' && after > '9') || before == 0x2013 || before == 0x2014;
}
// A Chinese letter that nothing follows on its line but marks.
bool StandsAlone(std::string_view line) {
    size_t at = 0;
    if (line.empty() || !IsWide(NextCodePoint(line, at))) return false;
    while (at < line.size()) {
        char32_t c = NextCodePoint(line, at);
        if (c == '\n') break;
        if (!NeverBegins(c)) return false;
    }
    return true;
}

}  // namespace

TextLines TextLines::Shape(const std::string& text, const Font& font, bool markup) {
    TextLines lines;
    std::vector<Span> spans;
    if (markup) {
        spans = ReadMarks(text, lines);
    } else {
        lines.shown = text;
        if (!text.empty()) spans.push_back({0, text.size(), -1, false});
    }
    static hb_buffer_t* buffer = hb_buffer_create();
    const std::string& shown = lines.shown;
    std::shared_ptr<Font> bold = font.Bold();

    auto shape = [&](const std::shared_ptr<Face>& face, size_t from, size_t to, int color) {
        hb_buffer_clear_contents(buffer);
        // The whole text is passed along with the range, so the shaper sees the neighbours of the
        // run, and its clusters are byte places in `shown`, not in the run.
        hb_buffer_add_utf8(buffer, shown.data(), int(shown.size()), unsigned(from), int(to - from));
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(face->shaper, buffer, nullptr, 0);
        unsigned count = 0;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
        for (unsigned i = 0; i < count; ++i) {
            Letter letter;
            letter.face = face.get();
            letter.glyph = infos[i].codepoint;
            letter.byte = infos[i].cluster;
            letter.advance = float(places[i].x_advance) / face->unitsPerEm;
            letter.offset = Vec2(float(places[i].x_offset), float(places[i].y_offset)) / face->unitsPerEm;
            letter.color = color;
            size_t next = letter.byte;
            char32_t c = NextCodePoint(shown, next);
            letter.blank = c == ' ' || c == 0xA0 || c == 0x3000 || c == 0x200B;
            // One character can give several glyphs with the same cluster; only the last may carry
            // the break, or a line could end inside it.
            bool lastOfCluster = i + 1 == count || infos[i + 1].cluster != letter.byte;
            if (lastOfCluster && next < shown.size()) {
                size_t after = next;
                letter.breakAfter = MayBreak(c, NextCodePoint(shown, after));
            }
            lines.letters.push_back(letter);
        }
        // Letters hold bare pointers to their face, so this list has to keep each used face alive.
        if (std::find(lines.faces.begin(), lines.faces.end(), face) == lines.faces.end()) lines.faces.push_back(face);
    };

    for (const Span& span : spans) {
        const auto& faces = (span.bold ? *bold : font).Faces();
        if (faces.empty()) continue;
        const std::shared_ptr<Face>* running = nullptr;
        size_t from = span.begin;
        for (size_t at = span.begin; at < span.end;) {
            size_t next = at;
            char32_t c = NextCodePoint(shown, next);
            next = std::min(next, span.end);
            if (c == '\n' || c == '\r' || c == '\t') {
                if (running && at > from) shape(*running, from, at, span.color);
                if (c == '\n' || c == '\t') {
                    Letter special;
                    special.face = faces[0].get();
                    special.byte = uint32_t(at);
                    special.blank = true;
                    special.lineEnd = c == '\n';
                    special.breakAfter = true;
                    special.advance = c == '\t' ? 1.2f : 0;
                    lines.letters.push_back(special);
                }
                from = at = next;
                running = nullptr;
                continue;
            }
            // A joining mark stays in the run of its letter even if that face lacks it, since
            // shaped apart it couldn't be placed on the letter. Other characters, but for a space
            // that the face has, go to the first face that knows them.
            if (!running || !(Joins(c) || (c == ' ' && (*running)->Has(c)))) {
                auto known = std::find_if(faces.begin(), faces.end(), [c](auto& one) { return one->Has(c); });
                if (known == faces.end()) {  // a picture in somebody's name: better nothing than an empty box
                    if (running && at > from) shape(*running, from, at, span.color);
                    from = at = next;
                    running = nullptr;
                    continue;
                }
                const std::shared_ptr<Face>* face = &*known;
                if (running && face != running) {
                    shape(*running, from, at, span.color);
                    from = at;
                }
                running = face;
            }
            at = next;
        }
        if (running && span.end > from) shape(*running, from, span.end, span.color);
    }
    return lines;
}

TextLine TextLines::Measure(size_t first, size_t end, float spacing) const {
    TextLine line{first, end - first, 0};
    float width = 0;
    for (size_t i = first; i < end; ++i) {
        width += letters[i].advance;
        // Blanks count only once something visible follows: advances of 0.5 and 0.5, then a blank
        // of 0.3, with a spacing of 0.1 give a width of 1.1.
        if (!letters[i].blank) line.width = width;
        width += spacing;
    }
    return line;
}

std::vector<TextLine> TextLines::Break(float limit, float spacing) const {
    std::vector<TextLine> lines;
    size_t first = 0, lastBreak = 0;
    float width = 0;
    limit += 1e-3f;
    auto finish = [&](size_t end) {  // a paragraph
        // True for the last line of a paragraph that has more than one; only then does
        // `lines.back()` belong to the same paragraph.
        bool wrapped = first > 0 && first < end && !letters[first - 1].lineEnd;
        if (wrapped && StandsAlone(std::string_view(shown).substr(letters[first].byte))) {
            TextLine& before = lines.back();
            size_t begin = first - 1;  // the word or letter before it comes along
            while (begin > before.first && !letters[begin - 1].breakAfter) --begin;
            // The line above must keep at least two letters. Seven Chinese letters at a width of
            // six would stand as 6 and 1, and become 5 and 2.
            if (begin > before.first + 1 && Measure(begin, end, spacing).width <= limit) {
                before = Measure(before.first, begin, spacing);
                first = begin;
            }
        }
        lines.push_back(Measure(first, end, spacing));
    };
    for (size_t i = 0; i < letters.size(); ++i) {
        const Letter& letter = letters[i];
        // A blank may hang over the edge, and a line takes at least one letter, so even a width of
        // 0 makes progress.
        if (!letter.blank && width + letter.advance > limit && i > first) {
            // A break at or before `first` belongs to an earlier line; without a newer one the
            // word is cut at this letter. With letters of 0.5 and a width of 2, "ab cd" overflows
            // at "d", ends the line after the blank and carries "c" over with 0.5.
            size_t end = lastBreak > first ? lastBreak : i;
            lines.push_back(Measure(first, end, spacing));
            first = end;
            width = 0;
            for (size_t k = first; k < i; ++k) width += letters[k].advance + spacing;
        }
        width += letter.advance + spacing;
        if (letter.lineEnd) {
            finish(i + 1);
            first = i + 1;
            width = 0;
        }
        if (letter.breakAfter) lastBreak = i + 1;
    }
    // This also gives an empty text, or one that ends in a line break, its last line without
    // letters.
    finish(letters.size());
    return lines;
}

void TextLines::Shorten(TextLine& line, float limit, float spacing, const Font& font) {
    TextLines dots = Shape("…", font, false);
    if (dots.letters.empty()) return;
    float room = limit - dots.letters[0].advance, width = 0;
    size_t keep = 0, end = 0;
    // `keep` counts what fits, `end` what stays: if "Wait. " fits, the line becomes "Wait…".
    for (; keep < line.count && width + letters[line.first + keep].advance <= room; ++keep) {
        width += letters[line.first + keep].advance + spacing;
        const auto& letter = letters[line.first + keep];
        if (!letter.blank && shown[letter.byte] != '.') end = keep + 1;  // no gap and no other dot before the dots
    }
    dots.letters[0].byte = line.first + end < letters.size() ? letters[line.first + end].byte : uint32_t(shown.size());
    dots.letters[0].color = end ? letters[line.first + end - 1].color : -1;
    // `dots` goes away with this call, but its letter lives on and needs its face.
    faces.insert(faces.end(), dots.faces.begin(), dots.faces.end());
    // What follows isn't shown any more.
    letters.resize(line.first + end);
    letters.push_back(dots.letters[0]);
    line = Measure(line.first, letters.size(), spacing);
}

}  // namespace engine
