#include "support/Pictures.h"

#include <stdlib.h>

#include "engine/file/Files.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/RenderTexture.h"

using namespace engine;

testing::AssertionResult LooksLike(const Texture2D& picture, const std::string& name, double mostMean) {
    std::string path = ProjectFile(name);
    if (getenv("RENEW_PICTURES")) Files::Write(path, picture.EncodeToPng());
    auto kept = Files::Exists(path) ? Texture2D::FromEncoded(Files::ReadBytes(path)) : nullptr;
    std::string difference = "there is no such picture yet";
    if (kept && (kept->Width() != picture.Width() || kept->Height() != picture.Height())) {
        difference = "the size differs";
    } else if (kept) {
        auto a = picture.GetPixels32(), b = kept->GetPixels32();
        double sum = 0, far = 0;
        for (size_t i = 0; i < a.size(); ++i) {
            int one = std::abs(a[i] - b[i]);
            sum += one;
            far += one > 40;
        }
        double mean = sum / double(a.size()), share = far / double(a.size());
        if (mean <= mostMean && share <= 0.01) return testing::AssertionSuccess();
        difference = "mean difference " + std::to_string(mean) + ", " + std::to_string(share * 100) + "% differ by far";
    }
    auto now = std::filesystem::temp_directory_path() / Files::Name(name);
    Files::Write(now.string(), picture.EncodeToPng());
    return testing::AssertionFailure() << name << ": " << difference << "; the new one is " << now.string();
}

std::shared_ptr<Texture2D> Small(const Texture2D& picture) {
    Texture2D levels(picture.Width(), picture.Height(), TextureFormat::RGBA32, true);
    levels.SetPixels32(picture.GetPixels32());
    return Texture2D::FromPixels(picture.Width() / 16, picture.Height() / 16, levels.GetPixels32(4));
}

std::shared_ptr<Texture2D> ReadScreen() {
    auto target = RenderTexture::Active();
    int width = target ? target->Width() : Graphics::Width(), height = target ? target->Height() : Graphics::Height();
    auto picture = std::make_shared<Texture2D>(width, height);
    picture->ReadPixels({0, 0, float(width), float(height)});
    return picture;
}
