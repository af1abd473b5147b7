// What the two popups share that show a look which the player sent in: the whole picture, and the way to what was worn.
#pragma once

#include "data/DataServices.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroups.h"
#include "engine/ui/Text.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

struct ShownLook {
    int ZoomLevel = 0;
    std::string BgPath;
    DB::List<DB::Product> Products;
};

class EntryImagePopupViewModel : public BaseViewModel {
public:
    PROPERTY(EnableViewBtn, bool)  // everything that was worn is still in the catalogue

    void OnBtnClicked();
    virtual std::string Name() const = 0;
    virtual void FindPicture(std::function<void(const std::string& path)> found) const = 0;
    virtual std::optional<std::string> Result() const = 0;  // none: the template's words stay

protected:
    void CheckWorn(const std::vector<int>& productIds);
    virtual std::optional<ShownLook> Worn() const = 0;
};

// The controls that both have.
class EntryImagePopup {
public:
    engine::Ref<engine::RawImage> Image;
    engine::Ref<engine::AspectRatioFitter> AspectRatioFitter;
    engine::Ref<engine::Text> ContestName, BtnText;
    engine::Ref<engine::Button> Btn, CloseBtn;

protected:
    void Show(BaseView& view, EntryImagePopupViewModel& model, engine::Text& result);
};
