#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "model/commands/UserEditCmd.h"
#include "model/messages/BaseNotification.h"

namespace vantrel {

class LoyalityProgramDay;
class ResourceMiningBoost;
class Resources;
class Unit;
class UserPrize;

/// A new prize waits to be claimed.
class LoyaltyPrizeObtainedNotification : public BaseNotification {};

class GiveLoyaltyProgramPrizeInput : public Object {
    VANTREL_OBJECT(GiveLoyaltyProgramPrizeInput)
    List<int32_t> Days;
};

class GiveLoyaltyProgramPrizeOutput : public Object {
    VANTREL_OBJECT(GiveLoyaltyProgramPrizeOutput)
    Ref<vantrel::Resources> Resources;
    Ref<Unit> BunkerUnit;  // with the troops that the player got
    int64_t Experience = 0;
    int32_t SkillPoints = 0;
    Dictionary<int32_t, int32_t> UserBoughtItems;  // counts by type
    List<Ref<ResourceMiningBoost>> MiningBoosts;   // all that the player has now
};

/// Claims the prizes of some days.
class GiveLoyaltyProgramPrizeCmd
    : public UserEditCmd<GiveLoyaltyProgramPrizeCmd, GiveLoyaltyProgramPrizeInput, GiveLoyaltyProgramPrizeOutput> {
public:
    explicit GiveLoyaltyProgramPrizeCmd(const List<int32_t>& days);

protected:
    using Input = Ref<GiveLoyaltyProgramPrizeInput>;
    using Output = Ref<GiveLoyaltyProgramPrizeOutput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Output& output) override;

private:
    const List<Ref<const LoyalityProgramDay>> _days;
    Ref<UserPrize> _prize = nullptr;  // as the configuration has it
};

/// The player has seen his prizes.
class SetLoyalityViewedDataCmd : public UserEditCmd<SetLoyalityViewedDataCmd, Void, Void> {
public:
    SetLoyalityViewedDataCmd() : UserEditCmd("LoyalityProgramManager.ViewedLoyalityData") {}

protected:
    void PreEdit(UserEditGuard& user) override;
};

}
