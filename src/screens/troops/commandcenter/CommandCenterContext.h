#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/profile/ProtectionContext.h"
#include "screens/troops/commandcenter/MovingUnitsContext.h"
#include "screens/troops/commandcenter/SettlementsContext.h"
#include "screens/troops/commandcenter/TroopsInSectorContext.h"

namespace vantrel {

/// The player's army, by where it is.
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
    /// There can be mines.
    BoolProperty ShowSettlements;
    // How many troops there are at home, with others and in locations, and how many marches. "" for none.
    StringProperty CastleGarrisonCount, FrontGarrisonCount, LocationsGarrisonCount, MovingUnitsCount;

    /// Skips screens that only led here.
    void OnBackClick() override;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void SetGarrisonsCount(const UserReadGuard& user);
};

}
