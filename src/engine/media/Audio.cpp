/*
 * Plays clips through SDL_mixer on a fixed number of mixer channels that all sources share.
 * AudioClip::Load queues a Recording for a background task, and whoever needs the samples first,
 * that task or a playing source, does the decoding. AudioSource keeps no channel numbers: it
 * starts sounds through AudioChannels and finds them again by its instance id. Loop sounds and
 * shots differ only in a flag on the channel, which lets Play replace the one and leave the
 * others.
 */
#include "engine/media/Audio.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>
#include <dlfcn.h>

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/file/Files.h"
#include "engine/run/Task.h"

namespace engine {

// The places of the mixer. Each remembers who plays there, and holds the clip while it sounds.
class AudioChannels {
public:
    static AudioChannels& Get() {
        static AudioChannels channels;
        return channels;
    }

    // Takes the lowest free channel. A clip that is gone, a closed device or a failed decode makes
    // this a quiet no-op.
    void Play(const AudioSource& source, const std::shared_ptr<AudioClip>& clip, bool loop, bool isShot) {
        if (!Live(clip) || !open_) return;
        // This waits for the decoding when the background task hasn't finished it.
        auto samples = clip->Ready();
        if (!samples) return;
        int at = 0;
        while (at < Count && Mix_Playing(at)) ++at;
        if (at == Count) return;  // nobody would hear one more
        // A channel keeps the level of whoever used it last, so it is set before the sound starts.
        // A volume of 0.5 gives 0.5 * 128 = 64.
        Mix_Volume(at, int(std::lround(source.Volume() * MIX_MAX_VOLUME)));
        // The mixer reads the samples without owning them. This share keeps them alive even when
        // the clip is freed meanwhile, and overwriting the old entry is fine because its channel
        // has stopped.
        entries_[size_t(at)] = {source.InstanceId(), isShot, samples};
        Mix_PlayChannel(at, samples.get(), loop ? -1 : 0);
    }
    template <class F>
    void EachOf(const AudioSource& source, F&& call) const {
        for (int at = 0; at < Count; ++at) {
            const Entry& entry = entries_[size_t(at)];
            // Entries aren't cleared when a sound ends, so the id alone could find an old one.
            // Mix_Playing also counts paused channels, which is how OnPause finds them again to
            // resume.
            if (entry.source == source.InstanceId() && Mix_Playing(at)) call(at, entry.isShot);
        }
    }
    bool IsOpen() const { return open_; }

private:
    static constexpr int Count = 32;
    struct Entry {
        int64_t source = 0;
        bool isShot = false;
        AudioClip::Samples samples;
    };

    AudioChannels() {
        HushLibrary();
        constexpr int Rate = 44100, Stereo = 2, Buffer = 1024;
        auto open = [] {
            return SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 &&
                   Mix_OpenAudio(Rate, MIX_DEFAULT_FORMAT, Stereo, Buffer) == 0;
        };
        open_ = open();
        if (!open_) {
            // A device that swallows everything, so that sounds still take their time.
            SDL_QuitSubSystem(SDL_INIT_AUDIO);
            // SDL picks its driver while the subsystem starts, so the hint has to come before the
            // second attempt. The override priority wins over a driver set in the environment.
            SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
            open_ = open();
            Log::Line("There is no sound device: the game stays silent.");
        }
        // SDL_mixer starts with 8 channels. The number must match entries_, which is indexed by
        // channel.
        if (open_) Mix_AllocateChannels(Count);
    }
    // Without a sound card the system's library fills the terminal with what it has tried.
    static void HushLibrary() {
#if defined(__linux__) && !defined(__ANDROID__)
        using Handler = void (*)(const char* file, int line, const char* function, int error, const char* format, ...);
        // Looked up at run time, so the program also starts where this library isn't installed.
        void* library = dlopen("libasound.so.2", RTLD_LAZY);
        auto set = library ? reinterpret_cast<int (*)(Handler)>(dlsym(library, "snd_lib_error_set_handler")) : nullptr;
        if (set) set(SayNothing);
#endif
    }
    static void SayNothing(const char*, int, const char*, int, const char*, ...) {}
    ~AudioChannels() {
        if (!open_) return;
        // The mixer's thread must stop reading before the samples are released below.
        Mix_HaltChannel(-1);
        for (Entry& entry : entries_) entry = {};
    }

    bool open_ = false;
    std::array<Entry, Count> entries_;
};

// Shared by a clip and the decoding queue, so either may let go first.
struct Recording {
    explicit Recording(std::string file) : path(std::move(file)) {}

    const AudioClip::Samples& Unpacked() {
        // A second caller waits here until the first is done. A failed load counts as done too: it
        // is logged once and stays null.
        std::call_once(once, [this] {
            static std::mutex one;  // the library reads one file at a time
            std::lock_guard lock(one);
            samples = AudioClip::Samples(Mix_LoadWAV(path.c_str()), [](Mix_Chunk* chunk) {
                // A shared_ptr with its own deleter calls it for a null pointer as well.
                if (chunk) Mix_FreeChunk(chunk);
            });
            if (!samples) Log::Error(path + " can't be played: " + Mix_GetError());
        });
        return samples;
    }

private:
    std::string path;
    std::once_flag once;
    AudioClip::Samples samples;
};

// All sounds of the game load with its first scene. One thread unpacks them one by one: the others have the pictures.
static void UnpackLater(std::shared_ptr<Recording> recording) {
    static std::mutex lock;
    static auto& waiting = *new std::deque<std::shared_ptr<Recording>>;  // the thread may outlive the program's end
    static bool working = false;
    std::lock_guard hold(lock);
    waiting.push_back(std::move(recording));
    // A running task will find the new entry by itself; otherwise this call starts one.
    if (std::exchange(working, true)) return;
    Run([] {
        while (true) {
            std::shared_ptr<Recording> next;
            {
                std::lock_guard holdNext(lock);
                // The flag falls under the same lock that saw the queue empty. A clip pushed just
                // after that finds it false and starts a new task, so none is left lying.
                working = !waiting.empty();
                if (!working) return;
                next = std::move(waiting.front());
                waiting.pop_front();
            }
            // A count of 1 means that the clip has let go of its recording, and decoding it would
            // be wasted.
            if (next.use_count() > 1) next->Unpacked();
        }
    });
}

std::shared_ptr<AudioClip> AudioClip::Load(const std::string& path) {
    auto clip = std::make_shared<AudioClip>();
    clip->name = Files::Name(path.substr(0, path.size() - Files::Extension(path).size()));
    // The result is dropped. The file is touched here, on the caller's thread, because a failure
    // in the later decoding is only logged.
    Files::Size(path);
    // Such a clip has no recording, so Ready gives null and nothing is decoded.
    if (!AudioChannels::Get().IsOpen()) return clip;
    clip->recording_ = std::make_shared<Recording>(path);
    UnpackLater(clip->recording_);
    return clip;
}

AudioClip::Samples AudioClip::Ready() const {
    return recording_ ? recording_->Unpacked() : nullptr;
}

void AudioSource::Describe(TypeBuilder<AudioSource>& type) {
    type.Base<Component>();
    FIELDS(clip, loop);
    PROPERTIES(Volume);
    METHODS(Play, Stop);
}

// Restarts the clip; shots of the same source sound on.
void AudioSource::Play() {
    AudioChannels::Get().EachOf(*this, [](int channel, bool isShot) {
        if (!isShot) Mix_HaltChannel(channel);
    });
    AudioChannels::Get().Play(*this, clip, loop, false);
}

void AudioSource::PlayOneShot(const std::shared_ptr<AudioClip>& shot) {
    AudioChannels::Get().Play(*this, shot, false, true);
}

void AudioSource::Stop() {
    AudioChannels::Get().EachOf(*this, [](int channel, bool) { Mix_HaltChannel(channel); });
}

bool AudioSource::IsPlaying() const {
    bool playing = false;
    AudioChannels::Get().EachOf(*this, [&](int, bool) { playing = true; });
    return playing;
}

// Channels hold their own level, so those already sounding are changed along with the stored
// value.
void AudioSource::SetVolume(float volume) {
    volume_ = std::clamp(volume, 0.f, 1.f);
    AudioChannels::Get().EachOf(
        *this, [this](int channel, bool) { Mix_Volume(channel, int(std::lround(volume_ * MIX_MAX_VOLUME))); });
}

void AudioSource::OnPause(bool paused) {
    AudioChannels::Get().EachOf(*this,
                                [paused](int channel, bool) { paused ? Mix_Pause(channel) : Mix_Resume(channel); });
}

}  // namespace engine
