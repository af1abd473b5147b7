// Makes the classes of the user interface known by name, for scene files and view templates.
#pragma once

namespace engine {

void RegisterUiTypes();

}  // namespace engine
