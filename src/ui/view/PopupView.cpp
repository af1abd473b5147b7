/*
 * Shows a question box from what its view-model carries. OpenPopup fills the model in the callback
 * it gives to Open; FinishInit copies texts, icon and answers to the controls once, so the model
 * must be filled by then. A tap on an answer runs its action and closes the box.
 */
#include "ui/view/PopupView.h"

#include "core/SoundManager.h"
#include "core/util/ImageExtensions.h"
#include "engine/base/ValueTypes.h"
#include "ui/view/UIViewController.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

void PopupViewModel::Init(std::string title, std::string body, std::string spriteName,
                          std::optional<PopupButtonInfo> yesInfo, std::optional<PopupButtonInfo> noInfo) {
    Title = std::move(title);
    Body = std::move(body);
    SpriteName = std::move(spriteName);
    YesBtnInfo = std::move(yesInfo);
    NoBtnInfo = std::move(noInfo);
}

void OpenPopup(std::string title, std::string text, PopupButtonInfo yes, std::optional<PopupButtonInfo> no) {
    // Captured by value, since a box that waits its turn is filled after this function has
    // returned.
    Open<PopupView>([=](PopupViewModel& popup) { popup.Init(title, text, yes, no); });
}

void PopupButton::Describe(TypeBuilder<PopupButton>& type) {
    type.Base<Component>();
    FIELDS(Image, Text, Button);
}
void PopupButton::OnUpdate() {
    // Looked at on every update, so a sprite that arrives late still brings the picture up.
    if (Image) Image->Owner().SetActive(Live(Image->GetSprite()) != nullptr);
}

void PopupView::Describe(TypeBuilder<PopupView>& type) {
    type.Base<UIView<PopupViewModel>>().Marker<IPopupView>();
    FIELDS(Title, Body, YesBtn, NoBtn, Icon);
}

void PopupView::FinishInit() {
    // The base comes first: it calls the model's OnViewShowed, which may still change what is read
    // below.
    UIView::FinishInit();
    auto popup = ViewModel();
    Title->SetText(popup->Title);
    Body->SetText(popup->Body);
    Icon->Owner().SetActive(!popup->SpriteName.empty());
    if (!popup->SpriteName.empty()) {
        CoreExtensions::ImageExtensions::SetSprite(*Icon, *AtlasManager::Instance->MainUIAtlas, popup->SpriteName);
        // White drawings are made for dark buttons.
        const Color* ink = FindColor("ink");
        if (ink && popup->SpriteName.ends_with("_white")) Icon->SetColor(*ink);
    }
    InitButton(*YesBtn, popup->YesBtnInfo);
    InitButton(*NoBtn, popup->NoBtnInfo);
}

void PopupView::InitButton(PopupButton& button, const std::optional<PopupButtonInfo>& info) {
    button.Owner().SetActive(info.has_value());
    // An answer without info leaves its button hidden and unbound.
    if (!info) return;
    button.Text->SetText(info->Text);
    // The closing false makes the binding wait for a tap; otherwise the answer would be given as
    // soon as the box opens.
    RegisterBind(Bind(this, MEMBER(button, Button),
                      [this, onClick = info->OnClick] {
                          // Fetched before the action runs: if that closes the view, ViewModel()
                          // returns nothing, but this pointer still holds the model for CloseView.
                          auto popup = ViewModel();
                          SoundManager::Instance()->Play(SoundTag::NormalButton);
                          if (onClick) onClick(*popup);
                          UIViewController::Instance()->CloseView(popup, true);
                      }),
                 false);
}
