// Makes the databases that the game downloads from the designers' data sheets:
//
//   build-content content/sheets build/assets --version 1
//       build/assets/appdb/1/app.db, build/assets/appdb/1/en/language.db, ...
//
// The databases take the place of the old ones together, and only when every row could be taken and no column is
// missing. Otherwise there is one line for each mistake, and the program ends with 1. A product, career or deal of the
// version before, where it stands in the same folder, may not be missing.
#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "data/GeneralConfig.h"
#include "data/builder/DatabaseManager.h"
#include "engine/base/Log.h"
#include "engine/file/Files.h"

using engine::Files;

namespace {
// The catalogue of the version before this one; "" when the folder has none.
std::string VersionBefore(const std::string& databases, const std::string& version) {
    int newest = 0;
    for (const std::string& file : Files::List(databases)) {
        const int other = atoi(file.c_str());
        if (file == std::to_string(other) + "/app.db" && other < atoi(version.c_str()))
            newest = std::max(newest, other);
    }
    return newest == 0 ? "" : Files::Join(databases, std::to_string(newest) + "/app.db");
}

// The avatar's files that go with this catalogue lie beside it.
void NameWardrobe(const std::string& catalogue, const std::string& assets) {
    std::error_code none;
    const auto newest = std::filesystem::read_symlink(Files::Join(assets, "wardrobe/newest"), none);
    if (none) return;
    SQLite::SQLiteConnection(catalogue).Execute("insert into general_config (key, value) values (?, ?)",
                                                GeneralConfigTag::Wardrobe, "wardrobe/" + newest.string() + "/");
}

int Run(const std::vector<std::string>& arguments) {
    std::string version = "1";
    std::vector<std::string> folders;
    for (size_t i = 0; i < arguments.size(); ++i) {
        if (arguments[i] == "--version" && i + 1 < arguments.size()) {
            version = arguments[++i];
        } else {
            folders.push_back(arguments[i]);
        }
    }
    if (folders.size() != 2 || folders[0].starts_with("-")) {
        fprintf(stderr, "build-content <folder of the sheets> <folder for the databases> [--version <number>]\n");
        return 2;
    }
    engine::Log::SetPrinted(false, true, false);
    DatabaseManager manager(folders[0]);
    manager.NeedEveryColumn();
    if (isatty(1)) {
        manager.OnSheet([](const std::string& sheet) {
            printf("\r\033[K%s", sheet.c_str());
            fflush(stdout);
        });
    }
    // Each grows beside its place.
    const std::string base = Files::Join(folders[1], "appdb/" + version), growing = ".new";
    std::vector<std::string> paths;
    bool whole = true;
    auto build = [&](const std::string& name, const std::function<bool(const std::string&)>& create) {
        std::string path = paths.emplace_back(Files::Join(base, name)) + growing;
        Files::Delete(path);
        bool good = create(path);
        if (isatty(1)) printf("\r\033[K");
        if (!good) {
            for (auto& problem : manager.Problems()) fprintf(stderr, "%s\n", problem.c_str());
        }
        whole &= good;
    };
    build("app.db", [&](auto& path) {
        const bool good = manager.CreateAppDb(path, VersionBefore(Files::Folder(base), version));
        if (good) NameWardrobe(path, folders[1]);
        return good;
    });
    for (auto& language : Kovrel::KVS::Localization::LocalizationService::SupportLanguages()) {
        build(language.Tag + "/language.db", [&](auto& path) { return manager.CreateLocalizationDb(path, language); });
    }
    for (const std::string& path : paths) {
        if (!whole) {
            Files::Delete(path + growing);
            continue;
        }
        Files::Move(path + growing, path);
        if (isatty(1)) printf("%s\n", path.c_str());
    }
    if (!whole) fprintf(stderr, "No database was replaced.\n");
    return whole ? 0 : 1;
}
}  // namespace

int main(int count, char** arguments) {
    try {
        return Run({arguments + 1, arguments + count});
    } catch (const std::exception& failure) {
        fprintf(stderr, "%s\n", failure.what());
        return 1;
    }
}
