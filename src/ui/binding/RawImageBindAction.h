// Shows a picture of the asset host or of any address in a raw image: looks, photos of players, pictures of offers.
// Cells and panels that want to hear when it is there keep one of their own.
#pragma once

#include "core/binding/ICustomBinding.h"
#include "engine/ui/Image.h"

class RawImageBindAction : public ControlBinding<engine::RawImage> {
public:
    // The picture is shown, or could not be decoded and the image is empty. Set it before the picture is asked for.
    std::function<void(engine::RawImage&)> OnRawImageLoaded;

    // An empty value, or the path of the picture that is already shown, leaves the image as it is.
    void OnValueChanged(engine::RawImage& image, engine::Value value, const ValueShown& shown = nullptr) override;
    void OnUnRegister(engine::RawImage& image) override;
};
