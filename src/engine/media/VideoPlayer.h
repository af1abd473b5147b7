// Plays a film of this device into a picture: the tutorial clips. Without sound; unpacked in the background.
#pragma once

#include <memory>
#include <string>

#include "engine/gpu/RenderTexture.h"
#include "engine/run/Task.h"
#include "engine/scene/Component.h"

namespace engine {

class VideoPlayer : public Component {
    DESCRIBED(VideoPlayer)
public:
    std::string url;  // the path of the file
    std::shared_ptr<RenderTexture> targetTexture;
    bool isLooping = false;
    Event<VideoPlayer&, const std::string&> OnError;  // then the player stands still

    void Play();   // from the beginning, or on after Pause
    void Pause();  // the picture stays
    void Stop();
    bool IsPlaying() const { return playing_; }

    void OnUpdate() override;
    void OnDisabled() override { Stop(); }

private:
    struct Film;

    bool playing_ = false;
    double time_ = 0;
    std::shared_ptr<Film> film_;
    std::shared_ptr<Texture2D> frame_;
    Task<> work_;
};

}  // namespace engine
