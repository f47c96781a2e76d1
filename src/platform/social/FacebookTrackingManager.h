#pragma once

#include <cstdint>

namespace vantrel {

class String;

/// Reports the game's events to the network's marketing. From any thread. What comes before the network's library is
/// ready is lost.
class FacebookTrackingManager {
public:
    /// Only the first time on this device.
    static void LogAppInstall();
    static void LogAppLaunch();
    /// `method` says what the account was bound to.
    static void LogCompleteRegistration(const String& method);
    // `user` is the player's social id.
    static void LogLevelAchieved(int32_t level, const String& user);
    static void LogCompleteTutorial(const String& user);
    static void LogInitiateCheckout(const String& user, const String& productId, int64_t goldMoneyCount);
    static void LogPurchase(const String& user, const String& productId, int64_t goldMoneyCount);
    static void LogPurchaseCancelled(const String& user);
    /// Only the first time on this device.
    static void LogFirstPurchase(const String& user);
};

}
