// The screens that the application object opens by itself. It knows what they are for, not what they look like: the
// folder that owns a screen says here how it is opened.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "data/CurrencyType.h"
#include "data/DataServices.h"
#include "engine/base/Ref.h"

class BaseView;
class DealThemeObject;
class IAPObject;
class InBoxObject;
namespace engine {
class Transform;
}

struct GameScreens {
    struct Button {
        std::string Label;
        std::function<void()> OnClick;
    };

    std::function<void()> OpenLoadingScreen, CloseLoadingScreen;
    std::function<void()> OpenDebugPanel;
    // As a child of `parent` when there is one.
    std::function<void(engine::Ref<BaseView> parent, std::function<void()> onLoaded)> OpenUnstableNetwork;
    std::function<void()> CloseUnstableNetwork;
    // What she asked for doesn't come, and she can ask again; or it comes once more.
    std::function<void(bool unstable)> TellOfUnstableNetwork;
    std::function<void(const std::string& title, const std::string& text, const Button& button)> OpenPopup;
    std::function<void(CurrencyType type, int cost)> OpenNotEnoughCurrency;

    // The banner of a deal theme, at a place in a list of that object's children.
    std::function<void(engine::Transform& showPlace, std::shared_ptr<DB::DealTheme> theme,
                       std::shared_ptr<DealThemeObject> state, int layoutElementIndex)>
        OpenDealBanner;
    std::function<void()> CloseDealBanner;
    // The goods of a purchase that nobody waited for.
    std::function<void(std::shared_ptr<IAPObject> iap)> ShowPurchase;
    std::function<void(std::shared_ptr<InBoxObject> letter, std::function<void()> onClosed)> OpenNewsletter;
    // What taking part in a contest pays and does for her goal, for an entry that the game learns of later.
    std::function<void()> TakePartLater;

    // Before the first screen opens.
    std::function<void()> PlaceLayers;
    // When the game starts over.
    std::function<void()> CloseScreens, ClearContestLists, LoadFirstScene;

    static GameScreens& Get() {
        static GameScreens screens;
        return screens;
    }
    // Nothing happens for what isn't there (yet).
    template <class... Params, class... Args>
    static void Call(const std::function<void(Params...)>& call, Args&&... args) {
        if (call) call(std::forward<Args>(args)...);
    }
};
