#include "app/LocalServer.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("LocalServer");

/// One that ends at once is no better a moment later.
static const TimeSpan LeastLife = TimeSpan::FromSeconds(5);

LocalServer::LocalServer(const String& stateFile, bool isGrown) : _stateFile(stateFile), _isGrown(isGrown) {
    int output[2];
    if (pipe2(output, O_CLOEXEC) != 0) throw IOException("No pipe for the game server");
    Start("0", output[1]);
    close(output[1]);
    // Its first line is the port.
    std::string line;
    for (char c; read(output[0], &c, 1) == 1 && c != '\n';) line += c;
    int32_t port = 0;
    // Kept open: a server that can't write would fail.
    fcntl(output[0], F_SETFL, O_NONBLOCK);
    if (_process < 0 || !TryParse(line, port)) {
        End();
        throw IOException(Format("The game server in sandbox/ didn't start. {0}", line));
    }
    _port = line;
    _address = "http://127.0.0.1:" + _port;
}

LocalServer::~LocalServer() { End(); }

void LocalServer::Start(const String& port, int output) {
    _startedAt = System::Clock().Elapsed();
    const pid_t parent = getpid();
    _process = fork();
    if (_process != 0) return;
    // Ctrl-C reaches the whole terminal; the server is ended when the client is through with it.
    setpgid(0, 0);
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    if (getppid() != parent) _exit(1);
    dup2(output, STDOUT_FILENO);
    execl("sandbox/server", "sandbox/server", "--port", port.CStr(), "--state", _stateFile.CStr(),
          _isGrown ? nullptr : "--beginner", nullptr);
    _exit(127);
}

void LocalServer::KeepRunning() {
    if (_process > 0 && waitpid(_process, nullptr, WNOHANG) == 0) return;
    _process = -1;
    if (System::Clock().Elapsed() - _startedAt < LeastLife) return;
    Log.Warn("The game server has gone and is started anew");
    const int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
    Start(_port, nowhere);
    close(nowhere);
}

void LocalServer::End() {
    if (_process <= 0) return;
    kill(_process, SIGTERM);
    waitpid(_process, nullptr, 0);
}

}
