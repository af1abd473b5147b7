// The asset host: hands out the files of a few folders as a plain web server does. A game that already has a file is
// told so.
#pragma once

#include "engine/base/DateTime.h"
#include "local-server/HttpHost.h"

namespace localserver {

class Assets {
public:
    explicit Assets(std::vector<std::string> folders) : folders_(std::move(folders)) {}

    // `name` is the path below the host's base; the first folder that has it serves it.
    HttpAnswer Get(const HttpCall& call, std::string_view name) const;
    // The last file below `folder` whose name ends so; empty when there is none.
    std::string Find(const std::string& folder, std::string_view ending) const;

private:
    std::vector<std::string> folders_;
};

// A file as an answer: 304 when the caller has it, 404 when there is none.
HttpAnswer AnswerWithFile(const HttpCall& call, const std::string& path);

}  // namespace localserver
