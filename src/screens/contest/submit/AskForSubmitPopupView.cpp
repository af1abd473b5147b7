#include "screens/contest/submit/AskForSubmitPopupView.h"

#include "core/util/ImageExtensions.h"
#include "data/FirstWords.h"

using namespace engine;

void AskForSubmitPopupView::Describe(TypeBuilder<AskForSubmitPopupView>& type) {
    type.Base<UIView<AskForSubmitPopupViewModel>>();
    FIELDS(Image, YesBtn, NoBtn, Title, YesText, NoText);
}

void AskForSubmitPopupView::FinishInit() {
    UIView::FinishInit();
    auto model = ViewModel();
    OnTap(MEMBER(*this, YesBtn), &Model::OnYesBtnClicked);
    OnTap(MEMBER(*this, NoBtn), &Model::OnNoBtnClicked);
    Title->SetText(FirstWords(Title->GetText()));
    YesText->SetText(GlobalNamingText().Yes());
    NoText->SetText(GlobalNamingText().No());
    float height = Image->GetRect().Height();
    Image->SetTexture(model->Tex);
    Image->GetRect().SetAnchors(Vec2(0.5f), Vec2(0.5f));
    CoreExtensions::ImageExtensions::SetNativeSize(*Image, CoreExtensions::ImageAnchor::HEIGHT, height);
}

void AskForSubmitPopupView::OnDestroyed() {
    if (Image) Image->SetTexture(nullptr);
    UIView::OnDestroyed();
}
