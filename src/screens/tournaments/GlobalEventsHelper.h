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

/// Selects the events for the list of events, and for the button on the main screen that opens this list.
class GlobalEventsHelper {
public:
    struct Summary {
        int32_t ActiveEventsCount = 0;
        int32_t CompletedEventsCount = 0;
        /// The most important event, or null if there is none. The button on the main screen shows when it ends.
        Ref<GlobalEventSelectorItemContextBase> Shown;
    };
    static Summary GetGlobalEventData(const UserReadGuard& user);

    static GlobalEventState GetDiscountEventState(const UserReadGuard& user, const Discount& discount);
    /// Returns the discounts that haven't begun yet, sorted by start time, and then the active discounts, sorted by end
    /// time.
    static List<Ref<const Discount>> GetDiscounts(const UserReadGuard& user);
    /// Returns the announced events, which haven't begun yet.
    static List<Ref<const GlobalEvent>> GetTeasers(const UserReadGuard& user);
    static List<Ref<UserPromotionOffer>> GetPromoGifts(const UserReadGuard& user);
    /// Returns the mission that the list of events shows for the player's alliance. This is the last finished mission
    /// until the player has seen its result, and then the current mission. Returns null if there is none.
    static Ref<AllianceMission> GetAllianceMissionToShow(const UserReadGuard& user);

    /// Returns the filled part of a progress bar, from 0 to 1. All steps between two thresholds are equally long on the
    /// bar. For example, 150 points fill 0.75 of a bar with the thresholds 100 and 200.
    static double GetRangeProgressValue(const List<int64_t>& thresholds, int64_t value);
};

}
