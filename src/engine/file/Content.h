// The files that the game ships: scenes, views, shaders, pictures, sounds. They lie in the folder "content" beside the
// program, or above it in a build folder.
#pragma once

#include <string>
#include <string_view>

namespace engine {

class Content {
public:
    // Throws IoError when there is none.
    static const std::string& Folder();
    // The full path of "views/HomeView.xml"; the file need not exist.
    static std::string File(std::string_view name);
};

}  // namespace engine
