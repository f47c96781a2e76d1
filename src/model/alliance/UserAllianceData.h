#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class AllianceChatRoomData;
class AllianceMissionForUser;
class UserAllianceActivityData;
class UserAllianceHelpData;
class UserEditGuard;
enum class AllianceMemberRankId : int32_t;

/// The player's request to join an alliance.
class UserAllianceRequest : public Object {
    VANTREL_OBJECT(UserAllianceRequest)
    int64_t AllianceId = 0;
    DateTime Date;
};

class UserAllianceInvitation : public Object {
    VANTREL_OBJECT(UserAllianceInvitation)
    int64_t AllianceId = 0;
    int64_t InviterUserId = 0;
    DateTime Date;
};

/// An extension that the player has bought for the alliance. It raises the maximum number of members.
class BoughtAllianceExtension : public Object {
    VANTREL_OBJECT(BoughtAllianceExtension)
    int64_t AllianceId = 0;
    int32_t ExtensionId = 0;
};

/// The player's own data about alliances. The data of the alliance itself is in `Alliance`.
class UserAllianceData : public Object {
    VANTREL_OBJECT(UserAllianceData)
    std::optional<int64_t> AllianceId;
    std::optional<AllianceMemberRankId> RankId;
    bool CanUseAntigen = false;
    bool CanMakeDiplomaticDecisions = false;
    List<Ref<UserAllianceRequest>> Requests;
    List<Ref<UserAllianceInvitation>> Invitations;
    int32_t MobilizersCount = 0;
    bool MobilizersWasGiven = false;
    std::optional<DateTime> JoinDate;
    std::optional<DateTime> TrialFinishExpectedDate;
    std::optional<DateTime> TrialFinishedRealDate;
    std::optional<bool> AchievementsWereGranted;
    List<Ref<BoughtAllianceExtension>> BoughtExtensions;
    bool IsTrial = false;  // sent by the server; the client's rules use the dates instead
    int32_t TowerUpdatesToday = 0;
    std::optional<DateTime> LeavingDate;
    std::optional<int64_t> LastAllianceId;
    double TroopsTrainedPowerPoints = 0;
    int32_t RaidLocationsCompleted = 0;
    double ResourcesRobbed = 0;
    int32_t DailyQuestsCompleted = 0;
    int64_t OpponentLossesPowerPoints = 0;
    List<Ref<AllianceMissionForUser>> AllianceMissions;
    Dictionary<int32_t, Ref<AllianceChatRoomData>> AllianceChatRooms;
    std::optional<DateTime> LastHistoryProcessedDate;  // position in the history of the city's technology levels
    std::optional<DateTime> LastAllianceHistoryProcessedDate;  // position in the history of production bonuses
    Ref<UserAllianceActivityData> ActivityData;
    Ref<UserAllianceHelpData> AllianceHelpData;

    void Update(UserEditGuard& user, const Ref<UserAllianceData>& other);
};

}
