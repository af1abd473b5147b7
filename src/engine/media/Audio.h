// Sounds: a clip is one recording, a source on a scene object plays it. The game has a source for effects, whose shots
// overlap, and one for the music. Without a sound device everything runs the same, only silently.
#pragma once

#include <memory>
#include <string>

#include "engine/scene/Component.h"

struct Mix_Chunk;  // the unpacked sound

namespace engine {

// WAV, OGG, MP3 or FLAC. Read and unpacked in the background, so that a long piece of music costs no frame.
class AudioClip : public Asset {
public:
    // Named after the file. A missing file throws IoError; one that is no sound is logged and stays silent.
    static std::shared_ptr<AudioClip> Load(const std::string& path);

private:
    friend class AudioChannels;
    friend struct Recording;
    using Samples = std::shared_ptr<Mix_Chunk>;
    Samples Ready() const;  // unpacks it now when its turn hasn't come
    void Free() override { recording_ = {}; }

    std::shared_ptr<struct Recording> recording_;
};

class AudioSource : public Component {
    DESCRIBED(AudioSource)
public:
    std::shared_ptr<AudioClip> clip;
    bool loop = false;

    void Play();  // the clip from its beginning
    void PlayOneShot(const std::shared_ptr<AudioClip>& shot);
    void Stop();
    bool IsPlaying() const;                   // the clip or any shot
    float Volume() const { return volume_; }  // 0 to 1
    void SetVolume(float volume);

    void OnPause(bool paused) override;
    void OnDisabled() override { Stop(); }
    void OnDestroyed() override { Stop(); }

private:
    float volume_ = 1;
};

}  // namespace engine
