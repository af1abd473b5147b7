#include "services/ContestService.h"

#include "core/UserPreferenceService.h"
#include "core/util/ScalarExtensions.h"
#include "data/LocalizationService.h"
#include "data/Product.h"
#include "data/UserData.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Json.h"
#include "engine/run/Task.h"
#include "services/AppDataService.h"
#include "services/ContestReply.h"
#include "services/NetworkManager.h"
#include "services/RequirementCheck.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "services/WornLook.h"

using namespace engine;

namespace {

std::string Number(int number) {
    return std::to_string(number);
}
std::string ListText(const std::vector<int>& ids) {
    return WriteJson(Convert<std::vector<int>>::To(ids));
}

}  // namespace

ContestService::ContestService()
    : userId_(ServiceManager::Instance()->UserPreferenceService->GetString(UserPreferenceTag::UserId)) {}

void ContestService::Send(const std::string& action, const std::string& key, const Args& args, Reply reply,
                          std::function<void()> onFailed) const {
    NetworkManager::Instance->GetResponse(action, key, args, std::move(reply), std::move(onFailed));
}

// --- Lists

// An answer that can't be read is none. Who waits asks again.
void ContestService::AskForList(const std::string& action, const char* name, Got<List<Contest>> callBack,
                                const std::string& ids) {
    Send(action, ids, ids.empty() ? Args() : Args{{"contest_id", ids}},
         [name, callBack](NetworkStatus, const std::string& body) {
             auto reply = TryParseJson(body);
             if (reply && reply->Map()) callBack(ListOf<Contest>(PartOf(*reply, name)));
         });
}
void ContestService::GetActiveContest(Got<List<Contest>> callBack) {
    AskForList("actionGetActiveContest", "active_list", std::move(callBack));
}
void ContestService::GetActionGetUpcomingContest(Got<List<Contest>> callBack) {
    AskForList("actionGetUpcomingContest", "upcoming_list", std::move(callBack));
}

void ContestService::ActionGetContest(int contestId, Got<std::shared_ptr<Contest>> callBack) {
    Send("actionGetContest", Number(contestId), {{"contest_id", Number(contestId)}},
         [callBack](NetworkStatus, const std::string& body) {
             auto contest = std::make_shared<Contest>();
             if (auto reply = TryParseJson(body)) Convert<Contest>::From(*contest, *reply);
             callBack(contest);
         });
}
void ContestService::ActionGetSubmittedContests(const std::vector<int>& contestList, Got<List<Contest>> callBack) {
    AskForList("actionGetSubmittedContests", "submitted_list", std::move(callBack), ListText(contestList));
}
void ContestService::ActionGetContestListByStatus(ContestStatus contestStatus, const std::vector<int>& cList,
                                                  Got<List<Contest>> callBack) {
    const std::string ids = ListText(cList);
    Send("actionGetContestListByStatus", ids, {{"contest_id", ids}, {"status_code", Number(int(contestStatus))}},
         [callBack](NetworkStatus, const std::string& body) {
             Log::Line(body);
             callBack(ListOf<Contest>(TryParseJson(body).value_or(Value())));
         });
}
void ContestService::ActionGetRecord(int contestId, Got<Entry> callBack, std::function<void()> onFailed) {
    Send("actionGetRecord", Number(contestId), {{"contest_id", Number(contestId)}, {"device_unique_id", userId_}},
         [callBack, onFailed](NetworkStatus, const std::string& body) {
             Log::Line(body);
             auto reply = TryParseJson(body);
             if (!reply && onFailed) return onFailed();
             Entry entry;
             Convert<Entry>::From(entry, reply.value_or(Value()));
             callBack(entry);
         });
}
void ContestService::ActionGetFinishedContestList(int index, int count, Got<List<Contest>> callback, const DateTime&,
                                                  std::function<void()> onFailed) {
    auto read = [callback](NetworkStatus, const std::string& body) {
        auto reading = Run([body] { return ListOf<Contest>(PartOf(body, "finished_list")); });
        reading.ThenOnMain([callback](const Task<List<Contest>>& done) { callback(done.Result()); });
    };
    Send("actionGetFinishedContestList", Format("{0}_{1}", index, count),
         {{"index", Number(index)}, {"count", Number(count)}}, read, std::move(onFailed));
}

void ContestService::GetContestRequirements(const Contest& contest, Got<const List<ContestRequirement>&> callBack,
                                            std::function<void()> onFailed) {
    int id = contest.ContestId;
    if (auto* known = cachedContestRequirement_.Find(id); known && !known->empty()) return callBack(*known);
    auto self = std::static_pointer_cast<ContestService>(shared_from_this());
    Send("actionGetContestRequirements", Number(id), {{"contest_id", Number(id)}},
         [self, id, callBack, onFailed](NetworkStatus status, const std::string& body) {
             auto reply = TryParseJson(body);
             if (onFailed && (status != NetworkStatus::SUCCESS || !reply || !reply->List())) return onFailed();
             auto& kept = self->cachedContestRequirement_[id];
             kept = ListOf<ContestRequirement>(reply.value_or(Value()));
             callBack(List<ContestRequirement>(kept));
         });
}

// --- Requirements

bool ContestService::EvaluateFashionDressStaffRequirement(ContestRequirement& requirement, bool includedDefault) {
    return IsAssetMeetRequirement(requirement, WornLook::Products(includedDefault));
}
bool ContestService::IsAssetMeetRequirement(ContestRequirement& req, const List<DB::Product>& assetList) {
    return RequirementCheck::IsMet(req, assetList, req.NeedUnique);
}
ContestService::List<ContestService::ContestRequirementContent> ContestService::GetContestRequirementContent(
    const ContestRequirement& cr) {
    return Kovrel::KVS::Ask::Catalogue()->Connection().Query<ContestRequirementContent>(
        "Select * from contest_requirement_content where contest_requirement_id = ?", cr.ContestRequirementId);
}

// --- Count-downs and statistics

std::string ContestService::GetDisplayTime(TimeSpan ts) const {
    return Kovrel::KVS::Ask::Texts()->TimeLeft(ts);
}
std::string ContestService::GetVoteFinishTimeLeft(const DateTime& voteEndsDate) const {
    TimeSpan left = voteEndsDate - TimeManager::Instance->CurrentTime();
    return left.ticks <= 0 ? "" : GetDisplayTime(left);
}
std::string ContestService::ResultsIn(const DateTime& date) const {
    auto& texts = Kovrel::KVS::Ask::Texts()->GlobalNamingText;
    std::string left = GetVoteFinishTimeLeft(date);
    return left.empty() ? texts.ExpiringSoon() : Format(texts.TheSubmitResultReleaseDate(), left);
}
std::string ContestService::GetEndSubmitTimeLeft(const Contest& contest) const {
    return GetVoteFinishTimeLeft(contest.SubmitEndTime);
}
std::string ContestService::GetStartSubmitTimeLeft(const Contest& contest) const {
    return GetVoteFinishTimeLeft(contest.SubmitStartTime);
}
std::string ContestService::GetVoteFinishTimeLeft(const Contest& contest) const {
    return GetVoteFinishTimeLeft(contest.ResultDate());
}

ValueMap ContestService::GetCurrentContestParams(const ValueMap& merge) const {
    if (!CurrentContest) return {};
    ValueMap all{{"challengeName", CurrentContest->contest_name},
                 {"challengeID", CurrentContest->contest_id},
                 {"challengeType", CurrentContest->ContestType}};
    for (auto& [name, value] : merge) all.Set(name, value);
    return all;
}

int ContestService::GetScore(int rank, int totalUser, int baseScore) {
    if (rank == 1) return 100;
    if (totalUser == 0 || rank >= totalUser) return baseScore;
    return std::clamp(100 - int(int64_t(100 - baseScore) * rank / totalUser), 50, 99);
}

// --- The waiting list

static constexpr const char* WaitingResult = "contest_waiting_result";

std::vector<int> ContestService::GetContestWaitingResultList() const {
    return ServiceManager::Instance()->UserPreferenceService->GetList<int>(WaitingResult);
}
void ContestService::AddContestInContestWaitingResultList(int contestId) {
    auto list = GetContestWaitingResultList();
    if (std::find(list.begin(), list.end(), contestId) != list.end()) return;
    list.push_back(contestId);
    ServiceManager::Instance()->UserPreferenceService->SetList(WaitingResult, list);
}
void ContestService::RemoveContestInContestWaitingResultList(int contestId) {
    auto list = GetContestWaitingResultList();
    if (std::erase(list, contestId)) ServiceManager::Instance()->UserPreferenceService->SetList(WaitingResult, list);
}
