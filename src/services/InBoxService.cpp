#include "services/InBoxService.h"

#include "core/util/ScalarExtensions.h"
#include "data/Career.h"
#include "data/ContestLists.h"
#include "data/Level.h"
#include "data/LocalizationService.h"
#include "data/MainUIAtlas.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Json.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/GameScreens.h"
#include "services/PolljoyService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"

using namespace engine;
using namespace Kovrel::KVS::Ask;

static constexpr const char* Topic = "zuzuKorb";
static constexpr int ContestsBeforeWelcome = 2;

// --- Messages

std::string InBoxService::GetId() {
    return NewGuid();
}
std::string InBoxService::GetInBoxIcon(InBoxObjectType type) {
    using enum InBoxObjectType;
    return type == GIVE_AWAY || type == CHALLENGE_RESULT || type == NEWSLETTER ? MainUIAtlas::Challenges
           : type == DAILY_REWARD                                              ? MainUIAtlas::Coins
                                                                               : "";
}

InBoxService::Entry InBoxService::Create(InBoxObjectType type) const {
    auto entry = std::make_shared<InBoxObject>();
    entry->Id = GetId();
    entry->InBoxObjectType = type;
    entry->TitleSprite = GetInBoxIcon(type);
    return entry;
}
InBoxService::Entry InBoxService::CreateGift(InBoxObjectType type, const std::string& title, const std::string& message,
                                             int coin, int gem, int ticket, int productId) const {
    auto entry = Create(type);
    entry->Title = title;
    entry->ShortDescription = message;
    entry->RewardCoin = coin;
    entry->RewardGem = gem;
    entry->RewardTicket = ticket;
    entry->RewardProduct = productId;
    return entry;
}
InBoxService::Entry InBoxService::CreateNewsletterObject(const std::string& title, const std::string& shortDescription,
                                                         const std::string& descriptionImage,
                                                         const std::string& fullDescription,
                                                         const std::string& buttonText, int coin, int gem,
                                                         int ticket) const {
    auto entry = CreateGift(InBoxObjectType::NEWSLETTER, title, shortDescription, coin, gem, ticket, 0);
    entry->DescriptionImage = descriptionImage;
    entry->FullDescription = fullDescription;
    entry->ButtonText = buttonText;
    return entry;
}
InBoxService::Entry InBoxService::CreateGiveAwayObject(const std::string& title, const std::string& msg, int coin,
                                                       int gem, int ticket, int productId) const {
    return CreateGift(InBoxObjectType::GIVE_AWAY, title, msg, coin, gem, ticket, productId);
}
static std::string ResultTitle() {
    auto& texts = Texts()->GlobalNamingText;
    return JoinWords({texts.Challenge(), texts.Result()});
}
InBoxService::Entry InBoxService::CreateCareerResultObject(const DB::Career& career) const {
    auto entry = Create(InBoxObjectType::CHALLENGE_RESULT);
    entry->Title = ResultTitle();
    entry->ShortDescription = career.Title();
    entry->CareerId = career.CareerId;
    return entry;
}
InBoxService::Entry InBoxService::CreateChallengeResultObject(const std::shared_ptr<ContestEntityInfo>& info,
                                                              const std::shared_ptr<DB::Contest>& contest) const {
    auto entry = Create(InBoxObjectType::CHALLENGE_RESULT);
    entry->Title = ResultTitle();
    entry->ShortDescription = contest->Title;
    entry->Contest = contest;
    entry->ContestEntityInfo = info;
    return entry;
}
// What the game writes itself is always in the player's language.
static void Translate(InBoxObject& letter) {
    if (letter.InBoxObjectType == InBoxObjectType::CHALLENGE_RESULT) {
        letter.Title = ResultTitle();
        if (auto career = letter.Career()) letter.ShortDescription = career->Title();
    } else if (letter.Id == InboxMsgTag::InboxMsgWelcome) {
        auto words = Catalogue()->GetInboxMsg(letter.Id);
        if (!words) return;
        letter.Title = words->Title();
        letter.ShortDescription = letter.FullDescription = words->Text();
        letter.ButtonText = words->ButtonText();
    }
}

InBoxService::Entry InBoxService::CreateDailyRewardObject(int coin, int gem, int ticket, int productId) const {
    std::string title = Texts()->GlobalNamingText.Daily();
    return CreateGift(InBoxObjectType::DAILY_REWARD, title, title, coin, gem, ticket, productId);
}

// Pushed texts are written by hand. A letter's rewards may have a fraction, which is cut off; what is no number is 0.
static int LetterReward(const std::string& text) {
    std::string whole = text.substr(0, text.find('.'));
    bool digits = !whole.empty() && whole.find_first_not_of("0123456789") == std::string::npos;
    return digits ? CoreExtensions::ConversionExtensions::ToInt(whole, 0) : 0;
}
static int GiftReward(const std::string& text) {
    return std::max(0, CoreExtensions::ConversionExtensions::ToInt(text, 0));
}

InBoxService::Entry InBoxService::CreateInBoxObject(InBoxObjectType type, const Data& data) const {
    auto text = [&](const char* name) {
        const std::string* value = data.Find(name);
        return value ? *value : "";
    };
    if (type == InBoxObjectType::NEWSLETTER) {
        return CreateNewsletterObject(text("TITLE"), text("SHORT_DESCRIPTION"), text("DESCRIPTION_IMAGE"),
                                      text("FULLDESCRIPTION"), text("BUTTON_TEXT"), LetterReward(text("COIN")),
                                      LetterReward(text("GEM")), LetterReward(text("TICKET")));
    }
    if (type == InBoxObjectType::GIVE_AWAY) {
        return CreateGiveAwayObject(text("TITLE"), text("SHORT_DESCRIPTION"), GiftReward(text("COIN")),
                                    GiftReward(text("GEM")), GiftReward(text("TICKET")),
                                    GiftReward(text("PRODUCT_ID")));
    }
    return nullptr;
}

std::shared_ptr<InBoxPoll> InBoxService::CreatePoll(const PolljoyPoll& poll) const {
    auto copy = std::make_shared<InBoxPoll>();
    copy->AppName = poll.AppName;
    copy->AppId = poll.AppId;
    for (auto& [choice, address] : poll.ChoiceImageUrl) copy->ChoiceImageUrl.push_back(address);
    copy->Choices = poll.Choices;
    copy->SubmitButtonText = poll.SubmitButtonText;
    copy->UserId = poll.UserId;
    copy->UserType = poll.UserType;
    copy->VirtualAmount = poll.VirtualAmount;
    copy->VirtualCurrency = poll.VirtualCurrency;
    copy->CollectMsgText = poll.CollectMsgText;
    copy->ThankyouMsgText = poll.ThankyouMsgText;
    copy->VirtualRewardAnswer = poll.VirtualRewardAnswer;
    copy->PollId = poll.PollId;
    copy->PollToken = poll.PollToken;
    copy->PollText = poll.PollText;
    copy->PollRewardImageUrl = poll.PollRewardImageUrl;
    copy->Type = poll.Type;
    return copy;
}

// --- Pushed messages

// Those that found no profile to stay in wait for the next start: the game was starting over, or another phone had
// overtaken it.
static std::vector<std::shared_ptr<InBoxObject>> unkept;

static void Keep(const std::shared_ptr<InBoxObject>& letter) {
    if (KnowsPlayer()) {
        Player()->UpdateInBoxObject(letter, true);
        ServiceManager::Instance()->FirebaseDatabaseService->Flush();  // or be told that it is overtaken
        if (!Player()->UserData->PlayedElsewhere) return;
    }
    unkept.push_back(letter);
}
// The other phone may have been told the same.
static bool IsKnown(const InBoxObject& letter) {
    auto words = [](const InBoxObject& one) {
        return std::tie(one.Title, one.ShortDescription, one.FullDescription, one.RewardCoin, one.RewardGem,
                        one.RewardTicket, one.RewardProduct);
    };
    return std::ranges::any_of(Player()->UserData->InBoxObjectList,
                               [&](auto& one) { return words(*one) == words(letter); });
}

void InBoxService::Init() {
    // One inbox listens, the newest: two would both bring the same gift.
    auto messaging = CloudMessaging::Default();
    messaging->TokenReceived.Clear();
    messaging->MessageReceived.Clear();
    messaging->TokenReceived.Add({this, &InBoxService::OnTokenReceived});
    messaging->MessageReceived +=
        [](const Data& data) { ServiceManager::Instance()->InBoxService->OnMessageReceived(data); };
    for (auto& letter : std::exchange(unkept, {})) {
        if (!IsKnown(*letter)) Keep(letter);
    }
    messaging->RegisterOnStart();
}

void InBoxService::OnTokenReceived(const std::string&) {
    auto messaging = CloudMessaging::Default();
    messaging->RequestPermission().ThenOnMain([](auto&) { Log::Warning("RequestPermissionAsync"); });
    messaging->Subscribe(Topic).ThenOnMain([](auto&) { Log::Warning("SubscribeAsynced"); });
}

void InBoxService::OnMessageReceived(const Data& data) {
    const std::string* kind = data.Find("TYPE");
    if (!kind) return;
    auto type = EnumFromText(*kind, EnumNames<InBoxObjectType>);
    if (!type) return Log::Warning("Wrong InBoxType: " + *kind);
    Entry entry = CreateInBoxObject(InBoxObjectType(*type), data);
    if (!entry) return Log::Warning("Not support InBoxType: " + *kind);
    Keep(entry);
}

// --- What the game finds itself

void InBoxService::GetInBoxList() {
    auto player = Player();
    for (auto& letter : player->UserData->InBoxObjectList) Translate(*letter);
    player->RemoveAllNonSubmittedChallenges(true);
    GetCareerInBoxList();
    FindTakenLooks();
    GetContestInBoxList();
    GetLocalInBoxList();
    GetPolljoyInBoxList();
}

// Each looks at what is known when its answer comes, so asking twice brings nothing twice. One without an answer keeps
// nobody from asking again.
static void Bring(const std::vector<std::shared_ptr<InBoxObject>>& found) {
    if (!found.empty()) Player()->UpdateInBoxObject(found);
}

static const std::vector<std::shared_ptr<InBoxObject>>& Known() {
    return Player()->UserData->InBoxObjectList;
}
static bool KnowsContestResult(int contestId) {
    return std::any_of(Known().begin(), Known().end(), [&](auto& one) {
        return one->InBoxObjectType == InBoxObjectType::CHALLENGE_RESULT && one->ContestEntityInfo &&
               one->ContestEntityInfo->contest_id == contestId;
    });
}

// The server may take some minutes to count; after an hour the next look is that of the player.
void InBoxService::TellDueResults() {
    DateTime now = CurrentTime();
    bool careerDue = std::ranges::any_of(Player()->UserData->CareerInfoList, [&](auto& info) {
        return info->Status == CareerStatus::SUBMITED && info->ResultDate >= lastLook_ && info->ResultDate < now;
    });
    if (!careerDue && now < lastLook_.AddMinutes(1)) return;
    lastLook_ = now;
    GetCareerInBoxList();
    auto& entries = Player()->UserData->ContestEntityInfoList;
    bool due = std::any_of(entries.begin(), entries.end(), [&](auto& info) {
        return info->submitted_count > 0 && !info->rewarded && info->vote_ends_date <= now &&
               info->vote_ends_date > now.AddHours(-1) && !KnowsContestResult(info->contest_id);
    });
    if (due) GetContestInBoxList();
}

void InBoxService::GetCareerInBoxList() {
    List found;
    for (auto& info : Player()->UserData->CareerInfoList) {
        bool due = info->Status == CareerStatus::SUBMITED && info->ResultDate < CurrentTime();
        bool unpaid = info->HasResult() && !info->IsRewarded;
        if (!due && !unpaid) continue;
        // One that was collected told of an earlier look.
        bool known = std::any_of(Known().begin(), Known().end(), [&](auto& one) {
            return one->InBoxObjectType == InBoxObjectType::CHALLENGE_RESULT && one->CareerId == info->CareerId &&
                   !one->IsRewarded;
        });
        auto career = known ? nullptr : Careers()->GetCareer(info->CareerId);
        if (career) found.push_back(CreateCareerResultObject(*career));
    }
    Bring(found);
}

// The judges may have a look that the profile doesn't know: the answer to it was lost, or the game ended before it was
// stored. It takes part like any other.
static void TakeLook(const std::shared_ptr<ContestEntityInfo>& own, const ContestEntityInfo& record) {
    if (record.submitted_count <= own->submitted_count) return;
    own->record_id = record.record_id;
    own->image_path = record.image_path;
    own->equipment_meta = record.equipment_meta;
    own->submitted_count = record.submitted_count;
    bool first = ServiceManager::Instance()->ContestService->CountEntry(*own);
    Player()->UpdateContestEntityInfo(own);
    ContestLists::SubmittedContestList.clear();
    if (first) GameScreens::Call(GameScreens::Get().TakePartLater);
}

// Her fee is paid, and as far as the game knows nothing was sent. Or it was sent from here while the profile couldn't
// be stored, and she has played elsewhere since.
void InBoxService::FindTakenLooks() {
    auto contests = ServiceManager::Instance()->ContestService;
    const auto sent = contests->GetContestWaitingResultList();
    for (int id : sent) {
        if (Player()->GetContestEntityInfo(id)) continue;
        contests->ActionGetContest(id, [self = shared_from_this(), id](const std::shared_ptr<DB::Contest>& contest) {
            if (contest->ContestId != id) return;
            contest->ContestEntityInfo();  // the profile knows of it from now on
            self->FindTakenLook(id);
        });
    }
    for (auto& info : Player()->UserData->ContestEntityInfoList) {
        bool mayBeTaken = info->FeePaid || std::ranges::count(sent, info->contest_id) > 0;
        if (mayBeTaken && info->submitted_count <= 0 && !info->deleted) FindTakenLook(info->contest_id);
    }
}
void InBoxService::FindTakenLook(int contestId) {
    auto take = [self = shared_from_this(), contestId](const std::shared_ptr<ContestEntityInfo>& record) {
        auto own = Player()->GetContestEntityInfo(contestId);
        if (!own) return;
        if (record) {
            TakeLook(own, *record);
            self->GetContestInBoxList();
        } else if (own->vote_ends_date <= CurrentTime()) {
            own->deleted = true;
            Player()->UpdateContestEntityInfo(own);
        }
    };
    ServiceManager::Instance()->ContestService->ActionGetRecord(contestId, take, [] {});
}

void InBoxService::GetContestInBoxList() {
    std::vector<int> ids;
    std::vector<std::string> texts;
    for (auto& info : Player()->UserData->ContestEntityInfoList) {
        if (info->rewarded || info->submitted_count <= 0 || KnowsContestResult(info->contest_id)) continue;
        ids.push_back(info->contest_id);
        texts.push_back(std::to_string(info->contest_id));
    }
    if (ids.empty()) return;
    Log::Line("GetContestInBoxList: " + Join(texts, ","));
    auto contests = ServiceManager::Instance()->ContestService;
    auto take = [self = shared_from_this()](std::shared_ptr<DB::Contest> contest,
                                            const std::shared_ptr<ContestEntityInfo>& record) {
        if (!record) return;
        Log::Warning(ToJson(*record));
        auto own = Player()->GetContestEntityInfo(record->contest_id);
        if (!own || KnowsContestResult(record->contest_id)) return;
        TakeLook(own, *record);
        own->total_user_count = record->total_user_count;
        if (contest && !contest->Title.empty()) own->contest_name = contest->Title;  // in the language she reads now
        own->rank = record->rank;
        own->score = record->score;
        Bring({self->CreateChallengeResultObject(own, contest)});
    };
    contests->ActionGetContestListByStatus(ContestStatus::FINISHED, ids, [contests, take](auto finished) {
        for (auto& contest : finished)
            contests->ActionGetRecord(contest->ContestId, [take, contest](auto record) { take(contest, record); });
    });
}

void InBoxService::GetLocalInBoxList() {
    auto player = Player();
    if (player->SubmittedChallengeCount() <= ContestsBeforeWelcome ||
        player->ContainFirstStat(InboxMsgTag::InboxMsgWelcome))
        return;
    player->LogFirstStat(InboxMsgTag::InboxMsgWelcome);
    auto letter = Catalogue()->GetInboxMsg(InboxMsgTag::InboxMsgWelcome);
    if (!letter) return;
    Entry entry =
        CreateNewsletterObject(letter->Title(), letter->Text(), letter->HasImage ? letter->ImagePath() : "",
                               letter->Text(), letter->ButtonText(), letter->Coin, letter->Gem, letter->Ticket);
    entry->Id = InboxMsgTag::InboxMsgWelcome;
    if (letter->AutoShow) {
        GameScreens::Call(GameScreens::Get().OpenNewsletter, entry, [entry, keep = letter->KeepInInbox] {
            if (!keep) Player()->RemoveInBoxObject(entry, true);
        });
    }
    if (letter->KeepInInbox) Bring({entry});
}

// Questions that are no longer asked go; the others stay as she left them.
void InBoxService::GetPolljoyInBoxList() {
    ServiceManager::Instance()->PolljoyService->GetPoll([self = shared_from_this()](
                                                            const std::vector<PolljoyPoll>& polls) {
        List asked;
        for (auto& poll : polls) {
            if (Player()->IsPollDone(poll.PollId)) continue;
            auto known = std::find_if(Known().begin(), Known().end(),
                                      [&](auto& one) { return one->Poll && one->Poll->PollId == poll.PollId; });
            asked.push_back(
                known != Known().end() ? *known : self->CreateNewsletterObject(poll.PollText, "", "", "", "", 0, 0, 0));
            asked.back()->Title = poll.PollText;  // she may read another language now
            asked.back()->Poll = self->CreatePoll(poll);
        }
        for (auto& letter : List(Known())) {
            if (letter->Poll && std::find(asked.begin(), asked.end(), letter) == asked.end())
                Player()->RemoveInBoxObject(letter, true);
        }
        Bring(asked);
    });
}
