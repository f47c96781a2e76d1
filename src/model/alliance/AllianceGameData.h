#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class AllianceAchievementData;
class AllianceActivityData;
class AllianceChatData;
class AllianceCityData;
class AllianceCooperativeAttackData;
class AllianceDiplomacyData;
class AllianceHelpData;
class AllianceMembershipData;
class AllianceMissionData;
class AlliancePermissionData;
class AllianceTacticsData;
class AllianceTowerData;
class AlliancesEventData;
class KnownAllianceData;
class UserEditGuard;

class AllianceAppearanceData : public Object {
    VANTREL_OBJECT(AllianceAppearanceData)
    String ShortName;
    String Description;
    String ExtendedDescription;
    String Logo;
};

class AllianceAcademyData : public Object {
    VANTREL_OBJECT(AllianceAcademyData)
    bool AcademyEnabled = false;
    std::optional<bool> AcademyWasEverEnabled;
    int32_t CurrentCapacity = 0;
    std::optional<int32_t> MinUserLevel;

    /// New members start in the academy of the alliance. Returns true while the academy is open and has free places
    /// (`CurrentCapacity`). Then players can join without being accepted by the alliance.
    bool IsOpen() const noexcept { return AcademyEnabled && CurrentCapacity != 0; }
    Ref<AllianceAcademyData> Clone() const { return New<AllianceAcademyData>(*this); }
};

/// Counts the messages that the leader and the deputies have sent to all members today, because there is a daily limit.
class AllianceMessageData : public Object {
    VANTREL_OBJECT(AllianceMessageData)
    DateTime MessageSentDate;
    int32_t LeaderDailyMessagesSent = 0;
    int32_t DeputiesDailyMessagesSent = 0;
};

/// The state of an alliance, as far as its members can see it.
class AllianceGameData : public Object {
    VANTREL_OBJECT(AllianceGameData)
    int64_t Revision = 0;
    bool DeletionInProgress = false;
    bool DeletionCannotBeCancelled = false;
    std::optional<DateTime> CreationTime;
    std::optional<DateTime> DeletionTime;
    std::optional<DateTime> LastRenameTime;
    Ref<AllianceAppearanceData> AppearanceData;
    Ref<AllianceMembershipData> MembershipData;
    Ref<AllianceDiplomacyData> DiplomacyData;
    Ref<vantrel::KnownAllianceData> KnownAllianceData;
    Ref<AllianceTowerData> TowerData;
    Ref<AllianceAchievementData> AchievementData;
    Ref<AllianceMessageData> MessageData;
    Ref<AllianceAcademyData> AcademyData;
    Ref<AlliancePermissionData> PermissionData;
    Ref<AllianceMissionData> MissionData;
    Ref<AllianceChatData> ChatData;
    Ref<vantrel::AllianceCityData> AllianceCityData;
    Ref<AllianceTacticsData> TacticsData;
    Ref<AllianceHelpData> HelpData;
    Ref<AllianceCooperativeAttackData> CooperativeAttackData;  // updated separately from the other members
    Ref<vantrel::AlliancesEventData> AlliancesEventData;
    Ref<AllianceActivityData> ActivityData;

    void Update(UserEditGuard& user, const Ref<AllianceGameData>& other);
};

}
