#include "screens/mail/ReportContexts.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "engine/input/TapGuard.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/BattleResult.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMonsterData.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/heroes/GeneralReports.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/MapPos.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/FormsHelper.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/mail/AdvisersReportsHelper.h"
#include "screens/mail/BattleResultNote.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(BaseReportContext, Context,
             FIELD(IsRead), FIELD(IsInEditMode), FIELD(DateTime), FIELD(Message),
             FIELD(AvatarContext), FIELD(WizardTarget), FIELD(CanTap), METHOD(Delete), METHOD(ShowDetails))
VANTREL_TYPE(ScientificReportItemContext, BaseReportContext)
VANTREL_TYPE(SocialReportItemContext, BaseReportContext,
             FIELD(Resources), FIELD(AllianceAchievement), FIELD(HasAchievement))
VANTREL_TYPE(MonstersVantrelReportItemContext, BaseReportContext,
    FIELD(RewardsList), FIELD(EnergyPointsReward), FIELD(ExperienceGained), FIELD(ShowRewards), FIELD(HitPrice),
    FIELD(IsMonsterAvailable), FIELD(IsCriticalHit), FIELD(HpLeft), FIELD(MaxHp), FIELD(GeneralType),
    METHOD(OnSendGeneral))

using enum MessageTypeId;

const AdvisersReportsHelper& BaseReportContext::Adviser() const { return AdvisersReportsHelper::Instance(); }

/// Returns the text of the row for a report without its own text. It only names the topic, for example "Alliance news".
static String GetSubject(MessageTypeId type) {
    const char* subject = "other";
    // All message types about the same topic have consecutive numbers.
    if (type == DrawingPartArrived)
        subject = "drawing";
    else if (type >= ClanInvited && type <= ClanCancelled)
        subject = "clan";
    else if (type >= AllianceDiplomaticStateOffered && type <= AllianceDiplomaticStateTerminated)
        subject = "diplomacy";
    return Localized(String("forms-mailForm-subject-") + subject);
}

/// Fills the row with a report. Sets the time and the text, and then calls `Show` of the derived class, which sets
/// everything else, for example the picture.
void BaseReportContext::Set(const UserReadGuard& user, const Ref<vantrel::Message>& message) {
    MessageId = message->Header->Id;
    IsRead.Set(message->Header->IsRead);
    DateTime.Set(Localizer::GetLocalDateTimeString(message->Body->Time, /*addSeconds=*/false, " "));
    // Clear the picture, because the row may have shown another report before.
    constexpr int32_t NoPicture = -1;
    AvatarContext->AvatarType.Set(NoPicture);
    const auto text = Adviser().GetReportText(user, *message);
    Message.Set(text == "" ? GetSubject(message->Body->TypeId) : text);
    Show(user, message);
    CanTap.Set(!IsRead || OpensScreen());  // a tap marks the report as read and opens what it is about
}

void BaseReportContext::MarkAsRead() {
    if (!IsRead && AppModel::IsActive()) AppModel::EditUser().Messages().MarkMessageAsRead(MessageId);
    IsRead.Set(true);
    CanTap.Set(OpensScreen());
}

void BaseReportContext::Delete() {
    AppModel::EditUser().Messages().RemoveMessage(MessageId);
    TapGuard::IgnoreDoubleTap();
}

bool ScientificReportItemContext::IsResearch() const {
    return ReportType == Type::TechnologyResearched || ReportType == Type::DrawingPartResearched;
}

/// Completes the tutorial quest that waits until the player has read a report about research.
static void CompleteQuestToReadReports() {
    QuestCompletionByClient::TryComplete(AppModel::ReadUser(), QuestCompletionByClientCode::OpenAdviser,
                                         static_cast<int32_t>(AdviserTypeId::Scientific));
}

void ScientificReportItemContext::Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) {
    WizardTarget.Set(false);
    _locationId = 0;
    ReportType.Set(ShowSubject(user, *message));
}

/// Sets the picture of the row, and returns the type of the report.
ScientificReportItemContext::Type ScientificReportItemContext::ShowSubject(const UserReadGuard& user,
                                                                           const vantrel::Message& message) {
    const auto& body = *message.Body;
    auto& avatar = *AvatarContext;
    const auto showUser = [&](std::optional<int64_t> id) {
        if (id) BattleResultNote::GetNotes(*id).Show(user, avatar);
    };
    switch (body.TypeId) {
    case MessageTypeId::TechnologyResearched:
        if (body.TechnologyId && body.TechnologyLevel) {
            _technologyId = *body.TechnologyId;
            avatar.SetTechnology(*body.TechnologyId, *body.TechnologyLevel);
        }
        return Type::TechnologyResearched;
    case MessageTypeId::DrawingPartResearched:
        if (body.DrawingPart) {
            constexpr int32_t TutorialTechnologyId = 1076;
            _technologyId = StaticData::GetTechnologyId(body.DrawingPart->TypeId);
            WizardTarget.Set(_technologyId == TutorialTechnologyId && !message.Header->IsRead);
            avatar.SetTechnology(_technologyId, 0);
        }
        return Type::DrawingPartResearched;
    case MessageTypeId::RaidLocationAdded:
        _locationId = body.RaidLocationId.value_or(0);
        if (user.Raids().Get(_locationId)) avatar.SetRaidLocation(user, _locationId);
        return Type::RaidLocationAdded;
    case TeleportationSucceeded: showUser(body.UserIdTo); return Type::TeleportSuccess;
    case TeleportationFailed:
    case TeleportationTargetHasMoved:
    case TeleportationTargetIsInactive: return Type::TeleportFailed;
    case DynamicMineTargetMineCantBeAttacked:
        BattleResultNote::GetNotes(user, message).Show(user, avatar);
        return Type::DynamicMineTargetMineHasExpired;
    case AllianceCityUnitsMoveBack: showUser(body.UserIdFrom); return Type::AllianceCityMoved;
    case ExternalSlotTargetHasMoved:
        if (body.ExternalBuildingInfo && body.UserIdTo)
            avatar.Set(static_cast<int32_t>(body.ExternalBuildingInfo->BuildingTypeId),
                       body.ExternalBuildingInfo->Level, *body.UserIdTo);
        return Type::ExternalBuildingMoved;
    case ExternalBuildingIsBroken: showUser(body.UserIdFrom); return Type::ExternalBuildingBroken;
    case MessageTypeId::GeneralsLimitViolation: return Type::GeneralsLimitViolation;
    case CooperativeAttackIsArrivedToSlot:
        if (!body.UserIdFrom) return Type::None;
        if (body.UserIdFrom == user.Id()) return Type::ForeignCooperativeAttackChanged;
        showUser(body.UserIdFrom);
        return Type::CooperativeAttackChanged;
    case CooperativeAttackTroopsWereRevoked: showUser(body.UserIdTo); return Type::CooperativeAttackChanged;
    default:
        return body.TypeId >= CooperativeAttackNotFound && body.TypeId <= CooperativeAttackSlotOpeningAndTakingFailed
                   ? Type::ForeignCooperativeAttackChanged
                   : Type::None;
    }
}

void ScientificReportItemContext::Delete() {
    BaseReportContext::Delete();
    if (IsResearch()) CompleteQuestToReadReports();
}

/// Marks the report as read, and opens the technology or the raid location that the report is about. If the raid
/// location no longer exists or can't be attacked any more, shows a message instead.
void ScientificReportItemContext::ShowDetails() {
    MarkAsRead();
    if (IsResearch()) {
        CompleteQuestToReadReports();
        return AppViewModel::Forms()->Open(New<TechInfoState>(_technologyId, /*openPreviousAfterResearch=*/false));
    }
    if (!_locationId) return;
    const auto user = AppModel::ReadUser();
    const auto raid = user.Raids().Get(_locationId);
    const bool hasRadar = FormsHelper::HasRadar(user);
    if (!raid) return ShowMessage("controls-reportItem-raidLocationIsClosedAlert");
    // The radar is a building with lists of raid locations. One list is for infestations, which are raid locations with
    // enemies from the future. Another one is for the raid locations of a story. Without a radar, and for all other
    // raid locations, show the place on the map.
    const auto type = raid->Type();
    if (hasRadar && type && type->IsFutureLocation()) return Service<IFormOpener>()->OpenFutureInfestations();
    if (hasRadar && raid->IsStoryLocation()) return Service<IFormOpener>()->OpenRaidLocations();
    if (raid->Closed) return ShowMessage("controls-reportItem-raidLocationIsClosedAlert");
    Service<MainSceneManager>()->OpenMap(MapPosStruct(raid->MapPos));
    AppViewModel::Forms()->Close();
}

/// Returns the type of row for a report about a caravan or an alliance.
static SocialReportItemContext::Type SocialTypeOf(MessageTypeId type) {
    using enum SocialReportItemContext::Type;
    switch (type) {
    case MessageTypeId::ResourcesArrived:
    case DynamicMineResourcesArrived: return ResourcesArrived;
    case AllianceInvited:
    case AllianceRequestAccepted:
    case AllianceMemberAdded: return AllianceAccepted;
    case AllianceRequestDeclined: return AllianceDeclined;
    case MessageTypeId::AllianceRemoved:
    case AllianceMemberDeleted: return AllianceRemoved;
    case MessageTypeId::AllianceRankChanged:
    case AllianceMemberRankChanged: return AllianceRankChanged;
    case MessageTypeId::AllianceAchievementCompleted: return AllianceAchievementCompleted;
    case ReturnNonAllianceReinforcements: return OwnTroopsReturnedFromNonAlly;
    default: return None;
    }
}

/// Shows a report about a caravan or an alliance: the other player, the resources that have arrived, or the achievement
/// of the alliance.
void SocialReportItemContext::Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) {
    const auto& body = *message->Body;
    const auto type = SocialTypeOf(body.TypeId);
    _allianceId = body.AllianceId;
    ReportType.Set(type);
    Resources->Set(type == Type::ResourcesArrived ? body.Resources : nullptr);
    // `GetNotes` returns whose picture to show. If it finds nobody, show no picture. Otherwise `notes.Show` would show
    // the raiders (`Virizid`), who are enemies controlled by the game.
    if (const auto notes = BattleResultNote::GetNotes(user, *message); !notes.IsVirizid())
        notes.Show(user, *AvatarContext);
    HasAchievement.Set(type == Type::AllianceAchievementCompleted && body.AllianceAchievementTypeId);
    if (HasAchievement)
        AllianceAchievement->Set(AchieveItemContext::Params{.AllianceId = _allianceId.value_or(0),
                                                            .AchievementType = *body.AllianceAchievementTypeId,
                                                            .Level = body.AllianceAchievementLevel});
}

bool SocialReportItemContext::OpensScreen() const {
    const Type type{ReportType.Value()};
    if (type == Type::OwnTroopsReturnedFromNonAlly) return false;
    return _allianceId || (type != Type::ResourcesArrived && type != Type::None);
}

void SocialReportItemContext::ShowDetails() {
    MarkAsRead();
    if (!OpensScreen()) return;
    const auto ownAllianceId = AppModel::ReadUser().Alliance().UserAllianceId();
    if (!_allianceId || !ownAllianceId) {
        constexpr int32_t JoinSubtab = 1;
        return Embassy::Open(EmbassyTab::Alliances, JoinSubtab);
    }
    const auto alliance = AppModel::AllianceNotes()[*_allianceId];
    const bool isDissolved = alliance && alliance->DeletionTime;
    // A dissolved alliance has no page any more, so open the page of the player's own alliance.
    if (isDissolved) return Embassy::Open(EmbassyTab::AllianceInfo);
    Embassy::OpenPage(*_allianceId);
}

/// Shows a report about a general's fight with a monster: the monster's hit points, whether the player can attack it
/// again, and the rewards.
void MonstersVantrelReportItemContext::Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) {
    const auto& battle = message->Body->BattleResult;
    if (!battle || !battle->MonsterResult) return;
    const auto& result = *battle->MonsterResult;
    _monsterId = result.MonsterId;
    const auto data = StaticData::Current()->MonsterData;
    const auto level = data->GetLevelInfo(result.MonsterLevel);
    const auto monster = user.Generals().Monsters().Get(result.MonsterId);
    const bool isDead = result.MonsterHpLeft <= 0;
    constexpr int32_t MonsterKilled = 0, MonsterAlive = 1;
    AvatarContext->SetMonster(result.MonsterId, result.MonsterLevel, result.MonsterType, !isDead);
    ReportType.Set(isDead ? MonsterKilled : MonsterAlive);
    IsCriticalHit.Set(result.IsCrit);
    IsMonsterAvailable.Set(monster && monster->HpLeft > 0);
    HpLeft.Set(ToInt32(result.MonsterHpLeft));
    MaxHp.Set(level ? ToInt32(level->MonsterHitPoints) : 0);
    HitPrice.Set(data->MonsterHitPrice);
    GeneralType.Set(result.General ? static_cast<int32_t>(result.General->TypeId) : 0);

    const auto& reward = result.Reward;
    ShowRewards.Set(reward != nullptr);
    const auto showPoints = [](StringProperty& property, double points) {
        property.Set(ToInt32(points) > 0 ? Format("{0}", ToInt32(points)) : String(""));
    };
    showPoints(EnergyPointsReward, reward ? reward->EnergyPoints : 0);
    showPoints(ExperienceGained, reward ? reward->ExperienceGained : 0);
    RewardsList->Set(TrophyDataFactory::Get(user, reward ? reward->ItemsById : Dictionary<int32_t, int32_t>()));
}

void MonstersVantrelReportItemContext::OnSendGeneral() {
    MarkAsRead();
    GeneralsHelper::SendGeneralOnMonster(_monsterId, /*fromGlobalMap=*/false);
}

}
