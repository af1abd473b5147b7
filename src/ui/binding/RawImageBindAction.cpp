/*
 * Empties a raw image and fills it in one of two ways: paths with ".jpg" go through
 * LoadByWebRequest, others through Fetch and Decode of PictureLoad. Both end in show, which sets
 * the texture, makes the image visible and then calls the listeners.
 */
#include "ui/binding/RawImageBindAction.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "ui/binding/PictureLoad.h"

using namespace engine;

void RawImageBindAction::OnValueChanged(RawImage& image, Value value, const ValueShown& shown) {
    std::string path = value.ToText();
    if (path.empty() || (Live(image.GetTexture()) && image.GetTexture()->name == path)) return;
    // A request under way goes on: its file will be wanted again.
    PictureLoad::Cancel(image, false);
    image.SetTexture(nullptr);
    // A name without a slash would be a sprite's; the image stays empty.
    if (!PictureLoad::IsPath(path)) return Log::Warning("User Image instead of RawTexture");

    auto load = PictureLoad::Begin(image);
    auto show = [load, path, shown, loaded = OnRawImageLoaded](std::shared_ptr<Texture2D> texture) {
        // LoadByWebRequest gets show directly, so the check has to be made here.
        if (!load->Wanted()) return;
        auto& control = static_cast<RawImage&>(*load->Control);
        control.SetTexture(std::move(texture));
        load->End();
        if (loaded) loaded(control);
        if (shown) shown(Value::Of(Ref<RawImage>(&control)), path);
    };
    ResourcesManager& resources = *ResourcesManager::Instance;
    if (PictureLoad::IsJpeg(path)) return resources.LoadByWebRequest(path, show);

    // Success is not looked at: without bytes Decode fails and show gets a null texture.
    load->Fetch(path, [load, path, show](bool, const std::string&, const ResourcesManager::StreamPtr& stream) {
        if (load->Wanted()) load->Decode(path, stream, show);
    });
}

void RawImageBindAction::OnUnRegister(RawImage& image) {
    PictureLoad::Cancel(image);
    image.SetTexture(nullptr);
}
