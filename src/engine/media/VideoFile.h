// The pictures of a film on this device, one after the other. The player of the tutorial clips reads them; the sound of
// a film is not ours to play.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

struct VideoPicture {
    int width = 0, height = 0;
    std::vector<uint8_t> rgba;  // bottom row first, as textures have it
};

// Used by one thread at a time.
class VideoFile {
public:
    // Throws FormatError with the file and the reason.
    explicit VideoFile(const std::string& path);
    ~VideoFile();

    // Brings the picture that is shown at that second; false when it is still the one brought last. Time only goes on:
    // for an earlier one Rewind first. Throws FormatError when the film is damaged.
    bool PictureAt(double second, VideoPicture& picture);
    bool Ended() const;  // the last picture was brought, and its time has passed
    void Rewind();

private:
    struct Decoder;
    std::unique_ptr<Decoder> decoder_;
};

}  // namespace engine
