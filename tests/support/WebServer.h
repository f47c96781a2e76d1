#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "base/String.h"

namespace vantrel {

/// A web server on this machine that does what a test tells it: answers, late or in pieces, cuts off, corrupts, says
/// nothing. One thread for each connection.
class WebServer {
public:
    struct Request {
        std::string Method, Path, Headers, Body;

        /// "" when missing.
        std::string Header(std::string_view name) const;
    };

    /// The client's end of the connection, for answers byte by byte.
    class Connection {
    public:
        /// False once the client has gone.
        bool Send(std::string_view bytes) const;
        /// Until the client closes the connection.
        void AwaitClose() const;
        /// Lets the connection end with a reset in place of an orderly close.
        void Reset() const;

    private:
        friend class WebServer;
        int _socket;
    };

    /// Serves one request; false closes the connection.
    using Handler = std::function<bool(const Request&, const Connection&)>;

    explicit WebServer(Handler handler);
    /// Closes all connections and waits for the handlers.
    ~WebServer();

    /// "http://127.0.0.1:PORT" and the path.
    String Url(std::string_view path = "/") const;
    int Port() const noexcept { return _port; }
    int ConnectionCount() const noexcept { return _connectionCount; }

    /// A whole answer; `headers` are lines that end with "\r\n".
    static std::string Answer(std::string_view body, std::string_view status = "200 OK", std::string_view headers = "");

private:
    void Accept();
    void Serve(int socket);

    const Handler _handler;
    int _listener;
    int _port;
    std::atomic<int> _connectionCount = 0;
    std::mutex _mutex;
    std::vector<int> _sockets;
    std::vector<std::thread> _threads;
    std::thread _accepting;
};

}
