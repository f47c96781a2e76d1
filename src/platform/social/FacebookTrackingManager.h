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
    /// `method` is the network to which the account was linked.
    static void LogCompleteRegistration(const String& method);
    // `user` is the player's social id.
    static void LogLevelAchieved(int32_t level, const String& user);
    static void LogCompleteTutorial(const String& user);
    static void LogInitiateCheckout(const String& user, const String& productId, int64_t goldMoneyCount);
    static void LogPurchase(const String& user, const String& productId, int64_t goldMoneyCount);
    static void LogPurchaseCancelled(const String& user);
    /// Reports this only once on each device.
    static void LogFirstPurchase(const String& user);
};

}
