#pragma once

#include <cstdint>

namespace vantrel {

class String;

/// Reports events to Facebook's marketing service. Thread-safe. Events are lost if the Facebook SDK isn't ready when
/// they happen.
class FacebookTrackingManager {
public:
    /// Reports this only once on each device.
    static void LogAppInstall();
    static void LogAppLaunch();
    /// Call this when the player has linked the game to an account. `method` is "fb" for a Facebook account and "orid"
    /// for an account with e-mail and password.
    static void LogCompleteRegistration(const String& method);
    // In the functions below, `user` is the player's account id in the format of the game server, such as "um12".
    static void LogLevelAchieved(int32_t level, const String& user);
    static void LogCompleteTutorial(const String& user);
    static void LogInitiateCheckout(const String& user, const String& productId, int64_t goldMoneyCount);
    static void LogPurchase(const String& user, const String& productId, int64_t goldMoneyCount);
    static void LogPurchaseCancelled(const String& user);
    /// Reports this only once on each device.
    static void LogFirstPurchase(const String& user);
};

}
