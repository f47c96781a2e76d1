#include "screens/quests/PeriodicQuestsContext.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/ActivateCompletePeriodicQuestItemCmd.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/quests/QuestItemHelper.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(PeriodicQuestItemContext, RefreshableContext,
    FIELD(QuestId), FIELD(Name), FIELD(IconId), FIELD(IsCompleted), FIELD(IsClosed), FIELD(CompletedCount),
    FIELD(RequiredCount), FIELD(ProgressValue), FIELD(ProgressVisibility), FIELD(RewardsList), FIELD(QuestTransfer),
    METHOD(OnClick))
VANTREL_TYPE(PeriodicQuestsGroupContext, RefreshableContext,
    FIELD(Name), FIELD(HasGroupQuest), FIELD(CompletedCount), FIELD(RequiredCount), FIELD(IsCompleted), FIELD(IsClosed),
    FIELD(TimerText), FIELD(Trophies), METHOD(ClaimReward))
VANTREL_TYPE(PeriodicQuestsContext, FormContextBase,
    FIELD(TabIndex), FIELD(AvailableDailyRewardCount), FIELD(AvailableWeeklyRewardCount),
    FIELD(AvailableMonthlyRewardCount), FIELD(GroupQuestInfo), FIELD(Quests), FIELD(HasAutocompletePanel),
    FIELD(AutocompleteItem), FIELD(IsAutoCompleteInProgress), METHOD(OnAutocompleteQuestClicked))

void PeriodicQuestItemContext::Set(const UserReadGuard& user, const Params& params) {
    _params = params;
    IsClosed.Set(params.IsClosed);
    QuestTransfer->Set(user, params.Quest);
    MarkAsDirtyAndResubscribe();
}

void PeriodicQuestItemContext::Subscribe(const UserReadGuard& user) {
    if (const auto& state = _params.Quest.Get(user)) Subscriber.Enable(user.Quests().QuestStateChanged, state);
    Subscriber.EnableOnNormalized(user);
}

/// Shows a daily, weekly or monthly quest with its progress and reward.
void PeriodicQuestItemContext::Refresh(const UserReadGuard& user) {
    const auto& state = _params.Quest.Get(user);
    const auto quest = state ? user.Quests().GetQuestById(state->QuestId) : nullptr;
    if (!quest) return;
    QuestId.Set(state->QuestId);
    Name.Set(QuestsHelper::GetQuestTitle(user, *quest, *state));
    IconId.Set(QuestItemHelper::GetPeriodicQuestIcon(*state));
    IsCompleted.Set(!IsClosed && state->StateId == QuestStateId::Completed);
    RewardsList->Set(
        TrophyDataFactory::Get(user, QuestsHelper::GetQuestBonuses(*quest, *state), {.ValueFormatRequired = true}));
    RefreshOnNormalized(user);
}

/// Updates the progress.
void PeriodicQuestItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& state = _params.Quest.Get(user);
    const auto completion = state ? state->Find(&QuestCompletion::Periodic) : nullptr;
    const int32_t required = completion && completion->QuestData ? completion->QuestData->NeedCollectPoints : 0;
    const auto collected = required > 0 ? std::min<int64_t>(completion->CurrentPoints, required) : 0;
    RequiredCount.Set(required);
    CompletedCount.Set(static_cast<int32_t>(collected));
    ProgressValue.Set(required > 0 ? static_cast<float>(collected) / static_cast<float>(required) : 0);
    ProgressVisibility.Set(required > 1);  // a single step has no progress to show
}

/// If the reward contains screws and the store for them is full, first asks whether to collect it anyway.
void PeriodicQuestItemContext::OnClick() {
    if (_params.Quest.IsNull() || IsClosed) return;
    if (!IsCompleted) return QuestTransfer->ClickTransfer();
    const auto user = AppModel::ReadUser();
    const auto quest = _params.Quest.Get(user);
    const Action<> claim = [claims = _params.Claims, quest] { Claim(claims, quest); };
    if (!ResourcesCapacityHelper::CheckIfOutOfStockScrews(user, quest->Bonuses, claim)) claim();
}

/// Collects the reward of a quest. `claims` waits for up to 10 seconds for further rewards, and then asks the server
/// for all of them together.
void PeriodicQuestItemContext::Claim(const Ref<CloseQuestContext>& claims, const Ref<QuestState>& state) {
    ResourcesCapacityHelper::TakeReward(state, [claims, state] {
        claims->AddQuest(state, nullptr);
        // If this was the last open quest of the group, the player can now also get the reward for the whole group. The
        // server gives it only after it has received all claims, so send them now.
        const auto& group = state->PeriodicQuestGroupId;
        if (group && AppModel::ReadUser().PeriodicQuests().IsPerformPackExistsAndComplete(*group)) claims->Flush();
    });
}

/// The reward for completing all quests belongs to an additional quest, which is called `PerformPack` in the code. Some
/// groups don't have such a quest.
void PeriodicQuestsGroupContext::Set(const UserReadGuard& user, const Ref<UserPeriodicQuestGroupData>& group) {
    const auto& quests = user.PeriodicQuests();
    const auto state = group ? quests.GetPerformPackQuestState(group->GroupId) : nullptr;
    // While a reward is being collected, the buttons are disabled. If another quest is shown now, `ShowAnother` enables
    // them again.
    if (_groupQuest.Get(user) != state) ShowAnother();
    _group.Set(user, group);
    _groupQuest.Set(user, state);
    HasGroupQuest.Set(state != nullptr);
    const auto quest = state ? user.Quests().GetQuestById(state->QuestId) : nullptr;
    Name.Set(quest ? QuestsHelper::GetQuestTitle(user, *quest, *state) : String(""));
    MarkAsDirtyAndResubscribe();
    if (!group) {
        for (auto* flag : {&IsClosed, &IsCompleted}) flag->Set(false);
        for (auto* count : {&CompletedCount, &RequiredCount}) count->Set(0);
        Trophies->Clear();
        return RefreshOnNormalized(user);
    }
    // `IsClosed` means that the reward for the whole group was collected. This is stored in `group`, not in `state`. If
    // there is no such reward, the rewards of all quests in the group must have been collected.
    const auto stateInGroup = state ? quests.GetStatePeriodicQuestId(state, group) : std::nullopt;
    IsClosed.Set(stateInGroup ? *stateInGroup == StatePeriodicQuestId::Closed : quests.IsQuestsGroupClosed(group));
    IsCompleted.Set(!IsClosed && state && state->StateId == QuestStateId::Completed);
    Trophies->Set(TrophyDataFactory::Get(user, state ? state->Bonuses : nullptr, {.ValueFormatRequired = true}));
    ShowProgress(user, *group, state);
    RefreshOnNormalized(user);
}

/// Shows how many quests of the group are done. If `groupQuest` (the quest for completing all of them) exists, it
/// contains these numbers. Otherwise counts the quests whose reward was collected (`Closed` in the code).
void PeriodicQuestsGroupContext::ShowProgress(const UserReadGuard& user, const UserPeriodicQuestGroupData& group,
                                              const Ref<QuestState>& groupQuest) {
    const auto completion = groupQuest ? groupQuest->Find(&QuestCompletion::Periodic) : nullptr;
    if (completion && completion->QuestData) {
        CompletedCount.Set(static_cast<int32_t>(completion->CurrentPoints));
        RequiredCount.Set(completion->QuestData->NeedCollectPoints);
        return;
    }
    CompletedCount.Set(
        group.PeriodicQuestsData.IsNullOrEmpty() ? 0 : group.PeriodicQuestsData.Count([](const auto& entry) {
            return entry->QuestStateId == StatePeriodicQuestId::Closed;
        }));
    RequiredCount.Set(user.PeriodicQuests().GetPeriodicQuestStatesCount(group.GroupId));
}

void PeriodicQuestsGroupContext::Subscribe(const UserReadGuard& user) {
    if (!_group.IsNull()) Subscriber.EnableOnNormalized(user);
}

void PeriodicQuestsGroupContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& group = _group.Get(user);
    const auto left = group ? group->DeadLine - user.Normalization().Time() : TimeSpan();
    TimerText.Set(FormatHelper::TimeLeft(left, DateFormatModes::Short));
}

void PeriodicQuestsGroupContext::ClaimReward() {
    if (_groupQuest.IsNull() || !IsCompleted) return;
    const auto quest = _groupQuest.Get(AppModel::ReadUser());
    ResourcesCapacityHelper::TakeReward(quest, DoLater(New<CloseQuestCmd>(quest, nullptr)));
}

void PeriodicQuestsContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-specialQuests-headerTitle");
}

/// Returns the first group with a reward to collect. If there is none, returns the first group with an open quest.
static PeriodicQuestGroupId GetDefaultGroup(const UserReadGuard& user) {
    using enum PeriodicQuestGroupId;
    for (const auto group : {Daily, Weekly, Monthly})
        if (user.PeriodicQuests().GetCompletedQuestsCount(group) > 0) return group;
    return user.PeriodicQuests().GetFirstUnclosedGroup().value_or(Daily);
}

/// Opens the tab that the caller has requested. Without a request, opens the tab of the last visit. On the first visit,
/// opens a tab with a reward or an open quest, see GetDefaultGroup().
void PeriodicQuestsContext::OnEnabled() {
    _claims = New<CloseQuestContext>();
    IsAutoCompleteInProgress.Set(false);
    // Clear the request, so that the player's own choice of a tab is kept on the next visit. Group ids start at 1, and
    // tabs at 0.
    const auto requestedGroup = std::exchange(NotEmptyState()->QuestGroupId, std::nullopt);
    const bool wasTabChosen = std::exchange(_isTabChosen, true);
    if (requestedGroup)
        TabIndex.Set(*requestedGroup - 1);
    else if (!wasTabChosen)
        TabIndex.Set(static_cast<int32_t>(GetDefaultGroup(AppModel::ReadUser())) - 1);
}
void PeriodicQuestsContext::OnDisabled() { _claims->Flush(); }

void PeriodicQuestsContext::OnTab() {
    IsAutoCompleteInProgress.Set(false);
    MarkAsDirty();
}

void PeriodicQuestsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Quests().QuestStateChanged);
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
}

/// Lists the quests of the selected group: the daily, weekly or monthly ones. Quests with a reward to collect come
/// first, and quests whose reward was collected come last.
void PeriodicQuestsContext::Refresh(const UserReadGuard& user) {
    const auto& quests = user.PeriodicQuests();
    AvailableDailyRewardCount.Set(quests.GetCompletedQuestsCount(PeriodicQuestGroupId::Daily));
    AvailableWeeklyRewardCount.Set(quests.GetCompletedQuestsCount(PeriodicQuestGroupId::Weekly));
    AvailableMonthlyRewardCount.Set(quests.GetCompletedQuestsCount(PeriodicQuestGroupId::Monthly));

    const auto group = quests.HasPeriodicQuests() ? quests.GetGroupData(Group()) : nullptr;
    GroupQuestInfo->Set(user, group);
    auto items = List<PeriodicQuestItemContext::Params>::New();
    if (group)
        for (const auto& state : quests.GetAllPeriodicQuestStates(Group()))
            items.Add({UserRef(user, state),
                       quests.GetStatePeriodicQuestId(state, group) == StatePeriodicQuestId::Closed, _claims});
    // `Completed` is the highest `StateId`, so the minus sign moves completed quests to the top.
    Quests->Set(user, items.OrderBy([&](const auto& item) {
        return std::pair(item.IsClosed, -static_cast<int32_t>(item.Quest.Get(user)->StateId));
    }));

    // The item completes a quest immediately, so only offer it if there is an uncompleted quest.
    const bool hasUncompleted = items.Any([&](const auto& item) {
        return !item.IsClosed && item.Quest.Get(user)->StateId != QuestStateId::Completed;
    });
    HasAutocompletePanel.Set(hasUncompleted && ShowItem(user));
}

/// Shows an offer of the item that completes a quest of this group immediately. When the player has bought the item or
/// wants to use it, the player must select a quest.
bool PeriodicQuestsContext::ShowItem(const UserReadGuard& user) {
    const auto type = QuestItemHelper::GetItemTypeIdByQuestGroupId(Group());
    if (!type || !Features()->PeriodicQuests->BmiQuestCompleteEnabled) return false;
    auto offer = MarketOffers::GetItem(user, *type);
    if (!offer) return false;
    const Action<> selectQuest{this, &PeriodicQuestsContext::OnApplyItemClicked};
    if (offer->Amount > 0) {
        offer->Use = [selectQuest](int32_t) { selectQuest(); };
        offer->UseText = Localized("forms-specialQuests-useItem");
    }
    if (offer->Buy)
        offer->Buy = [item = StaticData::Current()->BlackMarketData->GetType(*type), selectQuest](int32_t count) {
            ItemPurchase::Buy(item, selectQuest, count);
        };
    AutocompleteItem->Set(user, *offer);
    return true;
}

/// The player has selected this quest to complete it with the item. Asks for a confirmation, and then completes the
/// quest. Each answer ends the selection.
void PeriodicQuestsContext::OnAutocompleteQuestClicked(int32_t questId) {
    const auto itemType = QuestItemHelper::GetItemTypeIdByQuestGroupId(Group());
    if (!itemType) return;
    const auto endSelection = [self = Ref(this)] { self->IsAutoCompleteInProgress.Set(false); };
    const auto complete = New<ActivateCompletePeriodicQuestItemCmd>(*itemType, questId)->BlockUi()->IfOver(
        [self = Ref(this)] { self->MarkAsDirty(); });
    vantrel::Ask(
        Localized("alerts-periodicQuests-autoCompliteWarning"),
        [endSelection, use = DoLater(complete)] {
            endSelection();
            use();
        },
        /*onNo=*/endSelection, /*onClosed=*/endSelection);
}

}
