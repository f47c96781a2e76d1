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

/// How active the alliance is, day by day, as the server measured it. A good day brings each member a bonus, which he
/// can claim on the next one.
class AllianceActivityWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceActivityWrapper.OnChanged"};

    bool IsEnabled() const;
    std::optional<DateTime> LastActivityDate() const;
    /// Of the latest day that is known.
    std::optional<int32_t> Percents() const;
    // Null when there is none.
    Ref<UserAllianceActivityData> UserActivityData() const;
    Ref<AllianceActivityDayHistory> GetTodayHistory() const { return GetHistory(Today()); }
    Ref<AllianceActivityDayHistory> GetYesterdayHistory() const { return GetHistory(Today().AddDays(-1)); }
    /// Yesterday, if it was good enough.
    Ref<AllianceActivityDayHistory> GetLastAllianceActiveBonusDay() const;
    bool HasActiveAward() const;

    /// When the alliance is shut down, and when its leader is replaced, unless they become active.
    std::optional<DateTime> GetClanShutownTime() const;
    std::optional<DateTime> GetClanleadReelectionTime() const;
    bool IsActiveAllianceMember(const AllianceMember& member) const;
    /// Black market items that the player doesn't get with the bonus.
    List<int32_t> GetAllianceActiveBonusFilter() const;

protected:
    DateTime Today() const;

private:
    Ref<AllianceActivityData> Data() const;
    Ref<AllianceActivityDayHistory> GetHistory(DateTime day) const;
};

class GiveActivityBonusUndoState : public Object {
public:
    Ref<AllianceActivityDayHistory> LastBonus;
    Ref<vantrel::RewardUndoState> RewardUndoState;
    Ref<UserPrize> Reward;
};

class AllianceActivityWrapper : public AllianceActivityWrapperReadOnly {
public:
    using AllianceActivityWrapperReadOnly::AllianceActivityWrapperReadOnly;

    Ref<GiveActivityBonusUndoState> GiveActivityBonus(const Ref<AllianceActivityDayHistory>& day);
    void UndoGiveActivityBonus(const GiveActivityBonusUndoState& state);
};

}
