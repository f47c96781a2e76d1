#include "system/ServerAddress.h"

#include <algorithm>

#include "base/String.h"

namespace vantrel {

std::string_view ServerIn(std::string_view url) {
    if (const auto scheme = url.find("://"); scheme != url.npos) url.remove_prefix(scheme + 3);
    return url.substr(0, url.find_first_of("/?#"));
}

/// Returns false if `server` contains "@". The text before it is a user name, so "localhost:80@example.com" leads to
/// example.com.
bool IsOnThisMachine(std::string_view server) {
    constexpr std::string_view Names[] = {"127.0.0.1", "localhost", "[::1]"};
    return server.find('@') == server.npos && std::ranges::any_of(Names, [&](std::string_view name) {
               return String::EqualsIgnoreCase(server.substr(0, name.size()), name) &&
                      (server.size() == name.size() || server[name.size()] == ':');
           });
}

}
