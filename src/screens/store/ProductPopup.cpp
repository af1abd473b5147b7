#include "screens/store/ProductPopup.h"

#include "core/util/ImageExtensions.h"
#include "game/GameManager.h"
#include "ui/binding/ImageBindAction.h"
#include "ui/view/UIViewController.h"

using namespace engine;

// The picture fills the place that the template gives it, in its own proportions.
void ProductPopup::ShowIcon(const Ref<Image>& icon, const Kovrel::KVS::DB::Product& product) {
    ImageBindAction load;
    float width = RectOf(*icon).Width();
    load.OnImageLoaded = [width](Image& image) {
        CoreExtensions::ImageExtensions::SetNativeSize(image, CoreExtensions::ImageAnchor::WIDTH, width);
    };
    load.OnValueChanged(*icon, product.Thumbnail());
}

void ProductPopup::CloseLater(const std::shared_ptr<BaseViewModel>& model) {
    GameManager::Instance->Delay(Seconds, [weak = std::weak_ptr(model)] {
        if (auto open = weak.lock()) UIViewController::Instance()->CloseView(open, true);
    });
}
