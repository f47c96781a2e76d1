#pragma once

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/List.h"
#include "model/map/MapRect.h"

namespace vantrel {

class BlackMarketItem;
class EffectItem;
class UserReadGuard;

/// Helper functions for the slots of outposts. Each outpost on the map needs a slot.
class ExternalBuildingSlotHelper {
public:
    /// Calls `onValidated` if a slot for another outpost is free. Otherwise offers items that give the player one more
    /// slot, and calls `onValidated` after the player has used an item. If no item can help, shows a message with the
    /// reason.
    static void ValidateSlotsAndExecute(const Action<>& onValidated);

    /// Returns true if the player's level is high enough for items that give temporary slots.
    static bool AreTemporarySlotsAvailable(const UserReadGuard& user);
    /// Returns the effects that give the player temporary slots, sorted by their end.
    static List<Ref<EffectItem>> GetTemporarySlots(const UserReadGuard& user);
    /// Returns true if a temporary slot ends within the next three days. `until` is the end of the slot. Screens use
    /// this to warn the player.
    static bool IsAlmostOver(const UserReadGuard& user, DateTime until);
    /// Returns true if the player can use the item to extend the time of the slot. An item of 30 days, for example, can
    /// only extend a slot that ends within the next 30 days.
    static bool CanBeExtended(const UserReadGuard& user, const EffectItem& slot, const BlackMarketItem& item);

    /// Returns true if an outpost can be placed on this cell.
    static bool IsFree(const UserReadGuard& user, MapPosStruct pos);
    /// Outposts stand on the cells around the player's base. Returns true if these cells have room for more outposts
    /// than the player has slots. Otherwise another slot would be useless.
    static bool HasCellForAnotherSlot(const UserReadGuard& user);
};

}
