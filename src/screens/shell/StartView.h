// The loading screen: the first thing of every start. It shows a picture and a bar, and ends in the game.
#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/shell/StartViewModel.h"
#include "ui/view/StartLoader.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

class StartView : public UIView<StartViewModel>, public ISingletonView {
    DESCRIBED(StartView)
public:
    engine::Ref<engine::Text> LoadingText;
    engine::Ref<engine::Image> LoadingProgressBarImage;
    engine::Ref<engine::RawImage> LoadingImage;
    std::string LoadingStr = "Designing new clothes";
    std::shared_ptr<StartLoader> Loader;

    void Init() override;
    void FinishInit() override;
    using UIView::Close;
    void Close() override { Close(nullptr, false); }
    void OnDestroyed() override;

private:
    void OnTick();
    void FitPicture();
    int dotIndex_ = 0;
};
