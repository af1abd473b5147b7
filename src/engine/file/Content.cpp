#include "engine/file/Content.h"

#include <SDL.h>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/file/Files.h"

namespace engine {

static std::string FindFolder() {
    char* found = SDL_GetBasePath();
    std::string program = found ? found : "./";
    SDL_free(found);
    for (std::string at = program; !at.empty(); at = Files::Folder(at)) {
        std::string folder = Files::Join(at, "content");
        if (Files::Exists(Files::Join(folder, "scene.xml"))) return folder;
    }
    throw IoError("The folder \"content\" with the game's files is missing beside " + program);
}

const std::string& Content::Folder() {
    static const std::string folder = FindFolder();
    return folder;
}

std::string Content::File(std::string_view name) {
    return Files::Join(Folder(), name);
}

}  // namespace engine
