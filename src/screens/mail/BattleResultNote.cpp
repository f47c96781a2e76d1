#include "screens/mail/BattleResultNote.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/army/BattleResult.h"
#include "model/army/TroopsOrderId.h"
#include "model/economy/ExternalSlotResult.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/AllianceAchievementType.h"
#include "screens/controls/AvatarContexts.h"
#include "screens/controls/NoteContext.h"
#include "screens/mail/MailHelper.h"

namespace vantrel {

BattleResultNote BattleResultNote::GetNotes(int64_t targetId) {
    if (targetId < 0) return {.LocationNote = AppModel::LocationNotes().GetByTargetId(targetId)};
    return {.UserNote = AppModel::UserNotes()[targetId]};
}

/// Returns the player's opponent in a battle: another player, a raid location, a mine, a tower, a city or an outpost.
/// Some enemies belong to the game and not to a player. For them, returns an empty note.
static BattleResultNote GetOpponent(const UserReadGuard& user, const BattleResult& result) {
    const bool isAttacker = MailHelper::IsAttacker(result, user.Id());
    if (result.SectorTypeId == MapObjectTypeId::RaidLocation)
        return {.RaidLocation = user.Raids().Get(isAttacker ? result.DefenderUserId : result.AttackerUserId)};
    if (result.AllianceCityInfo) return {.LocationNote = AppModel::LocationNotes()[result.AllianceCityInfo->CityId]};
    if (result.ExternalSlotResult && isAttacker)
        return {.ExternalSlot = result.ExternalSlotResult, .SlotOwnerId = result.DefenderUserId};
    const bool isStaged = result.DefenderUserId == 0;  // a battle that the game stages for new players
    if (isStaged) return {};
    // Usually, show the owner of the place (`SectorUserId`). But if a single player has attacked the place and its
    // owner has defended it, show the attacker. `Supporters` are the other players in a joint attack.
    const bool showsAttacker =
        !isAttacker && result.SectorUserId == result.DefenderUserId && result.Supporters.IsNullOrEmpty();
    const auto id = showsAttacker ? result.AttackerUserId : result.SectorUserId;
    const bool isUnknown = id == 0 && MailHelper::IsAttackerHidden(result);  // hidden missiles or scouts
    if (isUnknown) return {.IsUnknownEnemy = true};
    return BattleResultNote::GetNotes(id);
}

/// Returns the city if the report says that an alliance's city has gained or lost a level. Otherwise returns null. The
/// result is the city's negative id, as in reports about battles.
static std::optional<int64_t> GetCityTarget(const MessageBody& body) {
    const bool isAboutCity = body.TypeId == MessageTypeId::AllianceAchievementCompleted && body.AllianceId &&
                             (body.AllianceAchievementTypeId == AllianceAchievementTypeId::CityUpgraded ||
                              body.AllianceAchievementTypeId == AllianceAchievementTypeId::CityDowngraded);
    if (!isAboutCity) return {};
    const auto city = AppModel::LocationNotes().Find(
        [&](const auto& note) { return note->IsCity() && note->OccupantAllianceId == body.AllianceId; });
    return city ? std::optional(LocationNoteManager::TargetIdOf(city->Id)) : std::nullopt;
}

BattleResultNote BattleResultNote::GetNotes(const UserReadGuard& user, const Message& message) {
    using enum MessageTypeId;
    const auto& body = *message.Body;
    const auto& from = body.UserIdFrom;
    const auto& to = body.UserIdTo;
    const auto& ally = message.Header->RefUserId;  // the ally who has shared the report, or null
    if (body.TypeId == MessageTypeId::BattleResult)
        return ally ? GetNotes(*ally) : GetOpponent(user, *body.BattleResult);

    std::optional<int64_t> target;
    if (ally) {
        target = from == ally ? from : to;
    } else {
        // Mines, towers and cities have negative ids. If one of them has sent troops back, show the receiver.
        const bool isSentBackByLocation = body.TypeId == TroopsSentBack && from && *from < 0;
        if (isSentBackByLocation || from == user.Id())
            target = to;
        else if (to == user.Id() || body.TypeId == DynamicMineTargetMineCantBeAttacked)
            target = from;  // the sender, or the mine that has expired
        // A report about a new level of an alliance's city always shows the city.
        if (const auto city = GetCityTarget(body)) target = city;
        // Reports about members of the alliance name them in `ChangedUserId`.
        if (!target) target = body.ChangedUserId ? body.ChangedUserId : to;
    }
    return target ? GetNotes(*target) : BattleResultNote();
}

/// Returns the mine or city with this negative id. Returns null for towers, because reports show the leader of the
/// alliance that has occupied the tower.
static Ref<const LocationNote> GetMineOrCity(int64_t id) {
    const auto note = AppModel::LocationNotes().GetByTargetId(id);
    return note && (note->IsMine() || note->IsCity()) ? note : nullptr;
}

/// Returns the attacker (`isAttacker`) or the defender of a battle in a raid location. In such a battle, the player
/// fights against enemies that belong to the game. For these enemies, returns an empty note.
static BattleResultNote GetRaider(const UserReadGuard& user, const BattleResult& result, bool isAttacker) {
    const auto raid = user.Raids().Get(result.SectorUserId);
    const auto type = raid ? raid->Type() : nullptr;
    // The player attacks raid locations of some types, and defends the others. If the raid location has already
    // disappeared, its type is unknown. Then look for the player's id in the report.
    const auto reportedId = isAttacker ? result.AttackerUserId : result.DefenderUserId;
    const bool isPlayer = type ? type->IsAttacking() == isAttacker : reportedId == user.Id();
    return isPlayer ? BattleResultNote::GetNotes(user.Id()) : BattleResultNote();
}

/// If the player took part in a joint attack, returns the player instead of the leader of the attack. Some enemies
/// belong to the game and not to a player. For them, returns the mine or city that they have attacked, or an empty
/// note.
BattleResultNote BattleResultNote::GetAttackerNotes(const UserReadGuard& user, const Message& message) {
    const auto& result = *message.Body->BattleResult;
    const bool isStaged = result.DefenderUserId == 0;  // a battle that the game stages for new players
    // If enemies of the game have attacked a mine, a tower or a city, the report contains the negative id of this place
    // as the attacker. But in staged battles, a negative id belongs to an enemy character.
    const bool isPlace = result.AttackerUserId < 0 && !isStaged;
    if (isPlace) return {.LocationNote = GetMineOrCity(result.AttackerUserId)};
    if (result.SectorTypeId == MapObjectTypeId::RaidLocation) return GetRaider(user, result, /*isAttacker=*/true);
    if (MailHelper::IsAttackerHidden(result)) return {.IsUnknownEnemy = true};
    return GetNotes(MailHelper::IsSupporter(result, user.Id()) ? user.Id() : result.AttackerUserId);
}

/// Returns true if the report shows its reader instead of the defender. Call this only for a reader who was neither the
/// attacker nor the defender nor the owner of the place. Usually, the troops of such a reader have supported the
/// defender, so the result is true. The leader of an alliance is an exception: after an attack or a reconnaissance, the
/// result is true only if the target was the city of this alliance.
static bool IsShownAsSupporter(const UserReadGuard& user, const BattleResult& result) {
    const bool isLeader = user.Alliance().UserInAlliance() && user.Alliance().IsAllianceLead();
    const bool isAttackOrRecon = result.AttackerTroopsOrder == TroopsOrderId::Attack ||
                                 result.AttackerTroopsOrder == TroopsOrderId::Intelligence;
    if (!isLeader || !isAttackOrRecon) return true;
    const auto alliance = AppModel::AllianceNotes()[*user.Alliance().UserAllianceId()];
    return alliance && alliance->AllianceCityId == result.DefenderUserId;
}

/// Returns the defender in a battle: a player, a mine, a city or an outpost. If the reader has only supported the
/// defender with troops, returns the reader. Some enemies belong to the game and not to a player. For them, returns an
/// empty note.
BattleResultNote BattleResultNote::GetDefenderNotes(const UserReadGuard& user, const Message& message) {
    const auto& result = *message.Body->BattleResult;
    const auto defender = result.DefenderUserId;
    const auto reader = MailHelper::ReaderOf(message);
    const bool isStaged = defender == 0;  // a battle that the game stages for new players
    const bool isRaid = result.SectorTypeId == MapObjectTypeId::RaidLocation;
    const bool hasReaderOtherRole =
        reader == result.SectorUserId || reader == defender || MailHelper::IsAttacker(result, reader);
    const bool isReaderSupporter = !isStaged && !isRaid && !hasReaderOtherRole && IsShownAsSupporter(user, result);
    if (isReaderSupporter) return GetNotes(reader);
    if (defender < 0) {
        if (const auto note = GetMineOrCity(defender)) return {.LocationNote = note};
        // For a tower, show the leader of the alliance that has occupied it.
        const auto alliance =
            result.DefenderAllianceId ? AppModel::AllianceNotes()[*result.DefenderAllianceId] : nullptr;
        return alliance ? GetNotes(alliance->OwnerUserId) : BattleResultNote();
    }
    if (isRaid) return GetRaider(user, result, /*isAttacker=*/false);
    if (result.ExternalSlotResult) return {.ExternalSlot = result.ExternalSlotResult, .SlotOwnerId = defender};
    return GetNotes(defender);
}

void BattleResultNote::Show(const UserReadGuard& user, NoteContext& card) const {
    if (UserNote) return card.Set(user, UserNote);
    if (LocationNote) return card.Set(user, LocationNote);
    if (RaidLocation) return card.Set(user, RaidLocation);
    if (ExternalSlot) return card.SetExternalBuilding(ExternalSlot->BuildingTypeId, ExternalSlot->Level, SlotOwnerId);
    IsUnknownEnemy ? card.SetUnknown() : card.SetVirizid();
}

/// Shows the picture of this player or place. An empty note stands for an enemy that belongs to the game.
void BattleResultNote::Show(const UserReadGuard& user, AvatarExtendedContext& avatar) const {
    if (ExternalSlot)
        return avatar.Set(static_cast<int32_t>(ExternalSlot->BuildingTypeId), ExternalSlot->Level, SlotOwnerId);
    if (UserNote) return avatar.Set(user, UserNote);
    if (LocationNote) return avatar.Set(user, LocationNote);
    if (RaidLocation) return avatar.SetRaidLocation(user, RaidLocation->Id);
    if (IsUnknownEnemy)
        avatar.SetUnknown();
    else
        avatar.SetVirizid();
}

}
