#include "screens/scene/sector/SectorContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/settings/BuildSettings.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSlotData.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/CharacterWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "services/settings/SettingsManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(SectorSoundContext, RefreshableContext, FIELD(FarmSoundEnabled))
VANTREL_TYPE(VantrelSectorContext, RefreshableContext,
    FIELD(SectorSound), FIELD(IsFuture), METHOD(OnShowDevelopmentPopup))
VANTREL_TYPE(VantrelSectorHolder, RefreshableContext, FIELD(Sector))

void SectorSoundContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Sector().OnBuildingFinished); }

void SectorSoundContext::Refresh(const UserReadGuard& user) {
    constexpr int32_t FirstLevelWithSound = 2;
    FarmSoundEnabled.Set(user.Sector().GetBuildingsCount(BuildingTypeId::BuildingIdHousingEstate, FirstLevelWithSound) >
                         0);
}

void SectorSoundContext::OnDisabled() { FarmSoundEnabled.Set(false); }

/// Creates a context for each slot of the base and of the future city. Also observes the quests. A quest can show the
/// player a building with a ring around it, and this ring disappears when the quest is completed.
void VantrelSectorContext::Initialize(const UserReadGuard& user) {
    _quests.Subscribe(user.Quests().QuestStateChanged, {this, &VantrelSectorContext::OnQuestChanged});
    const auto data = StaticData::Current();
    for (const auto& slot : data->SlotData->Slots) {
        const auto context = New<SectorBuildingContext>();
        context->Set(slot);
        _contexts.Set(slot->Id, context);
        context->Enable();
    }
}

void VantrelSectorContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Character().OnCharacterChanged);
    Subscriber.Enable(user.GameSettings().OnChanged);
}

/// Applies the player's option for animations. If MoveToSlot() was called, asks the view to move the camera to the
/// slot.
void VantrelSectorContext::Refresh(const UserReadGuard&) {
    AnimationEnabled.Set(AppModel::Settings().AnimationEnabled() != SettingState::Disabled);
    if (_moveToSlotId <= 0) return;
    _isMoving = true;
    MoveToSlotRequested.Raise(_moveToSlotId);
}

void VantrelSectorContext::EnableChildren() {
    RefreshableContext::EnableChildren();
    for (const auto& [id, slot] : _contexts) slot->Enable();
}

void VantrelSectorContext::DisableChildren() {
    for (const auto& [id, slot] : _contexts) slot->Disable();
    RefreshableContext::DisableChildren();
}

void VantrelSectorContext::OnDisabled() { HideAllSelectors(); }

/// Shows the ordinary base or the future city.
void VantrelSectorContext::Show(SceneLayer layer) {
    if (IsFuture == (layer == SceneLayer::Future)) return;
    HideAllSelectors();
    // Otherwise, buildings would be celebrated again when the player returns to them.
    for (const auto& [id, slot] : _contexts)
        if (const auto building = slot->Context->Value()) building->JustBuilt.Set(false);
    IsFuture.Set(layer == SceneLayer::Future);
    MarkAsDirty();  // starts the camera, which may wait for a slot of this part
}

void VantrelSectorContext::MoveToBuilding(int64_t id) {
    for (const auto& [slotId, slot] : _contexts) {
        const auto building = slot->Context->Value();
        if (building && building->Building.Value() && building->Building.Value()->BuildingId == id)
            return MoveToSlot(slotId);
    }
}

void VantrelSectorContext::MoveToSlot(int32_t slotId) {
    if (!_contexts.ContainsKey(slotId)) return;
    _moveToSlotId = slotId;
    _isMoving = false;
    MarkAsDirty();
}

void VantrelSectorContext::OnSectorMoveFinished(int32_t slotId) {
    if (_isMoving) _moveToSlotId = -1;
    const auto slot = (*this)[slotId];
    if (const auto building = slot ? slot->Context->Value() : nullptr) building->ToggleSelection(true);
}

void VantrelSectorContext::OnQuestChanged(const UserReadGuard&, Ref<QuestState> quest) {
    if (quest->StateId == QuestStateId::Completed) HideAllSelectors();  // the quest may have selected a building
}

void VantrelSectorContext::HideAllSelectors() {
    for (const auto& [id, slot] : _contexts)
        if (const auto building = slot->Context->Value()) building->ToggleSelection(false);
}

void VantrelSectorContext::OnShowDevelopmentPopup() {
    if (BuildSettingsConfig::HasDeveloperTools()) AppViewModel::Popups()->Open(PopupType::DevelopmentPopup);
}

}
