#include "screens/contest/career/CareerIndicatorElementView.h"

using namespace engine;

void CareerIndicatorElementView::Describe(TypeBuilder<CareerIndicatorElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Btn, Title, Icon, HightlightColor, LockColor);
}

void CareerIndicatorElementView::SetItemData(std::shared_ptr<CareerIndicatorElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (itemData) ApplyBindings();
}

void CareerIndicatorElementView::ApplyBindings() {
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    UpdateView();
}

void CareerIndicatorElementView::UpdateView() {
    auto marker = ViewModel();
    const Color& color = marker->IsLocked ? LockColor : HightlightColor;
    Title->SetText(std::to_string(marker->Career->CareerId));
    Title->SetColor(color);
    Icon->SetColor(color);
}
