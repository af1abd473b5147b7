/*
 * Turns an XML drawing into 8-bit RGBA pixels of a wanted size, as it looks at a given second.
 * From takes the frame out of the root element, and VectorPicture::Draw sets up an Artist that
 * walks the tree. For an element, Artist::Draw works out the inherited Context and the effects,
 * Fill builds a Path and its Paints, and PaintOver lays the covered pixels into a Layer. Colours
 * in layers are floats already multiplied by their alpha, and only the last step divides it out
 * again. An Artist first collects the ids of the whole document, so references may point forwards
 * as well as back.
 */
#include "VectorPicture.h"

#include "Coverage.h"
#include "Layer.h"
#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/base/Types.h"
#include "engine/file/Files.h"
#include "engine/ui/Font.h"
#include "engine/ui/Glyphs.h"
#include FT_OUTLINE_H

using namespace engine;

namespace {

// The place runs from 0 at the start of the gradient to 1 at its end. The colour is already
// multiplied by its alpha, so mixing towards a clear stop doesn't drag in that stop's hidden
// colour.
struct Stop {
    float place;
    Vec4 color;
};

// What the pixels of a shape are filled with.
struct Paint {
    // With none set, stops stays empty and At must not be called. Fill checks this before it
    // paints.
    bool none = false, radial = false;
    std::vector<Stop> stops;  // one for a plain colour
    Vec2 from{0}, to{0};      // of the gradient; in radial ones the middle, and the radius in to.x
    Mat3 toGradient{1};       // from pixels

    // Takes a point in pixels back into the gradient's own space and turns it into a place along
    // it. A linear gradient projects the point onto the way: from (0,0) to (1,0), the point (0.25,
    // 0.7) has place 0.25. A radial one divides the distance from the middle by the radius. The
    // 1e-6 keeps a gradient without length from dividing by zero.
    Vec4 At(Vec2 pixel) const {
        if (stops.size() == 1) return stops[0].color;
        Vec2 p = Apply(toGradient, pixel), way = to - from;
        float place = radial ? glm::distance(p, from) / std::max(1e-6f, to.x)
                             : glm::dot(p - from, way) / std::max(1e-6f, glm::dot(way, way));
        if (place <= stops.front().place) return stops.front().color;
        // Needs stops in rising order. With stops at 0.2 and 0.6, place 0.3 gives a share of 0.25.
        // Places before the first or after the last stop take the colour of that stop.
        for (size_t i = 1; i < stops.size(); ++i) {
            if (place > stops[i].place) continue;
            float share = (place - stops[i - 1].place) / std::max(1e-6f, stops[i].place - stops[i - 1].place);
            return glm::mix(stops[i - 1].color, stops[i].color, share);
        }
        return stops.back().color;
    }
};

// An attribute of the element itself or of its style="name:value;name:value".
std::optional<std::string> Own(const XmlElement& element, std::string_view name) {
    // The style is searched first, so it wins over an attribute of the same name.
    if (auto* style = element.Attribute("style")) {
        for (const std::string& rule : Split(*style, ";", true)) {
            size_t colon = rule.find(':');
            if (colon != std::string::npos && Trim(rule.substr(0, colon)) == name) {
                return std::string(Trim(std::string_view(rule).substr(colon + 1)));
            }
        }
    }
    auto* value = element.Attribute(name);
    return value ? std::optional(*value) : std::nullopt;
}

// Draws one document at one moment onto a canvas of its own. Nothing carries over between moments:
// each drawing gets a new Artist.
class Artist {
public:
    // The document is kept by reference and its elements by pointer, so it must outlive the Artist
    // and stay unchanged meanwhile.
    Artist(const XmlDocument& document, int width, int height, float seconds)
        : document_(document), seconds_(seconds), canvas_(width, height) {
        FindNames(document.root);
    }

    // What an element passes on to those inside it.
    struct Context {
        // Leads from the units of the current element to pixels. Each transform on the way down is
        // multiplied in on the right, so the innermost one reaches the points first.
        Mat3 toPixels{1};
        // Paints stay text until a shape is filled, because a gradient may depend on the box of
        // the shape that uses it.
        std::string fill = "#000000", stroke = "none";
        float fillOpacity = 1, strokeOpacity = 1, strokeWidth = 1;
        bool evenOdd = false;
        std::string cap = "butt", join = "miter";
        // In the units of the drawing, not in pixels, since Fill cuts the path before moving it.
        std::vector<float> dashes;
        std::string family = "Noto Sans", anchor = "start";
        float fontSize = 16, letterSpacing = 0;
        bool bold = false, italic = false;
    };

    // Draws an element with its effects. The context is a copy, so what Inherit changes reaches
    // the children but not the siblings. Effects that concern the element as a whole need a layer
    // of their own: with half opacity, two overlapping children fade as one picture instead of
    // showing through each other.
    void Draw(const XmlElement& element, Context context, Layer& onto) {
        // These paint nothing where they stand. Gradients, clip paths and things in defs are
        // fetched by id through Named, and animations are read by the element that holds them.
        static const std::set<std::string, std::less<>> silent{
            "defs", "title", "desc", "linearGradient", "radialGradient", "clipPath", "animate", "animateTransform"};
        if (silent.contains(element.name)) return;
        Inherit(element, context);
        float opacity = Number(element, "opacity", 1), blur = 0;
        // An animated opacity replaces the element's own rather than multiplying it, and the last
        // of several wins.
        for (const XmlElement& change : element.children) {
            if (change.name != "animate") continue;
            if (change.Get("attributeName") != "opacity") document_.Fail(change, "only the opacity can change");
            opacity = Now(change).at(0);
        }
        if (opacity <= 0) return;
        if (auto filter = Own(element, "filter"); filter && *filter != "none") {
            if (!filter->starts_with("blur(")) document_.Fail(element, "the only filter is blur(...)");
            // Skips the five characters of "blur(". The radius is in drawing units and is scaled,
            // because Blur works on the pixels of the layer.
            blur = Numbers{std::string_view(*filter).substr(5)}.Next().value_or(0) * Scale(context.toPixels);
        }
        Blend blend = Blend::Normal;
        if (auto mode = Own(element, "mix-blend-mode"); mode && *mode != "normal") {
            if (*mode != "multiply" && *mode != "screen") document_.Fail(element, "unknown way to blend: " + *mode);
            blend = *mode == "multiply" ? Blend::Multiply : Blend::Screen;
        }
        auto clip = Own(element, "clip-path");
        // Without effects the element goes straight onto the target, which saves a whole layer for
        // plain shapes and groups.
        if (opacity >= 1 && blur <= 0 && blend == Blend::Normal && !clip) return Fill(element, context, onto);

        Layer layer(canvas_.width, canvas_.height);
        Fill(element, context, layer);
        if (blur > 0) Blur(layer, blur);
        std::optional<Layer> window;
        if (clip) {
            window.emplace(canvas_.width, canvas_.height);
            // The clip shapes start from a fresh context, so the fill, stroke or opacity of the
            // clipped element can't thin the window. They share its matrix, as they are given in
            // the same units. Only their alpha counts, so the default black fill serves as full
            // cover.
            Context plain;
            plain.toPixels = context.toPixels;
            for (const XmlElement& shape : Named(element, *clip).children) Draw(shape, plain, *window);
        }
        // Each write into a layer is preceded by Use with the box about to be touched. Keep that
        // order, because later steps go over only the box between left, top, right and bottom.
        onto.Use(layer.left, layer.top, layer.right, layer.bottom);
        for (int y = layer.top; y < layer.bottom; ++y) {
            for (int x = layer.left; x < layer.right; ++x) {
                // As the colour is multiplied by its alpha, opacity and window scale all four
                // channels alike. The blend mode applies here, once for the finished element.
                const Vec4& color = layer.Row(y)[x];
                if (color.a > 0) Lay(onto.Row(y)[x], color * (window ? opacity * window->Row(y)[x].a : opacity), blend);
            }
        }
    }

    Layer& Canvas() { return canvas_; }

private:
    void FindNames(const XmlElement& element) {
        // If an id occurs twice, the later element in document order replaces the earlier one.
        if (auto* id = element.Attribute("id")) named_[*id] = &element;
        for (const XmlElement& child : element.children) FindNames(child);
    }
    // "url(#name)" or "#name"
    const XmlElement& Named(const XmlElement& user, std::string_view reference) {
        // For "url(#sun)" this cuts after the '#', giving "sun)", and the loop then strips the
        // closing bracket and any quotes. Without a '#' the whole text is taken as the name.
        size_t from = reference.find('#');
        std::string name(from == std::string::npos ? reference : reference.substr(from + 1));
        while (!name.empty() && (name.back() == ')' || name.back() == '"' || name.back() == '\'')) name.pop_back();
        auto found = named_.find(name);
        // Fail must not return, since the next line follows the iterator that was not found.
        if (found == named_.end()) document_.Fail(user, "there is no \"" + name + "\"");
        return *found->second;
    }
    float Number(const XmlElement& element, std::string_view name, float fallback) {
        auto text = Own(element, name);
        if (!text) return fallback;
        // A percentage becomes a share of one, so an offset of "25%" is 0.25.
        bool percent = text->ends_with('%');
        auto number = Numbers{*text}.Next();
        if (!number) document_.Fail(element, Format("\"{0}\" is no number", *text));
        return percent ? *number / 100 : *number;
    }
    // The root of the change in area, used where one number must stand for the whole matrix, as
    // for blur and line width. Stretching by 2 across and 8 down gives 4.
    static float Scale(const Mat3& m) { return std::sqrt(std::abs(m[0][0] * m[1][1] - m[0][1] * m[1][0])); }

    // Changes only what the element itself sets, so the rest keeps the parent's value. Number gets
    // the inherited value as its fallback for the same reason.
    void Inherit(const XmlElement& element, Context& context) {
        auto text = [&](std::string_view name, std::string& value) {
            if (auto own = Own(element, name)) value = *own;
        };
        text("fill", context.fill);
        text("stroke", context.stroke);
        text("stroke-linecap", context.cap);
        text("stroke-linejoin", context.join);
        context.fillOpacity = Number(element, "fill-opacity", context.fillOpacity);
        context.strokeOpacity = Number(element, "stroke-opacity", context.strokeOpacity);
        context.strokeWidth = Number(element, "stroke-width", context.strokeWidth);
        text("font-family", context.family);
        text("text-anchor", context.anchor);
        context.fontSize = Number(element, "font-size", context.fontSize);
        context.letterSpacing = Number(element, "letter-spacing", context.letterSpacing);
        if (auto weight = Own(element, "font-weight")) context.bold = *weight == "bold";
        if (auto slant = Own(element, "font-style")) context.italic = *slant == "italic";
        if (auto rule = Own(element, "fill-rule")) context.evenOdd = *rule == "evenodd";
        if (auto dashes = Own(element, "stroke-dasharray")) {
            context.dashes = Numbers{*dashes}.All();
            if (context.dashes.size() % 2)
                context.dashes.insert(context.dashes.end(), context.dashes.begin(), context.dashes.end());
        }
        // Animated transforms are written out as text, such as "rotate(30 )", and read together
        // with the fixed one. With additive="sum" they go after it and so act on the points first.
        // Otherwise they drop everything gathered so far, the element's own transform included.
        std::string transform = Own(element, "transform").value_or("");
        for (const XmlElement& change : element.children) {
            if (change.name != "animateTransform") continue;
            if (change.Get("additive") != "sum") transform.clear();
            transform += change.Get("type") + "(";
            for (float value : Now(change)) transform += NumberText(value) + " ";
            transform += ")";
        }
        context.toPixels *= ReadTransform(element, transform);
    }

    // What an animation has come to: numbers on their way from one of its "values" to the next.
    std::vector<float> Now(const XmlElement& change) {
        // Finds the two values around the current moment and mixes them number by number. The
        // animation starts over after each dur. Missing or unfit lists end in Fail.
        auto lists = Split(change.Get("values"), ";", true), splines = Split(change.Get("keySplines"), ";", true);
        auto times = Numbers{Replace(change.Get("keyTimes"), ";", " ")}.All();
        float length = Numbers{change.Get("dur")}.Next().value_or(0);
        if (lists.empty() || length <= 0) document_.Fail(change, "an animation needs values and dur");
        // Without keyTimes the values are spread evenly: three values get 0, 0.5 and 1. The max
        // keeps a single value from dividing by zero.
        if (times.empty()) {
            for (size_t i = 0; i < lists.size(); ++i)
                times.push_back(float(i) / float(std::max<size_t>(1, lists.size() - 1)));
        }
        if (times.size() != lists.size()) document_.Fail(change, "there must be as many keyTimes as values");
        // The share of the current round that has passed: at 5 seconds with a dur of 4 it is 0.25.
        float at = std::fmod(seconds_, length) / length;
        // Looks for the first time still ahead, stepping over equal times together, so that two
        // values at one time make a jump. If none is ahead, the last value holds. Starting at 1
        // keeps next - 1 valid.
        size_t next = 1;
        while (next < times.size() && times[next] <= at) ++next;
        auto from = Numbers{lists[next - 1]}.All();
        if (next == times.size()) return from;
        auto to = Numbers{lists[next]}.All();
        float way = (at - times[next - 1]) / (times[next] - times[next - 1]);
        // A discrete animation stays at the earlier value until the next time is reached.
        if (change.Get("calcMode") == "discrete") way = 0;
        if (next <= splines.size()) {
            auto pull = Numbers{splines[next - 1]}.All();
            if (pull.size() != 4) document_.Fail(change, "a spline has four numbers");
            // One coordinate of a cubic curve that runs from 0 to 1, with a and b as its control
            // values.
            auto curve = [](float a, float b, float t) {
                return 3 * (1 - t) * (1 - t) * t * a + 3 * (1 - t) * t * t * b + t * t * t;
            };
            // The spline gives both time and progress in terms of t, so t is first searched for by
            // halving until the time fits way. Twenty halvings narrow it to about a millionth.
            // This relies on the time curve rising, which holds for control values from 0 to 1.
            // The second coordinate at that t is the eased progress.
            float low = 0, high = 1;
            for (int i = 0; i < 20; ++i) {
                float middle = (low + high) / 2;
                (curve(pull[0], pull[2], middle) < way ? low : high) = middle;
            }
            way = curve(pull[1], pull[3], low);
        }
        for (size_t i = 0; i < std::min(from.size(), to.size()); ++i) from[i] += (to[i] - from[i]) * way;
        return from;
    }

    // Multiplies the steps from left to right, so the last one written acts on a point first:
    // "translate(10 0) scale(2)" takes x = 3 to 16. An empty text gives the matrix that changes
    // nothing.
    Mat3 ReadTransform(const XmlElement& element, std::string_view text) {
        Mat3 all(1);
        while (!(text = Trim(text)).empty()) {
            size_t open = text.find('('), close = text.find(')');
            if (open == std::string::npos || close == std::string::npos || close < open) {
                document_.Fail(element, "the transform can't be read");
            }
            std::string_view name = Trim(text.substr(0, open));
            while (name.starts_with(',')) name = Trim(name.substr(1));
            auto values = Numbers{text.substr(open + 1, close - open - 1)}.All();
            text.remove_prefix(close + 1);
            auto value = [&](size_t i, float fallback) { return i < values.size() ? values[i] : fallback; };
            // Matrices are given column by column, so the shift sits in the last three numbers.
            auto shift = [](float x, float y) { return Mat3(1, 0, 0, 0, 1, 0, x, y, 1); };
            if (name == "translate") {
                all *= shift(value(0, 0), value(1, 0));
            } else if (name == "scale") {
                // A single number stretches both ways: "scale(2)" is the same as "scale(2 2)".
                all *= Mat3(value(0, 1), 0, 0, 0, value(1, value(0, 1)), 0, 0, 0, 1);
            } else if (name == "rotate") {
                float angle = glm::radians(value(0, 0)), c = std::cos(angle), s = std::sin(angle);
                // Read from the right: brings the given centre to the origin, turns, and moves it
                // back. Without a centre both shifts are zero.
                all *= shift(value(1, 0), value(2, 0)) * Mat3(c, s, 0, -s, c, 0, 0, 0, 1) *
                       shift(-value(1, 0), -value(2, 0));
            } else if (name == "skewX") {
                all *= Mat3(1, 0, 0, std::tan(glm::radians(value(0, 0))), 1, 0, 0, 0, 1);
            } else if (name == "matrix" && values.size() == 6) {
                // A matrix with any other count of numbers falls through to the failure below.
                all *= Mat3(values[0], values[1], 0, values[2], values[3], 0, values[4], values[5], 1);
            } else {
                document_.Fail(element, "unknown transform " + std::string(name));
            }
        }
        return all;
    }

    Vec4 ReadColor(const XmlElement& element, std::string text) {
        if (text == "white") text = "#ffffff";
        if (text == "black") text = "#000000";
        // Doubles each digit of the short form: "#f80" becomes "#ff8800".
        if (text.size() == 4 && text[0] == '#') text = {'#', text[1], text[1], text[2], text[2], text[3], text[3]};
        Color color;
        if (!text.starts_with('#') || !Convert<Color>::From(color, text)) {
            document_.Fail(element, "\"" + text + "\" is no colour");
        }
        // The alpha is not multiplied in yet. ReadPaint does that once it knows the opacities.
        return {color.r, color.g, color.b, color.a};
    }

    // Turns the text of a fill or stroke into a Paint for this one shape. The path is needed
    // because gradients are by default measured in its box, and toPixels because At is asked about
    // pixels.
    Paint ReadPaint(const XmlElement& element, const std::string& text, float opacity, const Path& path,
                    const Mat3& toPixels) {
        Paint paint;
        paint.none = text == "none" || text == "transparent";
        if (paint.none) return paint;
        auto premultiply = [&](Vec4 color) {
            float alpha = color.a * opacity;
            return Vec4(Vec3(color) * alpha, alpha);
        };
        if (!text.starts_with("url(")) {
            paint.stops.push_back({0, premultiply(ReadColor(element, text))});
            return paint;
        }
        const XmlElement& gradient = Named(element, text);
        paint.radial = gradient.name == "radialGradient";
        const XmlElement* stops = &gradient;
        // With an href only the colours come from the other gradient. The kind, the points and the
        // transform are still read from this one.
        if (auto* other = gradient.Attribute("href")) stops = &Named(gradient, *other);
        for (const XmlElement& stop : stops->children) {
            Vec4 color = ReadColor(stop, Own(stop, "stop-color").value_or("#000000"));
            color.a *= Number(stop, "stop-opacity", 1);
            paint.stops.push_back({Number(stop, "offset", 0), premultiply(color)});
        }
        if (paint.stops.empty()) document_.Fail(gradient, "the gradient has no colours");
        if (paint.radial) {
            paint.from = {Number(gradient, "cx", 0.5f), Number(gradient, "cy", 0.5f)};
            paint.to = Vec2(Number(gradient, "r", 0.5f));
        } else {
            paint.from = {Number(gradient, "x1", 0), Number(gradient, "y1", 0)};
            paint.to = {Number(gradient, "x2", 1), Number(gradient, "y2", 0)};
        }
        // Builds the way from gradient space to pixels: first the gradient's own transform, then
        // the box, then the shape's matrix. Its inverse is what At needs.
        Mat3 place = toPixels;
        if (gradient.Get("gradientUnits", "objectBoundingBox") == "objectBoundingBox") {
            Vec2 low(1e9f), high(-1e9f);
            auto include = [&](Vec2 p) { low = glm::min(low, p), high = glm::max(high, p); };
            for (const Contour& contour : path.contours) {
                include(contour.start);
                for (const auto& piece : contour.pieces) include(piece.end);
            }
            // A straight horizontal or vertical line has a box without height or width. The lower
            // bound keeps the matrix invertible.
            Vec2 size = glm::max(high - low, Vec2(1e-4f));
            // Maps 0 to 1 onto the box: for a shape from x = 20 to 60, place 0.5 lies at x = 40.
            place *= Mat3(size.x, 0, 0, 0, size.y, 0, low.x, low.y, 1);
        }
        if (auto* own = gradient.Attribute("gradientTransform")) place *= ReadTransform(gradient, *own);
        paint.toGradient = glm::inverse(place);
        return paint;
    }

    // Lays the paint over the pixels the shape covers. The box in cover must lie inside the layer,
    // which is why the layer's size is handed over when the coverage is made.
    static void PaintOver(const Coverage& cover, const Paint& paint, Layer& onto) {
        if (cover.width > 0) onto.Use(cover.x, cover.y, cover.x + cover.width, cover.y + cover.height);
        for (int y = 0; y < cover.height; ++y) {
            Vec4* row = onto.Row(cover.y + y) + cover.x;
            const uint8_t* shares = &cover.shares[size_t(y) * size_t(cover.width)];
            for (int x = 0; x < cover.width; ++x) {
                if (!shares[x]) continue;
                // The colour is taken at the middle of the pixel, hence the half. Uncovered pixels
                // are skipped before this costlier step.
                Vec4 color = paint.At({float(cover.x + x) + 0.5f, float(cover.y + y) + 0.5f});
                Lay(row[x], color * (float(shares[x]) / 255), Blend::Normal);
            }
        }
    }

    // Another drawing, as large as it fits into the rectangle.
    void DrawInside(const XmlElement& element, const Context& context, Layer& onto) {
        // The href is relative to the folder of the document that holds the element, not to the
        // working folder.
        std::string file = Files::Join(Files::Folder(document_.name), element.Get("href"));
        XmlDocument other = XmlDocument::Open(file);
        auto box = Numbers{other.root.Get("viewBox")}.All();
        if (box.size() != 4) document_.Fail(element, file + " has no viewBox");
        Vec2 room(Number(element, "width", box[2]), Number(element, "height", box[3])), size(box[2], box[3]);
        // The smaller ratio keeps the proportions, and the room left over is split evenly. A 100
        // by 50 drawing in a 60 by 60 room is scaled by 0.6 to 60 by 30 and moved down by 15.
        float scale = std::min(room.x / size.x, room.y / size.y);
        Vec2 at = Vec2(Number(element, "x", 0), Number(element, "y", 0)) + (room - size * scale) / 2.f;
        // The inner drawing gets the matrix but none of the outer colours or font settings.
        Context inside;
        inside.toPixels =
            context.toPixels * Mat3(scale, 0, 0, 0, scale, 0, at.x - box[0] * scale, at.y - box[1] * scale, 1);
        // The canvas has the size of ours, so both use the same pixel coordinates and the result
        // can be laid over without moving it. The document is declared before the artist and so
        // outlives it.
        Artist artist(other, canvas_.width, canvas_.height, seconds_);
        Layer& drawn = artist.Canvas();
        artist.Draw(other.root, inside, drawn);
        // Nothing looks out of its frame.
        Path frame;
        frame.AddRectangle({box[0], box[1]}, size, Vec2(0));
        Coverage shown = CoverFilled(frame.Moved(inside.toPixels), false, onto.width, onto.height);
        if (shown.width > 0) onto.Use(shown.x, shown.y, shown.x + shown.width, shown.y + shown.height);
        for (int y = 0; y < shown.height; ++y) {
            for (int x = 0; x < shown.width; ++x) {
                float share = float(shown.shares[size_t(y) * size_t(shown.width) + size_t(x)]) / 255;
                Lay(onto.Row(shown.y + y)[shown.x + x], drawn.Row(shown.y + y)[shown.x + x] * share, Blend::Normal);
            }
        }
    }

    // One line of letters. "Noto Sans" in "bold" is the file NotoSans-Bold.ttf.
    Path Write(const XmlElement& element, Vec2 at, const Context& context) {
        std::string weight = context.bold     ? context.italic ? "BoldItalic" : "Bold"
                             : context.italic ? "Italic"
                                              : "Regular";
        std::string file = Replace(Replace(context.family, " ", ""), "'", "") + "-" + weight + ".ttf";
        auto face = Face::Open(file);
        if (!face) document_.Fail(element, "there is no font " + file);
        FT_Face letters = face->outlines;
        // Glyphs are loaded unscaled, in font units. At size 16 with 1000 units to the em, an
        // advance of 500 becomes 8.
        float scale = context.fontSize / float(letters->units_per_EM);
        Path path;
        float x = 0;
        for (size_t i = 0; i < element.text.size();) {
            // NextCodePoint moves i on, which is why the loop has no step of its own. A character
            // that fails to load is left out and takes no room.
            if (FT_Load_Char(letters, NextCodePoint(element.text, i), FT_LOAD_NO_SCALE)) continue;
            // The height is negated because font outlines grow upwards and drawings downwards. The
            // outline is copied into the path at once, since the next load reuses the glyph slot.
            Path letter = Outline(letters->glyph->outline).Moved(Mat3(scale, 0, 0, 0, -scale, 0, at.x + x, at.y, 1));
            path.contours.insert(path.contours.end(), letter.contours.begin(), letter.contours.end());
            x += float(letters->glyph->metrics.horiAdvance) * scale + context.letterSpacing;
        }
        // Spacing belongs between letters, so the one after the last is taken off before aligning.
        // Advances of 10 and 12 with spacing 2 make 22, and "middle" moves the text back by 11.
        x -= context.letterSpacing;
        float back = context.anchor == "middle" ? x / 2 : context.anchor == "end" ? x : 0;
        return path.Moved(Mat3(1, 0, 0, 0, 1, 0, -back, 0, 1));
    }
    static Path Outline(FT_Outline& outline) {
        // FreeType calls these steps in turn with our path as the user pointer. They must be plain
        // functions without captures, which is why At is a static constant. Returning 0 lets the
        // walk go on, and the zeroed struct leaves coordinates unshifted.
        FT_Outline_Funcs steps{};
        auto point = [](const FT_Vector* p) { return Vec2(float(p->x), float(p->y)); };
        static constexpr auto At = point;
        // Font contours are closed without saying so. Each new one closes the one before, and the
        // Close after the walk sees to the last.
        steps.move_to = [](const FT_Vector* to, void* path) {
            static_cast<Path*>(path)->Close();
            static_cast<Path*>(path)->MoveTo(At(to));
            return 0;
        };
        steps.line_to = [](const FT_Vector* to, void* path) {
            static_cast<Path*>(path)->LineTo(At(to));
            return 0;
        };
        steps.conic_to = [](const FT_Vector* control, const FT_Vector* to, void* user) {
            auto* path = static_cast<Path*>(user);
            // Paths know only cubic curves. A quadratic one becomes the same curve when both
            // control points lie two thirds of the way from its ends to its control point: 0, 3, 6
            // turns into 0, 2, 4, 6.
            Vec2 from = path->At(), middle = At(control), end = At(to);
            path->CurveTo(from + (middle - from) * (2.f / 3), end + (middle - end) * (2.f / 3), end);
            return 0;
        };
        steps.cubic_to = [](const FT_Vector* a, const FT_Vector* b, const FT_Vector* to, void* path) {
            static_cast<Path*>(path)->CurveTo(At(a), At(b), At(to));
            return 0;
        };
        Path path;
        FT_Outline_Decompose(&outline, &steps, &path);
        path.Close();
        return path;
    }

    // The element itself or what is inside it.
    void Fill(const XmlElement& element, const Context& context, Layer& onto) {
        // Groups go back through Draw, so each child gets its own inheritance and effects.
        if (element.name == "svg" || element.name == "g") {
            for (const XmlElement& child : element.children) Draw(child, context, onto);
            return;
        }
        if (element.name == "use") {
            // The reused element inherits from the use element, whose x and y act as one more
            // shift inside its transform.
            Context moved = context;
            moved.toPixels *= Mat3(1, 0, 0, 0, 1, 0, Number(element, "x", 0), Number(element, "y", 0), 1);
            return Draw(Named(element, element.Get("href")), moved, onto);
        }
        if (element.name == "image") return DrawInside(element, context, onto);
        Path path;
        auto point = [&](std::string_view x, std::string_view y) {
            return Vec2(Number(element, x, 0), Number(element, y, 0));
        };
        if (element.name == "path") {
            if (!path.Read(element.Get("d"))) document_.Fail(element, "the path can't be read");
        } else if (element.name == "circle") {
            path.AddEllipse(point("cx", "cy"), point("r", "r"));
        } else if (element.name == "ellipse") {
            path.AddEllipse(point("cx", "cy"), point("rx", "ry"));
        } else if (element.name == "rect") {
            float rx = Number(element, "rx", 0);
            path.AddRectangle(point("x", "y"), point("width", "height"), {rx, Number(element, "ry", rx)});
        } else if (element.name == "text") {
            path = Write(element, point("x", "y"), context);
        } else if (element.name == "line") {
            path.MoveTo(point("x1", "y1"));
            path.LineTo(point("x2", "y2"));
        } else {
            document_.Fail(element, "we can't draw a <" + element.name + ">");
        }
        const Mat3& toPixels = context.toPixels;
        // Both paints are read before the path is cut into dashes, so a gradient spans the whole
        // shape.
        Paint fill = ReadPaint(element, context.fill, context.fillOpacity, path, toPixels);
        Paint line = ReadPaint(element, context.stroke, context.strokeOpacity, path, toPixels);
        if (!fill.none) {
            PaintOver(CoverFilled(path.Moved(toPixels), context.evenOdd, onto.width, onto.height), fill, onto);
        }
        if (line.none || context.strokeWidth <= 0) return;
        // Cutting before the move to pixels lets dashes grow with the drawing.
        if (!context.dashes.empty()) path = path.Dashed(context.dashes);
        Pen pen;
        // The path is already in pixels when it is stroked, so the width has to be as well. The
        // stroke goes on last and lies over the fill.
        pen.width = context.strokeWidth * Scale(toPixels);
        if (context.cap == "round") pen.cap = FT_STROKER_LINECAP_ROUND;
        if (context.cap == "square") pen.cap = FT_STROKER_LINECAP_SQUARE;
        if (context.join == "round") pen.join = FT_STROKER_LINEJOIN_ROUND;
        if (context.join == "bevel") pen.join = FT_STROKER_LINEJOIN_BEVEL;
        PaintOver(CoverStroked(path.Moved(toPixels), pen, onto.width, onto.height), line, onto);
    }

    const XmlDocument& document_;
    float seconds_;
    std::unordered_map<std::string, const XmlElement*> named_;
    Layer canvas_;
};

}  // namespace

VectorPicture VectorPicture::Open(const std::string& path) {
    return From(XmlDocument::Open(path));
}
VectorPicture VectorPicture::From(XmlDocument document) {
    VectorPicture picture;
    // The document is moved in before root is taken, so the reference points into the picture's
    // own copy.
    picture.document_ = std::move(document);
    const XmlElement& root = picture.document_.root;
    auto numbers = [&](std::string_view name) { return Numbers{root.Get(name)}.All(); };
    picture.seconds_ = numbers("data-seconds").empty() ? 0 : numbers("data-seconds")[0];
    auto box = numbers("viewBox"), width = numbers("width"), height = numbers("height"),
         border = numbers("data-border");
    // Draw divides by the extent, so an empty box is refused here.
    if (box.size() != 4 || box[2] <= 0 || box[3] <= 0) picture.document_.Fail(root, "a picture needs its viewBox");
    picture.origin_ = {box[0], box[1]};
    picture.extent_ = {box[2], box[3]};
    // The natural size falls back to that of the viewBox, each side on its own.
    picture.size_ = {width.empty() ? box[2] : width[0], height.empty() ? box[3] : height[0]};
    // One number stands for all four borders. With any count other than one or four, border_ is
    // left as it was.
    if (border.size() == 1) border.resize(4, border[0]);
    if (border.size() == 4) picture.border_ = {border[0], border[1], border[2], border[3]};
    return picture;
}

Picture VectorPicture::Draw(int width, int height, float seconds) const {
    Artist artist(document_, width, height, seconds);
    // Width and height are scaled apart, so other proportions than the viewBox's stretch the
    // picture. With viewBox "10 0 100 50" at 200 by 100 the scale is 2, and x = 10 lands on pixel
    // 0.
    Vec2 scale = Vec2(float(width), float(height)) / extent_;
    Artist::Context context;
    context.toPixels = Mat3(scale.x, 0, 0, 0, scale.y, 0, -origin_.x * scale.x, -origin_.y * scale.y, 1);
    Layer& drawn = artist.Canvas();
    artist.Draw(document_.root, context, drawn);
    Picture picture{width, height, std::vector<uint8_t>(size_t(width) * size_t(height) * 4)};
    for (int y = 0; y < height; ++y) {
        // The canvas has its top row first, while the picture is written from the bottom row up.
        const Vec4* row = drawn.Row(height - 1 - y);
        uint8_t* out = &picture.rgba[size_t(y) * size_t(width) * 4];
        for (int x = 0; x < width; ++x, out += 4) {
            Vec4 color = row[x];
            // Divides the alpha out again. Clear pixels are left alone, as there is nothing to
            // divide by.
            if (color.a > 0) color = Vec4(Vec3(color) / color.a, color.a);
            // Clamping first keeps the value at 255.5 or less, so the cast can't overflow. The
            // added half rounds to the nearest: 0.5 becomes 128.
            color = glm::clamp(color, Vec4(0), Vec4(1)) * 255.f + 0.5f;
            for (int i = 0; i < 4; ++i) out[i] = uint8_t(color[i]);
        }
    }
    return picture;
}
