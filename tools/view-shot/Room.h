// The furnished room that screens are looked at and tested in: the game's scene without its loading screen, with the
// texts, the catalogue and the player that a screen finds when it opens.
#pragma once

#include <string>

// Starts the game in an empty player's folder, in the language with the tag. Needs the built content.
void OpenRoom(const std::string& playerFolder, const std::string& language = "en");
// Texts of another language, as after a choice in the settings.
void SpeakInRoom(const std::string& language);
void CloseRoom();
