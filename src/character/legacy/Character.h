// The older avatar: a body and a head that are loaded together, what she wears hung on both, and eyes, mouth and toes
// that follow her every frame. The game dresses CharacterComponent instead; nothing loads this one any more.
#pragma once

#include <deque>

#include "character/legacy/CharacterClips.h"

namespace Kovrel::Efa {

// Load the character first, then call LoadItem, and call Apply from the item callback, which is
// held back until both parts are assembled. UnApply takes an item off but leaves it loaded, ready
// to be applied again; Unload also disposes it.
class Character : public CharacterClips {
    DESCRIBED(Character)
public:
    enum class CharacterSex { Unknown = 0, Male, Female };
    // The two spellings share their values. With Pelvis, MoveHeels throws as soon as a height
    // change is due while UpdateHeel is on.
    enum class HeelModes { Ground = 0, Pelvis = 1, GROUND = 0, PELVIS = 1 };
    using TransformRef = engine::Ref<engine::Transform>;
    using BoneMap = EfaRootComponent::BoneMap;
    using LoadedCallback = std::function<void(Character&)>;
    using ItemCallback = std::function<void(const Loader&)>;

    // An item whose load ended before the character was ready. The shared pointer keeps the loader
    // alive while it waits.
    struct EfaReadyCallback {
        Loader EfaLoader;
        ItemCallback Callback;
    };
    struct CharacterColliderBone {
        const char *From, *To;  // To may be none
        float Radius;
    };
    // What moves with the mouth, and where it was when she was loaded.
    struct FacePart {
        TransformRef Bone;
        engine::Vec3 LocalPos{0};
    };
    // Both rest positions are taken in the first late update that finds both eyes, not at loading.
    // MeshLocalPos is in the character's space, LocalPos in that of the bone's parent.
    struct Eye : FacePart {
        engine::Ref<engine::Renderer> Mesh;
        engine::Vec3 MeshLocalPos{0};
    };
    struct Leg {
        TransformRef Thigh, Calf, CalfTwist, Foot, Toe;
    };

    // Both sexes use the same head template, so LoadMale and LoadFemale differ only in body, Sex
    // and camera height.
    static constexpr const char *MaleHeadTemplateFileName = "UniversalHead_new.efa",
                                *FemaleHeadTemplateFileName = "UniversalHead_new.efa",
                                *MaleBodyTemplateFileName = "Male_body_new.efa",
                                *FemaleBodyTemplateFileName = "Female_body_new.efa";
    // Her bones, and the objects of her face.
    static constexpr const char *ROOT = "Bip01", *PELVIS = "Bip01 Pelvis", *SPINE = "Bip01 Spine",
                                *SPINE1 = "Bip01 Spine1", *SPINE2 = "Bip01 Spine2", *NECK = "Bip01 Neck",
                                *HEAD = "Bip01 Head", *HEAD_NUB = "Bip01 HeadNub", *BREAST = "Bip01 breast",
                                *NOSE = "dummy_nose", *LEFT_EYE = "Dummy_Leye", *RIGHT_EYE = "Dummy_Reye",
                                *UPPER_TOOTH = "UpperTooth", *LOWER_TOOTH = "LowerTooth", *TONGUE = "Dummy_tougue1",
                                *LEFT_EYE_MESH = "girl_head.0", *RIGHT_EYE_MESH = "girl_head.1",
                                *LEFT_CLAVICLE = "Bip01 L Clavicle", *LEFT_UPPER_ARM = "Bip01 L UpperArm",
                                *LEFT_FOREARM = "Bip01 L Forearm", *LEFT_HAND = "Bip01 L Hand",
                                *LEFT_TOE = "Bip01 L Toe0", *LEFT_FOOT = "Bip01 L Foot", *LEFT_CALF = "Bip01 L Calf",
                                *LEFT_CALF_TWIST = "Bip01 LCalfTwist", *LEFT_THIGH = "Bip01 L Thigh",
                                *RIGHT_CLAVICLE = "Bip01 R Clavicle", *RIGHT_UPPER_ARM = "Bip01 R UpperArm",
                                *RIGHT_FOREARM = "Bip01 R Forearm", *RIGHT_HAND = "Bip01 R Hand",
                                *RIGHT_TOE = "Bip01 R Toe0", *RIGHT_FOOT = "Bip01 R Foot", *RIGHT_CALF = "Bip01 R Calf",
                                *RIGHT_CALF_TWIST = "Bip01 RCalfTwist", *RIGHT_THIGH = "Bip01 R Thigh";

    // One map for all characters. LoadCharacter only looks templates up here, and without an entry
    // it starts from a new loader with nothing cloned.
    inline static std::map<std::string, Loader> sharedEfaLoaders;  // by template

    static constexpr engine::Vec3 ToothPos_LocalPos{0, .006f, 0}, TonguePos_LocalPos{0, .006f, .01f};
    // Below 50 on mouth_up the tongue's offset is scaled by 1.2. From 50 on, LowerMovementScaling
    // and TongueScalingUpper both apply, which leaves .5 * .5 = .25 of it.
    static constexpr float LowerMovementScaling = .5f, TongueScalingLower = 1.2f, TongueScalingUpper = .5f;

    CharacterSex Sex = CharacterSex::Unknown;
    float CameraFullBodyHeight = 0;
    Loader Body, Head;
    bool HeadLoaded = false, BodyLoaded = false;
    LoadedCallback CharacterLoadedCallback;
    // Filled while the character isn't loaded and emptied from the front by SetCharacterLoaded.
    std::deque<EfaReadyCallback> EfaReadyQueue;
    // The keys are paths with their slashes turned into colons, so go through GetOrCreateEfaLoader
    // and not in with a raw path. The material archives of LoadItem have entries too, so
    // RemoveItems shows them to its predicate as well.
    engine::OrderedMap<std::string, Loader> loadedEfaLoaders;

    std::map<std::string, float> HeelSizes, ShoeHeights;  // by archive
    // The highest values of the maps above, worked out again by Apply and UnApply. OnUpdate
    // compares them with heelSize_ and shoeHeight_ to notice a change.
    float HeelSize = 0, ShoeHeight = 0;
    HeelModes HeelMode = HeelModes::Ground;
    bool UpdateHeel = true;

    bool UpdateEyesAnimation = true;
    // Without a target UpdateEyes leaves the rotation of the eye bones alone.
    TransformRef EyesLookAt;
    Eye LeftEye, RightEye;
    FacePart UpperTooth, LowerTooth, Tongue;
    Leg LeftLeg, RightLeg;
    std::vector<TransformRef> leftLegTransforms, rightLegTransforms;  // thigh, calf, foot, toe
    BoneMap HeadBones, UpperBodyBones, LowerBodyBones, LeftArmBones, RightArmBones;

    static Character& Instantiate(const std::string& name);
    engine::Transform& cachedTransform() const { return GetTransform(); }

    // The archives can't be loaded this way any more: she stays hidden, with a trace of the reason.
    void LoadMale(bool async, LoadedCallback characterLoadedCallback);
    void LoadFemale(bool async, LoadedCallback characterLoadedCallback);
    [[noreturn]] static void Preload(const std::string& templateFileName, const std::function<void()>& callback = {});
    static void PreloadHead() { Preload(FemaleHeadTemplateFileName); }
    static void PreloadMale() { Preload(MaleBodyTemplateFileName); }
    static void PreloadFemale() { Preload(FemaleBodyTemplateFileName); }
    static void PreloadAll(const std::function<void()>& callback = {});

    bool CharacterLoaded() const { return characterLoaded_; }
    void SetCharacterLoaded(bool loaded);
    // True as soon as the two loaders exist, which is before their archives are in;
    // CharacterLoaded tells when items can be applied.
    bool IsBoneReady() const { return Body && Head; }

    Loader GetOrCreateEfaLoader(const std::string& efaPath);
    void RemoveEfaLoader(const std::string& efaPath);
    Loader LoadItem(const std::string& templateFileName, const std::string& materialFileName,
                    const std::string& replacementShader, bool async, const ItemCallback& callback,
                    bool threadedMaterialLoad);
    // A colour or a face shape; it comes when she is there.
    Loader LoadFromProperties(const std::string& type, const engine::ValueMap& properties, ItemCallback callback);

    void Apply(const Loader& efa);
    void UnApply(const Loader& efa);
    void Unload(const Loader& efa);
    // Unloads the items for which the predicate returns true; a null predicate matches each of
    // them.
    void RemoveItems(const std::function<bool(const Loader&)>& predicate);
    void RemoveAllItems() { RemoveItems(nullptr); }
    void ApplyFaceShape(const engine::ValueMap& properties);
    void ApplyMaterialCustomizer(const std::shared_ptr<MaterialCustomizer>& mc, bool undo);
    void RenderMaterials();

    void SetCharacterLayer(int layer) { RecursiveSetLayer(GetTransform(), layer); }
    static void RecursiveSetLayer(engine::Transform& trans, int layer);
    void SetActive(bool active) { Owner().SetActive(active); }
    engine::Bounds FaceBounds() const;
    engine::Bounds FullBodyBounds() const;

    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroyed() override;

protected:
    // The body or the head is there; after both she is put together.
    void DefaultCallback(const Loader& efa);
    // Null until the part has its component, so most callers test the result first.
    EfaRootComponent* BodyRoot() const override { return Body ? Body->EfaComponent.Get() : nullptr; }
    EfaRootComponent* HeadRoot() const override { return Head ? Head->EfaComponent.Get() : nullptr; }

private:
    void LoadCharacter(const char* body, const char* head);
    void InvokeOrEnqueueCallback(const Loader& efa, const ItemCallback& callback);
    void RemoveCallback(const Loader& efa);
    void CacheBones();
    void CacheLegs(const BoneMap& bones);
    void BindCharacter();
    void GroupBones();
    void AddColliders(const EfaRootComponent& root);
    void BindEfaToCharacter(EfaLoader& efa);
    void UpdateEyes();
    void MoveEyeTextures(Eye& eye);
    void MoveMouth();
    void MoveHeels();

    bool characterLoaded_ = false;
    // The first two are the heights OnUpdate saw last. The other two are signed changes, which
    // MoveHeels adds to the current positions.
    float heelSize_ = 0, shoeHeight_ = 0, heelSizeDiff_ = 0, shoeHeightDiff_ = 0;
    // Raised in OnUpdate and cleared in MoveHeels, so that one height change moves the body once
    // and not in each frame.
    bool updateHeelAngleNow_ = false, updateHeelHeightNow_ = false, updateShoeHeightNow_ = false;
    bool firstTimeLateUpdate_ = true;
};

}  // namespace Kovrel::Efa
