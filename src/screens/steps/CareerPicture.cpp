/*
 * Finds the picture of a career look, or takes it with the game's own avatar and stores it. Find
 * fetches the clothes and the backdrop; when the last has arrived, Photograph borrows the stage,
 * dresses her and takes her before white and before black. Store lays the backdrop behind her in a
 * task, writes a JPEG and answers on the main thread. One shared Look carries the request through
 * these steps. The caller gets the path, or an empty string when fetching, photographing or
 * storing fails.
 */
#include "screens/steps/CareerPicture.h"

#include "character/CharacterManager.h"
#include "character/OrthographicCameraSetup.h"
#include "character/import/CharacterComponent.h"
#include "data/Career.h"
#include "engine/file/Files.h"
#include "engine/gpu/BlockDecoder.h"
#include "engine/gpu/PictureFiles.h"
#include "game/GameManager.h"
#include "io/ResourcesManager.h"
#include "io/imaging/TextureDecoder.h"
#include "services/CareerService.h"
#include "services/ServiceManager.h"

using namespace engine;

namespace {

using Bytes = std::vector<uint8_t>;
using Pixels = std::vector<uint8_t>;

constexpr int Quality = 75;
constexpr double AskAgainAfter = 0.25;  // seconds

// One request. The callbacks share it, so it lives until the last of them is done.
struct Look {
    std::shared_ptr<CareerInfo> info;
    std::function<void(const std::string&)> found;
    CharacterManager::Products worn;
    int zoom = 0;
    bool isWhole = true;  // every file of it is there
    // Held by its own pointer, so that the storing task can take the file without the rest of the
    // request.
    std::shared_ptr<Bytes> backdrop = std::make_shared<Bytes>();

    std::string Path() const { return info->ImagePath.value_or(""); }
    bool IsThere() const { return ResourcesManager::Instance->Exists(Path()); }
};

struct Backdrop {
    int width, height;
    Pixels pixels;

    explicit Backdrop(const std::shared_ptr<Bytes>& file) {
        auto decoder = TextureDecoder::Create(std::make_shared<MemoryStream>(file));
        decoder->Decode();
        width = decoder->Width;
        height = decoder->Height;
        // Four bytes for each pixel, the layout that Compose indexes.
        pixels.resize(size_t(width) * size_t(height) * 4);
        DecodeBlocks(decoder->TextureFormat, width, height, *decoder->GetTextureData(0, 0), pixels.data());
    }
};

constexpr int Width = 720, Height = 1280;

// What differs before white and before black shows the backdrop, which grows with her as on the dress-up screen.
Pixels Compose(const Pixels& white, const Pixels& black, const Backdrop& behind, int zoom) {
    const float scale = zoom == 0 ? 1 : zoom == 1 ? 2.2f : 4, down = zoom == 0 ? 0 : zoom == 1 ? .125f : .267f;
    auto place = [scale](int at, int count, float shift, int size) {
        // Takes the middle of the pixel as a fraction from the centre, and dividing by the scale
        // narrows the part of the backdrop in use. With a backdrop 360 wide, zoom 0 uses its whole
        // width, while at zoom 1 the picture's columns 0 to 719 fall on 98 to 261.
        const float across = (float(at) + .5f) / float(count) - .5f + shift;
        return std::clamp(int((across / scale + .5f) * float(size)), 0, size - 1);
    };
    // Starts from the black picture, whose fourth byte is kept; the loop changes the three colours
    // only.
    Pixels picture = black;
    for (int y = 0; y < Height; ++y) {
        const int row = place(y, Height, down, behind.height);
        for (int x = 0; x < Width; ++x) {
            const size_t to = size_t(y * Width + x) * 4;
            const size_t from = size_t(row * behind.width + place(x, Width, 0, behind.width)) * 4;
            for (size_t i = 0; i < 3; ++i) {
                // Where she is opaque both pictures agree and nothing shows through; where she
                // isn't they differ by 255. In between, black 60 and white 187 let 127 through,
                // and a backdrop of 200 gives 60 + 127 * 200 / 255 = 159. The bounds keep small
                // differences between the two pictures from wrapping around in a byte.
                const int through = std::max(0, white[to + i] - black[to + i]);
                picture[to + i] = uint8_t(std::min(255, black[to + i] + through * behind.pixels[from + i] / 255));
            }
        }
    }
    return picture;
}

void Store(const std::shared_ptr<Look>& look, const Texture2D& white, const Texture2D& black) {
    // The pixels and the path are fetched before the task starts, so it needs neither the textures
    // nor the managers.
    auto stored = Run([white = white.GetPixels32(), black = black.GetPixels32(), file = look->backdrop,
                       zoom = look->zoom, place = ResourcesManager::Instance->GetLocalPath(look->Path())] {
        Files::Write(place, WriteJpeg(Width, Height, Compose(white, black, Backdrop(file), zoom), Quality));
    });
    stored.ThenOnMain([look](const Task<void>& task) {
        if (auto failure = task.Failure()) Log::Exception(failure);
        // After a failure the caller still gets an answer, an empty one.
        look->found(task.Succeeded() ? look->Path() : "");
    });
}

// Whoever shows her has the stage; the next one waits.
void Photograph(const std::shared_ptr<Look>& look) {
    if (!CharacterManager::Instance) return;  // the game has ended since
    auto& avatar = *CharacterManager::Instance;
    auto& stage = *avatar.OrthographicCameraSetup;
    if (look->IsThere()) return look->found(look->Path());  // another row has asked for it as well
    auto again = [look] { Photograph(look); };
    // An active stage is in use by a screen or by another request, so this one tries again after a
    // quarter of a second.
    if (stage.Owner().ActiveSelf()) return GameManager::Instance->Delay(AskAgainAfter, again);
    avatar.ShowCharacter(true, nullptr, false);
    // Off while she changes and takes her pose; the delayed step turns it on again.
    stage.Camera->SetEnabled(false);
    auto her = avatar.MainCharacter();
    // Kept so that she can be dressed as before once the picture is taken.
    auto before = her->Look();
    her->Wear(CharacterLook::Of(look->worn), true);
    her->CharacterComponent->GetTransform().SetLocalEuler({0, 180, 0});
    // Her pose needs some frames. A screen that opens in them begins a history of its own.
    GameManager::Instance->DelayFrame(3, [look, again, her, before, mine = her->HistoryNode] {
        auto& avatar = *CharacterManager::Instance;
        auto& stage = *avatar.OrthographicCameraSetup;
        // Comes before the check below, so that a screen which has taken over the stage gets its
        // camera back too.
        stage.Camera->SetEnabled(true);
        // Someone else has dressed her or closed the stage. Nothing is put back, since her look is
        // theirs now, and the request starts over.
        if (her->HistoryNode != mine || !stage.Owner().ActiveSelf()) return again();
        auto zoom = [&](int level) {
            stage.SetZoom(level);
            stage.StandStill();
        };
        zoom(look->zoom);
        stage.SetupDressupSnapshotCamera();
        // A failure comes out as false instead of leaving this function, so the steps that give
        // the stage back run in either case.
        const bool taken = Guarded([&] {
            const auto [white, black] = stage.Photograph(Width, Height);
            Store(look, *white, *black);
        });
        stage.RevertDressupSnapshotCamera();
        zoom(0);
        her->Wear(before, false);
        // Hides the stage last, which lets the next waiting request have it.
        avatar.ShowCharacter(false);
        // After a success Store gives the answer, when the file is written.
        if (!taken) look->found("");
    });
}

}  // namespace

void CareerPicture::Find(const std::shared_ptr<CareerInfo>& info, std::function<void(const std::string&)> found) {
    auto look = std::make_shared<Look>(Look{info, std::move(found)});
    auto career = ServiceManager::Instance()->CareerService->GetCareer(info->CareerId);
    // Answers at once with the path when the picture exists or there is nothing to make it from.
    if (look->Path().empty() || look->IsThere() || !career || info->WearIdList.empty())
        return look->found(look->Path());
    auto& avatar = *CharacterManager::Instance;
    look->worn = avatar.SavedLook(info->WearIdList);
    look->zoom = career->OptionalZoomLevel;
    // One for each product and one for the backdrop: three products give 4. The full count is set
    // before the first fetch, so an early arrival can't bring it to 0.
    auto left = std::make_shared<size_t>(look->worn.size() + 1);
    // The picture is kept for good, so nothing may be missing in it.
    auto arrived = [look, left](bool there) {
        // One missing file spoils the whole, but the rest is still waited for, so found is called
        // once.
        look->isWhole = look->isWhole && there;
        if (--*left > 0) return;
        look->isWhole ? Photograph(look) : look->found("");
    };
    for (auto& product : look->worn) avatar.Fetch(CharacterManager::FileOf(product), nullptr, arrived);
    ResourcesManager::Instance->LoadOrFail(career->FashionPath(), [look, arrived, career](bool there) {
        auto file = there ? ResourcesManager::Instance->GetStream(career->FashionPath()) : nullptr;
        // The bytes must be in place before arrived is called, because this may be the last
        // arrival and start the photograph.
        if (file) *look->backdrop = file->ReadToEnd();
        arrived(file != nullptr);
    });
}
