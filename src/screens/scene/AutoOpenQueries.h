#pragma once

#include <optional>
#include <vector>

#include "base/Enum.h"
#include "base/Ref.h"

namespace vantrel {

class UserPromotionOffer;
class UserReadGuard;

/// Windows that open by themselves, by the numbers under which the server orders them. Links are opened elsewhere.
VANTREL_ENUM(AutoOpenItemType, int32_t,
    DeepLinkQuery = 0, News = 1, VipSupportJoin = 2, RetentionPackReward = 3, FreeRetentionPack = 4, DailyReward = 5,
    RetentionPack = 6, Trigger = 7, Discount = 8, Bluelight = 9, BankPackage = 10, FreeGiftReward = 11,
    FutureCityRequirementsPopup = 12)

/// The windows that are still to be tried.
class AutoOpenQueries {
public:
    /// At the start of the game.
    static AutoOpenQueries First();
    /// Some minutes later.
    static AutoOpenQueries Delayed();
    /// Nothing opens before the player has been taught the game.
    static bool IsAllowed(const UserReadGuard& user);

    /// The latest offer that fits to what has happened to the player and that he hasn't seen; null when there is none.
    static Ref<UserPromotionOffer> FindTrigger(const UserReadGuard& user);
    /// Opens the offer of `FindTrigger` immediately, so that nothing else can open it in the same frame. Returns false
    /// if there is none.
    static bool OpenTriggerSync();

    bool IsEmpty() const noexcept { return _waiting.empty(); }
    void Clear() noexcept { _waiting.clear(); }
    /// Opens the first one that is due, and forgets those before it. Absent when none was.
    std::optional<AutoOpenItemType> OpenNext(const UserReadGuard& user);

private:
    std::vector<AutoOpenItemType> _waiting;  // the next one last
};

}
