// The screens that the application object opens by itself. It knows what they are for, not what they look like: the
// folder that owns a screen says here how it is opened.
#pragma once

#include <functional>
#include <string>

#include "data/CurrencyType.h"
#include "engine/base/Ref.h"

class BaseView;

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
    std::function<void(const std::string& title, const std::string& text, const Button& button)> OpenPopup;
    std::function<void(CurrencyType type, int cost)> OpenNotEnoughCurrency;

    // When the game starts over.
    std::function<void()> ClearContestLists, LoadFirstScene;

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
