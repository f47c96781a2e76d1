/*
 * Two commands that bring back a dead general: one for a price, the other with items that shorten
 * the wait. In both, Validate rejects bad requests, and PreEdit changes the player's state and
 * adds undo steps for each change. The paid command goes on to settle the payment in Edit and
 * announce the revival in Finish.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

enum class BlackMarketItemId : int32_t;

class ReviveGeneralInput : public Object {
    VANTREL_OBJECT(ReviveGeneralInput)
    int64_t GeneralId = 0;
};

class ReviveGeneralOutput : public Object {
    VANTREL_OBJECT(ReviveGeneralOutput)
    Ref<Resources> Price;
};

/// Revives a dead general at once, for a price.
class ReviveGeneralCmd : public UserEditCmd<ReviveGeneralCmd, ReviveGeneralInput, ReviveGeneralOutput> {
public:
    explicit ReviveGeneralCmd(int64_t generalId);

protected:
    void Validate(const UserReadGuard& user, const Ref<ReviveGeneralInput>& input) override;
    // Saves the death times before Unfreeze changes them; saved afterwards, they couldn't be
    // restored by an undo.
    void PreEdit(UserEditGuard& user, const Ref<ReviveGeneralInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<ReviveGeneralInput>& input,
              const Ref<ReviveGeneralOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<ReviveGeneralInput>& input,
                const Ref<ReviveGeneralOutput>& output) override;

private:
    // Carries the price between steps: Validate sets it through Require, PreEdit pays without
    // naming it again, and Edit settles with the price from the output. PreEdit therefore relies
    // on Validate having run on the same command object.
    Payment _payment;
};

class BoostGeneralRevivalInput : public Object {
    VANTREL_OBJECT(BoostGeneralRevivalInput)
    int64_t GeneralId = 0;
    BlackMarketItemId ItemId{};
    // Must be at least 1 and at most the number of items owned. It multiplies the saved time: 3
    // items of 600 seconds move the revival 1800 seconds closer.
    int32_t Count = 0;
};

class BoostGeneralRevivalOutput : public Object {
    VANTREL_OBJECT(BoostGeneralRevivalOutput)
    std::optional<DateTime> NewDeadUntil;
};

/// Uses black market items to revive a dead general earlier.
class BoostGeneralRevivalCmd
    : public UserEditCmd<BoostGeneralRevivalCmd, BoostGeneralRevivalInput, BoostGeneralRevivalOutput> {
public:
    BoostGeneralRevivalCmd(int64_t generalId, BlackMarketItemId itemId, int32_t count);

protected:
    void Validate(const UserReadGuard& user, const Ref<BoostGeneralRevivalInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BoostGeneralRevivalInput>& input) override;
};

}
