#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Ref.h"

namespace vantrel {

class AllianceMission;
class Discount;
class GlobalEvent;
class GlobalEventSelectorItemContextBase;
class UserPromotionOffer;
class UserReadGuard;
enum class GlobalEventState : int32_t;

/// What goes on in the game: its own list, and one event on the main screen.
class GlobalEventsHelper {
public:
    struct Summary {
        int32_t ActiveEventsCount = 0;
        int32_t CompletedEventsCount = 0;
        /// The one that matters most; null when there is nothing to show.
        Ref<GlobalEventSelectorItemContextBase> Shown;
    };
    static Summary GetGlobalEventData(const UserReadGuard& user);

    static GlobalEventState GetDiscountEventState(const UserReadGuard& user, const Discount& discount);
    /// Those to come, then those in force; the next to change comes first.
    static List<Ref<const Discount>> GetDiscounts(const UserReadGuard& user);
    /// Tournaments that are announced.
    static List<Ref<const GlobalEvent>> GetTeasers(const UserReadGuard& user);
    static List<Ref<UserPromotionOffer>> GetPromoGifts(const UserReadGuard& user);
    /// One that is over stays until the player has seen it, if he took part. Null for none.
    static Ref<AllianceMission> GetAllianceMissionToShow(const UserReadGuard& user);

    /// How far a bar is that gives each step, up to the next threshold, the same room. From 0 to 1.
    static double GetRangeProgressValue(const List<int64_t>& thresholds, int64_t value);
};

}
