/*
 * Shows one entry of the feed and, for a contest, fetches its winners once and keeps them by
 * contest id for all entries. SetItemData clears what the row showed before, and ApplyBindings
 * picks the container and asks for the winners. When they are there, the change of UpdateEntity
 * brings OnUpdateEntity to fill the pager, and each page turn brings OnSnapChanged to write rank,
 * name and portrait. The pages travel through the shared EntityList and not with the notice, so
 * they must be stored before it is sent.
 */
#include "screens/shell/HomeElementView.h"

#include "core/util/ImageExtensions.h"
#include "core/util/Random.h"
#include "data/Product.h"
#include "engine/base/Log.h"
#include "game/GameManager.h"
#include "screens/shell/HomeElementListAdapter.h"
#include "services/AppDataService.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

void HomeElementListAdapter::UpdateScrollBarLength(float length) {
    if (Parameters.scrollbar) Parameters.scrollbar->SetSizeWithAnchors(Axis::Horizontal, length);
}

// --- One entry

void HomeElementViewModel::GetTopTen() {
    // Winners that are already kept need no request. The notice alone makes the view read them
    // from EntityList.
    if (EntityList.Contains(Contest->ContestId)) return OnPropertyChanged(MEMBER(*this, UpdateEntity));
    ServiceManager::Instance()->ContestService->ActionGetTopTen(
        Contest->ContestId, 0, WhileAlive(this, [this](const DB::List<ContestEntityInfo>& entities) {
            // Without a view the answer is dropped and nothing is stored, so a later GetTopTen
            // asks the server again.
            if (View) KeepTopTen(entities);
        }));
}

// Makes a page of each winner and stores them all under the contest's id. An empty answer is
// stored as well, so a contest without winners isn't asked for a second time.
void HomeElementViewModel::KeepTopTen(const DB::List<ContestEntityInfo>& entities) {
    Pages pages;
    for (auto& entity : entities) {
        if (GameManager::Instance->DebugMode && entity->equipment_meta.EquippedProducts.empty()) MakeUpLook(*entity);
        auto page = std::make_shared<HomeContestResultElementViewModel>();
        page->Entity = entity;
        page->IconName = entity->image_path;
        page->OnElementSizeChanged = {this, &HomeElementViewModel::OnContestResultElementSizeChanged};
        pages.push_back(std::move(page));
    }
    EntityList.Set(Contest->ContestId, std::move(pages));
    OnPropertyChanged(MEMBER(*this, UpdateEntity));
}

// For developers: entries from before products were kept with them can be opened, too.
void HomeElementViewModel::MakeUpLook(ContestEntityInfo& entity) {
    // Asks for one product of each category from a random offset. A category that returns nothing
    // adds nothing to the look.
    for (int category : {17, 1, 5}) {
        int offset = CoreExtensions::Random::Range(1, 9);
        for (auto& product :
             ServiceManager::Instance()->AppDataService->GetProducts(offset, 1, {{FilterTag::Category, category}})) {
            entity.equipment_meta.EquippedProducts.push_back(product->ProductId);
        }
    }
}

// --- What is seen of it

void HomeElementView::Describe(TypeBuilder<HomeElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(ContestResultContainer, NewDealContainer, NewBrandContainer, ContestPageIndicatorContainer,
           DefaultPlayerIcon, ContestTypeIcon, ContestName, ContestRank, StyleByText, UserName, PlayerProfileIcon,
           BubbleText, AP, HomeElementListAdapter);
    METHODS(EndHint);
}

void HomeElementView::Init() {
    UICollectionView::Init();
    // The winners may arrive before the pager is ready, and OnUpdateEntity returns early then.
    // Passing it to InitAdapter as well makes up for that notice.
    HomeElementListAdapter->OnPageChanged = [this](int page) { OnSnapChanged(page); };
    HomeElementListAdapter->InitAdapter({this, &HomeElementView::OnUpdateEntity});
}

// The same row serves one entry after another. Portrait, pages, containers and hint of the last
// entry are therefore cleared before the new one is applied, or a deal could still show a
// contest's parts.
void HomeElementView::SetItemData(std::shared_ptr<HomeElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (!itemData) return;
    ImageBind.OnUnRegister(*PlayerProfileIcon);
    if (HomeElementListAdapter->IsInitialised()) HomeElementListAdapter->SetItems({});  // of another contest
    for (auto& container :
         {ContestResultContainer, NewDealContainer, NewBrandContainer, ContestPageIndicatorContainer}) {
        container->SetActive(false);
    }
    StyleByText->SetText(GlobalNamingText().StyleBy());
    // Ends a hint left over from the row's last use before the first entry may start its own.
    EndHint();
    if (itemIndex == 0) ShowHint();
    ApplyBindings();
}

// Once for each player: a look can be opened.
void HomeElementView::ShowHint() {
    auto player = ServiceManager::Instance()->UserDataService;
    const char* seen = StatisticsService::FirstStat::FinishedWinnerGalleryTutorial;
    if (player->ContainFirstStat(seen)) return;
    // Logged when the hint starts and not when it ends, so a player who scrolls away at once
    // doesn't get it again.
    player->LogFirstStat(seen);
    BubbleText->SetText(GlobalNamingText().TapToCheckWinner());
    UIEffectManager::Instance->Highlight(&RectTransform(), false);
    BubbleText->SetActive(true, true);
    AP->Play("DelayClose");
}
void HomeElementView::EndHint() {
    UIEffectManager::Instance->DisableHighlight(&RectTransform());
    BubbleText->SetActive(false, true);
}

void HomeElementView::ApplyBindings() {
    auto entry = ViewModel();
    // Deals and brands leave here, before the first use of Contest, which they needn't have.
    if (entry->HomeElementType == HomeElementType::NewDeal) return NewDealContainer->SetActive(true);
    if (entry->HomeElementType == HomeElementType::NewBrand) return NewBrandContainer->SetActive(true);
    ContestResultContainer->SetActive(true);
    ContestName->SetText(entry->Contest->Title);
    CoreExtensions::ImageExtensions::SetSprite(*ContestTypeIcon, *AtlasManager::Instance->MainUIAtlas,
                                               entry->Contest->ContestTypeIcon());
    // Follow has to come before GetTopTen: for winners that are already kept, the notice is sent
    // inside that call and would be missed.
    Follow(MEMBER(*entry, UpdateEntity), &HomeElementView::OnUpdateEntity);
    entry->GetTopTen();
}

void HomeElementView::OnUpdateEntity() {
    auto entry = ViewModel();
    // This can also be called by the pager's start, when the row may have no entry yet or one
    // without a contest.
    if (!entry || !entry->Contest || !HomeElementListAdapter->IsInitialised()) return;
    auto* known = HomeElementViewModel::EntityList.Find(entry->Contest->ContestId);
    // A copy, because SetItems takes the pages over while EntityList must keep its own for
    // OnSnapChanged and later rows. Nothing kept gives an empty pager.
    auto pages = known ? *known : HomeElementViewModel::Pages();
    // Each page adds 20 to the length of the bar, so ten winners make 200.
    HomeElementListAdapter->UpdateScrollBarLength(20.f * float(pages.size()));
    HomeElementListAdapter->SetItems(std::move(pages));
    if (!HomeElementListAdapter->IsPage(0)) HomeElementListAdapter->ScrollToPage(0, 0);
}

void HomeElementView::OnSnapChanged(int index) {
    Guarded([&] {
        // The lookups come before any text is changed. pages.at throws for an index without a
        // page, such as 0 when a contest has no winners.
        auto& pages = HomeElementViewModel::EntityList.At(ViewModel()->Contest->ContestId);
        const ContestEntityInfo& entity = *pages.at(size_t(index))->Entity;
        ContestRank->SetText(GlobalNamingText().Rank() + " " + entity.rank);
        // The default icon stands in until the portrait's callback hides it. The callback holds
        // its own reference and checks it, since the icon may be gone by then.
        DefaultPlayerIcon->SetActive(true);
        ImageBind.OnValueChanged(*PlayerProfileIcon, UserDataService::UserProfileImagePath(entity.user_id),
                                 [icon = DefaultPlayerIcon] {
                                     if (icon) icon->SetActive(false);
                                 });
        UserName->SetText(entity.user_name);
    });
}
