// Fills the folder that the app package brings along, so that the first screens are there without a download: with what
// the sheet InitialBundle names, as it lies on the asset host.
//
//   pack-bundle content/sheets build/assets build/assets/appdb/1/app.db build/content/StreamingAssets/InitialBundle
//       build/content/InitialBundle.txt
//
// The last is the list of what is inside; the ".d" beside it tells the build when to pack again.
#include <cstdio>
#include <filesystem>

#include "data/GeneralConfig.h"
#include "data/builder/DatabaseManager.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

using engine::Files;

namespace {

std::string WardrobeOf(const std::string& catalogue) {
    SQLite::SQLiteConnection rows(catalogue, SQLite::SQLiteOpenFlags::ReadOnly, false);
    return rows.ExecuteScalar("select value from general_config where key = ?", GeneralConfigTag::Wardrobe).ToText();
}

void Pack(const std::string& sheets, const std::string& assets, const std::string& catalogue,
          const std::string& package, const std::string& list) {
    std::set<std::string> packed;
    std::vector<std::string> missing;
    std::string sources;
    DatabaseManager manager(sheets);
    manager.NeedEveryColumn();
    auto entries = manager.GetInitialBundleList(catalogue);
    if (!manager.Problems().empty()) throw engine::FormatError(engine::Join(manager.Problems(), "\n"));
    const std::string wardrobe = WardrobeOf(catalogue);
    for (auto& entry : entries) {
        for (std::string name : entry.FilePath) {
            if (std::filesystem::exists(Files::Join(assets, wardrobe + name))) name = wardrobe + name;
            auto place = Files::Below(assets, name);
            if (!place) throw engine::FormatError("The asset host has no place for " + name);
            sources += " " + engine::Replace(*place, " ", "\\ ");
            if (Files::Exists(*place)) {
                packed.insert(name);
            } else if (Files::FolderExists(*place)) {
                for (auto& file : Files::List(*place)) packed.insert(Files::Join(name, file));
            } else {
                missing.push_back(name);
            }
        }
    }
    for (auto& file : Files::List(package)) {
        if (!packed.contains(file)) Files::Delete(Files::Join(package, file));
    }
    for (auto& file : packed) {
        std::string from = Files::Join(assets, file), to = Files::Join(package, file);
        if (!Files::Exists(to) || Files::WriteTime(to) != Files::WriteTime(from)) Files::Copy(from, to);
    }
    if (!missing.empty()) {
        printf("The app package lacks %zu files that aren't made yet: %s ...\n", missing.size(), missing[0].c_str());
    }
    Files::Write(list, engine::Join(std::vector(packed.begin(), packed.end()), "\n") + "\n");
    Files::Write(list + ".d", engine::Replace(list, " ", "\\ ") + ":" + sources + "\n");
}

}  // namespace

int main(int count, char** words) {
    if (count != 6) {
        fprintf(stderr, "pack-bundle <folder of the sheets> <folder of the assets> <app.db> <package> <list.txt>\n");
        return 2;
    }
    engine::Log::SetPrinted(false, true, false);
    try {
        Pack(words[1], words[2], words[3], words[4], words[5]);
    } catch (const std::exception& failure) {
        fprintf(stderr, "%s\n", failure.what());
        return 1;
    }
}
