/*
 * Plays sounds and films that the tests write themselves into a temporary folder, so that length
 * and brightness are known in advance. WriteTone and WriteFilm make the files, and StepUntil
 * drives the game loop until a source or player has reached a state. VideoFile is asked directly
 * for pictures by time, while AudioSource and VideoPlayer sit on scene objects and need Loop::Step
 * to go on. The tests with scene objects end with Loop::Reset.
 */
#include <stdlib.h>

#include "engine/base/Errors.h"
#include "engine/file/Files.h"
#include "engine/media/Audio.h"
#include "engine/media/VideoFile.h"
#include "engine/media/VideoPlayer.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "support/Testing.h"

using namespace engine;

namespace {

// A tone of so many seconds, 8000 samples a second.
void WriteTone(const std::string& path, double seconds) {
    std::string samples(size_t(8000 * seconds), '\x80');
    // In unsigned 8-bit samples 0x80 is silence. One raised sample in 16 gives 8000 / 16 = 500
    // clicks a second.
    for (size_t i = 0; i < samples.size(); i += 16) samples[i] = '\xA0';
    // Copies the lowest bytes of the number as they lie in memory, which suits WAVE on
    // little-endian machines.
    auto number = [](uint32_t n, size_t size) { return std::string(reinterpret_cast<char*>(&n), size); };
    // The RIFF size leaves out its own first 8 bytes: 44 bytes of header less 8 are 36, plus the
    // samples. A tone of 1.5 seconds has 12000 samples and the size 12036.
    Files::Write(path, "RIFF" + number(uint32_t(36 + samples.size()), 4) + "WAVEfmt " + number(16, 4) + number(1, 2) +
                           number(1, 2) + number(8000, 4) + number(8000, 4) + number(1, 2) + number(8, 2) + "data" +
                           number(uint32_t(samples.size()), 4) + samples);
}

// Ten pictures a second, each brighter than the one before; the upper half is always black.
void WriteFilm(const std::string& path, int pictures) {
    std::string film = "YUV4MPEG2 W18 H8 F10:1 Ip A1:1 C420jpeg\n";
    for (int i = 0; i < pictures; ++i) {
        // Brightness comes first, top row first: four black rows, then four of 40 + 20 * i, then
        // both colour planes at neutral. The value must fit a byte, so a film can have up to 11
        // pictures, the last at 240.
        film += "FRAME\n" + std::string(18 * 4, '\x10') + std::string(18 * 4, char(40 + 20 * i)) +
                std::string(9 * 4 * 2, '\x80');
    }
    Files::Write(path, film);
}

// Steps the game by 0.01 seconds at a time, with a short real pause for work on other threads, and
// gives up after 5000 steps. The condition is asked once more at the end, so it must bear being
// called again.
template <class F>
bool StepUntil(F&& condition) {
    for (int i = 0; i < 5000 && !condition(); ++i) {
        Loop::Step(0.01);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
}

}  // namespace

TEST(Audio, PlaysWithoutADevice) {
    // Has to be set before the first sound is played, because SDL chooses its driver when audio is
    // opened.
    setenv("SDL_AUDIODRIVER", "no such driver", 1);
    TestFolder folder;
    WriteTone(folder.File("Item.wav"), 1.5);  // a busy machine may take a while to pause it
    WriteTone(folder.File("BackgroundMusic.wav"), 0.1);
    Files::Write(folder.File("noise.wav"), "no sound");
    auto shot = AudioClip::Load(folder.File("Item.wav")), music = AudioClip::Load(folder.File("BackgroundMusic.wav"));
    EXPECT_EQ(shot->name, "Item");
    EXPECT_THROW(AudioClip::Load(folder.File("none.wav")), IoError);

    auto& effects = SceneObject::Create("Effects").AddComponent<AudioSource>();
    auto& background = SceneObject::Create("Music").AddComponent<AudioSource>();
    effects.PlayOneShot(nullptr);
    // A file that is no sound still loads, unlike a missing one, and playing it leaves the source
    // silent.
    effects.PlayOneShot(AudioClip::Load(folder.File("noise.wav")));
    EXPECT_FALSE(effects.IsPlaying());
    effects.PlayOneShot(shot);
    effects.PlayOneShot(shot);
    background.clip = music;
    background.loop = true;
    background.Play();
    background.SetVolume(0.5f);
    Loop::Pause(true);
    // Longer than the sound of 1.5 seconds, which would be over by now if the pause did not hold
    // it.
    std::this_thread::sleep_for(std::chrono::milliseconds(1800));
    EXPECT_TRUE(effects.IsPlaying());  // it waits for her
    Loop::Pause(false);
    // The clip is destroyed and the test's own pointer dropped while both shots are still
    // sounding, so the source has to keep what it needs.
    Destroy(shot);  // what sounds, sounds on
    shot.reset();
    EXPECT_TRUE(effects.IsPlaying() && background.IsPlaying());
    EXPECT_TRUE(StepUntil([&] { return !effects.IsPlaying(); }));
    EXPECT_TRUE(background.IsPlaying());
    background.Stop();
    EXPECT_FALSE(background.IsPlaying());
    Loop::Reset();
}

TEST(VideoFile, BringsPicturesByTime) {
    TestFolder folder;
    WriteFilm(folder.File("tutorial.y4m"), 5);
    VideoFile film(folder.File("tutorial.y4m"));
    VideoPicture picture;
    // Row 0 is the bottom, so the first byte is the red of a pixel in the bright half.
    auto bottom = [&] { return int(picture.rgba[0]); };
    ASSERT_TRUE(film.PictureAt(0, picture));
    EXPECT_EQ(picture.rgba.size(), 18u * 8 * 4);
    int first = bottom();
    EXPECT_GT(first, 20);
    EXPECT_LT(picture.rgba[18 * 7 * 4], 20);  // the last row is the top
    // Ten pictures a second: at 0.09 the first is still showing, and false means that nothing new
    // was written.
    EXPECT_FALSE(film.PictureAt(0.09, picture));
    EXPECT_TRUE(film.PictureAt(0.35, picture));
    // At 0.35 the fourth picture is due and two are skipped. Its brightness is 100 against 40,
    // well over 50 more.
    EXPECT_GT(bottom(), first + 50);
    EXPECT_TRUE(film.PictureAt(0.45, picture));
    EXPECT_FALSE(film.Ended());
    // The fifth picture lasts from 0.4 to 0.5, so at 0.6 the film is over and brings nothing new.
    EXPECT_FALSE(film.PictureAt(0.6, picture));
    EXPECT_TRUE(film.Ended());
    film.Rewind();
    EXPECT_TRUE(film.PictureAt(0, picture));
    EXPECT_EQ(bottom(), first);

    EXPECT_THROW(VideoFile(folder.File("none.mp4")), FormatError);
    // A playlist holds no pictures and just names another place. It has to be refused like a
    // missing file, whatever its ending says.
    Files::Write(folder.File("list.mp4"), "#EXTM3U\n#EXTINF:1,\nhttp://127.0.0.1/secret\n");
    EXPECT_THROW(VideoFile(folder.File("list.mp4")), FormatError);
}
TEST(VideoPlayer, FillsItsPictureAndTellsErrors) {
    TestFolder folder;
    WriteFilm(folder.File("tutorial.y4m"), 3);
    auto& player = SceneObject::Create("Tutorial").AddComponent<VideoPlayer>();
    std::string error;
    player.OnError.Add([&](VideoPlayer&, const std::string& message) { error = message; });
    player.url = folder.File("tutorial.y4m");
    player.targetTexture = RenderTexture::GetTemporary(36, 16);
    player.Play();
    EXPECT_TRUE(StepUntil([&] { return !player.IsPlaying(); }));
    EXPECT_EQ(error, "");
    RenderTexture::SetActive(player.targetTexture);
    Texture2D shown(36, 16);
    shown.ReadPixels({0, 0, 36, 16});
    RenderTexture::SetActive(nullptr);
    // The target is twice the film's size, so (5, 2) shows film pixel (2, 1) in the bright half
    // and (5, 13) lies in the black one. The first picture, at 40 / 255 = 0.16, would be too dark
    // to pass.
    EXPECT_GT(shown.GetPixel(5, 2).r, 0.2f);
    EXPECT_LT(shown.GetPixel(5, 13).r, 0.1f);

    player.isLooping = true;
    player.Play();
    // A hundred steps of 0.05 make 5 seconds, many times the film's 0.3, so it can still be
    // playing only by starting over.
    for (int i = 0; i < 100; ++i) {
        Loop::Step(0.05);
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    EXPECT_TRUE(player.IsPlaying());
    player.Stop();
    player.url = folder.File("none.mp4");
    player.Play();
    // Play itself does not report the missing file; the message comes through OnError during a
    // later step.
    EXPECT_TRUE(StepUntil([&] { return !error.empty(); }));
    EXPECT_FALSE(player.IsPlaying());
    Loop::Reset();
}
