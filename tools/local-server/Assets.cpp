/*
 * Looks files up in a list of folders and turns them into HTTP answers. Get serves the file from
 * the first folder that has it, while Find only names a file and lets a match in a later folder
 * replace an earlier one.
 */
#include "local-server/Assets.h"

#include "engine/base/Text.h"
#include "engine/file/Files.h"

using namespace engine;

namespace localserver {

HttpAnswer Assets::Get(const HttpCall& call, std::string_view name) const {
    for (const std::string& folder : folders_) {
        auto path = Files::Below(folder, name);
        if (path && Files::Exists(*path)) return AnswerWithFile(call, *path);
    }
    return {404};
}

std::string Assets::Find(const std::string& folder, std::string_view ending) const {
    std::string found;
    for (const std::string& base : folders_) {
        std::string below = Files::Join(base, folder);
        std::string last;  // version 10 comes after 9, and has the longer name
        for (const std::string& file : Files::List(below)) {
            // Length decides first, so "a10.json" beats "a9.json" in whichever order they are
            // listed. Among names of equal length the later one in the listing wins.
            if (file.ends_with(ending) && file.size() >= last.size()) last = file;
        }
        if (!last.empty()) found = Files::Join(below, last);
    }
    return found;
}

HttpAnswer AnswerWithFile(const HttpCall& call, const std::string& path) {
    if (!Files::Exists(path)) return {404};
    // Web dates have whole seconds.
    DateTime written = Files::WriteTime(path);
    // Without this cut a file written at 5.4 s would not equal the 5 s that the caller sends back,
    // and it would be sent again in full.
    written = DateTime(written.Ticks() - written.Ticks() % TimeSpan::PerSecond, DateTime::Kind::Utc);
    auto known = DateTime::TryParse(call.Header("If-Modified-Since"));
    HttpAnswer answer;
    answer.Headers = {{"Last-Modified", written.ToHttp()}};
    if (known && written == known->ToUtc()) {
        answer.Status = 304;
        return answer;
    }
    auto extension = ToLower(Files::Extension(path));
    answer.Type = extension == ".jpg"    ? "image/jpeg"
                  : extension == ".png"  ? "image/png"
                  : extension == ".json" ? "application/json; charset=UTF-8"
                                         : "application/octet-stream";
    answer.Body = Files::ReadText(path);
    return answer;
}

}  // namespace localserver
