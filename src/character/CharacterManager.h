// The one door to the avatar: screens show her, dress her, ask what she wears and take steps back. A tapped product is
// fetched, put on or taken off together with what it clashes with, and becomes a step in her history.
//
//   CharacterManager::Instance->WearProduct(dress, [] { ... });
#pragma once

#include "character/kvsCharacter.h"
#include "data/DataServices.h"
#include "engine/run/Routine.h"

class OrthographicCameraSetup;
class UserDataService;

class CharacterManager : public engine::Component {
    DESCRIBED(CharacterManager)
public:
    using Product = EquipmentController::ProductPtr;
    using Products = EquipmentController::Products;
    using CosmeticPart = EquipmentController::CosmeticPart;
    using Character = std::shared_ptr<kvsCharacter>;  // none: the main character
    using Progress = std::function<void(const std::string& file, int64_t done, int64_t total)>;
    using Done = std::function<void()>;

    enum class ProductPart { None = 0, Product = 1, Pose = 2, Expression = 4, All = 7 };

    inline static engine::Ref<CharacterManager> Instance;

    // Set in the scene.
    engine::Ref<engine::SceneObject> CharacterComponentCache;  // each character begins as a copy of it
    engine::Ref<::OrthographicCameraSetup> OrthographicCameraSetup;

    inline static double AnswerWithin = 15;  // seconds without news after which a file counts as not to be had

    const Character& MainCharacter();
    Character GetCharacter(const Products* defaultItems = nullptr);
    const Products& DefaultItems();
    const Products& PresetItems();
    // An outfit that was remembered by its ids. Starter clothes take the place of what is in the catalogue no longer.
    Products SavedLook(const std::vector<int>& ids);
    Product DefaultPose();
    Product DefaultExpression();

    void ShowCharacter(bool isShow, const Character& character = nullptr, bool playUserAnimation = true);

    // Draws her once behind the loading picture, and hides her: the driver finishes what it was given only when it is
    // used, and that would be felt later.
    void Rehearse();

    // Puts it on, or takes it off when she wears it. Always ends in one call of `onProductWeared`, also when the file
    // could not be had and she stays as she was. The newest tap wins, whatever file comes last.
    void WearProduct(const Product& p, Done onProductWeared = nullptr, const Character& character = nullptr,
                     Progress progress = nullptr);
    // In place of all she wears. Only the newest list is put on and calls back. Starter clothes stand in for what could
    // not be had.
    void WearProduct(const Products& plist, Done onProductWeared = nullptr, const Character& character = nullptr);
    void CheckAndDownloadProducts(const Products& pList, Done onAllProductDownloaded);
    // Brings a file to its place; `answer` comes once, also when nobody sends it.
    void Fetch(const std::string& file, Progress progress, std::function<void(bool there)> answer);
    // One answer for all of them.
    void FetchAll(const std::vector<std::string>& files, const std::function<void()>& done);
    static std::string FileOf(const Product& p);  // "" when all of it is in the catalogue
    void WearDefaultItems(const Character& character = nullptr, Done OnWeared = nullptr);
    void SetDefaultItems(const Character& character = nullptr);

    bool IsEquipped(const Product& p, const Character& character = nullptr);
    // Without pose and expression.
    Products GetEquippedItems(const Character& character = nullptr);
    std::vector<int> GetEquippedItemIds(const Character& character = nullptr);
    std::vector<int> GetEquippedAndOwnedItemIds(ProductPart productPart, const Character& character = nullptr);
    Products GetEquippedAndNotOwnedItem(ProductPart productPart, const Character& character = nullptr);
    CosmeticPart RemoveNotOwnedItems(const Character& character = nullptr,
                                     std::shared_ptr<UserDataService> userDataService = nullptr, bool save = true);
    // The profile remembers what she wears, as far as it is the player's.
    void KeepOwnLook();

    void Undo(const Character& character = nullptr);
    void Redo(const Character& character = nullptr);
    void UndoAll(const Character& character = nullptr);
    bool HasPreviousHistory(const Character& character = nullptr);
    bool HasNextHistory(const Character& character = nullptr);

    void OnCreated() override;
    void OnDestroyed() override;

private:
    const Character& Or(const Character& character) { return character ? character : MainCharacter(); }
    struct Download;
    void Fetch(const std::string& file, Progress progress, std::function<void(bool there)> answer,
               std::function<void()> again);
    engine::Routine Watch(std::shared_ptr<Download> download, std::string file);
    static void OnProductWeared(const Character& character, const Done& callback);
    CharacterLook OwnedLook(const Character& her, const UserDataService& player);
    Products Worn(ProductPart productPart, const Character& character, bool owned);
    void Publish();

    std::vector<Character> kvsCharacterList_;
    Character mainCharacter_;
    std::optional<Products> defaultItems_, presetItems_;
    int list_ = 0;
};
template <>
inline constexpr bool engine::IsFlagSet<CharacterManager::ProductPart> = true;
