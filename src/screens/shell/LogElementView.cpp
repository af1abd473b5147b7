#include "screens/shell/LogElementView.h"

#include "engine/device/Device.h"

using namespace engine;

void LogElementViewModel::SetText(std::string text) {
    if (text == text_) return;
    text_ = std::move(text);
    OnPropertyChanged(MEMBER(*this, Text));
    SetHasPendingExpandedSizeChange(true);
}
void LogElementViewModel::SetDetail(std::string detail) {
    if (detail == detail_) return;
    detail_ = std::move(detail);
    OnPropertyChanged(MEMBER(*this, Detail));
}
void LogElementViewModel::SetHasPendingExpandedSizeChange(bool pending) {
    pending_ = pending;
    if (pending) ExpandedSize = -1;
}

void LogElementView::Describe(TypeBuilder<LogElementView>& type) {
    type.Base<ListItemView>();
    FIELDS(Text, ExpandBtn);
}

void LogElementView::Init() {
    UICollectionView::Init();
    Action<> copy{this, &LogElementView::Copy};
    ExpandBtn->onClick -= copy;
    ExpandBtn->onClick += copy;
}

void LogElementView::SetItemData(std::shared_ptr<LogElementViewModel> itemData, int itemIndex) {
    UICollectionView::SetItemData(itemData, itemIndex);
    if (itemData) ApplyBindings();
}
void LogElementView::ApplyBindings() {
    auto row = ViewModel();
    Follow(MEMBER(*row, Text), &LogElementView::OnTextChanged, true);
}

static std::string WholeText(const LogElementViewModel& row) {
    return row.Text() + "\n" + row.Detail();
}
void LogElementView::OnTextChanged() {
    Text->SetText(WholeText(*ViewModel()));
}
void LogElementView::Copy() {
    if (auto row = ViewModel()) Device::CopyText(WholeText(*row));
}
