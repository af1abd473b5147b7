#include "core/SystemInfo.h"

extern "C" {
#include <libavutil/md5.h>
}

#include <atomic>
#include <map>
#include <mutex>

#include "core/AndroidBridge.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

using namespace engine;

namespace Kovrel {

SystemInfo::SystemInfo() {
    for (const TextureLayout& layout : TextureLayouts) SupportsTextureFormat(layout.format);
}

int SystemInfo::SystemMemorySize() {
    static const int size = Device::SystemMemorySize();
    return size;
}

bool SystemInfo::SupportsTextureFormat(TextureFormat format) {
    static std::mutex lock;
    static std::map<TextureFormat, bool> known;
    std::lock_guard hold(lock);
    auto [entry, fresh] = known.try_emplace(format, false);
    if (fresh) Guarded([&] { entry->second = Graphics::SupportsFormat(format); });
    return entry->second;
}

int SystemInfo::Density() {
    static std::atomic<int> density = 0;
    if (density == 0) density = int(AndroidBridge::Current().Density());
    return density;
}
int SystemInfo::GetSDKLevel() {
    return AndroidBridge::Current().SDKLevel();
}

static std::string Md5(const std::string& text) {
    if (text.empty()) return {};
    uint8_t digest[16];
    av_md5_sum(digest, reinterpret_cast<const uint8_t*>(text.data()), text.size());
    std::string hex;
    for (uint8_t byte : digest) {
        for (int half : {byte >> 4, byte & 15}) hex += "0123456789abcdef"[half];
    }
    return hex;
}

// Logged without the identifiers themselves.
static std::string MakeIdentifier(int& step) {
    AndroidBridge& android = AndroidBridge::Current();
    step = 1;
    int level = android.SDKLevel();
    std::string id;
    step = 3;
    try {
        id = android.TelephonyDeviceId();
        Log::Line(id.empty() ? "!noPermission && id == ''" : "try1");
    } catch (const std::exception&) {
        Log::Line("noPermission");
    }
    step = 4;
    if (id.empty() && level >= 23) id = android.SecureId();
    step = 5;
    if (id.empty()) {
        try {
            id = Files::ReadText(android.WifiAddressFile());
            id = Replace(id.substr(0, id.find('\n')), ":", "");
        } catch (const std::exception&) {
            id = std::string(32, '0');
        }
    }
    step = 6;
    return Md5(id);
}

std::string SystemInfo::DeviceUniqueIdentifier() {
    static std::mutex lock;
    static std::string identifier;
    std::lock_guard hold(lock);
    if (!identifier.empty()) return identifier;
    int step = 0;
    try {
        identifier = MakeIdentifier(step);
    } catch (const std::exception& e) {
        Log::Exception(e);
        Log::Error(Format("Exception: cant get deviceUniqueIdentifier step:{0} {1}", step, e.what()));
        identifier = Device::UniqueIdentifier();
    }
    return identifier;
}

}  // namespace Kovrel
