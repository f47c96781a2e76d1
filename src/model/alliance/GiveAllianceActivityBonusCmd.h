/*
 * Claims the reward for one day of alliance activity. The day given to the constructor travels in
 * the input: Validate() compares it with the day that can be claimed, PreEdit() grants the bonus
 * and registers its undo, and Finish() passes the day on to a notification.
 */
#pragma once

#include "model/commands/UserEditCmd.h"
#include "model/messages/BaseNotification.h"

namespace vantrel {

class AllianceActivityDayHistory;

class AllianceActivityRewardObtainedNotification : public BaseNotification {
public:
    explicit AllianceActivityRewardObtainedNotification(const Ref<AllianceActivityDayHistory>& day)
        : YesterdayActivityDayHistory(day) {}

    // Refers to the same object as the command's input, not to a copy.
    const Ref<AllianceActivityDayHistory> YesterdayActivityDayHistory;
};

class GiveAllianceActivityBonusInput : public Object {
    VANTREL_OBJECT(GiveAllianceActivityBonusInput)
    Ref<AllianceActivityDayHistory> BonusFromDay;
};

/// Claims the player's bonus for yesterday's activity of the alliance.
class GiveAllianceActivityBonusCmd
    : public UserEditCmd<GiveAllianceActivityBonusCmd, GiveAllianceActivityBonusInput, Void> {
public:
    explicit GiveAllianceActivityBonusCmd(const Ref<AllianceActivityDayHistory>& day);

protected:
    using Input = Ref<GiveAllianceActivityBonusInput>;

    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Finish(UserEditGuard& user, const Input& input) override;
};

}
