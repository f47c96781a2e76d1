#include "app/LocalServer.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/text/Format.h"

namespace vantrel {

LocalServer::LocalServer(const String& stateFile) {
    int output[2];
    if (pipe2(output, O_CLOEXEC) != 0) throw IOException("No pipe for the game server");
    const pid_t parent = getpid();
    _process = fork();
    if (_process == 0) {
        // Ctrl-C reaches the whole terminal; the server is ended when the client is through with it.
        setpgid(0, 0);
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        if (getppid() != parent) _exit(1);
        dup2(output[1], STDOUT_FILENO);
        execl("sandbox/server", "sandbox/server", "--port", "0", "--state", stateFile.CStr(), nullptr);
        _exit(127);
    }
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
    _address = Format("http://127.0.0.1:{0}", port);
}

LocalServer::~LocalServer() { End(); }

void LocalServer::End() {
    if (_process <= 0) return;
    kill(_process, SIGTERM);
    waitpid(_process, nullptr, 0);
}

}
