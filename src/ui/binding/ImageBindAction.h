// Shows a picture in an image: a sprite of the main atlas by its name, or a file of the asset host or an address, which
// is loaded first. Lists whose cells want to hear when their picture is there keep one of their own.
#pragma once

#include "core/binding/ICustomBinding.h"
#include "engine/ui/Image.h"

class ImageBindAction : public ControlBinding<engine::Image> {
public:
    // A loaded picture is shown. Set it before the picture is asked for.
    std::function<void(engine::Image&)> OnImageLoaded;

    // An empty value leaves the image as it is. `shown` is called for loaded pictures only.
    void OnValueChanged(engine::Image& image, engine::Value value, const ValueShown& shown = nullptr) override;
    void OnUnRegister(engine::Image& image) override;
};
