// One picture on its way into a control, which is invisible until it is there. A control waits for one picture at a
// time: what it no longer waits for is never shown, so a recycled cell can't get the picture of its former product.
#pragma once

#include "engine/gpu/Texture.h"
#include "engine/net/HttpRequest.h"
#include "engine/ui/Graphic.h"
#include "io/ResourcesManager.h"

class PictureLoad : public std::enable_shared_from_this<PictureLoad> {
public:
    explicit PictureLoad(engine::Graphic& control);
    ~PictureLoad();
    // From now on the control waits for this picture only.
    static std::shared_ptr<PictureLoad> Begin(engine::Graphic& control);
    // The control waits no longer. Its request is aborted, or goes on for the next time that the file is wanted.
    static void Cancel(engine::Graphic& control, bool abort = true);

    // The control still exists and waits for this one.
    bool Wanted() const;
    // Shows the control again; the picture is in it.
    void End();

    // Loads its file. Where the connection breaks it is asked for again, for as long as the control waits.
    void Fetch(const std::string& path, const ResourcesManager::Loaded& loaded);

    // None when it is no picture; the kept copy is gone then.
    using Decoded = std::function<void(std::shared_ptr<engine::Texture2D>)>;
    // Decodes on the pool. `done` is called later, and only if the picture is still wanted.
    void Decode(const std::string& path, const ResourcesManager::StreamPtr& stream, Decoded done);

    // Whether the text is a path or an address; otherwise it is the name of a sprite.
    static bool IsPath(std::string_view text) { return text.find_first_of("/\\") != text.npos; }
    static bool IsJpeg(const std::string& path);

    engine::Ref<engine::Graphic> Control;
    std::weak_ptr<engine::HttpRequest> Request;

private:
    const int64_t control_;  // its id
};
