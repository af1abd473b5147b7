#include "services/PackedPicture.h"

#include "engine/base/Text.h"
#include "engine/gpu/PictureFiles.h"
#include "engine/gpu/Texture.h"
#include "services/ContestService.h"

using namespace engine;

Task<PackedPicture> PackedPicture::Pack(const Texture2D& image, bool small) {
    const int quality = small ? 40 : 75;  // skies may have stripes, but no blocks
    return Run([quality, width = image.Width(), height = image.Height(), pixels = image.GetPixels32()] {
        PackedPicture packed{WriteJpeg(width, height, pixels, quality), ""};
        auto& jpeg = packed.Jpeg;
        packed.Text = ContestService::EncodeTo64(ToBase64({reinterpret_cast<const char*>(jpeg.data()), jpeg.size()}));
        return packed;
    });
}
