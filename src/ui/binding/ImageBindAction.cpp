#include "ui/binding/ImageBindAction.h"

#include "engine/base/Common.h"
#include "ui/binding/PictureLoad.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

void ImageBindAction::OnValueChanged(Image& image, Value value, const ValueShown& shown) {
    std::string path = value.ToText();
    if (path.empty()) return;
    PictureLoad::Cancel(image);
    if (!PictureLoad::IsPath(path)) {
        auto& atlas = AtlasManager::Instance->MainUIAtlas;
        image.SetSprite(atlas ? atlas->GetSprite(path) : nullptr);
        if (image.Alpha() == 0) image.SetAlpha(1);  // a picture that never came left it invisible
        return;
    }

    auto load = PictureLoad::Begin(image);
    auto show = [load, path, shown, loaded = OnImageLoaded](std::shared_ptr<Texture2D> texture) {
        if (!texture) return;
        auto& control = static_cast<Image&>(*load->Control);
        auto sprite = std::make_shared<Sprite>(texture);
        sprite->name = texture->name;
        control.SetSprite(std::move(sprite));
        load->End();
        if (loaded) loaded(control);
        if (shown) shown(Value::Of(Ref<Image>(&control)), path);
    };
    load->Fetch(path, [load, path, show](bool success, const std::string&, const ResourcesManager::StreamPtr& stream) {
        // Without a picture the image stays invisible until it is told another one.
        if (success && load->Wanted()) load->Decode(path, stream, show);
    });
}

void ImageBindAction::OnUnRegister(Image& image) {
    PictureLoad::Cancel(image);
    // The picture goes with the last control that shows it.
    if (image.GetSprite() && image.GetSprite()->GetTexture()) image.SetSprite(nullptr);
}
