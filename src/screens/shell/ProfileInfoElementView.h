// One figure of a player's profile: her best rank, how many contests she has joined. Also on the winners' pages.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/list/UICollectionView.h"

class ProfileInfoElementViewModel : public UICollectionViewModel {
public:
    ProfileInfoElementViewModel() = default;
    ProfileInfoElementViewModel(std::string icon, std::string title, std::string value)
        : Title(std::move(title)), Value(std::move(value)), IconName(std::move(icon)) {}

    PROPERTY(Title, std::string)
    PROPERTY(Value, std::string)
    PROPERTY(IconName, std::string)  // of the main atlas, or a file; empty: the template's own

    void Init() {}
    void OnBtnClicked() {}
};

class ProfileInfoElementView : public UICollectionView<ProfileInfoElementViewModel> {
    DESCRIBED(ProfileInfoElementView)
public:
    engine::Ref<engine::Button> Btn;
    engine::Ref<engine::Text> Title, Value;
    engine::Ref<engine::Image> Icon;

    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<ProfileInfoElementViewModel> itemData, int itemIndex) override;
};
