#pragma once

#include "screens/scene/sector/SectorBuildingInfoContext.h"
#include "viewmodel/VariableContext.h"

namespace vantrel {

/// The type of the context for a slot. It decides what is shown above the building:
/// - `Default`: nothing.
/// - `Leveled`: the level.
/// - `Upgradable`: the level, and the progress of a construction.
/// - `WithClicker`: also a bubble for collecting resources or for a repair.
/// - `WithSpecialClicker`: also a bubble for another purpose, for example for trained troops.
/// - `GeneralHeadquarters`: also the element of the active generals.
/// - `Custom`: not used.
VANTREL_ENUM(SectorBuildingContextType, int32_t, Default = 0, Leveled = 1, Upgradable = 2, WithClicker = 3,
             WithSpecialClicker = 4, Custom = 5, GeneralHeadquarters = 6)

/// A slot of the base, where a building can stand. Contains a context that matches the building.
class SectorBuildingContext : public RefreshableContext {
    VANTREL_OBJECT(SectorBuildingContext)
public:
    BoolProperty IsBuilt;
    /// True while the camera is near. The player then sees more details.
    BoolProperty IsNear;
    Child<VariableContext<SectorBuildingInfoContext>> Context;

    void Set(const Ref<const SlotInfo>& slot);
    SectorBuildingContextType ContextType() const noexcept { return _contextType; }

    /// Returns the type of context for a slot. `building` is null if the slot is empty.
    static SectorBuildingContextType GetCurrentNeededContextType(const SlotInfo& slot, const SceneObject* building);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<const SlotInfo> _slot;
    UserRef<SceneObject> _building;  // the building whose events are observed
    SectorBuildingContextType _contextType = SectorBuildingContextType::Default;
};

}
