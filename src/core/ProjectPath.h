// Where the game finds its files and its servers. Folders end with "/" where their name says "PATH" in capitals, and so
// do the addresses: callers append relative names directly.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/BuildInfo.h"
#include "engine/file/Stream.h"

class ProjectPath {
public:
    static constexpr const char* LANGUAGE_DB = "language.db";
    static constexpr const char* APP_DB = "app.db";
    static constexpr const char* USER_PREFS = "userPref.db";
    static constexpr const char* UIVIEW_PREFAB_PATH = "views/";

    static std::string PersistentDataPath();  // the player's own files: preferences, settings
    static std::string DataPath();            // the game's own content
    // Other folders than the device's player folder and the content beside the program, for tools and tests. The
    // servers are chosen anew.
    static void SetFolders(std::string persistentDataPath, std::string dataPath = {});

    // What came from the package and from the net: it can all be had again. Nothing of the player's own lies here, so
    // no name from outside can reach it.
    static std::string SAVE_PATH();
    static std::string StreamingAssetPath();  // what the app package brings along
    static std::string InitialBundlePath();
    static std::string GENERATED_PATH();  // created when missing
    static std::string CSVPath();         // the data sheets of the content builder

    // The base of downloads and of contest-server requests, by the build's locations. Empty when there is none.
    static std::string STORAGE_PATH();
    static std::string CONTEST_SERVER_PATH();
    static std::string FIREBASE_STORAGE_PATH();  // the storage bucket's address, without a "/" at its end

    static bool IsTestLocation(LoadLocation location);
    static bool IsAWS(LoadLocation location);

    // An absolute part replaces what stands before it; the result has "/" only. For names that come from outside the
    // game use engine::Files::Below.
    static std::string PathCombine(const std::string& basePath, std::initializer_list<std::string> parts);
    static std::string PathCombine(const std::string& basePath, const std::string& part) {
        return PathCombine(basePath, {part});
    }
    static void CreateFolders(const std::vector<std::string>& folders);  // a failure is logged
    static std::unique_ptr<engine::Stream> CreateFile(const std::string& file);
};
