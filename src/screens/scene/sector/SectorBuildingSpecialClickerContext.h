#pragma once

#include "screens/scene/sector/SectorBuildingInfoContext.h"
#include "screens/scene/sector/SpecialClickerContext.h"
#include "viewmodel/VariableContext.h"

namespace vantrel {

/// A building that calls for attention.
class SectorBuildingSpecialClickerContext : public SectorBuildingUpgradeableContext {
    VANTREL_OBJECT(SectorBuildingSpecialClickerContext)
public:
    /// By what stands there.
    Child<VariableContext<SpecialClickerContext>> Clicker;

protected:
    void SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void OpenBuildingInfo() override;

private:
    int32_t _typeId = -1;
};

/// The headquarters of the generals, with what they have in common and enough energy for a monster.
class SectorBuildingGeneralHeadquartersContext : public SectorBuildingUpgradeableContext {
    VANTREL_OBJECT(SectorBuildingGeneralHeadquartersContext)
public:
    /// Of all active generals, a `GeneralElement`; 0 when they have different ones.
    IntProperty ActiveGeneralsElement;
    BoolProperty IsGeneralEnergyClickerNeeds;

    void OnClick();

protected:
    void SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) override;
};

}
