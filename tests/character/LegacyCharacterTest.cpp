#include "character/AnimationSetPlayer.h"
#include "character/SampleAsset.h"

using namespace engine;
using namespace Kovrel::Efa;
using namespace Kovrel::CharacterSystem;

namespace {

// Her bones without any meshes, put together as if both archives had been loaded.
struct OldAvatar : Character {
    using Character::DefaultCallback;
};

struct LegacyCharacter : testing::Test {
    void SetUp() override {
        TypeOf<OldAvatar>();
        her = &SceneObject::Create("Her").AddComponent<OldAvatar>();
        her->Body = Root("Body", {"Bip01", "Bip01 Pelvis", "Bip01 Spine", "Bip01 Head", "Bip01 L Thigh", "Bip01 L Calf",
                                  "Bip01 LCalfTwist", "Bip01 L Foot", "Bip01 L Toe0", "Bip01 R Thigh", "Bip01 R Calf",
                                  "Bip01 RCalfTwist", "Bip01 R Foot", "Bip01 R Toe0"});
        her->Head = Root("Head", {"dummy_head", "UpperTooth", "LowerTooth", "Dummy_tougue1"});
        her->DefaultCallback(her->Body);
        EXPECT_FALSE(her->CharacterLoaded());
        her->DefaultCallback(her->Head);
        EXPECT_TRUE(her->CharacterLoaded());
    }
    void TearDown() override { Loop::Reset(); }
    static Character::Loader Root(const char* name, std::initializer_list<const char*> bones) {
        auto loader = std::make_shared<EfaLoader>(name);
        auto& root = SceneObject::Create(name).AddComponent<EfaRootComponent>();
        for (const char* bone : bones) SceneObject::Create(bone, &root.GetTransform());
        root.AddAllBones(root.GetTransform());
        loader->EfaObject = &root.Owner();
        loader->EfaComponent = &root;
        loader->Loaded = true;
        return loader;
    }
    static Character::Loader Pose(const std::string& path) {
        auto loader = std::make_shared<EfaLoader>(path);
        auto file = std::make_shared<MemoryStream>();
        EfaWriter archive(*file);
        archive.Add("pose.fob", sample::Pose());
        archive.Finish();
        loader->Preload(std::make_shared<MemoryStream>(file->Bytes()));
        EXPECT_TRUE(loader->HasAnimations());
        return loader;
    }
    static void Play(float seconds) {
        for (float t = 0; t < seconds; t += 0.1f) Loop::Step(0.1);
    }

    OldAvatar* her = nullptr;
};

}  // namespace

TEST_F(LegacyCharacter, EachLayerOfAPoseTellsItsEndOnce) {
    auto pose = Pose("pose.efa"), idle = Pose("idle.efa");
    int ends = 0;
    auto count = [&](auto&) { ++ends; };
    EXPECT_EQ(her->ApplyAnimation(pose, AnimLayers::All, count), 0);  // not known yet
    her->AddAnimation(*pose);
    her->AddAnimation(*idle);
    EXPECT_EQ(her->ApplyAnimation(pose, AnimLayers::All, count, 7), 0);
    EXPECT_EQ(her->ApplyAnimation(pose, AnimLayers::Head, count), 0);
    EXPECT_EQ(her->ApplyAnimation(pose, AnimLayers::All, count), 2);
    Play(0.8f);
    EXPECT_EQ(ends, 0);
    EXPECT_NEAR(her->GetAnimationTime(AnimLayers::LowerBody), 0.8f, 0.11f);
    Play(2);
    EXPECT_EQ(ends, 2);

    // Back to what she does between poses.
    her->idle = idle;
    her->ApplyAnimation(idle, AnimLayers::All, nullptr);
    her->ApplyAnimation(pose, AnimLayers::LowerBody, [&](auto& evt) { her->ReturnIdleCallback(evt); });
    Play(2);
    auto* player = her->GetComponent<AnimationPlayer>();
    EXPECT_TRUE(player->IsPlaying("idle.efa:LowerBody"));
    EXPECT_FALSE(player->IsPlaying("pose.efa:LowerBody"));
    EXPECT_TRUE(her->RemoveAnimation(*pose));
    EXPECT_EQ(player->State("pose.efa:LowerBody"), nullptr);
    EXPECT_FALSE(her->RemoveAnimation(*pose));
}

TEST_F(LegacyCharacter, SpareLayersGoRoundWhenAllAreTaken) {
    using enum AnimLayers;
    for (AnimLayers expected : {Other1, Other2, Other3, Other4, Other5, Other6, Other7, Other8, Other1}) {
        Character::AnimationContainer clips;
        auto clip = std::make_shared<AnimationClip>();
        EXPECT_EQ(her->AttachAnimation(clip, clips, Unknown, "wing.efa"), expected);
        EXPECT_EQ(clip->name, "wing.efa:" + EnumText(expected));
    }
}

TEST_F(LegacyCharacter, HeelsLiftHerAndHerMouthOpens) {
    auto shoes = Root("shoes.efa", {});
    shoes->AssetId = "shoes.efa";
    shoes->EfaComponent->HasHeelHeight = true;
    shoes->EfaComponent->HeelHeight = 0.05f;
    her->Head->EfaComponent->MorphChannelParameters.Set("mouth_up", 0);
    her->Apply(shoes);
    Play(0.3f);
    EXPECT_NEAR(her->Body->EfaComponent->GetTransform().LocalPosition().y, 0.05f, 1e-5f);
    EXPECT_TRUE(NearlyEqual(her->LeftLeg.Toe->LocalPosition(), {0.05f, 0, -0.05f}));
    EXPECT_NEAR(her->LowerTooth.Bone->LocalPosition().y, 0.006f, 1e-6f);
    EXPECT_NEAR(her->Tongue.Bone->LocalPosition().z, 0.012f, 1e-6f);
    her->UnApply(shoes);
    Play(0.3f);
    EXPECT_NEAR(her->Body->EfaComponent->GetTransform().LocalPosition().y, 0, 1e-5f);
    EXPECT_TRUE(NearlyEqual(her->LeftLeg.Toe->LocalPosition(), Vec3(0)));
}

TEST_F(LegacyCharacter, GoesThroughAProgrammeOfPosesUntilItIsStopped) {
    AnimationSetSequence programme;
    programme.ApplyJsonData("[[[3.0, 1.0]], [], [[3.0, 2.0]]]");
    EXPECT_EQ(programme.GetAllAnimationIds(), (std::vector{3, 1, 2}));
    AnimationSetPlayer::Efas poses{{1, Pose("1.efa")}, {2, Pose("2.efa")}};
    for (auto& [id, pose] : poses) her->AddAnimation(*pose);
    auto player = CharacterAnimationExtensions::CreateAnimationSetPlayer(*her, programme.GetEnumerator(), poses);
    std::string seen;
    player->OnAfterPlayNext.Add([&] { seen += std::to_string(player->Current().BodyAnimationId); });
    player->Play();
    player->Play();
    Play(2.5f);
    EXPECT_EQ(seen.substr(0, 3), "121");
    player->Stop();
    const std::string before = seen;
    Play(3);
    EXPECT_EQ(seen, before);
}

TEST(AnimationProgramme, TellsWhatIsWrongWithItsText) {
    const std::pair<const char*, const char*> cases[] = {
        {"[3.0]", "not a list!"},
        {"[[3.0]]", "element is not a list!"},
        {"[[[]]]", "count = 0!"},
        {"[[[1.0, 2.0, 3.0]]]", "count = 3!"},
        {"[[[3, 1.0]]]", "position 0 is [3 of type int]"},
        {"[[[3.0, \"a\"]]]", "position 1 is [a of type text]"},
        {"[[[3.5, 1.0]]]", "position 0"},
        {"[[[1e12, 1.0]]]", "position 0"},
    };
    for (auto& [text, reason] : cases) {
        AnimationSetSequence programme;
        try {
            programme.ApplyJsonData(text);
            ADD_FAILURE() << text;
        } catch (const FormatError& e) {
            EXPECT_NE(std::string(e.what()).find(reason), std::string::npos) << text << ": " << e.what();
        }
    }
}
