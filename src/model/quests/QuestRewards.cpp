#include "core/LogManager.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserPrize.h"
#include "model/player/UserWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/SelectableBonusSlot.h"

namespace vantrel {

static constinit Logger Log("QuestWrapper");

static Ref<UserPrize> FindSelected(const SelectableBonusSlot& slot, const List<int32_t>& ids) {
    return slot.Bonuses ? slot.Bonuses.FirstOrDefault([&](const auto& each) { return ids.Contains(each->BonusesId); })
                        : nullptr;
}

Ref<UserPrize> QuestWrapper::GetSelectedBonuses(const QuestState& state, const List<int32_t>& selectedIds) {
    auto prize = New<UserPrize>();
    if (!selectedIds || !state.SelectableBonuses) return prize;
    for (const auto& slot : state.SelectableBonuses)
        if (const auto selected = FindSelected(*slot, selectedIds)) prize = prize->Merge(selected);
    return prize;
}

/// The fixed reward is in `state` if the server has set one for this player, and otherwise in `quest`.
Ref<const UserPrize> QuestWrapper::GetBonuses(const Quest& quest, const QuestState& state,
                                              const List<int32_t>& selectedIds) {
    const auto& choices = quest.SelectableBonuses;
    const auto isMade = [&](const auto& choice) { return static_cast<bool>(FindSelected(*choice, selectedIds)); };
    const bool areAllMade = !choices.IsNullOrEmpty() && selectedIds && selectedIds.Count() == choices.Count() &&
                            choices.All(isMade);
    if (areAllMade) return GetSelectedBonuses(state, selectedIds);
    return state.Bonuses ? Ref<const UserPrize>(state.Bonuses) : quest.Bonuses;
}

Ref<const UserPrize> QuestWrapper::GetBonuses(const QuestState& state, const List<int32_t>& selectedIds) const {
    if (const auto quest = GetQuestById(state.QuestId)) return GetBonuses(*quest, state, selectedIds);
    Log.ErrorFormat("Hasn't quest with such id: {0}", state.QuestId);
    return nullptr;
}

Ref<const UserPrize> QuestWrapper::GetEarnedBonuses(const Quest& quest, const QuestState& state,
                                                    const List<int32_t>& selectedIds) {
    if (selectedIds && !state.SelectableBonuses.IsNullOrEmpty()) return GetSelectedBonuses(state, selectedIds);
    return state.Bonuses ? Ref<const UserPrize>(state.Bonuses) : quest.Bonuses;
}

/// AddReward() gives some parts of a reward without waiting for the server. Returns these parts, except experience and
/// screws, for which AddReward() calls other functions. All other rewards, such as VIP points, come with the server's
/// answer.
static Ref<UserPrize> GetImmediatePart(const UserPrize& prize) {
    const auto part = New<UserPrize>();
    part->Resources = prize.Resources;
    part->Troops = prize.Troops;
    part->SkillPoints = prize.SkillPoints;
    part->DrawingParts = prize.DrawingParts;
    part->BlackMarketItems = prize.BlackMarketItems;
    return part;
}

/// In some tournaments, the player gets points for new experience. The experience from a daily quest's reward doesn't
/// count there, but that from other quests does.
static bool CountsForTournaments(const Quest& quest) { return quest.CategoryId != QuestCategoryId::Daily; }

/// The reward can contain screws, which are a material for outposts. These screws don't count for quests that ask the
/// player to collect screws.
Ref<RewardUndoState> QuestWrapper::AddReward(const Quest& quest, const QuestState& state,
                                             const List<int32_t>& selectedIds) {
    const auto prize = GetBonuses(quest, state, selectedIds);
    if (!prize) return New<RewardUndoState>();
    auto undoState = Owner().Shop().GivePrize(*GetImmediatePart(*prize));
    if (prize->Experience > 0) {
        undoState->LevelUpState = Owner().Experience().AddPoints(prize->Experience, CountsForTournaments(quest));
        undoState->UndoSteps.Add(Owner().Wisdom().AddPoints(prize->Experience));  // experience also gives wisdom
    }
    if (prize->ExternalBuildingScrews)
        undoState->AddedExternalBuildingScrews =
            Owner().ExternalBuildings().AddScrews(*prize->ExternalBuildingScrews, /*tryCompletePeriodicQuests=*/false);
    return undoState;
}

/// Takes the reward of a quest back after the server has refused the claim. `rewardState` is the result of AddReward().
void QuestWrapper::RemoveReward(const RewardUndoState& rewardState, const Quest& quest, const QuestState& state,
                                const List<int32_t>& selectedIds) {
    const auto prize = GetBonuses(quest, state, selectedIds);
    if (!prize) return;
    if (const auto& experience = rewardState.LevelUpState)
        Owner().Experience().RemovePoints(*experience, CountsForTournaments(quest));
    Owner().Shop().UndoGivePrize(rewardState, *GetImmediatePart(*prize));  // also takes back the wisdom and the screws
}

}
