// Experience and levels: who spends coins and gems on clothes learns, and with enough experience the next level opens
// new ones.
#pragma once

#include "core/binding/NotifyPropertyBase.h"
#include "data/CurrencyType.h"
#include "data/DataServices.h"
#include "data/Level.h"
#include "services/LaterService.h"

class UserDataService;

class LevelService : public NotifyPropertyBase {
public:
    using Level = DB::Level;

    LaterService<::UserDataService> UserDataService;  // set once the profile is there

    void Init(std::shared_ptr<::UserDataService> userDataService) { UserDataService = std::move(userDataService); }
    int UserXP() const;
    int UserLevel() const;
    // The row of the player's level; past the last one the last.
    const std::shared_ptr<Level>& CurrentLevel();
    DB::List<Level> GetLevelList();
    std::shared_ptr<Level> GetLevel(int levelId);  // none without a row
    bool IsLastLevel();

    void AddXP(CurrencyType type, int amount);  // for spending that much of it
    void AddXP(int xp);
    bool CheckLevelUp();  // one level at most
    void CatchUp();       // all that her experience is worth: a dear piece brings several
    // The table of levels may have changed since she last played: she keeps her level, with the experience it begins
    // at.
    void KeepLevel();

private:
    std::shared_ptr<Level> currentLevel_;
};
