// The dress-up screen and its side panels, as a player sees them who has been here before.

#include "character/CharacterManager.h"
#include "data/Category.h"
#include "data/LocalizationService.h"
#include "data/Product.h"
#include "engine/base/Text.h"
#include "game/GameManager.h"
#include "screens/dressup/DressupView.h"
#include "screens/dressup/FilterView.h"
#include "screens/dressup/UserEquipmentView.h"
#include "screens/shell/HUDView.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Samples.h"

using DB::Category;

// Registers samples of the dress-up screen in its different modes and with its side panels open.
// Each goes through OpenDressup, which prepares the live player, opens the HUD and the screen, and
// runs an optional second step a few frames later. The first callback chooses the mode; the second
// acts on the finished screen as a player would, by picking a category, opening a filter or
// changing clothes. Work that finishes later is wrapped in WhileAlive, since it holds a reference
// to the view model. DressupSample takes the first product of a category, so that category must
// not be empty.
static std::shared_ptr<DB::Product> DressupSample(int category) {
    return ServiceManager::Instance()->AppDataService->GetProdcutByCategoryId(category).front();
}

// `then` comes once the screen has begun.
static void OpenDressup(const std::function<void(DressupViewModel&)>& enter,
                        std::function<void(DressupViewModel&)> then = nullptr) {
    // These changes go to the live player and have to come before the views open, so that the
    // screen starts out as it does for someone who has finished the tutorials.
    auto& player = *ServiceManager::Instance()->UserDataService;
    player.UserData->JoinedFashionChallengeCount = 6;
    player.UserData->CompletedCareer = 5;
    for (const char* done :
         {"Popup_Tutorial", "TUTORIAL_DONE", "TUTORIAL_MAKEUP_CLICKED", "TUTORIAL_POSE_CLICKED", "InboxMsg_Welcome"})
        player.LogFirstStat(done);
    Open<HUDView>();
    Open<DressupView>(enter);
    // The model is fetched once Open has returned and is kept for the delayed step. Five frames
    // later the screen may be gone, so View is checked before the step runs; samples without a
    // second step leave `then` empty and stop here.
    auto model = UIViewController::Instance()->GetView<DressupView>()->ViewModel();
    GameManager::Instance->DelayFrame(5, [model, then] {
        if (then && model->View) then(*model);
    });
}
static void StyleFreely(DressupViewModel& dressup) {
    dressup.Init();
}
// Goes through the same handler as a tap on a category icon. Just the id and the name are filled
// in, and the icon is a local that ends with this call.
static void ShowCategory(DressupViewModel& dressup, int category) {
    BasicIconElementViewModel icon;
    icon.Id = category;
    icon.ItemName = ServiceManager::Instance()->AppDataService->GetCategoryById(category)->LocaleDisplayName();
    dressup.OnCategorySelected(icon);
}

// Assignment by name replaces a sample already stored under that name.
void AddDressupSamples(ViewSampleMap& samples) {
    samples["DressupView"] = [] { OpenDressup(StyleFreely); };
    samples["DressupView.products"] = [] {
        OpenDressup(
            [](DressupViewModel& dressup) {
                dressup.InitCareer(ServiceManager::Instance()->CareerService->GetCareer(5));
            },
            [](DressupViewModel& dressup) {
                auto dress = DressupSample(Category::DressesId);
                // ToggleBookmark flips the state, so without the check a dress that is already
                // bookmarked would lose its mark.
                if (!dress->HasBookmark()) dress->ToggleBookmark();
                // After what she comes with.
                GameManager::Instance->Delay(
                    1, engine::WhileAlive(&dressup, [&dressup, dress] {
                        // Wearing reports back through a callback, which may come after the screen
                        // has closed. It therefore needs its own WhileAlive; the outer one covers
                        // just the one-second wait.
                        CharacterManager::Instance->WearProduct(
                            dress, engine::WhileAlive(&dressup, [&dressup] { dressup.UpdateElement(); }));
                    }));
                // This runs at once, so the category is already open when the dress is put on a
                // second later.
                ShowCategory(dressup, Category::DressesId);
            });
    };
    samples["DressupView.empty"] = [] {
        OpenDressup(StyleFreely, [](DressupViewModel& dressup) {
            auto both = [](FilterTag tag, int id) {
                return std::make_shared<FilterElementViewModel>(tag, id, "Nowhere");
            };
            // The dress category is combined with item id -1, which is meant to match no product,
            // so the list comes out empty.
            dressup.OnFilterApplied({both(FilterTag::Category, Category::DressesId), both(FilterTag::SpecificItem, -1)},
                                    DressupMainTab::None);
        });
    };
    samples["DressupView.profile"] = [] {
        OpenDressup([](DressupViewModel& dressup) { dressup.InitProfileSnapShot(); });
    };
    samples["DressupView.photo"] = [] {
        OpenDressup(StyleFreely, [](DressupViewModel& dressup) { dressup.GotoContestSnapShot(); });
    };
    samples["DressupView.brands"] = [] {
        OpenDressup(StyleFreely, [](DressupViewModel& dressup) {
            // View is known to be set, because OpenDressup checks it before this step. The cast is
            // to a reference, so a view of another type would throw instead of giving null.
            dynamic_cast<DressupView&>(*dressup.View).BrandExpandToggle->SetIsOn(true);
        });
    };
    samples["DressupView.guided"] = [] {
        OpenDressup(StyleFreely, [](DressupViewModel& dressup) {
            dressup.ZoomBubbleText = "Tap here to look at her closely";
            dressup.SetShowZoomBubble(true);
        });
    };
    samples["DressupView.deal"] = [] {
        OpenDressup(StyleFreely, [](DressupViewModel& dressup) {
            auto& texts = ServiceManager::Instance()->LocalizationService->GlobalNamingText;
            dressup.DealWarning = engine::Format(texts.NoDealItem(), "Debut Night");
            dressup.SetShowDealWarning(true);
        });
    };
    samples["FilterView"] = [] {
        OpenDressup(StyleFreely, [](DressupViewModel& dressup) {
            // The order matters: the category is chosen first, the click then opens the filter,
            // and FilterViewModel is used only after that.
            ShowCategory(dressup, Category::DressesId);
            dressup.OnFilterClicked();
            auto& panel = *dressup.FilterViewModel;
            // Row 3 is expanded before its children are tapped. Children 0 and 2 are the first and
            // the third, so two choices are marked with an unmarked one between them.
            panel.FilterTreeListDataHandler->ToggleItemExpand(3);
            for (int color : {0, 2}) {
                auto row = panel.FilterTreeListDataHandler->GetItemDataByIndex(3)->GetChild(color);
                dynamic_cast<FilterElementViewModel&>(*row).OnSelectBtnClicked();
            }
        });
    };
    samples["UserEquipmentView"] = [] {
        OpenDressup(StyleFreely, [](DressupViewModel& dressup) {
            // This is a copy of the list, so taking items out and adding others leaves the
            // character's default items as they were. Tops and shorts go because a dress takes
            // their place.
            auto look = CharacterManager::Instance->MainCharacter()->DefaultItems;
            std::erase_if(look, [](auto& item) {
                return item->CategoryId == Category::TopsId || item->CategoryId == Category::ShortsId;
            });
            for (int category : {Category::DressesId, Category::ShoesId, Category::BagsId})
                look.push_back(DressupSample(category));
            // The equipment panel is opened from the callback, after the clothes are on and the
            // screen is updated, so that it lists the new outfit and not the old one.
            CharacterManager::Instance->WearProduct(look, engine::WhileAlive(&dressup, [&dressup] {
                                                        dressup.UpdateElement();
                                                        dressup.UserEquipmentClicked();
                                                    }));
        });
    };
}
