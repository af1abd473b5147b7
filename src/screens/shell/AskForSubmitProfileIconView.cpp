#include "screens/shell/AskForSubmitProfileIconView.h"

using namespace engine;

void AskForSubmitProfileIconView::Describe(TypeBuilder<AskForSubmitProfileIconView>& type) {
    type.Base<UIView<AskForSubmitProfileIconViewModel>>();
    FIELDS(YesBtn, NoBtn, Title, YesText, NoText, Image);
}
void AskForSubmitProfileIconView::FinishInit() {
    UIView::FinishInit();
}
void AskForSubmitProfileIconView::OnDestroyed() {
    UIView::OnDestroyed();
}

void AskForSubmitProfileIconViewModel::Init(std::shared_ptr<Kovrel::KVS::DB::Career> career,
                                            std::shared_ptr<Texture2D> tex) {
    Career = std::move(career);
    Tex = std::move(tex);
}
void AskForSubmitProfileIconViewModel::OnViewShowing() {
    BaseViewModel::OnViewShowing();
}
