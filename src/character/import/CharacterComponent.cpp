#include "character/import/CharacterComponent.h"

#include "assets/efa/archive/MaterialCustomizer.h"
#include "character/material/MaterialComponent.h"
#include "core/KovrelDebugTrace.h"
#include "engine/base/Common.h"
#include "engine/run/Routine.h"
#include "engine/scene/SceneObject.h"

using namespace engine;

namespace Kovrel::Efa {

void CharacterComponent::Describe(TypeBuilder<CharacterComponent>& type) {
    type.Base<Component>();
    FIELDS(Animation, Animator, HeelMode);
}

std::vector<EfaRootComponent*> CharacterComponent::Roots() const {
    std::vector<EfaRootComponent*> roots;
    if (body_) roots.push_back(body_);
    if (head_) roots.push_back(head_);
    return roots;
}

void CharacterComponent::SetBody(EfaRootComponent* body) {
    body_ = body;
    if (!body) return;
    body->Owner().name = "Body";
    Transform& place = body->GetTransform();
    place.SetParent(&GetTransform(), false);
    place.SetLocalPosition(Vec3(0));
    place.SetLocalRotation(Quat(1, 0, 0, 0));
    place.SetLocalScale(Vec3(1));
    bodyPosition_ = place.LocalPosition();
    auto toe = [&](const char* bone, const char* name, Ref<Transform>& toe, Vec3& position) {
        auto* found = body->Bones.Find(bone);
        toe = found ? found->Get() : nullptr;
        if (!toe) return;
        position = toe->LocalPosition();
        toe->Owner().name = name;
    };
    toe("Bip01 L Toe0", "LToe", LeftToe, leftToePosition_);
    toe("Bip01 R Toe0", "RToe", RightToe, rightToePosition_);
}

void CharacterComponent::SetHead(EfaRootComponent* head) {
    head_ = head;
    if (!head) return;
    head->Owner().name = "Head";
    if (head->ParentNode.empty()) LogAction("Head has no parent node");
    head->AttachTo(body_);
}

void CharacterComponent::Apply(EfaRootComponent& asset) {
    Assets.push_back(&asset);
    bool onHead = head_ && head_->Bones.Contains(asset.ParentNode);
    asset.AttachTo(onHead ? head_ : body_);
    if (head_) asset.AddSkinBindBoneSource(head_);
    asset.AddSkinBindBoneSource(body_);
    asset.ApplySkinBind();
    ChooseShapes();
}
void CharacterComponent::Unapply(EfaRootComponent& asset) {
    asset.RemoveSkinBindBoneSource(body_);
    if (head_) asset.RemoveSkinBindBoneSource(head_);
    asset.ResetSkinBind();
    asset.Detach();
    std::erase_if(Assets, [&](auto& one) { return one.Get() == &asset; });
    ChooseShapes();
}

void CharacterComponent::ChooseShapes() {
    std::vector<SkinnedMeshRenderer*> parts;
    for (auto& asset : Assets) {
        if (!asset) continue;
        for (auto& part : asset->SkinnedMeshRenderers) {
            if (part) parts.push_back(part.Get());
        }
    }
    auto worn = [&](const char* kind) {
        return std::ranges::any_of(parts, [&](auto* part) { return part->Owner().name.starts_with(kind); });
    };
    const bool coat = worn("Coat"), jacket = coat || worn("Jacket"), skirt = !coat && worn("FullSkirt");
    for (auto* part : parts) {
        const std::string& name = part->Owner().name;
        if (name.ends_with(" with a coat")) part->SetEnabled(coat);
        if (name.ends_with(" without a coat")) part->SetEnabled(!coat);
        if (name.ends_with(" with a jacket")) part->SetEnabled(jacket);
        if (name.ends_with(" without a jacket")) part->SetEnabled(!jacket);
        if (name.ends_with(" with a full skirt")) part->SetEnabled(skirt);
        if (name.ends_with(" without a full skirt")) part->SetEnabled(!skirt && !coat);
    }
}

void CharacterComponent::ApplyFaceShape(const ValueMap& properties) {
    if (!head_) return KovrelDebugTrace::TaggedError("CharacterComponent", "Set Head before apply face shape");
    head_->ResetMorphChannelParameters();
    OrderedMap<std::string, float> values;
    for (auto& [name, value] : properties) values.Set(name, float(value.ToNumber()));
    head_->ApplyMorph(values);
}

void CharacterComponent::ApplyMaterialCustomizer(const std::shared_ptr<MaterialCustomizer>& materialCustomizer) {
    MaterialCustomizers.push_back(materialCustomizer);
    for (EfaRootComponent* root : Roots()) root->ApplyMaterialCustomizers(materialCustomizer.get(), false);
}
void CharacterComponent::UnapplyMaterialCustomizer(const std::shared_ptr<MaterialCustomizer>& materialCustomizer) {
    auto roots = Roots();
    for (size_t i = roots.size(); i-- > 0;) roots[i]->ApplyMaterialCustomizers(materialCustomizer.get(), true);
    auto known = std::find(MaterialCustomizers.begin(), MaterialCustomizers.end(), materialCustomizer);
    if (known != MaterialCustomizers.end()) MaterialCustomizers.erase(known);
}

void CharacterComponent::RefreshMaterial(CosmeticPart part, bool compressed, Quality RTQuality, Colorbits RTColorType,
                                         TextureFormat tempformat) {
    auto refresh = [&](EfaRootComponent* root, CosmeticPart which) {
        if (!root) return;
        root->SetRenderQuality(compressed, RTQuality, RTColorType, tempformat);
        root->RenderMaterials(which);
    };
    // A part of her body has a name; several of them are painted with all of it.
    const CosmeticPart skin = part & CosmeticPart::FullBody;
    const bool single =
        skin == CosmeticPart::body || skin == CosmeticPart::LowerLimbs || skin == CosmeticPart::UpperLimbs;
    if (skin != CosmeticPart::None) refresh(body_, single ? skin : CosmeticPart::FullBody);
    if ((part & CosmeticPart::Head) != CosmeticPart::None) refresh(head_, CosmeticPart::None);
}
void CharacterComponent::RefreshAllMaterials() {
    for (EfaRootComponent* root : Roots()) root->RenderMaterials(CosmeticPart::None);
}
Routine CharacterComponent::RenderMaterialBody(CosmeticPart part) {
    co_await EndOfFrame();
    if (body_) body_->RenderMaterials(part);
}

void CharacterComponent::ClearTattooTemporaries() {
    auto clear = [](const std::shared_ptr<Material>& material) {
        auto composed = Live(material) ? material->MainTexture() : nullptr;
        if (Live(composed) && composed->name.find("TattooRendered") != std::string::npos) engine::Destroy(composed);
    };
    for (EfaRootComponent* root : Roots()) {
        for (auto& material : root->Materials) clear(material);
        for (auto& part : root->MaterialComponents) {
            if (part) clear(part->Material);
        }
    }
    if (!head_) return;
    for (auto& part : head_->MaterialComponents) {
        if (!part || !part->ClonedTexture) continue;
        if (Live(part->ClonedTexture)) engine::Destroy(part->ClonedTexture);
        part->ClonedTexture = nullptr;
    }
}

void CharacterComponent::SetShoesParameters(float heelheight, float shoeheight) {
    heelHeightDiff_ = shoeHeightDiff_ = 0;
    if (LeftToe) LeftToe->SetLocalPosition(leftToePosition_);
    if (RightToe) RightToe->SetLocalPosition(rightToePosition_);
    if (body_) body_->GetTransform().SetLocalPosition(bodyPosition_);
    if (heelheight != heelHeight_) heelHeight_ = heelHeightDiff_ = heelheight;
    if (shoeheight != shoeHeight_) {
        shoeHeightDiff_ = shoeheight - shoeHeight_;
        shoeHeight_ = shoeheight;
    }
}
void CharacterComponent::ValidateHeel() {
    updateHeelAngle_ = updateHeelHeight_ = updateShoeHeight_ = true;
    UpdateHeel();
}
void CharacterComponent::UpdateHeel() {
    bool toes = LeftToe && RightToe;
    auto move = [](Transform& what, Vec3 by) { what.SetLocalPosition(what.LocalPosition() + by); };
    if (std::exchange(updateHeelAngle_, false) && toes) {
        Vec3 up(heelHeightDiff_, 0, -heelHeightDiff_);  // a foot's bones point down and to the toes
        move(*LeftToe, up);
        move(*RightToe, up);
    }
    if (std::exchange(updateHeelHeight_, false) && toes) move(body_->GetTransform(), {0, heelHeightDiff_, 0});
    if (std::exchange(updateShoeHeight_, false) && toes) move(body_->GetTransform(), {0, shoeHeightDiff_, 0});
}

void CharacterComponent::StoreLocalTransform() {
    if (storedLocalTransform_ || !head_) return;
    for (auto& [name, bone] : head_->Bones) {
        if (bone) headPoses_.Set(name, {bone->LocalPosition(), bone->LocalRotation()});
    }
    storedLocalTransform_ = true;
}
void CharacterComponent::ResetLocalTransform() {
    if (!storedLocalTransform_ || !head_) return;
    for (auto& [name, bone] : head_->Bones) {
        const Pose* stored = headPoses_.Find(name);
        if (!stored || !bone) continue;
        if (bone->LocalPosition() != stored->position) bone->SetLocalPosition(stored->position);
        if (bone->LocalRotation() != stored->rotation) bone->SetLocalRotation(stored->rotation);
    }
}

}  // namespace Kovrel::Efa
