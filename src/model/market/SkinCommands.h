/*
 * Changes the skin of the player's base through three commands. Buying and selecting edit the
 * player's data in `PreEdit`, before the server has answered, and register undo steps for it.
 * Activating a temporary skin has no such early step, because its effects are known only from the
 * answer.
 */
#pragma once

#include <cstdint>

#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

class EffectItem;
class SectorSkinType;

/// Buys a skin for the player's base.
class BuySectorSkinCmd : public UserEditCmd<BuySectorSkinCmd, int32_t, Void> {
public:
    explicit BuySectorSkinCmd(const Ref<const SectorSkinType>& type);

protected:
    void Validate(const UserReadGuard& user, const int32_t& skinTypeId) override;
    void PreEdit(UserEditGuard& user, const int32_t& skinTypeId) override;
    void Edit(UserEditGuard& user, const int32_t& skinTypeId) override;
    void Finish(UserEditGuard& user, const int32_t& skinTypeId) override;

private:
    // One object serves the whole purchase: `Validate` checks the price with it, `PreEdit` pays,
    // and `Finish` reports the payment.
    Payment _payment;
};

/// Selects a skin that the player has bought, or the default skin `SectorSkinType::DefaultId`.
class SelectSectorSkinCmd : public UserEditCmd<SelectSectorSkinCmd, int32_t, Void> {
public:
    explicit SelectSectorSkinCmd(int32_t skinTypeId);

protected:
    // The default skin passes at once, without a lookup or a check that the player owns it.
    void Validate(const UserReadGuard& user, const int32_t& skinTypeId) override;
    void PreEdit(UserEditGuard& user, const int32_t& skinTypeId) override;
};

class ActivateTemporarySkinInput : public Object {
    VANTREL_OBJECT(ActivateTemporarySkinInput)
    int64_t SkinTemplateId = 0;
};

class ActivateTemporarySkinOutput : public Object {
    VANTREL_OBJECT(ActivateTemporarySkinOutput)
    List<Ref<EffectItem>> ActivatedEffects;
};

/// Activates a temporary skin and its effects.
class ActivateTemporarySkinCmd
    : public UserEditCmd<ActivateTemporarySkinCmd, ActivateTemporarySkinInput, ActivateTemporarySkinOutput> {
public:
    explicit ActivateTemporarySkinCmd(int64_t skinTemplateId);

protected:
    using Input = Ref<ActivateTemporarySkinInput>;
    using Output = Ref<ActivateTemporarySkinOutput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Output& output) override;
    // Does nothing if the answer has no effects. Otherwise it relies on `Edit` having merged them,
    // since it passes the player's whole effect list to the user notes.
    void Finish(UserEditGuard& user, const Input& input, const Output& output) override;
};

}
