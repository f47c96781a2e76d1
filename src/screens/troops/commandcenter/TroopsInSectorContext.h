#pragma once

#include "screens/troops/commandcenter/LocationItemContext.h"
#include "screens/troops/commandcenter/TroopInSectorItemContext.h"
#include "screens/troops/home/ShieldEffectContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// The tab with the troops in the player's base: the player's own troops, and troops of allies who help or wait for a
/// joint attack.
class TroopsInSectorContext : public RefreshableContext {
    VANTREL_OBJECT(TroopsInSectorContext)
    Child<ContextList<TroopInSectorItemContext>> TroopsInSectorList;
    Child<ShieldEffectContext> ShieldEffect;

    void OnTrainClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The tab with the player's troops outside the base. There is a list for each type of location.
class UnitsAtFrontContext : public RefreshableContext {
    VANTREL_OBJECT(UnitsAtFrontContext)
public:
    using Rows = ContextList<TroopInSectorItemContext>;

    Child<TroopsCommonInformationContext> TroopsCommonInformation;
    Child<Rows> UnitsAtSectors, UnitsAtTowers, UnitsAtHQ, UnitsAtExternalBuildings, UnitsInCooperativeAttacks;
    Child<ContextList<LocationItemContext>> UnitsAtMines;
    /// The number of rows in each list.
    IntProperty UnitsAtSectorsCount, UnitsAtTowersCount, UnitsAtHQCount, UnitsAtExternalBuildingsCount,
        UnitsInCooperativeAttacksCount, UnitsAtMinesCount;
    BoolProperty IsEmpty, IsLoading;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowMines(const UserReadGuard& user, const List<Ref<Unit>>& units);
    void LoadLocations(const UserReadGuard& user);

    /// The number of the player's units outside the base at the last refresh. When it changes, the player's troops may
    /// hold new locations, so `Refresh` requests the locations again.
    int64_t _lastUnitCount = -1;
};

}
