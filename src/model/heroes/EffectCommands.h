#pragma once

#include <cstdint>
#include <optional>

#include "model/commands/UserEditCmd.h"
#include "model/heroes/EffectItem.h"

namespace vantrel {

class BlackMarketItem;

class ActivateEffectItemInput : public Object {
    VANTREL_OBJECT(ActivateEffectItemInput)
    int32_t TypeId = 0;
    int64_t TargetUserId = 0;
    std::optional<int64_t> ProlongEffectId;
};

/// Uses a black market item that gives an effect to the player or to another player. If `prolongEffectId` is set, the
/// item extends the active effect with this id.
class ActivateEffectItemCmd : public UserEditCmd<ActivateEffectItemCmd, ActivateEffectItemInput, EffectItem> {
public:
    ActivateEffectItemCmd(int32_t typeId, int64_t targetUserId, std::optional<int64_t> prolongEffectId = {});

protected:
    void Validate(const UserReadGuard& user, const Ref<ActivateEffectItemInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<ActivateEffectItemInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<ActivateEffectItemInput>& input, const Ref<EffectItem>& effect) override;
    void Finish(UserEditGuard& user, const Ref<ActivateEffectItemInput>& input, const Ref<EffectItem>& effect) override;

private:
    Ref<const BlackMarketItem> _itemType;
};

/// Effects that have ended stay in the player's list of effects until the player hides them. This command hides them.
class RemoveFinishedStatesCmd : public UserEditCmd<RemoveFinishedStatesCmd, Void, Void> {
public:
    RemoveFinishedStatesCmd() : UserEditCmd("EffectManager.RemoveFinishedStates") {}

protected:
    void Edit(UserEditGuard& user) override;
    void Finish(UserEditGuard& user) override;
};

}
