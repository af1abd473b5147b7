/*
 * Keeps the folders under src in layers: a file may include headers only from its own folder or
 * from one listed earlier, with one exception for data. The order is read from the guide itself,
 * so the guide and the includes can't drift apart unnoticed.
 */
#include <filesystem>

#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "support/Testing.h"

using namespace engine;

namespace {

// The line of the guide that lists the folders from the ground up.
std::vector<std::string> FoldersOfTheGuide() {
    std::string guide = Files::ReadText(ProjectFile("README.md"));
    for (const std::string& line : Split(guide, "\n")) {
        if (line.starts_with("    engine, ")) return Split(Trim(line), ", ");
    }
    return {};
}

}  // namespace

TEST(House, AFolderAsksOnlyThoseBeforeIt) {
    auto folders = FoldersOfTheGuide();
    ASSERT_FALSE(folders.empty());
    auto place = [&](const std::string& path) {
        // A folder that isn't listed, or an include without a folder, gets the place after the
        // last. A file there stops the test, and such an include counts as too late.
        return std::find(folders.begin(), folders.end(), path.substr(0, path.find('/'))) - folders.begin();
    };
    std::filesystem::path house = ProjectFile("src");
    int read = 0;
    for (auto& file : std::filesystem::recursive_directory_iterator(house)) {
        std::string path = file.path().lexically_relative(house).string();
        if (!file.is_regular_file() || path.find('/') == std::string::npos) continue;
        ASSERT_LT(place(path), std::ssize(folders)) << path << " lies in a folder that the guide doesn't list";
        ++read;
        for (const std::string& line : Split(Files::ReadText(file.path()), "\n")) {
            if (!line.starts_with("#include \"")) continue;
            std::string asked = Split(line, "\"")[1];
            // Only the .cpp files of data get this leave, not its headers.
            bool throughTheDoor = path.starts_with("data/") && path.ends_with(".cpp") && asked.starts_with("services/");
            EXPECT_TRUE(throughTheDoor || place(asked) <= place(path)) << path << " asks " << asked;
        }
    }
    EXPECT_GT(read, 500);
}
