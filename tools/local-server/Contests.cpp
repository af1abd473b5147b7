/*
 * Works out which rounds of which contests there are at a given time. The constructor joins the
 * rows of the sheet with the rhythm of their kind into themes_; after that nothing changes, and
 * rounds are calculated from begun_ whenever they are asked for. Contests point into themes_, so
 * they may not outlive this object. Find and In hide rounds that are more than AnnouncedHours
 * away, and the Describe methods turn a round into what the game reads.
 */
#include "local-server/Contests.h"

#include "data/Ids.h"
#include "data/builder/DatabaseManager.h"
#include "engine/base/Text.h"
#include "engine/file/Csv.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"

using namespace engine;

namespace localserver {

namespace {

constexpr int FirstCurrentRound = 3;  // the one that is open when the server is started for the first time
constexpr double AnnouncedHours = 48;

struct Rhythm {
    DESCRIBED(Rhythm)
    double EveryHours = 0;
    // Themes take these values by their place among the imported rows of their kind, starting over
    // at the end.
    std::vector<double> BeganHoursAgo;  // the themes of the kind in turn
    ValueMap Contest;
};
void Rhythm::Describe(TypeBuilder<Rhythm>& type) {
    FIELDS(EveryHours, BeganHoursAgo, Contest);
}

struct ThemeRow {
    DESCRIBED(ThemeRow)
    std::string Import, Title, ContestType, ShowDescription, Style, Colours, Without;
    int ContestId = 0, DurationDays = 0, ReqTicket = 0, OptionalZoomLevel = 0, RewardProductID = 0;
};
void ThemeRow::Describe(TypeBuilder<ThemeRow>& type) {
    FIELDS(Import, Title, ContestType, ShowDescription, ContestId, DurationDays, ReqTicket, OptionalZoomLevel,
           RewardProductID, Style, Colours, Without);
}

std::string WebTime(const DateTime& time) {
    return time.Format("yyyy-MM-ddTHH:mm:ssZ");
}

}  // namespace

// Each phase includes its first moment and excludes its last: at exactly SubmitEnd the first round
// has begun. The tests rely on the four times being in ascending order, as Round makes them.
Phase Contest::At(const DateTime& now) const {
    return now < SubmitStart  ? Phase::Upcoming
           : now < SubmitEnd  ? Phase::Submit
           : now < FinalRound ? Phase::FirstRound
           : now < Result     ? Phase::FinalRound
                              : Phase::Finished;
}

Contests::Contests(const std::string& content, const DateTime& begun) : begun_(begun), texts_(content) {
    Value rhythms = ReadJsonFile(Files::Join(content, "server/contests.json"));
    auto requirements = DatabaseManager(Files::Join(content, "sheets")).ReadContestRequirements();
    std::map<std::string, size_t> places;
    for (auto& row : ReadCsv<ThemeRow>(Files::Join(content, "sheets/KVS Balancing - Contest.csv"))) {
        const Value* found = rhythms.Map() ? rhythms.Map()->Find(row.ContestType) : nullptr;
        Rhythm rhythm;
        // A row needs a "Y" and a kind whose rhythm can be read; others are left out without an
        // error.
        if (ToUpper(row.Import) != "Y" || !found || !Convert<Rhythm>::From(rhythm, *found)) continue;
        // An empty list would make the remainder below divide by zero, and without a positive step
        // the loop in In would never end.
        if (rhythm.BeganHoursAgo.empty() || rhythm.EveryHours <= 0) continue;
        Theme& theme = themes_.emplace_back();
        theme.Id = row.ContestId;
        theme.Title = row.Title;
        theme.Type = row.ContestType;
        theme.Description = row.ShowDescription;
        theme.Style = ParseIdArray(row.Style);
        theme.Colours = ParseIdArray(row.Colours);
        theme.Without = ParseIdArray(row.Without);
        theme.SubmitHours = 24.0 * row.DurationDays;
        theme.EveryHours = rhythm.EveryHours;
        // Spreads the themes of a kind over its rhythm: with the values 2 and 26, the first three
        // themes get 2, 26 and 2. Only accepted rows are counted.
        theme.BeganHoursAgo = rhythm.BeganHoursAgo[places[row.ContestType]++ % rhythm.BeganHoursAgo.size()];
        theme.Fields = std::move(rhythm.Contest);
        // Set after the fields of the kind, so the values of the sheet replace any of the same
        // name there.
        theme.Fields.Set("ReqTicket", row.ReqTicket);
        theme.Fields.Set("ReqGem", 0);
        theme.Fields.Set("ReqCoin", 0);
        theme.Fields.Set("RewardProductID", row.RewardProductID);
        theme.Fields.Set("OptionalZoomLevel", row.OptionalZoomLevel);
        for (auto& requirement : requirements) {
            if (requirement.ContestId == theme.Id) theme.Requirements.push_back(requirement);
        }
    }
}

Contest Contests::Round(const Theme& theme, int64_t round) const {
    Contest contest;
    // Needs theme numbers below 100, or Find would split the number wrongly.
    contest.Id = int(round * 100 + theme.Id);
    contest.Theme = &theme;
    // With a round every 24 hours and BeganHoursAgo 6, round 3 began 6 hours before the first
    // start and round 4 begins 18 hours after it.
    contest.SubmitStart = begun_.AddHours(double(round - FirstCurrentRound) * theme.EveryHours - theme.BeganHoursAgo);
    contest.SubmitEnd = contest.SubmitStart.AddHours(theme.SubmitHours);
    contest.Result = contest.SubmitEnd.AddHours(theme.VoteHours());
    // Counted back from the result. A "Daily" theme with 24 hours to submit has its votes from
    // hour 24, its final round from 36 and its result at 42.
    contest.FinalRound = contest.Result.AddHours(-theme.FinalRoundHours());
    return contest;
}

std::optional<Contest> Contests::Find(int64_t id, const DateTime& now) const {
    int64_t round = id / 100;
    // The upper limit also keeps the numbers of records, 1000 times the contest's, within an int:
    // round 10,000 gives about 1,000,099,000 at most.
    if (round < FirstRound || round > 10'000) return std::nullopt;
    for (const Theme& theme : themes_) {
        if (theme.Id != id % 100) continue;
        Contest contest = Round(theme, round);
        if (contest.SubmitStart > now.AddHours(AnnouncedHours)) return std::nullopt;
        return contest;
    }
    return std::nullopt;
}

std::vector<Contest> Contests::In(Phase phase, const DateTime& now) const {
    std::vector<Contest> found;
    for (const Theme& theme : themes_) {
        for (int64_t round = FirstRound;; ++round) {
            Contest contest = Round(theme, round);
            // Later rounds of a theme start later still, so the first one that is too far off ends
            // the search.
            if (contest.SubmitStart > now.AddHours(AnnouncedHours)) break;
            if (contest.At(now) == phase) found.push_back(contest);
        }
    }
    // The themes were searched one after another, so their rounds have to be merged by time.
    // Rounds that end together keep the order of the sheet.
    std::stable_sort(found.begin(), found.end(), [&](const Contest& a, const Contest& b) {
        return phase == Phase::Finished ? a.Result > b.Result : a.Result < b.Result;
    });
    return found;
}

ValueMap Contests::Describe(const Contest& contest, const DateTime& now, std::string_view locale) const {
    const Theme& theme = *contest.Theme;
    const std::string &title = texts_.Of(theme.Title, locale), &description = texts_.Of(theme.Description, locale);
    // A copy, so that what is set for this round doesn't get into the theme.
    ValueMap described = theme.Fields;
    described.Set("ContestId", contest.Id);
    described.Set("ContestType", theme.Type);
    described.Set("Title", title);
    described.Set("ShowDescription", description);
    described.Set("ShortDescription", description);
    // What stands between "/" and "\" is bold in the game.
    described.Set("VoteDescription", Format(texts_.Of("Which look is made for /{0}\\?", locale), title));
    described.Set("SubmitStartTime", WebTime(contest.SubmitStart));
    described.Set("SubmitEndTime", WebTime(contest.SubmitEnd));
    described.Set("EndTimeStamp", int64_t(contest.SubmitEnd.ToUnix()));
    described.Set("final_round_started", now >= contest.FinalRound);
    return described;
}

std::string Contests::TitleWithDay(const Contest& contest, std::string_view locale) const {
    // The pattern of the date is translated too, as languages order day and month differently.
    return texts_.Of(contest.Theme->Title, locale) + " · " + contest.Result.Format(texts_.Of("d MMM", locale));
}

Value Contests::DescribeRequirements(const Contest& contest, std::string_view locale) const {
    ValueList all;
    // Copied on purpose: the sheet has the number of the theme, such as 5, but the game has to
    // find the number of the round, such as 305.
    for (auto requirement : contest.Theme->Requirements) {
        requirement.ContestId = contest.Id;
        requirement.Description = texts_.Of(requirement.Description, locale);
        all.push_back(Convert<DB::ContestRequirement>::To(requirement));
    }
    return all;
}

}  // namespace localserver
