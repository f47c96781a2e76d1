#include "screens/quests/QuestsFilterHelper.h"

#include <algorithm>

#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/AbTestManager.h"
#include "model/settings/FeatureSettings.h"

namespace vantrel {

using States = QuestsFilterHelper::States;

// Some players test another version of the tutorial. It points to certain quests instead of the first one in the list.

static bool IsInNewTutorial(int32_t prototypeId) {
    static constexpr int32_t TutorialPrototypes[] = {200101, 200102, 200103, 200105, 200106, 200112, 200123,
                                                     200107, 200108, 200109, 200113, 200114, 200124, 200121};
    return std::ranges::count(TutorialPrototypes, prototypeId) > 0;
}
static bool HasNewTutorial() { return AppModel::AbTest().IsUserInGroup(AbTestGroupId::ThornvaleEngineWizard); }

/// Returns true if the quest is about battles. Quests about mines on the map also count as such, because the player
/// needs troops for them.
static bool CheckIsBattleQuest(const QuestState& state) {
    if (state.Completions.IsNullOrEmpty()) return false;
    const auto& wanted = *state.Completions[0];
    using enum QuestCompletionByServerCode;
    return wanted.ByBattle || wanted.RaidLocation ||
           (wanted.ByServer &&
            (wanted.ByServer->Code == CaptureMine || wanted.ByServer->Code == CollectResourcesFromMine));
}

bool QuestsFilterHelper::CheckIsTemporaryBattleQuests(const QuestState& state) {
    return state.TimeDeadline && CheckIsBattleQuest(state);
}

bool QuestsFilterHelper::IsWizardTarget(int32_t prototypeId, bool isFirst) {
    return HasNewTutorial() ? IsInNewTutorial(prototypeId) : isFirst;
}

/// Leaves out gifts and quests about battles with a time limit, because other screens show them. Some players test a
/// new version of the tutorial. For them, the quests of this tutorial come first.
States QuestsFilterHelper::GetCompletedQuests(const UserReadGuard& user) {
    const auto states = user.Quests().GetCompletedQuests().Where([](const auto& state) {
        return !CheckIsTemporaryBattleQuests(*state) && !QuestWrapper::IsDynamicGift(*state);
    });
    if (!HasNewTutorial()) return states;
    return states.OrderBy([](const auto& state) { return !IsInNewTutorial(state->PrototypeId); });
}

/// Ignores failed quests, which have no reward, and achievements, which are quests about statistics.
bool QuestsFilterHelper::IsEarlierRewardWaiting(const UserReadGuard& user, const QuestState& recommended) {
    static constexpr int32_t LastLevelOfBeginners = 9;
    if (user.Experience().Level() > LastLevelOfBeginners) return false;
    // Quests with a smaller weight come first.
    const auto getWeight = [&](const QuestState& state) { return user.Quests().GetQuestById(state.QuestId)->Weight; };
    return GetCompletedQuests(user).Any([&](const auto& state) {
        return !state->Find(&QuestCompletion::ByStats) && !user.Quests().IsFailed(*state) &&
               getWeight(*state) < getWeight(recommended);
    });
}

States QuestsFilterHelper::GetPersonalEventQuests(const UserReadGuard& user) {
    auto states = user.Quests().GetTemporaryQuests(/*considerCompleted=*/true).Where([](const auto& state) {
        return CheckIsBattleQuest(*state);
    });
    states.AddRange(user.Quests().GetQuests(QuestCategoryId::DynamicMine, /*needCompletedState=*/true));
    return states;
}

/// Returns the quests of the tutorial. The first one asks the player to finish the whole tutorial. Players who test the
/// new version of the tutorial don't see this first quest.
static States GetTutorialQuests(const UserReadGuard& user) {
    const auto isFinishAll = [](const auto& state) { return state->PrototypeId == FluentQuestId::FinishAllTutorial; };
    auto states = HasNewTutorial() ? States::New() : user.Quests().OpenedStates().Where([&](const auto& state) {
        return isFinishAll(state) && state->StateId != QuestStateId::Completed;
    });
    states.AddRange(user.Quests().GetQuests(QuestCategoryId::Tutorial).Where([&](const auto& state) {
        return !isFinishAll(state);
    }));
    return states;
}

/// Returns the quests about fights. Quests of a story come first.
static States GetFights(const UserReadGuard& user) {
    auto states = Features()->StoryRaidsEnabled ? user.Quests().GetOpenedStoryQuests() : States::New();
    for (const auto& state : user.Quests().GetSortedVantrelQuests())
        if (!states.Contains(state)) states.Add(state);
    return states;
}

/// Most groups are cut off after `QuestGroupDisplayLimit` quests, so that the list stays short.
List<QuestsFilterHelper::Group> QuestsFilterHelper::GetSortedQuestsList(const UserReadGuard& user,
                                                                        const Ref<QuestState>& recommended) {
    using enum QuestCategoryId;
    const auto& quests = user.Quests();
    const bool hasFuture = user.FutureCity().FutureCityAvailable();
    constexpr int32_t GroupLimit = StaticData::QuestGroupDisplayLimit;
    auto groups = List<Group>::New();
    const auto add = [&](QuestGroup id, const States& states, int32_t count) {
        groups.Add({id, states.Where([&](const auto& state) { return state != recommended; }).Take(count)});
    };
    // Hide the quests of the future city until the player can enter this city.
    const auto ofFuture = [&](QuestCategoryId category) {
        return hasFuture ? quests.GetQuests(category) : States::New();
    };
    add(QuestGroup::Completed, GetCompletedQuests(user), StaticData::CompletedQuestsDisplayLimit);
    add(QuestGroup::Tutorial, GetTutorialQuests(user), GroupLimit);
    add(QuestGroup::FutureTutorial, ofFuture(FutureWizard), GroupLimit);
    add(QuestGroup::FutureBuildings, ofFuture(FutureBuildings), GroupLimit);
    add(QuestGroup::FutureConstruction, ofFuture(FutureConstruction), GroupLimit);
    add(QuestGroup::FutureSpecialAbilities, ofFuture(FutureSpecialAbilities), GroupLimit);
    // The list of events shows quests about battles that have a time limit, so leave them out here.
    const auto isPeaceful = [](const auto& state) { return !CheckIsBattleQuest(*state); };
    add(QuestGroup::TimeDeadline, quests.GetTemporaryQuests(/*considerCompleted=*/false).Where(isPeaceful), GroupLimit);
    add(QuestGroup::Vantrel, GetFights(user), GroupLimit);
    add(QuestGroup::Construction, quests.GetQuests(Construction), GroupLimit);
    add(QuestGroup::Research, quests.GetQuests(Research), GroupLimit);
    add(QuestGroup::Generals, quests.GetQuests(GeneralsWizard), GroupLimit);
    add(QuestGroup::Ability, quests.GetQuests(DragonAbilityResearch), GroupLimit);
    constexpr int32_t Unlimited = std::numeric_limits<int32_t>::max();
    add(QuestGroup::Achievement, quests.GetSortedAchievementQuests(), Unlimited);
    add(QuestGroup::Varia, quests.GetVariaQuests(), Unlimited);
    return groups;
}

}
