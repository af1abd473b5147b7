// Which kind of pipeline draws the game. The scene chooses, and the avatar's shaders follow.
#pragma once

struct PipelineTypes {
    enum class PipelineType { Undefined = -1, None = 0, LightWeight = 1, Custom = 2 };
};
