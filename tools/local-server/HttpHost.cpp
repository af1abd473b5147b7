/*
 * Answers HTTP requests on the loopback address by calling one function. The constructor binds the
 * port, so a taken one shows at once, and Start then listens on a thread of its own. A handler of
 * the library sees only request and response, so the byte limit of an answer reaches the socket
 * through a thread-local pointer to the connection. Stopping shuts the open sockets first, which
 * frees the threads that are blocked on them, and joins the listening thread afterwards.
 */
#include "local-server/HttpHost.h"

#include <httplib.h>

#include <algorithm>
#include <set>

#include "engine/base/Log.h"

using namespace engine;

namespace localserver {

namespace {

constexpr size_t LargestBody = 32 << 20;
constexpr size_t Threads = 48;  // a connection keeps its thread until it is closed

class Connection : public httplib::Stream {
public:
    explicit Connection(int socket) : socket_(socket) {}

    // Bytes that may still go out, headers included. Whole means no limit and is not counted down.
    size_t MaySend = HttpAnswer::Whole;

    // No timeout is kept here: a read blocks in recv until data comes or the socket is shut down,
    // which is what Stop relies on.
    bool is_readable() const override { return true; }
    bool is_writable() const override { return true; }
    ssize_t read(char* to, size_t size) override {
        // Refilled only when used up, so a read may give less than was asked for. 0 (the other
        // side closed) and negative results go to the library as they are.
        if (at_ == end_) {
            ssize_t got = recv(socket_, received_, sizeof received_, 0);
            if (got <= 0) return got;
            at_ = 0;
            end_ = size_t(got);
        }
        size = std::min(size, end_ - at_);
        std::copy_n(received_ + at_, size, to);
        at_ += size;
        return ssize_t(size);
    }
    ssize_t write(const char* data, size_t size) override {
        // With 100 bytes left, a write of 250 sends 100, shuts the connection and fails. A write
        // of just 100 succeeds, and the next one with any bytes ends the connection.
        size_t allowed = std::min(size, MaySend);
        for (size_t done = 0; done < allowed;) {
            // Without MSG_NOSIGNAL, a client that has hung up would end the whole program with
            // SIGPIPE.
            ssize_t sent = send(socket_, data + done, allowed - done, MSG_NOSIGNAL);
            if (sent <= 0) return -1;
            done += size_t(sent);
        }
        if (MaySend != HttpAnswer::Whole) MaySend -= allowed;
        if (allowed == size) return ssize_t(size);
        shutdown(socket_, SHUT_RDWR);
        return -1;
    }
    void get_remote_ip_and_port(std::string&, int&) const override {}
    void get_local_ip_and_port(std::string&, int&) const override {}
    socket_t socket() const override { return socket_; }

private:
    int socket_;
    char received_[16 << 10];
    size_t at_ = 0, end_ = 0;
};

// Set by process_and_close_socket and read by Handle, which the library calls on the same thread.
thread_local Connection* served = nullptr;

}  // namespace

class HttpHost::Server : public httplib::Server {
public:
    Server() {
        new_task_queue = [] { return new httplib::ThreadPool(Threads); };
        // The library would share the port with a second server, which then gets every other request.
        set_socket_options([](socket_t socket) {
            int on = 1;
            setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        });
        set_tcp_nodelay(true);
        set_payload_max_length(LargestBody);
        auto handle = [this](const httplib::Request& request, httplib::Response& response) {
            Handle(request, response);
        };
        // The class matches line breaks too, which a dot would not.
        Get(R"([\s\S]*)", handle);
        Post(R"([\s\S]*)", handle);
    }

    void Start(Answerer answer) {
        answer_ = std::move(answer);
        thread_ = std::thread([this] { listen_after_bind(); });
        while (!is_running()) std::this_thread::yield();
    }
    void Stop() {
        // Not joinable means that Start was never called, so there is nothing to end.
        if (!thread_.joinable()) return;
        {
            std::lock_guard hold(lock_);
            stopping_ = true;
            for (int socket : open_) shutdown(socket, SHUT_RDWR);
        }
        stop();
        thread_.join();
    }

private:
    void Handle(const httplib::Request& request, httplib::Response& response) {
        HttpCall call{request.method == "HEAD" ? "GET" : request.method, request.path, request.body, {}};
        for (auto& [name, value] : request.headers) call.Headers.Set(name, value);
        HttpAnswer answer;
        try {
            answer = answer_(call);
        } catch (const std::exception& failure) {
            Log::Error(call.Path + ": " + failure.what());
            answer = {500, R"({"error": "The server failed; its log says why."})"};
        }
        // The library writes the answer after this method returns, so the limit holds from its
        // first byte. It is set for each request, as the connection may serve several.
        served->MaySend = answer.SentBytes;
        response.status = answer.Status;
        for (auto& [name, value] : answer.Headers) response.set_header(name, value);
        if (!answer.Body.empty()) response.set_content(answer.Body, answer.Type);
    }

    // In place of the library's own, which makes a stopped server wait for its idle clients.
    bool process_and_close_socket(socket_t socket) override {
        {
            std::lock_guard hold(lock_);
            // A connection that was still queued when Stop went through the open ones is shut here
            // instead.
            if (stopping_) shutdown(socket, SHUT_RDWR);
            open_.insert(socket);
        }
        auto connection = std::make_unique<Connection>(socket);
        served = connection.get();
        bool closed = false;
        while (!closed && process_request(*connection, false, closed, nullptr)) {
        }
        // Taken out and closed under one lock: otherwise Stop could shut down a number that the
        // system has already given to another socket.
        std::lock_guard hold(lock_);
        open_.erase(socket);
        shutdown(socket, SHUT_RDWR);
        close(socket);
        return true;
    }

    Answerer answer_;
    std::thread thread_;
    std::mutex lock_;
    std::set<int> open_;
    bool stopping_ = false;
};

HttpHost::HttpHost(int port) : server_(std::make_unique<Server>()), port_(port) {
    const char* loopback = "127.0.0.1";
    if (port == 0) {
        port_ = server_->bind_to_any_port(loopback);
    } else if (!server_->bind_to_port(loopback, port)) {
        port_ = -1;
    }
    if (port_ < 0) throw PortInUseError("Port " + std::to_string(port) + " is in use");
}
void HttpHost::Start(Answerer answer) {
    server_->Start(std::move(answer));
}
HttpHost::~HttpHost() {
    server_->Stop();
}

std::string HttpHost::Ask(int port, const std::string& path) {
    auto answer = httplib::Client("127.0.0.1", port).Get(path);
    return answer ? answer->body : "";
}

}  // namespace localserver
