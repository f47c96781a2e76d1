#pragma once

#include <string>
#include <vector>

namespace vantrel {

class SandboxServer;

/// Where the client's player differs from the server's, but for the last digits of amounts: the server takes longer
/// steps through time. The server's clock must not be behind the client's. Amounts that grow by themselves may differ
/// by `allowed`, where the server heard of actions later than they were done.
std::vector<std::string> DifferencesFrom(const SandboxServer& server, double allowed = 0);

}
