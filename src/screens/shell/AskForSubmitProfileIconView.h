// Asks whether the photo that was just taken is to be the player's picture, and sends it. A slow network gets more
// tries.
#pragma once

#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"

namespace Kovrel::KVS::DB {
class Career;
}

class AskForSubmitProfileIconViewModel : public BaseViewModel {
public:
    std::shared_ptr<engine::Texture2D> Tex;
    std::shared_ptr<DB::Career> Career;  // that she was being dressed for
    engine::Action<> DoneSubmit;         // the opener's; the popup closes all that is open itself
    engine::Action<> CancelSumit;

    void Init(std::shared_ptr<DB::Career> career, std::shared_ptr<engine::Texture2D> tex);
    void OnViewShowing() override;
    void OnYesBtnClicked();
    void OnNoBtnClicked();

private:
    std::shared_ptr<AskForSubmitProfileIconViewModel> Shared() {
        return std::static_pointer_cast<AskForSubmitProfileIconViewModel>(shared_from_this());
    }
    void OnAnswer(bool success);
    void OnNoAnswer();
    int retry_ = 0;
    bool isSent_ = false;
};

class AskForSubmitProfileIconView : public UIView<AskForSubmitProfileIconViewModel> {
    DESCRIBED(AskForSubmitProfileIconView)
public:
    engine::Ref<engine::Button> YesBtn, NoBtn;
    engine::Ref<engine::Text> Title, YesText, NoText;
    engine::Ref<engine::RawImage> Image;

    void FinishInit() override;
    void OnDestroyed() override;
};
