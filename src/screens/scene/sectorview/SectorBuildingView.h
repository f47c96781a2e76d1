#pragma once

#include "screens/scene/sector/SectorBuildingContext.h"
#include "screens/scene/sectorview/SectorBuildingControl.h"
#include "view/binding/common/DataContext.h"
#include "view/resources/AwaitedContent.h"

namespace vantrel {

/// A slot of the home sector: a marker while it is empty, otherwise its building. Bindings below it show the slot's
/// `SectorBuildingContext`.
class UUISectorBuildingView : public Implements<VariableDataContext, IClick> {
    VANTREL_OBJECT(UUISectorBuildingView)
public:
    int32_t SlotId = 0;
    /// What the city of the future has in this place; 0 for nothing.
    int32_t FutureSlotId = 0;
    /// Shown on the empty slot; it may have a click handler.
    Link<SceneNode> Slot;
    /// "{0}" is the building's type. Those that no bundle has come with the program, from this folder.
    String BuildingObjectNameFormat = "b_{0}";
    String ResourcesPath = "Sector/Buildings/";

    void SetContext(const Ref<vantrel::Context>& context) override;
    void EnableAnimation(bool value);
    /// As a tap on it.
    void Click() override;
    const Link<SectorBuildingControl>& Building() const noexcept { return _building; }

protected:
    // The sector's context enables its slots.
    bool HoldsContext() const override { return false; }
    bool UpdateBindingsOnContextUpdate() const override { return true; }
    void WhenCreated() override;
    void WhenDestroyed() override;

private:
    void Follow(const Ref<SectorBuildingContext>& slot);
    void FollowInfo();
    void UpdateBuilding();
    void UpdateState();
    void Load(int32_t typeId);
    void Place(const Link<SceneNode>& looks);
    void ShowBuilding();

    Ref<SectorBuildingContext> _slot;
    Ref<SectorBuildingInfoContext> _info;
    Link<SectorBuildingControl> _building;
    AwaitedContent<SceneNode> _awaited;
    int32_t _buildingTypeId = -1;
    bool _animationEnabled = true;
    const Action<> _onInfoChanged{this, &UUISectorBuildingView::FollowInfo};
    const Action<> _onBuildingChanged{this, &UUISectorBuildingView::UpdateBuilding};
    const Action<> _onStateChanged{this, &UUISectorBuildingView::UpdateState};
    const Action<> _onClick{this, &UUISectorBuildingView::Click};
};

}
