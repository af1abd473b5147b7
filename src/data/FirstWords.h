// What the game has to say before its texts are loaded, or when they can't be: the package brings along these few in
// every language.
#pragma once

#include <string>

// The text in the player's language; the English one itself where `content/first-words.json` has no other.
std::string FirstWords(const std::string& english);

inline constexpr const char* NoConnection = "Failed to connect.\n Please make sure you are able to connect internet.";
