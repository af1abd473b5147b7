/*
 * Composes an SVG from the named parts of a drawing and turns it into a JPEG. PaintLook keeps only
 * the definitions of the drawing, then has a Composition add references to them from back to
 * front, each in the colour of the piece worn. Later parts cover earlier ones, so the order of the
 * calls and of the part tables is the order of the layers. The finished document is drawn under a
 * lock, one at a time.
 */
#include "local-server/LookPainter.h"

#include <mutex>

#include "data/Category.h"
#include "data/Ids.h"
#include "draw-pictures/VectorPicture.h"
#include "engine/base/Text.h"

using namespace engine;
using DB::Category;

namespace localserver {

namespace {

// Ties a category of the catalogue to the id of the part that stands for it in the drawing.
// Categories may share a part, as trousers and jumpsuits do.
struct Part {
    int Category;
    const char* Name;
};
// From back to front: a top covers the waist of skirt or trousers, and a necklace lies over the
// dress.
constexpr Part Clothes[] = {{Category::ShoesId, "shoes"},      {Category::PantsId, "trousers"},
                            {Category::Jumpsuits, "trousers"}, {Category::SkirtsId, "skirt"},
                            {Category::ShortsId, "skirt"},     {Category::TopsId, "top"},
                            {Category::DressesId, "dress"},    {Category::Necklaces, "necklace"}};
constexpr Part OverArms[] = {{Category::CoatsId, "coat"}, {Category::BagsId, "bag"}};
constexpr Part MakeUp[] = {{Category::Blush, "blush"}, {Category::Eyeshadow, "eyeshadow"}};
constexpr Part OnTop[] = {{Category::FacialDeco, "face-art"},
                          {Category::Earrings, "earrings"},
                          {Category::Glasses, "glasses"},
                          {Category::Hats, "hat"}};

constexpr int Floral = 10, Striped = 11, Dotted = 12, Checked = 13;  // feature tags

struct Frame {
    const char* viewBox;
    int width, height;
};
// Indexed by Look::Frame, so both must keep the same order. The view box cuts out a part of the
// same drawing and has the proportions of the picture: 92 to 115 is 480 to 600.
constexpr Frame Frames[] = {{"0 0 480 600", 480, 600}, {"194 48 92 115", 480, 600}, {"198 56 84 84", 256, 256}};

constexpr const char* Backdrops[] = {"#f2b8c4", "#9fb4e0", "#9fd0c0", "#e0b070", "#c0a0d8", "#e8a58c", "#a8c890"};

std::string ColorText(const Color& color) {
    char text[8];
    // Shares outside 0 to 1 are clamped, so each takes two digits and the text fits its eight
    // bytes: 1, 0.5 and 0 give #ff8000.
    auto byte = [](float share) { return int(std::lround(std::clamp(share, 0.f, 1.f) * 255)); };
    snprintf(text, sizeof text, "#%02x%02x%02x", byte(color.r), byte(color.g), byte(color.b));
    return text;
}
std::string ColorOf(const Piece& piece, size_t which = 0) {
    // White stands in for a colour that the piece doesn't have.
    return which < piece.Colors.size() ? ColorText(piece.Colors[which]) : "#ffffff";
}

std::string HairStyle(const std::string& name) {
    struct {
        const char* word;
        const char* style;
    } words[] = {{"Bob", "bob"},      {"Bangs", "bob"},   {"Fringe", "bob"},   {"Crop", "bob"},
                 {"Pixie", "bob"},    {"Updo", "bun"},    {"Ponytail", "bun"}, {"Braid", "bun"},
                 {"Undercut", "bun"}, {"Curls", "curls"}, {"Afro", "curls"},   {"Ringlets", "curls"}};
    // The first word of the table that occurs wins, not the first in the name: "Braid Bob" is a
    // bob. Case matters.
    for (auto& [word, style] : words) {
        if (name.find(word) != std::string::npos) return style;
    }
    return "waves";
}

// Puts one part after the other onto the drawing.
class Composition {
public:
    Composition(XmlElement& drawing, const Look& look) : look_(look), onto_(&drawing) {}

    void Add(const std::string& part, const std::string& color) {
        XmlElement use;
        use.name = "use";
        // The fill passes to those shapes of the part that set none of their own.
        use.attributes = {{"href", "#" + part}, {"fill", color}};
        onto_->children.push_back(std::move(use));
    }
    void AddWorn(std::span<const Part> parts) {
        for (const Part& part : parts) {
            const Piece* piece = Worn(part.Category);
            if (!piece) continue;
            Add(part.Name, ColorOf(*piece));
            AddPattern(part.Name, *piece);
        }
    }
    // What is added inside `parts` belongs to the head, which is drawn larger.
    void AddHead(const std::function<void()>& parts) {
        XmlElement head;
        head.name = "g";
        // Scaled first, then moved: the point 100, 100 of a head part lands at 273, 129.
        head.attributes = {{"transform", "translate(240 96) scale(.33)"}};
        // While `parts` runs, Add writes into the group. The group joins the drawing only
        // afterwards, and so lies above what was there before.
        XmlElement* whole = std::exchange(onto_, &head);
        parts();
        onto_ = whole;
        onto_->children.push_back(std::move(head));
    }
    const Piece* Worn(int category) const {
        // With two pieces of one category only the first is seen.
        for (const Piece* piece : look_.Worn) {
            if (piece->Product->CategoryId == category) return piece;
        }
        return nullptr;
    }

private:
    void AddPattern(const std::string& part, const Piece& piece) {
        // Each name here needs a clip path in the drawing, such as top-window, which keeps the
        // pattern inside the garment.
        static const std::set<std::string> printed{"dress", "top", "skirt", "trousers", "coat"};
        if (!printed.contains(part)) return;
        // The first tag with a pattern decides: 12 before 10 gives dots and no flowers. Checks are
        // drawn as stripes.
        for (int feature : ParseMarks(piece.Product->FeatureTags)) {
            const char* pattern = feature == Floral                          ? "flowers"
                                  : feature == Dotted                        ? "dots"
                                  : feature == Striped || feature == Checked ? "stripes"
                                                                             : nullptr;
            if (!pattern) continue;
            XmlElement window;
            window.name = "g";
            window.attributes = {{"clip-path", "url(#" + part + "-window)"}};
            XmlElement* whole = std::exchange(onto_, &window);
            // The pattern takes the second colour of the piece, since the part below already has
            // the first.
            Add(pattern, ColorOf(piece, 1));
            onto_ = whole;
            onto_->children.push_back(std::move(window));
            return;
        }
    }

    const Look& look_;
    XmlElement* onto_;
};

}  // namespace

std::vector<uint8_t> PaintLook(const std::string& drawing, const Look& look) {
    XmlDocument document = XmlDocument::Open(drawing);
    const Frame& frame = Frames[size_t(look.Shown)];
    XmlElement& root = document.root;
    for (auto& [name, value] : root.attributes) {
        if (name == "viewBox") value = frame.viewBox;
    }
    // What stands behind the parts is an example for whoever opens the file.
    std::erase_if(root.children, [](const XmlElement& element) { return element.name != "defs"; });

    // It points into the document, so nothing may be added through it once the document has been
    // moved away below.
    Composition picture(root, look);
    const Piece* hair = picture.Worn(Category::HairStyles);
    const Piece* lips = picture.Worn(Category::Lips);
    const Piece* eyes = picture.Worn(Category::LensColorId);
    std::string style = hair ? HairStyle(hair->Product->Name) : "waves", hairColor = hair ? ColorOf(*hair) : "#5a3a28";
    // The remainder keeps any mood inside the table: with seven colours, mood 9 takes the third.
    picture.Add("backdrop", Backdrops[size_t(look.Mood) % std::size(Backdrops)]);
    // The head comes in two goes: the back of the hair lies behind the body, the face and the
    // front hair over the clothes.
    picture.AddHead([&] { picture.Add(style + "-back", hairColor); });
    picture.Add("body", look.SkinColor);
    picture.AddWorn(Clothes);
    // Between the two tables, so that arms lie over a top or dress but under a coat or bag.
    picture.Add("arms", look.SkinColor);
    picture.AddWorn(OverArms);
    picture.AddHead([&] {
        picture.Add("face", look.SkinColor);
        picture.AddWorn(MakeUp);
        picture.Add("eyes", eyes ? ColorOf(*eyes) : "#4a3020");
        picture.Add("brows", "#3a2620");
        picture.Add("lips", lips ? ColorOf(*lips) : "#c4606a");
        picture.Add(style + "-front", hairColor);
        picture.AddWorn(OnTop);
    });

    static std::mutex drawing_;  // the drawing tool has one pen
    std::lock_guard hold(drawing_);
    Picture drawn = VectorPicture::From(std::move(document)).Draw(frame.width, frame.height);
    return WriteJpeg(drawn.width, drawn.height, drawn.rgba, 88);
}

}  // namespace localserver
