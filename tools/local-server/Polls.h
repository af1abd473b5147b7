// The poll service: small questions for the inbox, from content/server/polls.json. A player sees each until it is
// answered.
#pragma once

#include <mutex>
#include <string>

#include "engine/base/Value.h"
#include "local-server/Translations.h"

namespace localserver {

class Polls {
public:
    Polls(const std::string& content, const std::string& folder);

    // `call` is what follows the service's base address; the form is the body of the request.
    engine::Value Answer(std::string_view call, std::string_view form, const std::string& host,
                         std::string_view locale);

private:
    engine::ValueList questions_;
    Translations texts_;
    std::string file_;
    engine::ValueMap answers_;  // by device, then by poll
    std::mutex lock_;
};

}  // namespace localserver
