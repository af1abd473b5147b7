#include "services/CareerService.h"

#include "data/LocalizationService.h"
#include "data/Product.h"
#include "engine/base/Math.h"
#include "services/AppDataService.h"
#include "services/RequirementCheck.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "services/WornLook.h"

using Kovrel::KVS::Ask::Catalogue;
using Kovrel::KVS::Ask::Player;

CareerService::List<CareerService::Career> CareerService::GetCareerList() {
    return Catalogue()->Connection().Query<Career>("Select * from career");
}
std::shared_ptr<CareerService::Career> CareerService::GetCareer(int careerId) {
    return Catalogue()->Connection().QueryFirst<Career>("Select * from career where career_id = ?", careerId);
}
std::shared_ptr<CareerService::Career> CareerService::GetNextCareer(int careerId) {
    return Catalogue()->Connection().QueryFirst<Career>("Select * from career where career_id > ? order by career_id",
                                                        careerId);
}
std::shared_ptr<CareerService::Career> CareerService::GetCareerBefore(int careerId) {
    return Catalogue()->Connection().QueryFirst<Career>(
        "Select * from career where career_id < ? order by career_id desc", careerId);
}
CareerService::List<CareerService::CareerHint> CareerService::GetCareerHintListByCareerId(int careerId) {
    return Catalogue()
        ->Connection()
        .Table<CareerHint>()
        .Where(SQLite::Col(&CareerHint::CareerId) == careerId)
        .OrderBy(&CareerHint::Order)
        .ToList();
}
CareerService::List<CareerService::CareerCondition> CareerService::GetCareerConditionListByCareerId(int careerId) {
    return Catalogue()->Connection().Query<CareerCondition>("Select * from career_condition where career_id = ?",
                                                            careerId);
}
CareerService::List<CareerService::CareerRequirement> CareerService::GetCareerRequirementListByCareerId(int careerId) {
    auto list = Catalogue()->Connection().Query<CareerRequirement>(
        "Select * from career_requirement where career_id = ?", careerId);
    // The catalogue's own words are those of its makers.
    auto texts = ServiceManager::Instance()->LocalizationService;
    for (auto& requirement : list) {
        auto text = texts ? texts->GetCareerRequirementById(requirement->CareerRequirementId) : nullptr;
        if (text && !text->Description.empty()) requirement->Description = text->Description;
    }
    return list;
}

bool CareerService::EvaluateRequirement(CareerRequirement& requirement, bool includedDefault) {
    return IsAssetMeetRequirement(requirement, WornLook::Products(includedDefault));
}
bool CareerService::IsAssetMeetRequirement(CareerRequirement& req, const List<Product>& assetList) {
    return RequirementCheck::IsMet(req, assetList);
}

// --- The score

bool CareerService::IsMatchCategory(const CareerCondition& cr, int catId) {
    return cr.CategoryId == 0 || cr.CategoryId == catId;
}
bool CareerService::IsMatchFeatureTag(const CareerCondition& cr, const List<DB::FeatureTag>& ftList) {
    return cr.TagId == 0 ||
           std::any_of(ftList.begin(), ftList.end(), [&](auto& tag) { return tag->FeatureTagId == cr.TagId; });
}
bool CareerService::IsMatchColorTag(const CareerCondition& cr, const List<DB::ColorTag>& colorList) {
    return cr.ColorId == 0 ||
           std::any_of(colorList.begin(), colorList.end(), [&](auto& tag) { return tag->ColorTagId == cr.ColorId; });
}

float CareerService::GetStar(float score) {
    return std::clamp(float(std::round(double(score / 20) * 10) / 10), 3.f, 5.f);  // halves away from zero
}

float CareerService::Score(const Career& career, const CareerInfo& info) {
    auto conditions = GetCareerConditionListByCareerId(career.CareerId);
    float sum = 0, bonus = 0;
    auto& worn = info.WearList();
    for (auto& product : worn) {
        sum += float(product->Beauty);
        for (auto& one : conditions) {
            if (IsMatchFeatureTag(*one, product->FeatureTagList()) && IsMatchColorTag(*one, product->ColorTagList()) &&
                IsMatchCategory(*one, product->CategoryId)) {
                bonus += float(one->Score);
            }
        }
    }
    float average = worn.empty() ? 0 : sum / float(worn.size());
    return std::min((average + bonus) * 0.5f + 50, 99.f);
}

void CareerService::UpdateCareerInfo(const Career& career, bool reCalculate, bool includeWearId) {
    auto info = career.CareerInfo();
    // For the first two she owns nothing yet.
    if (includeWearId) info->SetWearIdList(career.CareerId > 2 ? WornLook::Ids(true) : WornLook::AllIds());
    if (reCalculate) {
        info->Score = Score(career, *info);
        info->Star = GetStar(info->Score);
    }
    Player()->UpdateCareerInfo(info);
}

// --- Progress

std::shared_ptr<CareerInfo> CareerService::CreateCareerInfo(const Career& career, CareerStatus status,
                                                            bool notifyUpdate) {
    auto info = std::make_shared<CareerInfo>();
    info->CareerId = career.CareerId;
    info->Status = status;
    Player()->UpdateCareerInfo(info);
    if (notifyUpdate) OnPropertyChanged(MEMBER(*this, CareerListChanged));
    return info;
}

int CareerService::CompleteCareer(const Career& career) {
    auto info = career.CareerInfo();
    if (info->Status == CareerStatus::COMPLETED) return 0;
    info->Status = CareerStatus::COMPLETED;
    auto stars = [&] { return int(engine::RoundHalfToEven(info->Star)); };
    int before = stars();
    if (info->IsRewarded && info->PaidStars == 0) info->PaidStars = before;
    UpdateCareerInfo(career, true, false);
    int gained = std::max(stars() - before, 0);
    auto& profile = *Player()->UserData;
    profile.TotalCareerStar += gained;
    // A career that is done again was counted, and waited for, the first time. Only what was sent in is waited for.
    if (!std::exchange(info->IsRedo, false)) {
        ++profile.CompletedCareer;
        bool sent = info->CompleteDate != engine::DateTime();
        if (sent && profile.WaitingResultChallengeCount > 0) --profile.WaitingResultChallengeCount;
    }
    UnlockNextCareer(career.CareerId, false);
    Player()->Save();
    OnPropertyChanged(MEMBER(*this, CareerListChanged));
    return gained;
}

void CareerService::RedoCareer(const Career& career) {
    auto info = career.CareerInfo();
    info->Status = CareerStatus::REDO;
    info->IsRedo = true;
    Player()->UpdateCareerInfo(info);
}

void CareerService::OpenNextCareers() {
    for (auto& info : std::vector(Player()->UserData->CareerInfoList)) {
        if (info->Status != CareerStatus::COMPLETED && !info->IsRedo) continue;
        UnlockNextCareer(info->CareerId, false);
    }
}

bool CareerService::UnlockNextCareer(int careerId, bool notifyUpdate) {
    auto next = GetNextCareer(careerId);
    if (!next || next->CareerInfo()->Status != CareerStatus::LOCK) return false;
    CreateCareerInfo(*next, CareerStatus::STARTED, notifyUpdate);
    return true;
}
