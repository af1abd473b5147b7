// Everything that the game finds on the net, on one port of this machine: the contest server, the time host, the hosts
// of assets and of players' pictures, and the poll service. ./play starts it beside the game; tests make one of their
// own on a free port.
//
// GET and POST /control tell and change how it behaves:
//
//   {"HoursAhead": 48, "Faults": [{"Path": "/actionVote", "Delay": 3, "Status": 500, "SentBytes": 100, "Times": 1}]}
#pragma once

#include "local-server/Assets.h"
#include "local-server/ContestServer.h"
#include "local-server/Faults.h"
#include "local-server/HttpHost.h"
#include "local-server/Polls.h"
#include "local-server/ServerState.h"

namespace localserver {

struct LocalServerOptions {
    int port = 0;                     // 0: any free one
    std::string state;                // the folder that keeps what players did
    std::vector<std::string> assets;  // the folders that the asset host serves
    std::string userName, password;   // the game's account
};

class LocalServer {
public:
    // Where the asset host's files begin.
    static constexpr std::string_view AssetPath = "/Projects/kvs/kvs/StreamingAssets/";
    static constexpr std::string_view PollPath = "/2.2/poll/";

    explicit LocalServer(LocalServerOptions options);
    ~LocalServer();

    int Port() const { return host_.Port(); }
    std::string Host() const;     // "127.0.0.1:3737"
    std::string Address() const;  // "http://127.0.0.1:3737/"

    // As a POST to /control; throws FormatError for anything that isn't understood.
    void Control(std::string_view json);
    // One of the faults that it was told still has to happen.
    bool AwaitsFault() const;

private:
    HttpAnswer Answer(const HttpCall& call);
    HttpAnswer Route(const HttpCall& call);
    HttpAnswer AnswerControl(const HttpCall& call);
    HttpAnswer SignIn(const HttpCall& call) const;
    HttpAnswer GetAsset(const HttpCall& call, std::string_view name);
    HttpAnswer GetPicture(const HttpCall& call, std::string_view name);
    HttpAnswer Act(const HttpCall& call);

    LocalServerOptions options_;
    ServerState state_;
    Faults faults_;
    Assets assets_;
    ContestServer contests_;
    Polls polls_;
    HttpHost host_;  // last: it calls all the others
};

}  // namespace localserver
