// Makes the databases that the game downloads from the designers' data sheets:
//
//   build-content content/sheets build/assets --version 1
//       build/assets/appdb/1/app.db, build/assets/appdb/1/en/language.db, ...
//
// A database takes the place of the old one only when every row could be taken. Otherwise there is one line for each
// bad row, and the program ends with 1.
#include <unistd.h>

#include <cstdio>

#include "data/builder/DatabaseManager.h"
#include "engine/base/Log.h"
#include "engine/file/Files.h"

using engine::Files;

namespace {
// Builds beside the place and moves the file there when it is whole.
bool Replace(const std::string& path, const DatabaseManager& manager,
             const std::function<bool(const std::string&)>& build) {
    std::string growing = path + ".new";
    Files::Delete(growing);
    bool whole = build(growing);
    if (isatty(1)) printf("\r\033[K");
    if (!whole) {
        for (auto& problem : manager.Problems()) fprintf(stderr, "%s\n", problem.c_str());
        fprintf(stderr, "%s was not replaced.\n", path.c_str());
        Files::Delete(growing);
        return false;
    }
    Files::Move(growing, path);
    printf("%s\n", path.c_str());
    return true;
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
    if (isatty(1)) {
        manager.OnSheet([](const std::string& sheet) {
            printf("\r\033[K%s", sheet.c_str());
            fflush(stdout);
        });
    }
    std::string base = Files::Join(folders[1], "appdb/" + version);
    bool whole = Replace(Files::Join(base, "app.db"), manager, [&](auto& path) { return manager.CreateAppDb(path); });
    for (auto& language : Kovrel::KVS::Localization::LocalizationService::SupportLanguages()) {
        whole &= Replace(Files::Join(base, language.Tag + "/language.db"), manager,
                         [&](auto& path) { return manager.CreateLocalizationDb(path, language); });
    }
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
