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

/// Uses an item of the black market that has an effect, on the player or on another one. `prolongEffectId` is the
/// active state of an effect that shall last longer.
class ActivateEffectItemCmd : public UserEditCmd<ActivateEffectItemCmd, ActivateEffectItemInput, EffectItem> {
public:
    ActivateEffectItemCmd(int32_t typeId, int64_t targetUserId, std::optional<int64_t> prolongEffectId = {});

    /// Has the device remind the player of the end, of effects that need that.
    static void ScheduleEffectExpirationNotification(const EffectItem& effect);

protected:
    void Validate(const UserReadGuard& user, const Ref<ActivateEffectItemInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<ActivateEffectItemInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<ActivateEffectItemInput>& input, const Ref<EffectItem>& effect) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Ref<ActivateEffectItemInput>& input,
                               const Ref<EffectItem>& effect) override;

private:
    Ref<const BlackMarketItem> _itemType;
};

/// Hides the player's effects that are over.
class RemoveFinishedStatesCmd : public UserEditCmd<RemoveFinishedStatesCmd, Void, Void> {
public:
    RemoveFinishedStatesCmd() : UserEditCmd("EffectManager.RemoveFinishedStates") {}

protected:
    void Edit(UserEditGuard& user) override;
    void EditOnFullUserRefresh(UserEditGuard& user) override;
};

}
