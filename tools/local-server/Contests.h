// The calendar of contests. The designers' sheets name the themes; each theme is held again and again, in the rhythm
// that content/server/contests.json gives its kind, so that there is always something to enter, to vote on and to look
// back at. The number of a contest is 100 times its round and the number of its theme: 305 is theme 5 in round 3.
// Rounds begin with the second, as the game knows nothing about the looks of contests below 135.
#pragma once

#include <string>
#include <vector>

#include "data/ContestRequirement.h"
#include "data/DataServices.h"
#include "engine/base/DateTime.h"
#include "engine/base/Value.h"
#include "local-server/Translations.h"

namespace localserver {

// The numbers are those of "status_code".
enum class Phase { Upcoming = 0, Submit = 1, FirstRound = 2, FinalRound = 3, Finished = 4 };

struct Theme {
    int Id = 0;
    std::string Title, Type, Description;
    engine::ValueMap Fields;  // of every contest of this theme, by the names that the game reads
    std::vector<DB::ContestRequirement> Requirements;
    std::vector<int> Style, Colours, Without;  // how rivals dress: tags that suit the theme, categories that don't

    double SubmitHours = 0;
    double EveryHours = 0;     // from one round to the next
    double BeganHoursAgo = 0;  // when the server was started for the first time
    double VoteHours() const { return Type == "Daily" ? 18 : 48; }
    double FinalRoundHours() const { return Type == "Daily" ? 6 : 12; }
};

struct Contest {
    int Id = 0;
    const localserver::Theme* Theme = nullptr;
    engine::DateTime SubmitStart, SubmitEnd, FinalRound, Result;

    Phase At(const engine::DateTime& now) const;
};

class Contests {
public:
    // `content` is the game's content folder.
    Contests(const std::string& content, const engine::DateTime& begun);

    const std::vector<Theme>& Themes() const { return themes_; }
    // None when it isn't announced yet.
    std::optional<Contest> Find(int64_t id, const engine::DateTime& now) const;
    // In the order in which they end; finished ones begin with the latest.
    std::vector<Contest> In(Phase phase, const engine::DateTime& now) const;

    // As the game reads them, in the language of `locale` ("zh-TW").
    engine::ValueMap Describe(const Contest& contest, const engine::DateTime& now, std::string_view locale) const;
    // For the list of past rounds, of which the same theme may have several, and one that is just running.
    std::string TitleWithDay(const Contest& contest, std::string_view locale) const;
    engine::Value DescribeRequirements(const Contest& contest, std::string_view locale) const;

private:
    static constexpr int FirstRound = 2;

    Contest Round(const Theme& theme, int64_t round) const;

    engine::DateTime begun_;
    std::vector<Theme> themes_;
    Translations texts_;
};

}  // namespace localserver
