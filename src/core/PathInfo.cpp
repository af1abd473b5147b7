/*
 * Splits a path purely as text, without asking the disk. The parts are filled once by the
 * constructor, so a later change of FullPath doesn't reach them.
 */
#include "core/PathInfo.h"

#include <filesystem>

#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

namespace Kovrel::Data {

PathInfo::PathInfo(std::string path) : FullPath(std::move(path)) {
    // For "/data/Pack.v2.DB" the name is "Pack.v2.DB", without extension "Pack", the folder
    // "/data/" and the extension "db".
    size_t separator = FullPath.find_last_of("/\\");
    FileNameWithExt = separator == FullPath.npos ? FullPath : FullPath.substr(separator + 1);
    FileNameNoExt = FileNameWithExt.substr(0, FileNameWithExt.find('.'));
    size_t dot = FileNameWithExt.rfind('.');
    // Judged by the dot alone: "/data/readme" counts as a directory whatever is on the disk.
    Type = dot == FileNameWithExt.npos ? PathType::Directory : PathType::File;
    if (FullPath.empty()) return;
    Directory = FullPath.substr(0, FullPath.size() - FileNameWithExt.size());
    Extension = engine::ToLower(dot == FileNameWithExt.npos ? FileNameWithExt : FileNameWithExt.substr(dot + 1));
}

std::string PathInfo::Combine(const std::string& name) const {
    return engine::Files::Join(Directory.value_or(""), name);
}

std::string PathInfo::StepBack(int step) const {
    if (step <= 0) return FullPath;
    // Made absolute first, so that a relative path can also climb above the folder it starts from.
    std::filesystem::path path = std::filesystem::absolute(FullPath).lexically_normal();
    for (; step > 0; --step) {
        if (path == path.root_path())
            throw engine::OutOfRangeError("There is no folder above " + path.string(), "step");
        path = path.parent_path();
    }
    return path.string();
}

}  // namespace Kovrel::Data
