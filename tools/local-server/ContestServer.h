// The contest server: every action that the game calls, from the lists of contests to the votes. Arguments come by
// name, from the headers of a call or from its body; each answer is the JSON text that the game reads.
#pragma once

#include <functional>
#include <mutex>

#include "local-server/Entries.h"
#include "local-server/Pictures.h"

namespace localserver {

class ContestServer {
public:
    struct Call {
        std::string Action;
        std::function<std::string(std::string_view)> Argument;  // "" when it is missing
        std::string Host;                                       // as the caller knows it: "127.0.0.1:3737"
    };

    ContestServer(const std::string& content, const std::string& catalogue, const ServerState& state);

    engine::Value Answer(const Call& call);
    const Pictures& PicturesOfPlayers() const { return pictures_; }

private:
    using Action = engine::Value (ContestServer::*)(const Call&);
    static const std::map<std::string, Action, std::less<>>& Actions();

    engine::Value Active(const Call& call);
    engine::Value Upcoming(const Call& call);
    engine::Value Submitted(const Call& call);
    engine::Value ByStatus(const Call& call);
    engine::Value One(const Call& call);
    engine::Value Record(const Call& call);
    engine::Value Finished(const Call& call);
    engine::Value Requirements(const Call& call);
    engine::Value Submit(const Call& call);
    engine::Value VotingList(const Call& call);
    engine::Value VoteOptions(const Call& call);
    engine::Value Vote(const Call& call);
    engine::Value TopTen(const Call& call);
    engine::Value SubmitProfilePicture(const Call& call);

    std::optional<Contest> Asked(const Call& call) const;
    engine::Value List(const Call& call, const std::vector<Contest>& contests) const;
    engine::ValueMap Describe(const Call& call, const Contest& contest, const Entry& entry, size_t total) const;

    const ServerState& state_;
    Contests contests_;
    Wardrobe wardrobe_;
    Entries entries_;
    Pictures pictures_;
    std::mutex lock_;
};

}  // namespace localserver
