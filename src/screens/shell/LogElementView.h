// One line of the developers' lists: short until it is tapped, then as high as its text, which is copied as well.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "ui/list/UICollectionView.h"

class LogElementViewModel : public UICollectionViewModel {
public:
    const std::string& Text() const { return text_; }
    void SetText(std::string text);
    const std::string& Detail() const { return detail_; }
    void SetDetail(std::string detail);
    // The full height has to be measured (again).
    bool HasPendingExpandedSizeChange() const { return pending_; }
    void SetHasPendingExpandedSizeChange(bool pending);

    float ExpandedSize = 0;    // the full height; -1: unknown
    float ExpandedAmount = 0;  // 0: short, 1: full height

private:
    std::string text_, detail_;
    bool pending_ = false;
};

class LogElementView : public UICollectionView<LogElementViewModel> {
    DESCRIBED(LogElementView)
public:
    engine::Ref<engine::Text> Text;
    engine::Ref<engine::Button> ExpandBtn;

    void Init() override;
    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<LogElementViewModel> itemData, int itemIndex) override;

private:
    void ApplyBindings();
    void OnTextChanged();
    void Copy();
};
