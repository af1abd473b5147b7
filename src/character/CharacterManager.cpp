/*
 * Builds the avatar on first request, fetches the files of what she is to wear, and hands her
 * outfit on through WornLook. A request is first noted with the character as a numbered wish; then
 * its file is loaded and read in, and only after that is the wish granted and the new outfit
 * published. Loading and a timeout watch share one Download, and whichever ends first gives the
 * answer. Answers may come many frames later, so they carry the number of their wish or list.
 * CharacterComponentCache and OrthographicCameraSetup must be set before a character is first
 * asked for, since building her uses both.
 */
#include "character/CharacterManager.h"

#include "character/AssetEfaManager.h"
#include "character/IEquipmentControllerExtensions.h"
#include "character/OrthographicCameraSetup.h"
#include "character/import/CharacterComponent.h"
#include "data/Product.h"
#include "engine/base/Log.h"
#include "engine/gpu/Graphics.h"
#include "engine/net/HttpRequest.h"
#include "engine/run/Loop.h"
#include "io/ResourcesManager.h"
#include "services/AppDataService.h"
#include "services/GameScreens.h"
#include "services/UserDataService.h"
#include "services/WornLook.h"

using namespace engine;
using DB::ProductType;
using Kovrel::KVS::Kept;
using Kovrel::KVS::Ask::Catalogue;
using Kovrel::KVS::Ask::Player;

void CharacterManager::Describe(TypeBuilder<CharacterManager>& type) {
    type.Base<Component>();
    FIELDS(CharacterComponentCache, OrthographicCameraSetup);
}

void CharacterManager::OnCreated() {
    // A second manager destroys its own object and leaves Instance pointing to the first.
    if (Instance) return DestroyNow(&Owner());
    Instance = this;
}
void CharacterManager::OnDestroyed() {
    // The check matters for a duplicate that destroys itself in OnCreated: it must not wipe the
    // outfit published by the manager still in use.
    if (Instance.Get() == this) WornLook::Publish(nullptr);
}

// --- Who she is

const CharacterManager::Character& CharacterManager::MainCharacter() {
    // Built on the first call, which therefore needs the player's data and the catalogue. Publish
    // comes after the assignment because it returns early while mainCharacter_ is empty.
    if (!mainCharacter_) {
        const Products saved = SavedLook(Player()->UserData->EquippedProducts);
        mainCharacter_ = GetCharacter(&saved);
        Publish();
    }
    return mainCharacter_;
}

CharacterManager::Character CharacterManager::GetCharacter(const Products* defaultItems) {
    // One character serves all callers. Once she exists, defaultItems has no effect, so the look
    // she starts with is settled by whoever asks first.
    if (!kvsCharacterList_.empty()) return kvsCharacterList_.front();
    SceneObject& object = Instantiate(*CharacterComponentCache);
    object.SetActive(true);
    auto& component = *object.GetComponent<Kovrel::Efa::CharacterComponent>();
    auto character = kvsCharacter::Create(component, defaultItems ? *defaultItems : DefaultItems(),
                                          EquipmentController::EquipmentQualityEnum::DRESSUP, false);
    kvsCharacterList_.push_back(character);
    Transform& root = *OrthographicCameraSetup->CharacterRoot;
    // Position and rotation are relative to the parent, so they are set after she hangs below the
    // root. The half turn about the vertical axis is relative to that root too.
    object.GetTransform().SetParent(&root, false);
    object.GetTransform().SetLocalPosition(Vec3(0));
    object.GetTransform().SetLocalRotation(FromEuler({0, 180, 0}));
    object.Walk([layer = root.Owner().layer](SceneObject& part) {
        part.layer = layer;
        return true;
    });
    // A head without this bone sets the tongue to null; with no head at all the former value
    // stays.
    if (auto* head = component.Head()) {
        auto* tongue = head->Bones.Find("Dummy_tougue1");
        OrthographicCameraSetup->CharacterTongue = tongue ? *tongue : nullptr;
    }
    return character;
}

const CharacterManager::Products& CharacterManager::DefaultItems() {
    return Kept(defaultItems_, [] { return Catalogue()->GetProductsByProductId(WornLook::DefaultIds()); }).value();
}
const CharacterManager::Products& CharacterManager::PresetItems() {
    return Kept(presetItems_, [] { return Catalogue()->GetProductsByProductId(WornLook::PresetIds()); }).value();
}

CharacterManager::Products CharacterManager::SavedLook(const std::vector<int>& ids) {
    // Fewer products than ids means that the catalogue no longer yields some of them. With seven
    // ids saved and six products found, the look is filled up from the default items; with seven
    // found it is returned as it is.
    Products look = Catalogue()->GetProductsByProductId(true, ids);
    if (look.size() == ids.size()) return look;
    return IEquipmentControllerExtensions::Filled(std::move(look), DefaultItems());
}

// Keeps the order of the products. Entries must not be null.
static std::vector<int> IdsOf(const CharacterManager::Products& products) {
    std::vector<int> ids;
    for (auto& product : products) ids.push_back(product->ProductId);
    return ids;
}

CharacterManager::Product CharacterManager::DefaultPose() {
    return CharacterLook::Of(DefaultItems()).Pose;
}
CharacterManager::Product CharacterManager::DefaultExpression() {
    return CharacterLook::Of(DefaultItems()).Expression;
}

void CharacterManager::SetDefaultItems(const Character& character) {
    Or(character)->SetDefaultItem(DefaultItems());
    Publish();
}

void CharacterManager::ShowCharacter(bool isShow, const Character& character, bool playUserAnimation) {
    const Character& her = Or(character);
    her->CharacterComponent->Owner().SetActive(isShow);
    OrthographicCameraSetup->Owner().SetActive(isShow);
    // Hiding ends here: wishes still waiting for files are dropped, while history and published
    // outfit stay as they were.
    if (!isShow) return her->ForgetWishes();
    // With what couldn't be had when she was shown last.
    if (playUserAnimation) her->Wear(CharacterLook::Of(SavedLook(Player()->UserData->EquippedProducts)), true);
    // Comes after the saved look was put on, so that the history starts from that look and not
    // from the one before it.
    her->InitCharacterProductHistory();
    Publish();
}

// Shows her, renders once by hand and hides her within a single call, so that the work of a first
// rendering is done ahead. It ends by hiding, which also drops waiting wishes, so it isn't for a
// moment when she is on view.
void CharacterManager::Rehearse() {
    ShowCharacter(true);
    if (Graphics::Ready()) OrthographicCameraSetup->Camera->Render();
    ShowCharacter(false);
}

// --- Files

std::string CharacterManager::FileOf(const Product& p) {
    // An empty name means that there is nothing to fetch, and Fetch answers it with true at once.
    // That also holds for a product without its item or animation and for animation ids below 1.
    // The product itself must not be null.
    switch (p->ProductType()) {
        case ProductType::Efa: {
            auto item = p->Item();
            return item ? item->EfaFileName() : "";
        }
        case ProductType::FaceAnimation:
        case ProductType::BodyAnimation: {
            auto animation = p->Animation();
            return animation ? AssetEfaManager::GetAnimationPath(animation->AssetLibraryAnimationId) : "";
        }
        default:
            return "";  // it is all in the catalogue
    }
}

// One running request, shared by the loader's callbacks and the watch. An empty `answer` is the
// sign that it is over.
struct CharacterManager::Download {
    std::function<void(bool there)> answer;  // none once it was given
    std::function<void()> again;             // what arrived damaged is asked for once more
    // Starts with the request, so a server that never reports anything runs into the timeout as
    // well.
    double lastNews = Time::RealtimeSinceStartup();

    void End(const std::string& file) {
        // Emptied before it is called: arrival and timeout may both come here, and the second
        // finds nothing left to tell.
        auto tell = std::exchange(answer, nullptr);
        if (!tell) return;
        // What counts is whether the file is in its place, not what the loader reported. A timeout
        // with the file present still goes on to read it.
        if (!ResourcesManager::Instance->Exists(file)) return tell(false);
        // Reading it here would be felt.
        AssetEfaManager::Instance->Prepare(
            file, [tell, again = again](bool whole) { whole || !again ? tell(true) : again(); });
    }
};

void CharacterManager::Fetch(const std::string& file, Progress progress, std::function<void(bool)> answer) {
    if (file.empty()) return answer(true);
    // The repeated request passes nullptr for `again`, so it can't start a third one.
    Fetch(file, progress, answer, WhileAlive(this, [=, this] { Fetch(file, progress, answer, nullptr); }));
}
void CharacterManager::Fetch(const std::string& file, Progress progress, std::function<void(bool)> answer,
                             std::function<void()> again) {
    auto download = std::make_shared<Download>(Download{std::move(answer), std::move(again)});
    // `kept` is taken before loading begins and tells a fresh arrival from a file that was there
    // already. Only a fresh one takes back the network notice, even when it comes after the
    // timeout and End has nothing left to do.
    auto arrived = [download, file, kept = ResourcesManager::Instance->Exists(file)](bool) {
        if (!kept && ResourcesManager::Instance->Exists(file))
            GameScreens::Call(GameScreens::Get().TellOfUnstableNetwork, false);
        download->End(file);
    };
    ResourcesManager::Instance->LoadOrFail(file, WhileAlive(this, arrived),
                                           [download, progress](const std::string& url, int64_t done, int64_t total) {
                                               // Each report restarts the waiting time, so
                                               // AnswerWithin limits the silence between reports
                                               // and not the length of the download.
                                               download->lastNews = Time::RealtimeSinceStartup();
                                               if (progress && download->answer) progress(url, done, total);
                                           });
    // The loader may have answered during the call itself; then there is nothing to watch.
    if (download->answer) StartRoutine(Watch(download, file));
}
// Takes its parameters by value because the routine lives on after Fetch has returned. It looks
// once per frame and ends when the answer has been given, by itself or by the loader.
Routine CharacterManager::Watch(std::shared_ptr<Download> download, std::string file) {
    while (download->answer) {
        if (Time::RealtimeSinceStartup() - download->lastNews > AnswerWithin) download->End(file);
        co_await NextFrame();
    }
}

// --- Wearing

void CharacterManager::WearProduct(const Product& p, Done onProductWeared, const Character& character,
                                   Progress progress) {
    if (!p) return;
    const Character her = Or(character);
    // Asked for before the download starts, so the character knows of the wish while the file is
    // on its way, and the number ties the late answer to it.
    const int wish = her->Ask(p);
    auto answer = WhileAlive(this, [=, this](bool there) {
        if (!there) {
            Log::Error("Not worn, its file can't be had: " + FileOf(p));
            GameScreens::Call(GameScreens::Get().TellOfUnstableNetwork, true);
        }
        // A failure is reported to the character too, so that the wish doesn't stay open
        // unnoticed. The caller's callback runs in both cases and is no sign of success; it runs
        // after Publish and so finds the new outfit there.
        her->Grant(wish, there);
        Publish();
        OnProductWeared(her, onProductWeared);
    });
    // Taking something off needs no file.
    her->TakesOff(wish) ? answer(true) : Fetch(FileOf(p), std::move(progress), answer);
}

void CharacterManager::OnProductWeared(const Character& character, const Done& callback) {
    if (callback) callback();
    if (character->EquipmentController) character->EquipmentController->PlayAssetAnimations();
}

void CharacterManager::FetchAll(const std::vector<std::string>& files, const std::function<void()>& done) {
    // The additional one is answered by the last line, so an empty list also reaches zero: 1, then
    // 0. With two files it goes 3, 2, 1, 0, and `done` runs once, never before all requests were
    // made. Failed files count like those that came.
    auto left = std::make_shared<size_t>(files.size() + 1);
    auto answer = [=](bool) {
        if (--*left == 0) done();
    };
    for (auto& file : files) Fetch(file, nullptr, answer);
    answer(true);
}

// A newer list takes its place.
void CharacterManager::CheckAndDownloadProducts(const Products& pList, Done onAllProductDownloaded) {
    // If list 5 begins while list 4 is loading, list 4 finds 4 != 5 at its end and its callback is
    // never called. Its downloads aren't stopped, and their files remain for later use.
    const int list = ++list_;
    std::vector<std::string> files;
    for (auto& product : pList) {
        if (product) files.push_back(FileOf(product));
    }
    FetchAll(files, WhileAlive(this, [=, this] {
                 if (list == list_ && onAllProductDownloaded) onAllProductDownloaded();
             }));
}

void CharacterManager::WearProduct(const Products& plist, Done onProductWeared, const Character& character) {
    const Character her = Or(character);
    // The whole list is a single wish, granted in one go after the last file has been answered. If
    // a newer list has begun by then, neither the grant nor the callback takes place.
    const int wish = her->Ask(plist);
    CheckAndDownloadProducts(plist, [=, this] {
        her->Grant(wish, true);  // whatever has come of it
        Publish();
        OnProductWeared(her, onProductWeared);
    });
}

void CharacterManager::WearDefaultItems(const Character& character, Done OnWeared) {
    WearProduct(DefaultItems(), std::move(OnWeared), character);
}

// --- What she wears

bool CharacterManager::IsEquipped(const Product& p, const Character& character) {
    return Or(character)->IsEquipped(p);
}
CharacterManager::Products CharacterManager::GetEquippedItems(const Character& character) {
    auto& controller = Or(character)->EquipmentController;
    // Without a controller she counts as wearing nothing.
    return controller ? controller->GetEquippedItems() : Products();
}
std::vector<int> CharacterManager::GetEquippedItemIds(const Character& character) {
    return IdsOf(GetEquippedItems(character));
}

// Of the parts asked for, what is owned or what isn't. Only single parts and all of them are served.
CharacterManager::Products CharacterManager::Worn(ProductPart productPart, const Character& character, bool owned) {
    const Character& her = Or(character);
    Products found;
    auto add = [&](const Product& product) {
        if (product && Player()->Owns(product->ProductId) == owned) found.push_back(product);
    };
    // Parts are compared as whole values, not bit by bit: pose and expression combined would find
    // nothing. The result holds clothes first, then pose, then expression.
    const bool all = productPart == ProductPart::All;
    if (all || productPart == ProductPart::Product) {
        for (auto& product : GetEquippedItems(her)) add(product);
    }
    if (all || productPart == ProductPart::Pose) add(her->Pose());
    if (all || productPart == ProductPart::Expression) add(her->Expression());
    return found;
}
std::vector<int> CharacterManager::GetEquippedAndOwnedItemIds(ProductPart productPart, const Character& character) {
    return IdsOf(Worn(productPart, character, true));
}
CharacterManager::Products CharacterManager::GetEquippedAndNotOwnedItem(ProductPart productPart,
                                                                        const Character& character) {
    return Worn(productPart, character, false);
}

// Without what isn't the player's. The saved pose and expression take the place of others.
CharacterLook CharacterManager::OwnedLook(const Character& her, const UserDataService& player) {
    const CharacterLook saved = CharacterLook::Of(player.GetEquippedProductList());
    // Works on a copy, so she herself doesn't change until a caller puts the look on.
    CharacterLook look = her->Look();
    std::erase_if(look.Waiting, [&](auto& one) { return !player.Owns(one.Piece->ProductId); });
    for (auto& product : GetEquippedAndNotOwnedItem(ProductPart::All, her)) {
        // With pose 12 worn but not owned and pose 7 saved, the look gets pose 7. The comparison
        // comes before TakeOff, while the look still holds the product.
        if (CharacterLook::IdOf(look.Pose) == product->ProductId) look.Pose = saved.Pose;
        if (CharacterLook::IdOf(look.Expression) == product->ProductId) look.Expression = saved.Expression;
        look.TakeOff(product, her->DefaultItems);
    }
    return look;
}

CharacterManager::CosmeticPart CharacterManager::RemoveNotOwnedItems(const Character& character,
                                                                     std::shared_ptr<UserDataService> userDataService,
                                                                     bool save) {
    const Character her = Or(character);
    if (!userDataService) userDataService = Player();
    // Taken before the wishes are forgotten, because the look also carries owned pieces that are
    // still waiting.
    const CharacterLook look = OwnedLook(her, *userDataService);
    her->ForgetWishes();
    const CosmeticPart painted = her->Wear(look, false);
    // Reads what she has on, so it must follow Wear; before it, the list would describe the old
    // look.
    if (save) userDataService->UpdateEquippedItems(GetEquippedAndOwnedItemIds(ProductPart::All, her));
    Publish();
    return painted;
}

void CharacterManager::KeepOwnLook() {
    // Saves what she would wear without the foreign pieces but leaves her dressed as she is,
    // unlike RemoveNotOwnedItems. She is built if she doesn't exist yet.
    const CharacterLook look = OwnedLook(MainCharacter(), *Player());
    auto ids = IdsOf(look.ProductList);
    for (auto& product : {look.Pose, look.Expression}) {
        if (product) ids.push_back(product->ProductId);
    }
    Player()->UpdateEquippedItems(ids);
}

void CharacterManager::Publish() {
    // Goes by the field and not by MainCharacter(), which would build her and call back here.
    // Whichever character was changed, the main one is published, as a new object each time, so an
    // outfit handed out earlier isn't altered.
    if (!mainCharacter_) return;
    auto now = std::make_shared<WornOutfit>();
    now->Products = GetEquippedItems(mainCharacter_);
    now->DefaultItems = DefaultItems();
    now->Pose = mainCharacter_->Pose();
    now->Expression = mainCharacter_->Expression();
    WornLook::Publish(now);
}

// --- Steps back and forward

void CharacterManager::Undo(const Character& character) {
    // The comma puts both calls under the condition: with no step to go back, nothing is changed
    // or published. Redo and UndoAll work likewise.
    if (HasPreviousHistory(character)) Or(character)->Undo(), Publish();
}
void CharacterManager::Redo(const Character& character) {
    if (HasNextHistory(character)) Or(character)->Redo(), Publish();
}
void CharacterManager::UndoAll(const Character& character) {
    if (HasPreviousHistory(character)) Or(character)->UndoAll(), Publish();
}
bool CharacterManager::HasPreviousHistory(const Character& character) {
    return Or(character)->HasPreviousHistory();
}
bool CharacterManager::HasNextHistory(const Character& character) {
    return Or(character)->HasNextHistory();
}
