// What has to be there before the game begins: the time, a token, the remote settings, the catalogue, the texts in the
// player's language, the first bundle of clothes, the avatar and the player. A task that gets no answer is tried again,
// and in the end the player is asked to start over.
#pragma once

#include <map>

#include "engine/net/HttpRequest.h"
#include "ui/view/BaseViewModel.h"
#include "ui/view/StartLoader.h"

class UserData;

class StartViewModel : public BaseViewModel {
public:
    LoadObjects LoadTaskDic;
    std::string LoadingImagePath;  // below the save folder

    inline static double AnswerWithin = 12;  // seconds that a task waits for news from outside

    void OnViewShowing() override;
    void OnViewUpdate() override;
    // Gives up what is still under way: a late answer must not reach the next start.
    void Close() override;
    // Everything is there: the game begins.
    void OnGameLoaded();
    void SetupDB(const std::string& dbPath);
    bool IsNewUser() const;

private:
    // A task that waits for somebody outside: what to do again when no answer comes.
    struct Waiting {
        std::function<void()> attempt;
        int triesLeft = 0;
        double lastNews = 0;
        std::shared_ptr<engine::HttpRequest> request{};
        bool failed = false;  // and is tried again
    };

    std::shared_ptr<StartViewModel> Shared() { return std::static_pointer_cast<StartViewModel>(shared_from_this()); }
    void AddTask(const std::string& id, float value, std::vector<std::string> dependOnKey,
                 void (StartViewModel::*work)());
    void Finish(const std::string& id, const char* event = nullptr);
    void Try(const std::string& id, int tries, std::function<void()> attempt);
    void Fail(const std::string& id);
    void CheckWaiting();
    bool HasTrouble() const;
    std::function<void()> News(const std::string& id);
    static std::shared_ptr<StartViewModel> WhileWaiting(const std::weak_ptr<StartViewModel>& model,
                                                        const std::string& id);
    void OnAnswerDropped(const engine::HttpRequest* request);
    void CopyPicture();
    void ReadAhead();

    void GetTimeAction();
    void GetConfigFile();
    void GetToken();
    void DownloadAppDB();
    void DownloadLanguageDB();
    void CopyInitialBundle();
    void PreLoadEfa();
    void PreLoadOutfit();
    void UserLogIn();
    void LoadProfile(const std::string& signedInId);
    void LogIn(const std::shared_ptr<UserData>& userData);
    void InitNewUserData(const std::shared_ptr<UserData>& userData);
    void InitOldUserData(const std::shared_ptr<UserData>& userData);
    void OnUserDataReady();

    bool UseAppDB(const std::string& version);
    void ShowServerDown();
    void ShowUpdate();

    std::shared_ptr<StartLoader> loader_;
    std::map<std::string, Waiting> waiting_;
    bool needDownloadAppDB_ = false;
    bool newUserFlow_ = false;  // the first start on this phone
    std::string lostId_;        // of a player whose profile is gone, and so is its last copy
    bool isNewDay_ = false;
    bool gaveUp_ = false;  // a popup asks the player to start over
};
