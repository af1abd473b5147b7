// A look of the player's in her profile: what it was for, and how it did, or when that will be known.
#pragma once

#include "data/CareerInfo.h"
#include "data/ContestEntityInfo.h"
#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroups.h"
#include "engine/ui/Text.h"
#include "ui/list/UICollectionView.h"

// Has one of the two.
class ProfileResultElementViewModel : public UICollectionViewModel {
public:
    std::shared_ptr<::CareerInfo> CareerInfo;
    std::shared_ptr<ContestEntityInfo> ContestInfo;
    engine::DateTime CompleteDateTime;

    void Init() {}
    void OnBtnClicked();  // shows the look large, or the result that waits for her
};

class ProfileResultElementView : public UICollectionView<ProfileResultElementViewModel> {
    DESCRIBED(ProfileResultElementView)
public:
    engine::Ref<engine::SceneObject> LoadingSpin;
    engine::Ref<engine::Image> Image, ContestTypeIcon;
    engine::Ref<engine::AspectRatioFitter> AspectRatioFitter;
    engine::Ref<engine::Text> Rank, ContestName;
    engine::Ref<engine::Button> Btn;

    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<ProfileResultElementViewModel> itemData, int itemIndex) override;
    void OnDestroyed() override;

private:
    void ShowContest(const ContestEntityInfo& entry);
    void ShowCareer(const std::shared_ptr<CareerInfo>& entry);
    void ShowPicture(const std::string& path);
    void ShowResult();  // follows the clock, and what she collects meanwhile
};
