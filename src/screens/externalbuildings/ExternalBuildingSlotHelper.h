#pragma once

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/List.h"
#include "model/map/MapRect.h"

namespace vantrel {

class BlackMarketItem;
class EffectItem;
class UserReadGuard;

/// Each external building that stands on the map takes a slot.
class ExternalBuildingSlotHelper {
public:
    /// Runs `validated` once there is a free one: now, or after the player has got another with an item. Otherwise he
    /// is told what he needs.
    static void ValidateSlotsAndExecute(const Action<>& validated);

    /// There are such items for somebody of the player's level.
    static bool AreSlotsLent(const UserReadGuard& user);
    /// The effects by which items lend the player slots, those that end first before others.
    static List<Ref<EffectItem>> GetLentSlots(const UserReadGuard& user);
    /// The player should know by now that a place ends then.
    static bool IsAlmostOver(const UserReadGuard& user, DateTime until);
    /// It has more time left than one such item gives, and takes no more.
    static bool IsProlonged(const UserReadGuard& user, const EffectItem& slot, const BlackMarketItem& item);

    /// Nothing else is there, as far as the player knows.
    static bool IsFree(const UserReadGuard& user, MapPosStruct pos);
    /// More buildings fit around the player's base than he may have.
    static bool HasRoomForAnother(const UserReadGuard& user);
};

}
