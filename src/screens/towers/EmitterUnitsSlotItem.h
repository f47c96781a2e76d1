#pragma once

#include "screens/troops/commandcenter/TroopInSectorItemContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Location;
class TowerUnitSlot;

/// A slot for troops that defend a tower. It can be free, used or for sale. Only towers with a limited number of
/// defenders have slots.
class EmitterUnitsSlotItem : public SimpleContext {
    VANTREL_OBJECT(EmitterUnitsSlotItem)
public:
    using Usage = TroopInSectorItemParams::UsageType;
    struct Params {
        UserRef<Location> Tower;
        Ref<TowerUnitSlot> Slot;
        /// The troops on the slot. Null if the slot is empty, and while its troops are on their way or hidden from the
        /// player.
        Ref<vantrel::Unit> Unit;
        Usage State = Usage::GeneralInfo;
        /// The title of a group of slots, the number of taken slots, and the number of all slots in the group. Set only
        /// for the group's first slot. For slots that cost gold, `Taken` is the number of bought slots.
        String Title;
        int32_t Taken = 0, All = 0;
        Action<> LoadLocations;
    };

    /// Returns the slots without a price first, and then those that cost gold. Returns an empty list if the number of
    /// defenders isn't limited.
    static List<Params> GetRows(const UserReadGuard& user, const UserRef<Location>& tower,
                                const Action<>& loadLocations);

    StringProperty Title, UnitSlotsAmount;
    StringProperty Text, WarrningMessage;
    /// The price in gold. 0 if the slot isn't for sale.
    IntProperty Price;
    BoolProperty CanSend;
    /// The troops on the slot. Empty if there are none.
    Child<ContextList<TroopInSectorItemContext>> Troops;

    void Set(const UserReadGuard& user, const Params& params);

    void BuyUnitSlot();
    void OpenTroopsSendingFormForSlot();

private:
    UserRef<Location> _tower;
    int32_t _slotId = 0;
};

}
