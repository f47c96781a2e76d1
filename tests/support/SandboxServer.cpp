/*
 * Runs a local server as a child process and talks to it over plain HTTP. `Start` forks the server
 * with its standard output on a pipe and waits for the first line there, which is the port that
 * `Url` and `Control` use afterwards. `Stop` forgets the process but keeps the port, so that a
 * later `Start` asks for the same one. Each control request opens its own connection and blocks
 * until the server closes it.
 */
#include "support/SandboxServer.h"

#include <arpa/inet.h>
#include <cerrno>
#include <netinet/in.h>
#include <signal.h>
#include <stdexcept>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <system_error>
#include <unistd.h>

namespace vantrel {
namespace {

/// Closes the descriptor at the end of the block.
class Descriptor {
public:
    explicit Descriptor(int number) : _number(number) {}
    ~Descriptor() { close(_number); }
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;
    operator int() const { return _number; }

private:
    int _number;
};

// Reads `errno`, so nothing may run between the failed call and this one.
[[noreturn]] void Fail(const char* what) { throw std::system_error(errno, std::generic_category(), what); }

// Returns what has arrived so far if the stream ends or fails. `Start` therefore sees an empty
// text if the server ends without a line.
std::string ReadUntil(int descriptor, char end) {
    std::string text;
    char character = 0;
    while (read(descriptor, &character, 1) == 1 && character != end) text += character;
    return text;
}

std::string ReadAll(int descriptor) {
    std::string text;
    char buffer[65536];
    ssize_t count = 0;
    while ((count = read(descriptor, buffer, sizeof buffer)) > 0) text.append(buffer, static_cast<size_t>(count));
    return text;
}

}

SandboxServer::SandboxServer(std::vector<std::string> arguments) : _arguments(std::move(arguments)) { Start(); }

SandboxServer::~SandboxServer() { Stop(); }

void SandboxServer::Start() {
    std::vector<std::string> words = {VANTREL_SOURCE_DIR "/sandbox/server", "--control", "--port",
                                      std::to_string(_port), "--alone", "--time", "today+12h500ms",
                                      // Without pauses before retries, because the clock stands still in many tests.
                                      "--feature", R"(failover:{"t":[5000,10000,15000]})"};
    words.insert(words.end(), _arguments.begin(), _arguments.end());
    // These point into `words`, which must not change from here until `execv`.
    std::vector<char*> pointers;
    for (std::string& word : words) pointers.push_back(word.data());
    pointers.push_back(nullptr);

    int ends[2];
    if (pipe(ends) != 0) Fail("pipe");
    const Descriptor output(ends[0]);
    {
        // The parent's copy of the writing end must close with this block. If it stayed open,
        // `ReadUntil` would wait forever for a server that dies silently.
        const Descriptor input(ends[1]);
        _process = fork();
        if (_process == 0) {
            // This setting survives `execv`. The signal comes when the thread that forked ends, so
            // that thread must outlive the server.
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            dup2(input, STDOUT_FILENO);
            execv(pointers[0], pointers.data());
            // Reached only if `execv` fails. `_exit` skips the exit handlers that the child has
            // inherited from the test program.
            _exit(127);
        }
        if (_process < 0) Fail("fork");
    }
    const std::string port = ReadUntil(output, '\n');
    if (port.empty()) {
        // If the constructor throws, the destructor doesn't run, so the child must be collected
        // here.
        Stop();
        throw std::runtime_error("The sandbox's server doesn't start");
    }
    _port = std::stoi(port);
}

void SandboxServer::Stop() {
    // Lets the destructor follow an explicit `Stop`. It also keeps -1 from `kill`, which would
    // signal every process it may reach.
    if (_process <= 0) return;
    kill(_process, SIGTERM);
    while (waitpid(_process, nullptr, 0) < 0 && errno == EINTR) {
    }
    _process = -1;
}

std::string SandboxServer::Url(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(_port) + path;
}

std::string SandboxServer::Control(const std::string& method, const std::string& name, const std::string& json) const {
    const Descriptor connection(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(_port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    if (connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) Fail("connect");

    // `Connection: close` matters, because `ReadAll` finds the end of the answer only when the
    // server closes the connection.
    const std::string request = method + " /control/" + name +
                                " HTTP/1.1\r\nConnection: close\r\nContent-Length: " + std::to_string(json.size()) +
                                "\r\n\r\n" + json;
    if (send(connection, request.data(), request.size(), MSG_NOSIGNAL) != static_cast<ssize_t>(request.size())) {
        Fail("send");
    }
    const std::string answer = ReadAll(connection);
    const size_t body = answer.find("\r\n\r\n");
    if (body == std::string::npos) throw std::runtime_error("The sandbox's server has gone");
    if (answer.compare(0, 12, "HTTP/1.1 200") != 0) throw std::runtime_error(answer.substr(body + 4));
    return answer.substr(body + 4);
}

}
