/*
 * Finds a certain condition among the completions of a quest state, and reads the achievement type
 * from it.
 */
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/StatsTypeId.h"

namespace vantrel {

using Wrapper = QuestWrapper;

// Returns the first match in list order, or null if nothing matches or the state has no list. The
// list must not contain null entries, because each one is dereferenced for the filter.
Ref<QuestCompletion> Wrapper::GetCompletion(const QuestState& state, const Func<bool(const QuestCompletion&)>& filter) {
    if (!state.Completions) return nullptr;
    return state.Completions.FirstOrDefault([&](const auto& completion) { return filter(*completion); });
}

// Prefers the first building condition with a count of exactly 0. If there is none, falls back to
// a general search, so a result doesn't prove that nothing has been built.
Ref<QuestCompletionByBuilding> Wrapper::GetCompletionByBuilding(const QuestState& state) {
    const auto untouched = GetCompletion(
        state, [](const auto& completion) { return completion.ByBuilding && completion.ByBuilding->CountBuilt == 0; });
    return untouched ? untouched->ByBuilding : state.Find(&QuestCompletion::ByBuilding);
}

std::optional<StatsTypeId> Wrapper::GetAchievementType(const QuestState& state) {
    const auto stats = state.Find(&QuestCompletion::ByStats);
    return stats ? std::optional(stats->StatsTypeId) : std::nullopt;
}
// An empty optional never equals a value, so a state without a ByStats condition gives false for
// every type.
bool Wrapper::CheckAchievementType(const QuestState& state, StatsTypeId typeId) {
    return GetAchievementType(state) == typeId;
}

}
