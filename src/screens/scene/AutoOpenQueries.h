#pragma once

#include <optional>
#include <vector>

#include "base/Enum.h"
#include "base/Ref.h"

namespace vantrel {

class UserPromotionOffer;
class UserReadGuard;

/// Types of popups that open automatically. The server's settings contain these numbers to define the order of the
/// popups. `DeepLinkQuery` stands for a link from outside the game. `DeeplinkHelper` opens such links, so this type is
/// never in the queue.
VANTREL_ENUM(AutoOpenItemType, int32_t,
    DeepLinkQuery = 0, News = 1, VipSupportJoin = 2, RetentionPackReward = 3, FreeRetentionPack = 4, DailyReward = 5,
    RetentionPack = 6, Trigger = 7, Discount = 8, Bluelight = 9, BankPackage = 10, FreeGiftReward = 11,
    FutureCityRequirementsPopup = 12)

/// A queue of the popups that may still open automatically.
class AutoOpenQueries {
public:
    /// Returns the popups that may open at the start of the game.
    static AutoOpenQueries First();
    /// Returns the popups that may open some minutes after the start of the game.
    static AutoOpenQueries Delayed();
    /// Returns true if popups may open automatically. This is false until the player has finished the tutorial.
    static bool IsAllowed(const UserReadGuard& user);

    /// Returns the newest offer that was triggered by something the player did and that the player hasn't seen yet.
    /// Returns null if there is none.
    static Ref<UserPromotionOffer> FindTrigger(const UserReadGuard& user);
    /// Opens the offer that `FindTrigger` returns. Does this immediately, so that nothing else can open the offer in
    /// the same frame. Returns false if there is no offer.
    static bool OpenTriggerSync();

    bool IsEmpty() const noexcept { return _waiting.empty(); }
    void Clear() noexcept { _waiting.clear(); }
    /// Opens the first popup whose conditions are fulfilled. Removes this popup and all popups before it from the
    /// queue. Returns the opened type, or null if none was opened.
    std::optional<AutoOpenItemType> OpenNext(const UserReadGuard& user);

private:
    std::vector<AutoOpenItemType> _waiting;  // the next one is last
};

}
