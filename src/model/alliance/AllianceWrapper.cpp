/*
 * Joins two sources of data about the player's alliance: the player's own record in the game data,
 * and the alliance object that Initialize() stores and Clear() drops. Getters read these objects
 * when they are called and setters write straight into them, so a change is visible at once.
 * SetUp() must run before the nested wrappers are used, because their accessors dereference what
 * it creates. The player's record can name an alliance before the object is loaded, so check
 * HasAlliance() before calling functions that need the object.
 */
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

AllianceWrapper::~AllianceWrapper() = default;

void AllianceWrapper::SetUp() {
// For Towers this gives `_Towers = New<AllianceTowerWrapper>(Owner()); AddNested(_Towers);`.
// Without AddNested() the wrapper would exist but wouldn't receive the alliance from Initialize().
#define X(Property, Wrapper)             \
    _##Property = New<Wrapper>(Owner()); \
    AddNested(_##Property);
    VANTREL_ALLIANCE_WRAPPERS(X)
#undef X
}

// Falls back to one shared empty object, so that readers needn't check for null. Keep the result
// const: a write to the fallback would show up wherever a record is missing. Changes go through
// MutableUserData(), which has no fallback.
const UserAllianceData& AllianceWrapper::UserData() const {
    static const auto none = New<UserAllianceData>();
    const auto& data = GameData().AllianceData;
    return data ? *data : *none;
}

Ref<AllianceGameData> AllianceWrapper::Data() const { return Alliance() ? Alliance()->GameData : nullptr; }

std::optional<int64_t> AllianceWrapper::UserAllianceId() const { return UserData().AllianceId; }
std::optional<AllianceMemberRankId> AllianceWrapper::UserRankId() const { return UserData().RankId; }

// A missing rank is replaced by Invited, and Invited isn't smaller than itself, so both cases
// return false. This relies on the numeric order of the ranks: members have values below Invited.
bool AllianceWrapper::IsActive() const {
    return HasAlliance() && UserRankId().value_or(AllianceMemberRankId::Invited) < AllianceMemberRankId::Invited;
}

bool AllianceWrapper::IsAllianceLead() const { return UserRankId() == AllianceMemberRankId::Leader; }

// Uses the game data's NormalizationTime, not the server clock that IsNew() uses. The trial is
// over at the exact finish time, and without a date there is no trial.
bool AllianceWrapper::UserIsTrial() const {
    const auto finish = UserTrialFinishExpectedDate();
    return finish && GameData().NormalizationTime < *finish;
}

std::optional<DateTime> AllianceWrapper::UserJoinDate() const { return UserData().JoinDate; }
std::optional<DateTime> AllianceWrapper::UserTrialFinishExpectedDate() const {
    return UserData().TrialFinishExpectedDate;
}
std::optional<DateTime> AllianceWrapper::LastJoinAcademyAskTime() const {
    return GameData().CommonData->LastJoinAcademyAskTime;
}
int32_t AllianceWrapper::MobilizersCount() const { return UserData().MobilizersCount; }
int32_t AllianceWrapper::TowerUpdatesToday() const { return UserData().TowerUpdatesToday; }

int32_t AllianceWrapper::GetTowerUpdateLimit() const {
    constexpr int32_t HighLevel = 50;
    const auto& rules = *StaticData::Current()->AllianceData;
    // Level 49 gets the limit called Below50Level. Level 50 already gets the one called
    // Above50Level.
    return Owner().Experience().Level() < HighLevel ? rules.MaximumTowerUpdatesBelow50Level
                                                    : rules.MaximumTowerUpdatesAbove50Level;
}

List<Ref<UserAllianceRequest>> AllianceWrapper::UserAllianceRequests() const { return OrEmpty(UserData().Requests); }
List<Ref<UserAllianceInvitation>> AllianceWrapper::UserAllianceInvitations() const {
    return OrEmpty(UserData().Invitations);
}

int64_t AllianceWrapper::Id() const { return Alliance()->Id; }
String AllianceWrapper::Name() const { return Alliance()->Name; }
String AllianceWrapper::ShortName() const { return Appearance()->ShortName; }
int32_t AllianceWrapper::SegmentId() const { return Alliance()->SegmentId; }
int64_t AllianceWrapper::Revision() const { return Data()->Revision; }
// Unlike the getters around it, returns false if the alliance isn't loaded, because HasAlliance()
// is checked before Data() is dereferenced.
bool AllianceWrapper::DeletionInProgress() const { return HasAlliance() && Data()->DeletionInProgress; }
std::optional<DateTime> AllianceWrapper::DeletionTime() const { return Data()->DeletionTime; }
Ref<AllianceAppearanceData> AllianceWrapper::Appearance() const { return Data()->AppearanceData; }
Ref<AllianceDiplomacyData> AllianceWrapper::Diplomacy() const { return Data()->DiplomacyData; }
Ref<AllianceAchievementData> AllianceWrapper::Achievement() const { return Data()->AchievementData; }
Ref<AllianceAcademyData> AllianceWrapper::Academy() const { return Data()->AcademyData; }
Ref<AllianceMessageData> AllianceWrapper::Message() const { return Data()->MessageData; }

// Prefers the position from the rating manager and otherwise uses the one stored with the
// alliance. value_or() evaluates its argument even if a position was found, so the alliance must
// be loaded in both cases.
int32_t AllianceWrapper::RatingPosition() const {
    const auto& ratings = AppModel::Ratings();
    return ratings.GetPosition(RatingPeriod::AllTime, RatingManager::AllianceRatingType(), Id())
        .value_or(Alliance()->RatingLevelPos);
}

double AllianceWrapper::RatingValue() const {
    const auto points = AppModel::Ratings().GetPoints(RatingPeriod::AllTime, RatingManager::AllianceRatingType(), Id());
    return points ? static_cast<double>(*points) : Alliance()->RatingValue;
}

double AllianceWrapper::PureTerritory() const { return Towers().OccupiedTerritoryPure(); }

bool AllianceWrapper::HasKnownAllianceProposal() const {
    const auto& known = Data()->KnownAllianceData;
    return known && known->Proposal;
}

Ref<AllianceMember> AllianceWrapper::CurrentMember() const { return Membership().GetMember(User().Id); }

// A larger rank value means a lower rank, and Staff itself counts as low. Null gives false, so
// HasLowRank() is also false if the player isn't in the list of members.
bool AllianceWrapper::IsLowRank(const Ref<AllianceMember>& member) {
    return member && member->RankId >= AllianceMemberRankId::Staff;
}

List<Ref<AllianceEventsStatistics>> AllianceWrapper::ActiveEvents() const {
    const auto& events = Data()->AlliancesEventData;
    return events ? events->ActiveEvents : nullptr;
}

List<Ref<AllianceEventsStatistics>> AllianceWrapper::FinishedEvents() const {
    const auto& events = Data()->AlliancesEventData;
    return events ? events->FinishedEvents : nullptr;
}

std::optional<DateTime> AllianceWrapper::CreationTime() const {
    return HasAlliance() ? Data()->CreationTime : std::nullopt;
}

std::optional<DateTime> AllianceWrapper::LastRenameTime() const {
    return HasAlliance() ? Data()->LastRenameTime : std::nullopt;
}

// An age equal to the minimum is no longer new: with a minimum of 7 days, an alliance created
// exactly 7 days ago gives false. Test the value and not only the optional, because `if (IsNew())`
// is also true when it holds false.
std::optional<bool> AllianceWrapper::IsNew() const {
    const auto created = CreationTime();
    if (!created) return std::nullopt;
    return (AppModel::ServerTime().UtcNow() - *created).TotalDays() <
           StaticData::Current()->AllianceCityData->MinimalAllianceAgeDays;
}

List<Ref<KnownAlliance>> AllianceWrapper::GetKnownAlliances() const {
    // Both the alliance and its KnownAllianceData can be missing. Either case gives an empty list,
    // so GetKnownAllianceById() works without a loaded alliance.
    const auto known = Data() ? Data()->KnownAllianceData : nullptr;
    return OrEmpty(known ? known->KnownAlliances : nullptr);
}

List<Ref<KnownAllianceRequest>> AllianceWrapper::GetKnownAllianceRequests() const {
    const auto known = Data() ? Data()->KnownAllianceData : nullptr;
    return OrEmpty(known ? known->KnownAllianceRequests : nullptr);
}

Ref<KnownAlliance> AllianceWrapper::GetKnownAllianceById(int64_t allianceId) const {
    return GetKnownAlliances().FirstOrDefault([&](const auto& known) { return known->AllianceId == allianceId; });
}

Ref<KnownAllianceRequest> AllianceWrapper::GetKnownAllianceRequestByAllianceId(int64_t allianceId) const {
    return GetKnownAllianceRequests().FirstOrDefault(
        [&](const auto& request) { return request->FromAllianceId == allianceId; });
}

KnownAllianceType AllianceWrapper::GetKnownAllianceType(int64_t allianceId) const {
    const auto known = GetKnownAllianceById(allianceId);
    // None covers both an alliance that isn't in the list and one without an ActiveState, so it
    // doesn't prove that the alliance is unknown.
    return known && known->ActiveState ? known->ActiveState->Type : KnownAllianceType::None;
}

// The parameter type needs the namespace, because Alliance alone names the inherited method here.
// OnChanged comes last, when this wrapper and the nested ones have already received the new
// alliance.
void AllianceWrapper::Initialize(const Ref<vantrel::Alliance>& alliance) {
    BaseAllianceWrapper::Initialize(alliance);
    OnChanged.Enqueue();
}

// Leaves the player's own record alone. If its AllianceId is still set afterwards, IsLoading()
// returns true, so the id must also be reset when the player has left.
void AllianceWrapper::Clear() {
    BaseAllianceWrapper::Clear();
    OnChanged.Enqueue();
}

#define X(Property, Wrapper)                                                  \
    const Wrapper& AllianceWrapper::Property() const { return *_##Property; } \
    Wrapper& AllianceWrapper::Property() { return *_##Property; }
VANTREL_ALLIANCE_WRAPPERS(X)
#undef X

UserAllianceData& AllianceWrapper::MutableUserData() { return *GameData().AllianceData; }

// Setting an id while no alliance is loaded makes IsLoading() true. Like the other setters that
// use MutableUserData(), this needs AllianceData to exist.
void AllianceWrapper::SetUserAllianceId(std::optional<int64_t> allianceId) {
    MutableUserData().AllianceId = allianceId;
}
void AllianceWrapper::SetUserRankId(std::optional<AllianceMemberRankId> rankId) { MutableUserData().RankId = rankId; }
void AllianceWrapper::SetTowerUpdatesToday(int32_t count) { MutableUserData().TowerUpdatesToday = count; }
void AllianceWrapper::SetMobilizersCount(int32_t count) { MutableUserData().MobilizersCount = count; }
void AllianceWrapper::SetLastJoinAcademyAskTime(DateTime time) { GameData().CommonData->LastJoinAcademyAskTime = time; }

void AllianceWrapper::AddUserRequest(const Ref<UserAllianceRequest>& request) {
    AddTo(MutableUserData().Requests, request);
}
Ref<UserAllianceRequest> AllianceWrapper::RemoveUserRequest(int64_t allianceId) {
    return RemoveFrom(MutableUserData().Requests, &UserAllianceRequest::AllianceId, allianceId);
}
void AllianceWrapper::AddUserInvitation(const Ref<UserAllianceInvitation>& invitation) {
    AddTo(MutableUserData().Invitations, invitation);
}
Ref<UserAllianceInvitation> AllianceWrapper::RemoveUserInvitation(int64_t allianceId) {
    return RemoveFrom(MutableUserData().Invitations, &UserAllianceInvitation::AllianceId, allianceId);
}

void AllianceWrapper::SetName(const String& name) { Alliance()->Name = name; }
void AllianceWrapper::SetShortName(const String& name) { Appearance()->ShortName = name; }
void AllianceWrapper::SetLastRenameTime(std::optional<DateTime> time) { Data()->LastRenameTime = time; }
// The time is overwritten on each call, so SetDeletion(false, std::nullopt) also removes an
// earlier deletion time.
void AllianceWrapper::SetDeletion(bool inProgress, std::optional<DateTime> time) {
    Data()->DeletionInProgress = inProgress;
    Data()->DeletionTime = time;
}
void AllianceWrapper::SetMessage(const Ref<AllianceMessageData>& message) { Data()->MessageData = message; }
void AllianceWrapper::SetAcademyData(const Ref<AllianceAcademyData>& data) { Data()->AcademyData = data; }

KnownAllianceData& AllianceWrapper::MutableKnownAlliances() {
    // The reference matters: with a copy of the Ref, a new object wouldn't become part of the
    // alliance's data. The object is also created when a caller only wants to remove an entry.
    auto& known = Alliance()->GameData->KnownAllianceData;
    if (!known) known = New<KnownAllianceData>();
    return *known;
}

void AllianceWrapper::SetKnownAllianceProposal(const Ref<KnownAllianceProposal>& proposal) {
    MutableKnownAlliances().Proposal = proposal;
}
AllianceDiplomacyData& AllianceWrapper::MutableDiplomacy() {
    auto& data = Alliance()->GameData->DiplomacyData;
    if (!data) data = New<AllianceDiplomacyData>();
    return *data;
}
void AllianceWrapper::AddKnownAlliance(const Ref<KnownAlliance>& known) {
    AddTo(MutableKnownAlliances().KnownAlliances, known);
}
void AllianceWrapper::RemoveKnownAlliance(int64_t allianceId) {
    RemoveFrom(MutableKnownAlliances().KnownAlliances, &KnownAlliance::AllianceId, allianceId);
}
// Compares FromAllianceId, while RemoveKnownAlliance() compares AllianceId. Removing one leaves
// the other list unchanged.
void AllianceWrapper::RemoveKnownAllianceRequest(int64_t allianceId) {
    RemoveFrom(MutableKnownAlliances().KnownAllianceRequests, &KnownAllianceRequest::FromAllianceId, allianceId);
}

}
