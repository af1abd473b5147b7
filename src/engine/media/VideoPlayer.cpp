/*
 * Shows a film by alternating between the main thread and one background task. Play opens the file
 * in the background; each later OnUpdate that finds the task done uploads the picture it left and
 * starts the next. Film is touched by only one side at a time, which the IsDone test ensures.
 */
#include "engine/media/VideoPlayer.h"

#include "engine/base/Common.h"
#include "engine/gpu/Graphics.h"
#include "engine/media/VideoFile.h"
#include "engine/run/Loop.h"

namespace engine {

// Belongs to the background while the player's work runs, and to the player in between.
struct VideoPlayer::Film {
    std::unique_ptr<VideoFile> file;
    VideoPicture picture;
    bool changed = false, ended = false;
};

void VideoPlayer::Describe(TypeBuilder<VideoPlayer>& type) {
    type.Base<Component>();
    FIELDS(url, isLooping, OnError);
    METHODS(Play, Pause, Stop);
}

void VideoPlayer::Play() {
    playing_ = true;
    if (film_) return;
    time_ = 0;
    film_ = std::make_shared<Film>();
    work_ = Run([film = film_, path = url] { film->file = std::make_unique<VideoFile>(path); });
}

void VideoPlayer::Pause() {
    playing_ = false;
}

void VideoPlayer::Stop() {
    playing_ = false;
    // A running task holds its own share of the film and can finish.
    film_ = nullptr;
}

void VideoPlayer::OnUpdate() {
    if (!playing_ || !film_ || !work_.IsDone()) return;
    try {
        // Rethrows here what the task threw.
        work_.Result();
    } catch (const std::exception& e) {
        // Stopping first lets a handler of OnError call Play again.
        Stop();
        OnError(*this, e.what());
        return;
    }
    Film& film = *film_;
    if (std::exchange(film.changed, false) && Live(targetTexture)) {
        const VideoPicture& picture = film.picture;
        if (!frame_ || frame_->Width() != picture.width || frame_->Height() != picture.height) {
            frame_ = std::make_shared<Texture2D>(picture.width, picture.height);
        }
        frame_->SetPixels32(picture.rgba);
        frame_->Apply(false);
        Graphics::Blit(frame_, targetTexture);
    }
    bool rewind = film.ended && isLooping;
    // Checked after the upload, so the last picture still reaches the texture.
    if (film.ended && !isLooping) return Stop();
    time_ = rewind ? 0 : time_ + Time::UnscaledDelta();
    work_ = Run([film = film_, time = time_, rewind] {
        if (rewind) film->file->Rewind();
        film->changed = film->file->PictureAt(time, film->picture);
        film->ended = film->file->Ended();
    });
}

}  // namespace engine
