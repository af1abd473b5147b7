// The phone or computer that the game runs on: what it is, what it can, and the few things it does for us.
// The facts about drawing are Graphics::Facts().
#pragma once

#include <string>

#include "engine/base/Types.h"

namespace engine {

// The device languages that the game has texts for; the numbers are stored and compared.
enum class SystemLanguage { Other = 0, English = 10, Portuguese = 28, ChineseTraditional = 41 };

enum class DeviceType { Unknown, Handheld, Console, Desktop };

class Device {
public:
    static std::string Model();
    static std::string Name();
    static DeviceType Type();
    static std::string OperatingSystem();  // name and version
    static int ProcessorCount();
    static int SystemMemorySize();  // in megabytes
    static int UsedMemory();        // by the game, in megabytes; 0 where the system doesn't tell
    // Made once and kept in the player's folder: tells this installation from others and nothing else.
    static std::string UniqueIdentifier();
    static bool SupportsAccelerometer();
    static bool SupportsGyroscope();
    static bool SupportsLocationService();
    static bool SupportsVibration();

    static SystemLanguage Language();
    // In English, as "Taiwan"; "" when the device doesn't say.
    static std::string RegionName();

    // Where the player's files live: what --data names, else the place that the system keeps for programs' data.
    static std::string PlayerFolder();
    static void SetPlayerFolder(std::string folder);

    static void CopyText(const std::string& text);
    static std::string CopiedText();
    // Shows a page in the player's browser, or the phone's store. Only their addresses; false when it can't be shown.
    static bool OpenAddress(const std::string& address);
};

}  // namespace engine
