#include "screens/mail/AdvisersReportsHelper.h"

#include "base/Number.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/army/BattleResult.h"
#include "model/army/TroopsOrderId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticMonsterData.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/economy/ExternalSlotResult.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/GeneralReports.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/AllianceAchievementType.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/mail/MailHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

static constinit Logger Log("AdvisersReportsHelper");

template <class... Args>
static String Report(const String& key, const Args&... args) {
    const auto text = Localized("tools-adviserReports-" + key, args...);
    if (text == "") Log.Warn(Format("No text for a report: '{0}'.", key));
    return text;
}

static String NameOf(int64_t userId, const char* unknown) {
    const auto note = AppModel::UserNotes()[userId];
    return note ? note->SectorName : String(unknown);
}

static String BaseOf(const String& name) { return Report("user_sector", name); }

/// Returns the name of a place for use in a sentence. Some languages put it in quotation marks.
static String PlaceOf(const String& name) { return Report("place", name); }

/// Returns the name of the other player in a report, for example the sender of reinforcements. Returns a placeholder if
/// this player is unknown.
static String GetUserName(const Message& message) {
    using enum MessageTypeId;
    const auto& body = *message.Body;
    const bool isAboutMember = body.TypeId == AllianceMemberRankChanged || body.TypeId == AllianceMemberAdded ||
                               body.TypeId == AllianceMemberDeleted;
    // Mines, towers and cities can also send troops back. Then `UserIdFrom` is the negative id of the place, and no
    // player has this id. So use `UserIdTo`.
    const bool isSentBackByLocation = body.TypeId == TroopsSentBack && body.UserIdFrom && *body.UserIdFrom < 0;
    const bool isSentByPlayer = body.UserIdFrom == AppModel::UserId();

    auto otherUserId = body.UserIdFrom;
    if (isAboutMember && body.ChangedUserId)
        otherUserId = body.ChangedUserId;
    else if (isSentBackByLocation || isSentByPlayer)
        otherUserId = body.UserIdTo;
    return otherUserId ? NameOf(*otherUserId, "[friend]") : String("[friend]");
}

static String GetAllianceName(const MessageBody& body) {
    const auto note = body.AllianceId ? AppModel::AllianceNotes()[*body.AllianceId] : nullptr;
    return note ? note->Name : String("[alliance]");
}

static String GetAllianceRank(const MessageBody& body) {
    if (!body.AllianceRankId || *body.AllianceRankId <= AllianceMemberRankId{}) return "[alliance_rank]";
    return AllianceInfoHelper::GetRankName(*body.AllianceRankId);
}

/// Returns the name that belongs to an id in a battle report. `targetId` can be the id of a player, a raid location, a
/// mine, a tower or a city.
static String GetName(const UserReadGuard& user, const BattleResult& result, int64_t targetId) {
    // A raid location can have the same id as the player. Then `targetId` means the raid location if the report
    // contains the player in another role, for example as the defender.
    const bool hasPlayerOtherRole = result.RefUserId == user.Id() || result.DefenderUserId == user.Id();
    const bool isPlayer = targetId == user.Id() && !hasPlayerOtherRole;
    if (result.SectorTypeId == MapObjectTypeId::RaidLocation && !isPlayer) {
        const auto raid = user.Raids().Get(targetId);
        if (const auto type = raid ? raid->Type() : nullptr)
            return PlaceOf(Localized("common-raidLocationNameLevel", LocalizedText::TextOf(type->Name), raid->Level));
        // The raid location has disappeared since the battle, so its name is unknown. Use a general word for it.
        if (targetId != 0 && targetId != user.Id()) return Report("goneRaidLocation");
    }
    // The tutorial contains battles against an enemy that is no player. This enemy has the id 0.
    if (targetId == 0) return Localized("common-virizid");
    if (targetId > 0) return NameOf(targetId, "[empty]");
    const auto location = AppModel::LocationNotes().GetByTargetId(targetId);
    return location ? PlaceOf(LocationsHelper::GetLocationName(location)) : String("[empty]");
}

static String GetAttackerName(const UserReadGuard& user, const BattleResult& result) {
    if (MailHelper::IsAttackerHidden(result)) return Localized("common-unknown");
    const bool isRaid = result.SectorTypeId == MapObjectTypeId::RaidLocation;
    if (result.AttackerUserId < 0 || (isRaid && result.AttackerUserId != user.Id())) return Localized("common-virizid");
    return NameOf(result.AttackerUserId, "[attacker]");
}

static String GetDefenderName(const UserReadGuard& user, const BattleResult& result) {
    const bool isRaid = result.SectorTypeId == MapObjectTypeId::RaidLocation;
    if (result.DefenderUserId < 0 || (isRaid && result.DefenderUserId == user.Id() && result.RefUserId != user.Id()))
        return Localized("common-virizid");
    return NameOf(result.DefenderUserId, "[defender]");
}

/// Returns the words that turn a player's name into the name of the player's base: "'s base" in English, "die Basis
/// von" in German. Returns "" if the battle wasn't in a player's base.
static String GetSectorPrefix(const Ref<BattleResult>& result) {
    const bool isBase = result && result->SectorTypeId == MapObjectTypeId::UserOrLocation && result->SectorUserId >= 1;
    return isBase ? BaseOf("").Trim() : String("");
}

static String GetExternalBuildingName(ExternalBuildingTypeId id) {
    const auto type = StaticData::Current()->ExternalSlotsData->GetExternalBuildingType(id);
    return type ? LocalizedText::TextOf(type->Name) : String("[building_name]");
}

static String GetTechName(const MessageBody& body) {
    Ref<const SceneObjectType> type;
    if (body.TechnologyId)
        type = StaticData::GetObjectType(*body.TechnologyId);
    else if (body.DrawingPart)
        type = StaticData::GetTechnologyForDrawing(body.DrawingPart->TypeId);
    return type ? LocalizedText::TextOf(type->Name) : String("[technology]");
}

const AdvisersReportsHelper& AdvisersReportsHelper::Instance() {
    struct Only final : AdvisersReportsHelper {};
    static const Only instance;
    return instance;
}

/// Returns the text for a caravan. It depends on whether the player has sent it to somebody, or has received it from a
/// player, a mine or another place.
static String GetResourcesText(const Message& message) {
    const auto& body = *message.Body;
    const bool isReceived = body.UserIdFrom && body.UserIdTo == AppModel::UserId();
    if (!isReceived) return Report("MessageInfo8", GetUserName(message));
    const bool isFromPlayer = *body.UserIdFrom >= 0;
    if (isFromPlayer) return Report("MessageInfo7", GetUserName(message));
    const auto location = AppModel::LocationNotes().GetByTargetId(*body.UserIdFrom);
    if (!location) return "";
    return Report(location->MineInfo ? "MessageInfo6" : "MessageInfo23");
}

/// Returns the text for troops that have arrived in a joint attack. Returns "" if their owner is unknown.
static String GetSlotArrivalText(const Message& message) {
    const auto& owner = message.Body->UserIdFrom;
    if (!owner) return "";
    return *owner == AppModel::UserId() ? Report("cooperativeAttackYouTroopsIsArrivedToSlot")
                                        : Report("cooperativeAttackIsArrivedToSlot", GetUserName(message));
}

/// Returns the text for a new raid location, for example "New raid location" or "New infestation: ...". Infestations
/// are raid locations that only troops of the future city can attack. The player's list of raid locations contains the
/// name. If the raid location has already disappeared from there, the text has no name.
static String GetNewRaidLocationText(const UserReadGuard& user, const MessageBody& body) {
    const auto raid = body.RaidLocationId ? user.Raids().Get(*body.RaidLocationId) : nullptr;
    const auto type = raid ? raid->Type() : nullptr;
    const String name = type ? LocalizedText::TextOf(type->Name) : String("");
    const bool isFuture = type && type->IsFutureLocation();
    if (raid && raid->IsStoryLocation())
        return Report(isFuture ? "MessageInfo-newStoryFutureInfestation" : "MessageInfo-newStoryLocation", name);
    return Report(isFuture ? "MessageInfo-newFutureInfestation" : "MessageInfo24", name);
}

/// Returns the text that says which level of an achievement the alliance has reached.
static String GetAchievementText(const MessageBody& body) {
    String name = "[allianceAchievement]";
    if (const auto id = body.AllianceAchievementTypeId)
        if (const auto type = StaticData::Current()->AllianceData->GetAchievementType(static_cast<int32_t>(*id)))
            name = LocalizedText::TextOf(type->TextName);
    return Report("AllianceAchievementCompleted", name, body.AllianceAchievementLevel);
}

String AdvisersReportsHelper::GetReportText(const UserReadGuard& user, const Message& message) const {
    using enum MessageTypeId;
    const auto& body = *message.Body;
    const auto pos = [](const Ref<MapPos>& pos) { return LocationsHelper::GetMapPosString(pos); };
    const auto make = [&]() -> String {
        switch (body.TypeId) {
        case MessageTypeId::BattleResult: return GetBattleMessage(user, message);
        case ReinforcementArrived: return GetReinforcementArrivedText(message);
        case TroopsSentBack: return GetTroopsSentBackText(message);
        case ResourcesArrived: return GetResourcesText(message);
        case TechnologyResearched: return Report("MessageInfo13", GetTechName(body));
        case DrawingPartResearched:
            return Report(
                "MessageInfo17", GetTechName(body),
                body.DrawingPart ? Report("drawingPart_part", body.DrawingPart->Part + 1) : String("[technologyPart]"));
        case AllianceInvited: return Report("MessageInfo18", GetUserName(message), GetAllianceName(body));
        case AllianceRequestAccepted: return Report("MessageInfo19", GetUserName(message), GetAllianceName(body));
        case AllianceRequestDeclined: return Report("MessageInfo20", GetUserName(message), GetAllianceName(body));
        case AllianceRemoved: return Report("MessageInfo21", GetUserName(message), GetAllianceName(body));
        case AllianceRankChanged:
            return Report("MessageInfo22", GetUserName(message), GetAllianceName(body), GetAllianceRank(body));
        case AllianceAchievementCompleted: return GetAchievementText(body);
        case AllianceMemberAdded: return Report("MessageInfo25", GetUserName(message));
        case AllianceMemberRankChanged: return Report("MessageInfo27", GetUserName(message), GetAllianceRank(body));
        case AllianceMemberDeleted: return Report("MessageInfo26", GetUserName(message));
        case RaidLocationAdded: return GetNewRaidLocationText(user, body);
        case TeleportationSucceeded: return Report("teleportationSucceeded", pos(body.ToMapPos), pos(body.FromMapPos));
        case TeleportationFailed: return Report("teleportationFailed", pos(body.ToMapPos));
        case TeleportationTargetHasMoved: return Report("teleportationTargetHasMoved", pos(body.ToMapPos));
        case TeleportationTargetIsInactive: return Report("teleportationTargetIsInactive");
        case DynamicMineResourcesArrived: return Report("MessageInfo-dynamicMine");
        case DynamicMineTargetMineCantBeAttacked: return Report("MessageInfo-dynamicMineExpired");
        case AllianceCityUnitsMoveBack: return Report("messageInfo-allianceCityUnitsMoveBack");
        case AllianceCityDeleted: return Report("messageInfo-allianceCityDeleted");
        case UserUnderNoviceProtection: return body.BattleResult ? GetBattleMessage(user, message) : String("");
        case ExternalSlotTargetHasMoved: return Report("targetAnnexWasMoved");
        case ExternalBuildingIsBroken: return Report("targetAnnexBrokenBeforeYou");
        case GeneralsLimitViolation: return Report("generalsLimitViolation");
        case CooperativeAttackNotFound: return Report("cooperativeAttackNotFound");
        case CooperativeAttackSlotIsTaken: return Report("cooperativeAttackSlotIsTaken");
        case CooperativeAttackLimitOverflow: return Report("cooperativeAttackLimitOverflow");
        case CooperativeAttackSupportedWasExcluded: return Report("cooperativeAttackSupportedWasExcluded");
        case CooperativeAttackIsArrivedToSlot: return GetSlotArrivalText(message);
        case CooperativeAttackTroopsWereRevoked:
            return Report("cooperativeAttackTroopsWereRevoked", GetUserName(message));
        case CooperativeAttackUnitWasLate: return Report("cooperativeAttackUnitWasLate");
        case CooperativeAttackCancelled: return Report("cooperativeAttackCancelled");
        case CooperativeAttackTroopsWereRevokedPermissions:
            return Report("cooperativeAttackTroopsWereRevokedPermissions");
        case CooperativeAttackSlotOpeningFailed: return Report("cooperativeAttackSlotOpeningFailed");
        case CooperativeAttackSlotOpeningAndTakingFailed: return Report("cooperativeAttackSlotOpeningAndTakingFailed");
        case ReturnNonAllianceReinforcements:
            return Report("return-own-nonAlliance-reinforcements", GetUserName(message));
        default: return "";
        }
    };
    auto text = make();
    // A missing name leaves two spaces side by side. Replace them by one space. A text that begins with two spaces
    // stays as it is.
    for (auto at = text.View().find("  "); at != std::string_view::npos && at > 0; at = text.View().find("  "))
        text = text.Replace("  ", " ");
    return text;
}

String AdvisersReportsHelper::GetTroopsSentBackText(const Message& message) const {
    const bool hasSender = message.Body->UserIdFrom.value_or(0) != 0;
    return hasSender ? Report("MessageInfo5", GetUserName(message)) : Report("MessageInfo-settlementExpired");
}

/// Returns the text for reinforcements that have arrived, for example "Reinforcements from Bob have reached your base".
/// Returns "" if there is no text, for example if the player has sent reinforcements to another player's outpost.
String AdvisersReportsHelper::GetReinforcementArrivedText(const Message& message) const {
    const auto& body = *message.Body;
    const auto otherName = GetUserName(message);
    // `RefUserId` is an ally who has shared the report. Then the text says "Ann's reinforcements" instead of "your
    // reinforcements".
    if (const auto ally = message.Header->RefUserId) {
        const auto allyName = NameOf(*ally, "[ally]");
        if (body.UserIdFrom == ally)
            return Report("MessageInfo3", allyName, GetSectorPrefix(body.BattleResult), otherName);
        return body.UserIdTo == ally ? Report("MessageInfo4", otherName, allyName) : String("");
    }
    const bool isReceivedByPlayer = body.UserIdTo == AppModel::UserId();
    if (body.ExternalBuildingInfo) {
        if (!isReceivedByPlayer) return "";
        return Report("reinforcementArrivedToAnnex", otherName,
                      GetExternalBuildingName(body.ExternalBuildingInfo->BuildingTypeId));
    }
    const bool isSentByPlayer = body.UserIdFrom == AppModel::UserId();
    if (isSentByPlayer) return Report("MessageInfo1", GetSectorPrefix(body.BattleResult), otherName);
    return isReceivedByPlayer ? Report("MessageInfo2", otherName) : String("");
}

// The keys for battles consist of the reader's role, the result and the order, for example "defenderSectorLostRobbery".

BattleResultType AdvisersReportsHelper::GetWonState(const Message& message) {
    const auto& result = *message.Body->BattleResult;
    return MailHelper::IsAttacker(result, MailHelper::ReaderOf(message)) == result.AttackerWon
               ? BattleResultType::Positive
               : BattleResultType::Negative;
}

/// Finds out which role the reader had in a battle, and returns the text for this role. The reader is the current
/// player, or the ally who has shared the report.
String AdvisersReportsHelper::GetBattleMessage(const UserReadGuard& user, const Message& message) const {
    const auto& result = *message.Body->BattleResult;
    const auto reader = MailHelper::ReaderOf(message);
    // The current player also counts as an attacker after supporting an ally's attack.
    const bool isAttacker = result.AttackerUserId == reader || MailHelper::IsSupporter(result, user.Id());
    const bool isDefender = result.DefenderUserId == reader;
    const bool isOwner = result.SectorUserId == reader;
    const bool isOccupied = result.SectorUserId != result.DefenderUserId;
    // In battles of the tutorial, the defender and the owner of the place have the id 0. These battles have their own
    // text.
    const bool isStaged = result.DefenderUserId == 0 && result.SectorUserId == 0;
    if (isAttacker && isStaged) return Report("exercise");

    Battle battle{.User = user,
                  .Message = message,
                  .Result = result,
                  .IsAlly = message.Header->RefUserId.has_value(),
                  .IsJointAttack = result.Supporters != nullptr};
    if (result.ExternalSlotResult) {  // a battle for an outpost
        if (isAttacker && !isOccupied)
            battle.Role = Role::BuildingAttacker;
        else
            battle.Role = isDefender && isOwner ? Role::BuildingDefender : Role::BuildingReinforcement;
    } else if (result.SectorTypeId == MapObjectTypeId::RaidLocation && !battle.IsAlly) {
        battle.Role = GetRoleAtRaidLocation(user, result, isAttacker);
        battle.IsJointAttack = false;  // there are no texts for joint attacks on raid locations
    } else if (isAttacker) {
        battle.Role = isOccupied ? Role::AttackerOccupant : Role::Attacker;
    } else if (isDefender) {
        battle.Role = isOwner ? Role::DefenderSector : Role::Defender;
    } else if (isOwner) {
        battle.Role = Role::SectorUser;
    } else if (result.AllianceCityInfo) {
        battle.Role = Role::AllianceCity;
    } else if (isStaged) {
        return Report("zazuzaVsBalur");  // two characters of the game fight for the new player's base
    } else {
        battle.Role = Role::Reinforcement;
    }
    return GetBattleText(battle);
}

/// Returns the player's role in a battle at a raid location. The player attacks raid locations of some types, and sends
/// reinforcements to defend the others. If the raid location has already disappeared, its type is unknown. Then uses
/// `isAttacker`, which is true if the report names the player as the attacker.
AdvisersReportsHelper::Role AdvisersReportsHelper::GetRoleAtRaidLocation(const UserReadGuard& user,
                                                                         const BattleResult& result, bool isAttacker) {
    // The report contains the raid location's id as the player's opponent.
    const auto raid = user.Raids().Get(isAttacker ? result.DefenderUserId : result.AttackerUserId);
    const auto type = raid ? raid->Type() : nullptr;
    const bool isAttackedByPlayer = type ? type->IsAttacking() : isAttacker;
    return isAttackedByPlayer ? Role::Attacker : Role::Reinforcement;
}

/// Returns the text for a general's fight with a monster: the monster is dead, or the general must recover.
static String GetMonsterText(const GeneralsMonsterResult& result) {
    const auto data = StaticData::Current();
    const auto generalType =
        data->GeneralsData->GeneralTypeInfos.GetValueOrDefault(static_cast<int32_t>(result.General->TypeId));
    const auto monsterType =
        data->MonsterData->MonsterTypes.GetValueOrDefault(static_cast<int32_t>(result.MonsterType));
    const auto general = generalType ? LocalizedText::TextOf(generalType->VisualData->Name) : String("");
    const auto monster = monsterType ? LocalizedText::TextOf(monsterType->MonsterName) : String("");
    if (result.MonsterHpLeft <= 0) return Report("generalKillMonster", general, monster);
    return Report("monsterKillGeneral", general, monster, GeneralsHelper::GetRecoveryTime(result.General->Rank));
}

/// Returns the word that stands for an outpost in the key of a text, usually "ExternalBuilding". The key for a failed
/// reconnaissance contains a misspelt word, and the client must use the same spelling.
static const char* GetBuildingPart(bool isAttacker, bool isWon, TroopsOrderId order) {
    return isAttacker && !isWon && order == TroopsOrderId::Intelligence ? "ExtrnalBuilding" : "ExternalBuilding";
}

/// Returns the text for a battle, as seen from the reader's side.
String AdvisersReportsHelper::GetBattleText(const Battle& battle) const {
    const auto& [user, message, result, role, isAlly, isJointAttack] = battle;
    if (result.MonsterResult) return GetMonsterText(*result.MonsterResult);

    const auto order = result.AttackerTroopsOrder;
    const auto won = result.AttackerWon ? "Won" : "Lost";
    const auto outcome = won + ToString(order);
    const auto joint = isJointAttack && order == TroopsOrderId::Attack ? "-cooperative" : "";
    const auto attacker = GetAttackerName(user, result);
    const auto defender = GetDefenderName(user, result);
    const auto prefix = GetSectorPrefix(message.Body->BattleResult);
    const auto owner = GetName(user, result, result.SectorUserId);
    const auto place = result.SectorUserId < 0 ? owner : BaseOf(owner);
    const bool isOfAlly = isAlly && order != TroopsOrderId::Attack;
    switch (role) {
    case Role::Attacker:
        if (isOfAlly && order != TroopsOrderId::MissileStrike)
            return Report("allyAttacker" + outcome, attacker, prefix, owner);
        return Report("attacker" + outcome + joint, prefix, owner);
    case Role::AttackerOccupant:
        if (isOfAlly) return Report("allyAttackerOccupied" + outcome, attacker, place, defender);
        return Report("attackerOccupied" + outcome, prefix, owner, defender);
    case Role::Defender:
        if (isOfAlly) return Report("allyDefender" + outcome, attacker, place, defender);
        return Report("defender" + outcome, attacker, place);
    case Role::DefenderSector:
        if (isAlly) return Report("allyDefenderSector" + outcome, attacker, defender);
        return Report("defenderSector" + outcome, attacker);
    case Role::SectorUser:
        if (isAlly) return Report("allySector" + outcome, attacker, owner, defender);
        return Report("sector" + outcome, attacker, defender);
    case Role::AllianceCity: return Report("allianceCity-attacker" + outcome + joint, attacker, owner);
    case Role::Reinforcement: return Report("reinforcement" + outcome, attacker, prefix, owner);
    default: break;
    }
    const auto building = GetExternalBuildingName(result.ExternalSlotResult->BuildingTypeId);
    const auto buildingOutcome =
        won + (GetBuildingPart(role == Role::BuildingAttacker, result.AttackerWon, order) + ToString(order));
    if (role == Role::BuildingAttacker) return Report("attacker" + buildingOutcome, owner, building);
    if (role == Role::BuildingDefender) return Report("defenderSector" + buildingOutcome, attacker, building);
    return Report("reinforcement" + buildingOutcome, attacker, owner, building);
}

const VantrelAdvisersReportsHelper& VantrelAdvisersReportsHelper::Instance() {
    struct Only final : VantrelAdvisersReportsHelper {};
    static const Only instance;
    return instance;
}

/// Returns the kind of place where a battle was, for example "mine". Returns "" for a fight with a monster.
static String GetPlaceName(const UserReadGuard& user, const BattleResult& result) {
    const auto place = [](const char* key) { return Localized(String("mail-vantrelReport-place-") + key); };
    if (result.SectorTypeId == MapObjectTypeId::RaidLocation) {
        const auto raid = user.Raids().Get(result.SectorUserId);
        return place(raid && raid->IsStoryLocation() ? "storyLocation" : "raidLocation");
    }
    const auto location = AppModel::LocationNotes().GetByTargetId(result.SectorUserId);
    if (location && location->IsTower()) return place("blackSite");
    if (location && location->IsMine()) return place(location->IsDynamicMine() ? "dynamicMine" : "mine");
    if (location && location->IsCity()) return place("clanHQ");
    const bool isOwn = result.SectorUserId == user.Id();
    if (result.ExternalSlotResult) return place(isOwn ? "externalBuilding" : "foreign-externalBuilding");
    if (result.SectorTypeId != MapObjectTypeId::UserOrLocation) return "";
    return place(isOwn ? "base" : "foreign-base");
}

/// Returns a short text for a battle: whether the reader's side has won, and where the battle was.
String VantrelAdvisersReportsHelper::GetBattleText(const Battle& battle) const {
    const auto role = battle.Role;
    // There is no short text for a battle in which the reader owned the base but only other players defended it. So
    // return the long text.
    if (role == Role::SectorUser) return AdvisersReportsHelper::GetBattleText(battle);

    const auto order = battle.Result.AttackerTroopsOrder;
    const bool isAttacker = role == Role::Attacker || role == Role::AttackerOccupant || role == Role::BuildingAttacker;
    // Treat all missile strikes as won, because there are only texts for successful ones.
    const bool hasAttackerWon = battle.Result.AttackerWon || order == TroopsOrderId::MissileStrike;
    const bool isWon = isAttacker ? hasAttackerWon : !hasAttackerWon;
    const bool isAboutOutpost =
        role == Role::BuildingAttacker || role == Role::BuildingDefender || role == Role::BuildingReinforcement;
    // Joint attacks have their own text only for the attackers, and for the alliance whose city was attacked.
    const bool isJoint = battle.IsJointAttack && (role == Role::Attacker || role == Role::AttackerOccupant ||
                                                  (role == Role::AllianceCity && order == TroopsOrderId::Attack));
    // The key is for example "vt-tools-adviserReports-defenderLostRobbery".
    const auto key = Format("vt-tools-adviserReports-{0}{1}{2}{3}", GetShortKeyOf(role), isWon ? "Won" : "Lost",
                            isAboutOutpost ? GetBuildingPart(isAttacker, isWon, order) : "",
                            isJoint ? String("Attack-cooperative") : ToString(order));
    return Localized(key, GetPlaceName(battle.User, battle.Result));
}

/// Returns the part of a short text's key that stands for the reader's role. For example, "hq-defender" belongs to the
/// key "vt-tools-adviserReports-hq-defenderWonAttack". Texts about outposts have their own word for the defender.
const char* VantrelAdvisersReportsHelper::GetShortKeyOf(Role role) {
    switch (role) {
    case Role::Attacker:
    case Role::AttackerOccupant:
    case Role::BuildingAttacker: return "attacker";
    case Role::AllianceCity: return "hq-defender";
    case Role::BuildingDefender: return "defenderSector";
    case Role::Reinforcement:
    case Role::BuildingReinforcement: return "reinforcement";
    default: return "defender";
    }
}

String VantrelAdvisersReportsHelper::GetTroopsSentBackText(const Message&) const {
    return Localized("vt-tools-adviserReports-troopsSentBack");
}

/// Returns a short text for reinforcements that have arrived. It says whether they are in the player's base, in the
/// player's outpost or with another player.
String VantrelAdvisersReportsHelper::GetReinforcementArrivedText(const Message& message) const {
    const auto& body = *message.Body;
    const char* place = "foreign-base";
    if (body.UserIdTo == AppModel::UserId()) place = body.ExternalBuildingInfo ? "externalBuilding" : "base";
    return Localized("vt-tools-adviserReports-reinforcementArrived",
                     Localized(String("mail-vantrelReport-place-") + place));
}

/// Returns a text like "Enemy: Bob", or "" if this player is unknown.
static String GetEnemy(int64_t userId) {
    const auto note = AppModel::UserNotes()[userId];
    return note ? Localized("mail-vantrelReport-enemy", note->SectorName) : String("");
}

/// Returns a text that names the reader's enemy, for example "Enemy: Bob". If the reader has attacked a mine, a tower
/// or a city, the text names this place instead. Returns "" if the name is unknown.
static String GetBattleTarget(const BattleResult& result, int64_t reader) {
    // Some enemies belong to the game and not to a player. They are called "Raiders" (`common-virizid`). The player
    // fights them in raid locations. They can also attack a mine, a tower or a city. Then the report contains the
    // negative id of this place twice: as the place and as the attacker.
    const bool isAttackedByPlace = result.SectorUserId < 0 && result.SectorUserId == result.AttackerUserId;
    const bool isAgainstGame = result.SectorTypeId == MapObjectTypeId::RaidLocation || isAttackedByPlace;
    if (isAgainstGame) return Localized("mail-vantrelReport-enemy", Localized("common-virizid"));
    // A player can attack without being recognised. The report then contains 0 as the attacker.
    const bool isStrikeByUnknown =
        result.AttackerUserId == 0 && result.AttackerTroopsOrder == TroopsOrderId::MissileStrike;
    if (MailHelper::IsAttackerHidden(result) || isStrikeByUnknown)
        return Localized("mail-vantrelReport-enemy", Localized("common-unknown"));

    const bool isReaderAttacker = MailHelper::IsAttacker(result, reader);
    const bool isInBase = result.SectorUserId >= 0;
    // A defender's enemy is the attacker, and not the owner of the base, who may be an ally.
    if (isInBase) return GetEnemy(isReaderAttacker ? result.SectorUserId : result.AttackerUserId);

    const auto location = AppModel::LocationNotes().GetByTargetId(result.SectorUserId);
    if (!location) return "";
    // If the reader has defended the place, name the attacker. If the attacker is unknown, name the place.
    if (!isReaderAttacker)
        if (const auto attacker = GetEnemy(result.AttackerUserId); attacker != "") return attacker;
    return Localized("mail-vantrelReport-target", LocationsHelper::GetLocationName(location));
}

String VantrelAdvisersReportsHelper::GetTargetName(const UserReadGuard& user, const Message& message) {
    const auto& body = *message.Body;
    if (body.TypeId == MessageTypeId::BattleResult)
        return GetBattleTarget(*body.BattleResult, MailHelper::ReaderOf(message));
    const bool isAboutTroops =
        body.TypeId == MessageTypeId::ReinforcementArrived || body.TypeId == MessageTypeId::TroopsSentBack;
    const bool isSentByPlayer = body.UserIdFrom == user.Id();
    const auto otherId = isSentByPlayer ? body.UserIdTo : body.UserIdFrom;
    const auto other = isAboutTroops && otherId ? AppModel::UserNotes()[*otherId] : nullptr;
    return other
               ? Localized(isSentByPlayer ? "mail-vantrelReport-target" : "mail-vantrelReport-from", other->SectorName)
               : String("");
}

}
