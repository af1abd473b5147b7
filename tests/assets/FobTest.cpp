/*
 * Feeds FobLoader with bytes from the sample figure, the sample pose or RawFob and compares the
 * blocks it builds. The samples go through a full round of writing and reading, while RawFob nests
 * blocks through callbacks to make old, uneven or broken files. Blocks refer to each other by id,
 * so a test takes the resID of a hierarchy node and looks it up in the loader's maps. The last
 * test works on blend nodes directly, without a file.
 */
#include "assets/fob/FobLoader.h"

#include "SampleFigure.h"
#include "assets/fob/TextureData.h"
#include "engine/file/Stream.h"
#include "support/Testing.h"

using namespace engine;
using namespace Kovrel::Fob;

static void ExpectNear(const Mat4& a, const Mat4& b) {
    for (int column = 0; column < 4; ++column) EXPECT_LT(glm::length(a[column] - b[column]), 1e-6f);
}

TEST(Fob, AFigureIsReadAsItWasWritten) {
    sample::Figure figure;
    FobLoader fob;
    MemoryStream file(figure.Write());
    fob.Parse(file);
    EXPECT_FALSE(fob.isAnimation());
    EXPECT_EQ(fob.version, 2);
    // A block whose length was misread would leave the position short of the end or beyond it.
    EXPECT_EQ(file.Position(), file.Length());

    auto& tree = *fob.rootHierarchy();
    ASSERT_EQ(tree.rootNode->children.size(), 2u);
    auto node = fob.toBlockMap.At(tree.rootNode->children[0]->resID);
    EXPECT_EQ(node->m_resourceName, "Bip01 L UpperArm");
    EXPECT_EQ(node->Pos, figure.arm.Pos);
    EXPECT_TRUE(NearlyEqual(node->Rot, figure.arm.Rot));
    // The parts are addressed by position from here on: 0 is the mesh, 2 and 3 are morph channels
    // and 4 is the material. Another order in the sample figure would break these lookups.
    auto& parts = tree.rootNode->children[1]->children;
    ASSERT_EQ(parts.size(), 5u);

    auto skin = fob.skinbindBlockMap.begin()->second;
    EXPECT_EQ(skin->boneNames, figure.skin.boneNames);
    ExpectNear(skin->bonePoses[1], figure.skin.bonePoses[1]);

    auto mesh = fob.meshBlockMap.At(parts[0]->resID);
    EXPECT_EQ(mesh->vertexArray, figure.mesh.vertexArray);
    EXPECT_EQ(mesh->normalArray, figure.mesh.normalArray);
    EXPECT_EQ(mesh->uvArray, figure.mesh.uvArray);
    EXPECT_EQ(mesh->tris, figure.mesh.tris);
    EXPECT_EQ(mesh->boneWeightArray, figure.mesh.boneWeightArray);
    EXPECT_EQ(mesh->skinBindID, skin->m_blockID);
    // The texture runs around the tube and upwards.
    for (size_t i = 0; i < mesh->tangentArray.size(); ++i) {
        // The expected tangent is at right angles to both the normal and the upward axis, with -1
        // as its handedness. A normal of (0, 0, -1) gives (1, 0, 0, -1).
        const Vec4 around(glm::cross(mesh->normalArray[i], Vec3(0, 1, 0)), -1);
        EXPECT_LT(glm::length(mesh->tangentArray[i] - around), 1e-6f);
    }

    auto channel = [&](size_t part) {
        // The map holds blocks of many kinds under their base type; the cast gives null if the
        // part is no morph channel.
        return std::dynamic_pointer_cast<MorphChannelBlock>(fob.blockMap.At(parts[part]->resID));
    };
    EXPECT_EQ(channel(2)->channelName, "Width");
    EXPECT_EQ(channel(2)->targetPercentageArray, (std::vector<float>{50, 100}));
    EXPECT_EQ(*channel(2)->targetArray[1], *figure.shape.vertexArray);
    EXPECT_EQ(channel(2)->targetArray[0], channel(2)->targetArray[1]);  // one list for all
    EXPECT_EQ(*channel(3)->targetArray[0], figure.mesh.vertexArray);

    auto material = fob.matBlockMap.At(parts[4]->resID);
    EXPECT_EQ(material->m_resourceName, "cloth");
    EXPECT_EQ(material->diffuse, figure.material.diffuse);
    EXPECT_EQ(material->shininess, 12);
    EXPECT_TRUE(material->isTwoSided);
    EXPECT_EQ(material->textureFileNames, figure.material.textureFileNames);
    EXPECT_EQ(material->textureParams[0].texName, "diffuse");
    EXPECT_FLOAT_EQ(material->textureParams[0].uvOffset.x, 0.35f);
    auto layers = material->blendTrees.at(0);
    EXPECT_EQ(layers->GetChild(0)->MaterialName(), "cloth");
    EXPECT_EQ(layers->GetFullTreeTagName(), "[diffuse [print:tex/print][masked [glow ]]]");
    EXPECT_EQ(layers->GetChild(0)->UVScale(), Vec2(3, 4));
    // Names are found without regard to case, so this is the same layer as "glow" below.
    EXPECT_EQ(layers->FindNode("GLOW")->GetColorAsString("color2"), "1,0.5,0,1");
    EXPECT_EQ(layers->FindNode("glow")->GetBoolAsString("isLinear"), "False");
}

TEST(Fob, APoseIsReadAsItWasWritten) {
    FobLoader fob;
    fob.Parse(sample::Pose());
    ASSERT_TRUE(fob.isAnimation());
    auto& tracks = fob.AnimBlock->Tracks;
    ASSERT_EQ(tracks.size(), 2u);
    EXPECT_EQ(tracks.At("Bip01 Pelvis").size(), 7u);
    EXPECT_EQ(tracks.At("Bip01 Pelvis").At("pos_y").Evaluate(0.5f), 1);
    // A quaternion holds the sine of half the angle, so this is a turn of 45 degrees about z.
    EXPECT_NEAR(tracks.At("Bip01 Spine").At("rq_z").Evaluate(1), std::sin(glm::radians(22.5f)), 1e-6);
}

// Files that the writer doesn't make: old versions, and what the artists' tools left in them.
struct RawFob : FobWriter {
    // The sub-blocks of a mesh of one triangle.
    void Triangle(const std::function<void()>& more = {}) {
        // `more` runs inside the mesh block, so whatever it writes becomes a further sub-block of
        // mesh 100, after the four that are written here.
        WriteBlock(100, TYPE_MESH, [&] {
            WriteString("mesh");
            WriteBlock(0, SUBTYPE_VERTEX_ARRAY, [&] {
                WriteArray(std::vector<Vec3>{{0, 0, 0}, {0, 1, 0}, {1, 0, 0}});
            });
            WriteBlock(0, SUBTYPE_NORMAL_ARRAY, [&] { WriteArray(std::vector<Vec3>(3, {0, 0, -1})); });
            WriteBlock(0, SUBTYPE_UV_ARRAY, [&] { WriteArray(std::vector<Vec2>{{0, 0}, {0, 1}, {1, 0}}); });
            WriteBlock(0, SUBTYPE_FACE_INDICES, [&] { WriteArray(std::vector<uint16_t>{0, 1, 2}); });
            if (more) more();
        });
    }
    // A tree is written from the top down, each node saying how many children follow. Node(13, 2),
    // Node(100, 0), Node(100, 0) is object 13 with mesh 100 twice below it.
    void Node(uint16_t id, uint16_t children) { Write(id), Write(children); }
    void Tree(const std::function<void()>& nodes) {
        WriteBlock(9000, TYPE_HIERARCHY, [&] { WriteString("tree"), nodes(); });
    }
    void Floats(std::initializer_list<float> values) { WriteArray(std::vector<float>(values)); }
    void OldVersion() {
        VersionBlock old;
        Add(old);
    }
};

TEST(Fob, OldFilesTurnTheirBonesTheOtherWay) {
    RawFob file;
    file.OldVersion();
    // This is both the sine and the cosine of 45 degrees, so the file's 0, 0, s, s, in the order
    // x, y, z, w, is a quarter turn about z. Quat in the expectation below takes w first.
    const float s = std::sqrt(0.5f);
    file.WriteBlock(12, TYPE_SKIN_BINDING, [&] {
        file.WriteString("");
        file.Floats({1, 0, 0, 0, 0, s, s});  // the mesh stood here, turned a quarter
        file.Write(uint16_t(1));
        file.WriteString("bone");
        file.Floats({0, 0, 0, 0, 0, s, s});
    });
    file.WriteBlock(13, TYPE_VISUAL_OBJECT, [&] { file.WriteString("v"), file.Floats({0, 0, 0, 0, 0, 0, 1}); });
    file.Triangle([&] { file.WriteBlock(0, SUBTYPE_BIND_REFERENCE, [&] { file.Write(uint16_t(7)); }); });
    // The mesh hangs twice below its object: it moves once.
    file.Tree([&] { file.Node(13, 2), file.Node(100, 0), file.Node(100, 0); });
    FobLoader fob;
    fob.Parse(file.Bytes());
    auto mesh = fob.meshBlockMap.At(100);
    // The mesh asks for binding 7, which this file doesn't have, and gets its only one, 12. In a
    // file without bindings the same reference is an error, as a case of
    // DamagedFilesSayWhatIsWrong shows.
    EXPECT_EQ(mesh->skinBindID, 12);
    // The turn is reversed to -90 degrees: (0, 1, 0) becomes (1, 0, 0), and the move by 1 makes it
    // (2, 0, 0). Applying the transform a second time would give (1, -2, 0).
    EXPECT_TRUE(NearlyEqual(mesh->vertexArray[1], Vec3(2, 0, 0)));  // up became right
    EXPECT_TRUE(NearlyEqual(mesh->normalArray[0], Vec3(0, 0, -1)));
    ExpectNear(fob.skinbindBlockMap.At(12)->bonePoses[0], TRS(Vec3(0), Quat(s, 0, 0, -s), Vec3(1)));

    RawFob pose;
    pose.OldVersion();
    pose.WriteBlock(100, TYPE_ANIMATION, [&] {
        pose.WriteString("");
        pose.Write(uint16_t(5));
        // A rotation key is five floats, the time and then x, y, z, w; a UV key is four, starting
        // with time and value. `count` has to fit the floats that are passed.
        auto track = [&](const char* target, DataSubType type, std::initializer_list<float> keys, int32_t count = 2) {
            pose.WriteBlock(0, SUBTYPE_ANIMATION_TRACK, [&] {
                pose.WriteString(target);
                pose.WriteBlock(0, type, [&] { pose.Write(count), pose.Floats(keys); });
            });
        };
        track("Bip02 Hand", SUBTYPE_TRACK_R, {0, 0, 0, s, s, 1, 0, 0, s, s});
        track("Bip01 Hand", SUBTYPE_TRACK_R, {0, 0, 0, 0, 1, 1, 0, 0, 0, 1});  // the first one stays
        track("Bip01 L Toe0", SUBTYPE_TRACK_R, {0, 0, 0, 0, 1, 1, 0, 0, 0, 1});
        track("Head", SUBTYPE_TRACK_R, {0, 0, 0, 0, 1}, 1);
        track("cloth.uOffset", SUBTYPE_TRACK_BFLOAT_UV, {0, 0.2f, 1, 0, 1, 0.5f, 0, 1});
    });
    FobLoader animation;
    animation.Parse(pose.Bytes());
    auto& tracks = animation.AnimBlock->Tracks;
    // Five tracks become two. Bip02 Hand is filed under Bip01 Hand, where the later track of that
    // name is ignored, and neither the toe nor Head with its single key leaves an entry.
    ASSERT_EQ(tracks.size(), 2u);
    EXPECT_NEAR(tracks.At("Bip01 Hand").At("rq_z").Evaluate(0), -s, 1e-6);
    auto& keys = tracks.At("cloth.uOffset").At("uOffset").Keys();
    // An old offset is turned round: 0.2 becomes 1 - 0.2 = 0.8.
    EXPECT_FLOAT_EQ(keys[0].value, 0.8f);
    EXPECT_FLOAT_EQ(keys[0].inTangent, 0.7853982f);
}

TEST(Fob, APointFollowsItsFourStrongestBones) {
    RawFob file;
    file.Triangle([&] {
        file.WriteBlock(0, SUBTYPE_VERTEX_WEIGHT_ARRAY, [&] {
            file.Write(uint16_t(3));
            auto point = [&](uint16_t vertex, std::initializer_list<float> weights) {
                file.Write(vertex), file.Write(uint8_t(weights.size()));
                uint16_t bone = 0;
                for (float weight : weights) file.Write(bone++), file.Write(weight);
            };
            // The points are written out of order on purpose of the check: each record names its
            // vertex. Here six bones pull, and the strongest four weigh 0.4 + 0.3 + 0.1 + 0.1 =
            // 0.9.
            point(2, {0.05f, 0.1f, 0.4f, 0.05f, 0.3f, 0.1f});
            point(0, {0.5f, 0.2f});
            point(1, {0, 0, 0, 0, 0});
        });
    });
    file.Tree([&] { file.Node(100, 0); });
    FobLoader fob;
    fob.Parse(file.Bytes());
    auto& weights = fob.meshBlockMap.At(100)->boneWeightArray;
    EXPECT_EQ(weights[2].bones[0], 2);
    // After weights are dropped the rest is scaled to a sum of 1, so bone 2 comes first with 0.4 /
    // 0.9.
    EXPECT_FLOAT_EQ(weights[2].weights[0], 0.4f / 0.9f);
    // Nothing was dropped here, so the weights stay at a sum of 0.7.
    EXPECT_EQ(weights[0].weights, (std::array<float, 4>{0.5f, 0.2f, 0, 0}));
    // Five zeros are over the limit too, but scaling them would divide by 0; the default weights
    // are expected instead.
    EXPECT_EQ(weights[1].weights, BoneWeight().weights);
}

TEST(Fob, TexturesWithoutRoomDoNoHarm) {
    sample::Figure figure;
    // With all texture points in one place the triangles cover no area of the texture, and the
    // usual tangent formula would divide by 0. Any unit vector at right angles to the normal will
    // do.
    figure.mesh.uvArray.assign(figure.mesh.uvArray.size(), Vec2(0.5f));
    FobLoader fob;
    fob.Parse(figure.Write());
    auto& mesh = *fob.meshBlockMap.begin()->second;
    for (size_t i = 0; i < mesh.tangentArray.size(); ++i) {
        EXPECT_NEAR(glm::length(Vec3(mesh.tangentArray[i])), 1, 1e-6);
        EXPECT_NEAR(glm::dot(Vec3(mesh.tangentArray[i]), mesh.normalArray[i]), 0, 1e-6);
    }
    TextureParameter untiled;
    // A tiling of 0 must still leave a finite offset, here the given 0.1.
    untiled.SetParameters({{"uTiling", 0.f}, {"uOffset", 0.1f}});
    EXPECT_EQ(untiled.uvOffset, Vec2(0.1f, 0));
}

TEST(Fob, DamagedFilesSayWhatIsWrong) {
    struct Case {
        const char* message;
        std::function<void(RawFob&)> write;
    };
    // Each case has to throw a FobLoaderException with exactly this text. An empty message is
    // compared as well and doesn't mean that any text will do.
    const Case cases[] = {
        {"", [](RawFob&) {}},
        {"Cannot find resource 5", [](RawFob& f) { f.Tree([&] { f.Node(5, 0); }); }},
        {"A node of the hierarchy lies below itself.",
         [](RawFob& f) { f.Tree([&] { f.Node(0, 1), f.Node(7, 1), f.Node(7, 0); }); }},
        {"A node of the hierarchy lies below itself.",  // only when both places are seen together
         [](RawFob& f) { f.Tree([&] { f.Node(0, 2), f.Node(7, 1), f.Node(8, 0), f.Node(8, 1), f.Node(7, 0); }); }},
        {"The hierarchy has no top.", [](RawFob& f) { f.Tree([&] { f.Node(0, 1), f.Node(0, 0); }); }},
        {"The hierarchy is nested too deep.",
         [](RawFob& f) {
             f.Tree([&] {
                 // One chain of 5000 nodes, each the only child of the one before.
                 for (uint16_t i = 0; i < 5000; ++i) f.Node(i, 1);
             });
         }},
        {"The hierarchy is nested too deep.",
         [](RawFob& f) {
             f.Tree([&] {
                 f.Node(0, 5000);
                 // As written, no branch goes deeper than two below the top. Since equal ids are
                 // one node, the pairs 1-2, 2-3 and so on join into a chain of 5001, so the depth
                 // has to be judged after joining.
                 for (uint16_t i = 1; i <= 5000; ++i) f.Node(i, 1), f.Node(uint16_t(i + 1), 0);
             });
         }},
        {"blockId=0", [](RawFob& f) { f.WriteBlock(0, TYPE_VER, [&] { f.WriteString("2"); }); }},
        {"Stream not proceed curPos=20 <= startPos=20, block resource was NullBlock",
         [](RawFob& f) { f.WriteBlock(1, TYPE_ACTOR_SKELETON, [] {}); }},
        {"mesh 100 cannot find skin bind resource 7",
         [](RawFob& f) {
             f.Triangle([&] { f.WriteBlock(0, SUBTYPE_BIND_REFERENCE, [&] { f.Write(uint16_t(7)); }); });
             f.WriteBlock(1, TYPE_VISUAL_OBJECT, [&] { f.WriteString(""), f.WriteTransform({}, {}, {}); });
             f.Tree([&] { f.Node(1, 1), f.Node(100, 0); });
         }},
        {"Deserialize error", [](RawFob& f) { f.WriteBlock(1, TYPE_MESH, [&] { f.WriteString("no shape"); }); }},
        {"Deserialize error",
         [](RawFob& f) {  // a triangle of a fourth point
             // Node serves only to write two 16-bit numbers here. The indices are 0, 1, 3, while
             // the points end at 2.
             f.Triangle([&] { f.WriteBlock(0, SUBTYPE_FACE_INDICES, [&] { f.Node(0, 1), f.Write(uint16_t(3)); }); });
         }},
        {"",  // two thousand million keys
         [](RawFob& f) {
             f.WriteBlock(1, TYPE_ANIMATION, [&] {
                 f.WriteString(""), f.Write(uint16_t(1));
                 f.WriteBlock(0, SUBTYPE_ANIMATION_TRACK, [&] {
                     f.WriteString("x");
                     // No keys follow the count. An attempt to make room for all of them could end
                     // in std::bad_alloc, which the catch below doesn't take.
                     f.WriteBlock(0, SUBTYPE_TRACK_R, [&] { f.Write(int32_t(0x7FFFFFFF)); });
                 });
             });
         }},
        {"Deserialize error",  // layers in a ring
         [](RawFob& f) {
             f.WriteBlock(1, TYPE_MATERIAL, [&] {
                 f.WriteString("m"), f.WriteArray(std::vector<float>(13));
                 f.WriteBlock(0, SUBTYPE_MATERIAL_NODE_LIST, [&] {
                     f.Write(uint8_t(2));
                     for (uint16_t i : {0, 1}) f.WriteBlock(i, 1, [&] { GenericBlendNode("").SerializeCore(f); });
                 });
                 f.WriteBlock(0, SUBTYPE_MATERIAL_SHADER_LIST, [&] {
                     f.Write(uint8_t(0)), f.Write(uint8_t(1));
                     // The shader lists its layers like a hierarchy, by number and count of
                     // children: 0 holds 1, which holds 0 again.
                     f.WriteBlock(0, SUBTYPE_MATERIAL_SHADER,
                                  [&] { f.WriteString(""), f.Node(0, 1), f.Node(1, 1), f.Node(0, 0); });
                 });
             });
         }},
    };
    for (const Case& one : cases) {
        RawFob file;
        one.write(file);
        FobLoader fob;
        try {
            fob.Parse(file.Bytes());
            ADD_FAILURE() << one.message;
        } catch (const FobLoaderException& e) {
            EXPECT_STREQ(e.what(), one.message);
        }
    }
}

TEST(Fob, LayersAreFoundMovedAndCopied) {
    auto root = std::make_shared<GenericBlendNode>("diffuse"), group = std::make_shared<GenericBlendNode>("g1");
    auto skin = std::make_shared<BitmapNode>("b1"), dots = std::make_shared<BitmapNode>("b2");
    root->AddChild(group);
    group->AddChild(skin);
    group->AddChild(dots);
    EXPECT_EQ(root->FindNodeByFullPath("Diffuse.G1.B2"), dots);
    // The first-match search may leave out layers between the names, here g1; the full path above
    // may not.
    EXPECT_EQ(root->FindNodeByFirstMatch("diffuse.b2"), dots);
    EXPECT_EQ(root->FindAllMatchedNodesByType(BlendNodeType::bitmap).size(), 2u);
    // The second argument limits the depth: b1 lies two levels below the root.
    EXPECT_EQ(root->FindNode("b1", 1), nullptr);
    EXPECT_TRUE(root->SharedCancelState()->Value == false);

    // A node that would lie below itself stays where it is.
    skin->AddChild(root);
    EXPECT_EQ(root->Parent(), nullptr);
    // Moves skin behind dots, which is why b2 stands before b1 in the tag name further down.
    EXPECT_TRUE(group->InsertChildAfter(skin, dots));
    EXPECT_EQ(group->GetChild(1), skin);
    EXPECT_FALSE(group->InsertChildAt(skin, root));

    // A picture without pixels, since sizes and clipping need only its width and height.
    struct Picture : TextureData {
        Picture(int width, int height) { SetWidth(width), SetHeight(height); }
        void Decompress() override {}
        bool HasUncompressedData() const override { return false; }
        std::vector<Color> GetUncompressedData() override { return {}; }
        void Destroy() override {}
    };
    EXPECT_FALSE(root->CanProcess());
    EXPECT_TRUE(root->SetTexture("diffuse.g1.b1", "skin", std::make_shared<Picture>(512, 256)));
    EXPECT_TRUE(dots->SetTexture("dots", std::make_shared<Picture>(1024, 128)));
    EXPECT_FALSE(root->SetTexture("none", nullptr));
    EXPECT_TRUE(root->SharedCancelState()->Value);
    skin->UpdateOutputSize();
    // The update starts at a leaf and reaches the root. Width and height are each the largest
    // below: 1024 from dots and 256 from skin.
    EXPECT_EQ(root->OutputPixelCount(), 1024 * 256);
    dots->SetClipRectangle({0.5f, 0, 0.25f, 1});
    // The rectangle is in fractions of the picture: 0.5 * 1024 = 512.
    EXPECT_EQ(dots->ClipX(), 512);

    root->SetInt("opacity", 300);
    root->SetFloat("own", 1234.56789f);
    auto copy = root->Clone();
    // The 300 set above is limited to 255.
    EXPECT_EQ(copy->Opacity(), 255);
    EXPECT_EQ(copy->GetFloatAsString("own"), "1234.568");
    EXPECT_EQ(copy->GetFullTreeTagName(), "[diffuse [g1 [b2:dots][b1:skin]]]");
    BlendNode::DestroyBitmapData(copy);
    EXPECT_FALSE(copy->CanProcess());
    // The copy has nodes of its own, so taking its pictures away leaves the root able to work.
    EXPECT_TRUE(root->CanProcess());

    struct Resampled : BitmapNode {
        using BitmapNode::BitmapNode, BitmapNode::Resample;
    };
    const std::vector<Color> row{{0, 0, 0}, {1, 1, 1}};
    // Pixel 1 of the 4 reads at 1 * 2 / 4 = 0.5, halfway from black to white. Sampling at pixel
    // centres would read at 0.25 instead.
    EXPECT_EQ(Resampled("").Resample(row, 2, 1, 4, 1, true)->at(1), Color(0.5f, 0.5f, 0.5f));
}
