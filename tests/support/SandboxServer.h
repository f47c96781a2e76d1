#pragma once

#include <string>
#include <sys/types.h>
#include <vector>

namespace vantrel {

/// The game server of sandbox/ as a process of its own. It ends with this object, and with the test program.
/// By default its clock stands still at noon until a test steps it: `server.Post("clock", R"({"Advance": "1h"})")`. The
/// other players do nothing by themselves.
class SandboxServer {
public:
    explicit SandboxServer(std::vector<std::string> arguments = {"--rate", "0"});
    ~SandboxServer();
    SandboxServer(const SandboxServer&) = delete;
    SandboxServer& operator=(const SandboxServer&) = delete;

    int Port() const { return _port; }
    std::string AuthUrl() const { return Url("/auth"); }
    std::string BundleServiceUrl() const { return Url("/bundle-service"); }

    /// What sandbox/README.md lists under /control/, as JSON text. Throws std::runtime_error with the server's own
    /// words when it refuses.
    std::string Get(const std::string& control) const { return Control("GET", control, ""); }
    std::string Post(const std::string& control, const std::string& json) const {
        return Control("POST", control, json);
    }

    /// Ends the server as a shutdown would; what it keeps in a `--state` file is complete then. It can start again on
    /// the same port.
    void Stop();
    void Start();

private:
    std::string Url(const std::string& path) const;
    std::string Control(const std::string& method, const std::string& name, const std::string& json) const;

    std::vector<std::string> _arguments;
    pid_t _process = -1;
    int _port = 0;
};

}
