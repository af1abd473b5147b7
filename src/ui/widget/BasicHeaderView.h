// The title above a group of icons: categories, brands, accessories, beauty.
#pragma once

#include "engine/ui/Text.h"
#include "ui/view/UIView.h"

class BasicIconElementViewModel;

class BasicHeaderViewModel : public BaseViewModel {
public:
    std::string Id, Title;
    std::vector<std::shared_ptr<BasicIconElementViewModel>> Items;
};

class BasicHeaderView : public UIView<BasicHeaderViewModel> {
    DESCRIBED(BasicHeaderView)
public:
    engine::Ref<engine::SceneObject> Panel;
    engine::Ref<engine::Text> Title;

    void SetItemData(const BasicHeaderViewModel& vm);
};
