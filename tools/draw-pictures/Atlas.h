// One texture with all the drawings of some folders, and the list of where each one lies, as the game reads it.
#pragma once

#include <string>
#include <vector>

// Writes "main.png" beside "main.xml". A drawing gives the sprite of its file's name.
void DrawAtlas(const std::vector<std::string>& folders, const std::string& listFile);
