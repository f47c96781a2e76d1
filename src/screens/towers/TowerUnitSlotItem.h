#pragma once

#include "screens/troops/commandcenter/TroopInSectorItemContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Location;
class TowerUnitSlot;

/// A row for a slot of a tower. Each slot has room for the troops of one player. Towers have slots only if the server
/// limits the number of their defenders.
class TowerUnitSlotItem : public Context {
    VANTREL_OBJECT(TowerUnitSlotItem)
public:
    using Usage = TroopInSectorItemParams::UsageType;
    struct Params {
        UserRef<Location> Tower;
        Ref<TowerUnitSlot> Slot;
        /// The troops in the slot. Null if the slot is empty, if its troops haven't arrived yet, or if the server hides
        /// them from the player.
        Ref<vantrel::Unit> Unit;
        Usage State = Usage::GeneralInfo;
        /// The title of the group that begins with this slot. "" if the slot isn't the first of its group.
        String Title;
        // `All` is the number of slots in the group. `Taken` is how many of them contain troops. In the group of slots
        // that cost gold, `Taken` is how many of them are bought.
        int32_t Taken = 0, All = 0;
        Action<> LoadLocations;
    };

    /// Returns the slots of a tower: first those that are free of charge, then those that cost gold. Returns an empty
    /// list if the tower has no slots.
    static List<Params> GetRows(const UserReadGuard& user, const UserRef<Location>& tower,
                                const Action<>& loadLocations);

    StringProperty Title, UnitSlotsAmount;
    StringProperty Text, WarningMessage;
    /// The price in gold. 0 if the slot isn't for sale.
    IntProperty Price;
    BoolProperty CanSend;
    /// The troops in the slot. Empty if there are none.
    Child<ContextList<TroopInSectorItemContext>> Troops;

    void Set(const UserReadGuard& user, const Params& params);

    void BuyUnitSlot();
    void OpenTroopsSendingFormForSlot();

private:
    UserRef<Location> _tower;
    int32_t _slotId = 0;
};

}
