#pragma once

#include "screens/troops/commandcenter/TroopInSectorItemContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Location;
class TowerUnitSlot;

/// A place for defenders of a tower, where their number is limited: free, taken, or to be bought.
class EmitterUnitsSlotItem : public SimpleContext {
    VANTREL_OBJECT(EmitterUnitsSlotItem)
public:
    using Usage = TroopInSectorItemParams::UsageType;
    struct Params {
        UserRef<Location> Tower;
        Ref<TowerUnitSlot> Slot;
        /// Of who holds it; absent as long as they are on their way, or hidden.
        Ref<vantrel::Unit> Unit;
        Usage State = Usage::GeneralInfo;
        /// Of the first of its group: what they are, how many are taken or bought, and how many there are.
        String Title;
        int32_t Taken = 0, All = 0;
        Action<> LoadLocations;
    };

    /// Free places first, then those that cost something. None for a tower without a limit.
    static List<Params> GetPlaces(const UserReadGuard& user, const UserRef<Location>& tower,
                                  const Action<>& loadLocations);

    StringProperty Title, UnitSlotsAmount;
    StringProperty Text, WarrningMessage;
    /// In gold; 0 when it isn't for sale.
    IntProperty Price;
    BoolProperty CanSend;
    /// Those of who holds it; empty otherwise.
    Child<ContextList<TroopInSectorItemContext>> Troops;

    void Set(const UserReadGuard& user, const Params& params);

    void BuyUnitSlot();
    void OpenTroopsSendingFormForSlot();

private:
    UserRef<Location> _tower;
    int32_t _slotId = 0;
};

}
