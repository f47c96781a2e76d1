#pragma once

#include <cstdint>

namespace vantrel {

/// Remembers the login's recent connection errors, so that a server in trouble isn't asked again and again. From any
/// thread.
class LoginConnectionStatus {
public:
    static void OnError();
    static void OnOk();
    /// Milliseconds that the player has to wait before the next try; 0 when few errors came in the last minutes.
    static int32_t GetTimeout();
};

}
