/*
 * Builds a dressed avatar from a character component and keeps its outfit, pose, expression and
 * undo history in step. Construction makes body and head, then the equipment controller; if either
 * part is missing, the controller stays empty and dressing and playing do nothing. A change of
 * look goes through Wear, which dresses by way of the controller and starts animations where
 * needed. Grant turns a wish whose files have arrived into such a look and records it, while Undo,
 * Redo and UndoAll pass recorded looks back to Wear. InitCharacterProductHistory has to run before
 * steps are recorded.
 */
#include "character/kvsCharacter.h"

#include "character/AssetEfaManager.h"
#include "character/CharacterManager.h"
#include "character/IEquipmentControllerExtensions.h"
#include "character/import/CharacterComponent.h"
#include "data/GeneralConfig.h"
#include "data/Product.h"
#include "engine/base/Log.h"
#include "services/AppDataService.h"

using namespace engine;
using DB::ProductType;
using Kovrel::Efa::AnimLayers;
using Kovrel::KVS::Ask::Catalogue;

std::shared_ptr<kvsCharacter> kvsCharacter::Create(Kovrel::Efa::CharacterComponent& cc, const Products& defaultWearItem,
                                                   Quality equipmentQuality, bool compresstexture) {
    return std::make_shared<kvsCharacter>(cc, defaultWearItem, equipmentQuality, compresstexture);
}

kvsCharacter::kvsCharacter(Kovrel::Efa::CharacterComponent& cc, const Products& defaultWearItem,
                           Quality equipmentQuality, bool compresstexture)
    : CharacterComponent(&cc), CompressBodyTexture(compresstexture) {
    cc.Owner().name = "Avatar";
    // A component that already has a body is taken as it is.
    if (!cc.Body()) SpawnBodyAndHead(equipmentQuality);
    if (!cc.Body() || !cc.Head()) return;
    SetHeadScaleForNewUX();
    cc.Body()->GetTransform().SetLocalRotation(FromEuler({0, 180, 0}));
    cc.Body()->Owner().SetActive(true);
    cc.Head()->Owner().SetActive(true);
    cc.StoreLocalTransform();
    AddEquipmentController(equipmentQuality, defaultWearItem);
}

void kvsCharacter::SpawnBodyAndHead(Quality equipmentQuality) {
    const bool boutique = equipmentQuality == Quality::BOUTIQUE, dialog = equipmentQuality == Quality::DIALOG;
    const auto failed = [](const std::string& file) { Log::Error("Failed load: " + file); };
    // An exception ends here in the log; the constructor then sees from the missing body or head
    // that it has to stop.
    try {
        auto& cache = *AssetEfaManager::Instance;
        CharacterComponent->SetBody(cache.SpawnBody(failed, CompressBodyTexture, boutique || dialog ? 7 : 0,
                                                    boutique ? 64
                                                    : dialog ? 128
                                                             : 0));
        CharacterComponent->SetHead(cache.SpawnHead(failed, CompressBodyTexture));
    } catch (...) {
        Log::Error("CreateBody Fail");
        Log::Exception(std::current_exception());
    }
}

void kvsCharacter::SetHeadScale(float scale) {
    // The scale goes to the head's parent and leaves the head's own transform alone, so the head
    // must exist and hang on something.
    CharacterComponent->Head()->GetTransform().Parent()->SetLocalScale(Vec3(scale));
}

// Body and head come from two sculptors.
void kvsCharacter::SetHeadScaleForNewUX() {
    SetHeadScale(0.93f);
    for (auto& renderer : CharacterComponent->Head()->MeshRenderers) {
        if (!renderer) continue;
        Transform& place = renderer->GetTransform();
        // The two upper teeth meshes are found by name and get absolute values, so running this
        // again gives the same result.
        if (renderer->Owner().name == "tooth_up.0") {
            place.SetLocalPosition({0, 0.001f, -0.005f});
            place.SetLocalScale({1.6f, 2.1f, 1.5f});
        } else if (renderer->Owner().name == "tooth_up01.0") {
            place.SetLocalPosition({0, 0.0001f, -0.0098f});
            place.SetLocalScale({1.35f, 1.7f, 1.0f});
        }
    }
}

void kvsCharacter::AddEquipmentController(Quality equipmentQuality, const Products& defaultWearItem) {
    Log::Line("add EquipmentController");
    auto& controller = CharacterComponent->Owner().AddComponent<::EquipmentController>();
    EquipmentController = &controller;
    controller.SetQuality(equipmentQuality);
    controller.CharacterComponent = CharacterComponent;
    controller.AssetEfaManager = AssetEfaManager::Instance;
    // Without default wear DefaultItems stays empty until SetDefaultItem fills it.
    if (defaultWearItem.empty()) return;
    // Must come before Change, whose callback hands these to ChangeInto.
    DefaultItems = CharacterManager::Instance->DefaultItems();
    controller.Change([&] {
        IEquipmentControllerExtensions::ChangeInto(controller, CharacterLook::Of(defaultWearItem).ProductList,
                                                   DefaultItems);
        return CosmeticPart::All;
    });
}

// --- Pose and expression

kvsCharacter::Product kvsCharacter::Pose() const {
    return PoseId > 0 ? Catalogue()->GetProdcutByProdcutId(PoseId) : nullptr;
}
kvsCharacter::Product kvsCharacter::Expression() const {
    return ExpressionId > 0 ? Catalogue()->GetProdcutByProdcutId(ExpressionId) : nullptr;
}

static std::string ClipFile(const kvsCharacter::Product& product) {
    // A missing product and one without an animation both give an empty path, which PlayClip
    // refuses, so PlayAnimation falls back to the default.
    auto animation = product ? product->Animation() : nullptr;
    return animation ? AssetEfaManager::GetAnimationPath(animation->AssetLibraryAnimationId) : "";
}

void kvsCharacter::PlayAnimation(int expressionId, int poseId) {
    PoseId = poseId;
    ExpressionId = expressionId;
    if (!EquipmentController) return;
    auto& manager = *CharacterManager::Instance;
    // Read once before the face starts, so that face and body are treated alike.
    const bool crossFade = EquipmentController->Player().ClipCount() > 0;
    // What can't be played isn't worn: she stands and looks as everybody does.
    if (ExpressionId < 1 || !PlayFace(ClipFile(Expression()), crossFade)) {
        // A product that could not be played, say 512, becomes 0, while a negative id stays as it
        // was.
        ExpressionId = std::min(ExpressionId, 0);
        PlayFace(ClipFile(manager.DefaultExpression()), crossFade);
    }
    if (PoseId < 1 || !PlayBody(ClipFile(Pose()), crossFade)) {
        PoseId = std::min(PoseId, 0);
        PlayBody(ClipFile(manager.DefaultPose()), crossFade);
    }
}
void kvsCharacter::PlayAnimation(ProductType type, int productId) {
    if (type == ProductType::BodyAnimation) PoseId = productId;
    if (type == ProductType::FaceAnimation) ExpressionId = productId;
    // The id that the type does not concern keeps its value; both are played again.
    PlayAnimation(ExpressionId, PoseId);
}

bool kvsCharacter::PlayClip(const std::string& path, int layer, bool crossFade, const char* trouble) {
    if (path.empty()) return false;
    AnimationPlayer& player = EquipmentController->Player();
    auto state = player.State(AssetEfaManager::GetAnimationClipNameByPath(path, AnimLayers(layer)));
    // One hold on each clip that she knows is enough.
    auto clip = state
                    ? state->clip
                    : AssetEfaManager::Instance->GetAnimationClip(
                          path, AnimLayers(layer), false, [&](const std::string& file) { Log::Error(trouble + file); });
    if (clip) ::EquipmentController::PlayClip(player, clip, layer, crossFade);
    return clip != nullptr;
}
bool kvsCharacter::PlayFace(const std::string& path, bool crossFade) {
    return PlayClip(path, int(AnimLayers::Head), crossFade, "Error loading animation: ");
}
bool kvsCharacter::PlayBody(const std::string& path, bool crossFade) {
    bool plays = false;
    // The shift doubles the layer value each round, so the layers from UpperBody to Other1 are
    // taken as successive bits.
    for (int layer = int(AnimLayers::UpperBody); layer <= int(AnimLayers::Other1); layer <<= 1) {
        // The |= still calls PlayClip after an earlier success, so one layer with a clip is enough
        // for true but the others get their turn.
        plays |= PlayClip(path, layer, crossFade, "error loading: ");
    }
    return plays;
}

bool kvsCharacter::IsEquipped(const Product& product) const {
    if (!product) return false;
    // Pose and expression are kept as ids here, apart from the clothes that the controller knows.
    if (product->ProductId == ExpressionId || product->ProductId == PoseId) return true;
    return EquipmentController && EquipmentController->IsEquipped(product);
}

// --- The whole look

CharacterLook kvsCharacter::Look() const {
    return {EquipmentController ? EquipmentController->GetEquippedItems() : Products(), Pose(), Expression(), waiting_};
}

kvsCharacter::CosmeticPart kvsCharacter::Wear(const CharacterLook& look, bool replay) {
    if (!EquipmentController) return CosmeticPart::None;
    waiting_ = look.Waiting;
    const CosmeticPart part = EquipmentController->Change([&] {
        return IEquipmentControllerExtensions::ChangeInto(*EquipmentController, look.ProductList, DefaultItems);
    });
    const int expression = CharacterLook::IdOf(look.Expression), pose = CharacterLook::IdOf(look.Pose);
    // The ids are compared with what is really in use: a pose that failed and fell back to 0
    // differs from the look's id and is tried again.
    if (replay || expression != ExpressionId || pose != PoseId) PlayAnimation(expression, pose);
    return part;
}

void kvsCharacter::Grant(int wish, bool there) {
    // Files that did not arrive cost the wish and leave the look and the history alone.
    if (!there) return wishes_.Drop(wish);
    auto look = wishes_.Grant(wish, Look());
    if (!look) return;
    Wear(*look, true);
    // After Wear, so that the node records what was really put on, including a pose that fell back
    // to the default.
    InsertHistoryNode();
}

// --- History

kvsCharacter::Node kvsCharacter::Now() const {
    auto node = std::make_shared<CharacterProductHistoryNode>();
    // Copies the look alone; the links to other nodes start empty.
    static_cast<CharacterLook&>(*node) = Look();
    return node;
}

void kvsCharacter::InitCharacterProductHistory() {
    // Both point to the same node. Calling this again starts a new history and lets go of the old
    // chain's first node.
    first_ = HistoryNode = Now();
}
void kvsCharacter::InsertHistoryNode() {
    if (LockHistory || !HistoryNode) return;
    Node node = Now();
    node->Last = HistoryNode;
    // Nodes own their successor and refer to their predecessor weakly, so first_ holds the whole
    // chain without a cycle. A new step replaces what could be redone: after A, B, C, an undo to B
    // and a new D, B leads to D and C is dropped.
    HistoryNode->Next = node;
    HistoryNode = node;
}

void kvsCharacter::GoTo(const Node& target, bool replay) {
    if (!EquipmentController) return;
    // While this is set, InsertHistoryNode does nothing, so moving through the history adds no
    // steps to it.
    LockHistory = true;
    Guarded([&] { Wear(*target, replay); });
    LockHistory = false;
    // Later wishes build on the look that was returned to, not on the one just left.
    wishes_.StartFrom(*target);
    HistoryNode = target;
}

void kvsCharacter::Undo() {
    if (!HistoryNode) return;
    // The first node has no predecessor, so lock gives null and the warning follows.
    Node target = HistoryNode->Last.lock();
    target ? GoTo(target, false) : Log::Warning("Cannot undo wearing");
}
void kvsCharacter::Redo() {
    if (!HistoryNode) return;
    Node target = HistoryNode->Next;
    // Redo plays pose and expression even when their ids are unchanged; Undo starts them only when
    // one differs.
    target ? GoTo(target, true) : Log::Warning("Cannot redo wearing");
}
void kvsCharacter::UndoAll() {
    if (!HasPreviousHistory()) return;
    // Goes to the first look in one jump. The Next links stay, so Redo can walk forward again step
    // by step.
    GoTo(first_, false);
}
