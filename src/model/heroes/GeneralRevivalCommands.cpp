#include "model/heroes/GeneralRevivalCommands.h"

#include "base/Register.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/GeneralNotifications.h"
#include "model/heroes/GeneralRules.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(ReviveGeneralInput, Object, FIELD(GeneralId, "g"))
VANTREL_TYPE(ReviveGeneralOutput, Object, FIELD(Price, "p"))

VANTREL_TYPE(BoostGeneralRevivalInput, Object,
    FIELD(GeneralId, "g"),
    FIELD(ItemId, "b"),
    FIELD(Count, "c"))

VANTREL_TYPE(BoostGeneralRevivalOutput, Object, FIELD(NewDeadUntil, "u"))

static void RequireDead(const UserReadGuard& user, int64_t id) {
    if (!GeneralRules::Require(user, id)->IsDead())
        throw ClientLogicException(ErrorCode::Generals_InvalidGeneralPassed, "General is alive");
}

/// Returns an undo step that restores the times at which the general died and will revive.
static UndoStep KeepDeathTimes(const Ref<UserGeneralInfo>& general) {
    return [restoreGeneral = Keep(*general)](UserEditGuard& user) {
        restoreGeneral(user);
        user.Generals().OnChanged.Enqueue();
    };
}

ReviveGeneralCmd::ReviveGeneralCmd(int64_t generalId)
    : UserEditCmd("ReviveGeneral", MakeInput<ReviveGeneralInput>([&](auto& input) { input.GeneralId = generalId; })) {}

void ReviveGeneralCmd::Validate(const UserReadGuard& user, const Ref<ReviveGeneralInput>& input) {
    GeneralRules::RequireEnabled();
    GeneralRules::RequireHeadquarters(user);
    RequireDead(user, input->GeneralId);
    _payment.Require(user, user.Shop().GetGeneralRevivePrice(input->GeneralId), "Not enough resources");
}

void ReviveGeneralCmd::PreEdit(UserEditGuard& user, const Ref<ReviveGeneralInput>& input) {
    const auto general = user.Generals().Get(input->GeneralId);
    AddUndo(KeepDeathTimes(general));
    general->Unfreeze();
    AddUndo(_payment.Pay(user));
    user.Generals().OnChanged.Enqueue();
}

void ReviveGeneralCmd::Edit(UserEditGuard& user, const Ref<ReviveGeneralInput>&,
                            const Ref<ReviveGeneralOutput>& output) {
    _payment.Settle(user, output->Price);
}

void ReviveGeneralCmd::Finish(UserEditGuard& user, const Ref<ReviveGeneralInput>&, const Ref<ReviveGeneralOutput>&) {
    user.Notifications().Enqueue(New<GeneralRevivedNotification>());
}

/// Creates a command that uses `count` items to revive a dead general earlier.
BoostGeneralRevivalCmd::BoostGeneralRevivalCmd(int64_t generalId, BlackMarketItemId itemId, int32_t count)
    : UserEditCmd("BoostGeneralRevival", MakeInput<BoostGeneralRevivalInput>([&](auto& input) {
                      input.GeneralId = generalId;
                      input.ItemId = itemId;
                      input.Count = count;
                  })) {}

/// Checks if the player can use these items to revive a dead general earlier.
void BoostGeneralRevivalCmd::Validate(const UserReadGuard& user, const Ref<BoostGeneralRevivalInput>& input) {
    if (input->Count < 1) throw ClientLogicException(ErrorCode::Generals_InvalidGeneralPassed, "Invalid parameters");
    const auto item = StaticData::Current()->BlackMarketData->GetType(input->ItemId);
    if (!item || !item->GeneralReviveBoostData)
        throw ClientLogicException(ErrorCode::BlackMarket_CannotActivateBoughtItem,
                                   "Cannot use other than general boost item");
    RequireDead(user, input->GeneralId);
    if (user.BlackMarket().GetItemsCount(item->Id) < input->Count)
        throw ClientLogicException(ErrorCode::BlackMarket_IncorrectActivateCount, "Incorrect item count passed!");
}

/// Uses up the items, which shorten the time until the general revives. Doesn't wait for the server's response. If no
/// time is left, the general revives at once.
void BoostGeneralRevivalCmd::PreEdit(UserEditGuard& user, const Ref<BoostGeneralRevivalInput>& input) {
    const auto item = StaticData::Current()->BlackMarketData->GetType(input->ItemId);
    AddUndo(user.BlackMarket().UseItem(item->Id, input->Count));

    const auto general = user.Generals().Get(input->GeneralId);
    AddUndo(KeepDeathTimes(general));
    const auto savedTime = TimeSpan::FromSeconds(item->GeneralReviveBoostData->TimeSeconds * input->Count);
    // Move the start of the waiting time too. The progress bar then shows the saved time as if it had already passed.
    if (general->DeadFrom) *general->DeadFrom -= savedTime;
    *general->DeadUntil -= savedTime;
    if (*general->DeadUntil < user.Normalization().Time()) general->Unfreeze();  // revives the general
    user.Generals().OnChanged.Enqueue();
}

}
