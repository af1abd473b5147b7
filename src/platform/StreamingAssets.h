// What the app package brings along besides the program, as files that can be listed and copied out. Paths are relative
// to ProjectPath::StreamingAssetPath(). On a desktop the package is a plain folder.
#pragma once

#include <string>
#include <vector>

struct StreamingAssets {
    static bool DirectoryExists(const std::string& path);
    static bool FileExists(const std::string& path);
    static std::vector<std::string> GetFiles(const std::string& path);  // in all folders below
    // What is as new at its place, or newer, stays: a copy keeps the time of the packed file.
    static void Copy(const std::string& path, const std::string& to);
};
