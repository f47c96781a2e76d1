#pragma once

#include <cstdint>

namespace vantrel {

/// Remembers the login's recent connection errors, so that a server in trouble isn't asked again and again. From any
/// thread.
class LoginConnectionStatus {
public:
    /// Answers come again on the way to each download, so they say nothing about those.
    enum class Kind : bool { Answer, Download };

    static void OnError(Kind kind = Kind::Answer);
    static void OnOk(Kind kind = Kind::Answer);
    /// Milliseconds that the player has to wait before the next try; 0 when few errors came in the last minutes.
    static int32_t GetTimeout();
};

}
