#include "services/LevelService.h"

#include "engine/base/Text.h"
#include "services/AppDataService.h"
#include "services/UserDataService.h"

using Kovrel::KVS::Ask::Catalogue;

int LevelService::UserXP() const {
    return UserDataService->UserData->UserXP;
}
int LevelService::UserLevel() const {
    return UserDataService->UserData->UserLevel;
}

const std::shared_ptr<LevelService::Level>& LevelService::CurrentLevel() {
    if (!currentLevel_) currentLevel_ = GetLevel(UserLevel());
    if (!currentLevel_) {
        auto all = GetLevelList();
        if (!all.empty()) currentLevel_ = all.back();
    }
    return currentLevel_;
}
DB::List<LevelService::Level> LevelService::GetLevelList() {
    return Catalogue()->Connection().Query<Level>("Select * from level");
}
std::shared_ptr<LevelService::Level> LevelService::GetLevel(int levelId) {
    return Catalogue()->Connection().QueryFirst<Level>("Select * from level where level_id = ?", levelId);
}
bool LevelService::IsLastLevel() {
    return !CurrentLevel() || !GetLevel(CurrentLevel()->LevelId + 1);
}

void LevelService::AddXP(CurrencyType type, int amount) {
    bool gems = type == CurrencyType::CURRENCY_GEM;
    if (!gems && type != CurrencyType::CURRENCY_COIN) return;
    auto row = Catalogue()->GetGeneralConfig(gems ? GeneralConfigTag::XPperGemSpent : GeneralConfigTag::XPperCashSpent);
    float each = row ? float(engine::ReadFloat(row->Value).value_or(0)) : 0;
    AddXP(int(std::clamp(each * float(amount), 0.f, 1e9f)));
}

void LevelService::AddXP(int xp) {
    auto& profile = *UserDataService->UserData;
    profile.UserXP = int(std::min<int64_t>(int64_t(profile.UserXP) + xp, std::numeric_limits<int>::max()));
    profile.OnPropertyChanged(MEMBER(profile, UserXP));
    OnPropertyChanged("UserXP", MEMBER(profile, UserXP));
    if (!CheckLevelUp()) UserDataService->Save();
}

void LevelService::KeepLevel() {
    auto& profile = *UserDataService->UserData;
    if (auto level = CurrentLevel()) profile.UserXP = std::max(profile.UserXP, level->TotalXp);
}

void LevelService::CatchUp() {
    while (CheckLevelUp()) {
    }
}

bool LevelService::CheckLevelUp() {
    auto& profile = *UserDataService->UserData;
    auto level = CurrentLevel();
    if (!level || profile.UserXP < level->RequireXp + level->TotalXp || IsLastLevel()) return false;
    profile.UnpaidLevels.push_back(++profile.UserLevel);
    UserDataService->Save();
    currentLevel_ = nullptr;
    profile.OnPropertyChanged(MEMBER(profile, UserLevel));
    OnPropertyChanged("UserLevel", MEMBER(profile, UserLevel));
    return true;
}
