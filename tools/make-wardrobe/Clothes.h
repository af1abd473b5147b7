// Dresses her: a piece of the data package, or one that is cut from the helpers around her body, is fitted, kept off
// the skin, given its cloth and packed as an archive.
#pragma once

#include "make-wardrobe/Avatar.h"
#include "make-wardrobe/Drape.h"
#include "make-wardrobe/Fabric.h"

namespace wardrobe {

// A line of content/wardrobe.csv.
struct Row {
    int id = 0, cut = 0;
    std::string kind, name, source, part, place, description;
    Fabric fabric;
    std::vector<int> layers;
};

class Tailor {
public:
    explicit Tailor(const Avatar& avatar);

    void Make(const Row& row, const std::string& path) const;
    // Who made the sources of the piece; for the credits.
    static std::vector<std::string> Sources(const Row& row);

private:
    enum class Worn { Alone, Under, Over };  // dungarees go over a shirt
    // A mesh with a picture of its own and what is left of it.
    struct Piece {
        Shape shape;
        std::string texture;
        bool loose = false;  // a skirt, not a trouser
        std::optional<Drape::Skirt> skirt;
        Worn worn = Worn::Alone;
        std::set<int> sash;     // points of the source that lie over the others
        Vec2 from{0}, span{1};  // what it covers of the texture, which may repeat
    };
    std::vector<Piece> Fitted(const Row& row) const;
    Piece Cut(const SourceMesh& mesh, Points points, const std::function<bool(size_t)>& take) const;
    Piece FromHelper(const Row& row) const;
    Piece Sewn(const Drape::Skirt& skirt, const std::function<float(float)>& waist = {}) const;
    // The skirt of a dress is sewn anew where the dress is narrowest.
    Piece SwingSkirt(Shape& dress, const std::function<bool(int point)>& falls) const;
    Piece Nails(const Row& row) const;
    void DropInside(Shape& shape, const std::function<bool(engine::Vec3)>& where) const;
    void KeepOff(Shape& shape, const Row& row, bool loose, Worn worn = Worn::Alone) const;
    void Tread(Shape& shape) const;
    void LevelLegs(Shape& shape) const;
    void Cling(Shape& shape) const;
    // What a coat covers at her arms is taken out of a top.
    Shape TakeSleeves(Shape& top) const;
    Picture Colour(Piece& piece, const Row& row, const std::vector<float>& sky, int side) const;
    bool IsHair(const Row& row) const { return !row.layers.empty() && row.layers[0] == 30; }
    bool IsShoe(const Row& row) const { return !row.layers.empty() && row.layers[0] == 20; }
    // Made around her foot, not of a source.
    bool OnLast(const Row& row) const { return row.part == "ballet flat" || row.part == "high heel"; }

    const Avatar& avatar_;
    const Woman& her_;
    Drape drape_;
    std::vector<size_t> skin_;  // the points of her body's surface
    std::vector<std::array<int, 3>> surface_;
};

}  // namespace wardrobe
