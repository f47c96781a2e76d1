#include "app/LocalServer.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <thread>
#include <utility>

#include "base/Exception.h"
#include "base/Guid.h"
#include "base/Number.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "core/StaticEvent.h"
#include "net/CmdErrorMessage.h"
#include "platform/crashes/DesktopCrashReports.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/text/Localized.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("LocalServer");

/// The shortest time between two starts of the server. If a server ends sooner, the next one would probably end just as
/// quickly, so it isn't started before this time is over.
static const TimeSpan ShortestRun = TimeSpan::FromSeconds(5);
static const TimeSpan StartTimeout = TimeSpan::FromMinutes(1);
/// The time that each frame waits for a server that is starting. Tests need this wait: their frames take hardly any
/// real time, but advance the clock. Without it, `StartTimeout` would be over before the server has started.
static constexpr int WaitInFrame = 10;  // milliseconds
/// The time in which the server must react at the end, and the time that it then has for saving the game. After that,
/// End() kills it.
static constexpr int StopTimeout = 3000, SaveTimeout = 60'000;  // milliseconds

/// The server reports problems with the saved game by writing a word to its output. Returns the key of the text that
/// explains this problem to the player, or null for other lines.
static String TextOf(std::string_view word) {
    if (word == "used") return "globalApp-savedGame-used";              // another server has opened the file
    if (word == "restored") return "globalApp-savedGame-restored";      // damaged, so a backup was loaded
    if (word == "unreadable") return "globalApp-savedGame-unreadable";  // can't be read at the moment
    if (word == "outdated") return "globalApp-savedGame-outdated";      // maybe made by a newer version of the game
    if (word == "closed") return "globalApp-savedGame-closed";          // the second world's file can't be read
    if (word == "lost") return "globalApp-savedGame-lost";              // all copies are damaged, so a new game began
    if (word == "separate") return "globalApp-savedGame-separate";  // another computer has used it at the same time
    if (word == "full") return "model-logic-errorManager-diskFull";             // can't be saved, the disk is full
    if (word == "unsaved") return "model-logic-errorManager-filesUnavailable";  // can't be saved for another reason
    return nullptr;
}

/// Returns how a process has ended. `status` comes from waitpid().
static String DescribeEnd(int status) {
    return WIFSIGNALED(status) ? Format("signal {0}", WTERMSIG(status)) : Format("exit code {0}", WEXITSTATUS(status));
}

/// Opens a free port for the server and starts the server. Only programs on this machine can reach the port.
LocalServer::LocalServer(const String& stateFile, bool isGrown)
    : _stateFile(stateFile),
      _isGrown(isGrown),
      _listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)),
      _secret(Guid::NewGuid().ToString()) {
    sockaddr_in place = {};  // port 0, so the system selects a free one
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof place;
    auto* address = reinterpret_cast<sockaddr*>(&place);
    if (bind(_listener.Number, address, size) != 0 || listen(_listener.Number, SOMAXCONN) != 0 ||
        getsockname(_listener.Number, address, &size) != 0)
        throw IOException("No port for the game server");
    _address = "http://127.0.0.1:" + ToString(ntohs(place.sin_port)) + "/" + _secret;
    Start();
}

LocalServer::~LocalServer() {
    End();
    close(_output);
}

/// Starts the server in its own process. The server only answers requests whose path begins with `_secret`. It reads
/// this secret from its standard input, and reports on its standard output when it is ready.
void LocalServer::Start() {
    int input[2], output[2];
    if (pipe2(output, O_CLOEXEC) != 0 || pipe2(input, O_CLOEXEC) != 0)
        throw IOException("No pipe for the game server");
    const auto line = _secret + "\n";
    if (write(input[1], line.CStr(), line.View().size()) < 0)
        throw IOException("The game server can't get its secret");
    close(input[1]);
    close(std::exchange(_output, output[0]));
    fcntl(_output, F_SETFL, O_NONBLOCK);
    _startedAt = System::Clock().Elapsed();
    // Convert the socket's number before fork(), because the new process must not allocate memory.
    const auto listener = ToString(_listener.Number);
    const pid_t client = getpid();
    _process = fork();
    if (_process == 0) BecomeServer(input[0], output[1], listener, client);
    close(input[0]);
    close(output[1]);
}

/// Called in the new process, which becomes the server. It inherits the listening socket. `input` and `output` become
/// its standard input and output. `client` is the process of this program.
void LocalServer::BecomeServer(int input, int output, const String& listener, pid_t client) const {
    // Ctrl-C ends all processes of a group. The server gets its own group, because the client still sends it the
    // player's last actions after Ctrl-C.
    setpgid(0, 0);
    prctl(PR_SET_PDEATHSIG, SIGTERM);  // if the client crashes, the server ends too
    if (getppid() != client) _exit(1);  // the client has already ended
    dup2(input, STDIN_FILENO);
    dup2(output, STDOUT_FILENO);
    SendErrorsToLogFile();
    fcntl(_listener.Number, F_SETFD, 0);  // lets the server inherit the listening socket
    // "--secret" makes the server read the secret from its standard input. "--frontier" adds the second world.
    const char* const lastOption = _isGrown ? nullptr : "--beginner";  // null ends the list of options
    execl("sandbox/server", "sandbox/server", "--listener", listener.CStr(), "--state", _stateFile.CStr(), "--secret",
          "--frontier", lastOption, nullptr);
    _exit(127);  // the server couldn't be started
}

void LocalServer::Update(bool canShowMessages) {
    if (_isStarting) return AwaitStart();
    if (!_failure.IsNull()) return;
    while (const auto line = ReadLine())
        if (const auto text = TextOf(*line); !text.IsNull()) _unshownText = text;
    if (canShowMessages && !_unshownText.IsNull()) {
        GlobalEventHttpCmdError event;  // opens a popup with the message
        event.Tag = "LocalServer";
        event.Message = New<CmdErrorMessage>();
        event.Message->MainMessage = Localized(std::exchange(_unshownText, nullptr));
        StaticEvent::DispatchEnqueue(event);
    }
    int status = 0;
    if (_process > 0 && waitpid(_process, &status, WNOHANG) != 0) {
        Log.WarnFormat("The game server has ended with {0} and will be started again", DescribeEnd(status));
        _process = -1;
    }
    if (_process > 0) return;
    // If the server has ended shortly after its start, wait before starting the next one. The socket still accepts
    // connections, although nobody answers them. So close them, or the client's requests would wait for nothing.
    if (System::Clock().Elapsed() - _startedAt < ShortestRun) return Refuse();
    Start();
}

/// Returns true if the server's first line says that the server is ready. The line then contains the port. The client
/// doesn't need this number, because it has opened the port itself.
static bool IsReady(std::string_view firstLine) {
    int32_t port = 0;
    return TryParse(firstLine, port);
}

/// Called in each frame until the server has started or failed. The first line of the server says that it is ready, or
/// contains a word for the reason why it can't run. If the server ends without a line or takes too long, sets a general
/// error message.
void LocalServer::AwaitStart() {
    pollfd output{.fd = _output, .events = POLLIN};
    poll(&output, 1, WaitInFrame);
    int status = 0;
    if (waitpid(_process, &status, WNOHANG) != 0) _process = -1;
    const auto line = ReadLine();
    const bool isLate = System::Clock().Elapsed() - _startedAt > StartTimeout;
    const bool mustWait = !line && _process > 0 && !isLate;
    if (mustWait) return;
    _isStarting = false;
    if (line && IsReady(*line)) return;
    const String reason = line ? String(*line) : isLate ? "it takes too long" : DescribeEnd(status);
    Log.WarnFormat("The game server can't start: {0}", reason);
    End();
    if (line) _failure = TextOf(*line);
    if (_failure.IsNull()) _failure = "globalApp-savedGame-noServer";
}

void LocalServer::Refuse() const {
    for (pollfd waiting{.fd = _listener.Number, .events = POLLIN}; poll(&waiting, 1, 0) > 0;)
        close(accept(_listener.Number, nullptr, nullptr));
}

std::optional<std::string> LocalServer::ReadLine() {
    char text[64];
    for (ssize_t count; (count = read(_output, text, sizeof text)) > 0;)
        _received.append(text, static_cast<size_t>(count));
    const auto end = _received.find('\n');
    if (end == _received.npos) return std::nullopt;
    const auto line = _received.substr(0, end);
    _received.erase(0, end + 1);
    return line;
}

/// Asks the server to save the game and to end. Waits for this, but only three seconds if the server doesn't react.
void LocalServer::End() {
    if (_process <= 0) return;
    kill(_process, SIGTERM);
    constexpr int Pause = 10;  // milliseconds
    int timeout = StopTimeout;
    for (int waited = 0; waitpid(_process, nullptr, WNOHANG) == 0; waited += Pause) {
        while (const auto line = ReadLine())
            if (*line == "saving") timeout = SaveTimeout;
        if (waited == timeout) kill(_process, SIGKILL);  // the game stays as it was saved last
        std::this_thread::sleep_for(std::chrono::milliseconds(Pause));
    }
    _process = -1;
}

}
