#include "model/economy/ExtensionCommands.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticConstructionData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSlotData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/WorkerWrapper.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(BuyConstructionWorkerOutput, Object,
    FIELD(Price, "r"))

VANTREL_TYPE(ActivateCompletePeriodicQuestItemInput, Object,
    FIELD(TypeId, "i"),
    FIELD(QuestId, "q"))

BuyConstructionWorkerCmd::BuyConstructionWorkerCmd()
    : UserEditCmd("BuyConstructionWorker"), _payment(FirebaseItemCategory::ConstructionWorker) {
    EventCategory = vantrel::EventCategory::Shop;
}

void BuyConstructionWorkerCmd::Validate(const UserReadGuard& user) {
    if (user.Workers().MaxWorkersCountReached())
        throw ClientLogicException(ErrorCode::Shop_ConstructionWorkersCountLimitReached,
                                   "Construction workers count limit reached");
    _payment.Require(user, user.Workers().GetWorkerNextPrice(), "not enought resources");
}

/// Takes the payment and adds a permanent builder before the server has answered.
void BuyConstructionWorkerCmd::PreEdit(UserEditGuard& user) {
    // Undo steps run in reverse order. Add this step first, so that it runs last and uses the restored state.
    AddUndo([](UserEditGuard& user) { user.Workers().TryUpdate(); });
    AddUndo(_payment.Pay(user));
    const auto& construction = user.ConstructionData();
    AddUndo(Raise(*construction, &ConstructionData::ConstructionWorkersCount, 1));

    // The server can set one limit for permanent and temporary builders together. If the new permanent builder exceeds
    // this limit, one temporary builder leaves. The server removes the first one in the list, so do this here too.
    auto& leavingTimes = construction->AdditionalWorkersExpireDateTimes;  // one for each temporary builder
    const int32_t limit = StaticData::Current()->ConstructionData->GetMaxWorkersCount();
    const bool isLimitShared = !Features()->Shop->SeparatedConstructionWorkers;
    if (isLimitShared && !leavingTimes.IsNullOrEmpty() &&
        leavingTimes.Count() + construction->ConstructionWorkersCount > limit)
        AddUndo(Take(leavingTimes, leavingTimes.First()));
    user.Workers().TryUpdate();
}

void BuyConstructionWorkerCmd::Edit(UserEditGuard& user, const Ref<BuyConstructionWorkerOutput>& output) {
    _payment.Settle(user, output->Price);
}

void BuyConstructionWorkerCmd::Finish(UserEditGuard&, const Ref<BuyConstructionWorkerOutput>&) { _payment.Report(); }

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
    if (!input->QuestId) throw ClientLogicException("QuestId is null.");
    if (!user.PeriodicQuests().HasPeriodicQuests()) throw ClientLogicException("Periodic quests are not found.");
    const auto item = StaticData::Current()->BlackMarketData->GetType(input->TypeId);
    if (!item)
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem,
                                   Format("Item with id {0} was not found.", input->TypeId));
    const auto group = user.PeriodicQuests().GetGroupData(item->PeriodicQuestData->GroupId);
    const auto quest = group ? group->PeriodicQuestsData.FirstOrDefault(
                                   [&](const auto& each) { return each->QuestId == *input->QuestId; })
                             : nullptr;
    if (!quest) throw ClientLogicException(Format("Quest with id {0} was not found.", *input->QuestId));
    const auto state = user.Quests().GetStateByQuestId(*input->QuestId);
    const bool isDone = state && state->StateId == QuestStateId::Completed;
    if (quest->QuestStateId == StatePeriodicQuestId::Active && !isDone) return;
    // The quest was completed while the game was asking the player whether to use the item. The player keeps the item,
    // so don't show an error.
    DisableErrorPopup();
    throw ClientLogicException("Quest is not active.");
}

void ActivateCompletePeriodicQuestItemCmd::PreEdit(UserEditGuard& user, const Ref<Input>& input) {
    AddUndo(user.BlackMarket().UseItem(input->TypeId));
}

}
