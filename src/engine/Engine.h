// Makes the engine's components known by name, for scene files and view templates.
#pragma once

namespace engine {

void RegisterEngineTypes();

}  // namespace engine
