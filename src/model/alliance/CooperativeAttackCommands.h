#pragma once

#include <cstdint>

#include "model/alliance/CooperativeAttackRules.h"
#include "model/commands/UserEditCmd.h"

/// \file
/// Commands to change, send and cancel a joint attack that was already created.

namespace vantrel {

class OpenCooperativeAttackSlotInput : public Object {
    VANTREL_OBJECT(OpenCooperativeAttackSlotInput)
    int64_t InitiatorUserId = 0;
    int64_t AttackId = 0;
    int32_t DesiredSlotId = 0;
};

/// Opens one or all closed slots of a joint attack, so that more members can send troops. Any member can pay for this.
class OpenCooperativeAttackSlotCmd
    : public UserEditCmd<OpenCooperativeAttackSlotCmd, OpenCooperativeAttackSlotInput, Void> {
public:
    static constexpr int32_t AllSlots = CooperativeAttackRules::AllSlots;

    OpenCooperativeAttackSlotCmd(int64_t initiatorUserId, int64_t attackId, int32_t desiredSlotId);

protected:
    void Validate(const UserReadGuard& user, const Ref<OpenCooperativeAttackSlotInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<OpenCooperativeAttackSlotInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<OpenCooperativeAttackSlotInput>& input) override;
};

class ApplyCooperativeAttackBonusInput : public Object {
    VANTREL_OBJECT(ApplyCooperativeAttackBonusInput)
    int64_t InitiatorId = 0;
    int64_t AttackId = 0;
    BlackMarketItemId ItemId{};
};

/// Uses up an item to make the troops of a joint attack stronger.
class ApplyCooperativeAttackBonusCmd
    : public UserEditCmd<ApplyCooperativeAttackBonusCmd, ApplyCooperativeAttackBonusInput, Void> {
public:
    ApplyCooperativeAttackBonusCmd(int64_t initiatorId, int64_t attackId, BlackMarketItemId itemId);

protected:
    void Validate(const UserReadGuard& user, const Ref<ApplyCooperativeAttackBonusInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<ApplyCooperativeAttackBonusInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<ApplyCooperativeAttackBonusInput>& input) override;
};

class SendCooperativeAttackInput : public Object {
    VANTREL_OBJECT(SendCooperativeAttackInput)
    int64_t AttackId = 0;
};

class SendCooperativeAttackOutput : public Object {
    VANTREL_OBJECT(SendCooperativeAttackOutput)
    Ref<Unit> UnitSent;
};

/// Lets a joint attack depart before its planned time. The player must have started the attack.
class SendCooperativeAttackCmd
    : public UserEditCmd<SendCooperativeAttackCmd, SendCooperativeAttackInput, SendCooperativeAttackOutput> {
public:
    explicit SendCooperativeAttackCmd(int64_t attackId);

protected:
    void Validate(const UserReadGuard& user, const Ref<SendCooperativeAttackInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<SendCooperativeAttackInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<SendCooperativeAttackInput>& input,
              const Ref<SendCooperativeAttackOutput>& output) override;

private:
    Ref<Unit> _unit;
};

class CancelCooperativeAttackInput : public Object {
    VANTREL_OBJECT(CancelCooperativeAttackInput)
    int64_t InitiatorUserId = 0;
    int64_t CooperativeAttackId = 0;
};

/// Cancels a joint attack, so that all troops return home. Only the initiator and the alliance's leader can do this.
class CancelCooperativeAttackCmd : public UserEditCmd<CancelCooperativeAttackCmd, CancelCooperativeAttackInput, Void> {
public:
    CancelCooperativeAttackCmd(int64_t initiatorUserId, int64_t cooperativeAttackId);

protected:
    void Validate(const UserReadGuard& user, const Ref<CancelCooperativeAttackInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<CancelCooperativeAttackInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<CancelCooperativeAttackInput>& input) override;
};

}
