/*
 * Serves HTTP on a free port of the local machine and lets a handler write the answers. One thread
 * accepts connections and starts another for each, which cuts the incoming bytes into requests and
 * calls the handler until it returns false or the client leaves. `_mutex` guards the list of open
 * sockets, which the serving threads and the destructor share. The destructor first ends the
 * accepting thread, then the connections, and then waits for their threads.
 */
#include "support/WebServer.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <system_error>

namespace vantrel {

namespace {

int Checked(int result) {
    if (result < 0) throw std::system_error(errno, std::system_category(), "A test's web server");
    return result;
}

/// Reads until `text` has this number of bytes. Returns false if the connection ends before.
bool ReadTo(int socket, std::string& text, size_t size) {
    // May read more than `size` bytes. The surplus stays in `text` and belongs to the next chunk
    // or request.
    while (text.size() < size) {
        char piece[16 * 1024];
        const ssize_t count = recv(socket, piece, sizeof piece, 0);
        if (count <= 0) return false;
        text.append(piece, static_cast<size_t>(count));
    }
    return true;
}

/// Reads a body that is sent in chunks. Returns false if the connection ends before the last chunk.
bool ReadChunked(int socket, std::string& text, std::string& body) {
    for (;;) {
        size_t end;
        while ((end = text.find("\r\n")) == text.npos)
            if (!ReadTo(socket, text, text.size() + 1)) return false;
        // `stoul` stops at the first character that isn't a hexadecimal digit, so the line
        // "1a\r\n" gives 26.
        const size_t size = std::stoul(text, nullptr, 16);
        // Covers the size line, the data and the line break after it. For "5\r\nhello\r\n", `end`
        // is 1 and the chunk takes 1 + 2 + 5 + 2 = 10 bytes.
        if (!ReadTo(socket, text, end + 2 + size + 2)) return false;
        body += text.substr(end + 2, size);
        text.erase(0, end + 2 + size + 2);
        if (size == 0) return true;
    }
}

}

std::string WebServer::Request::Header(std::string_view name) const {
    // The line break in front makes a name match only at the start of a line. The request line
    // comes first in `Headers`, so even the first header has a break before it.
    const std::string start = "\r\n" + std::string(name) + ": ";
    const auto found = std::ranges::search(Headers, start, {}, ::tolower, ::tolower);
    if (found.empty()) return "";
    return {found.end(), std::find(found.end(), Headers.end(), '\r')};
}

bool WebServer::Connection::Send(std::string_view bytes) const {
    while (!bytes.empty()) {
        // `send` may take only a part of the bytes, so the loop goes on with the rest.
        // MSG_NOSIGNAL turns a closed connection into an error, where SIGPIPE would end the test
        // program.
        const ssize_t count = send(_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (count < 0) return false;
        bytes.remove_prefix(static_cast<size_t>(count));
    }
    return true;
}

bool WebServer::Connection::AwaitClose() const {
    char byte;
    ssize_t count;
    // Drops what the client still sends. A result of 0 is a normal close.
    do count = recv(_socket, &byte, 1, 0);
    while (count > 0);
    return count < 0 && errno == ECONNRESET;
}

void WebServer::Connection::Reset() const {
    // With a linger time of 0, closing the socket sends a reset. This happens only when `Serve`
    // closes it, so the handler should return false afterwards.
    const linger atOnce = {1, 0};
    setsockopt(_socket, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
}

WebServer::WebServer(Handler handler) : _handler(std::move(handler)) {
    _listener = Checked(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    Checked(bind(_listener, reinterpret_cast<sockaddr*>(&address), size));
    Checked(listen(_listener, 64));
    // The address was bound with port 0, which lets the system choose a free one. This reads which
    // one it is.
    Checked(getsockname(_listener, reinterpret_cast<sockaddr*>(&address), &size));
    _port = ntohs(address.sin_port);
    // Comes last, because the thread needs the listener, and because an exception above must not
    // meet a running thread.
    _accepting = std::thread(&WebServer::Accept, this);
}

WebServer::~WebServer() {
    // Wakes `accept4`, which then fails and ends `Accept`. After the join, no thread is added to
    // `_threads` any more.
    shutdown(_listener, SHUT_RDWR);
    _accepting.join();
    close(_listener);
    {
        // The lock must be released before the joins below, because each `Serve` needs it to
        // finish.
        const std::lock_guard lock(_mutex);
        for (const int socket : _sockets) shutdown(socket, SHUT_RDWR);
    }
    for (auto& thread : _threads) thread.join();
}

String WebServer::Url(std::string_view path) const {
    return String::Concat({"http://127.0.0.1:", std::to_string(_port), path});
}

std::string WebServer::Answer(std::string_view body, std::string_view status, std::string_view headers) {
    std::string answer = "HTTP/1.1 ";
    answer.append(status).append("\r\nContent-Length: ").append(std::to_string(body.size())).append("\r\n");
    return answer.append(headers).append("\r\n").append(body);
}

void WebServer::Accept() {
    for (;;) {
        const int socket = accept4(_listener, nullptr, nullptr, SOCK_CLOEXEC);
        if (socket < 0) return;
        const int yes = 1;
        // Otherwise the system could hold back small pieces and join them, and a client wouldn't
        // see an answer byte by byte.
        setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        ++_connectionCount;
        const std::lock_guard lock(_mutex);
        _sockets.push_back(socket);
        _threads.emplace_back(&WebServer::Serve, this, socket);
    }
}

void WebServer::Serve(int socket) {
    Connection connection;
    connection._socket = socket;
    // Lives as long as the connection, because a client may send the next request before the
    // answer to this one.
    std::string text;
    for (bool goesOn = true; goesOn;) {
        size_t end;
        while ((end = text.find("\r\n\r\n")) == text.npos)
            // Data that isn't HTTP, such as a greeting of TLS, may have no such end.
            if (!ReadTo(socket, text, text.size() + 1) || !std::isupper(text[0])) break;
        // Either the connection has ended or the data isn't HTTP. Only the latter goes to the
        // handler, as `Headers` without a method, and the connection closes whatever the handler
        // returns.
        if (end == text.npos) {
            if (!text.empty() && !std::isupper(text[0])) _handler({.Headers = text}, connection);
            break;
        }
        Request request;
        // Keeps the line break of the last header, because `Header` reads a value up to '\r'. The
        // empty line is dropped.
        request.Headers = text.substr(0, end + 2);
        text.erase(0, end + 4);
        const size_t method = request.Headers.find(' ');
        request.Method = request.Headers.substr(0, method);
        // In "GET /a HTTP/1.1" the spaces are at 3 and 6, so the path starts at 4 and has 6 - 3 -
        // 1 = 2 characters.
        request.Path = request.Headers.substr(method + 1, request.Headers.find(' ', method + 1) - method - 1);
        if (request.Header("Transfer-Encoding") == "chunked") {
            if (!ReadChunked(socket, text, request.Body)) break;
        } else if (const auto length = request.Header("Content-Length"); !length.empty()) {
            const size_t size = std::stoul(length);
            if (!ReadTo(socket, text, size)) break;
            request.Body = text.substr(0, size);
            text.erase(0, size);
        }
        goesOn = _handler(request, connection);
    }
    // Removing and closing under one lock keeps the destructor from shutting down a number that
    // the system has already given to another file.
    const std::lock_guard lock(_mutex);
    std::erase(_sockets, socket);
    close(socket);
}

}
