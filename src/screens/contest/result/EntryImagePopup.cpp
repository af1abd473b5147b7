#include "screens/contest/result/EntryImagePopup.h"

#include "core/SoundManager.h"
#include "data/LocalizationService.h"
#include "screens/steps/OtherScreens.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/view/UIViewController.h"

using namespace engine;

void EntryImagePopupViewModel::CheckWorn(const std::vector<int>& productIds) {
    auto catalogue = ServiceManager::Instance()->AppDataService;
    bool known = std::all_of(productIds.begin(), productIds.end(),
                             [&](int id) { return catalogue->GetProdcutByProdcutId(id) != nullptr; });
    if (known) SetEnableViewBtn(true);
}

// In place of what the opener wanted to do afterwards.
void EntryImagePopupViewModel::OnBtnClicked() {
    SoundManager::Instance()->Play(SoundTag::NormalButton);
    auto self = std::static_pointer_cast<EntryImagePopupViewModel>(shared_from_this());
    OnClosed.Clear();
    OnClosed += [look = Worn()] {
        if (look) PreviewLook(look->ZoomLevel, look->BgPath, look->Products, nullptr);
    };
    UIViewController::Instance()->CloseView(self, true);
}

void EntryImagePopup::Show(BaseView& view, EntryImagePopupViewModel& model, Text& result) {
    auto language = ServiceManager::Instance()->LocalizationService;
    BtnText->SetText(language->GlobalNamingText.ViewItems());
    view.RegisterBind(model.Bind(&view, MEMBER(model, EnableViewBtn),
                                 [this](bool enabled) {
                                     Btn->SetInteractable(enabled);
                                     BtnText->SetColor(enabled ? Color::Black : Color{0.5f, 0.5f, 0.5f});
                                 }),
                      true);
    Btn->onClick += [&model] { model.OnBtnClicked(); };
    CloseBtn->onClick += [&view] {
        SoundManager::Instance()->Play(SoundTag::NormalButton);
        UIViewController::Instance()->CloseView(view.ViewModel(), true);
    };
    if (auto text = model.Result()) result.SetText(*text);
    if (auto name = model.Name(); !name.empty()) ContestName->SetText(name);
    model.FindPicture(WhileAlive(&view, [this](const std::string& path) {
        RawImageBindAction().OnValueChanged(*Image, path, [this] {
            auto& picture = Image->GetTexture();
            if (picture && picture->Height() > 0) {
                AspectRatioFitter->SetAspectRatio(float(picture->Width()) / float(picture->Height()));
            }
        });
    }));
}
