// One of a contest's ten best looks: a page of the home feed's pager. A tap opens the look.
#pragma once

#include "core/util/ImageExtensions.h"
#include "data/ContestEntityInfo.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/list/ElementListAdapter.h"

class HomeContestResultElementViewModel : public UICollectionViewModel {
public:
    std::shared_ptr<ContestEntityInfo> Entity;
    std::string IconName;  // the look's picture
    std::string ItemName;
    int Id = 0;
    engine::Action<engine::Vec2> OnElementSizeChanged;

    void Init() {}
    void OnBtnClicked();
};

class HomeContestResultElementView : public UICollectionView<HomeContestResultElementViewModel> {
    DESCRIBED(HomeContestResultElementView)
public:
    engine::Ref<engine::Text> Name;
    engine::Ref<engine::RawImage> Icon;
    engine::Ref<engine::Button> Btn;
    int Index = -1;
    std::string IconPath;
    float ratio = 0;
    bool UpdateParent = false;
    CoreExtensions::ImageAnchor ImageAnchor = CoreExtensions::ImageAnchor::HEIGHT;
    float DefaultLength = 0;
    engine::Ref<engine::RectTransform> DefaultLengthTarget;  // the icon's own rectangle unless set
    engine::Ref<engine::SceneObject> LoadingIcon;
    inline static engine::Vec2 CalculatedSize{0};  // of all cells; 0: a picture keeps its place as the template has it
    std::shared_ptr<RawImageBindAction> ImageBind;

    void Init() override;
    using UICollectionView::SetItemData;
    void SetItemData(std::shared_ptr<HomeContestResultElementViewModel> itemData, int itemIndex) override;
    void OnDestroyed() override;

private:
    void ApplyBindings();
};

using HomeContestResultElementViewsHolder = ElementViewHolder<HomeContestResultElementView>;
