#include "model/market/SessionChestCommands.h"

#include "base/Register.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/SessionChestWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "net/ClientLogicException.h"

namespace vantrel {

VANTREL_TYPE(CalculateRewardOutput, Object, FIELD(Prize, "p"))

VANTREL_TYPE(ClaimSessionChestRewardOutput, Object,
    FIELD(NextChestFinishTime, "n"),
    FIELD(Prize, "p"))

static void RequireDue(const UserReadGuard& user, const char* message) {
    if (user.SessionChest().NextChestFinishTime() > user.Normalization().Time()) throw ClientLogicException(message);
}

void CalculateRewardCmd::Validate(const UserReadGuard& user) {
    RequireDue(user, "Too early to calculate reward");
    if (user.SessionChest().AvailableChestReward()) throw ClientLogicException("Reward has been calculated already");
}

void CalculateRewardCmd::Edit(UserEditGuard& user, const Ref<CalculateRewardOutput>& output) {
    user.SessionChest().SetAvailableChestReward(output->Prize);
}

void ClaimSessionChestRewardCmd::Validate(const UserReadGuard& user) {
    RequireDue(user, "Too early to claim reward");
    if (!user.SessionChest().AvailableChestReward()) throw ClientLogicException("Reward not calculated");
}

/// A session chest is a free reward that the player can claim each time its timer has run out. Gives the player this
/// reward and counts the opened chest, before the server has answered.
void ClaimSessionChestRewardCmd::PreEdit(UserEditGuard& user) {
    auto& chest = user.SessionChest();
    _reward = chest.AvailableChestReward();
    // The player receives only the part of the reward that fits into the storage. The message about the reward shows
    // only this part, so it needs the free space before the reward was added.
    _freeStorageBefore = RewardRoom(user);
    AddUndo([reward = _reward, state = user.Shop().GivePrize(*_reward)](UserEditGuard& user) {
        user.Shop().UndoGivePrize(*state, *reward);
    });
    chest.SetCompletedChestCount(chest.CompletedChestCount() + 1);
    AddUndo([](UserEditGuard& user) {
        user.SessionChest().SetCompletedChestCount(user.SessionChest().CompletedChestCount() - 1);
    });
}

void ClaimSessionChestRewardCmd::Edit(UserEditGuard& user, const Ref<ClaimSessionChestRewardOutput>& output) {
    user.SessionChest().SetNextChestFinishTime(output->NextChestFinishTime);
    user.SessionChest().SetAvailableChestReward(output->Prize);
}

void ClaimSessionChestRewardCmd::Finish(UserEditGuard& user, const Ref<ClaimSessionChestRewardOutput>&) {
    user.Notifications().Enqueue(New<SessionChestReceivedNotification>(_reward, _freeStorageBefore));
}

}
