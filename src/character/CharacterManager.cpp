#include "character/CharacterManager.h"

#include "character/AssetEfaManager.h"
#include "character/IEquipmentControllerExtensions.h"
#include "character/OrthographicCameraSetup.h"
#include "character/import/CharacterComponent.h"
#include "character/import/EfaLoader.h"
#include "character/material/MaterialComponent.h"
#include "data/Category.h"
#include "data/Product.h"
#include "engine/base/Log.h"
#include "engine/gpu/Graphics.h"
#include "engine/net/HttpRequest.h"
#include "engine/run/Loop.h"
#include "io/ResourcesManager.h"
#include "services/AppDataService.h"
#include "services/UserDataService.h"
#include "services/WornLook.h"

using namespace engine;
using DB::Category;
using DB::ProductType;
using Kovrel::Efa::EfaLoader;
using Kovrel::KVS::Kept;
using Kovrel::KVS::Ask::Catalogue;
using Kovrel::KVS::Ask::Player;
using Checked = IEquipmentControllerExtensions;

void CharacterManager::Describe(TypeBuilder<CharacterManager>& type) {
    type.Base<Component>();
    FIELDS(CharacterComponentCache, OrthographicCameraSetup);
}

void CharacterManager::OnCreated() {
    if (Instance) return DestroyNow(&Owner());
    Instance = this;
}
void CharacterManager::OnDestroyed() {
    if (Instance.Get() == this) WornLook::Publish(nullptr);
}

// --- Who she is

const CharacterManager::Character& CharacterManager::MainCharacter() {
    if (!mainCharacter_) {
        const Products saved = Player()->GetEquippedProductList();
        mainCharacter_ = GetCharacter(&saved);
        Publish();
    }
    return mainCharacter_;
}

CharacterManager::Character CharacterManager::GetCharacter(const Products* defaultItems) {
    if (!kvsCharacterList_.empty()) return kvsCharacterList_.front();
    SceneObject& object = Instantiate(*CharacterComponentCache);
    object.SetActive(true);
    auto& component = *object.GetComponent<Kovrel::Efa::CharacterComponent>();
    auto character = kvsCharacter::Create(component, defaultItems ? *defaultItems : DefaultItems(),
                                          EquipmentController::EquipmentQualityEnum::DRESSUP, false);
    kvsCharacterList_.push_back(character);
    Transform& root = *OrthographicCameraSetup->CharacterRoot;
    object.GetTransform().SetParent(&root, false);
    object.GetTransform().SetLocalPosition(Vec3(0));
    object.GetTransform().SetLocalRotation(FromEuler({0, 180, 0}));
    object.Walk([layer = root.Owner().layer](SceneObject& part) {
        part.layer = layer;
        return true;
    });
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

static std::vector<int> IdsOf(const CharacterManager::Products& products) {
    std::vector<int> ids;
    for (auto& product : products) ids.push_back(product->ProductId);
    return ids;
}
static int IdOf(const CharacterManager::Product& product) {
    return product ? product->ProductId : 0;
}

void CharacterManager::FindDefaultAnimations() {
    Catalogue()->GetAnimations(
        [this](auto expression, auto pose) {
            defaultExpression_ = expression;
            defaultPose_ = pose;
        },
        IdsOf(DefaultItems()));
}
CharacterManager::Product CharacterManager::DefaultPose() {
    if (!defaultPose_) FindDefaultAnimations();
    return defaultPose_;
}
CharacterManager::Product CharacterManager::DefaultExpression() {
    if (!defaultExpression_) FindDefaultAnimations();
    return defaultExpression_;
}

void CharacterManager::SetDefaultItems(const Character& character) {
    Or(character)->SetDefaultItem(DefaultItems());
    Publish();
}

void CharacterManager::ShowCharacter(bool isShow, const Character& character, bool playUserAnimation) {
    const Character& her = Or(character);
    her->CharacterComponent->Owner().SetActive(isShow);
    OrthographicCameraSetup->Owner().SetActive(isShow);
    if (!isShow) return;
    if (playUserAnimation) {
        Catalogue()->GetAnimations(
            [&](auto expression, auto pose) { her->PlayAnimation(IdOf(expression), IdOf(pose)); },
            Player()->UserData->EquippedProducts);
    }
    her->InitCharacterProductHistory();
    Publish();
}

void CharacterManager::Rehearse() {
    ShowCharacter(true);
    if (Graphics::Ready()) OrthographicCameraSetup->Camera->Render();
    ShowCharacter(false);
}

// --- Files

std::string CharacterManager::FileOf(const Product& p) {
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

struct CharacterManager::Download {
    std::function<void(bool there)> answer;  // none once it was given
    double lastNews = Time::RealtimeSinceStartup();
    std::shared_ptr<HttpRequest> request{};

    void End(const std::string& file) {
        auto tell = std::exchange(answer, nullptr);
        if (!tell) return;
        if (!ResourcesManager::Instance->Exists(file)) return tell(false);
        AssetEfaManager::Instance->Prepare(file, [tell] { tell(true); });  // reading it here would be felt
    }
};

void CharacterManager::Fetch(const std::string& file, Progress progress, std::function<void(bool)> answer) {
    if (file.empty()) return answer(true);
    auto download = std::make_shared<Download>(Download{std::move(answer)});
    download->request =
        ResourcesManager::Instance->Load(file, WhileAlive(this, [download, file](bool) { download->End(file); }),
                                         [download, progress](const std::string& url, int64_t done, int64_t total) {
                                             download->lastNews = Time::RealtimeSinceStartup();
                                             if (progress) progress(url, done, total);
                                         });
    if (download->answer) StartRoutine(Watch(download, file));
}
Routine CharacterManager::Watch(std::shared_ptr<Download> download, std::string file) {
    while (download->answer) {
        auto& request = download->request;
        const bool broke = request && request->IsDone() && request->State() != HttpState::Finished;
        if (broke || Time::RealtimeSinceStartup() - download->lastNews > AnswerWithin) download->End(file);
        co_await NextFrame();
    }
}

// --- Wearing

// A later tap has already put on what this one clashes with.
bool CharacterManager::Overtaken(int tap, const Product& p, const Character& character) const {
    return std::any_of(worn_.begin(), worn_.end(), [&](const Tap& later) {
        if (later.number < tap) return false;
        if (!later.product || later.product->CategoryId == p->CategoryId) return true;
        if (!later.product->Item() || !p->Item()) return false;
        return Checked::IsItemConflictedFull(p, later.product, character->DefaultItems) ||
               Checked::IsItemConflictedFull(later.product, p, character->DefaultItems);
    });
}

void CharacterManager::WearProduct(const Product& p, Done onProductWeared, const Character& character,
                                   Progress progress) {
    if (!p) return;
    const Character her = Or(character);
    const int tap = ++taps_;
    ++waiting_;
    Fetch(FileOf(p), std::move(progress), WhileAlive(this, [=, this](bool there) {
              if (!there) {
                  Log::Error("Not worn, its file can't be had: " + FileOf(p));
              } else if (!Overtaken(tap, p, her)) {
                  worn_.push_back({tap, p});
                  PutOnOrOff(p, her);
                  her->InsertHistoryNode();
                  Publish();
              }
              if (--waiting_ == 0) worn_.clear();
              OnProductWeared(her, onProductWeared);
          }));
}

void CharacterManager::PutOnOrOff(const Product& p, const Character& character) {
    const auto type = p->ProductType();
    if (type == ProductType::FaceAnimation || type == ProductType::BodyAnimation) {
        return character->PlayAnimation(type, p->ProductId);
    }
    if (!character->EquipmentController) return;
    EquipmentController& controller = *character->EquipmentController;
    CosmeticPart part;
    if (character->IsEquipped(p)) {
        part = Checked::UnequipItemChecked(controller, p, character->DefaultItems, false);
    } else {
        part = Checked::EquipItemChecked(controller, p, character->DefaultItems, false);
        if (p->CategoryId == Category::LensColorId) ShadeEyes(*character->CharacterComponent, type);
    }
    if (type == ProductType::Json) {
        controller.ReloadJsonItems(part, true);
    } else if (part != CosmeticPart::None) {
        controller.RefreshMaterials(part);
    }
    controller.AdjustHeelHeight();
    character->PlayAnimation(character->ExpressionId, character->PoseId);
}

// A lens brings its own iris, a colour tints hers.
void CharacterManager::ShadeEyes(Kovrel::Efa::CharacterComponent& her, ProductType type) {
    auto shader = EfaLoader::GetOrCreateShader(type == ProductType::Efa ? EfaLoader::DefaultEyeLensShader
                                                                        : EfaLoader::DefaultEyeShader);
    if (!shader || !her.Head()) return;
    for (auto& part : her.Head()->MaterialComponents) {
        if (part && part->Material && part->Material->name.find("eye_color") != std::string::npos) {
            part->Material->SetShader(shader);
        }
    }
}

void CharacterManager::OnProductWeared(const Character& character, const Done& callback) {
    if (callback) callback();
    if (character->EquipmentController) character->EquipmentController->PlayAssetAnimations();
}

// One answer for the whole list; a newer list takes its place.
void CharacterManager::CheckAndDownloadProducts(const Products& pList, Done onAllProductDownloaded) {
    const int list = ++list_;
    auto left = std::make_shared<int>(1);
    auto answer = WhileAlive(this, [=, this](bool) {
        if (--*left == 0 && list == list_ && onAllProductDownloaded) onAllProductDownloaded();
    });
    for (auto& product : pList) {
        if (!product) continue;
        ++*left;
        Fetch(FileOf(product), nullptr, answer);
    }
    answer(true);
}

void CharacterManager::WearProduct(const Products& plist, Done onProductWeared, const Character& character) {
    const Character her = Or(character);
    const int tap = ++taps_;
    CheckAndDownloadProducts(plist, [=, this] {
        if (waiting_ > 0) worn_.push_back({tap, nullptr});
        if (her->EquipmentController) {
            EquipmentController& controller = *her->EquipmentController;
            Products items = plist;
            std::erase(items, nullptr);
            controller.UnequipAllItems(false);
            const CosmeticPart part = controller.EquipAllItems(items, false);
            controller.ReloadJsonItems(CosmeticPart::All, true);
            if (part != CosmeticPart::All) controller.RefreshMaterials(part);
            controller.AdjustHeelHeight();
            Catalogue()->GetAnimations(
                [&](auto expression, auto pose) { her->PlayAnimation(IdOf(expression), IdOf(pose)); }, IdsOf(items));
        }
        her->InsertHistoryNode();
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

CharacterManager::CosmeticPart CharacterManager::RemoveNotOwnedItems(const Character& character,
                                                                     std::shared_ptr<UserDataService> userDataService,
                                                                     bool save) {
    const Character her = Or(character);
    if (!userDataService) userDataService = Player();
    const Products notOwned = GetEquippedAndNotOwnedItem(ProductPart::All, her);
    CosmeticPart result = CosmeticPart::None;
    for (auto& product : notOwned) {
        if (her->EquipmentController) {
            result |= Checked::UnequipItemChecked(*her->EquipmentController, product, her->DefaultItems, false);
        }
    }
    auto isNotOwned = [&](int id) { return std::ranges::count(IdsOf(notOwned), id) > 0; };
    const bool expressionGoes = isNotOwned(her->ExpressionId), poseGoes = isNotOwned(her->PoseId);
    if (expressionGoes || poseGoes) {
        Catalogue()->GetAnimations(
            [&](auto expression, auto pose) {
                her->PlayAnimation(expressionGoes ? IdOf(expression) : her->ExpressionId,
                                   poseGoes ? IdOf(pose) : her->PoseId);
            },
            userDataService->UserData->EquippedProducts);
    }
    if (save) userDataService->UpdateEquippedItems(GetEquippedAndOwnedItemIds(ProductPart::All, her));
    Publish();
    return result;
}

void CharacterManager::Publish() {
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
