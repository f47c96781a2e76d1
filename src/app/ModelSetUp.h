#pragma once

#include <memory>

namespace vantrel {

class LocalServer;
struct Options;

/// Gets the model ready to log in: settings, texts, the device's services. Gives the game server of this machine when
/// the game is played there.
std::unique_ptr<LocalServer> SetUpModel(const Options& options);

}
