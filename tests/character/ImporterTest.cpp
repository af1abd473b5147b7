// From archives to scene objects: a sleeve of two bones that is posed, widened, worn and thrown away.

#include "SampleAsset.h"
#include "character/binding/MorphComponent.h"
#include "character/binding/SkinBindComponent.h"
#include "character/import/MeshHelper.h"
#include "engine/anim/Player.h"

using namespace engine;
using namespace Kovrel::Efa;

namespace {

constexpr const char* Pictures = "tests/character/pictures/";

EfaRootComponent& Import(const EfaBundle& bundle, EfaAssetImporter::Options options = nullptr) {
    EfaAssetImporter importer;
    importer.Import(bundle, options ? options : EfaAssetImporter::ImportOptions::DefaultOptions());
    EXPECT_TRUE(importer.EfaComponent());
    importer.EfaRootObject()->SetActive(true);
    return *importer.EfaComponent();
}
std::unique_ptr<EfaBundle> Sleeve(const std::string& definition = "<asset parentNode='Hand' heel='0.05'/>") {
    return sample::Packed("3DPackages/Material/sleeve.efa", {sample::Figure(12, 8).Write()}, definition,
                          {{"tex/cloth.png", sample::Picture(8, 200, 80, 120)}});
}

}  // namespace

using Importer = OnStage;

TEST_F(Importer, AnArchiveBecomesAFigureThatMovesAndChangesItsShape) {
    size_t before = Scene::ObjectCount();
    auto bundle = Sleeve();
    EfaRootComponent& sleeve = Import(*bundle);
    EXPECT_EQ(sleeve.Owner().name, "3DPackages:Material:sleeve.efa:asset.fob:::Root");
    EXPECT_EQ(sleeve.ParentNode, "Hand");
    EXPECT_TRUE(sleeve.HasHeelHeight);
    EXPECT_EQ(sleeve.CheckSkinBind(), 0);
    ASSERT_EQ(sleeve.SkinnedMeshRenderers.size(), 1u);
    ASSERT_EQ(sleeve.Materials.size(), 1u);
    Loop::Step(0.02);
    EXPECT_TRUE(LooksLike(*ReadScreen(), std::string(Pictures) + "sleeve.png"));

    (*sleeve.Bones.Find("bip01 l upperarm"))->SetLocalRotation(FromEuler({0, 0, 100}));
    sleeve.ApplyMorph({{"Width", 100}});
    Loop::Step(0.02);
    EXPECT_TRUE(LooksLike(*ReadScreen(), std::string(Pictures) + "sleeve-bent-and-wide.png"));

    auto material = sleeve.Materials[0];
    auto texture = sleeve.Textures.at(0);
    auto mesh = sleeve.SkinnedMeshRenderers[0]->sharedMesh;
    DestroyNow(&sleeve.Owner());
    Loop::Step(0.02);
    EXPECT_EQ(Scene::ObjectCount(), before);
    EXPECT_FALSE(Live(material) || Live(texture) || Live(mesh));
}

// An archive of two models, and one whose pouch hangs on both straps.
TEST_F(Importer, WhatWasBuiltGoesWithItsRoot) {
    using namespace Kovrel::Fob;
    FobWriter fob;
    HierarchyBlock tree;
    tree.m_resourceName = "bag";
    auto add = [&](const char* name) {
        TransformObjectBlock part;
        part.m_resourceName = name;
        return fob.Add(part);
    };
    auto bag = tree.Add(add("bag"), nullptr);
    auto left = tree.Add(add("left strap"), bag), right = tree.Add(add("right strap"), bag);
    const int pouch = add("pouch");
    tree.Add(pouch, left), tree.Add(pouch, right);
    fob.Add(tree);
    const std::vector<std::vector<sample::Bytes>> archives{{fob.Bytes()},
                                                           {sample::Figure().Write(), sample::Figure(6).Write()}};
    for (auto& fobs : archives) {
        const size_t before = Scene::ObjectCount();
        auto bundle = sample::Packed("bag.efa", fobs);
        DestroyNow(&Import(*bundle).Owner());
        Loop::Step(0.02);
        EXPECT_EQ(Scene::ObjectCount(), before);
    }
}

TEST_F(Importer, ACopyHasItsOwnBonesAndItsOwnShape) {
    auto bundle = Sleeve();
    EfaRootComponent& first = Import(*bundle);
    first.CleanUpOnDestroy = false;  // the copy shares meshes and materials
    auto& second = *Instantiate(first.Owner()).GetComponent<EfaRootComponent>();
    ASSERT_EQ(second.Bones.size(), first.Bones.size());
    EXPECT_TRUE((*second.Bones.Find("Bip01 L UpperArm"))->IsChildOf(&second.GetTransform()));
    ASSERT_EQ(second.MorphComponents.size(), 1u);
    second.MorphComponents[0]->MorphChannels.At("Width")->ParameterValue = 7;
    EXPECT_EQ(first.MorphComponents[0]->MorphChannels.At("Width")->ParameterValue, 50);
}

TEST_F(Importer, WornPiecesHangOnTheOthersBones) {
    auto bundle = Sleeve(), glove = Sleeve("<asset parentNode='Bip01 L UpperArm'/>");
    EfaRootComponent &body = Import(*bundle), &worn = Import(*glove);
    worn.Bones.Remove("Bip01 L UpperArm");  // as a garment without an arm of its own
    worn.ResetSkinBind();
    worn.ApplySkinBind();
    EXPECT_EQ(worn.CheckSkinBind(), 1);
    worn.AttachTo(&body);
    worn.AddSkinBindBoneSource(&body);
    worn.ApplySkinBind();
    EXPECT_EQ(worn.CheckSkinBind(), 0);
    Transform* arm = body.Bones.Find("Bip01 L UpperArm")->Get();
    EXPECT_EQ(worn.GetTransform().Parent(), arm);
    EXPECT_EQ(worn.SkinnedMeshRenderers[0]->bones[1].Get(), arm);
    worn.RemoveSkinBindBoneSource(&body);
    worn.ResetSkinBind();
    worn.Detach();
    EXPECT_EQ(worn.GetTransform().Parent(), nullptr);
}

// Without tangents a face with a normal map is black or striped.
TEST_F(Importer, AFinerCopyIsMadeForTheLightToo) {
    auto bundle = Sleeve();
    auto& skin = *Import(*bundle).SkinBindComponents.at(0);
    skin.DoBake = true;
    Loop::Step(0.02);
    auto& finer = *skin.GetComponent<MeshFilter>()->mesh;
    EXPECT_GT(finer.VertexCount(), skin.GetComponent<SkinnedMeshRenderer>()->sharedMesh->VertexCount());
    EXPECT_EQ(finer.Tangents().size(), size_t(finer.VertexCount()));
}

TEST_F(Importer, WhatDoesNotFitItsMeshIsLeftOut) {
    sample::Figure figure;
    figure.mesh.boneWeightArray[0].bones[0] = 77;  // no such bone
    figure.length.targetArray[0] = std::make_shared<std::vector<Vec3>>(3);
    auto bundle = sample::Packed("sleeve.efa", {figure.Write()});
    EfaRootComponent& sleeve = Import(*bundle);
    EXPECT_FALSE(sleeve.MorphChannelParameters.Contains("Length"));
    sleeve.ApplyMorph({{"Length", 100}, {"Width", 100}});
    EXPECT_EQ(sleeve.SkinnedMeshRenderers[0]->sharedMesh->BoneWeights()[0].weights[0], 0);
    Loop::Step(0.02);
}

TEST_F(Importer, APoseBecomesAClipForEachPartOfTheBody) {
    SceneObject& player = SceneObject::Create("Player");
    SceneObject& pelvis = SceneObject::Create("Bip01 Pelvis", &player.GetTransform());
    SceneObject& spine = SceneObject::Create("Bip01 Spine", &pelvis.GetTransform());
    auto& body = player.AddComponent<EfaRootComponent>();
    body.AddAllBones(pelvis.GetTransform());
    auto pose = sample::Packed("3DPackages/Animation/pose.efa", {sample::Pose()});
    auto options = std::make_shared<EfaAssetImporter::ImportOptions>();
    options->IgnoreAsset = true;
    options->AnimationRoot = &player.GetTransform();
    options->BodyComponent = &body;
    EfaAssetImporter importer;
    importer.Import(*pose, options);
    ASSERT_EQ(importer.AnimationClips.size(), 1u);
    auto& clips = importer.AnimationClips[0];
    ASSERT_EQ(clips.size(), 2u);
    auto& animation = player.AddComponent<AnimationPlayer>();
    for (auto& [layer, clip] : clips) {
        EXPECT_EQ(clip->name, "3DPackages:Animation:pose.efa:" + EnumText(layer));
        animation.AddClip(clip, clip->name);
        animation.Play(clip->name, PlayMode::StopSameLayer);
        animation.State(clip->name)->layer = int(layer);
    }
    animation.Advance(0.5f);
    EXPECT_NEAR(pelvis.GetTransform().LocalPosition().y, 1, 1e-5);
    EXPECT_NEAR(glm::degrees(glm::angle(spine.GetTransform().LocalRotation())), 45, 1e-2);
}

// A point at the origin whose slider leads it to x = 1 at 50 and x = 2 at 100.
TEST_F(Importer, SlidersLeadPointsThroughTheirShapes) {
    auto& object = SceneObject::Create("Face");
    auto& renderer = object.AddComponent<SkinnedMeshRenderer>();
    renderer.sharedMesh = std::make_shared<Mesh>();
    renderer.sharedMesh->SetVertices({{0, 0, 0}});
    auto& face = object.AddComponent<MorphComponent>();
    auto points = [](float x) { return std::make_shared<std::vector<Vec3>>(1, Vec3(x, 0, 0)); };
    face.Renderer = &renderer;
    face.BaseVertices = points(0);
    auto add = [&](const char* name, std::vector<MorphTarget> targets, std::vector<float> percentages) {
        auto channel = std::make_shared<Kovrel::Efa::MorphChannel>();
        channel->Name = name;
        channel->Targets = std::move(targets);
        channel->TargetPercentages = std::move(percentages);
        channel->ParameterValue = 0;
        face.AddMorphChannel(channel);
    };
    add("two", {{points(1)}, {points(2)}}, {50, 100});
    add("one", {{points(10)}}, {100});
    add("hair's breadth", {{points(1e-23f)}, {points(2e-23f)}}, {50, 100});
    const struct {
        const char* channel;
        float value, x;
    } cases[] = {{"two", 0, 0},    {"two", 25, 0.40625f},    {"two", 50, 1}, {"two", 75, 1.59375f},
                 {"two", 100, 2},  {"two", 150, 2},          {"one", 30, 3}, {"one", 200, 20},
                 {"one", -50, -5}, {"hair's breadth", 25, 0}};
    for (auto& one : cases) {
        face.ResetMorph();
        face.ApplyMorph({{one.channel, one.value}, {"unknown", 3}});
        EXPECT_NEAR(renderer.sharedMesh->Vertices()[0].x, one.x, 1e-4) << one.channel << " " << one.value;
    }
    // Other shapes at the same values
    face.ResetMorph();
    face.ApplyMorph({{"two", 50}, {"one", 30}});
    auto x = [&] { return face.ApplyMorph({}), renderer.sharedMesh->Vertices()[0].x; };
    EXPECT_NEAR(x(), 4, 1e-4);
    face.MorphChannels.At("two")->Targets[0] = {points(3)};
    EXPECT_NEAR(x(), 6, 1e-4);
    face.BaseVertices = points(1);
    EXPECT_NEAR(x(), 1 + 2 + 2.7f, 1e-4);
}

// A millimetre is much on a face.
TEST_F(Importer, SmallTrianglesHaveNormalsToo) {
    Mesh mesh;
    mesh.SetVertices({{0, 0, 0}, {0.001f, 0, 0}, {0, 0.001f, 0}});
    mesh.SetTriangles({0, 1, 2});
    MeshHelper::RecalculateNormals(mesh, 60);
    ASSERT_EQ(mesh.Normals().size(), 3u);
    for (const Vec3& normal : mesh.Normals()) EXPECT_NEAR(std::abs(normal.z), 1, 1e-5);
}

TEST_F(Importer, TheOlderLoaderTakesItsFigureAlong) {
    EfaLoader loader("sleeve.efa");
    loader.FobLoaders = Sleeve()->FobLoaders;
    int called = 0;
    loader.LoadOnMainThread([&](EfaLoader* loaded) { called += loaded->EfaComponent ? 1 : 0; });
    EXPECT_EQ(called, 1);
    loader.Dispose();
    Loop::Step(0.02);
    EXPECT_FALSE(loader.EfaObject);
}
