#include "model/alliance/AllianceWrapper.h"

#include "core/AppModel.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceActivityWrapper.h"
#include "model/alliance/AllianceChatWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceEventsStatistics.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/User.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/quests/RatingManager.h"
#include "model/quests/RatingOutput.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_USER_PART(AllianceWrapper, AllianceData)

AllianceWrapperReadOnly::~AllianceWrapperReadOnly() = default;

void AllianceWrapperReadOnly::SetUp() {
#define X(Property, Editable, ReadOnly)   \
    _##Property = New<Editable>(Owner()); \
    AddNested(_##Property);
    VANTREL_ALLIANCE_WRAPPERS(X)
#undef X
}

const UserAllianceData& AllianceWrapperReadOnly::UserData() const {
    static const auto none = New<UserAllianceData>();
    const auto& data = GameData().AllianceData;
    return data ? *data : *none;
}

Ref<AllianceGameData> AllianceWrapperReadOnly::Data() const { return Alliance() ? Alliance()->GameData : nullptr; }

std::optional<int64_t> AllianceWrapperReadOnly::UserAllianceId() const { return UserData().AllianceId; }
std::optional<AllianceMemberRankId> AllianceWrapperReadOnly::UserRankId() const { return UserData().RankId; }

bool AllianceWrapperReadOnly::IsActive() const {
    return HasAlliance() && UserRankId().value_or(AllianceMemberRankId::Invited) < AllianceMemberRankId::Invited;
}

bool AllianceWrapperReadOnly::IsAllianceLead() const { return UserRankId() == AllianceMemberRankId::Leader; }

bool AllianceWrapperReadOnly::UserIsTrial() const {
    const auto finish = UserTrialFinishExpectedDate();
    return finish && GameData().NormalizationTime < *finish;
}

std::optional<DateTime> AllianceWrapperReadOnly::UserJoinDate() const { return UserData().JoinDate; }
std::optional<DateTime> AllianceWrapperReadOnly::UserTrialFinishExpectedDate() const {
    return UserData().TrialFinishExpectedDate;
}
std::optional<DateTime> AllianceWrapperReadOnly::LastJoinAcademyAskTime() const {
    return GameData().CommonData->LastJoinAcademyAskTime;
}
int32_t AllianceWrapperReadOnly::MobilizersCount() const { return UserData().MobilizersCount; }
int32_t AllianceWrapperReadOnly::TowerUpdatesToday() const { return UserData().TowerUpdatesToday; }

int32_t AllianceWrapperReadOnly::GetTowerUpdateLimit() const {
    constexpr int32_t HighLevel = 50;
    const auto& rules = *StaticData::Current()->AllianceData;
    return Owner().Experience().Level() < HighLevel ? rules.MaximumTowerUpdatesBelow50Level
                                                    : rules.MaximumTowerUpdatesAbove50Level;
}

List<Ref<UserAllianceRequest>> AllianceWrapperReadOnly::UserAllianceRequests() const {
    return OrEmpty(UserData().Requests);
}
List<Ref<UserAllianceInvitation>> AllianceWrapperReadOnly::UserAllianceInvitations() const {
    return OrEmpty(UserData().Invitations);
}

int64_t AllianceWrapperReadOnly::Id() const { return Alliance()->Id; }
String AllianceWrapperReadOnly::Name() const { return Alliance()->Name; }
String AllianceWrapperReadOnly::ShortName() const { return Appearance()->ShortName; }
int32_t AllianceWrapperReadOnly::SegmentId() const { return Alliance()->SegmentId; }
int64_t AllianceWrapperReadOnly::Revision() const { return Data()->Revision; }
bool AllianceWrapperReadOnly::DeletionInProgress() const { return HasAlliance() && Data()->DeletionInProgress; }
std::optional<DateTime> AllianceWrapperReadOnly::DeletionTime() const { return Data()->DeletionTime; }
Ref<AllianceAppearanceData> AllianceWrapperReadOnly::Appearance() const { return Data()->AppearanceData; }
Ref<AllianceDiplomacyData> AllianceWrapperReadOnly::Diplomacy() const { return Data()->DiplomacyData; }
Ref<AllianceAchievementData> AllianceWrapperReadOnly::Achievement() const { return Data()->AchievementData; }
Ref<AllianceAcademyData> AllianceWrapperReadOnly::Academy() const { return Data()->AcademyData; }
Ref<AllianceMessageData> AllianceWrapperReadOnly::Message() const { return Data()->MessageData; }

int32_t AllianceWrapperReadOnly::RatingPosition() const {
    const auto& ratings = AppModel::Ratings();
    return ratings.GetPosition(RatingPeriod::AllTime, RatingManager::AllianceRatingType(), Id())
        .value_or(Alliance()->RatingLevelPos);
}

double AllianceWrapperReadOnly::RatingValue() const {
    const auto points = AppModel::Ratings().GetPoints(RatingPeriod::AllTime, RatingManager::AllianceRatingType(), Id());
    return points ? static_cast<double>(*points) : Alliance()->RatingValue;
}

double AllianceWrapperReadOnly::PureTerritory() const { return Towers().OccupiedTeritoryPure(); }

bool AllianceWrapperReadOnly::HasKnownAllianceProposal() const {
    const auto& known = Data()->KnownAllianceData;
    return known && known->Proposal;
}

Ref<AllianceMember> AllianceWrapperReadOnly::CurrentMember() const { return Membership().GetMember(User().Id); }

bool AllianceWrapperReadOnly::IsLowRank(const Ref<AllianceMember>& member) {
    return member && member->RankId >= AllianceMemberRankId::Staff;
}

List<Ref<AllianceEventsStatistics>> AllianceWrapperReadOnly::ActiveEvents() const {
    const auto& events = Data()->AlliancesEventData;
    return events ? events->ActiveEvents : nullptr;
}

List<Ref<AllianceEventsStatistics>> AllianceWrapperReadOnly::FinishedEvents() const {
    const auto& events = Data()->AlliancesEventData;
    return events ? events->FinishedEvents : nullptr;
}

std::optional<DateTime> AllianceWrapperReadOnly::CreationTime() const {
    return HasAlliance() ? Data()->CreationTime : std::nullopt;
}

std::optional<DateTime> AllianceWrapperReadOnly::LastRenameTime() const {
    return HasAlliance() ? Data()->LastRenameTime : std::nullopt;
}

std::optional<bool> AllianceWrapperReadOnly::IsNew() const {
    const auto created = CreationTime();
    if (!created) return std::nullopt;
    return (AppModel::ServerTime().UtcNow() - *created).TotalDays() <
           StaticData::Current()->AllianceCityData->MinimalAllianceAgeDays;
}

List<Ref<KnownAlliance>> AllianceWrapperReadOnly::GetKnownAlliances() const {
    const auto known = Data() ? Data()->KnownAllianceData : nullptr;
    return OrEmpty(known ? known->KnownAlliances : nullptr);
}

List<Ref<KnownAllianceRequest>> AllianceWrapperReadOnly::GetKnownAllianceRequests() const {
    const auto known = Data() ? Data()->KnownAllianceData : nullptr;
    return OrEmpty(known ? known->KnownAllianceRequests : nullptr);
}

Ref<KnownAlliance> AllianceWrapperReadOnly::GetKnownAllianceById(int64_t allianceId) const {
    return GetKnownAlliances().FirstOrDefault([&](const auto& known) { return known->AllianceId == allianceId; });
}

Ref<KnownAllianceRequest> AllianceWrapperReadOnly::GetKnownAllianceRequestByAllianceId(int64_t allianceId) const {
    return GetKnownAllianceRequests().FirstOrDefault(
        [&](const auto& request) { return request->FromAllianceId == allianceId; });
}

KnownAllianceType AllianceWrapperReadOnly::GetKnownAllianceType(int64_t allianceId) const {
    const auto known = GetKnownAllianceById(allianceId);
    return known && known->ActiveState ? known->ActiveState->Type : KnownAllianceType::None;
}

void AllianceWrapperReadOnly::Initialize(const Ref<vantrel::Alliance>& alliance) {
    BaseAllianceWrapper::Initialize(alliance);
    OnChanged.Enqueue();
}

void AllianceWrapperReadOnly::Clear() {
    BaseAllianceWrapper::Clear();
    OnChanged.Enqueue();
}

#define X(Property, Editable, ReadOnly)                                          \
    ReadOnly& AllianceWrapperReadOnly::Property() const { return *_##Property; } \
    Editable& AllianceWrapper::Property() const { return *_##Property; }
VANTREL_ALLIANCE_WRAPPERS(X)
#undef X

UserAllianceData& AllianceWrapper::MutableUserData() const { return *GameData().AllianceData; }

void AllianceWrapper::SetUserAllianceId(std::optional<int64_t> allianceId) const {
    MutableUserData().AllianceId = allianceId;
}
void AllianceWrapper::SetUserRankId(std::optional<AllianceMemberRankId> rankId) const {
    MutableUserData().RankId = rankId;
}
void AllianceWrapper::SetTowerUpdatesToday(int32_t count) const { MutableUserData().TowerUpdatesToday = count; }
void AllianceWrapper::SetMobilizersCount(int32_t count) const { MutableUserData().MobilizersCount = count; }
void AllianceWrapper::SetLastJoinAcademyAskTime(DateTime time) const {
    GameData().CommonData->LastJoinAcademyAskTime = time;
}

void AllianceWrapper::AddUserRequest(const Ref<UserAllianceRequest>& request) const {
    AddTo(MutableUserData().Requests, request);
}
Ref<UserAllianceRequest> AllianceWrapper::RemoveUserRequest(int64_t allianceId) const {
    return RemoveFrom(MutableUserData().Requests, &UserAllianceRequest::AllianceId, allianceId);
}
void AllianceWrapper::AddUserInvitation(const Ref<UserAllianceInvitation>& invitation) const {
    AddTo(MutableUserData().Invitations, invitation);
}
Ref<UserAllianceInvitation> AllianceWrapper::RemoveUserInvitation(int64_t allianceId) const {
    return RemoveFrom(MutableUserData().Invitations, &UserAllianceInvitation::AllianceId, allianceId);
}

void AllianceWrapper::SetName(const String& name) const { Alliance()->Name = name; }
void AllianceWrapper::SetShortName(const String& name) const { Appearance()->ShortName = name; }
void AllianceWrapper::SetLastRenameTime(std::optional<DateTime> time) const { Data()->LastRenameTime = time; }
void AllianceWrapper::SetDeletion(bool inProgress, std::optional<DateTime> time) const {
    Data()->DeletionInProgress = inProgress;
    Data()->DeletionTime = time;
}
void AllianceWrapper::SetMessage(const Ref<AllianceMessageData>& message) const { Data()->MessageData = message; }
void AllianceWrapper::SetAcademyData(const Ref<AllianceAcademyData>& data) const { Data()->AcademyData = data; }

KnownAllianceData& AllianceWrapper::MutableKnownAlliances() const {
    auto& known = Alliance()->GameData->KnownAllianceData;
    if (!known) known = New<KnownAllianceData>();
    return *known;
}

void AllianceWrapper::SetKnownAllianceProposal(const Ref<KnownAllianceProposal>& proposal) const {
    MutableKnownAlliances().Proposal = proposal;
}
AllianceDiplomacyData& AllianceWrapper::MutableDiplomacy() const {
    auto& data = Alliance()->GameData->DiplomacyData;
    if (!data) data = New<AllianceDiplomacyData>();
    return *data;
}
void AllianceWrapper::AddKnownAlliance(const Ref<KnownAlliance>& known) const {
    AddTo(MutableKnownAlliances().KnownAlliances, known);
}
void AllianceWrapper::RemoveKnownAlliance(int64_t allianceId) const {
    RemoveFrom(MutableKnownAlliances().KnownAlliances, &KnownAlliance::AllianceId, allianceId);
}
void AllianceWrapper::RemoveKnownAllianceRequest(int64_t allianceId) const {
    RemoveFrom(MutableKnownAlliances().KnownAllianceRequests, &KnownAllianceRequest::FromAllianceId, allianceId);
}

}
