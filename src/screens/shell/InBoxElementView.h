// A letter in the inbox or on the profile: a tap opens it, and one that was read can be swiped aside to throw it away.
#pragma once

#include "data/ProfileRecords.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Text.h"
#include "ui/list/UICollectionView.h"
#include "ui/widget/IndicatorView.h"

class InBoxElementViewModel : public UICollectionViewModel {
public:
    std::shared_ptr<::InBoxObject> InBoxObject;
    PROPERTY(Highlight, bool)  // the tutorial leads here

    void Init();
    void OnBtnClicked();
    void OnDeleteClicked();

private:
    void OpenLetter();
};

class InBoxElementView : public UICollectionView<InBoxElementViewModel> {
    DESCRIBED(InBoxElementView)
public:
    engine::Ref<engine::Button> Btn, DelBtn;
    engine::Ref<engine::Image> Icon;
    engine::Ref<engine::Text> Title, Description;
    engine::Ref<engine::RectTransform> Content;
    engine::Ref<IndicatorView> Indicator;
    engine::Ref<engine::SceneObject> NonReadBG, ReadBG;
    engine::Ref<engine::ScrollRect> ScrollView;

    void Init() override;
    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<InBoxElementViewModel> itemData, int itemIndex) override;

private:
    void ApplyBindings();
    void UpdateUI();
    void ShowHighlight(bool on);
};
