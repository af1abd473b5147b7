#include "screens/contest/result/ContestResultElementView.h"

#include "core/util/ImageExtensions.h"

using namespace engine;

static constexpr float PictureWidth = 90;

void ContestResultElementView::Describe(TypeBuilder<ContestResultElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Title, Icon, Message, Btn);
    type.Field<&ContestResultElementView::Tick>("Tick", {.optional = true});
}

void ContestResultElementView::SetItemData(std::shared_ptr<ContestResultElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (itemData) ApplyBindings();
}

void ContestResultElementView::ApplyBindings() {
    auto row = ViewModel();
    Title->SetText(row->Title);
    picture_.OnImageLoaded = [](Image& image) {
        CoreExtensions::ImageExtensions::SetNativeSize(image, CoreExtensions::ImageAnchor::WIDTH, PictureWidth);
    };
    picture_.OnValueChanged(*Icon, row->IconPath);
    Message->SetText(row->Message);
    if (Tick) Tick->Owner().SetActive(row->IsMetReq);
}
