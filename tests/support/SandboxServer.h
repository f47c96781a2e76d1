#pragma once

#include <string>
#include <sys/types.h>
#include <vector>

namespace vantrel {

/// Runs the local game server of sandbox/ in its own process. The process ends with this object, or with the test
/// program. By default the server's clock stands at noon until a test advances it:
/// `server.Post("clock", R"({"Advance": "1h"})")`. The other players do nothing on their own.
class SandboxServer {
public:
    explicit SandboxServer(std::vector<std::string> arguments = {"--rate", "0"});
    ~SandboxServer();
    SandboxServer(const SandboxServer&) = delete;
    SandboxServer& operator=(const SandboxServer&) = delete;

    int Port() const { return _port; }
    std::string AuthUrl() const { return Url("/auth"); }
    std::string BundleServiceUrl() const { return Url("/bundle-service"); }

    /// Send a request to /control/, see sandbox/README.md, and return the answer as JSON text. Throw std::runtime_error
    /// with the server's message if it refuses the request.
    std::string Get(const std::string& control) const { return Control("GET", control, ""); }
    std::string Post(const std::string& control, const std::string& json) const {
        return Control("POST", control, json);
    }

    /// Ends the server. It saves its `--state` file first. `Start` starts it again on the same port.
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
