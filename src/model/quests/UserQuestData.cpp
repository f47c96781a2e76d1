#include "model/quests/UserQuestData.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "model/player/Resources.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"

namespace vantrel {

static constinit Logger Log("UserQuestData");

VANTREL_TYPE(UserQuestDataDaily, Object,
    FIELD(FirstRefreshTime, "f"),
    FIELD(LastRefreshTime, "r"),
    FIELD(RefreshesNumber, "n"),
    FIELD(UsedBlackMarketItemResetDailyCount, "z"))

VANTREL_TYPE(UserQuestDataDiscount, Object,
    FIELD(DiscountsLeftByPrototypeId, "d"))

VANTREL_TYPE(UserQuestDataFirstDeposit, Object,
    FIELD(CompletedQuestIds, "c"),
    FIELD(NextAggressiveDepositQuestTime, "d"),
    FIELD(FirstQuestGivenInGroup1Time, "f"),
    FIELD(FirstQuestGivenInGroup2Time, "s"),
    FIELD(LastGroupId, "g"),
    FIELD(LastGivenPrototypeId, "l"),
    FIELD(CurrentDepositCount, "n"))

VANTREL_TYPE(UserQuestDataFluent, Object,
    FIELD(CompletedQuestIds, "c"))

VANTREL_TYPE(UserQuestDataGift, Object,
    FIELD(ProcessedPrototypeIds, "p"),
    FIELD(ProcessedGiftIds, "g"))

VANTREL_TYPE(UserQuestDataMines, Object,
    FIELD(LastCompletedTime, "t"),
    FIELD(LastMinesCompletedPrototypeIds, "c"),
    FIELD(LastCompletedResourceTypeId, "r"),
    FIELD(LastDefendCompletedTime, "d"),
    FIELD(LastFightOffCompletedTime, "f"))

VANTREL_TYPE(UserQuestDataWizard, Object,
    FIELD(CompletedWizards, "l"))

VANTREL_TYPE(UserQuestDataFutureCity, Object,
    FIELD(CompletedWizardPrototypes, "c"))

VANTREL_TYPE(UserQuestData, Object,
    FIELD(LastQuestId, "n"),
    FIELD(OpenedStates, "q"),
    FIELD(GiftData, "g"),
    FIELD(MinesData, "z"),
    FIELD(DiscountData, "e"),
    FIELD(FluentData, "l"),
    FIELD(DailyData, "a"),
    FIELD(FirstDepositData, "s"),
    FIELD(WizardData, "k"),
    FIELD(PeriodicData, "p"),
    FIELD(FutureCityQuestData, "u"),
    HIDDEN(OpenedStateById))

void UserQuestData::Cache() {
    if (!OpenedStates) return;
    auto states = Dictionary<int32_t, Ref<QuestState>>::New();
    for (const auto& state : OpenedStates) {
        if (states.ContainsKey(state->QuestId)) Log.WarnFormat("Quest is open twice [QuestId = {0}]", state->QuestId);
        states.Set(state->QuestId, state);
    }
    OpenedStateById = states;
    OpenedStates = nullptr;
}

/// Replaces the player's open quests by a newer version from the server.
void UserQuestData::Update(UserEditGuard& user, const Ref<UserQuestData>& other) {
    other->Cache();
    auto states = OpenedStateById;
    // Discounts for purchases are quests too. The screens that show them listen to `DiscountStatesChanged`, so raise
    // this event.
    const auto onAddedOrRemoved = [](UserEditGuard& user, int32_t questId, const auto&) {
        const auto quest = user.Quests().GetQuestById(questId);
        if (quest && quest->CategoryId == QuestCategoryId::GiftDiscount) user.Quests().DiscountStatesChanged.Enqueue();
    };
    UpdatableUtils::UpdateAll(user, states, other->OpenedStateById, onAddedOrRemoved, onAddedOrRemoved);
    // UpdateAll() has merged the open quests into `states`, and has kept the `QuestState` objects that the client
    // already uses. CopyMembers() copies all other data, but also replaces `OpenedStateById`. So restore the merged
    // quests afterwards.
    UpdatableUtils::CopyMembers(*this, *other);
    OpenedStateById = states;
    user.Quests().OnStatesReplaced();
    user.Quests().StatesChanged.Enqueue();
}

}
