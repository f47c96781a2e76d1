/*
 * Carries a session chest from calculating its reward to claiming it. Both commands are refused
 * until the chest's finish time. `CalculateRewardCmd` also requires that no reward is stored yet,
 * and stores the one from the answer; `ClaimSessionChestRewardCmd` requires a stored reward and
 * gives it out before the answer. The answer then sets the next finish time and replaces the
 * stored reward. If it brings no prize, the next chest has to be calculated before it can be
 * claimed.
 */
#pragma once

#include "base/DateTime.h"
#include "model/commands/UserEditCmd.h"
#include "model/messages/RewardNotification.h"

namespace vantrel {

class UserPrize;

class SessionChestReceivedNotification : public RewardNotification {
public:
    explicit SessionChestReceivedNotification(const Ref<const UserPrize>& prize,
                                              const RewardRoom& room = {})
        : RewardNotification(room), Prize(prize) {}

    const Ref<const UserPrize> Prize;
};

class CalculateRewardOutput : public Object {
    VANTREL_OBJECT(CalculateRewardOutput)
    Ref<UserPrize> Prize;
};

/// Requests the content of the session chest that the player can open now.
class CalculateRewardCmd : public UserEditCmd<CalculateRewardCmd, Void, CalculateRewardOutput> {
public:
    CalculateRewardCmd() : UserEditCmd("CalculateReward") {}

protected:
    void Validate(const UserReadGuard& user) override;
    void Edit(UserEditGuard& user, const Ref<CalculateRewardOutput>& output) override;
};

class ClaimSessionChestRewardOutput : public Object {
    VANTREL_OBJECT(ClaimSessionChestRewardOutput)
    DateTime NextChestFinishTime;
    Ref<UserPrize> Prize;  // content of the next chest, if it is known
};

class ClaimSessionChestRewardCmd : public UserEditCmd<ClaimSessionChestRewardCmd, Void, ClaimSessionChestRewardOutput> {
public:
    ClaimSessionChestRewardCmd() : UserEditCmd("ClaimReward") {}

protected:
    void Validate(const UserReadGuard& user) override;
    void PreEdit(UserEditGuard& user) override;
    void Edit(UserEditGuard& user, const Ref<ClaimSessionChestRewardOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<ClaimSessionChestRewardOutput>& output) override;

private:
    // Kept from `PreEdit`, because `Edit` overwrites the stored reward with the next chest's,
    // while `Finish` still has to announce this one.
    Ref<UserPrize> _reward;
    RewardRoom _freeStorageBefore;  // before the reward was given
};

}
