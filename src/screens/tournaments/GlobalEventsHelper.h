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

/// Selects the events for the list of events and for the main screen.
class GlobalEventsHelper {
public:
    struct Summary {
        int32_t ActiveEventsCount = 0;
        int32_t CompletedEventsCount = 0;
        /// The most important event, or null if there is none.
        Ref<GlobalEventSelectorItemContextBase> Shown;
    };
    static Summary GetGlobalEventData(const UserReadGuard& user);

    static GlobalEventState GetDiscountEventState(const UserReadGuard& user, const Discount& discount);
    /// Returns future discounts first and then active ones. In both groups, the discount that begins or ends next comes
    /// first.
    static List<Ref<const Discount>> GetDiscounts(const UserReadGuard& user);
    /// Returns tournaments that will start soon.
    static List<Ref<const GlobalEvent>> GetTeasers(const UserReadGuard& user);
    static List<Ref<UserPromotionOffer>> GetPromoGifts(const UserReadGuard& user);
    /// Returns the alliance's finished mission until the player has seen its result, if the alliance has made progress
    /// in it. Otherwise returns the current mission, or null if there is none.
    static Ref<AllianceMission> GetAllianceMissionToShow(const UserReadGuard& user);

    /// Returns the filled part of a progress bar, from 0 to 1. Each step between two thresholds has an equal part of
    /// the bar.
    static double GetRangeProgressValue(const List<int64_t>& thresholds, int64_t value);
};

}
