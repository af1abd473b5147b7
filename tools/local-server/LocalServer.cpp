/*
 * Routes each request by its path to assets, pictures, sign-in, polls or contest actions, and lets
 * the ordered faults spoil the answers on the way. Answer comes first for every call: it serves
 * /control itself, then meets a fault, then asks Route, and stamps the result with the server's
 * own time. Control changes the clock and the faults while requests are running.
 */
#include "local-server/LocalServer.h"

#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/file/Json.h"

using namespace engine;

namespace localserver {

namespace {

// A member that is missing stays empty and leaves its setting as it was. The faults stay plain
// values here so that each can be read as strictly as the orders themselves.
struct Orders {
    DESCRIBED(Orders)
    std::optional<double> HoursAhead;
    std::optional<ValueList> Faults;
};
void Orders::Describe(TypeBuilder<Orders>& type) {
    FIELDS(HoursAhead, Faults);
}

// People write these: a slip must not pass for an order.
template <class T>
void ReadStrictly(const Value& value, T& record) {
    if (!value.Map()) throw FormatError("An object is missing, as {\"HoursAhead\": 48}");
    for (auto& [name, member] : *value.Map()) {
        if (!TypeOf<T>().Set(&record, name, member)) {
            throw FormatError("\"" + name + "\" is unknown or has a value that does not fit");
        }
    }
}

}  // namespace

LocalServer::LocalServer(LocalServerOptions options)
    : options_(std::move(options)),
      state_(options_.state),
      assets_(options_.assets),
      contests_(Content::Folder(), assets_.Find("appdb", "/app.db"), state_),
      polls_(Content::Folder(), options_.state),
      host_(options_.port) {
    host_.Start([this](const HttpCall& call) { return Answer(call); });
}
LocalServer::~LocalServer() {
    // The host is destroyed after this and waits for its threads; one that sat in a long delay
    // would hold it up.
    faults_.Set({});  // nobody waits any longer
}

std::string LocalServer::Host() const {
    return "127.0.0.1:" + std::to_string(Port());
}
std::string LocalServer::Address() const {
    return "http://" + Host() + "/";
}

HttpAnswer LocalServer::Answer(const HttpCall& call) {
    // Before the faults are met, so that a fault for all paths can still be taken back.
    if (call.Path == "/control") return AnswerControl(call);
    Fault fault = faults_.Meet(call.Path);
    // An ordered status skips Route, so a vote doesn't count. With SentBytes alone the request
    // takes effect and only its answer is cut.
    HttpAnswer answer = fault.Status ? HttpAnswer{fault.Status, R"({"error": "as ordered"})"} : Route(call);
    if (fault.SentBytes >= 0) answer.SentBytes = size_t(fault.SentBytes);
    answer.Headers.emplace_back("Date", state_.Now().ToHttp());
    return answer;
}

HttpAnswer LocalServer::Route(const HttpCall& call) {
    if (call.Path.starts_with(AssetPath)) return GetAsset(call, call.Path.substr(AssetPath.size()));
    if (call.Path.starts_with("/kvs/")) return GetPicture(call, call.Path.substr(1));
    // The time itself is in the Date header, which Answer adds.
    if (call.Path == "/time") return {200, "{}"};
    if (call.Path == "/signin") return SignIn(call);
    if (call.Path.starts_with(PollPath)) {
        return {200, WriteJson(polls_.Answer(call.Path.substr(PollPath.size()), call.Body, "http://" + Host(),
                                             call.Header("Accept-Language")))};
    }
    if (call.Path.starts_with("/action")) return Act(call);
    return {404, R"({"error": "There is nothing here."})"};
}

HttpAnswer LocalServer::GetAsset(const HttpCall& call, std::string_view name) {
    if (name.starts_with("kvs/")) return GetPicture(call, name);
    HttpAnswer answer = assets_.Get(call, name);
    // All rounds of a contest share the pictures of its theme.
    size_t number = name.rfind('/') + 1;
    // If 312.png is missing, 312 % 100 gives 12 and 12.png is tried with the same ending. Numbers
    // up to 100 are left alone.
    if (answer.Status == 404 && name.starts_with("Images/2x/Contest/")) {
        auto contest = ReadInt(name.substr(number, name.find('.', number) - number));
        if (contest && *contest > 100) {
            std::string file(name.substr(std::min(name.size(), name.find('.', number))));
            answer = assets_.Get(call, std::string(name.substr(0, number)) + std::to_string(*contest % 100) + file);
        }
    }
    return answer;
}
HttpAnswer LocalServer::GetPicture(const HttpCall& call, std::string_view name) {
    auto shown = Pictures::Read(name);
    if (!shown) return {404};
    // A photo among the assets, kept by theme, goes before the file that a player sent in; only a
    // 404 leads on to the latter.
    HttpAnswer photo = assets_.Get(call, Pictures::PhotoName(shown->PlayerId, shown->Contest % 100));
    return photo.Status == 404 ? AnswerWithFile(call, contests_.PicturesOfPlayers().File(name)) : photo;
}

HttpAnswer LocalServer::Act(const HttpCall& call) {
    if (call.Header("Authorization") != state_.Token()) return {401, R"({"error": "Sign in first."})"};
    std::optional<Value> body;
    if (call.Method == "POST") body = TryParseJson(call.Body);
    // A member of the JSON body wins over a header of the same name. For a GET, or a body that is
    // no JSON object, only the headers count.
    auto argument = [&](std::string_view name) {
        const Value* member = body && body->Map() ? body->Map()->Find(name) : nullptr;
        return member ? JsonAsText(*member) : call.Header(name);
    };
    return {200, WriteJson(contests_.Answer({call.Path.substr(1), argument, Host()}))};
}

HttpAnswer LocalServer::SignIn(const HttpCall& call) const {
    bool known = call.Header("username") == options_.userName && call.Header("password") == options_.password;
    // A wrong name or password also gets status 200; only the missing token tells.
    return {200, known ? WriteJson(ValueMap{{"token", state_.Token()}}) : "{}"};
}

HttpAnswer LocalServer::AnswerControl(const HttpCall& call) {
    // A POST is carried out first and then gets the same report as a GET, so the sender sees the
    // new state.
    if (call.Method == "POST") {
        try {
            Control(call.Body);
        } catch (const FormatError& mistake) {
            return {400, WriteJson(ValueMap{{"error", mistake.what()}})};
        }
    }
    // Main.cpp looks for this program name to tell whether one of these servers holds the port.
    ValueMap report{{"Program", "local-server"},
                    {"Time", state_.Now().ToIso()},
                    {"HoursAhead", state_.HoursAhead()},
                    {"Faults", Convert<std::vector<Fault>>::To(faults_.Get())}};
    return {200, WriteJson(report, JsonStyle::Indented) + "\n"};
}

bool LocalServer::AwaitsFault() const {
    auto faults = faults_.Get();
    // Faults without a limit have Times -1 and count as well, so with one of them this stays true
    // until the list is replaced.
    return std::any_of(faults.begin(), faults.end(), [](const Fault& fault) { return fault.Times != 0; });
}

void LocalServer::Control(std::string_view json) {
    Orders orders;
    ReadStrictly(ParseJson(json), orders);
    std::vector<Fault> faults;
    // Everything is read before anything is changed: a slip in the second fault leaves the clock
    // and the old faults alone. An empty list clears the faults, a missing one keeps them.
    for (const Value& fault : orders.Faults.value_or(ValueList())) ReadStrictly(fault, faults.emplace_back());
    if (orders.HoursAhead) state_.SetHoursAhead(*orders.HoursAhead);
    if (orders.Faults) faults_.Set(std::move(faults));
}

}  // namespace localserver
