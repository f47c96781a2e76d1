#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceActivityData;
class AllianceActivityDayHistory;
class AllianceMember;
class RewardUndoState;
class UserAllianceActivityData;
class UserPrize;

class GiveActivityBonusUndoState : public Object {
public:
    Ref<AllianceActivityDayHistory> LastBonus;
    Ref<vantrel::RewardUndoState> RewardUndoState;
    Ref<UserPrize> Reward;
};

/// The daily activity of the alliance, as the server has measured it. After an active day, each member can claim a
/// bonus on the next day.
class AllianceActivityWrapper : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceActivityWrapper.OnChanged"};

    bool IsEnabled() const;
    std::optional<DateTime> LastActivityDate() const;
    /// Returns the activity on the last day for which the server has sent it, in percent. Returns null if it has sent
    /// none.
    std::optional<int32_t> Percents() const;
    // UserActivityData() returns the player's own data: the day of the last bonus that the player has claimed. The next
    // two functions return the activity of the whole alliance on one day. All three return null if there is no such
    // data.
    Ref<UserAllianceActivityData> UserActivityData() const;
    Ref<AllianceActivityDayHistory> GetTodayHistory() const { return GetHistory(Today()); }
    Ref<AllianceActivityDayHistory> GetYesterdayHistory() const { return GetHistory(Today().AddDays(-1)); }
    /// Returns yesterday's activity if it was high enough for a bonus, and null otherwise. Doesn't check whether the
    /// player has already claimed the bonus.
    Ref<AllianceActivityDayHistory> GetLastAllianceActiveBonusDay() const;
    bool HasActiveAward() const;

    /// Returns when the server will delete the alliance because it is inactive, or null if this isn't planned.
    std::optional<DateTime> GetClanShutdownTime() const;
    /// Returns when another member will replace an inactive leader, or null if this isn't planned.
    std::optional<DateTime> GetClanLeaderReelectionTime() const;
    bool IsActiveAllianceMember(const AllianceMember& member) const;
    /// Returns the black market items that the player doesn't get, although the bonus contains them. Players without
    /// VIP status don't get the items that extend this status.
    List<int32_t> GetAllianceActiveBonusFilter() const;

    Ref<GiveActivityBonusUndoState> GiveActivityBonus(const Ref<AllianceActivityDayHistory>& day);
    void UndoGiveActivityBonus(const GiveActivityBonusUndoState& state);

private:
    DateTime Today() const;
    Ref<AllianceActivityData> Data() const;
    Ref<AllianceActivityDayHistory> GetHistory(DateTime day) const;
};

}
