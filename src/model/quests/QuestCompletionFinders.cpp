#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionTournament.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/StatsTypeId.h"

namespace vantrel {

using Wrapper = QuestWrapper;

Ref<QuestCompletion> Wrapper::GetCompletion(const QuestState& state, const Func<bool(const QuestCompletion&)>& filter) {
    if (!state.Completions) return nullptr;
    return state.Completions.FirstOrDefault([&](const auto& completion) { return filter(*completion); });
}

template <class T>
static Ref<T> Find(const QuestState& state, Ref<T> QuestCompletion::* part) {
    if (state.Completions)
        for (const auto& completion : state.Completions)
            if (const auto& found = (*completion).*part) return found;
    return nullptr;
}

Ref<QuestCompletionByBuilding> Wrapper::GetCompletionByBuilding(const QuestState& state) {
    const auto untouched = GetCompletion(
        state, [](const auto& completion) { return completion.ByBuilding && completion.ByBuilding->CountBuilt == 0; });
    return untouched ? untouched->ByBuilding : Find(state, &QuestCompletion::ByBuilding);
}

Ref<QuestCompletionByStats> Wrapper::GetCompletionByStats(const QuestState& state) {
    return Find(state, &QuestCompletion::ByStats);
}
Ref<QuestCompletionDaily> Wrapper::GetCompletionByDaily(const QuestState& state) {
    return Find(state, &QuestCompletion::Daily);
}
Ref<QuestCompletionByClient> Wrapper::GetCompletionByClient(const QuestState& state) {
    return Find(state, &QuestCompletion::ByClient);
}
Ref<QuestCompletionByAbility> Wrapper::GetCompletionByAbility(const QuestState& state) {
    return Find(state, &QuestCompletion::ByAbility);
}
Ref<QuestCompletionGenerals> Wrapper::GetCompletionByGenerals(const QuestState& state) {
    return Find(state, &QuestCompletion::Generals);
}
Ref<QuestCompletionGeneralsMonster> Wrapper::GetCompletionByGeneralsMonster(const QuestState& state) {
    return Find(state, &QuestCompletion::GeneralsMonster);
}
Ref<QuestCompletionDynamicMine> Wrapper::GetCompletionByDynamicMine(const QuestState& state) {
    return Find(state, &QuestCompletion::DynamicMine);
}
Ref<QuestCompletionByTroops> Wrapper::GetCompletionByTroops(const QuestState& state) {
    return Find(state, &QuestCompletion::ByTroops);
}
Ref<QuestCompletionTournament> Wrapper::GetCompletionByTournament(const QuestState& state) {
    return Find(state, &QuestCompletion::Tournament);
}
Ref<QuestCompletionByTechnology> Wrapper::GetCompletionByTechnology(const QuestState& state) {
    return Find(state, &QuestCompletion::ByTechnology);
}
Ref<QuestCompletionByDrawingOrTechnology> Wrapper::GetCompletionByDrawingOrTechnology(const QuestState& state) {
    return Find(state, &QuestCompletion::ByDrawingOrTechnology);
}
Ref<QuestCompletionRaidLocation> Wrapper::GetCompletionByRaidLocation(const QuestState& state) {
    return Find(state, &QuestCompletion::RaidLocation);
}
Ref<QuestCompletionByBattle> Wrapper::GetCompletionByBattle(const QuestState& state) {
    return Find(state, &QuestCompletion::ByBattle);
}
Ref<QuestCompletionPeriodic> Wrapper::GetCompletionPeriodic(const QuestState& state) {
    return Find(state, &QuestCompletion::Periodic);
}
Ref<QuestCompletionByTroopsTier> Wrapper::GetCompletionByTroopsTier(const QuestState& state) {
    return Find(state, &QuestCompletion::ByTroopsTier);
}
Ref<QuestCompletionGuaranteedReward> Wrapper::GetCompletionGuaranteedReward(const QuestState& state) {
    return Find(state, &QuestCompletion::GuarantiedReward);
}

std::optional<StatsTypeId> Wrapper::GetAchievementType(const QuestState& state) {
    const auto stats = GetCompletionByStats(state);
    return stats ? std::optional(stats->StatsTypeId) : std::nullopt;
}
bool Wrapper::CheckAchievementType(const QuestState& state, StatsTypeId typeId) {
    return GetAchievementType(state) == typeId;
}

}
