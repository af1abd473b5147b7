// The screen of content/README.md, so that it stays true.
#pragma once

#include "engine/ui/Button.h"
#include "screens/shell/ProfileInfoElementView.h"
#include "ui/list/ListViewHandler.h"

// The plain base view model is enough, because the view builds its rows itself.
class ExampleView : public UIView<BaseViewModel> {
    DESCRIBED(ExampleView)
public:
    engine::Ref<engine::Text> Title;
    engine::Ref<engine::Button> CloseBtn;
    engine::Ref<engine::ListView> Products;

    void FinishInit() override;

private:
    // A member, so the handler lives as long as the view and not just during FinishInit.
    ListViewHandler<ProfileInfoElementView, ProfileInfoElementViewModel> rows_;
};
