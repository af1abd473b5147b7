// Draws a frame and tells in words what the pipeline did for it, a line for each camera: for tests, and for whoever
// looks for a pass that costs too much.
#pragma once

#include <string>

namespace engine {

std::string TraceFrame();

}  // namespace engine
