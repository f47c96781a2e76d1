#pragma once

#include <cstdint>
#include <optional>

#include "model/alliance/CooperativeAttackRules.h"
#include "model/commands/UserEditCmd.h"

/// \file
/// Commands to start a joint attack, to join it, and to remove troops from it.

namespace vantrel {

class CooperativeAttackSlot;
class UserCooperativeAttack;

class ScheduleCooperativeAttackInput : public Object {
    VANTREL_OBJECT(ScheduleCooperativeAttackInput)
    int64_t TargetSectorId = 0;
    int32_t ScheduledMinutes = 0;
    std::optional<BlackMarketItemId> ItemId;
    Ref<vantrel::Troops> Troops;
    Ref<vantrel::Troops> BunkerTroops;
    Ref<GeneralsSquad> Generals;
    String Comment;

    CooperativeAttackShare Share() const { return {Troops, BunkerTroops, Generals}; }
};

class ScheduleCooperativeAttackOutput : public Object {
    VANTREL_OBJECT(ScheduleCooperativeAttackOutput)
    int64_t CreatedAttackId = 0;
    Ref<Unit> ScheduledUnit;
};

/// Plans a joint attack, which the other members can join until it departs. `TargetSectorId` is the id of a player, or
/// the negative id of a location. `ItemId` is an item that makes the attack stronger.
class ScheduleCooperativeAttackCmd : public UserEditCmd<ScheduleCooperativeAttackCmd, ScheduleCooperativeAttackInput,
                                                        ScheduleCooperativeAttackOutput> {
public:
    explicit ScheduleCooperativeAttackCmd(const Ref<ScheduleCooperativeAttackInput>& input);

protected:
    void Validate(const UserReadGuard& user, const Ref<ScheduleCooperativeAttackInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<ScheduleCooperativeAttackInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<ScheduleCooperativeAttackInput>& input,
              const Ref<ScheduleCooperativeAttackOutput>& output) override;

private:
    Ref<UserCooperativeAttack> _attack;
    Ref<Unit> _unit;
};

class JoinCooperativeAttackInput : public Object {
    VANTREL_OBJECT(JoinCooperativeAttackInput)
    int64_t InitiatorUserId = 0;
    int64_t CooperativeAttackId = 0;
    std::optional<int32_t> OpenSlotId;  // a closed slot that the player buys to join the attack
    Ref<vantrel::Troops> Troops;
    Ref<vantrel::Troops> BunkerTroops;
    Ref<GeneralsSquad> Generals;

    CooperativeAttackShare Share() const { return {Troops, BunkerTroops, Generals}; }
};

class JoinCooperativeAttackOutput : public Object {
    VANTREL_OBJECT(JoinCooperativeAttackOutput)
    Ref<Unit> JoinedUnit;
    Ref<Resources> OpenSlotPrice;
    std::optional<BlackMarketItemId> OpenSlotItem;
};

/// Sends troops to the joint attack of another member.
class JoinCooperativeAttackCmd
    : public UserEditCmd<JoinCooperativeAttackCmd, JoinCooperativeAttackInput, JoinCooperativeAttackOutput> {
public:
    explicit JoinCooperativeAttackCmd(const Ref<JoinCooperativeAttackInput>& input);

protected:
    void Validate(const UserReadGuard& user, const Ref<JoinCooperativeAttackInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<JoinCooperativeAttackInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<JoinCooperativeAttackInput>& input,
              const Ref<JoinCooperativeAttackOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<JoinCooperativeAttackInput>& input,
                const Ref<JoinCooperativeAttackOutput>& output) override;

private:
    Ref<Unit> _unit;
};

class ExcludeUserFromAttackInput : public Object {
    VANTREL_OBJECT(ExcludeUserFromAttackInput)
    int64_t InitiatorUserId = 0;
    int64_t CooperativeAttackId = 0;
    int64_t SupporterId = 0;
};

/// Removes a member from a joint attack, so that the member's troops return home. Only the initiator of the attack and
/// this member can do this.
class ExcludeUserFromAttackCmd : public UserEditCmd<ExcludeUserFromAttackCmd, ExcludeUserFromAttackInput, Void> {
public:
    ExcludeUserFromAttackCmd(int64_t initiatorId, int64_t cooperativeAttackId, int64_t supporterId);

protected:
    void Validate(const UserReadGuard& user, const Ref<ExcludeUserFromAttackInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<ExcludeUserFromAttackInput>& input) override;
};

}
