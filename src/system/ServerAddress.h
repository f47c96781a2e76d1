#pragma once

#include <string_view>

namespace vantrel {

/// Returns the host and the port in a URL, for example "play.example:8480". Also accepts a URL without "https://".
std::string_view ServerIn(std::string_view url);

/// Returns true if `server`, such as "localhost:80", is on this machine.
bool IsOnThisMachine(std::string_view server);

}
