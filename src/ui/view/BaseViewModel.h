// What a screen shows and does, without knowing how it looks. Made by its view when that wakes, and never used again
// after it has closed. Screens derive from it, fill themselves in OnViewShowed and bind their members in the view.
#pragma once

#include "core/binding/NotifyPropertyBase.h"
#include "data/GlobalNamingText.h"
#include "engine/base/Action.h"
#include "services/LaterService.h"

class BaseView;
class UserDataService;

class BaseViewModel : public NotifyPropertyBase {
public:
    engine::Ref<BaseView> View;
    engine::Event<> OnClosed;  // for whoever opened the view; after it has closed

    // The view wakes: the opener hasn't handed anything over yet.
    virtual void OnViewShowing() {}
    // Everything is in place; the first picture comes next.
    virtual void OnViewShowed() {}
    // On every tick of the game clock.
    virtual void OnViewUpdate();
    void Close() override;

    // While the loading icon is shown, the action runs on every tick after that many, until the icon is closed.
    void SetLoadingTimeOut(int timeoutSecond, engine::Action<> timeOutAction);
    void ShowLoadingIcon(engine::Ref<BaseView> parent = nullptr);
    void CloseLoadingIcon();
    bool IsLoading() const { return isLoading_; }
    int LoadingTimeTick() const { return loadingTimeTick_; }

    int LoadingTimeOut = 0;
    engine::Action<> LoadingTimeOutAction;

protected:
    LaterService<::UserDataService> UserDataService() const;
    LaterService<Kovrel::KVS::Localization::LocalizationService> LocalizationService() const;
    const ::GlobalNamingText& GlobalNamingText() const;

private:
    int loadingTimeTick_ = 0;
    bool isLoading_ = false;
    bool closing_ = false;
};
