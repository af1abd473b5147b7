#include "screens/dressup/FilterElementView.h"

#include "ui/binding/ImageBindAction.h"
#include "ui/binding/PictureLoad.h"

using namespace engine;

void FilterElementView::Describe(TypeBuilder<FilterElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Name, ImageIcon, ColorIcon, ColorEdge, GreyColor, SelectBtn, SelectImage);
}

void FilterElementView::SetItemData(std::shared_ptr<FilterElementViewModel> itemData, int headerIndex, int itemIndex) {
    TreeElementView::SetItemData(itemData, headerIndex, itemIndex);
    if (!itemData) return;
    FilterElementViewModel& row = *itemData;
    OnTap(MEMBER(*this, SelectBtn), [&row] { row.OnSelectBtnClicked(); });
    Follow(
        MEMBER(row, IsSelected), [this](bool on) { SelectImage->SetEnabled(on); }, true);
    ShowIcon(row);
    Name->SetText(row.DisplayName);
}

void FilterElementView::ShowIcon(const FilterElementViewModel& row) {
    // The row that stood here before may still wait for its picture.
    PictureLoad::Cancel(*ImageIcon);
    ImageIcon->SetSprite(nullptr);
    ColorIcon->SetColor({1, 1, 1, 0});
    ImageIcon->SetColor(row.Tag == FilterTag::Category ? GreyColor : Color::White);
    ColorEdge->SetActive(row.Color != FilterElementViewModel::NoColor);
    if (row.Color != FilterElementViewModel::NoColor) {
        ColorIcon->SetColor(row.Color);
    } else {
        ImageBindAction().OnValueChanged(*ImageIcon, row.IconPath);
    }
    if (row.IconPath.empty() || row.Color != FilterElementViewModel::NoColor) ImageIcon->SetAlpha(0);
}
