// The files that the game ships: scenes, views, shaders, pictures, sounds. They lie in the folder "content" beside the
// program. While we develop, that one holds only what the build makes (sprites, sounds), and the rest lies above it.
#pragma once

#include <string>
#include <string_view>

namespace engine {

class Content {
public:
    // Throws IoError when there is none.
    static const std::string& Folder();
    // The full path of a file or folder, as "views/HomeView.xml"; it need not exist.
    static std::string File(std::string_view name);
};

}  // namespace engine
