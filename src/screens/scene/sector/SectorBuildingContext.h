#pragma once

#include "screens/scene/sector/SectorBuildingInfoContext.h"
#include "viewmodel/VariableContext.h"

namespace vantrel {

/// What a slot of the sector shows depends on the slot and on what stands there.
VANTREL_ENUM(SectorBuildingContextType, int32_t, Default = 0, Leveled = 1, Upgradeable = 2, WithClicker = 3,
             WithSpecialClicker = 4, Custom = 5, GeneralHeadquarters = 6)

/// A slot of the home sector. It holds a context of the kind that its slot and building call for.
class SectorBuildingContext : public RefreshableContext {
    VANTREL_OBJECT(SectorBuildingContext)
public:
    BoolProperty IsBuilt;
    Child<VariableContext<SectorBuildingInfoContext>> Context;

    void Set(const Ref<const SlotInfo>& slot);
    SectorBuildingContextType ContextType() const noexcept { return _contextType; }

    /// `building` is null on an empty slot.
    static SectorBuildingContextType GetCurrentNeededContextType(const SlotInfo& slot, const SceneObject* building);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<const SlotInfo> _slot;
    UserRef<SceneObject> _building;  // that it has subscribed to
    SectorBuildingContextType _contextType = SectorBuildingContextType::Default;
};

}
