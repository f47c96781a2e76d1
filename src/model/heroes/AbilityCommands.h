/*
 * Declares the commands with which a player researches, cancels, selects and activates dragon
 * abilities. A command pairs an input and an output object with hooks inherited from UserEditCmd:
 * Validate gets a read guard, while PreEdit, Edit, Finish and Undo get an edit guard and may
 * change the player's data. Values that one hook works out and another needs are kept in private
 * fields of the command. SaveAbilitiesCmd stores the selection, and ActivateAbilitiesCmd then
 * works on that selection without an input of its own.
 */
#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/DragonResources.h"
#include "model/player/RewardRoom.h"

namespace vantrel {

class Ability;
class EffectItem;
class Resources;
class Troops;

class ImproveAbilityInput : public Object {
    VANTREL_OBJECT(ImproveAbilityInput)
    int32_t AbilityTypeId = 0;
    // An input left at its default asks for timed research, not for an immediate purchase.
    bool Instant = false;
};

class ImproveAbilityOutput : public Object {
    VANTREL_OBJECT(ImproveAbilityOutput)
    Ref<vantrel::Ability> Ability;
};

/// Starts the research of the next level of a dragon's ability, or buys that level at once.
class ImproveAbilityCmd : public UserEditCmd<ImproveAbilityCmd, ImproveAbilityInput, ImproveAbilityOutput> {
public:
    ImproveAbilityCmd(int32_t abilityTypeId, bool instant);

protected:
    // The read guard means that checks here must not depend on changing the player first.
    void Validate(const UserReadGuard& user, const Ref<ImproveAbilityInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<ImproveAbilityInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<ImproveAbilityInput>& input,
              const Ref<ImproveAbilityOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<ImproveAbilityInput>& input,
                const Ref<ImproveAbilityOutput>& output) override;
    bool Undo(UserEditGuard& user, const Ref<ImproveAbilityInput>& input) override;

private:
    // The price and the ability are fields because the hooks receive just the guard, the input and
    // sometimes the output, so there is no other place to pass them along.
    Ref<AbilityImprovementPrice> _price;
    Ref<Ability> _ability;
    // Level 0 is a valid value here: it is also the level reported for an ability the player
    // doesn't have.
    int32_t _oldLevel = 0;
};

class CancelImproveAbilityInput : public Object {
    VANTREL_OBJECT(CancelImproveAbilityInput)
    int32_t AbilityTypeId = 0;
};

class CancelImproveAbilityOutput : public Object {
    VANTREL_OBJECT(CancelImproveAbilityOutput)
    double CompensationOld = 0;  // in dragon points
    // Has the same shape as a research price, so it can return resources and dragon resources as
    // well, which the single number in CompensationOld can't express.
    Ref<AbilityImprovementPrice> Compensation;
};

/// Cancels the research of an ability. This is possible only for a short time after its start.
class CancelImproveAbilityCmd
    : public UserEditCmd<CancelImproveAbilityCmd, CancelImproveAbilityInput, CancelImproveAbilityOutput> {
public:
    explicit CancelImproveAbilityCmd(int32_t abilityTypeId);

protected:
    void Validate(const UserReadGuard& user, const Ref<CancelImproveAbilityInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<CancelImproveAbilityInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<CancelImproveAbilityInput>& input,
              const Ref<CancelImproveAbilityOutput>& output) override;

private:
    Ref<Ability> _ability;
};

class SaveAbilitiesInput : public Object {
    VANTREL_OBJECT(SaveAbilitiesInput)
    List<int32_t> AbilitiesIds;
};

/// Selects the abilities that the next activation will use.
class SaveAbilitiesCmd : public UserEditCmd<SaveAbilitiesCmd, SaveAbilitiesInput, Void> {
public:
    explicit SaveAbilitiesCmd(const List<int32_t>& abilitiesIds);

protected:
    void Validate(const UserReadGuard& user, const Ref<SaveAbilitiesInput>& input) override;
    // The output is Void, and this is the one hook declared here that can change the player.
    void PreEdit(UserEditGuard& user, const Ref<SaveAbilitiesInput>& input) override;
};

class ActivateAbilitiesOutput : public Object {
    VANTREL_OBJECT(ActivateAbilitiesOutput)
    List<Ref<EffectItem>> Effects;
    Ref<vantrel::Troops> Troops;
    Ref<vantrel::Resources> Resources;
};

/// Activates the selected abilities for a limited time.
class ActivateAbilitiesCmd : public UserEditCmd<ActivateAbilitiesCmd, Void, ActivateAbilitiesOutput> {
public:
    ActivateAbilitiesCmd() : UserEditCmd("Dragon.ActivateAbilities") {}

protected:
    void Validate(const UserReadGuard& user) override;
    void PreEdit(UserEditGuard& user) override;
    void Edit(UserEditGuard& user, const Ref<ActivateAbilitiesOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<ActivateAbilitiesOutput>& output) override;

private:
    Ref<DragonResources> _price;
    // Has to be measured before the bonus arrives, because the bonus itself takes up room.
    RewardRoom _freeStorageBefore;  // before the bonus was given
    // Lives as long as the command, so whatever it captures must stay valid until its last call.
    Action<UserEditGuard&> _takeBonusBack;
};

}
