/*
 * Answers questions about the cached public data of players: who is at a cell of the map, who is
 * protected from attacks, and how another player relates to the signed-in player. Changes go
 * through the inherited `Update`, which passes an editable note to a lambda. The named update
 * functions are thin wrappers that choose the fields to set. The response steps at the end feed
 * server responses into the cache, and `PostUpdate` passes changes on to the marching units that
 * involve the changed players.
 */
#include "model/map/UserNoteManager.h"

#include "core/ModelManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitWrapper.h"
#include "model/commands/ResponseDto.h"
#include "model/commands/ResponseStep.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/map/MapManager.h"
#include "model/map/UserNote.h"
#include "model/map/UserWorldData.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "services/text/PlayerTexts.h"

namespace vantrel {

// Empties the cache when the manager stops, so that no notes remain for the next start.
VANTREL_MANAGER(UserNotes, UserNoteManager, .OnStop = &UserNoteManager::Clear)

UserNoteManager::Note UserNoteManager::GetBySocialId(const String& socialId) const {
    // Without this check, an empty id would match the first cached player whose own `SocialId` is
    // empty.
    if (String::IsNullOrEmpty(socialId)) return nullptr;
    return Find([&](const Note& note) { return note->SocialId == socialId; });
}

UserNoteManager::Note UserNoteManager::GetByMapPos(const vantrel::MapPos& pos) const {
    return Find([&](const Note& note) { return note->MapPos == MapPosStruct(pos); });
}

bool UserNoteManager::TryGet(const MapId& id, Ref<const UserNote>& note) const {
    // `UserNote::GetMapId` builds the map id from the player's id, so the entity id is the key of
    // the cache.
    note = (*this)[id.EntityId()];
    return static_cast<bool>(note);
}

bool UserNoteManager::TryGet(const MapId& id, Ref<const ExternalSlotNote>& slot) const {
    const auto note = (*this)[id.EntityId()];
    // The entity id of an outpost is the id of its owner. It finds the note, and the full id then
    // selects the slot. `slot` becomes null if the player isn't cached or has no such slot, so an
    // old value of the caller doesn't survive.
    slot = note && note->ExternalSlots
               ? note->ExternalSlots.FirstOrDefault([&](const auto& each) { return each->GetMapId() == id; })
               : nullptr;
    return static_cast<bool>(slot);
}

List<UserNoteManager::Note> UserNoteManager::GetByMapRect(const MapRect& rect) const {
    // Tests only the position of the base. A player whose outpost alone lies in the rectangle
    // isn't returned.
    return Get([&](const Note& note) { return MapManager::IsInRect(note->MapPos, rect) && !note->IsInactiveV2(); });
}

/// Calls `visit` for each cell on which the player has an outpost slot.
template <class Visit>
static void ForEachSlot(const UserNote& note, Visit visit) {
    // The list itself can be null, not just empty.
    if (!note.ExternalSlots) return;
    for (const auto& slot : note.ExternalSlots)
        if (slot->MapPos) visit(MapPosStruct(*slot->MapPos));
}

/// Leaves out bases of inactive players, because another base can take their cells. Only bases with the state
/// `InactiveLocked` keep their cells.
void UserNoteManager::ValidateOnUsers(const MapRectStruct& rect, List<MapPosStruct>& result) const {
    // Appends to `result` without clearing it, so a caller can collect cells from several sources
    // in one list.
    const auto add = [&](MapPosStruct pos) {
        if (rect.Contains(pos)) result.Add(pos);
    };
    for (const auto& note : Get()) {
        // The state matters only for the base. If a player's free inactive base is at (5, 5) and
        // an outpost at (6, 5), only (6, 5) is added.
        if (note->MapPos && (note->IsActiveOrMovingOnMap() || note->IsInactiveLocked())) add(*note->MapPos);
        ForEachSlot(*note, add);
    }
}

bool UserNoteManager::ValidatePosition(MapPosStruct pos) const {
    // Searches for any player who occupies the cell. Unlike in ValidateOnUsers(), a base counts
    // here whatever its state is. Only cached players are considered.
    return !Find([&](const Note& note) {
        bool isTaken = note->MapPos == pos;
        // `|=` keeps an earlier match, so a later outpost on another cell can't reset it.
        ForEachSlot(*note, [&](MapPosStruct slot) { isTaken |= slot == pos; });
        return isTaken;
    });
}

// Uses the server's clock and keeps fractions: 36 hours are 1.5 days. A time in the future gives a
// negative number, which is below the limits used here.
static double DaysSince(DateTime time) { return (AppModel::ServerTime().UtcNow() - time).TotalDays(); }

/// The protection ends after some days, or earlier if the player reaches a certain level.
bool UserNoteManager::IsUserUnderNoviceProtection(const Note& note) {
    // The null check must come first, because the code below dereferences the note. The feature
    // setting switches this protection off for all players.
    if (!note || !Features()->Unit->NoviceProtectionEnabled) return false;
    const auto configuration = StaticData::Current();
    const auto now = AppModel::ServerTime().UtcNow();
    // Both limits are inclusive, and exceeding one of them is enough to end the protection. With
    // limits of 3 days and level 5, a player of level 5 is protected after 2.5 days, but a player
    // of level 6 isn't.
    return DaysSince(note->RegistrationTime) <= configuration->NoviceUserDays &&
           note->Level <= configuration->NoviceUserLevel && !note->HasEffect(EffectTypeId::UserFullProtection, now) &&
           !note->HasEffect(EffectTypeId::UserProtectionIntelligence, now);
}

bool UserNoteManager::IsUserUnderOldPlayerProtection(const Note& note) {
    // Players without a return date aren't protected. This limit is exclusive: the protection is
    // over once exactly `ElderSectorProtectionDays` have passed.
    return note && note->LastReturnDate &&
           DaysSince(*note->LastReturnDate) < StaticData::Current()->ElderSectorProtectionDays;
}

bool UserNoteManager::IsUserUnderNewPlayerProtection(const Note& note) {
    const auto configuration = StaticData::Current();
    // Doesn't depend on `NoviceProtectionEnabled`, so the result can be true while the novice
    // protection is switched off.
    return note && note->Level <= configuration->SkilledUserLevel &&
           DaysSince(note->RegistrationTime) <= configuration->SkilledUserDays;
}

UserNoteStatus UserNoteManager::GetUserNoteStatus(const Note& note) {
    return GetUserNoteStatus(AppModel::ReadUser(), note);
}

/// Returns the relation of another player to the signed-in player. If several relations apply, returns the first one in
/// this order:
/// - `Ally`: a member of the same alliance
/// - `Enemy`: a player with whom there was an attack
/// - `NewUser`: a beginner, who is protected from attacks
/// - `Helper`: a player with whom troops or goods were exchanged
/// - `Friend`: a friend from a social network
UserNoteStatus UserNoteManager::GetUserNoteStatus(const UserReadGuard& user, const Note& note) {
    // The note must not be null here, unlike in the protection functions.
    const int64_t id = note->Id;
    // Must come before the alliance check, which would otherwise report signed-in players as their
    // own allies.
    if (id == user.Id()) return UserNoteStatus::ThisUser;
    if (IsDemoUser(id)) return UserNoteStatus::DemoUser;
    const auto& alliance = user.Alliance();
    // Both players need an alliance before the ids are compared, so two players without one don't
    // count as allies.
    if (note->AllianceId && alliance.HasAlliance() && note->AllianceId == alliance.UserAllianceId())
        return UserNoteStatus::Ally;
    const auto& known = user.KnownUsers();
    // Comes before the check for beginners, so a beginner with whom there was an attack is an
    // `Enemy`, not a `NewUser`.
    if (known.IsEnemy(id)) return UserNoteStatus::Enemy;
    if (IsUserUnderNoviceProtection(note)) return UserNoteStatus::NewUser;
    if (known.IsMate(id)) return UserNoteStatus::Helper;
    return known.IsFriend(id) ? UserNoteStatus::Friend : UserNoteStatus::UnknownUser;
}

void UserNoteManager::Complete(UserNote& note) const {
    note.SectorName = PlayerTexts::CleanName(note.SectorName);
    note.FullName = PlayerTexts::CleanName(note.FullName);
    if (!note.ExternalSlots) return;
    // Copies the owner's id into each slot, so that a slot can be used without the note that
    // contains it.
    for (const auto& slot : note.ExternalSlots) slot->UserId = note.Id;
}

void UserNoteManager::Update(int64_t id, const List<Ref<EffectItem>>& effects) {
    // This kind of list replaces all effects of the player. An empty list is ignored, so it can't
    // be used to remove them.
    if (!effects.IsNullOrEmpty()) Update(id, [&](UserNote& note) { note.UpdateEffects(effects); });
}

void UserNoteManager::Update(int64_t id, const List<Ref<LightEffectItem>>& effects) {
    // These effects are merged into the existing ones, so an empty list would change nothing and
    // the edit is skipped.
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
    // Queued after the edit, so that listeners find the new data in the cache. This happens even
    // if the player's own note isn't cached.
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

void UserNoteManager::UpdateExternalSlots(int64_t id, const ExternalSlotsData& data) {
    Update(id, [&](UserNote& note) { note.UpdateExternalSlots(data); });
}

void UserNoteManager::UpdateExternalSlotBuildingBroken(int64_t id, int32_t slotId, bool broken) {
    Update(id, [&](UserNote& note) { note.UpdateExternalSlot(slotId, broken); });
}

void UserNoteManager::SwapMapPos(int64_t id, const Ref<vantrel::MapPos>& oldPos, const Ref<vantrel::MapPos>& newPos) {
    // Without this check, the other base would move to `oldPos` although this player's note can't
    // be changed.
    if (!Contains(id)) return;
    // The search must run before the first move, because afterwards both notes would have
    // `newPos`. Excluding `id` matters if this player's note already has the new position.
    // Example: if A moves from (1, 1) to (4, 2), where B is, B gets (1, 1).
    const auto other = Find([&](const Note& note) { return note->Id != id && AreEqual(note->MapPos, newPos); });
    UpdateMapPos(id, newPos);
    if (other) UpdateMapPos(other->Id, oldPos);
}

/// Notifies the screens that show marching units after the public data of players has changed. These screens show the
/// names of the players who own the units or are their targets.
void UserNoteManager::PostUpdate(const List<Ref<UserNote>>& notes) {
    if (!AppModel::IsActive()) return;
    // With a set, each unit needs at most two lookups, however many notes have changed.
    auto changedUserIds = HashSet<int64_t>::New();
    for (const auto& note : notes) changedUserIds.Add(note->Id);
    const auto user = AppModel::ReadUser();
    const auto& world = user.RawGameData()->WorldData;
    if (!world || !world->Units) return;
    for (const auto& unit : world->Units)
        if (changedUserIds.Contains(unit->OwnerUserId) || changedUserIds.Contains(unit->TargetUserId))
            user.Units().OnUnitStateChanged.Enqueue(unit);
}

VANTREL_RESPONSE_STEP(UserNotes, [](UserEditGuard&, const Ref<ResponseDto>& dto) {
    // Both the refresh results and their list of notes are optional in a response.
    if (dto->RefreshResults && dto->RefreshResults->UserNotes)
        AppModel::UserNotes().Update(dto->RefreshResults->UserNotes);
})
VANTREL_RESPONSE_STEP(OwnNote, [](UserEditGuard& user, const Ref<ResponseDto>& dto) {
    // Copies the new game data into the player's own note, so that the map shows the same state as
    // the rest of the game.
    AppModel::UserNotes().Update(user, *dto->UserGameData);
})

}
