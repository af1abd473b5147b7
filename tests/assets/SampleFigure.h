// A small figure with one of everything that a character file can hold: bones, a skinned sleeve that can be morphed,
// and its material. Tests and measurements share it.
#pragma once

#include <cmath>

#include "assets/fob/AnimationBlock.h"
#include "assets/fob/BlendNodes.h"
#include "assets/fob/FobWriter.h"
#include "assets/fob/HierarchyBlock.h"
#include "assets/fob/MaterialBlock.h"
#include "assets/fob/MeshBlock.h"
#include "assets/fob/MorphBlocks.h"
#include "assets/fob/SkinBindingBlock.h"
#include "assets/fob/TransformObjectBlock.h"

namespace sample {

using namespace Kovrel::Fob;

// A tube around the y axis, its texture wound around it once.
inline MeshBlock Tube(int around, int rows) {
    MeshBlock mesh;
    mesh.m_resourceName = "sleeve";
    for (int row = 0; row <= rows; ++row) {
        for (int column = 0; column <= around; ++column) {
            const float u = float(column) / float(around), v = float(row) / float(rows), angle = u * 6.2831853f;
            const engine::Vec3 out(std::cos(angle), 0, std::sin(angle));
            mesh.vertexArray.push_back(out * 0.1f + engine::Vec3(0, v, 0));
            mesh.normalArray.push_back(out);
            mesh.uvArray.emplace_back(u, v);
            mesh.boneWeightArray.push_back({{0, row > 0 ? 1 : 0, 0, 0}, {1 - v, v, 0, 0}});
            if (row == rows || column == around) continue;
            const int32_t a = row * (around + 1) + column, b = a + around + 1;
            mesh.tris.insert(mesh.tris.end(), {a, b, a + 1, a + 1, b, b + 1});
        }
    }
    return mesh;
}

struct Figure {
    TransformObjectBlock root, arm;
    SkinBindingBlock skin;
    MaterialBlock material;
    MeshBlock mesh;
    MorphChannelReferenceBlock shape;
    MorphChannelBlock width, length;
    VisualObjectBlock sleeve;

    explicit Figure(int around = 4, int rows = 2) : mesh(Tube(around, rows)) {
        root.m_resourceName = "Root";
        arm.m_resourceName = "Bip01 L UpperArm";
        arm.Pos = {0, 0.5f, 0};
        arm.Rot = engine::FromEuler({0, 0, 30});
        skin.boneNames = {"Root", "Bip01 L UpperArm"};
        skin.bonePoses = {engine::Mat4(1), glm::inverse(engine::TRS(arm.Pos, arm.Rot, arm.Scale))};

        material.m_resourceName = "cloth";
        material.diffuse = {0.1f, 0.2f, 0.3f, 0.4f};
        material.shininess = 12;
        material.isTwoSided = true;
        material.textureFileNames = {{uint8_t(TextureSlot::Diffuse), "tex/cloth"}, {uint8_t(TextureSlot::Bump), "nm"}};
        TextureParameter tiled;
        tiled.texSlot = uint8_t(TextureSlot::Diffuse);
        tiled.uvScale = {2, 1};
        tiled._uvOffset = {0.1f, 0};
        material.textureParams = {tiled};
        auto layers = std::make_shared<GenericBlendNode>("diffuse");
        auto print = std::make_shared<BitmapNode>("print");
        auto glow = std::make_shared<GradientNode>("glow");
        print->SetFileName("tex/print");
        print->SetUVScale({3, 4});
        glow->SetColor("color", {1, 0.5f, 0});
        glow->SetIsLinear(false);
        layers->AddChild(print);
        layers->AddChild(std::make_shared<MaskBlendNode>("masked"));
        layers->GetChild(1)->AddChild(glow);
        material.blendTrees = {layers};

        shape.m_resourceName = "wide";
        shape.vertexArray = std::make_shared<std::vector<engine::Vec3>>(mesh.vertexArray);
        for (engine::Vec3& point : *shape.vertexArray) point.x *= 2;
        width.channelName = "Width";
        width.AddTarget(50, "wide");
        width.AddTarget(100, "wide");
        length.channelName = "Length";
        length.AddTarget(50, mesh.vertexArray);
        length.AddTarget(100, *shape.vertexArray);
        sleeve.m_resourceName = "Sleeve";
    }

    std::vector<uint8_t> Write() {
        FobWriter fob;
        HierarchyBlock tree;
        tree.m_resourceName = "figure";
        auto top = tree.Add(fob.Add(root), nullptr);
        tree.Add(fob.Add(arm), top);
        mesh.skinBindID = fob.Add(skin);
        auto visual = tree.Add(fob.Add(sleeve), top);
        tree.Add(fob.Add(mesh), visual);
        tree.Add(fob.Add(shape), visual);
        tree.Add(fob.Add(width), visual);
        tree.Add(fob.Add(length), visual);
        tree.Add(fob.Add(material), visual);
        fob.Add(tree);
        return fob.Bytes();
    }
};

// A held pose of two bones.
inline std::vector<uint8_t> Pose() {
    AnimationBlock pose;
    const float times[] = {0, 1};
    const engine::Quat turn = engine::FromEuler({0, 0, 45});
    const engine::Quat turns[] = {turn, turn};
    const engine::Vec3 places[] = {{0, 1, 0}, {0, 1, 0}};
    pose.SetPoses("Bip01 Pelvis", times, turns, places);
    pose.SetPoses("Bip01 Spine", times, turns);
    FobWriter fob;
    fob.Add(pose);
    return fob.Bytes();
}

}  // namespace sample
