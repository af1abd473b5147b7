/*
 * Finds the game's shipped files by climbing from the program's folder to the first "content" that
 * holds scene.xml. File looks in the folder beside the program first and falls back to the one
 * found by climbing.
 */
#include "engine/file/Content.h"

#include <SDL.h>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/file/Files.h"

namespace engine {

static std::string ProgramFolder() {
    char* found = SDL_GetBasePath();
    // SDL gives null where it can't tell the place; then the current folder counts.
    std::string folder = found ? found : "./";
    SDL_free(found);
    return folder;
}

static std::string FindFolder() {
    std::string program = ProgramFolder();
    for (std::string at = program, above; !at.empty(); at = above) {
        std::string folder = Files::Join(at, "content");
        if (Files::Exists(Files::Join(folder, "scene.xml"))) return folder;
        above = Files::Folder(at);
        // Without this the climb would stay at "/" for ever.
        if (above == at) break;  // the root's folder is the root
    }
    throw IoError("The folder \"content\" with the game's files is missing beside " + program);
}

const std::string& Content::Folder() {
    // Searched once; if the search throws, the next call searches again.
    static const std::string folder = FindFolder();
    return folder;
}

std::string Content::File(std::string_view name) {
    static const std::string made = Files::Join(ProgramFolder(), "content");
    std::string path = Files::Join(made, name);
    return Files::Exists(path) || Files::FolderExists(path) ? path : Files::Join(Folder(), name);
}

}  // namespace engine
