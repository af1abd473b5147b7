// A file's path in its parts: folder, name, extension.
#pragma once

#include <optional>
#include <string>

namespace Kovrel::Data {

struct PathInfo {
    enum class PathType { File = 0, Directory };

    explicit PathInfo(std::string path);

    std::string FullPath;
    std::string FileNameWithExt;
    std::string FileNameNoExt;             // up to the first "."
    std::optional<std::string> Directory;  // with the "/" at its end; none for an empty path
    std::optional<std::string> Extension;  // without ".", in small letters; the whole name when it has none
    PathType Type;

    std::string Combine(const std::string& name) const;  // a file beside this one
    std::string StepBack(int step) const;                // that many folders up
};

}  // namespace Kovrel::Data
