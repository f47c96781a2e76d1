#pragma once

#include "screens/scene/sector/SectorContext.h"
#include "view/fx/CameraClients.h"
#include "view/resources/GentlyDisabler.h"
#include "view/shell/BaseView.h"

namespace vantrel {

class UUISectorBuildingView;

/// The view of the player's base, with its camera and all slots.
class VantrelSectorView : public Implements<BaseView, IGentlyDisabler> {
    VANTREL_OBJECT(VantrelSectorView)
public:
    Link<UniversalCamera3D> SectorCamera;
    Link<UniversalCameraProvider> CameraProvider;
    /// The template for the arrow that points to a building after the camera has moved there.
    Link<SceneNode> BuildingPointerTemplate;

    /// Moves the camera to a slot. Does nothing if the slot doesn't exist.
    void InitMovingToTarget(int32_t slotId, Action<> callback, bool needPointer, bool tweenZoom, float targetZoom);
    void InitMovingToTarget(const Link<UUISectorBuildingView>& target, Action<> callback, bool needPointer,
                            bool tweenZoom, float targetZoom);

    bool GentlyDisabled() const override { return _isGentlyDisabled; }
    void EnableGently() override;
    void DisableGently() override;

protected:
    bool HoldsContext() const override { return false; }
    void WhenCreated() override;
    void WhenStarted() override;
    void WhenDestroyed() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void FitWidth();
    void ShowSlots();
    void OnOtherSector();
    int32_t SlotOf(const UUISectorBuildingView& view) const;
    void OnCameraDrag();
    void OnCameraZoom();
    void AddPointer(const SceneNode& target);
    void RemovePointer();

    Ref<VantrelSectorContext> _sector;
    List<Link<UUISectorBuildingView>> _views = List<Link<UUISectorBuildingView>>::New();
    Link<SceneNode> _pointerInstance;
    bool _isGentlyDisabled = false;
    void FollowAnimations();
    const Action<> _onAnimationsChanged{this, &VantrelSectorView::FollowAnimations};
    const Action<> _onOtherSector{this, &VantrelSectorView::OnOtherSector};
    const Action<> _onCameraDrag{this, &VantrelSectorView::OnCameraDrag};
    const Action<> _onCameraZoom{this, &VantrelSectorView::OnCameraZoom};
    const Action<> _onCameraPressed{[this] { _sector->CancelMove(); }};
    const Action<int32_t> _onMoveRequested{
        [this](int32_t slotId) { InitMovingToTarget(slotId, nullptr, /*needPointer=*/true, /*tweenZoom=*/false, 1); }};
};

}
