#include "model/map/UserNoteManager.h"

#include "core/ModelManager.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/map/MapPos.h"
#include "model/map/Unit.h"
#include "model/map/UnitWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserWorldData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "net/user/ResponseDto.h"
#include "net/user/ResponseStep.h"

namespace vantrel {

VANTREL_MANAGER(UserNotes, UserNoteManager, .OnStop = &UserNoteManager::Clear)

UserNoteManager::Note UserNoteManager::GetBySocialId(const String& socialId) const {
    if (String::IsNullOrEmpty(socialId)) return nullptr;
    return Find([&](const Note& note) { return note->SocialId == socialId; });
}

UserNoteManager::Note UserNoteManager::GetByMapPos(const vantrel::MapPos& pos) const {
    return Find([&](const Note& note) { return note->MapPos == MapPosStruct(pos); });
}

bool UserNoteManager::TryGet(const MapId& id, Ref<const UserNote>& note) const {
    note = (*this)[id.EntityId()];
    return static_cast<bool>(note);
}

bool UserNoteManager::TryGet(const MapId& id, Ref<const ExternalSlotNote>& slot) const {
    const auto note = (*this)[id.EntityId()];
    slot = note && note->ExternalSlots
               ? note->ExternalSlots.FirstOrDefault([&](const auto& each) { return each->GetMapId() == id; })
               : nullptr;
    return static_cast<bool>(slot);
}

void UserNoteManager::Complete(UserNote& note) const {
    if (!note.ExternalSlots) return;
    for (const auto& slot : note.ExternalSlots) slot->UserId = note.Id;
}

void UserNoteManager::Update(int64_t id, const List<Ref<EffectItem>>& effects) {
    if (!effects.IsNullOrEmpty()) Update(id, [&](UserNote& note) { note.UpdateEffects(effects); });
}

void UserNoteManager::Update(int64_t id, const List<Ref<LightEffectItem>>& effects) {
    if (!effects.IsNullOrEmpty()) Update(id, [&](UserNote& note) { note.UpdateEffects(effects); });
}

void UserNoteManager::Update(int64_t id, int32_t characterTypeId, const String& sectorAvatar) {
    Update(id, [&](UserNote& note) {
        note.CharacterTypeId = characterTypeId;
        note.SectorAvatar = sectorAvatar;
    });
}

void UserNoteManager::Update(int64_t id, const String& sectorName, const String& sectorAvatar,
                             const String& countryCode) {
    Update(id, [&](UserNote& note) {
        note.SectorName = sectorName;
        note.SectorAvatar = sectorAvatar;
        note.CountryCode = countryCode;
    });
}

void UserNoteManager::Update(const UserReadGuard& user, const UserGameData& gameData) {
    Update(user.Id(), [&](UserNote& note) { note.Update(gameData); });
    user.Sector().OnUserInfoChanged.Enqueue();
}

void UserNoteManager::UpdateLevel(int64_t id, int32_t level) {
    Update(id, [&](UserNote& note) { note.Level = level; });
}

void UserNoteManager::UpdateRobberyDate(int64_t id, DateTime date) {
    Update(id, [&](UserNote& note) { note.LastSectorRobberyDate = date; });
}

void UserNoteManager::UpdateMissileStrikeDate(int64_t id, DateTime date) {
    Update(id, [&](UserNote& note) { note.LastMissileStrikeDate = date; });
}

void UserNoteManager::UpdateMapPos(int64_t id, const Ref<vantrel::MapPos>& pos) {
    Update(id, [&](UserNote& note) { note.MapPos = pos; });
}

void UserNoteManager::UpdateExternalSlotBuildingBroken(int64_t id, int32_t slotId, bool broken) {
    Update(id, [&](UserNote& note) { note.UpdateExternalSlot(slotId, broken); });
}

void UserNoteManager::SwapMapPos(int64_t id, const Ref<vantrel::MapPos>& oldPos, const Ref<vantrel::MapPos>& newPos) {
    if (!Contains(id)) return;
    const auto other = Find([&](const Note& note) { return note->Id != id && AreEqual(note->MapPos, newPos); });
    UpdateMapPos(id, newPos);
    if (other) UpdateMapPos(other->Id, oldPos);
}

void UserNoteManager::PostUpdate(const List<Ref<UserNote>>& notes) {
    if (!AppModel::IsActive()) return;
    auto ids = HashSet<int64_t>::New();
    for (const auto& note : notes) ids.Add(note->Id);
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto& world = user.RawGameData()->WorldData;
    if (!world || !world->Units) return;
    for (const auto& unit : world->Units)
        if (ids.Contains(unit->OwnerUserId) || ids.Contains(unit->TargetUserId))
            user.Units().OnUnitStateChanged.Enqueue(unit);
}

VANTREL_RESPONSE_STEP(UserNotes, [](UserEditGuard&, const Ref<ResponseDto>& dto) {
    if (dto->RefreshResults && dto->RefreshResults->UserNotes)
        AppModel::UserNotes().Update(dto->RefreshResults->UserNotes);
})
VANTREL_RESPONSE_STEP(OwnNote, [](UserEditGuard& user, const Ref<ResponseDto>& dto) {
    AppModel::UserNotes().Update(user, *dto->UserGameData);
})

}
