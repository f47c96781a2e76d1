#pragma once

#include <string>
#include <vector>

namespace vantrel {

class SandboxServer;

/// Returns the differences between the player's state on the client and on the server. Ignores rounding differences.
/// The server's clock must not be behind the client's. Amounts that grow with time may differ by `allowed`, because the
/// server may learn of an action later than it was done.
std::vector<std::string> DifferencesFrom(const SandboxServer& server, double allowed = 0);

}
