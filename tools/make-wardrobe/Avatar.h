// Her own two archives: the body in three parts, and the head with eyes, lashes, teeth, and the sliders of the face.
// Make-up and tattoos are painted on the same shapes.
#pragma once

#include "make-wardrobe/Figure.h"
#include "make-wardrobe/FrontView.h"
#include "make-wardrobe/Paint.h"

namespace wardrobe {

// The share of the sky that each point sees past the triangles.
std::vector<float> SkySeen(const Points& points, const Points& normals,
                           const std::vector<std::array<int, 3>>& triangles);

// What the table calls a channel: its name and the shapes of the package at its ends.
struct Slider {
    std::string name, source;
};

class Avatar {
public:
    explicit Avatar(const Woman& her);

    const Woman& Her() const { return her_; }
    const FrontView& Front() const { return front_; }
    // "body", "UpperLimbs", "LowerLimbs" or "head", as the picture of its skin lies on it; lengths of the package.
    const Shape& Part(const std::string& name) const;

    // 1 on her lips, 0 inside of her mouth, which no lipstick reaches.
    float BeforeTeeth(Vec3 point) const { return Soft(-.04f, -.01f, point.z - TeethDepth(point.x)); }

    // How her skin follows the bones at a point of the body.
    engine::BoneWeight BodyWeight(size_t point) const;

    void WriteBody(const std::string& path) const;
    void WriteHead(const std::string& path, const std::vector<Slider>& sliders) const;
    void WritePose(const std::string& path, const std::string& name) const;
    // "smile", "laugh"...; throws for a face that she can't make.
    void WriteExpression(const std::string& path, const std::string& name) const;

private:
    static constexpr int FirstFaceBone = 6;

    void Divide();
    void Shade();
    Points SliderEnd(const std::string& source, bool most) const;
    Shape Lashes() const;
    Vec4 Skin(const Texel& at, float shade) const;
    Vec4 Face(const Texel& at, float shade) const;
    float Brow(Vec2 at) const;
    float TeethDepth(float x) const;  // how far forward they stand
    // They would shine out of the corners of a closed mouth: until she laughs they are up in her head.
    static constexpr Vec3 TeethAway{0, .5f, -.6f};
    Picture PaintSkin(const Shape& shape, int side) const;
    // The head's own bones, and the weights of a body's point on them.
    engine::BoneWeight FaceWeights(size_t point) const;
    void AddFaceBones(Figure& head) const;
    // The upper lashes turn as a lid does, round a place behind its corners.
    int LashBone(bool left) const { return FirstFaceBone + int(faceBones_.size()) + (left ? 0 : 1); }
    Vec3 LidHinge(bool left) const;
    static constexpr const char* LashBoneNames[] = {"Lashes L", "Lashes R"};

    const Woman& her_;
    FrontView front_;
    std::vector<int> partOf_;      // of each face of the body
    std::vector<float> shade_;     // the sky that each point of the body sees
    std::vector<float> fromSeam_;  // of each point, to the cut between neck and head
    std::map<std::string, Shape> parts_;
    std::vector<int> faceBones_;  // the package's bones that move the face
};

}  // namespace wardrobe
