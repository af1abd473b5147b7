// What the game asks of Android itself. Other systems answer with the defaults; a test may put its own in place.
#pragma once

#include <string>

class AndroidBridge {
public:
    virtual ~AndroidBridge() = default;
    // Takes away the picture that the activity shows until the game draws.
    virtual void RemoveCustomLoadingView() {}
    virtual float Density() { return 1; }
    virtual int SDKLevel() { return 0; }
    virtual std::string TelephonyDeviceId() { return {}; }  // throws without the permission
    virtual std::string SecureId() { return {}; }
    virtual std::string WifiAddressFile() { return "/sys/class/net/wlan0/address"; }
    virtual bool HasPermission(const std::string& /*name*/) { return true; }
    virtual void AskForPermission(const std::string& /*name*/) {}  // the player's answer comes later

    static AndroidBridge& Current() { return current_ ? *current_ : default_; }
    static void Use(AndroidBridge* bridge) { current_ = bridge; }

private:
    static AndroidBridge default_;
    inline static AndroidBridge* current_ = nullptr;
};
inline AndroidBridge AndroidBridge::default_;
