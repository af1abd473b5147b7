// A video for a reward: it is there in time, tells its end in order, and an offline phone isn't asked for ever.

#include "engine/file/Files.h"
#include "services/AdMobService.h"
#include "support/SmallGame.h"

using namespace engine;

TEST(Ads, AVideoIsReadyAgainAfterEachUseAndEachFailure) {
    SmallGame game;
    // While this file exists no video arrives, so the requests below stay unanswered; deleting it
    // lets a later retry succeed.
    std::string offline = game.folder.File("save/Cloud/ads-offline");
    auto wait = [](int seconds) {
        for (int i = 0; i < seconds * 10; ++i) Loop::Step(0.1);
    };
    auto none = std::make_shared<AdMobService>();
    none->Init("", {"picture", "video"});
    wait(2);
    EXPECT_FALSE(none->IsRewardAdLoaded());

    auto ads = std::make_shared<AdMobService>();
    std::string told;
    Files::Write(offline, std::string_view());
    ads->Init("game", {"", "video"});
    // The name is captured by value because the callback runs long after its turn of the loop has
    // ended.
    for (const char* screen : {"preview ", "shop "}) ads->RequestRewardBasicRewardAd([&, screen] { told += screen; });
    // Nothing is loaded yet, so this show is dropped, not queued: its word must still be missing
    // once the video arrives.
    ads->ShowRewardAd([&] { told += "never "; }, nullptr, nullptr);
    wait(20);
    EXPECT_EQ(told, "");
    Files::Delete(offline);
    wait(40);
    EXPECT_TRUE(ads->IsRewardAdLoaded());
    EXPECT_EQ(std::exchange(told, ""), "preview shop ");

    // The callbacks are passed as closed, completed, rewarded, but they must be called as
    // completed, rewarded, closed.
    ads->ShowRewardAd([&] { told += "closed"; }, [&] { told += "completed "; },
                      [&](const AdReward&) { told += "rewarded "; });
    EXPECT_FALSE(ads->IsRewardAdLoaded());
    wait(3);
    EXPECT_EQ(told, "completed rewarded closed");
    EXPECT_TRUE(ads->IsRewardAdLoaded());
}
