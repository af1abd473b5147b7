// What players and testers do on the contest server.

#include "services/ContestService.h"
#include "core/AppMode.h"
#include "core/util/ScalarExtensions.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Json.h"
#include "engine/gpu/Texture.h"
#include "engine/run/Task.h"
#include "io/ResourcesManager.h"
#include "io/imaging/Imaging.h"
#include "services/ContestReply.h"
#include "services/PackedPicture.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"

using namespace engine;
using CoreExtensions::StringExtensions;

static std::string Digits(int number) {
    return std::to_string(number);
}
static std::string FlagText(bool flag) {
    return flag ? "true" : "false";
}

std::string ContestService::EncodeTo64(const std::string& text) {
    return ToBase64(text);
}

bool ContestService::IsAccepted(const Value& reply) {
    const Value* success = reply.Map() ? reply.Map()->Find("success") : nullptr;
    auto number = success && success->Text() ? ReadInt(*success->Text()) : std::nullopt;
    return number && *number > 0;
}

// --- Entering

// The entry stays that of its contest, whatever number the reply gives it.
static void TakeReply(ContestEntityInfo& entry, const ValueMap& data) {
    auto text = [&](const char* name) -> std::optional<std::string> {
        const Value* value = data.Find(name);
        return value && !value->IsNone() ? std::optional(JsonAsText(*value)) : std::nullopt;
    };
    if (auto rewarded = text("rewarded")) entry.rewarded = StringExtensions::ToBool(Trim(*rewarded));
    if (auto record = text("server_record_id")) entry.record_id = StringExtensions::IntParseFast(*record);
    if (auto path = text("submitted_path")) entry.image_path = *path;
    if (auto count = text("submitted_count")) entry.submitted_count = StringExtensions::IntParseFast(*count);
    if (auto meta = text("meta"))
        Convert<ContestEntityEquipmentMeta>::From(entry.equipment_meta, TryParseJson(*meta).value_or(Value()));
}

void ContestService::TakeSubmission(const Contest& contest, const std::string& body, const Got<Entry>& callback,
                                    const std::function<void()>& onRefused) {
    auto reply = TryParseJson(body);
    if (!reply || !IsAccepted(*reply)) {
        auto mode = AppMode::Current();
        if (!mode.DebugMode && !mode.CheatMode) return reply && reply->Map() && onRefused ? onRefused() : void();
        Log::Line("Skip contest submission.");
        return callback(nullptr);
    }
    if (AppMode::IsEditor) Log::Line(body);
    auto entry = contest.ContestEntityInfo();
    const Value* data = reply->Map()->Find("data");
    Value inner = data && data->Text() ? TryParseJson(*data->Text()).value_or(Value()) : data ? *data : *reply;
    if (inner.Map()) TakeReply(*entry, *inner.Map());
    callback(entry);
}

void ContestService::ActionSubmitContest(const std::string& userName, std::shared_ptr<Contest> contest, int record_id,
                                         const Texture2D& image, const std::string& meta, Got<Entry> callback,
                                         std::function<void()> onRefused, bool weakLine) {
    auto self = std::static_pointer_cast<ContestService>(shared_from_this());
    PackedPicture::Pack(image, weakLine).ThenOnMain([=](const Task<PackedPicture>& packed) {
        std::string id = Digits(contest->ContestId);
        self->Send("actionSubmitContest", id,
                   {{"contest_id", id},
                    {"device_id", self->userId_},
                    {"user_name", userName},
                    {"record_id", Digits(record_id)},
                    {"image_data", packed.Result().Text},
                    {"meta", meta}},
                   [contest, callback, onRefused](NetworkStatus status, const std::string& body) {
                       if (status == NetworkStatus::SUCCESS) TakeSubmission(*contest, body, callback, onRefused);
                   });
    });
}

bool ContestService::CountEntry(ContestEntityInfo& entry) {
    // The server keeps the new picture under the old name.
    auto& files = ResourcesManager::Instance;
    if (files && !entry.image_path.empty() && files->Exists(entry.image_path)) files->Delete(entry.image_path);
    AddContestInContestWaitingResultList(entry.contest_id);
    // The profile knows of earlier ones, also on a new phone.
    if (std::exchange(entry.CompleteDate, Kovrel::KVS::Ask::CurrentTime()) != DateTime()) return false;
    auto profile = ServiceManager::Instance()->UserDataService->UserData;
    if (entry.IsFashionContest()) ++profile->JoinedFashionChallengeCount;
    if (entry.IsMakeupContest()) ++profile->JoinedMakeupChallengeCount;
    if (entry.IsDailyContest()) ++profile->JoinedDailyChallengeCount;
    ++profile->WaitingResultChallengeCount;
    profile->Save();
    return true;
}

// --- Voting

void ContestService::GetContestListForVote(Got<List<Contest>> callBack) {
    Send("actionGetVotingList", "", {}, [callBack](NetworkStatus, const std::string& body) {
        Value list = PartOf(body, "voting_list");
        if (!list.IsNone()) callBack(ListOf<Contest>(list));
    });
}

void ContestService::GetVoteOptions(
    const Contest& c, std::function<void(std::shared_ptr<VoteRecord>, std::shared_ptr<VoteRecord>)> successCB,
    Got<bool> finialRoundCB, std::function<void()> onFail) {
    Send("actionGetVoteOptions", Digits(c.ContestId), {{"contest_id", Digits(c.ContestId)}},
         [successCB, finialRoundCB, onFail](NetworkStatus status, const std::string& body) {
             Value reply = TryParseJson(body).value_or(Value());
             if (status == NetworkStatus::FAIL || !reply.Map()) return onFail ? onFail() : void();
             auto record = [&](const char* name) {
                 std::shared_ptr<VoteRecord> vote;
                 if (const Value* found = reply.Map()->Find(name))
                     Convert<std::shared_ptr<VoteRecord>>::From(vote, *found);
                 return vote;
             };
             successCB(record("vote1"), record("vote2"));
             const Value* final = reply.Map()->Find("final_round_started");
             if (final && finialRoundCB) finialRoundCB(StringExtensions::ToBool(Trim(final->ToText())));
         });
}

void ContestService::Ask(const std::string& action, const std::string& key, const Args& args, Text callback) const {
    Send(action, key, args, [callback](NetworkStatus, const std::string& body) { callback(body); });
}

void ContestService::ActionVote(int contest_id, int winner, int loser, Text callback, bool is_cheat) {
    Ask("actionVote", Digits(contest_id),
        {{"contest_id", Digits(contest_id)},
         {"device_unqiue_id", userId_},
         {"winner", Digits(winner)},
         {"loser", Digits(loser)},
         {"is_cheat", FlagText(is_cheat)}},
        std::move(callback));
}

void ContestService::ActionGetTopTen(int contest_id, int record_id, Got<List<ContestEntityInfo>> callback,
                                     bool is_cheat) {
    Send("actionGetTopTen", Digits(contest_id),
         {{"contest_id", Digits(contest_id)}, {"record_id", Digits(record_id)}, {"is_cheat", FlagText(is_cheat)}},
         [callback](NetworkStatus, const std::string& body) {
             if (body.empty()) return;
             auto reading = Run([body] { return ListOf<ContestEntityInfo>(PartOf(ParseJson(body), "top_ten")); });
             reading.ThenOnMain([callback](const Task<List<ContestEntityInfo>>& done) { callback(done.Result()); });
         });
}

std::shared_ptr<Texture2D> ContestService::ResizeTexture2D(const std::shared_ptr<Texture2D>& tex, int toWidth,
                                                           int toHeight) {
    int width = tex->Width(), height = tex->Height();
    if (width <= toWidth && height <= toHeight) return tex;
    auto rgba = tex->GetPixels32();
    std::vector<uint8_t> rgb, small(size_t(toWidth) * size_t(toHeight) * 3);
    rgb.reserve(rgba.size() / 4 * 3);
    for (size_t i = 0; i < rgba.size(); i += 4) rgb.insert(rgb.end(), &rgba[i], &rgba[i] + 3);
    ImagingWrapper::ResizeBilinearRGB24(rgb.data(), width, height, small.data(), 0, 0, toWidth, toHeight, toWidth);
    auto resized = std::make_shared<Texture2D>(toWidth, toHeight, TextureFormat::RGB24);
    resized->LoadRawTextureData(std::move(small));
    resized->Apply();
    return resized;
}

// --- Others

void ContestService::ActionSkipVote(int contest_id, int record_id, int winner, int loser, Text callback,
                                    bool is_cheat) {
    Ask("actionSkipVote", Digits(contest_id),
        {{"contest_id", Digits(contest_id)},
         {"device_unqiue_id", userId_},
         {"record_id", Digits(record_id)},
         {"winner", Digits(winner)},
         {"loser", Digits(loser)},
         {"is_cheat", FlagText(is_cheat)}},
        std::move(callback));
}
void ContestService::ActionGetVotingList(int, Text callback, bool) {
    Ask("actionGetVotingList", "", {}, std::move(callback));
}
void ContestService::ActionCheckIsVotingTimeFinished(int contest_id, Text callback) {
    Ask("actionCheckIsVotingTimeFinished", Digits(contest_id), {{"contest_id", Digits(contest_id)}},
        std::move(callback));
}
void ContestService::ActionUploadShareImage(int record_id, const std::string& image_data, Text callback) {
    Ask("actionUploadShareImage", Digits(record_id),
        {{"device_unqiue_id", userId_}, {"record_id", Digits(record_id)}, {"image_data", image_data}},
        std::move(callback));
}
void ContestService::ActionGetReward(int contest_id, int record_id, Text callback) {
    Ask("actionGetReward", Digits(record_id), {{"contest_id", Digits(contest_id)}, {"record_id", Digits(record_id)}},
        std::move(callback));
}
void ContestService::ActionUpdateContest(Text callback) {
    Ask("actionUpdateContest", "", {}, std::move(callback));
}
void ContestService::ActionCheatReloadAllLeaderboard(Text callback) {
    Ask("actionCheatReloadAllLeaderboard", "", {}, std::move(callback));
}
void ContestService::ActionCheatReloadLeaderboard(int contest_id, Text callback) {
    Ask("actionCheatReloadLeaderboard", Digits(contest_id), {{"contest_id", Digits(contest_id)}}, std::move(callback));
}
void ContestService::ActionCheatTryFinishContest(bool force_reload, Text callback) {
    Ask("actionCheatTryFinishContest", "", {{"force_reload", FlagText(force_reload)}}, std::move(callback));
}
void ContestService::ActionCheatResetVotingKey(int contest_id, Text callback) {
    Ask("actionCheatResetVotingKey", Digits(contest_id),
        {{"contest_id", Digits(contest_id)}, {"device_unqiue_id", userId_}}, std::move(callback));
}
void ContestService::ActionCheatCheckVotingFinish(int contest_id, Text callback) {
    Ask("actionCheatCheckVotingFinish", Digits(contest_id),
        {{"contest_id", Digits(contest_id)}, {"device_unqiue_id", userId_}}, std::move(callback));
}
void ContestService::ActionCheatDeductUserScore(int contest_id, int record_id, int value, Text callback) {
    Ask("actionCheatDeductUserScore", Digits(contest_id),
        {{"contest_id", Digits(contest_id)}, {"record_id", Digits(record_id)}, {"value", Digits(value)}},
        std::move(callback));
}
