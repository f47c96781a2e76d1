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
    /// Calls `onValidated` if there is a free slot. If there is none, offers an item for another slot and calls
    /// `onValidated` after the player has used it. If there is no such item, shows the reason.
    static void ValidateSlotsAndExecute(const Action<>& onValidated);

    /// Returns true if the player's level is high enough for items that give temporary slots.
    static bool AreTemporarySlotsAvailable(const UserReadGuard& user);
    /// Returns the effects that give the player temporary slots, sorted by their end.
    static List<Ref<EffectItem>> GetTemporarySlots(const UserReadGuard& user);
    /// Returns true if a slot that ends at this time needs a warning, because it ends within a few days.
    static bool IsAlmostOver(const UserReadGuard& user, DateTime until);
    /// Returns true if the player can use this item to extend the time of the slot. This isn't possible while the
    /// remaining time of the slot is longer than the duration of the item.
    static bool CanBeExtended(const UserReadGuard& user, const EffectItem& slot, const BlackMarketItem& item);

    /// Returns true if an outpost can be placed on this cell.
    static bool IsFree(const UserReadGuard& user, MapPosStruct pos);
    /// Returns true if there are enough free cells around the player's base for one more outpost than the player has
    /// slots. Otherwise another slot would be useless.
    static bool HasCellForAnotherSlot(const UserReadGuard& user);
};

}
