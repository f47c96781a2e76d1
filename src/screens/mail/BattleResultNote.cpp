#include "screens/mail/BattleResultNote.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/economy/ExternalSlotResult.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/AllianceAchievementType.h"
#include "model/sector/BattleResult.h"
#include "screens/controls/AvatarContexts.h"
#include "screens/controls/NoteContext.h"
#include "screens/mail/MailHelper.h"

namespace vantrel {

BattleResultNote BattleResultNote::GetNotes(int64_t targetId) {
    if (targetId < 0) return {.LocationNote = AppModel::LocationNotes()[-targetId]};
    return {.UserNote = AppModel::UserNotes()[targetId]};
}

/// Returns the player's opponent in a battle: a player, a place or a building.
static BattleResultNote GetOpponent(const UserReadGuard& user, const BattleResult& result) {
    const bool isAttacker = MailHelper::IsAttacker(result, user.Id());
    if (result.SectorTypeId == MapObjectTypeId::RaidLocation)
        return {.RaidLocation = user.Raids().Get(isAttacker ? result.DefenderUserId : result.AttackerUserId)};
    if (result.AllianceCityInfo) return {.LocationNote = AppModel::LocationNotes()[result.AllianceCityInfo->CityId]};
    if (result.ExternalSlotResult && isAttacker)
        return {.ExternalSlot = result.ExternalSlotResult, .SlotOwnerId = result.DefenderUserId};
    if (result.DefenderUserId == 0) return {};
    const bool isPlace =
        isAttacker || result.SectorUserId != result.DefenderUserId || !result.Supporters.IsNullOrEmpty();
    const auto id = isPlace ? result.SectorUserId : result.AttackerUserId;
    if (id == 0 && MailHelper::IsAttackerHidden(result)) return {.IsUnknownEnemy = true};
    return BattleResultNote::GetNotes(id);
}

/// Returns the id of the alliance city that the report is about.
static std::optional<int64_t> GetCityTarget(const MessageBody& body) {
    const bool isAboutCity = body.TypeId == MessageTypeId::AllianceAchievementCompleted && body.AllianceId &&
                             (body.AllianceAchievementTypeId == AllianceAchievementTypeId::CityUpgraded ||
                              body.AllianceAchievementTypeId == AllianceAchievementTypeId::CityDowngraded);
    if (!isAboutCity) return {};
    const auto city = AppModel::LocationNotes().Find(
        [&](const auto& note) { return note->IsCity() && note->OccupantAllianceId == body.AllianceId; });
    return city ? std::optional(-city->Id) : std::nullopt;
}

/// Returns whom the report is about.
BattleResultNote BattleResultNote::GetNotes(const UserReadGuard& user, const Message& message) {
    using enum MessageTypeId;
    const auto& body = *message.Body;
    const auto& [from, to] = std::tie(body.UserIdFrom, body.UserIdTo);
    const auto& ally = message.Header->RefUserId;
    if (body.TypeId == MessageTypeId::BattleResult)
        return ally ? GetNotes(*ally) : GetOpponent(user, *body.BattleResult);

    std::optional<int64_t> target;
    if (ally) {
        target = from == ally ? from : to;
    } else {
        const auto me = user.Id();
        const bool isSentBackByLocation = body.TypeId == TroopsSentBack && from && *from < 0;
        if (isSentBackByLocation || from == me)
            target = to;
        else if (to == me || body.TypeId == DynamicMineTargetMineCantBeAttacked)
            target = from;
        if (const auto city = GetCityTarget(body)) target = city;
        if (!target) target = body.ChangedUserId ? body.ChangedUserId : to;
    }
    return target ? GetNotes(*target) : BattleResultNote();
}

/// Returns a mine or a city. Towers are ignored, because they are held by players.
static Ref<const LocationNote> GetMineOrCity(int64_t id) {
    const auto note = AppModel::LocationNotes()[-id];
    return note && (note->IsMine() || note->IsCity()) ? note : nullptr;
}

/// Returns the current player if they were on this side in a battle for one of their raid locations.
static BattleResultNote GetRaider(const UserReadGuard& user, const BattleResult& result, bool isAttacker) {
    const auto raid = user.Raids().Get(result.SectorUserId);
    const auto type = raid ? raid->Type() : nullptr;
    // If the raid location doesn't exist any more, only the report contains this information.
    const bool isHis = type ? type->IsAttacking() == isAttacker
                            : user.Id() == (isAttacker ? result.AttackerUserId : result.DefenderUserId);
    return isHis ? BattleResultNote::GetNotes(user.Id()) : BattleResultNote();
}

/// Returns the attacker in a battle.
BattleResultNote BattleResultNote::GetAttackerNotes(const UserReadGuard& user, const Message& message) {
    const auto& result = *message.Body->BattleResult;
    if (result.AttackerUserId < 0 && result.DefenderUserId != 0)
        return {.LocationNote = GetMineOrCity(result.AttackerUserId)};
    if (result.SectorTypeId == MapObjectTypeId::RaidLocation) return GetRaider(user, result, true);
    if (MailHelper::IsAttackerHidden(result)) return {.IsUnknownEnemy = true};
    return GetNotes(MailHelper::IsSupporter(result, user.Id()) ? user.Id() : result.AttackerUserId);
}

/// Returns true if the player is the leader of an alliance and the battle wasn't about this alliance's city.
static bool IsLeaderElsewhere(const UserReadGuard& user, const BattleResult& result) {
    const bool isOfLeader = user.Alliance().UserInAlliance() && user.Alliance().IsAllianceLead() &&
                            (result.AttackerTroopsOrder == TroopsOrderId::Attack ||
                             result.AttackerTroopsOrder == TroopsOrderId::Intelligence);
    if (!isOfLeader) return false;
    const auto alliance = AppModel::AllianceNotes()[*user.Alliance().UserAllianceId()];
    return !alliance || alliance->AllianceCityId != result.DefenderUserId;
}

/// Returns the defender in a battle.
BattleResultNote BattleResultNote::GetDefenderNotes(const UserReadGuard& user, const Message& message) {
    const auto& result = *message.Body->BattleResult;
    const auto defender = result.DefenderUserId;
    const auto reader = defender == 0 ? 0 : MailHelper::ReaderOf(message);
    const bool isRaid = result.SectorTypeId == MapObjectTypeId::RaidLocation;
    const bool isNamed = reader == result.SectorUserId || reader == defender || MailHelper::IsAttacker(result, reader);
    if (!isRaid && !isNamed && !(reader != 0 && IsLeaderElsewhere(user, result))) return GetNotes(reader);
    if (defender < 0) {
        if (const auto note = GetMineOrCity(defender)) return {.LocationNote = note};
        const auto alliance =
            result.DefenderAllianceId ? AppModel::AllianceNotes()[*result.DefenderAllianceId] : nullptr;
        return alliance ? GetNotes(alliance->OwnerUserId) : BattleResultNote();
    }
    if (isRaid) return GetRaider(user, result, false);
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

/// Shows the picture of this player or place.
void BattleResultNote::Show(const UserReadGuard& user, AvatarExtendedContext& avatar) const {
    if (ExternalSlot)
        return avatar.Set(static_cast<int32_t>(ExternalSlot->BuildingTypeId), ExternalSlot->Level, SlotOwnerId);
    if (UserNote) return avatar.Set(user, UserNote);
    if (LocationNote) return avatar.Set(user, LocationNote);
    if (RaidLocation) return avatar.SetRaidLocation(user, RaidLocation->Id);
    IsUnknownEnemy ? avatar.SetUnknown() : avatar.SetVirizid();
}

}
