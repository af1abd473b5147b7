#include "screens/store/ProductPopup.h"

#include "core/util/ImageExtensions.h"
#include "game/GameManager.h"
#include "ui/binding/ImageBindAction.h"
#include "ui/view/UIViewController.h"

using namespace engine;

static constexpr float IconWidth = 80;  // the templates enlarge it

void ProductPopup::ShowIcon(const Ref<Image>& icon, const DB::Product& product) {
    ImageBindAction load;
    load.OnImageLoaded = [](Image& image) {
        CoreExtensions::ImageExtensions::SetNativeSize(image, CoreExtensions::ImageAnchor::WIDTH, IconWidth);
    };
    load.OnValueChanged(*icon, product.Thumbnail());
}

void ProductPopup::CloseLater(const std::shared_ptr<BaseViewModel>& model) {
    GameManager::Instance->Delay(Seconds, [weak = std::weak_ptr(model)] {
        if (auto open = weak.lock()) UIViewController::Instance()->CloseView(open, true);
    });
}
