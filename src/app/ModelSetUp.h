#pragma once

#include <memory>

namespace vantrel {

class LocalServer;
struct Options;

/// Prepares everything that the login needs: settings, texts and services of the device. If the game uses the local
/// game server, starts and returns it. Otherwise returns null.
std::unique_ptr<LocalServer> SetUpModel(const Options& options);

}
