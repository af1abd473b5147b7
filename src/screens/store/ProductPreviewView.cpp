#include "screens/store/ProductPreviewView.h"

#include "character/CharacterManager.h"
#include "character/OrthographicCameraSetup.h"
#include "character/import/CharacterComponent.h"
#include "core/util/ImageExtensions.h"
#include "data/Category.h"
#include "engine/base/Text.h"
#include "engine/scene/Bodies.h"
#include "engine/ui/Canvas.h"
#include "screens/dressup/DressupBackgroundView.h"
#include "screens/dressup/StageControls.h"
#include "screens/store/BookmarkIcon.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/view/UIViewController.h"

using namespace engine;

static constexpr float PanelSeconds = 0.6f, StageSeconds = 0.5f, TurnSeconds = 1, BrandWidth = 150;
static constexpr float StageDepth = 10;

void ProductPreviewView::Describe(TypeBuilder<ProductPreviewView>& type) {
    type.Base<UIView<ProductPreviewViewModel>>().Marker<INormalView>();
    FIELDS(Positioner, ExpandBtnImage, ExpandBtn, ZoomBtn, BookmarkBtn, BuyBtn, WatcdAdBtn, BackBtn, ToolLayout,
           Heading, SingleProductLayout, MultiProductLayout, NewTag, ProductListView, ProductIcon, ProductBrand,
           ProductName, ProductSeason, TagText, BuyText, WatchAdDescription, WatchAdDescriptionLine2, ProductBookmark,
           CurrencyDisplayView);
}

void ProductPreviewView::FinishInit() {
    UIView::FinishInit();
    StayBelowTopBar();
    auto preview = ViewModel();
    if (preview->ShowAvatar) BindStage();
    ToolLayout->SetActive(preview->ShowAvatar);
    ExpandBtn->Owner().SetActive(preview->ShowAvatar);  // else the panel below has its own
    Follow(MEMBER(*preview, PanelPosition), [this](float pivot) { MovePanel(pivot); });
    products_.InitListView(*ProductListView, "DressupElementViewGroup", preview->ProductVMList);
    BindProduct();
}

// --- The panel

void ProductPreviewView::BindProduct() {
    auto preview = ViewModel();
    Follow(
        MEMBER(*preview, SelectedProduct), [this] { ShowProduct(); }, true);
    OnTap(MEMBER(*this, BackBtn), &Model::OnBackClicked);
    OnTap(MEMBER(*this, BuyBtn), &Model::OnBuyBtnClicked);
    OnTap(MEMBER(*this, WatcdAdBtn), &Model::OnWatcdAdBtnClicked);
    Follow(
        MEMBER(*preview, AdLoaded), [this] { ShowWatchButton(); }, true);
    Follow(
        MEMBER(*preview, AdWatched), [this] { ShowDiscount(); }, true);
    auto bookmark = [this] {
        auto model = ViewModel();
        model->OnBookmarkBtnClicked();
        if (model->SelectedProduct) BookmarkIcon::Show(*ProductBookmark, model->SelectedProduct->HasBookmark());
    };
    OnTap(MEMBER(*this, BookmarkBtn), bookmark);
}

static std::string TagsOf(const DB::Product& product) {
    std::vector<std::string> tags;
    for (auto& color : product.ColorTagList()) tags.push_back("#" + color->LocaleDisplayName());
    for (auto& feature : product.FeatureTagList()) tags.push_back("#" + feature->LocaleDisplayName());
    return Join(tags, "\t");
}

void ProductPreviewView::ShowProduct() {
    auto shown = ViewModel()->SelectedProduct;
    SingleProductLayout->SetActive(shown != nullptr);
    MultiProductLayout->SetActive(shown == nullptr);
    if (!shown && folded_) TogglePanel();  // back to the list, which she has to see
    Heading->SetText(shown ? "" : GlobalNamingText().PiecesOfLook());
    if (!shown) return;
    auto& product = *shown;
    NewTag->SetActive(product.IsNew());
    ProductName->SetText(product.LocaleName());
    ProductSeason->SetText(product.LocaleSeason());
    BookmarkIcon::Show(*ProductBookmark, product.HasBookmark());
    TagText->SetText(TagsOf(product));
    ShowPrice();
    auto& texts = GlobalNamingText();
    WatchAdDescription->SetText(Format(texts.WatchAdsDiscount(), product.DiscountPercent));
    WatchAdDescriptionLine2->SetText(texts.Watch());
    RawImageBindAction().OnValueChanged(*ProductIcon, product.Thumbnail());
    auto brand = product.Brand();
    ProductBrand->Owner().SetActive(brand != nullptr);
    if (!brand) return;
    RawImageBindAction logo;
    logo.OnRawImageLoaded = [](RawImage& image) {
        CoreExtensions::ImageExtensions::SetNativeSize(image, CoreExtensions::ImageAnchor::WIDTH, BrandWidth);
    };
    logo.OnValueChanged(*ProductBrand, brand->BrandSmallImagePath());
}

void ProductPreviewView::ShowPrice() {
    auto product = ViewModel()->SelectedProduct;
    bool owned = product->IsOwned();
    CurrencyDisplayView->SetProduct(*product);
    CurrencyDisplayView->Owner().SetActive(!owned && !product->IsUsageDealProduct());
    BuyBtn->SetInteractable(!owned);
    BuyText->SetText(owned ? GlobalNamingText().Owned() : GlobalNamingText().Buy());
    ShowDiscount();
    ShowWatchButton();
}

void ProductPreviewView::ShowDiscount() {
    auto preview = ViewModel();
    auto product = preview->SelectedProduct;
    bool pays = !preview->AdWatched && !preview->HasDiscount() && !(product && product->IsOwned());
    WatcdAdBtn->SetInteractable(pays);
    WatcdAdBtn->Owner().GetComponent<CanvasGroup>()->SetAlpha(pays ? 1 : 0.4f);
    CurrencyDisplayView->EnableDiscountUI(preview->HasDiscount());
}
void ProductPreviewView::ShowWatchButton() {
    auto preview = ViewModel();
    auto product = preview->SelectedProduct;
    WatcdAdBtn->Owner().SetActive(preview->AdLoaded && product && !product->IsOwned());
}

void ProductPreviewView::MovePanel(float pivot) {
    Tween::To([this] { return Positioner->Pivot().x; },
              [this](float x) {
                  Positioner->SetPivot({x, Positioner->Pivot().y});
              },
              pivot, PanelSeconds)
        .Target(Positioner.Get());
}

// --- The stage

::OrthographicCameraSetup* ProductPreviewView::Stage() const {
    return CharacterManager::Instance ? CharacterManager::Instance->OrthographicCameraSetup.Get() : nullptr;
}
Transform* ProductPreviewView::Avatar() const {
    auto& body = CharacterManager::Instance->MainCharacter()->CharacterComponent;
    return body ? &body->GetTransform() : nullptr;
}

void ProductPreviewView::BindStage() {
    OnTap(MEMBER(*this, ExpandBtn), [this] { TogglePanel(); });
    OnTap(MEMBER(*this, ZoomBtn), [this] { SetZoomLevel((ZoomLevel + 1) % 3); });
    RegisterBind(Bind(this, MEMBER(*this, ZoomLevel), [this] { Zoom(); }), true);
    RegisterBind(Bind(this, MEMBER(*this, PanLevel), [this] { Pan(); }), true);
    auto backdrop = UIViewController::Instance()->GetView<DressupBackgroundView>();
    if (backdrop) DragDetector = backdrop->DragDetector;
    if (DragDetector) {
        DragDetector->OnDragDown.Add(WhileAlive(this, [this](float) { Swipe(-1); }));
        DragDetector->OnDragUp.Add(WhileAlive(this, [this](float) { Swipe(1); }));
        DragDetector->OnDragLeft.Add(WhileAlive(this, [this](float) { TurnOn(); }));
        DragDetector->OnDragRight.Add(WhileAlive(this, [this](float) { TurnOn(); }));
        DragDetector->OnDraging.Add(WhileAlive(this, [this](Vec2 step) { Turn(-180 * step.x); }));
        DragDetector->OnPressDown.Add(WhileAlive(this, [this] { rotateTween_.Kill(); }));
    }
    PlaceStage();
}

void ProductPreviewView::Zoom() {
    if (auto* stage = Stage()) {
        stage->SetZoom(ZoomLevel);
        if (ZoomLevel == 0) stage->LeaveRoom(false, StageControls::SizeOnStage(Positioner->Pivot().x > 0));
    }
    if (auto backdrop = UIViewController::Instance()->GetView<DressupBackgroundView>())
        backdrop->OnZoom(ZoomLevel, nullptr, StageSeconds);
}
void ProductPreviewView::Pan() {
    if (auto* stage = Stage()) stage->SetPan(ZoomLevel, PanLevel);
    if (auto backdrop = UIViewController::Instance()->GetView<DressupBackgroundView>())
        backdrop->OnPan(ZoomLevel, PanLevel, nullptr, StageSeconds);
}
void ProductPreviewView::Swipe(int up) {
    if (ZoomLevel == 2) return SetZoomLevel(1);
    if (ZoomLevel == 1) SetPanLevel(std::clamp(PanLevel - up, 0, 2));
}

// The width of the stage under the finger is half a turn.
void ProductPreviewView::Turn(float degrees) {
    auto* avatar = Avatar();
    auto* area = DragDetector ? DragDetector->Owner().GetComponent<BoxCollider>() : nullptr;
    float width = area ? area->size.x : RectTransform().Width();
    if (avatar && width > 0) avatar->Rotate({0, degrees / width, 0});
}
void ProductPreviewView::TurnOn() {
    auto* avatar = Avatar();
    auto* area = DragDetector->Owner().GetComponent<BoxCollider>();
    float width = area ? area->size.x : RectTransform().Width();
    if (!avatar || width <= 0) return;
    float end = avatar->LocalEuler().y + 720 * -DragDetector->getTotalDragX() / width;
    rotateTween_ = Tween::To([avatar] { return avatar->LocalEuler().y; },
                             [avatar](float yaw) {
                                 avatar->SetLocalEuler({0, yaw, 0});
                             },
                             end, TurnSeconds)
                       .Target(avatar);
}

float ProductPreviewView::StageShift() const {
    return -Positioner->Width() / RectTransform().GetCanvas()->Size().x;
}
// Her picture moves half out of the screen, so that she stands in the middle of what the panel leaves.
void ProductPreviewView::PlaceStage() {
    auto* stage = Stage();
    if (!stage || !stage->Camera) return;
    float height = RectTransform().GetCanvas()->Size().y, top = UIViewController::Instance()->TopOffset();
    stage->Camera->depth = StageDepth;
    stage->Camera->rect = {StageShift(), (height - RectTransform().Height() - top) / height, 1, 1 - top / height};
}
void ProductPreviewView::TogglePanel() {
    bool isOpen = Positioner->Pivot().x > 0;
    folded_ = isOpen;
    MovePanel(isOpen ? 0 : 1);
    ExpandBtnImage->Rotate({0, isOpen ? 180.f : -180.f, 0});
    auto* stage = Stage();
    if (!stage || !stage->Camera) return;
    if (ZoomLevel == 0) stage->LeaveRoom(false, StageControls::SizeOnStage(!isOpen));
    Camera* camera = stage->Camera.Get();
    Rect end = camera->rect;
    end.x = isOpen ? 0 : StageShift();
    end.width = 1;
    Tween::To([camera] { return camera->rect; }, [camera](const Rect& rect) { camera->rect = rect; }, end, PanelSeconds)
        .Target(camera);
}

void ProductPreviewView::OnDestroyed() {
    rotateTween_.Kill();
    UIView::OnDestroyed();
}
