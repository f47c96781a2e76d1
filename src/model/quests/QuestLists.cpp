#include <algorithm>
#include <tuple>

#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/StatsTypeId.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

using Wrapper = QuestWrapper;
using States = Wrapper::States;
namespace {
using enum QuestCategoryId;  // the names of single values would clash with functions like `Features`
}

/// Quests of these categories have their own screens, so most lists leave them out.
static constexpr auto IgnoredCategories = {
    Daily,    FirstDeposit, GlobalMission,   PvP,         Tournament, GiftBoxes,
    Treasure, GiftDiscount, GlobalEventGift, DynamicMine, Periodic,   VipSupport,
    GuaranteedRewardGlobalEvent,
};

static constexpr int32_t NotRecommendedPrototypes[] = {
    FluentQuestId::CreateFacebookId,
    FluentQuestId::CreateOrvandiId,
    FluentQuestId::FinishAllTutorial,
    FeatureQuestId::EnterMobileVersionPrototypeId,
    FeatureQuestId::EnterWebVersionPrototypeId,
    FeatureQuestId::ViralityAchievement,
    FeatureQuestId::CreateAllianceCityPrototypeId,
    FeatureQuestId::OpenAllianceCityPrototypeId,
    FeatureQuestId::SendReinforcementToAllianceCityPrototypeId,
    FeatureQuestId::UpgradeAllianceCityPrototypeId,
};

// Gifts to a single player are quests with a prototype id in this range. For example, the player gets such a gift for
// entering a gift code.
static constexpr int32_t GiftDynamicMinPrototypeId = 190000;
static constexpr int32_t GiftDynamicMaxPrototypeId = 199999;

template <class T>
static bool Has(const T& values, const auto& value) {
    return std::ranges::find(values, value) != std::end(values);
}
static void Add(States& states, const Ref<QuestState>& state) {
    if (state) states.Add(state);
}

bool Wrapper::IsDynamicGift(const QuestState& state) {
    return (state.PrototypeId >= GiftDynamicMinPrototypeId && state.PrototypeId <= GiftDynamicMaxPrototypeId) ||
           state.PrototypeId == FeatureQuestId::PromotionGiftPrototypeId;
}

bool Wrapper::IsVariaCategory(const QuestState& state) {
    return Has(NotRecommendedPrototypes, state.PrototypeId) ||
           state.PrototypeId == BlackMarketQuestId::OpenChestQuestPrototypeId ||
           state.PrototypeId == BlackMarketQuestId::GemCraftQuestPrototypeId ||
           state.PrototypeId == FluentQuestId::SendResourcesToAllianceMate;
}

/// Returns the player's quests of a category for a screen, sorted by weight. Completed quests are only included if
/// `needCompletedState` is true. Quests with a deadline are never included, because screens show them separately.
States Wrapper::GetQuests(QuestCategoryId category, bool needCompletedState) const {
    return FindStates([&](const QuestState& state, const Quest& quest) {
               return quest.CategoryId == category && !state.TimeDeadline &&
                      (needCompletedState || state.StateId != QuestStateId::Completed) &&
                      IsQuestCompatibleWithPlatform(quest);
           })
        .OrderBy([&](const auto& state) { return GetQuestById(state->QuestId)->Weight; });
}

States Wrapper::GetOpenedStoryQuests() const {
    return GetQuests(RaidStory).Where(
        [](const auto& state) { return static_cast<bool>(state->Find(&QuestCompletion::RaidLocation)); });
}

States Wrapper::GetTemporaryQuests(bool considerCompleted) const {
    return FindStates([&](const QuestState& state, const Quest& quest) {
        return state.TimeDeadline && (considerCompleted || state.StateId != QuestStateId::Completed) &&
               !IsVariaCategory(state) && !Has(IgnoredCategories, quest.CategoryId) &&
               IsQuestCompatibleWithPlatform(quest);
    });
}

States Wrapper::GetVariaQuests() const {
    const DateTime now = AppModel::ServerTime().UtcNow();
    return FindStates([&](const QuestState& state, const Quest& quest) {
        return state.StateId != QuestStateId::Completed && IsVariaCategory(state) &&
               IsQuestCompatibleWithPlatform(quest) && (!state.HideUntil || *state.HideUntil <= now);
    });
}

States Wrapper::GetClientQuests() const {
    return FindStates([](const QuestState& state, const Quest& quest) {
        return state.Find(&QuestCompletion::ByClient) && IsQuestCompatibleWithPlatform(quest);
    });
}

States Wrapper::GetCompletedQuests() const {
    return FindStates([](const QuestState& state, const Quest& quest) {
        return state.StateId == QuestStateId::Completed && !Has(IgnoredCategories, quest.CategoryId);
    });
}

States Wrapper::GetGiftStates() const {
    const DateTime now = AppModel::ServerTime().UtcNow();
    return FindStates([&](const QuestState& state, const Quest& quest) {
        return quest.CategoryId == GlobalEventGift && state.TimeDeadline && *state.TimeDeadline > now;
    });
}

States Wrapper::GetGeneralsStates() const {
    return FindStates([](const QuestState&, const Quest& quest) { return quest.CategoryId == GeneralsWizard; });
}

States Wrapper::GetDailyQuests() const {
    return FindStates([](const QuestState&, const Quest& quest) {
        return quest.CategoryId == Daily && IsQuestCompatibleWithPlatform(quest);
    });
}

States Wrapper::GetSortedDailyQuests() const {
    return GetDailyQuests().OrderBy([](const auto& state) {
        static constexpr QuestStateId StatesInOrder[] = {QuestStateId::InProgress, QuestStateId::Completed,
                                                         QuestStateId::New};
        const auto daily = state->Find(&QuestCompletion::Daily);
        return std::tuple(std::ranges::find(StatesInOrder, state->StateId) - StatesInOrder,
                          daily ? daily->DurationMinutes : 0);
    });
}

/// Other quests about raid locations require a certain level, kind or number of locations, or belong to a story.
Ref<QuestState> Wrapper::GetRaidLocationState() const {
    return FindStates([](const QuestState& state, const Quest& quest) {
               return state.StateId != QuestStateId::Completed && IsQuestCompatibleWithPlatform(quest) &&
                      GetCompletion(state, [](const QuestCompletion& completion) {
                          const auto& raid = completion.RaidLocation;
                          return raid && !raid->StoryId && !raid->StepId && !raid->LocationLevel &&
                                 !raid->LocationKindId && !raid->InitialLocationsCount &&
                                 raid->FutureLocationLevel.value_or(0) == 0;
                      });
           })
        .FirstOrDefault();
}

/// Returns the quests for the main screen in this order: the raid story, one quest about raids, up to three quests
/// about troops, and then one quest for each of several activities. Except for those about raids, all have the category
/// `Vantrel`.
States Wrapper::GetSortedVantrelQuests() const {
    const auto quests = GetQuests(Vantrel).Where([](const auto& state) { return !state->Completions.IsNullOrEmpty(); });
    auto sorted = vantrel::Features()->StoryRaidsEnabled ? GetOpenedStoryQuests() : States::New();
    Add(sorted, GetQuests(Raid).FirstOrDefault());

    const auto getTroopsCondition = [](const Ref<QuestState>& state) { return state->Completions.First()->ByTroops; };
    const auto troopsQuests =
        quests.Where([&](const auto& state) { return static_cast<bool>(getTroopsCondition(state)); });
    const auto firstTroopsQuest = troopsQuests.FirstOrDefault();
    Add(sorted, firstTroopsQuest);
    // Add up to two further quests about troops. Skip quests for the same type of troops as the first quest, so that
    // the list has some variety. Also skip quests with a weight below `MinWeight`, which are only shown as the first
    // quest.
    constexpr int32_t MinWeight = 3, MaxFurtherQuests = 2;
    sorted.AddRange(troopsQuests
                        .Where([&](const auto& state) {
                            return GetQuestById(state->QuestId)->Weight >= MinWeight &&
                                   getTroopsCondition(state)->TroopsTypeId !=
                                       getTroopsCondition(firstTroopsQuest)->TroopsTypeId;
                        })
                        .Take(MaxFurtherQuests));

    using enum StatsTypeId;
    for (const auto type :
         {SuccessfulAttack, SuccessfulIntelligence, ReinforcementsSent, ArtilleryTroopsTraining, ArmouredTroopsTraining,
          AerospaceTroopsTraining, InfantryTroopsTraining, DefensiveBuildings})
        Add(sorted, quests.FirstOrDefault([&](const auto& state) { return CheckAchievementType(*state, type); }));
    return sorted;
}

/// The most important achievements come first.
States Wrapper::GetSortedAchievementQuests() const {
    const auto quests = GetQuests(Achievement);
    auto sorted = States::New();
    const auto addNext = [&](std::initializer_list<StatsTypeId> types) {
        for (const auto type : types) Add(sorted, GetMinLevelAchievement(quests, type));
    };
    using enum StatsTypeId;
    addNext({RatingTop10});
    if (DailyQuestData()) addNext({DailyQuestCompleted, AllianceDailyQuestCompleted});
    addNext({CaravansSent, ResourcesMining, MoneyMining, TitaniteMining, UraniumMining});
    // Add the other achievements. `quests` is sorted by weight, so the lowest level of an achievement comes first. Skip
    // its higher levels.
    for (const auto& state : quests) {
        const auto type = GetAchievementType(*state);
        const bool isTypeAdded =
            type && sorted.Any([&](const auto& each) { return GetAchievementType(*each) == type; });
        if (!isTypeAdded) sorted.Add(state);
    }
    return sorted;
}

Ref<QuestState> Wrapper::GetMinLevelAchievement(const States& states, StatsTypeId typeId) const {
    return states.Where([&](const auto& state) { return CheckAchievementType(*state, typeId); })
        .FindMin([&](const auto& state) { return GetQuestById(state->QuestId)->Weight; });
}

bool Wrapper::IsRecommended(const Ref<QuestState>& state, const Ref<const Quest>& quest) {
    return state && quest && state->StateId != QuestStateId::Completed && !state->TimeDeadline &&
           !Has(IgnoredCategories, quest->CategoryId) && !Has(NotRecommendedPrototypes, state->PrototypeId) &&
           IsQuestCompatibleWithPlatform(*quest);
}

/// Returns the quest that the game recommends to the player next, or null if there is none. Quests are sorted by their
/// weight, and the one with the lowest weight is recommended. Quests for a radar above level 2 are an exception: they
/// are never recommended.
Ref<QuestState> Wrapper::GetRecommendedQuest() const {
    Ref<QuestState> recommended;
    int32_t lowestWeight = 0;
    for (const auto& state : OpenedStates()) {
        const auto quest = GetQuestById(state->QuestId);
        if (!IsRecommended(state, quest) || (recommended && quest->Weight > lowestWeight)) continue;
        const auto completion = GetCompletion(*state, [](const auto& each) { return each.ByBuilding != nullptr; });
        constexpr int32_t MaxRadarLevel = 2;
        const bool asksForHighRadar = completion &&
                                      completion->ByBuilding->SotId == BuildingTypeId::BuildingIdIndustrialRadar &&
                                      completion->ByBuilding->Level > MaxRadarLevel;
        if (asksForHighRadar) continue;
        recommended = state;
        lowestWeight = quest->Weight;
    }
    return recommended;
}

}
