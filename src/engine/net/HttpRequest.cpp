/*
 * Sends HTTP requests with libcurl and brings their results back to the main thread. Send checks a
 * request and copies what is needed into an HttpTransfer, which HttpClient's single thread runs
 * together with others on one multi handle. Progress and results return through PostToMain, and
 * HttpRequest::End calls the callback at most once. An abort takes effect on the request at once,
 * while the network thread drops the transfer in its own time.
 */
#include "engine/net/HttpRequest.h"

#include <curl/curl.h>
#include <stdlib.h>

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/run/Threads.h"

namespace engine {

// Indexed by the state's number, so the names must keep the order of HttpState.
const char* HttpStateName(HttpState state) {
    constexpr const char* Names[] = {"Initial", "Queued",  "Processing",         "Finished",
                                     "Error",   "Aborted", "ConnectionTimedOut", "TimedOut"};
    return Names[size_t(state)];
}

std::string HttpResponse::DataAsText() const {
    return Data ? std::string(Data->begin(), Data->end()) : std::string();
}

// Header names are compared without case; of repeated headers the first one counts.
std::optional<std::string> HttpResponse::GetFirstHeaderValue(std::string_view name) const {
    for (auto& [key, value] : Headers) {
        if (EqualsIgnoreCase(key, name)) return value;
    }
    return std::nullopt;
}

// What the network thread works on. It never sees the request itself, whose callbacks belong to the main thread.
struct HttpTransfer {
    std::weak_ptr<HttpRequest> request;  // locked on the main thread only
    // curl's callbacks get a raw pointer. OnData makes a shared one from this for what it posts.
    std::weak_ptr<HttpTransfer> weakSelf;
    CURLU* url = nullptr;
    std::string host;
    curl_slist* headers = nullptr;
    bool post = false, reportProgress = false;
    std::vector<uint8_t> body;
    int priority = 0;
    long connectTimeout = 0, timeout = 0;
    int64_t largestBody = 0;

    std::atomic<bool> started = false, cancelled = false;
    std::atomic<int64_t> done = 0, total = 0;
    // True while a progress report is under way to the main thread, so that they can't pile up.
    std::atomic<bool> progressPosted = false;

    // Filled by the network thread, read on the main thread after the end was posted.
    HttpState state = HttpState::Error;
    std::string error;
    HttpResponse response;

    CURL* easy = nullptr;
    // Stays null until the first piece of the body arrives.
    std::shared_ptr<std::vector<uint8_t>> received;
    bool connected = false, tooLarge = false;
    char reason[CURL_ERROR_SIZE] = "";

    // curl uses the address and the header list without copying them, so they must outlive the
    // running transfer. Release resets the handle before the transfer can go.
    ~HttpTransfer() {
        curl_url_cleanup(url);
        curl_slist_free_all(headers);
    }
};

using TransferPtr = std::shared_ptr<HttpTransfer>;

static std::mutex settingsLock;
static HttpSettings settings;

// Gives a copy, so the network thread works with one consistent set while another thread changes
// it.
HttpSettings GetHttpSettings() {
    std::lock_guard hold(settingsLock);
    return settings;
}
void SetHttpSettings(const HttpSettings& changed) {
    std::lock_guard hold(settingsLock);
    settings = changed;
}

// The one thread that talks to servers. Requests wait here by priority until their host has a connection free.
class HttpClient {
public:
    static HttpClient& Get() {
        static HttpClient client;
        return client;
    }

    void Add(TransferPtr transfer) {
        bool first;
        {
            std::lock_guard hold(lock_);
            first = incoming_.empty();
            incoming_.push_back(std::move(transfer));
        }
        // If the list wasn't empty, an earlier Add has already woken the thread and it hasn't
        // collected the list yet.
        if (first) curl_multi_wakeup(multi_);
    }
    void Cancel(HttpTransfer& transfer) {
        // The order matters: the thread clears someCancelled_ before it looks through the
        // transfers. One marked after that look sets the flag again and gets another pass.
        transfer.cancelled = true;
        someCancelled_ = true;
        curl_multi_wakeup(multi_);
    }
    static void End(const TransferPtr& transfer) {
        PostToMain([transfer] {
            // The request may be gone by now; then the result is dropped.
            auto request = transfer->request.lock();
            if (request) request->End(transfer->state, std::move(transfer->error), std::move(transfer->response));
        });
    }

private:
    HttpClient() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        const char* noProxy = getenv("no_proxy");
        // CURLOPT_NOPROXY replaces the environment's list, so that list is carried over and the
        // local addresses are added to it.
        noProxy_ = std::string(noProxy ? noProxy : "") + ",localhost,127.0.0.1,::1";
        multi_ = curl_multi_init();
        thread_ = std::thread([this] { Work(); });
    }
    ~HttpClient() {
        ending_ = true;
        curl_multi_wakeup(multi_);
        // The thread uses the multi handle up to its last step, so it is joined before the
        // cleanup.
        thread_.join();
        curl_multi_cleanup(multi_);
    }

    // Each round collects new transfers, drops cancelled ones, starts what the limits permit, lets
    // curl work and hands out what has ended.
    void Work() {
        while (!ending_) {
            TakeIncoming();
            if (someCancelled_.exchange(false)) DropCancelled();
            StartWaiting();
            int running = 0;
            curl_multi_perform(multi_, &running);
            bool ended = false;
            int left = 0;
            while (CURLMsg* message = curl_multi_info_read(multi_, &left)) {
                if (message->msg != CURLMSG_DONE) continue;
                HttpTransfer* transfer = nullptr;
                curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
                // Copied now, because the message is no longer valid once Release removes the
                // handle.
                CURLcode result = message->data.result;
                auto at = running_.find(transfer);
                // Keeps the transfer alive after its entry is erased.
                TransferPtr held = std::move(at->second);
                running_.erase(at);
                // Conclude still needs the easy handle, so it precedes Release. End comes last,
                // since the main thread may read the transfer as soon as it is posted.
                Conclude(*held, result);
                Release(*held);
                End(held);
                ended = true;
            }
            // After an end the loop goes round at once, as a waiting transfer may now have room.
            // Otherwise it sleeps until there is network activity, a curl timer, a wakeup or 60
            // seconds have passed.
            if (!ended) curl_multi_poll(multi_, nullptr, 0, 60'000, nullptr);
        }
        // Transfers still running at the end are dropped without a callback.
        for (auto& [key, transfer] : running_) Release(*transfer);
        running_.clear();
        for (CURL* easy : spare_) curl_easy_cleanup(easy);
    }

    void TakeIncoming() {
        std::lock_guard hold(lock_);
        for (auto& transfer : incoming_) {
            if (!transfer->cancelled) waiting_.emplace(transfer->priority, std::move(transfer));
        }
        incoming_.clear();
    }

    // Posts no end, because Abort has already done so. Waiting transfers have no handle and aren't
    // counted in busy_, so only running ones need Release.
    void DropCancelled() {
        std::erase_if(waiting_, [](auto& entry) { return entry.second->cancelled.load(); });
        std::erase_if(running_, [this](auto& entry) {
            if (!entry.second->cancelled) return false;
            Release(*entry.second);
            return true;
        });
    }

    // Goes from high to low priority, equal ones in order of arrival. A transfer whose host is
    // full is passed over: with 2 connections per host and three transfers for host A before one
    // for B, two of A start, the third waits and B still starts.
    void StartWaiting() {
        if (waiting_.empty()) return;
        HttpSettings limits = GetHttpSettings();
        for (auto at = waiting_.begin(); at != waiting_.end() && running_.size() < size_t(limits.connections);) {
            int& busy = busy_[at->second->host];
            if (busy >= limits.connectionsPerHost) {
                ++at;
                continue;
            }
            // Counted down again in Release.
            ++busy;
            TransferPtr transfer = std::move(at->second);
            at = waiting_.erase(at);
            Start(*transfer);
            // This share keeps valid the raw pointers that Start has given to curl.
            running_.emplace(transfer.get(), transfer);
        }
    }

    void Start(HttpTransfer& transfer) {
        // Release has reset the spare handles, so every option is set anew below.
        CURL* easy = spare_.empty() ? curl_easy_init() : spare_.back();
        if (!spare_.empty()) spare_.pop_back();
        transfer.easy = easy;
        transfer.started = true;
        curl_easy_setopt(easy, CURLOPT_PRIVATE, &transfer);
        curl_easy_setopt(easy, CURLOPT_CURLU, transfer.url);
        curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
        // Keeps a redirect from leading to another protocol.
        curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 10L);
        // Keeps curl from using signals for its timeouts, which don't mix with threads.
        curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // an abort doesn't wait for a name server
        curl_easy_setopt(easy, CURLOPT_NOPROXY, noProxy_.c_str());
        curl_easy_setopt(easy, CURLOPT_HTTPHEADER, transfer.headers);
        curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, transfer.reason);
        curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT_MS, transfer.connectTimeout);
        curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, transfer.timeout);
        // Without a total limit a stalled reply would keep its connection for good. It is given up
        // after 30 seconds below 1 byte a second.
        if (transfer.timeout == 0) {
            curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, 1L);
            curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, 30L);
        }
        if (transfer.post) {
            curl_easy_setopt(easy, CURLOPT_POST, 1L);
            // With the size given, the body may contain zero bytes. curl doesn't copy it, so it
            // stays in the transfer.
            curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(transfer.body.size()));
            // A null pointer would make curl ask a read callback for the body, so an empty one is
            // passed as "".
            curl_easy_setopt(easy, CURLOPT_POSTFIELDS, transfer.body.empty() ? "" : (char*)transfer.body.data());
        }
        // Called once the connection stands and before the request goes out, which lets Conclude
        // tell the two kinds of timeout apart.
        curl_easy_setopt(easy, CURLOPT_PREREQFUNCTION, OnConnected);
        curl_easy_setopt(easy, CURLOPT_PREREQDATA, &transfer);
        curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, OnHeader);
        curl_easy_setopt(easy, CURLOPT_HEADERDATA, &transfer);
        curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, OnData);
        curl_easy_setopt(easy, CURLOPT_WRITEDATA, &transfer);
        curl_multi_add_handle(multi_, easy);
    }

    // Undoes Start. The handle leaves the multi handle before it is reset, and the reset makes it
    // forget its pointers into the transfer. The host's last transfer also removes its entry, so
    // busy_ doesn't grow with each host ever asked.
    void Release(HttpTransfer& transfer) {
        curl_multi_remove_handle(multi_, transfer.easy);
        curl_easy_reset(transfer.easy);
        spare_.push_back(std::exchange(transfer.easy, nullptr));
        if (auto host = busy_.find(transfer.host); --host->second == 0) busy_.erase(host);
    }

    // A reply such as 404 is Finished too; the callback has to look at StatusCode. Data is null
    // when no body came.
    static void Conclude(HttpTransfer& transfer, CURLcode result) {
        if (result == CURLE_OK) {
            long status = 0;
            curl_easy_getinfo(transfer.easy, CURLINFO_RESPONSE_CODE, &status);
            transfer.state = HttpState::Finished;
            transfer.response.StatusCode = int(status);
            transfer.response.Data = std::move(transfer.received);
            return;
        }
        // Drops the headers of a reply that broke off.
        transfer.response = {};
        // A refusal by OnData reaches curl only as a failed write, so the real reason is looked at
        // first. Next comes curl's detailed text, then its general one.
        transfer.error = transfer.tooLarge  ? "The reply is larger than allowed."
                         : *transfer.reason ? transfer.reason
                                            : curl_easy_strerror(result);
        // Other failures keep the initial state, Error.
        if (result == CURLE_OPERATION_TIMEDOUT) {
            transfer.state = transfer.connected ? HttpState::TimedOut : HttpState::ConnectionTimedOut;
        }
    }

    static int OnConnected(void* data, char*, char*, int, int) {
        static_cast<HttpTransfer*>(data)->connected = true;
        return CURL_PREREQFUNC_OK;
    }
    // curl passes one whole line at a time. Returning anything but its size would abort the
    // transfer.
    static size_t OnHeader(char* line, size_t, size_t size, void* data) {
        auto& [status, words, headers, body] = static_cast<HttpTransfer*>(data)->response;
        std::string_view text(line, size);
        if (text.starts_with("HTTP/")) {
            headers.clear();  // the reply after a redirect
            // In "HTTP/1.1 404 Not Found" the spaces are at 8 and 12, which leaves "Not Found". A
            // line without a second space gives empty words.
            size_t code = text.find(' '), after = text.find(' ', code + 1);
            words = after == std::string_view::npos ? "" : Trim(text.substr(after));
        } else if (size_t colon = text.find(':'); colon != std::string_view::npos) {
            headers.emplace_back(text.substr(0, colon), Trim(text.substr(colon + 1)));
        }
        return size;
    }
    // Returning less than size aborts the transfer, which is how a body that is too large gets
    // stopped.
    static size_t OnData(char* bytes, size_t, size_t size, void* data) {
        auto& transfer = *static_cast<HttpTransfer*>(data);
        if (size == 0) return 0;
        if (!transfer.received) {
            curl_off_t length = 0;
            curl_easy_getinfo(transfer.easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
            // curl reports -1 for an unknown length, and total is then 0.
            transfer.total = std::max<int64_t>(0, length);
            transfer.received = std::make_shared<std::vector<uint8_t>>();
            if (length <= transfer.largestBody) {
                // The announced length is only a claim, so at most 64 << 20 = 67108864 bytes are
                // reserved ahead. An unknown length reserves just this piece.
                transfer.received->reserve(size_t(std::clamp<int64_t>(length, int64_t(size), 64 << 20)));
            }
        }
        auto& received = *transfer.received;
        // An announced length over the limit fails at the first piece. Without one, the bytes
        // themselves are counted.
        if (std::max(transfer.total.load(), int64_t(received.size() + size)) > transfer.largestBody) {
            transfer.tooLarge = true;
            return 0;
        }
        received.insert(received.end(), bytes, bytes + size);
        transfer.done = int64_t(received.size());
        // While a report is waiting, later pieces post none. It reads the newest numbers when it
        // runs.
        if (transfer.reportProgress && !transfer.progressPosted.exchange(true)) {
            PostToMain([held = transfer.weakSelf.lock()] { ReportProgress(*held); });
        }
        return size;
    }
    static void ReportProgress(HttpTransfer& transfer) {
        // Cleared before the callback, so a piece that arrives during it posts a new report.
        transfer.progressPosted = false;
        auto request = transfer.request.lock();
        if (!request || request->state_ >= HttpState::Finished) return;
        // The copy stays alive even if the callback replaces OnProgress.
        auto progress = request->OnProgress;
        if (progress) progress(*request, transfer.done, transfer.total);
    }

    std::mutex lock_;
    std::vector<TransferPtr> incoming_;
    std::atomic<bool> someCancelled_ = false, ending_ = false;
    CURLM* multi_ = nullptr;
    std::string noProxy_;

    // Of the network thread.
    std::multimap<int, TransferPtr, std::greater<>> waiting_;
    // Keyed by the pointer that curl hands back as CURLINFO_PRIVATE.
    std::unordered_map<HttpTransfer*, TransferPtr> running_;
    std::unordered_map<std::string, int> busy_;
    std::vector<CURL*> spare_;

    std::thread thread_;
};

// Requests on their way hold themselves through this table. It is never destroyed: at the end of the program callbacks
// would reach for things that are gone.
struct OnItsWay {
    std::shared_ptr<HttpRequest> request;
    BackgroundWork awaited;
};
// There is no lock, so Send and End must run on the same thread.
static auto& InFlight() {
    static auto& inFlight = *new std::unordered_map<HttpRequest*, OnItsWay>;
    return inFlight;
}

// Send and the methods that end a request call shared_from_this, which works only when a
// shared_ptr owns the object.
std::shared_ptr<HttpRequest> HttpRequest::Create(std::string uri, HttpMethod method, Finished onFinished) {
    return std::make_shared<HttpRequest>(Key(), std::move(uri), method, std::move(onFinished));
}

HttpRequest::HttpRequest(Key, std::string uri, HttpMethod method, Finished onFinished)
    : uri_(std::move(uri)), method_(method), onFinished_(std::move(onFinished)) {}

HttpRequest::~HttpRequest() = default;

void HttpRequest::AddHeader(std::string name, std::string value) {
    headers_.emplace_back(std::move(name), std::move(value));
}

void HttpRequest::AddField(std::string_view name, std::string_view value) {
    if (!fields_.empty()) fields_ += '&';
    fields_ += EscapeUri(name) + '=' + EscapeUri(value);
}

void HttpRequest::SetBody(std::vector<uint8_t> body) {
    body_ = std::move(body);
}
void HttpRequest::SetBody(std::string_view body) {
    // An empty body still counts as given, and the fields are then left out.
    body_.emplace(body.begin(), body.end());
}

// state_ stays Queued while the transfer runs; Processing is read from the network thread's flag.
HttpState HttpRequest::State() const {
    return state_ == HttpState::Queued && transfer_->started ? HttpState::Processing : state_;
}

// A header that could smuggle further lines into the request, or that has no readable name.
static bool IsSafeHeader(std::string_view name, std::string_view value) {
    // The length is given because the zero would otherwise end the text after two characters.
    static constexpr std::string_view Breaks("\r\n\0", 3);
    return !name.empty() && name.find_first_of(": \t") == std::string_view::npos &&
           name.find_first_of(Breaks) == std::string_view::npos &&
           value.find_first_of(Breaks) == std::string_view::npos;
}

// Works once; later calls do nothing. Errors found here go through EndLater, so the callback
// doesn't run inside Send.
void HttpRequest::Send() {
    if (state_ != HttpState::Initial) return;
    state_ = HttpState::Queued;
    transfer_ = std::make_shared<HttpTransfer>();
    HttpTransfer& transfer = *transfer_;
    // Entered before the checks, so a failed request also lives until End removes it.
    InFlight().emplace(this, OnItsWay{shared_from_this(), {}});

    transfer.url = curl_url();
    CURLUcode parsed = curl_url_set(transfer.url, CURLUPART_URL, uri_.c_str(), CURLU_URLENCODE);
    if (parsed != CURLUE_OK) return EndLater(HttpState::Error, curl_url_strerror(parsed));
    // Builds the key for the connections per host. An https address of host h without a port gives
    // "https/h/443/", the same as with port 443 written out.
    for (CURLUPart part : {CURLUPART_SCHEME, CURLUPART_HOST, CURLUPART_PORT}) {
        char* text = nullptr;
        if (curl_url_get(transfer.url, part, &text, CURLU_DEFAULT_PORT) == CURLUE_OK) transfer.host += text;
        transfer.host += '/';
        curl_free(text);
    }
    if (!transfer.host.starts_with("http/") && !transfer.host.starts_with("https/")) {
        return EndLater(HttpState::Error, "Only http and https addresses can be fetched.");
    }

    // The library adds these by itself unless it is told not to.
    OrderedMap<std::string, bool, IgnoreCaseHash, IgnoreCaseEqual> ownHeaders{{"Accept", false}, {"Expect", false}};
    bool form = !body_ && !fields_.empty();
    // For a form the library's own Content-Type is the right one, so it isn't suppressed.
    if (!form) ownHeaders.Set("Content-Type", false);
    for (auto& [name, value] : headers_) {
        if (!IsSafeHeader(name, value)) return EndLater(HttpState::Error, "A request header can't be sent.");
        ownHeaders.Set(name, true);
        // In curl's notation "Name;" sends a header with an empty value, whereas "Name:" would
        // remove it.
        std::string line = Trim(value).empty() ? name + ";" : name + ": " + value;
        transfer.headers = curl_slist_append(transfer.headers, line.c_str());
    }
    for (auto& [name, given] : ownHeaders) {
        if (!given) transfer.headers = curl_slist_append(transfer.headers, (name + ":").c_str());
    }

    transfer.request = weak_from_this();
    transfer.weakSelf = transfer_;
    transfer.post = method_ == HttpMethod::Post;
    if (body_) {
        transfer.body = std::move(*body_);
    } else {
        // Fields travel as the body, which Start passes on for Post only.
        transfer.body.assign(fields_.begin(), fields_.end());
    }
    // Read once here: a callback set after Send gets no reports.
    transfer.reportProgress = OnProgress != nullptr;
    transfer.priority = Priority;
    // Seconds become whole milliseconds. To curl 0 means its default, so 0.0004 seconds becomes 1
    // and not 0.
    transfer.connectTimeout = std::max(1L, long(ConnectTimeout * 1000));
    transfer.timeout = Timeout > 0 ? std::max(1L, long(Timeout * 1000)) : 0;
    transfer.largestBody = LargestBody;
    // From here on the network thread works on the transfer, so it has to be complete.
    HttpClient::Get().Add(transfer_);
}

void HttpRequest::Abort() {
    if (state_ >= HttpState::Finished) return;
    // This includes transfers that are already running. A request never sent has no transfer to
    // cancel.
    if (state_ == HttpState::Queued) HttpClient::Get().Cancel(*transfer_);
    EndLater(HttpState::Aborted, "The request was aborted.");
}

void HttpRequest::EndLater(HttpState state, std::string error) {
    state_ = state;
    error_ = std::move(error);
    // The posted call holds the request, so it lives until its callback has run.
    PostToMain([self = shared_from_this()] { self->End(self->state_, std::move(self->error_), {}); });
}

void HttpRequest::End(HttpState state, std::string error, HttpResponse response) {
    // A result that was on its way when the request was aborted is dropped: state_ is Aborted and
    // Finished differs from it. The end posted by EndLater carries the same state and passes.
    if (ended_ || (state_ >= HttpState::Finished && state != state_)) return;
    // The table may hold the last reference, and erasing it would destroy this object in the
    // middle of the method.
    auto self = shared_from_this();
    state_ = state;
    error_ = std::move(error);
    response_ = std::move(response);
    ended_ = true;
    InFlight().erase(this);
    // Moved out so that it is released after the call. A callback that captured its own request
    // would otherwise keep both alive.
    auto onFinished = std::move(onFinished_);
    onFinished_ = nullptr;
    OnProgress = nullptr;
    if (onFinished) onFinished(*this, response_);
}

}  // namespace engine
