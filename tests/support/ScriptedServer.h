// A web server on loopback that says exactly what its script says, also what no proper server would: for tests and
// measurements of everything that loads. Each connection has a thread of its own.
#pragma once

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <mutex>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

class ScriptedServer {
public:
    class Connection {
    public:
        void Say(std::string_view text) const {
            while (!text.empty()) {
                ssize_t sent = send(socket_, text.data(), text.size(), MSG_NOSIGNAL);
                if (sent <= 0) return;
                text.remove_prefix(size_t(sent));
            }
        }
        void Answer(std::string_view status, std::string_view headers, std::string_view body) const {
            std::string reply("HTTP/1.1 ");
            reply.append(status).append("\r\n").append(headers);
            reply.append("Content-Length: ").append(std::to_string(body.size())).append("\r\n\r\n").append(body);
            Say(reply);
        }
        // Says nothing more until the other side gives up.
        void WaitForHangUp() const {
            char ignored[256];
            while (recv(socket_, ignored, sizeof ignored, 0) > 0) {
            }
        }

    private:
        friend class ScriptedServer;
        int socket_;
    };
    // Answers one request, given as its path and its whole text; false closes the connection.
    using Script = std::function<bool(const Connection&, const std::string& path, const std::string& request)>;

    explicit ScriptedServer(Script script) : script_(std::move(script)), listener_(Listen(256, port_)) {
        acceptor_ = std::thread([this] { Accept(); });
    }
    ~ScriptedServer() {
        shutdown(listener_, SHUT_RDWR);
        acceptor_.join();
        close(listener_);
        for (int socket : sockets_) shutdown(socket, SHUT_RDWR);
        for (auto& thread : threads_) thread.join();
        for (int socket : sockets_) close(socket);
    }

    std::string Url(std::string_view path) const { return Address(port_) + std::string(path); }
    static std::string Address(int port) { return "http://127.0.0.1:" + std::to_string(port); }

    // A listening socket on any free port; nobody accepts what connects to it.
    static int Listen(int backlog, int& port) {
        int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        if (bind(listener, (sockaddr*)&address, size) != 0 || listen(listener, backlog) != 0 ||
            getsockname(listener, (sockaddr*)&address, &size) != 0) {
            throw std::runtime_error("no port for the test's server");
        }
        port = ntohs(address.sin_port);
        return listener;
    }

private:
    void Accept() {
        while (true) {
            int socket = accept(listener_, nullptr, nullptr);
            if (socket < 0) return;
            int on = 1;
            setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
            sockets_.push_back(socket);
            threads_.emplace_back([this, socket] { Serve(socket); });
        }
    }
    void Serve(int socket) {
        Connection connection;
        connection.socket_ = socket;
        std::string received;
        char piece[4096];
        while (true) {
            size_t end;
            while ((end = RequestEnd(received)) == std::string::npos) {
                ssize_t got = recv(socket, piece, sizeof piece, 0);
                if (got <= 0) return;
                received.append(piece, size_t(got));
            }
            std::string request = received.substr(0, end);
            received.erase(0, end);
            size_t from = request.find(' ') + 1;
            if (script_(connection, request.substr(from, request.find(' ', from) - from), request)) continue;
            shutdown(socket, SHUT_RDWR);
            return;
        }
    }
    static size_t RequestEnd(const std::string& received) {
        size_t end = received.find("\r\n\r\n");
        if (end == std::string::npos) return end;
        size_t length = received.find("Content-Length: ");
        end += 4 + (length < end ? std::stoul(received.substr(length + 16, 12)) : 0);
        return end <= received.size() ? end : std::string::npos;
    }

    Script script_;
    int port_ = 0, listener_;
    std::thread acceptor_;
    std::vector<int> sockets_;  // both lists belong to the acceptor until it has ended
    std::vector<std::thread> threads_;
};
