// Advertisements without a network: loaded a moment after they were asked for, watched in a moment. A file
// "ads-offline" in the player's cloud folder makes loading fail.
#include "platform/MobileAds.h"

#include "engine/file/Files.h"
#include "engine/run/Tween.h"
#include "platform/local/LocalCloud.h"

using namespace engine;

namespace {

constexpr float SecondsToLoad = 0.5f, SecondsToWatch = 1.5f;

class LocalAd : public MobileAd, public std::enable_shared_from_this<LocalAd> {
public:
    explicit LocalAd(bool rewarded) : rewarded_(rewarded) {}
    void Load(const std::string&) override {
        if (loading_ || loaded_) return;
        loading_ = true;
        After(SecondsToLoad, [this] {
            loading_ = false;
            if (Files::Exists(LocalCloud("ads-offline"))) return FailedToLoad("no network");
            loaded_ = true;
            Loaded();
        });
    }
    bool IsLoaded() const override { return loaded_; }
    void Show() override {
        if (!std::exchange(loaded_, false)) return;
        QueueLineForLocalCloud("ads.log", rewarded_ ? "video" : "picture");
        After(SecondsToWatch, [this] {
            if (rewarded_) {
                Completed();
                Rewarded({"gem", 1});
            }
            Closed();
        });
    }

private:
    void After(float seconds, std::function<void()> call) {
        Sequence().AppendInterval(seconds).AppendCallback([weak = weak_from_this(), call] {
            if (auto self = weak.lock()) call();
        });
    }
    bool rewarded_, loading_ = false, loaded_ = false;
};

}  // namespace

void MobileAds::Initialize(const std::string&) {}
std::shared_ptr<MobileAd> MobileAds::RewardBasedVideo() {
    return std::make_shared<LocalAd>(true);
}
std::shared_ptr<MobileAd> MobileAds::Interstitial() {
    return std::make_shared<LocalAd>(false);
}
