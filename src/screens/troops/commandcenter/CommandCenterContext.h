#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/profile/ProtectionContext.h"
#include "screens/troops/commandcenter/MovingUnitsContext.h"
#include "screens/troops/commandcenter/SettlementsContext.h"
#include "screens/troops/commandcenter/TroopsInSectorContext.h"

namespace vantrel {

/// The screen of the command centre. It has tabs for the troops at home, the troops elsewhere, the marches and the
/// mines.
class CommandCenterContext : public FormContext<CommandCenterState> {
    VANTREL_OBJECT(CommandCenterContext)
public:
    Child<BuildingInfoTabContext> Info;
    Child<TroopsInSectorContext> TroopsInSector;
    Child<UnitsAtFrontContext> UnitsAtFront;
    Child<MovingUnitsContext> MovingUnits;
    Child<SettlementsContext> Settlements;
    Child<ProtectionContext> ProtectionAndResources;
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Info, TroopsInSector, UnitsAtFront, MovingUnits,
                                                                Settlements, ProtectionAndResources}};
    /// True if the tab with the player's mines is visible. It is hidden if the server has turned mines off.
    BoolProperty ShowSettlements;
    // The number of troops in the player's base (`CastleGarrisonCount`), in other bases and in outposts
    // (`FrontGarrisonCount`) and in mines (`LocationsGarrisonCount`). `MovingUnitsCount` is the number of marches. Each
    // value is "" if there are none.
    StringProperty CastleGarrisonCount, FrontGarrisonCount, LocationsGarrisonCount, MovingUnitsCount;

    /// Returns to the previous screen, but skips screens for sending troops.
    void OnBackClick() override;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void SetGarrisonsCount(const UserReadGuard& user);
};

}
