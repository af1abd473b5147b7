#include "screens/shell/LevelUpElementView.h"

#include "core/util/ImageExtensions.h"
#include "data/FirstWords.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

void LevelUpElementView::Describe(TypeBuilder<LevelUpElementView>& type) {
    type.Base<ListItemView>();
    OPTIONAL_FIELDS(Btn);
    FIELDS(Icon, Msg, From, To);
}

void LevelUpElementView::SetItemData(std::shared_ptr<LevelUpElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (!itemData) return;
    CoreExtensions::ImageExtensions::SetSprite(*Icon, *AtlasManager::Instance->MainUIAtlas, itemData->IconPath,
                                               itemData->Color32);
    Msg->SetText(FirstWords(itemData->Msg));
    From->SetText(itemData->From);
    To->SetText(itemData->To);
}
