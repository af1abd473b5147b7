/*
 * Answers questions about the machine, the player's locale and the place for the player's files,
 * and reaches the clipboard and the browser. The answers come from SDL, the C library, the
 * environment and the kernel's files, and are mostly asked anew on each call. What is kept is the
 * chosen folder, the last copied text and, in the stored settings, the device's identifier.
 * Clipboard and browser are used only while a window is open; without one, the calls still work
 * within the program.
 */
#include "engine/device/Device.h"

#include <SDL2/SDL.h>
#include <stdlib.h>
#include <sys/utsname.h>
#include <unistd.h>

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/StoredSettings.h"
#include "engine/device/Window.h"
#include "engine/file/Files.h"

namespace engine {

// Zeroed first, so that the names read as empty texts if uname fails.
static utsname System() {
    utsname system{};
    uname(&system);
    return system;
}

// Prefers the product name that the kernel reports for the hardware. When that file is absent,
// unreadable or blank, the machine type such as "x86_64" takes its place.
std::string Device::Model() {
    constexpr const char* Product = "/sys/devices/virtual/dmi/id/product_name";
    std::string model;
    if (access(Product, R_OK) == 0) Guarded([&] { model = Trim(Files::ReadText(Product)); });
    return model.empty() ? System().machine : model;
}

std::string Device::Name() {
    return System().nodename;
}

DeviceType Device::Type() {
    std::string_view platform = SDL_GetPlatform();
    return platform == "Android" || platform == "iOS" ? DeviceType::Handheld : DeviceType::Desktop;
}

std::string Device::OperatingSystem() {
    utsname system = System();
    return std::string(system.sysname) + " " + system.release;
}

int Device::ProcessorCount() {
    return SDL_GetCPUCount();
}
// SDL counts in megabytes, the unit that UsedMemory returns as well.
int Device::SystemMemorySize() {
    return SDL_GetSystemRAM();
}
// The second number of statm is the memory really present, in pages; the first is read only to get
// past it. With 25600 pages of 4096 bytes, 104857600 >> 20 gives 100 megabytes. A file that can't
// be opened or parsed gives 0.
int Device::UsedMemory() {
    long all = 0, present = 0;  // in pages
    if (FILE* file = fopen("/proc/self/statm", "r")) {
        if (fscanf(file, "%ld %ld", &all, &present) != 2) present = 0;
        fclose(file);
    }
    return int(present * sysconf(_SC_PAGESIZE) >> 20);
}

// The first call makes the identifier and stores it, so asking can write to the settings. It lasts
// as long as they do: once the entry is gone, the next call makes a new one.
std::string Device::UniqueIdentifier() {
    constexpr std::string_view Key = "device_id";
    std::string id = StoredSettings::GetText(Key);
    if (id.empty()) {
        id = Replace(NewGuid(), "-", "");
        StoredSettings::SetText(Key, id);
    }
    return id;
}

// SDL counts the starts of a subsystem, so the quit undoes only the start made here and doesn't
// stop sensors in use elsewhere. It must be reached on each path after a successful start.
static bool HasSensor(SDL_SensorType type) {
    if (SDL_InitSubSystem(SDL_INIT_SENSOR) != 0) return false;
    bool found = false;
    for (int i = 0; i < SDL_NumSensors(); ++i) found |= SDL_SensorGetDeviceType(i) == type;
    SDL_QuitSubSystem(SDL_INIT_SENSOR);
    return found;
}
bool Device::SupportsAccelerometer() {
    return HasSensor(SDL_SENSOR_ACCEL);
}
bool Device::SupportsGyroscope() {
    return HasSensor(SDL_SENSOR_GYRO);
}
// Judged by the kind of device alone, as is vibration below; no hardware is asked.
bool Device::SupportsLocationService() {
    return Type() == DeviceType::Handheld;
}
bool Device::SupportsVibration() {
    return Type() == DeviceType::Handheld;
}

// The first language the player prefers, as {"zh", "TW"}.
static std::pair<std::string, std::string> PreferredLocale() {
    // SDL returns one block, ended by an entry whose language is null, so a single free releases
    // it all. The texts lie in that block and must be copied before. The country can be null even
    // when the language is given.
    SDL_Locale* locales = SDL_GetPreferredLocales();
    std::pair<std::string, std::string> first;
    if (locales && locales->language) first.first = locales->language;
    if (locales && locales->language && locales->country) first.second = locales->country;
    SDL_free(locales);
    return first;
}

// The region matters only for Chinese: {"zh", "TW"} gives ChineseTraditional, {"zh", "CN"} gives
// Other, like each language that isn't named here.
SystemLanguage Device::Language() {
    auto [language, region] = PreferredLocale();
    if (language == "en") return SystemLanguage::English;
    if (language == "pt") return SystemLanguage::Portuguese;
    bool traditional = region == "TW" || region == "HK" || region == "MO" || region == "Hant";
    return language == "zh" && traditional ? SystemLanguage::ChineseTraditional : SystemLanguage::Other;
}

// Each entry is a two-letter code, a space, the name and a "|". RegionName relies on this form:
// the last entry needs its "|" too, or the end of its name would not be found.
static constexpr std::string_view Regions =
    "AD Andorra|AE United Arab Emirates|AF Afghanistan|AG Antigua and Barbuda|AL Albania|AM Armenia|AO Angola|"
    "AR Argentina|AT Austria|AU Australia|AZ Azerbaijan|BA Bosnia and Herzegovina|BB Barbados|BD Bangladesh|"
    "BE Belgium|BF Burkina Faso|BG Bulgaria|BH Bahrain|BI Burundi|BJ Benin|BN Brunei|BO Bolivia|BR Brazil|BS Bahamas|"
    "BT Bhutan|BW Botswana|BY Belarus|BZ Belize|CA Canada|CD Congo (Kinshasa)|CF Central African Republic|"
    "CG Congo (Brazzaville)|CH Switzerland|CI Ivory Coast|CL Chile|CM Cameroon|CN China|CO Colombia|CR Costa Rica|"
    "CU Cuba|CV Cape Verde|CY Cyprus|CZ Czechia|DE Germany|DJ Djibouti|DK Denmark|DM Dominica|DO Dominican Republic|"
    "DZ Algeria|EC Ecuador|EE Estonia|EG Egypt|ER Eritrea|ES Spain|ET Ethiopia|FI Finland|FJ Fiji|FM Micronesia|"
    "FR France|GA Gabon|GB United Kingdom|GD Grenada|GE Georgia|GH Ghana|GM Gambia|GN Guinea|GQ Equatorial Guinea|"
    "GR Greece|GT Guatemala|GW Guinea-Bissau|GY Guyana|HK Hong Kong|HN Honduras|HR Croatia|HT Haiti|HU Hungary|"
    "ID Indonesia|IE Ireland|IL Israel|IN India|IQ Iraq|IR Iran|IS Iceland|IT Italy|JM Jamaica|JO Jordan|JP Japan|"
    "KE Kenya|KG Kyrgyzstan|KH Cambodia|KI Kiribati|KM Comoros|KN Saint Kitts and Nevis|KP North Korea|"
    "KR South Korea|KW Kuwait|KZ Kazakhstan|LA Laos|LB Lebanon|LC Saint Lucia|LI Liechtenstein|LK Sri Lanka|"
    "LR Liberia|LS Lesotho|LT Lithuania|LU Luxembourg|LV Latvia|LY Libya|MA Morocco|MC Monaco|MD Moldova|"
    "ME Montenegro|MG Madagascar|MH Marshall Islands|MK North Macedonia|ML Mali|MM Myanmar|MN Mongolia|MO Macao|"
    "MR Mauritania|MT Malta|MU Mauritius|MV Maldives|MW Malawi|MX Mexico|MY Malaysia|MZ Mozambique|NA Namibia|"
    "NE Niger|NG Nigeria|NI Nicaragua|NL Netherlands|NO Norway|NP Nepal|NR Nauru|NZ New Zealand|OM Oman|PA Panama|"
    "PE Peru|PG Papua New Guinea|PH Philippines|PK Pakistan|PL Poland|PR Puerto Rico|PS Palestine|PT Portugal|"
    "PW Palau|PY Paraguay|QA Qatar|RO Romania|RS Serbia|RU Russia|RW Rwanda|SA Saudi Arabia|SB Solomon Islands|"
    "SC Seychelles|SD Sudan|SE Sweden|SG Singapore|SI Slovenia|SK Slovakia|SL Sierra Leone|SM San Marino|SN Senegal|"
    "SO Somalia|SR Suriname|SS South Sudan|ST Sao Tome and Principe|SV El Salvador|SY Syria|SZ Eswatini|TD Chad|"
    "TG Togo|TH Thailand|TJ Tajikistan|TL Timor-Leste|TM Turkmenistan|TN Tunisia|TO Tonga|TR Turkey|"
    "TT Trinidad and Tobago|TV Tuvalu|TW Taiwan|TZ Tanzania|UA Ukraine|UG Uganda|US United States|UY Uruguay|"
    "UZ Uzbekistan|VA Vatican City|VC Saint Vincent and the Grenadines|VE Venezuela|VN Vietnam|VU Vanuatu|WS Samoa|"
    "YE Yemen|ZA South Africa|ZM Zambia|ZW Zimbabwe|";

std::string Device::RegionName() {
    std::string code = PreferredLocale().second;
    if (code.size() != 2) return code;
    // The first entry has no "|" before it and is tested separately. For "AE" the "|" is found at
    // 10, so the entry starts at 11 and its name at 14. An unknown code gives npos + 1, which is
    // 0, the same as the first entry; the next line tells the two apart and returns the bare code.
    size_t at = Regions.starts_with(code + " ") ? 0 : Regions.find("|" + code + " ") + 1;
    if (at == 0 && !Regions.starts_with(code)) return code;
    return std::string(Regions.substr(at + 3, Regions.find('|', at) - at - 3));
}

// Kept inside a function so that it is constructed on first use, even when that happens while
// other static objects are still being set up.
static std::string& ChosenFolder() {
    static std::string folder;
    return folder;
}

// A folder set by the program wins over the environment. XDG_DATA_HOME counts only as an absolute
// path; otherwise HOME is used, so "/home/player" gives "/home/player/.local/share/kovrel".
// Without HOME the path starts at the working directory.
std::string Device::PlayerFolder() {
    if (!ChosenFolder().empty()) return ChosenFolder();
    const char* data = getenv("XDG_DATA_HOME");
    if (data && *data == '/') return Files::Join(data, "kovrel");
    const char* home = getenv("HOME");
    return Files::Join(home && *home ? home : ".", ".local/share/kovrel");
}
// Changes only what later calls of PlayerFolder return; an empty text brings the environment's
// folder back.
void Device::SetPlayerFolder(std::string folder) {
    ChosenFolder() = std::move(folder);
}

// Without a window there is no clipboard to share; the game still has its own.
static std::string copied;
void Device::CopyText(const std::string& text) {
    copied = text;
    if (Window::IsOpen()) SDL_SetClipboardText(text.c_str());
}
// With a window the shared clipboard decides, since another program may have changed it after the
// last CopyText. SDL hands over the text it returns, so it is freed here once copied.
std::string Device::CopiedText() {
    if (!Window::IsOpen()) return copied;
    char* text = SDL_GetClipboardText();
    std::string result = text ? text : "";
    SDL_free(text);
    return result;
}

bool Device::OpenAddress(const std::string& address) {
    std::string start = ToLower(address.substr(0, 8));
    bool web = start.starts_with("http://") || start.starts_with("https://");
    if (!web && !start.starts_with("market:/")) {
        Log::Warning("Only web addresses are opened: " + address);
        return false;
    }
    // Without a window the address is only logged, yet the call reports success, so the caller
    // goes on as if it had been opened.
    if (!Window::IsOpen()) {
        Log::Line("Opened in the browser: " + address);
        return true;
    }
    return SDL_OpenURL(address.c_str()) == 0;
}

}  // namespace engine
