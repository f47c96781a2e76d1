/*
 * Declares the command and its input, which carries the item and the quest from the constructor to
 * Validate() and PreEdit().
 */
#pragma once

#include <cstdint>
#include <optional>

#include "model/commands/UserEditCmd.h"

namespace vantrel {

// The fixed underlying type lets the input store this enum by value without its full definition.
enum class BlackMarketItemId : int32_t;

class ActivateCompletePeriodicQuestItemInput : public Object {
    VANTREL_OBJECT(ActivateCompletePeriodicQuestItemInput)
    BlackMarketItemId TypeId{};
    // Callers may pass no id, but Validate() then throws.
    std::optional<int32_t> QuestId;
};

/// Uses an item to complete an active daily or weekly quest.
class ActivateCompletePeriodicQuestItemCmd
    : public UserEditCmd<ActivateCompletePeriodicQuestItemCmd, ActivateCompletePeriodicQuestItemInput, Void> {
    using Input = ActivateCompletePeriodicQuestItemInput;

public:
    ActivateCompletePeriodicQuestItemCmd(BlackMarketItemId typeId, std::optional<int32_t> questId);

protected:
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
};

}
