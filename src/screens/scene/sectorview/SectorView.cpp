#include "screens/scene/sectorview/SectorView.h"

#include "base/Register.h"
#include "core/GlobalEvents.h"
#include "core/StaticEvent.h"
#include "engine/input/Colliders.h"
#include "engine/nodes/SceneNode.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/MainSceneView.h"
#include "screens/scene/sectorview/SectorBuildingView.h"
#include "screens/scene/sectorview/Weather.h"

namespace vantrel {

VANTREL_TYPE(VantrelSectorView, BaseView,
    FIELD(SectorCamera), FIELD(CameraProvider), FIELD(BuildingPointerTemplate), METHOD(EnableGently),
    METHOD(DisableGently))

/// Registers this view and its camera, so that other parts of the main scene can use them. Then subscribes to the
/// context of the base.
void VantrelSectorView::WhenCreated() {
    StaticEvent::DispatchEnqueue(GlobalEventGameLoadingProgress::SectorSceneLoading);
    UUIGlobalCameraProvider::SectorCameraProvider = CameraProvider;
    MainSceneView::Modules.SetSector(this);
    _sector = MainSceneManager::Scene()->Sector->Sector;
    _sector->MoveToSlotRequested.Subscribe(_onMoveRequested);
    _sector->AnimationEnabled.OnChange.Subscribe(_onAnimationsChanged);
    _sector->IsFuture.OnChange.Subscribe(_onOtherSector);
    StoreContext(_sector);
}

void VantrelSectorView::WhenDestroyed() {
    if (_sector) {
        _sector->MoveToSlotRequested.Unsubscribe(_onMoveRequested);
        _sector->AnimationEnabled.OnChange.Unsubscribe(_onAnimationsChanged);
        _sector->IsFuture.OnChange.Unsubscribe(_onOtherSector);
    }
    BaseView::WhenDestroyed();
}

void VantrelSectorView::WhenStarted() {
    _views = Node()->GetAllBelow<UUISectorBuildingView>();
    FitWidth();
    ShowSlots();
    FollowAnimations();
}

/// Moves the camera back if the screen is narrower than 9:16. Otherwise the buildings beside the command centre would
/// be beyond its edges.
void VantrelSectorView::FitWidth() {
    constexpr float Narrowest = 9.0f / 16;
    const float aspect = SectorCamera ? SectorCamera->GetCamera()->Aspect() : Narrowest;
    if (aspect < Narrowest) SectorCamera->SetZoom(SectorCamera->Zoom() * Narrowest / aspect);
}

int32_t VantrelSectorView::SlotOf(const UUISectorBuildingView& view) const {
    return _sector->IsFuture ? view.FutureSlotId : view.SlotId;
}

/// The ordinary base and the future city use the same views for their slots. Gives each view the slot of the part that
/// is shown now. Hides views that have no slot in this part.
void VantrelSectorView::ShowSlots() {
    RemovePointer();
    for (const auto& view : _views) {
        const auto slot = (*_sector)[SlotOf(*view)];
        view->Node()->SetActive(slot != nullptr);
        if (slot) view->SetContext(slot);
    }
    OnCameraZoom();  // shows or hides the details of the buildings
}

/// Called after the player has switched between the base and the future city. Shows the other slots and moves the
/// camera to the centre.
void VantrelSectorView::OnOtherSector() {
    ShowSlots();
    constexpr float UnusedZoom = 1;
    if (SectorCamera) SectorCamera->MoveCameraWithTweener({}, nullptr, /*tweenZoom=*/false, UnusedZoom);
}

/// Turns animations on or off, according to the player's settings.
void VantrelSectorView::FollowAnimations() {
    for (const auto& view : _views) view->EnableAnimation(_sector->AnimationEnabled);
}

void VantrelSectorView::OnEnabled() {
    if (!SectorCamera) return;
    SectorCamera->OnCameraDrag.Subscribe(_onCameraDrag);
    SectorCamera->OnCameraZoom.Subscribe(_onCameraZoom);
    SectorCamera->OnCameraPressed.Subscribe(_onCameraPressed);
}

void VantrelSectorView::OnDisabled() {
    if (!SectorCamera) return;
    SectorCamera->OnCameraDrag.Unsubscribe(_onCameraDrag);
    SectorCamera->OnCameraZoom.Unsubscribe(_onCameraZoom);
    SectorCamera->OnCameraPressed.Unsubscribe(_onCameraPressed);
}

void VantrelSectorView::OnCameraDrag() {
    _sector->OnSectorMoveStarted();
    RemovePointer();
}

/// Shows more details of the buildings if the camera is near. From afar, they would hide the base.
void VantrelSectorView::OnCameraZoom() {
    if (!SectorCamera) return;
    constexpr float Near = 0.4f;
    const bool isNear = SectorCamera->ZoomValue01() < Near;
    for (const auto& view : _views)
        if (const auto slot = (*_sector)[SlotOf(*view)]) slot->IsNear.Set(isNear);
}

void VantrelSectorView::EnableGently() {
    _isGentlyDisabled = false;
    if (SectorCamera) SectorCamera->GetCamera()->SetEnabled(true);
    if (const auto weather = Node()->Get<WeatherControl>()) weather->SetEnabled(true);
    if (Node()->IsActive()) _sector->Enable();
}

/// Stops the expensive parts of the base while the player doesn't see it, such as its camera and the weather. The base
/// itself stays loaded, so that it appears at once when the player returns.
void VantrelSectorView::DisableGently() {
    _isGentlyDisabled = true;
    if (SectorCamera) SectorCamera->GetCamera()->SetEnabled(false);
    if (const auto weather = Node()->Get<WeatherControl>()) weather->SetEnabled(false);
    if (!Node()->IsActive()) return;
    RemovePointer();
    _sector->Disable();
}

void VantrelSectorView::InitMovingToTarget(int32_t slotId, Action<> callback, bool needPointer, bool tweenZoom,
                                           float targetZoom) {
    const auto target = _views.FirstOrDefault([&](const auto& view) { return view && SlotOf(*view) == slotId; });
    InitMovingToTarget(target, std::move(callback), needPointer, tweenZoom, targetZoom);
}

/// Moves the camera to a slot. Then calls `callback` and shows a ring around the building. If `needPointer` is true, an
/// arrow also points to the building. The zoom changes to `targetZoom` only if `tweenZoom` is true.
void VantrelSectorView::InitMovingToTarget(const Link<UUISectorBuildingView>& target, Action<> callback,
                                           bool needPointer, bool tweenZoom, float targetZoom) {
    if (!target || !SectorCamera) return;
    _sector->OnSectorMoveStarted();
    SectorCamera->MoveCameraWithTweener(target->Node()->Transform()->Position(),
        [this, target, needPointer, callback = std::move(callback)] {
            callback.SafeInvoke();
            if (!target) return;
            _sector->OnSectorMoveFinished(SlotOf(*target));
            RemovePointer();
            if (needPointer) AddPointer(*target->Node());
        }, tweenZoom, targetZoom);
}

/// Adds an arrow that points to a building.
void VantrelSectorView::AddPointer(const SceneNode& target) {
    const auto box = target.GetBelow<BoxCollider>();
    if (!BuildingPointerTemplate || !box) return;
    _pointerInstance = BuildingPointerTemplate->Clone(box->Node());
    _pointerInstance->Transform()->SetLocalPosition(box->Center);
    _pointerInstance->SetLayerOfAll(box->Node()->Layer());
}

void VantrelSectorView::RemovePointer() {
    if (const auto pointer = std::exchange(_pointerInstance, nullptr)) pointer->Destroy();
}

}
