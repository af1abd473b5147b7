#include "local-server/LocalServer.h"

#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Json.h"

using namespace engine;

namespace localserver {

namespace {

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
    : options_(std::move(options)), state_(options_.state), assets_(options_.assets) {
    host_ = std::make_unique<HttpHost>(options_.port, [this](const HttpCall& call) { return Answer(call); });
}
LocalServer::~LocalServer() {
    faults_.Set({});
    host_.reset();
}

std::string LocalServer::Address() const {
    return "http://127.0.0.1:" + std::to_string(Port()) + "/";
}

HttpAnswer LocalServer::Answer(const HttpCall& call) {
    if (call.Path == "/control") return AnswerControl(call);
    Fault fault = faults_.Meet(call.Path);
    HttpAnswer answer = fault.Status ? HttpAnswer{fault.Status, R"({"error": "as ordered"})"} : Route(call);
    if (fault.SentBytes >= 0) answer.SentBytes = size_t(fault.SentBytes);
    answer.Headers.emplace_back("Date", state_.Now().ToHttp());
    return answer;
}

HttpAnswer LocalServer::Route(const HttpCall& call) {
    if (call.Path.starts_with(AssetPath)) return assets_.Get(call, call.Path.substr(AssetPath.size()));
    if (call.Path == "/time") return {200, "{}"};
    if (call.Path == "/signin") return SignIn(call);
    return {404, R"({"error": "There is nothing here."})"};
}

HttpAnswer LocalServer::SignIn(const HttpCall& call) const {
    bool known = call.Header("username") == options_.userName && call.Header("password") == options_.password;
    return {200, known ? WriteJson(ValueMap{{"token", state_.Token()}}) : "{}"};
}

HttpAnswer LocalServer::AnswerControl(const HttpCall& call) {
    if (call.Method == "POST") {
        try {
            Control(call.Body);
        } catch (const FormatError& mistake) {
            return {400, WriteJson(ValueMap{{"error", mistake.what()}})};
        }
    }
    ValueMap report{{"Program", "local-server"},
                    {"Time", state_.Now().ToIso()},
                    {"HoursAhead", state_.HoursAhead()},
                    {"Faults", Convert<std::vector<Fault>>::To(faults_.Get())}};
    return {200, WriteJson(report, JsonStyle::Indented) + "\n"};
}

void LocalServer::Control(std::string_view json) {
    Orders orders;
    ReadStrictly(ParseJson(json), orders);
    std::vector<Fault> faults;
    for (const Value& fault : orders.Faults.value_or(ValueList())) ReadStrictly(fault, faults.emplace_back());
    if (orders.HoursAhead) state_.SetHoursAhead(*orders.HoursAhead);
    if (orders.Faults) faults_.Set(std::move(faults));
}

}  // namespace localserver
