// The avatar's topmost component: her body, her head and what she wears. It puts assets on and takes them off, gives
// her a face and colours, and lifts her when she wears heels.
#pragma once

#include "character/import/EfaRootComponent.h"
#include "engine/anim/Player.h"

namespace Kovrel::Efa {

enum class HeelMode { Ground = 0, Pelvis = 1 };

class CharacterComponent : public engine::Component {
    DESCRIBED(CharacterComponent)
public:
    using Quality = ShaderBinaryBlend::Quality;
    using Colorbits = ShaderBinaryBlend::Colorbits;

    std::vector<engine::Ref<EfaRootComponent>> Assets;
    std::vector<std::shared_ptr<MaterialCustomizer>> MaterialCustomizers;  // in the order of their coming
    engine::Ref<engine::AnimationPlayer> Animation;
    engine::Ref<engine::Component> Animator;
    Efa::HeelMode HeelMode = Efa::HeelMode::Ground;
    engine::Ref<engine::Transform> LeftToe, RightToe;
    std::function<void(const std::string&)> LoggerInterface;

    EfaRootComponent* Body() const { return body_; }
    EfaRootComponent* Head() const { return head_; }
    void SetBody(EfaRootComponent* body);  // before the head
    void SetHead(EfaRootComponent* head);

    void Apply(EfaRootComponent& asset);
    void Unapply(EfaRootComponent& asset);

    // Takes the place of the face before: sliders that aren't named go back to the middle.
    void ApplyFaceShape(const engine::ValueMap& properties);
    void ApplyMaterialCustomizer(const std::shared_ptr<MaterialCustomizer>& materialCustomizer);
    void UnapplyMaterialCustomizer(const std::shared_ptr<MaterialCustomizer>& materialCustomizer);

    void RefreshMaterial(CosmeticPart part, bool compressed, Quality RTQuality, Colorbits RTColorType,
                         engine::TextureFormat tempformat);
    void RefreshAllMaterials(bool compressed, Quality RTQuality, Colorbits RTColorType,
                             engine::TextureFormat tempformat) {
        RefreshMaterial(CosmeticPart::All, compressed, RTQuality, RTColorType, tempformat);
    }
    void RefreshAllMaterials();
    engine::Routine RenderMaterialBody(CosmeticPart part);  // at the end of the frame
    void ClearTattooTemporaries();

    // A new pair of shoes: SetShoesParameters(0, 0), ValidateHeel(), then the same with the new heights.
    void SetShoesParameters(float heelheight, float shoeheight);
    void ValidateHeel();
    void UpdateHeel();
    float HeelHeight() const { return heelHeight_; }
    void SetHeelHeight(float height) { heelHeight_ = heelHeightDiff_ = height; }
    float ShoeHeight() const { return shoeHeight_; }
    void SetShoeHeight(float height) { shoeHeight_ = height; }

    // How the bones of the face stand without an expression.
    void StoreLocalTransform();
    void ResetLocalTransform();

    void LogAction(const std::string& message) const {
        if (LoggerInterface) LoggerInterface(message);
    }

private:
    struct Pose {
        engine::Vec3 position;
        engine::Quat rotation;
    };
    std::vector<EfaRootComponent*> Roots() const;  // body, then head
    // Straps would sink into a jacket, bags into full skirts and coats, and these skirts come through a coat: such
    // pieces bring a shape for each case, told by the names of their parts.
    void ChooseShapes();

    engine::Ref<EfaRootComponent> body_, head_;
    float heelHeight_ = 0, shoeHeight_ = 0, heelHeightDiff_ = 0, shoeHeightDiff_ = 0;
    engine::Vec3 leftToePosition_{0}, rightToePosition_{0}, bodyPosition_{0};
    bool updateHeelAngle_ = false, updateHeelHeight_ = false, updateShoeHeight_ = false;
    bool storedLocalTransform_ = false;
    EfaRootComponent::IgnoreCaseMap<Pose> headPoses_;
};

}  // namespace Kovrel::Efa
