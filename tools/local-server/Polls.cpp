/*
 * Answers the calls of the poll service from two JSON files: the questions, read once, and the
 * answers, which are written back after each response. A device first asks for its open polls, and
 * a later response names one of them by id and takes it off that device's list. One lock covers a
 * whole call, the writing of the file included.
 */
#include "local-server/Polls.h"

#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"

using namespace engine;

namespace localserver {

namespace {

constexpr size_t LongestText = 200;

// Undoes the encoding of web forms: "a%20b" and "a+b" both give "a b". A "%" with fewer than two
// characters behind it stays as it is.
std::string Unescape(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        unsigned byte = 0;
        if (text[i] == '%' && i + 2 < text.size() && sscanf(std::string(text.substr(i + 1, 2)).c_str(), "%2x", &byte)) {
            plain += char(byte);
            i += 2;
        } else {
            plain += text[i] == '+' ? ' ' : text[i];
        }
    }
    return plain;
}
// Splits before it decodes, so that an encoded "&" or "=" inside a value can't end it. The first
// field of that name counts, and its decoded text is cut to LongestText bytes. A missing field and
// an empty one look the same to the caller.
std::string Field(std::string_view form, std::string_view name) {
    for (const std::string& field : Split(form, "&")) {
        size_t equals = field.find('=');
        if (equals != std::string::npos && Unescape(field.substr(0, equals)) == name) {
            return Unescape(field.substr(equals + 1)).substr(0, LongestText);
        }
    }
    return "";
}

}  // namespace

Polls::Polls(const std::string& content, const std::string& folder)
    : texts_(content), file_(Files::Join(folder, "polls.json")) {
    Value questions = ReadJsonFile(Files::Join(content, "server/polls.json"));
    if (questions.List()) questions_ = std::move(*questions.List());
    // A missing or unreadable file just means that nobody has answered yet.
    auto answers = Files::Exists(file_) ? TryParseJson(Files::ReadText(file_)) : std::nullopt;
    if (answers && answers->Map()) answers_ = std::move(*answers->Map());
}

Value Polls::Answer(std::string_view call, std::string_view form, const std::string& host, std::string_view locale) {
    std::lock_guard hold(lock_);
    std::string device = Field(form, "deviceId");
    const ValueMap refused{{"status", "1"}};
    if (device.empty()) return refused;
    // This points into answers_, so the lock must be held for as long as it is used. It is null
    // for a device without answers.
    Value* given = answers_.Find(device);
    auto isAnswered = [&](const std::string& poll) { return given && given->Map() && given->Map()->Contains(poll); };

    if (call == "registerSession.json") {
        return ValueMap{{"status", "0"}, {"app", ValueMap{{"sessionId", NewGuid()}, {"userId", device}}}};
    }
    if (call == "smartget.json") {
        ValueList polls;
        for (const Value& question : questions_) {
            // The id is taken before Translate changes the texts in place, so the token and the
            // check for answers use it as the questions have it.
            std::string id = question.Map()->At("pollId").ToText();
            if (isAnswered(id)) continue;
            Value asked = question;
            texts_.Translate(asked, locale);
            ValueMap& poll = *asked.Map();
            poll.Set("pollToken", id);
            poll.Set("appId", Field(form, "appId"));
            poll.Set("userId", device);
            poll.Set("userType", Field(form, "userType"));
            if (Value* pictures = poll.Find("choiceImageUrl")) {
                for (auto& [choice, address] : *pictures->Map()) address = Replace(address.ToText(), "HOST", host);
            }
            polls.push_back(ValueMap{{"PollRequest", std::move(asked)}});
        }
        return ValueMap{{"status", "0"}, {"polls", std::move(polls)}};
    }
    for (const Value& question : questions_) {
        std::string id = question.Map()->At("pollId").ToText();
        if (call != "response/" + id + ".json") continue;
        // A device gets its entry with its first answer, not when it merely asks for polls.
        if (!given) given = &(answers_[device] = ValueMap());
        given->Map()->Set(id, Field(form, "response"));
        Files::Write(file_, WriteJson(answers_, JsonStyle::Indented));
        return ValueMap{{"status", "0"}};
    }
    return refused;
}

}  // namespace localserver
