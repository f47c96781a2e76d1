/*
 * Uses up an item from the player's stock to complete a daily or weekly quest. The constructor
 * packs both ids into the input, Validate() throws if the item can't be used on that quest, and
 * PreEdit() takes the item from the local data. PreEdit() checks nothing itself, so it relies on
 * Validate() having passed.
 */
#include "model/quests/ActivateCompletePeriodicQuestItemCmd.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(ActivateCompletePeriodicQuestItemInput, Object,
    FIELD(TypeId, "i"),
    FIELD(QuestId, "q"))

/// Creates a command that uses an item to complete a daily or weekly quest.
ActivateCompletePeriodicQuestItemCmd::ActivateCompletePeriodicQuestItemCmd(BlackMarketItemId typeId,
                                                                           std::optional<int32_t> questId)
    : UserEditCmd("PeriodicQuestManager.ActivateItem", MakeInput<Input>([&](auto& input) {
                      input.TypeId = typeId;
                      input.QuestId = questId;
                  })) {}

/// Checks if the item can complete this daily or weekly quest. The quest must be active.
void ActivateCompletePeriodicQuestItemCmd::Validate(const UserReadGuard& user, const Ref<Input>& input) {
    const auto features = Features();
    if (!features->PeriodicQuests->Enabled || !features->PeriodicQuests->BmiQuestCompleteEnabled)
        throw ClientLogicException("Periodic quests are disabled.");
    if (input->TypeId != BlackMarketItemId::CompletePeriodicQuestDS &&
        input->TypeId != BlackMarketItemId::CompletePeriodicQuestWS)
        throw ClientLogicException("Invalid item type id.");
    // The id is optional in the input, so this check must come before it is dereferenced below.
    if (!input->QuestId) throw ClientLogicException("QuestId is null.");
    if (!user.PeriodicQuests().HasPeriodicQuests()) throw ClientLogicException("Periodic quests are not found.");
    const auto item = StaticData::Current()->BlackMarketData->GetType(input->TypeId);
    // This must precede the group lookup, which reads the item's PeriodicQuestData.
    if (!item)
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem,
                                   Format("Item with id {0} was not found.", input->TypeId));
    // The item determines the group that is searched. An item for group 1 can't complete a quest
    // listed only in group 2, even if that quest is active. A missing group ends in the same error
    // as a missing quest.
    const auto group = user.PeriodicQuests().GetGroupData(item->PeriodicQuestData->GroupId);
    const auto quest = group ? group->PeriodicQuestsData.FirstOrDefault(
                                   [&](const auto& each) { return each->QuestId == *input->QuestId; })
                             : nullptr;
    if (!quest) throw ClientLogicException(Format("Quest with id {0} was not found.", *input->QuestId));
    // The quest's own state can already be Completed while the group data still says Active, so
    // both are checked. A quest without a state counts as not completed.
    const auto state = user.Quests().GetStateByQuestId(*input->QuestId);
    const bool isDone = state && state->StateId == QuestStateId::Completed;
    if (quest->QuestStateId == StatePeriodicQuestId::Active && !isDone) return;
    // The quest was completed while the game was asking the player whether to use the item. The player keeps the item,
    // so don't show an error.
    DisableErrorPopup();
    // The exception is still needed to stop the command before the item is used. The popup has to
    // be disabled first, because nothing after the throw runs.
    throw ClientLogicException("Quest is not active.");
}

void ActivateCompletePeriodicQuestItemCmd::PreEdit(UserEditGuard& user, const Ref<Input>& input) {
    // UseItem() returns the step that gives the item back, and it must be registered so that a
    // failed command can restore it.
    AddUndo(user.BlackMarket().UseItem(input->TypeId));
}

}
