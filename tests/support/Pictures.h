// Compares what was drawn with a picture kept beside the test. Small differences between graphics chips are forgiven.
#pragma once

#include <string>

#include "engine/gpu/Texture.h"
#include "support/Testing.h"

// `name` is a PNG below the project's folder. When the pictures differ, the new one lies in the system's folder for
// temporary files, under the name that the failure tells. With RENEW_PICTURES=1 it takes the place of the old one: look
// at it before you commit. A subject that is polished now and then may differ more on the whole.
testing::AssertionResult LooksLike(const engine::Texture2D& picture, const std::string& name, double mostMean = 2);

// A sixteenth as wide, so that only what a player sees at a glance counts: the colour of her legs, a dress that isn't
// there.
std::shared_ptr<engine::Texture2D> Small(const engine::Texture2D& picture);

// The screen, or the active target.
std::shared_ptr<engine::Texture2D> ReadScreen();
