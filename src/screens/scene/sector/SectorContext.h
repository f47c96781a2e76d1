#pragma once

#include "base/Dictionary.h"
#include "core/EventSubscriber.h"
#include "screens/scene/sector/SectorBuildingContext.h"

namespace vantrel {

class QuestState;

/// Shows a building or slot of the home sector to the player, from whatever screen he comes.
class ISectorsHolder : public Interface {
public:
    virtual void MoveToBuilding(int64_t buildingId) = 0;
    virtual void MoveToSlot(int32_t slotId) = 0;
};

/// What is heard in the city beside its hum.
class SectorSoundContext : public RefreshableContext {
    VANTREL_OBJECT(SectorSoundContext)
    BoolProperty FarmSoundEnabled;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    /// Under other screens it is quiet.
    void OnDisabled() override;
};

/// The home sector, and the city of the future, which has slots of its own in the same place.
class VantrelSectorContext : public RefreshableContext {
    VANTREL_OBJECT(VantrelSectorContext)
public:
    Child<SectorSoundContext> SectorSound;
    BoolProperty AnimationEnabled;
    /// Which of the two is shown.
    BoolProperty IsFuture;

    /// The camera is to go to a slot.
    Notice<int32_t> MoveToSlotRequested;

    /// Null for a slot that the sector doesn't have.
    Ref<SectorBuildingContext> operator[](int32_t slotId) const { return _contexts.GetValueOrDefault(slotId); }

    void Show(SceneLayer layer);
    // What the sector doesn't show is ignored.
    void MoveToBuilding(int64_t id);
    void MoveToSlot(int32_t slotId);
    // Of the camera.
    void OnSectorMoveStarted() { HideAllSelectors(); }
    void OnSectorMoveFinished(int32_t slotId);
    /// The player looks around himself.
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
    int32_t _moveToSlotId = -1;  // until the camera has arrived
    bool _isMoving = false;      // there, and not still to where it was sent before
    EventSubscriber _quests;
};

/// The sector's side of the main scene.
class VantrelSectorHolder : public Implements<RefreshableContext, ISectorsHolder> {
    VANTREL_OBJECT(VantrelSectorHolder)
    Child<VantrelSectorContext> Sector;

    void MoveToBuilding(int64_t buildingId) override { Sector->MoveToBuilding(buildingId); }
    void MoveToSlot(int32_t slotId) override { Sector->MoveToSlot(slotId); }
};

}
