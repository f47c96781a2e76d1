#pragma once

#include "base/Dictionary.h"
#include "core/EventSubscriber.h"
#include "screens/scene/sector/SectorBuildingContext.h"

namespace vantrel {

class QuestState;

/// Moves the camera to a building or a slot in the player's base. Other screens call this, for example for a quest.
class ISectorsHolder : public Interface {
public:
    virtual void MoveToBuilding(int64_t buildingId) = 0;
    virtual void MoveToSlot(int32_t slotId) = 0;
};

/// Plays the sounds of the housing estates in the base.
class SectorSoundContext : public RefreshableContext {
    VANTREL_OBJECT(SectorSoundContext)
    BoolProperty FarmSoundEnabled;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    /// Called when another screen covers the base. Stops the sounds.
    void OnDisabled() override;
};

/// The player's base. It has two parts: the ordinary base and the future city. The screen shows only one of them at a
/// time, so slots of both parts use the same places on the screen.
class VantrelSectorContext : public RefreshableContext {
    VANTREL_OBJECT(VantrelSectorContext)
public:
    Child<SectorSoundContext> SectorSound;
    BoolProperty AnimationEnabled;
    /// True while the screen shows the future city instead of the ordinary base.
    BoolProperty IsFuture;

    /// Sent when the camera must move to a slot. The argument is the slot's id.
    Notice<int32_t> MoveToSlotRequested;

    /// Returns the slot, or null if it doesn't exist.
    Ref<SectorBuildingContext> operator[](int32_t slotId) const { return _contexts.GetValueOrDefault(slotId); }

    void Show(SceneLayer layer);
    // Moves the camera to a building. Does nothing if the building isn't visible in the base.
    void MoveToBuilding(int64_t id);
    void MoveToSlot(int32_t slotId);
    /// Called when the camera starts moving. Removes the ring around the selected building.
    void OnSectorMoveStarted() { HideAllSelectors(); }
    /// Called when the camera has arrived at a slot. Shows a ring around the slot's building.
    void OnSectorMoveFinished(int32_t slotId);
    /// Call this when the player moves the camera. Cancels a planned movement to a slot.
    void CancelMove() noexcept { _moveToSlotId = -1; }

    void OnShowDevelopmentPopup();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnDisabled() override;
    void EnableChildren() override;
    void DisableChildren() override;

private:
    void OnQuestChanged(const UserReadGuard& user, Ref<QuestState> quest);
    void HideAllSelectors();

    Dictionary<int32_t, Ref<SectorBuildingContext>> _contexts = Dictionary<int32_t, Ref<SectorBuildingContext>>::New();
    int32_t _moveToSlotId = -1;  // -1 when the camera has arrived
    bool _isMoving = false;      // true while the camera moves to `_moveToSlotId`
    EventSubscriber _quests;
};

/// Contains the context of the base for the main scene. Passes calls of `ISectorsHolder` to this context.
class VantrelSectorHolder : public Implements<RefreshableContext, ISectorsHolder> {
    VANTREL_OBJECT(VantrelSectorHolder)
    Child<VantrelSectorContext> Sector;

    void MoveToBuilding(int64_t buildingId) override { Sector->MoveToBuilding(buildingId); }
    void MoveToSlot(int32_t slotId) override { Sector->MoveToSlot(slotId); }
};

}
