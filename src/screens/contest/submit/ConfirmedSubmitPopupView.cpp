/*
 * Shows a snapshot scaled to the height of its frame, with texts passed through FirstWords; the
 * tap handler closes the popup through the view controller.
 */
#include "screens/contest/submit/ConfirmedSubmitPopupView.h"

#include "core/util/ImageExtensions.h"
#include "data/FirstWords.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void ConfirmedSubmitPopupView::Describe(TypeBuilder<ConfirmedSubmitPopupView>& type) {
    type.Base<UIView<ConfirmedSubmitPopupViewModel>>().Marker<IPopupView>();
    FIELDS(Image, Title, Value);
    METHODS(OnClose);
}

void ConfirmedSubmitPopupView::FinishInit() {
    UIView::FinishInit();
    for (auto& words : {Title, Value}) words->SetText(FirstWords(words->GetText()));
    auto& picture = ViewModel()->Tex;
    if (!Live(picture)) return;
    // The height is read before the sprite and the anchors change, so the picture is scaled to the
    // frame as it was laid out.
    float height = Image->GetRect().Height();
    Image->SetSprite(std::make_shared<Sprite>(picture, Rect(), SpriteBorder(), 100));
    Image->GetRect().SetAnchors(Vec2(0.5f), Vec2(0.5f));
    CoreExtensions::ImageExtensions::SetNativeSize(*Image, CoreExtensions::ImageAnchor::HEIGHT, height);
}

void ConfirmedSubmitPopupView::OnClose() {
    UIViewController::Instance()->CloseView(ViewModel(), true);
}
