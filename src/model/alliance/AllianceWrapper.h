#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/String.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

/// The sides of the alliance, in the order in which they learn of it. X(property, editable type, read-only type)
#define VANTREL_ALLIANCE_WRAPPERS(X) \
    X(Membership, MembershipWrapper, MembershipWrapperReadOnly) \
    X(Permissions, AlliancePermissionWrapper, AlliancePermissionWrapperReadOnly) \
    X(Towers, AllianceTowerWrapper, AllianceTowerWrapperReadOnly) \
    X(Missions, AllianceMissionWrapper, AllianceMissionWrapperReadOnly) \
    X(Chat, AllianceChatWrapper, AllianceChatWrapperReadOnly) \
    X(City, AllianceCityWrapper, AllianceCityWrapperReadonly) \
    X(Tactics, AllianceTacticsWrapper, AllianceTacticsWrapperReadOnly) \
    X(Help, AllianceHelpWrapper, AllianceHelpWrapperReadOnly) \
    X(CooperativeAttack, CooperativeAttackWrapper, CooperativeAttackWrapperReadOnly) \
    X(Activity, AllianceActivityWrapper, AllianceActivityWrapperReadOnly)

class AllianceAcademyData;
class AllianceAchievementData;
class AllianceAppearanceData;
class AllianceDiplomacyData;
class AllianceEventsStatistics;
class AllianceGameData;
class AllianceMember;
class AllianceMessageData;
class AllianceResponseDto;
class KnownAlliance;
class KnownAllianceData;
class KnownAllianceProposal;
class KnownAllianceRequest;
class UserAllianceData;
class UserAllianceInvitation;
class UserAllianceRequest;
class UserEditGuard;
enum class AllianceMemberRankId : int32_t;
enum class KnownAllianceType : int32_t;
#define X(Property, Editable, ReadOnly) \
    class Editable;                     \
    class ReadOnly;
VANTREL_ALLIANCE_WRAPPERS(X)
#undef X

class AllianceWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;
    ~AllianceWrapperReadOnly() override;

    void Initialize(const Ref<vantrel::Alliance>& alliance) override;
    void Clear() override;

#define X(Property, Editable, ReadOnly) ReadOnly& Property() const;
    VANTREL_ALLIANCE_WRAPPERS(X)
#undef X

    const UserEvent<> OnChanged{"Alliance.OnChanged"};

    // How the player stands to alliances.

    std::optional<int64_t> UserAllianceId() const;
    std::optional<AllianceMemberRankId> UserRankId() const;
    bool UserInAlliance() const { return UserAllianceId().has_value(); }
    /// The player is in one, and it is loaded.
    bool HasAlliance() const { return UserInAlliance() && Alliance(); }
    /// And isn't just invited.
    bool IsActive() const;
    bool IsLoading() const { return UserInAlliance() && !Alliance(); }
    bool IsAllianceLead() const;
    bool UserIsTrial() const;
    std::optional<DateTime> UserJoinDate() const;
    std::optional<DateTime> UserTrialFinishExpectedDate() const;
    std::optional<DateTime> LastJoinAcademyAskTime() const;
    int32_t MobilizersCount() const;
    /// How often the player sent resources to the alliance's towers today, and how often he may.
    int32_t TowerUpdatesToday() const;
    int32_t GetTowerUpdateLimit() const;
    // Never absent.
    List<Ref<UserAllianceRequest>> UserAllianceRequests() const;
    List<Ref<UserAllianceInvitation>> UserAllianceInvitations() const;

    // The alliance. These throw when it isn't loaded.

    int64_t Id() const;
    String Name() const;
    String ShortName() const;
    int32_t SegmentId() const;
    /// Of the state that is loaded.
    int64_t Revision() const;
    bool DeletionInProgress() const;
    std::optional<DateTime> DeletionTime() const;
    Ref<AllianceAppearanceData> Appearance() const;
    Ref<AllianceDiplomacyData> Diplomacy() const;
    Ref<AllianceAchievementData> Achievement() const;
    Ref<AllianceAcademyData> Academy() const;
    /// How many messages were sent to all members; absent before the first one.
    Ref<AllianceMessageData> Message() const;
    /// From 0; -2 when it is in no rating.
    int32_t RatingPosition() const;
    double RatingValue() const;
    double PureTerritory() const;
    bool HasKnownAllianceProposal() const;
    /// The player; null when he isn't among the members.
    Ref<AllianceMember> CurrentMember() const;
    bool HasLowRank() const { return IsLowRank(CurrentMember()); }
    static bool IsLowRank(const Ref<AllianceMember>& member);
    // Absent when the alliance has none.
    List<Ref<AllianceEventsStatistics>> ActiveEvents() const;
    List<Ref<AllianceEventsStatistics>> FinishedEvents() const;

    // These are absent or empty when it isn't loaded.

    std::optional<DateTime> CreationTime() const;
    std::optional<DateTime> LastRenameTime() const;
    /// Too young for a city.
    std::optional<bool> IsNew() const;
    List<Ref<KnownAlliance>> GetKnownAlliances() const;
    List<Ref<KnownAllianceRequest>> GetKnownAllianceRequests() const;
    Ref<KnownAlliance> GetKnownAllianceById(int64_t allianceId) const;
    Ref<KnownAllianceRequest> GetKnownAllianceRequestByAllianceId(int64_t allianceId) const;
    /// Of the relation that is in force.
    KnownAllianceType GetKnownAllianceType(int64_t allianceId) const;

    // All that an alliance's state refers to, and of whom there should be notes.

    List<int64_t> GetKnownAllianceIds() const;
    static List<int64_t> GetKnownUserIds(const Ref<AllianceGameData>& data);
    static List<int64_t> GetKnownLocationIds(const Ref<AllianceGameData>& data);

protected:
    void SetUp() override;

    const UserAllianceData& UserData() const;
    /// Null when it isn't loaded.
    Ref<AllianceGameData> Data() const;

#define X(Property, Editable, ReadOnly) Ref<Editable> _##Property;
    VANTREL_ALLIANCE_WRAPPERS(X)
#undef X
};

class AllianceWrapper : public AllianceWrapperReadOnly {
public:
    using AllianceWrapperReadOnly::AllianceWrapperReadOnly;

    // None of these raises `OnChanged`.

    void SetUserAllianceId(std::optional<int64_t> allianceId) const;
    void SetUserRankId(std::optional<AllianceMemberRankId> rankId) const;
    void SetTowerUpdatesToday(int32_t count) const;
    void SetMobilizersCount(int32_t count) const;
    void SetLastJoinAcademyAskTime(DateTime time) const;
    void AddUserRequest(const Ref<UserAllianceRequest>& request) const;
    // These remove all of that alliance, and give one of them, or null.
    Ref<UserAllianceRequest> RemoveUserRequest(int64_t allianceId) const;
    Ref<UserAllianceInvitation> RemoveUserInvitation(int64_t allianceId) const;
    void AddUserInvitation(const Ref<UserAllianceInvitation>& invitation) const;

    void SetName(const String& name) const;
    void SetShortName(const String& name) const;
    void SetLastRenameTime(std::optional<DateTime> time) const;
    void SetDeletion(bool inProgress, std::optional<DateTime> time) const;
    void SetMessage(const Ref<AllianceMessageData>& message) const;
    void SetAcademyData(const Ref<AllianceAcademyData>& data) const;
    void SetKnownAllianceProposal(const Ref<KnownAllianceProposal>& proposal) const;
    /// Made when there is none.
    AllianceDiplomacyData& MutableDiplomacy() const;
    void AddKnownAlliance(const Ref<KnownAlliance>& known) const;
    void RemoveKnownAlliance(int64_t allianceId) const;
    void RemoveKnownAllianceRequest(int64_t allianceId) const;

    /// Merges the state as the server sent it into the one that is loaded.
    void Update(UserEditGuard& user, const AllianceResponseDto& received) const;
    /// Members who don't decide on relations see only those in force.
    void UpdateKnownAllianceData(const Ref<KnownAllianceData>& received) const;
    /// Fetches the notes that the alliance's screens need and the caches lack.
    void LoadNotes() const;

#define X(Property, Editable, ReadOnly) Editable& Property() const;
    VANTREL_ALLIANCE_WRAPPERS(X)
#undef X

private:
    UserAllianceData& MutableUserData() const;
    KnownAllianceData& MutableKnownAlliances() const;
};

}
