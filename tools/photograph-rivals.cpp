// Photographs the players that come with the local server, as the game photographs an entry: each of them in what she
// wears for each theme of the contests, and once for her profile. Takes the assets beside the program, and puts the
// photos there. A photo is taken again when something on it has changed.
//
//   photograph-rivals 3 16 looks/3.txt    the fourth of 16 shares; the file keeps what is on these photos

#include <unistd.h>
#include <zlib.h>

#include <filesystem>

#include "character/CharacterManager.h"
#include "character/OrthographicCameraSetup.h"
#include "data/Contest.h"
#include "data/Product.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/Texture.h"
#include "engine/run/Loop.h"
#include "game/GameManager.h"
#include "io/ScreenCapturer.h"
#include "local-server/Assets.h"
#include "local-server/Entries.h"
#include "local-server/Pictures.h"
#include "screens/dressup/DressupBackgroundView.h"
#include "screens/dressup/PhotoFormat.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Room.h"

using namespace engine;
using namespace localserver;

namespace {

constexpr IVec2 Size{540, 960};
constexpr int Face = 2;  // the zoom level of profiles

struct Look {
    std::string File;  // below the asset host's folder
    std::vector<int> Worn;
    std::string Wall;  // empty: the studio
    int Zoom = 0;
    bool IsEntry = true;
};

std::vector<Look> AllLooks(const Contests& contests, const Entries& entries) {
    std::vector<Look> looks;
    for (const Player& player : entries.AllSeeded()) {
        for (const Theme& theme : contests.Themes()) {
            DB::Contest backdrop;
            backdrop.ContestId = theme.Id;
            looks.push_back({Pictures::PhotoName(player.Id, theme.Id), entries.WornBy(player, theme),
                             backdrop.FashionPath(), int(theme.Fields.At("OptionalZoomLevel").ToInt())});
        }
        looks.push_back(
            {Pictures::PhotoName(player.Id, 0), entries.WornBy(player, contests.Themes().at(0)), "", Face, false});
    }
    return looks;
}

// Nobody looks at the screen: only photos are drawn.
void Step(double seconds) {
    Graphics::DrawOnDemand(true);
    Loop::Step(seconds);
}
void Play(double seconds) {
    for (double left = seconds; left > 0; left -= .1) Step(.1);
}

class Studio {
public:
    explicit Studio(const Wardrobe& wardrobe) : wardrobe_(wardrobe) {
        Graphics::Init({nullptr, Size.x, Size.y});
        OpenRoom(folder_);
        CharacterManager::Instance->ShowCharacter(true);
    }
    ~Studio() {
        CloseRoom();
        Graphics::Shutdown();
        Files::DeleteFolder(folder_);
    }

    std::vector<uint8_t> Photograph(const Look& look) {
        if (!wall_ || *wall_ != look.Wall) Hang(look.Wall);
        auto& her = *CharacterManager::Instance;
        CharacterManager::Products outfit;
        for (int id : look.Worn) outfit.push_back(wardrobe_.Find(id)->Product);
        bool dressed = false;
        her.WearProduct(outfit, [&] { dressed = true; });
        while (!dressed) Step(.02), usleep(2000);
        her.OrthographicCameraSetup->SetZoom(look.Zoom);  // higher for heels
        UIViewController::Instance()->GetView<DressupBackgroundView>()->OnZoom(look.Zoom, nullptr, .5f);
        Play(1);
        const PhotoFormat format = (look.IsEntry ? PhotoFormat::OfEntry : PhotoFormat::OfProfile)(Size.x, Size.y);
        std::vector<uint8_t> jpeg;
        GameManager::Instance->AvatarScreenCapturer->CaptureScreen(
            format.captureArea, format.cameraArea, format.textureSize,
            [&](auto& photo) { jpeg = photo->EncodeToJpg(85); }, nullptr);
        if (jpeg.empty()) throw Error("No photo came of " + look.File);
        return jpeg;
    }

private:
    void Hang(const std::string& wall) {
        auto& screens = *UIViewController::Instance();
        if (auto open = screens.GetView<DressupBackgroundView>()) screens.CloseView(*open->ViewModel());
        Play(1);
        Open<DressupBackgroundView>([&](DressupBackgroundViewModel& model) { model.Init(wall); });
        Play(1);
        wall_ = wall;
    }

    const Wardrobe& wardrobe_;
    std::string folder_ = std::filesystem::temp_directory_path() / ("kovrel-rivals-" + std::to_string(getpid()));
    std::optional<std::string> wall_;
};

void Photograph(const std::string& built, size_t share, size_t shares, const std::string& list) {
    const std::string assets = built + "/assets";
    if (!Files::Exists(built + "/wardrobe.txt")) return;  // there is nobody to photograph
    const std::string catalogue = Assets({assets}).Find("appdb", "/app.db");
    ServiceManager::Instance()->AppDataService = std::make_shared<AppDataService>(catalogue);
    const Wardrobe wardrobe(catalogue);
    const Contests contests(Content::Folder(), DateTime::UtcNow());
    const Entries entries(Content::Folder(), wardrobe, built);
    // Numbers that change when a file does.
    std::map<std::string, uLong> sums;
    auto sum = [&](const std::string& file) {
        auto [at, fresh] = sums.emplace(file, 0);
        const std::string path = Files::Join(assets, (file.ends_with(".efa") ? "wardrobe/newest/" : "") + file);
        if (fresh && Files::Exists(path)) {
            const auto bytes = Files::ReadBytes(path);
            at->second = crc32(0, bytes.data(), uInt(bytes.size()));
        }
        return " " + std::to_string(at->second);
    };
    // All that decides how a photo looks.
    auto describe = [&](const Look& look) {
        std::string line = look.File + " " + look.Wall + " " + std::to_string(look.Zoom);
        line += sum(look.Wall.empty() ? "Images/2x/Others/Studio.png" : look.Wall);
        line += sum("Avatar/Female_body_new.efa") + sum("Avatar/UniversalHead_new.efa");
        for (int id : look.Worn)
            line += " " + std::to_string(id) + sum(CharacterManager::FileOf(wardrobe.Find(id)->Product));
        return line + "\n";
    };

    const std::string before = Files::Exists(list) ? Files::ReadText(list) : "";
    const std::vector<Look> looks = AllLooks(contests, entries);
    const size_t each = contests.Themes().size() + 1;
    std::string now;
    std::vector<const Look*> changed;
    for (size_t i = 0; i < looks.size(); ++i) {
        // Shares are of one size, and a look stays in its share when a player or a theme is added.
        if ((i / each + i % each) % shares != share) continue;
        const Look& look = looks[i];
        const std::string line = describe(look);
        now += line;
        if (before.find(line) == before.npos || !Files::Exists(Files::Join(assets, look.File)))
            changed.push_back(&look);
    }
    if (!changed.empty()) {
        Files::Delete(list);  // until all are new
        Studio studio(wardrobe);
        for (const Look* look : changed) Files::Write(Files::Join(assets, look->File), studio.Photograph(*look));
    }
    Files::Write(list, now);
}

}  // namespace

int main(int count, char** words) {
    if (count != 4) {
        fprintf(stderr, "photograph-rivals <number of the share> <how many shares> <list.txt>\n");
        return 2;
    }
    Log::SetPrinted(false, true);
    setenv("LP_NUM_THREADS", "1", 0);  // the driver's threads would be in the way of the other shares
    try {
        Photograph(std::filesystem::read_symlink("/proc/self/exe").parent_path(), size_t(atoi(words[1])),
                   std::max(1, atoi(words[2])), words[3]);
        return 0;
    } catch (const std::exception& failure) {
        fprintf(stderr, "%s\n", failure.what());
        return 1;
    }
}
