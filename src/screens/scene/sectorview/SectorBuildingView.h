#pragma once

#include "screens/scene/sector/SectorBuildingContext.h"
#include "screens/scene/sectorview/SectorBuildingControl.h"
#include "view/binding/DataContext.h"
#include "view/resources/AwaitedContent.h"

namespace vantrel {

/// The view of a slot in the base. Shows the building, or a marker if the slot is empty. The bindings below this node
/// use the slot's `SectorBuildingContext`.
class UUISectorBuildingView : public Implements<VariableDataContext, IClick> {
    VANTREL_OBJECT(UUISectorBuildingView)
public:
    int32_t SlotId = 0;
    /// The screen shows either the ordinary base or the future city. This is the id of the slot that this view shows in
    /// the future city. 0 hides the view there.
    int32_t FutureSlotId = 0;
    /// The marker that is shown while the slot is empty. If it has a click handler, a tap on the marker calls `Click`.
    Link<SceneNode> Slot;
    /// The name of the building's model. "{0}" is replaced by the id of the building's type. If there is no asset
    /// bundle with this name, the model is loaded from the folder `ResourcesPath`.
    String BuildingObjectNameFormat = "b_{0}";
    String ResourcesPath = "Sector/Buildings/";

    void SetContext(const Ref<vantrel::Context>& context) override;
    void EnableAnimation(bool value);
    /// Called when the player taps the building or the marker.
    void Click() override;
    const Link<SectorBuildingControl>& Building() const noexcept { return _building; }

protected:
    // False, because this view must not enable or disable its context. `VantrelSectorContext` does this for all slots.
    bool HoldsContext() const override { return false; }
    bool UpdateBindingsOnContextUpdate() const override { return true; }
    void WhenCreated() override;
    void WhenDestroyed() override;

private:
    void Follow(const Ref<SectorBuildingContext>& slot);
    void FollowBuilding();
    void UpdateBuilding();
    void UpdateState();
    void Load(int32_t typeId);
    void Place(const Link<SceneNode>& looks);
    void ShowBuilding();

    Ref<SectorBuildingContext> _slot;
    Ref<SectorBuildingInfoContext> _buildingContext;
    Link<SectorBuildingControl> _building;
    AwaitedContent<SceneNode> _awaited;
    int32_t _buildingTypeId = -1;
    bool _animationEnabled = true;
    const Action<> _onContextChanged{this, &UUISectorBuildingView::FollowBuilding};
    const Action<> _onBuildingChanged{this, &UUISectorBuildingView::UpdateBuilding};
    const Action<> _onStateChanged{this, &UUISectorBuildingView::UpdateState};
    const Action<> _onClick{this, &UUISectorBuildingView::Click};
};

}
