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

/// A local web server whose answers a test defines. It can answer late or in pieces, send invalid data, close the
/// connection, or not answer. Each connection has its own thread.
class WebServer {
public:
    struct Request {
        std::string Method, Path, Headers, Body;

        /// Returns the value of a header, or "" if it is missing.
        std::string Header(std::string_view name) const;
    };

    /// Sends data to the client. With this, a test can answer byte by byte.
    class Connection {
    public:
        /// Returns false if the client has closed the connection.
        bool Send(std::string_view bytes) const;
        /// Waits until the client closes the connection. Returns true if it ends with a reset.
        bool AwaitClose() const;
        /// Makes the connection end with a reset instead of a normal close.
        void Reset() const;

    private:
        friend class WebServer;
        int _socket;
    };

    /// Answers one request. Returns false to close the connection.
    using Handler = std::function<bool(const Request&, const Connection&)>;

    explicit WebServer(Handler handler);
    /// Closes all connections and waits for the handlers.
    ~WebServer();

    /// Returns the address of a path: "http://127.0.0.1:PORT/path".
    String Url(std::string_view path = "/") const;
    int Port() const noexcept { return _port; }
    int ConnectionCount() const noexcept { return _connectionCount; }

    /// Returns a complete HTTP answer. Each line in `headers` ends with "\r\n".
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
