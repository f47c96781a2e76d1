#pragma once

#include <cstdint>

namespace vantrel {

/// Counts recent connection errors of the login. They delay further attempts, so that a server with problems doesn't
/// get too many requests. Thread-safe.
class LoginConnectionStatus {
public:
    /// Errors of downloads (`Download`) are counted separately from errors of all other requests (`Answer`). Before
    /// each download, the login sends several other requests. Their success must not reset the number of failed
    /// downloads.
    enum class Kind : bool { Answer, Download };

    static void OnError(Kind kind = Kind::Answer);
    static void OnOk(Kind kind = Kind::Answer);
    /// Returns how many milliseconds the player must wait before the next attempt. Returns 0 if there were at most
    /// three errors in the last five minutes.
    static int32_t GetTimeout();
};

}
