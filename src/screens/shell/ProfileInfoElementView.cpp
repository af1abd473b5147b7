#include "screens/shell/ProfileInfoElementView.h"

#include "core/util/ImageExtensions.h"
#include "ui/binding/ImageBindAction.h"

using namespace engine;

void ProfileInfoElementView::Describe(TypeBuilder<ProfileInfoElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Btn, Title, Value, Icon);
}

void ProfileInfoElementView::SetItemData(std::shared_ptr<ProfileInfoElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (!itemData) return;
    Title->SetText(itemData->Title);
    Value->SetText(itemData->Value);
    OnTap(MEMBER(*this, Btn), &Model::OnBtnClicked);
    ImageBindAction icon;
    icon.OnImageLoaded = [](Image& image) {
        CoreExtensions::ImageExtensions::SetNativeSize(image, CoreExtensions::ImageAnchor::HEIGHT, 20);
    };
    icon.OnValueChanged(*Icon, itemData->IconName);
}
