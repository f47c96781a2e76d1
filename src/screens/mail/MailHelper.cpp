#include "screens/mail/MailHelper.h"

#include <cmath>

#include "base/Number.h"
#include "core/AppModel.h"
#include "core/DateTimeExtensions.h"
#include "core/MathHelper.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceResources.h"
#include "model/alliance/CooperativeAttackRules.h"
#include "model/army/BattleResult.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/economy/DrawingPart.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapId.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/Message.h"
#include "model/messages/MessageDialog.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/TournamentMessageInfo.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/TournamentStatistics.h"
#include "model/quests/TournamentStatsType.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/forms/MailStates.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

/// The technology of the first drawing that a new player gets. A drawing is a blueprint that the player needs for
/// researching a technology.
static constexpr int32_t FirstDrawingTechnologyId = 1076;

template <class Type>
static void Add(MailHelper::Filters& filters, Type type, const char* key, bool isOn = true) {
    if (isOn) filters.Add({Localized(key), static_cast<int32_t>(type)});
}

/// Returns the filters for battle reports. Filters for disabled features are left out.
MailHelper::Filters MailHelper::VantrelFilters() {
    using enum VantrelReportsTypes;
    const auto features = Features();
    auto filters = Filters::New();
    Add(filters, All, "forms-mailForm-vantrelFilter-all");
    Add(filters, Robbery, "forms-mailForm-vantrelFilter-robbery");
    Add(filters, Intelligence, "forms-mailForm-vantrelFilter-intelligence");
    Add(filters, Reinforcement, "forms-mailForm-vantrelFilter-reinforcement");
    Add(filters, InSector, "forms-mailForm-vantrelFilter-inSector");
    Add(filters, InLocation, "forms-mailForm-vantrelFilter-inLocation", features->ResourceMinesEnabled);
    Add(filters, InRaidLocation, "forms-mailForm-vantrelFilter-inRaidLocation");
    Add(filters, Infestations, "forms-mailForm-vantrelFilter-stoneheart", features->FutureCity->Enabled);
    Add(filters, InTower, "forms-mailForm-vantrelFilter-inEmmiter");
    Add(filters, DynamicMines, "forms-mailForm-scientificFilter-dynamicMine", features->DynamicMines->Enabled);
    Add(filters, AllianceCity, "forms-mailForm-scientificFilter-allianceCity", features->AllianceCitiesEnabled);
    Add(filters, ExternalBuildings, "forms-mailForm-vantrelFilter-externalBuildings",
        features->ExternalSlots->BuildingsEnabled());
    return filters;
}

/// Returns the filters for the tab "Other" of the mail. The code calls its reports scientific, but most of them are
/// about other topics, for example teleports. Filters for disabled features are left out.
MailHelper::Filters MailHelper::ScientificFilters() {
    using enum ScientificReportsTypes;
    const auto features = Features();
    auto filters = Filters::New();
    Add(filters, All, "forms-mailForm-vantrelFilter-all");
    Add(filters, Teleports, "forms-mailForm-scientificFilter-teleports");
    Add(filters, DynamicMines, "forms-mailForm-scientificFilter-dynamicMine", features->DynamicMines->Enabled);
    Add(filters, AllianceCity, "forms-mailForm-scientificFilter-allianceCity", features->AllianceCitiesEnabled);
    Add(filters, CooperativeAttack, "forms-mailForm-scientificFilter-cooperativeAttacks",
        CooperativeAttackRules::IsEnabled());
    return filters;
}

MailHelper::Filters MailHelper::SocialFilters() {
    using enum SocialReportsTypes;
    auto filters = Filters::New();
    Add(filters, All, "forms-mailForm-vantrelFilter-all");
    Add(filters, Caravans, "forms-mailForm-socialFilter-caravan");
    Add(filters, Alliance, "forms-mailForm-socialFilter-alliance");
    return filters;
}

static bool IsFutureLocation(const UserReadGuard& user, int64_t raidLocationId) {
    const auto location = user.Raids().Get(raidLocationId);
    const auto type = location ? location->Type() : nullptr;
    return type && type->IsFutureLocation();
}

Ref<const LocationNote> MailHelper::GetLocationNote(const BattleResult& result) {
    if (result.SectorTypeId != MapObjectTypeId::UserOrLocation || result.SectorUserId >= 0) return nullptr;
    return AppModel::LocationNotes().GetByTargetId(result.SectorUserId);
}

/// Returns true if a report in the tab "Battles" of the mail matches the filter `type`. This tab also contains reports
/// about troops that have arrived or returned without a battle.
static bool Passes(const UserReadGuard& user, const MessageBody& body, MailHelper::VantrelReportsTypes type) {
    using enum MessageTypeId;
    using enum MailHelper::VantrelReportsTypes;
    if (type == All) return true;
    if (type == Reinforcement) return body.TypeId == ReinforcementArrived || body.TypeId == TroopsSentBack;
    if (!body.BattleResult) return false;
    const auto& result = *body.BattleResult;
    // If the battle was in a base, `SectorUserId` is the id of the player who owns it. It is 0 in invented battles of
    // the tutorial, because their base belongs to nobody. Mines, towers and cities have negative ids.
    const bool isInBase = result.SectorTypeId == MapObjectTypeId::UserOrLocation && result.SectorUserId >= 0;
    const auto location = MailHelper::GetLocationNote(result);
    switch (type) {
    case Robbery: {
        const bool isInPlayersBase = isInBase && result.SectorUserId > 0;
        // New players are protected from attacks, so the troops return without a battle. The filter also shows
        // reports about this.
        return result.AttackerTroopsOrder == TroopsOrderId::Robbery &&
               (isInPlayersBase || body.TypeId == UserUnderNoviceProtection);
    }
    case Intelligence:
        return result.IntelligenceResult || result.AttackerTroopsOrder == TroopsOrderId::Intelligence;
    case InSector: return isInBase && !result.ExternalSlotResult;
    case InLocation: return location && location->IsMine();
    case InRaidLocation:
        return result.SectorTypeId == MapObjectTypeId::RaidLocation && !IsFutureLocation(user, result.SectorUserId);
    case Infestations: return IsFutureLocation(user, result.SectorUserId);
    case InTower: return location && location->IsTower();
    case DynamicMines: return location && location->IsDynamicMine();
    case AllianceCity: return result.AllianceCityInfo != nullptr;
    case ExternalBuildings: return result.ExternalSlotResult != nullptr;
    default: return true;
    }
}

/// Returns true if a report in the tab "Other" of the mail matches the filter `type`. The code calls these reports
/// scientific, but most of them are about other topics, for example teleports.
static bool Passes(const UserReadGuard& user, const MessageBody& body, MailHelper::ScientificReportsTypes type) {
    using enum MessageTypeId;
    using enum MailHelper::ScientificReportsTypes;
    // All message types about teleports have consecutive numbers, and so do those about joint attacks. So it is enough
    // to compare with the first and the last type.
    const auto isBetween = [&](MessageTypeId first, MessageTypeId last) {
        return body.TypeId >= first && body.TypeId <= last;
    };
    switch (type) {
    case Drawings: return body.DrawingPart != nullptr;
    case Technologies: return body.TechnologyId.has_value();
    case RaidLocations: return body.RaidLocationId && !IsFutureLocation(user, *body.RaidLocationId);
    case Infestations: return body.RaidLocationId && IsFutureLocation(user, *body.RaidLocationId);
    case Teleports:
        return isBetween(TeleportationSucceeded, TeleportationTargetIsInactive) ||
               body.TypeId == ExternalSlotTargetHasMoved;
    case DynamicMines: return body.TypeId == DynamicMineTargetMineCantBeAttacked;
    case AllianceCity: return body.TypeId == AllianceCityUnitsMoveBack || body.TypeId == AllianceCityDeleted;
    case CooperativeAttack:
        return isBetween(CooperativeAttackNotFound, CooperativeAttackSlotOpeningAndTakingFailed);
    default: return true;
    }
}

static MailHelper::Reports NewestFirst(const MailHelper::Reports& reports) {
    return reports.OrderByDescending([](const Ref<Message>& report) { return report->Body->Time; });
}

template <class Type>
static MailHelper::Reports Get(const UserReadGuard& user, AdviserTypeId adviser, Type type) {
    return NewestFirst(user.Messages().Repository().GetReports(adviser).Where([&](const auto& report) {
        return Passes(user, *report->Body, type);
    }));
}

MailHelper::Reports MailHelper::GetVantrelReports(const UserReadGuard& user, VantrelReportsTypes type) {
    return Get(user, AdviserTypeId::Vantrel, type);
}

MailHelper::Reports MailHelper::GetScientificReports(const UserReadGuard& user, ScientificReportsTypes type) {
    return Get(user, AdviserTypeId::Scientific, type);
}

MailHelper::Reports MailHelper::GetMonsterReports(const UserReadGuard& user) {
    return Get(user, AdviserTypeId::GeneralsMonster, VantrelReportsTypes::All);
}

MailHelper::Reports MailHelper::GetSocialReports(const UserReadGuard& user, SocialReportsTypes type) {
    auto advisers = List<AdviserTypeId>::New();
    if (type != SocialReportsTypes::Caravans) advisers.Add(AdviserTypeId::Diplomatic);
    if (type != SocialReportsTypes::Alliance) advisers.Add(AdviserTypeId::Trade);
    return NewestFirst(user.Messages().Repository().GetReports(advisers));
}

/// Also leaves out messages that players have sent to themselves. After the conversations with unread messages, the
/// newest ones come first.
List<Ref<MessageDialog>> MailHelper::GetDialogs(const UserReadGuard& user) {
    const auto& blockedUsers = user.Messages().BlackList();
    const auto isVisible = [&](const auto& dialog) {
        return dialog->UserId != user.Id() && !(blockedUsers && blockedUsers.Contains(dialog->UserId));
    };
    return user.Messages().Repository().Dialogs().Where(isVisible).OrderByDescending([](const auto& dialog) {
        return std::tuple(dialog->UnreadCount() > 0, dialog->LastUpdateTime());
    });
}

template <class Test>
static bool ContainsReport(const UserReadGuard& user, MessageTypeId type, Test test) {
    return user.Messages().Repository().Messages().Any([&](const Ref<Message>& message) {
        return message->Body->TypeId == type && test(*message->Body);
    });
}

bool MailHelper::ContainsReinforcementReport(const UserReadGuard& user) {
    return ContainsReport(user, MessageTypeId::ReinforcementArrived,
                          [](const MessageBody& body) { return body.UserIdFrom == 0; });
}

bool MailHelper::ContainsFirstScrollReport(const UserReadGuard& user) {
    return ContainsReport(user, MessageTypeId::DrawingPartArrived, [](const MessageBody& body) {
        return body.DrawingPart && body.DrawingPart->TypeId == StaticData::GetDrawingId(FirstDrawingTechnologyId);
    });
}

bool MailHelper::ContainsFirstBattleReport(const UserReadGuard& user) {
    return ContainsReport(user, MessageTypeId::BattleResult, [&](const MessageBody& body) {
        return body.BattleResult && body.BattleResult->AttackerUserId == -user.Id();
    });
}

Ref<Message> MailHelper::FindAbilitiesReport(const UserReadGuard& user) {
    return user.Messages().Repository().Messages().FirstOrDefault([](const Ref<Message>& message) {
        const auto& battle = message->Body->BattleResult;
        return message->Body->TypeId == MessageTypeId::BattleResult && battle && battle->DefenderUserId == 0 &&
               !battle->OwnSpecialAbilities.IsNullOrEmpty();
    });
}

/// Returns true if the report shows how many troops were in the base of a player or in a location. `targetId` is the id
/// of the player, or the negative id of the location.
static bool ShowsTroopsOf(int64_t targetId, const BattleResult& battle) {
    // Reports about outposts contain the id of their owner. Raid locations have positive ids too, so a raid location
    // can have the id of a player.
    if (battle.SectorUserId != targetId || battle.SectorTypeId != MapObjectTypeId::UserOrLocation ||
        battle.ExternalSlotResult)
        return false;
    if (battle.IntelligenceResult) return true;
    // If a shield has stopped the attack, the report says that the attacker has lost against 0 troops.
    return battle.OpponentTroopsInitial && (battle.AttackerWon || battle.OpponentTroopsInitial->Capacity() > 0);
}

Ref<Message> MailHelper::FindReportOfTroops(const UserReadGuard& user, int64_t userId) {
    const auto showsTroops = [userId](const Ref<Message>& message) {
        const auto& battle = message->Body->BattleResult;
        return message->Body->TypeId == MessageTypeId::BattleResult && battle && ShowsTroopsOf(userId, *battle);
    };
    return user.Messages().Repository().Messages().Where(showsTroops).FindMax([](const Ref<Message>& message) {
        return message->Body->Time;
    });
}

DateTime MailHelper::GetLastFight(const UserReadGuard& user) {
    const auto isBattle = [](const auto& message) { return message->Body->TypeId == MessageTypeId::BattleResult; };
    const auto newest = user.Messages().Repository().Messages().Where(isBattle).FindMax([](const auto& message) {
        return message->Body->Time;
    });
    return newest ? newest->Body->Time : DateTime();
}

int64_t MailHelper::ReaderOf(const Message& message) { return message.Header->RefUserId.value_or(AppModel::UserId()); }

bool MailHelper::IsSupporter(const BattleResult& result, int64_t userId) {
    return result.Supporters &&
           result.Supporters.Any([&](const auto& supporter) { return supporter->UserId == userId; });
}

bool MailHelper::IsAttacker(const BattleResult& result, int64_t userId) {
    return result.AttackerUserId == userId || IsSupporter(result, userId);
}

bool MailHelper::IsAttackerHidden(const BattleResult& result) {
    return result.AttackerUserId == 0 && (result.HiddenMissileAttack || result.HiddenRecon);
}

/// Returns the part of a text's key that stands for the player's result in a tournament, for example "noReward".
/// Returns null if there is no text about this result.
static const char* GetOutcomeKey(TournamentUserMessageSubType outcome) {
    switch (outcome) {
    case TournamentUserMessageSubType::MaxAward: return "totalSuccess";
    case TournamentUserMessageSubType::NotMaxAward: return "partialSuccess";
    case TournamentUserMessageSubType::WithoutAward: return "noReward";
    default: return nullptr;
    }
}

/// Returns the part of a text's key that stands for the alliance's result in a tournament, for example "noReward".
/// Returns null if there is no text about this result.
static const char* GetOutcomeKey(TournamentAllianceMessageSubType outcome) {
    switch (outcome) {
    case TournamentAllianceMessageSubType::MaxAward: return "totalSuccess";
    case TournamentAllianceMessageSubType::SomeAward: return "partialSuccess";
    case TournamentAllianceMessageSubType::NoAward: return "noReward";
    case TournamentAllianceMessageSubType::ConsolationAward: return "consolationAward";
    default: return nullptr;
    }
}

/// Returns the text of the message that a tournament with rewards for alliances has ended. Returns "" if there is no
/// text for the result.
static String GetAllianceTournamentText(const TournamentMessageInfo& info, const String& title) {
    const String tournament = "tools-adviserReports-tournament-";
    const auto outcome = GetOutcomeKey(info.AllianceMessageSubType);
    // In some tournaments, only the alliance's place in the ranking brings a reward. Their text leaves out the player's
    // own points.
    const bool isOnlyAboutRating = info.PureAllianceTournament && !info.HasAlliancePointsBonus;
    if (isOnlyAboutRating)
        return outcome ? Localized(tournament + "allianceRatingOnly-" + outcome, title, info.AlliancePointsGathered)
                       : String("");

    const auto getText = [&](const char* key) {
        return Localized(tournament + "alliance-" + key, title, ToInt64(info.AllianceUserPointsGathered),
                         info.AlliancePointsGathered);
    };
    // New members of an alliance start with a trial period. If the player's trial period ended after the middle of the
    // tournament, the player gets no part of the alliance's reward. A separate text explains this.
    const auto middle = Average(info.TournamentStartDate, info.TournamentEndDate);
    const bool hasJoinedTooLate = info.TrialFinishExpectedDate && *info.TrialFinishExpectedDate > middle;
    if (hasJoinedTooLate) return getText("joinedAllianceAfterTournamentsMiddle");
    // Only the texts for `isOnlyAboutRating` above include one about a consolation prize.
    const bool hasText = outcome && info.AllianceMessageSubType != TournamentAllianceMessageSubType::ConsolationAward;
    return hasText ? getText(outcome) : String("");
}

/// Returns the text of the message that a tournament has ended. The text says whether the player or the alliance gets a
/// reward. Returns "" if there is no text for the result.
static String GetTournamentText(const TournamentMessageInfo& info) {
    const String tournament = "tools-adviserReports-tournament-";
    const auto title = info.TitleInfo ? info.TitleInfo->ToString() : String("");
    const auto& activities = info.UserPointsGathered;
    const auto points = activities ? ToInt64(std::floor(activities.Sum(&TournamentStatisticsItem::Value))) : 0;
    // In a massacre, alliances fight for towers. Only the text about this type of tournament contains the alliance's
    // place in the ranking.
    const bool isMassacre = activities && activities.Any([](const auto& activity) {
        return activity->StatsType == TournamentStatsType::TowerMassacre;
    });
    if (isMassacre)
        return Localized(tournament + "masscare", points, info.AlliancePointsGathered,
                         info.AllianceRatingPosition + 1,  // places start at 0
                         title);
    if (info.HasAlliancePointsBonus || info.HasAllianceRatingBonus) return GetAllianceTournamentText(info, title);
    const auto outcome = GetOutcomeKey(info.UserMessageSubType);
    return outcome ? Localized(tournament + outcome, title, points, info.AlliancePointsGathered) : String("");
}

static String GetHelpText(const MessageBody& body) {
    const auto alliance = body.AllianceId ? AppModel::AllianceNotes()[*body.AllianceId] : nullptr;
    const auto owner = alliance ? AppModel::UserNotes()[alliance->OwnerUserId] : nullptr;
    // The server's text has the placeholders {0} and {1}. Don't use `Format`, because it would also interpret any other
    // braces in the text.
    return owner && !body.Text.IsNull() ? body.Text.Replace("{0}", alliance->Name).Replace("{1}", owner->SectorName)
                                        : String("");
}

/// Returns the text of a message about the alliance's city. A member has started to upgrade the city, has started to
/// research one of its technologies, or has bought resources for the alliance. Returns "" if the member is unknown.
static String GetCityText(const MessageBody& body) {
    using enum MessageTypeId;
    const auto& info = body.AllianceCityMessageInfo;
    const auto member = info && info->UserInitiator != 0 ? AppModel::UserNotes()[info->UserInitiator] : nullptr;
    if (!member) return "";
    const auto& name = member->SectorName;
    if (body.TypeId == AllianceCityUpgradeStart)
        return Localized("tools-adviserReports-allianceCityUpgradeStart", name, info->CityLevel);
    if (body.TypeId == AllianceCityTechnologyUpgradeStart) {
        const auto technology = StaticData::Current()->AllianceCityData->GetTechnologyType(info->TechnologyId);
        return technology ? Localized("tools-adviserReports-allianceCityTechnologyUpgradeStart", name,
                                      LocalizedText::TextOf(technology->Name))
                          : String("");
    }
    const auto& bought = info->AllianceResources;
    if (bought && bought->Cash > 0)
        return Localized("tools-adviserReports-allianceCityBuyResources-cash", name, bought->Cash);
    if (bought && bought->TechPoints > 0)
        return Localized("tools-adviserReports-allianceCityBuyResources-techPoints", name, bought->TechPoints);
    return "";
}

/// Returns the text that thanks the player for buying a VIP offer. It lists the troops and the gold that the player has
/// received.
static String GetVipOfferText(const MessageBody& body) {
    String lines = "";
    if (body.Troops)
        for (const auto& [typeId, count] : body.Troops->CountByType)
            if (const auto type = StaticData::GetObjectType(typeId))
                lines = lines + Format("{0} {1}\n", FormatHelper::Amount(static_cast<double>(count)),
                                       LocalizedText::TextOf(type->Name));
    if (body.Resources && MathHelper::IsGreaterThanZero(body.Resources->GoldMoney))
        lines = lines + Format("{0} {1}\n", FormatHelper::Amount(body.Resources->GoldMoney),
                               Localized("forms-radar-resourceType-goldMoney"));
    return Localized("forms-mailDialog-administrativeMessage-vipOfferTaken", lines);
}

void MailHelper::OpenDialog(int64_t userId) {
    const auto note = AppModel::UserNotes()[userId];
    if (note && !note->IsInactiveFreeOrLocked()) AppViewModel::Forms()->Open(New<MailDialogState>(userId));
}

bool MailHelper::IsReportOpen(int64_t messageId) {
    const auto form = AppViewModel::Forms()->CurrentForm();
    const auto report = form ? form->CurrentContextState().As<BattleResultState>() : nullptr;
    return report && report->MessageId == messageId;
}

void MailHelper::OpenReport(int64_t messageId) {
    if (!IsReportOpen(messageId)) AppViewModel::Forms()->Open(New<BattleResultState>(messageId));
}

/// The server sends some messages without a text, so their text is made from their data.
String MailHelper::GetMessageText(const Ref<const Message>& message) {
    using enum MessageTypeId;
    if (!message || !message->Body) return "";
    const auto& body = *message->Body;
    if (body.TournamentInfo) return GetTournamentText(*body.TournamentInfo);
    switch (body.TypeId) {
    case AllianceAcceptedHelpMessage: return GetHelpText(body);
    case AllianceCityUpgradeStart:
    case AllianceCityTechnologyUpgradeStart:
    case AllianceCityBuyResourcesResult: return GetCityText(body);
    case VipOfferTake: return GetVipOfferText(body);
    default: break;
    }
    if (!String::IsNullOrEmpty(body.BanReason)) return body.BanReason;  // shown instead of the text
    return body.Text.IsNull() ? String("") : body.Text;
}

}
