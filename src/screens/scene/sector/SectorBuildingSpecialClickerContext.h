#pragma once

#include "screens/scene/sector/SectorBuildingInfoContext.h"
#include "screens/scene/sector/SpecialClickerContext.h"
#include "viewmodel/VariableContext.h"

namespace vantrel {

/// A building with a bubble that informs the player, for example about trained troops.
class SectorBuildingSpecialClickerContext : public SectorBuildingUpgradableContext {
    VANTREL_OBJECT(SectorBuildingSpecialClickerContext)
public:
    /// The bubble. Its class depends on the building.
    Child<VariableContext<SpecialClickerContext>> Clicker;

protected:
    void SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void OpenBuildingInfo() override;

private:
    int32_t _typeId = -1;
};

/// The headquarters of the generals. Shows the element that all active generals have in common. Also shows a bubble if
/// the player has enough energy points to attack a monster.
class SectorBuildingGeneralHeadquartersContext : public SectorBuildingUpgradableContext {
    VANTREL_OBJECT(SectorBuildingGeneralHeadquartersContext)
public:
    /// The element of all active generals as a `GeneralElement`. 0 if they have different elements, or if there are
    /// none.
    IntProperty ActiveGeneralsElement;
    /// True if the player has enough energy points to attack a monster. A bubble then leads to the monsters.
    BoolProperty IsGeneralEnergyClickerNeeds;

    void OnClick();

protected:
    void SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) override;
};

}
