// One dressed avatar: her body, what she wears, how she stands and looks, and the steps that the player can take back.
#pragma once

#include "character/WearWishes.h"
#include "data/DataServices.h"

namespace Kovrel::KVS::DB {
enum class ProductType;
}

// An outfit as it was at one moment.
struct CharacterProductHistoryNode : CharacterLook {
    std::weak_ptr<CharacterProductHistoryNode> Last;
    std::shared_ptr<CharacterProductHistoryNode> Next;
};

class kvsCharacter {
public:
    using Product = ::EquipmentController::ProductPtr;
    using Products = ::EquipmentController::Products;
    using Quality = ::EquipmentController::EquipmentQualityEnum;
    using CosmeticPart = ::EquipmentController::CosmeticPart;

    engine::Ref<Kovrel::Efa::CharacterComponent> CharacterComponent;
    engine::Ref<::EquipmentController> EquipmentController;  // none when her body or head could not be built
    std::string Name, DisplayName;
    int PoseId = 0, ExpressionId = 0;  // products; 0: the default one
    bool CompressBodyTexture = false;
    Products DefaultItems;
    bool LockHistory = false;
    std::shared_ptr<CharacterProductHistoryNode> HistoryNode;  // the current one; none before the first show

    static std::shared_ptr<kvsCharacter> Create(Kovrel::Efa::CharacterComponent& cc, const Products& defaultWearItem,
                                                Quality equipmentQuality, bool compresstexture);
    kvsCharacter(Kovrel::Efa::CharacterComponent& cc, const Products& defaultWearItem, Quality equipmentQuality,
                 bool compresstexture);

    void SetHeadScale(float scale);
    void AddEquipmentController(Quality equipmentQuality, const Products& defaultWearItem);
    void SetDefaultItem(const Products& defaultItems) { DefaultItems = defaultItems; }

    Product Pose() const;
    Product Expression() const;
    void PlayAnimation(int expressionId, int poseId);
    void PlayAnimation(DB::ProductType type, int productId);
    void PlayIdleAnimation() { PlayAnimation(0, 0); }
    bool IsEquipped(const Product& product) const;

    CharacterLook Look() const;
    // Only what differs changes hands, pose and expression with `replay` in any case.
    CosmeticPart Wear(const CharacterLook& look, bool replay);

    // What she is asked to wear waits for its files; `Grant` puts it on, as a step in her history.
    int Ask(const Product& product) { return wishes_.Ask(Look(), product, DefaultItems); }
    int Ask(const Products& outfit) { return wishes_.Ask(Look(), CharacterLook::Of(outfit)); }
    bool TakesOff(int wish) const { return wishes_.TakesOff(wish); }
    void Grant(int wish, bool there);
    void ForgetWishes() { wishes_.Forget(); }

    void InitCharacterProductHistory();
    void InsertHistoryNode();
    void Undo();
    void Redo();
    void UndoAll();
    bool HasPreviousHistory() const { return HistoryNode && HistoryNode->Last.lock(); }
    bool HasNextHistory() const { return HistoryNode && HistoryNode->Next; }

private:
    using Node = std::shared_ptr<CharacterProductHistoryNode>;
    void SpawnBodyAndHead(Quality equipmentQuality);
    void SetHeadScaleForNewUX();
    // False when there is nothing to play.
    bool PlayFace(const std::string& path, bool crossFade);
    bool PlayBody(const std::string& path, bool crossFade);
    bool PlayClip(const std::string& path, int layer, bool crossFade, const char* trouble);
    Node Now() const;
    void GoTo(const Node& target, bool replay);

    Node first_;  // keeps the chain
    WearWishes wishes_;
    std::vector<CharacterLook::Displaced> waiting_;
};
