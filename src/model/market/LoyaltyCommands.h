#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "model/commands/UserEditCmd.h"
#include "model/messages/BaseNotification.h"

namespace vantrel {

class LoyaltyProgramDay;
class ResourceMiningBoost;
class Resources;
class Unit;
class UserPrize;

/// The player can claim a new prize of the loyalty program.
class LoyaltyPrizeObtainedNotification : public BaseNotification {};

class GiveLoyaltyProgramPrizeInput : public Object {
    VANTREL_OBJECT(GiveLoyaltyProgramPrizeInput)
    List<int32_t> Days;
};

class GiveLoyaltyProgramPrizeOutput : public Object {
    VANTREL_OBJECT(GiveLoyaltyProgramPrizeOutput)
    Ref<vantrel::Resources> Resources;
    Ref<Unit> BunkerUnit;  // contains the troops of the prize
    int64_t Experience = 0;
    int32_t SkillPoints = 0;
    Dictionary<int32_t, int32_t> UserBoughtItems;  // counts by item type
    List<Ref<ResourceMiningBoost>> MiningBoosts;   // all boosts that the player has now
};

/// Claims prizes of the loyalty program. The program has a prize for each day on which the player opens the game.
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
    const List<Ref<const LoyaltyProgramDay>> _days;
    Ref<UserPrize> _prize = nullptr;  // the prize according to the configuration
};

}
