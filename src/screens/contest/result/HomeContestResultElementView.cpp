#include "screens/contest/result/HomeContestResultElementView.h"

#include "core/SoundManager.h"
#include "engine/base/Log.h"
#include "screens/contest/result/HomeContestResultPopupView.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void HomeContestResultElementViewModel::OnBtnClicked() {
    if (!Entity || Entity->equipment_meta.EquippedProducts.empty()) return;
    SoundManager::Instance()->Play(SoundTag::SelectChallenge);
    Open<HomeContestResultPopupView>([entity = Entity](HomeContestResultPopupViewModel& popup) { popup.Init(entity); });
}

void HomeContestResultElementView::Describe(TypeBuilder<HomeContestResultElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Name, Icon, Btn, ImageAnchor, LoadingIcon);
    OPTIONAL_FIELDS(DefaultLengthTarget);
}

void HomeContestResultElementView::Init() {
    UICollectionView::Init();
    const engine::RectTransform& measured = DefaultLengthTarget ? *DefaultLengthTarget : Icon->GetRect();
    DefaultLength = ImageAnchor == CoreExtensions::ImageAnchor::HEIGHT ? measured.Height() : measured.Width();
    if (!ImageBind) ImageBind = std::make_shared<RawImageBindAction>();
    ImageBind->OnRawImageLoaded = WhileAlive(this, [this](RawImage& image) {
        LoadingIcon->SetActive(false);
        if (CalculatedSize != Vec2(0)) image.GetRect().SetSize(CalculatedSize);
    });
}

void HomeContestResultElementView::SetItemData(std::shared_ptr<HomeContestResultElementViewModel> itemData,
                                               int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    ImageBind->OnUnRegister(*Icon);
    Index = itemIndex;
    LoadingIcon->SetActive(true);
    if (itemData) ApplyBindings();
}

void HomeContestResultElementView::ApplyBindings() {
    auto look = ViewModel();
    Name->SetText(look->ItemName);
    IconPath = look->Entity ? look->Entity->image_path : "";
    ImageBind->OnValueChanged(*Icon, IconPath);
    OnTap(MEMBER(*this, Btn), [look] { Guarded([&] { look->OnBtnClicked(); }); });
}

void HomeContestResultElementView::OnDestroyed() {
    if (ImageBind && Icon) ImageBind->OnUnRegister(*Icon);
    UICollectionView::OnDestroyed();
}
