#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/String.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

/// The wrappers for the parts of an alliance. Each entry is X(property, wrapper).
#define VANTREL_ALLIANCE_WRAPPERS(X) \
    X(Membership, MembershipWrapper) \
    X(Permissions, AlliancePermissionWrapper) \
    X(Towers, AllianceTowerWrapper) \
    X(Missions, AllianceMissionWrapper) \
    X(Chat, AllianceChatWrapper) \
    X(City, AllianceCityWrapper) \
    X(Tactics, AllianceTacticsWrapper) \
    X(Help, AllianceHelpWrapper) \
    X(CooperativeAttack, CooperativeAttackWrapper) \
    X(Activity, AllianceActivityWrapper)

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
#define X(Property, Wrapper) class Wrapper;
VANTREL_ALLIANCE_WRAPPERS(X)
#undef X

class AllianceWrapper : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;
    ~AllianceWrapper() override;

    void Initialize(const Ref<vantrel::Alliance>& alliance) override;
    void Clear() override;

#define X(Property, Wrapper)         \
    const Wrapper& Property() const; \
    Wrapper& Property();
    VANTREL_ALLIANCE_WRAPPERS(X)
#undef X

    const UserEvent<> OnChanged{"Alliance.OnChanged"};

    // The player's own data about alliances.

    std::optional<int64_t> UserAllianceId() const;
    std::optional<AllianceMemberRankId> UserRankId() const;
    bool UserInAlliance() const { return UserAllianceId().has_value(); }
    /// Returns true if the player has an alliance and it is loaded.
    bool HasAlliance() const { return UserInAlliance() && Alliance(); }
    /// Returns true if the player is a member of an alliance and the alliance is loaded. Returns false if the player
    /// has the rank `Invited`, because this player isn't a member yet. HasAlliance() doesn't check the rank.
    bool IsActive() const;
    bool IsLoading() const { return UserInAlliance() && !Alliance(); }
    bool IsAllianceLead() const;
    bool UserIsTrial() const;
    std::optional<DateTime> UserJoinDate() const;
    std::optional<DateTime> UserTrialFinishExpectedDate() const;
    std::optional<DateTime> LastJoinAcademyAskTime() const;
    int32_t MobilizersCount() const;
    /// Players can pay resources for upgrades of the alliance's towers. TowerUpdatesToday() returns how often the
    /// player has paid today, and GetTowerUpdateLimit() how often this is allowed per day.
    int32_t TowerUpdatesToday() const;
    int32_t GetTowerUpdateLimit() const;
    // Return the player's requests to join alliances, and the invitations from alliances. The lists can be empty.
    List<Ref<UserAllianceRequest>> UserAllianceRequests() const;
    List<Ref<UserAllianceInvitation>> UserAllianceInvitations() const;

    // The alliance's data. The following functions throw if the alliance isn't loaded.

    int64_t Id() const;
    String Name() const;
    String ShortName() const;
    int32_t SegmentId() const;
    /// Returns the revision of the loaded data. Requests contain it, so that the server knows which data is new for the
    /// client.
    int64_t Revision() const;
    bool DeletionInProgress() const;
    std::optional<DateTime> DeletionTime() const;
    Ref<AllianceAppearanceData> Appearance() const;
    Ref<AllianceDiplomacyData> Diplomacy() const;
    Ref<AllianceAchievementData> Achievement() const;
    Ref<AllianceAcademyData> Academy() const;
    /// The leader and the deputies can send a limited number of messages per day to all members. Returns how many they
    /// have sent today, or null if they have never sent one.
    Ref<AllianceMessageData> Message() const;
    /// Returns the alliance's position in the ranking, starting at 0. The server sends -2 if the alliance isn't in the
    /// ranking.
    int32_t RatingPosition() const;
    double RatingValue() const;
    double PureTerritory() const;
    bool HasKnownAllianceProposal() const;
    /// Returns the signed-in player as a member, or null if the player isn't in the list of members.
    Ref<AllianceMember> CurrentMember() const;
    bool HasLowRank() const { return IsLowRank(CurrentMember()); }
    static bool IsLowRank(const Ref<AllianceMember>& member);
    // Return the statistics of wars and other events with other alliances. Return null if there were no events.
    List<Ref<AllianceEventsStatistics>> ActiveEvents() const;
    List<Ref<AllianceEventsStatistics>> FinishedEvents() const;

    // The following functions return null or an empty list if the alliance isn't loaded.

    std::optional<DateTime> CreationTime() const;
    std::optional<DateTime> LastRenameTime() const;
    /// Returns true if the alliance is too new to found a city, or null if the alliance isn't loaded.
    std::optional<bool> IsNew() const;
    List<Ref<KnownAlliance>> GetKnownAlliances() const;
    List<Ref<KnownAllianceRequest>> GetKnownAllianceRequests() const;
    Ref<KnownAlliance> GetKnownAllianceById(int64_t allianceId) const;
    Ref<KnownAllianceRequest> GetKnownAllianceRequestByAllianceId(int64_t allianceId) const;
    /// Returns the active relation to this alliance, for example a war. Returns `None` if there is no active relation.
    KnownAllianceType GetKnownAllianceType(int64_t allianceId) const;

    // Return the ids of all alliances, players and locations that the alliance's data mentions. Screens need their
    // public data.

    List<int64_t> GetKnownAllianceIds() const;
    static List<int64_t> GetKnownUserIds(const Ref<AllianceGameData>& data);
    static List<int64_t> GetKnownLocationIds(const Ref<AllianceGameData>& data);

    // None of the following functions raises `OnChanged`.

    void SetUserAllianceId(std::optional<int64_t> allianceId);
    void SetUserRankId(std::optional<AllianceMemberRankId> rankId);
    void SetTowerUpdatesToday(int32_t count);
    void SetMobilizersCount(int32_t count);
    void SetLastJoinAcademyAskTime(DateTime time);
    void AddUserRequest(const Ref<UserAllianceRequest>& request);
    // The following functions remove the player's requests to join this alliance, or its invitations to the player.
    // They return the first removed one, or null if there was none.
    Ref<UserAllianceRequest> RemoveUserRequest(int64_t allianceId);
    Ref<UserAllianceInvitation> RemoveUserInvitation(int64_t allianceId);
    void AddUserInvitation(const Ref<UserAllianceInvitation>& invitation);

    void SetName(const String& name);
    void SetShortName(const String& name);
    void SetLastRenameTime(std::optional<DateTime> time);
    void SetDeletion(bool inProgress, std::optional<DateTime> time);
    void SetMessage(const Ref<AllianceMessageData>& message);
    void SetAcademyData(const Ref<AllianceAcademyData>& data);
    void SetKnownAllianceProposal(const Ref<KnownAllianceProposal>& proposal);
    /// Returns the diplomacy data, and creates it if it doesn't exist.
    AllianceDiplomacyData& MutableDiplomacy();
    void AddKnownAlliance(const Ref<KnownAlliance>& known);
    void RemoveKnownAlliance(int64_t allianceId);
    void RemoveKnownAllianceRequest(int64_t allianceId);

    /// Merges the alliance's data from the server into the loaded data.
    void Update(UserEditGuard& user, const AllianceResponseDto& received);
    /// Stores the relations to other alliances, such as wars. Proposed relations are left out if the player has no
    /// right to decide about them.
    void UpdateKnownAllianceData(const Ref<KnownAllianceData>& received);
    /// Loads the public data that the alliance's screens need, such as the names of players.
    void LoadNotes();

private:
    void SetUp() override;

    const UserAllianceData& UserData() const;
    /// Returns the alliance's state, or null if the alliance isn't loaded.
    Ref<AllianceGameData> Data() const;
    UserAllianceData& MutableUserData();
    KnownAllianceData& MutableKnownAlliances();

#define X(Property, Wrapper) Ref<Wrapper> _##Property;
    VANTREL_ALLIANCE_WRAPPERS(X)
#undef X
};

}
