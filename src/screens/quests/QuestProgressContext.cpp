#include "screens/quests/QuestProgressContext.h"

#include <algorithm>

#include "base/Optional.h"
#include "base/Register.h"
#include "model/army/TroopsFactory.h"
#include "model/army/Unit.h"
#include "model/config/StaticData.h"
#include "model/config/StaticQuestData.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "screens/boosts/BoostState.h"
#include "screens/controls/TimeControls.h"
#include "screens/quests/RequiredSceneObjectHelper.h"

namespace vantrel {

VANTREL_TYPE(QuestProgressContext, RefreshableContext,
    FIELD(ProgressValue), FIELD(Title), FIELD(Text), FIELD(Visibility), FIELD(ProgressBoost))

namespace {

using Quests = QuestWrapper;
struct Progress {
    int64_t Required = 0, Done = 0;

    /// Returns true if the progress is shown as a number, such as "3/10". Quests with a single step have no such
    /// number.
    bool IsCounted() const noexcept { return Required >= 2; }
};

/// Returns the progress of a quest about battles. Such a quest asks for power points, for robbed resources or for a
/// number of robberies (`InitialRobberyCount`).
Progress OfBattles(const QuestCompletionByBattle& battle, bool isCompleted) {
    if (const auto required = battle.TargetPowerPoints) {
        const int64_t reached = *required - battle.LeftPowerPoints;
        return {.Required = *required, .Done = std::min(reached, *required)};
    }
    if (battle.TargetResources) {
        const auto required = static_cast<int64_t>(*battle.TargetResources);
        const auto robbed = std::max<int64_t>(static_cast<int64_t>(battle.GotResources), 0);
        // A completed quest always shows the full amount, even if `GotResources` is smaller.
        return {.Required = required, .Done = isCompleted ? required : std::min(robbed, required)};
    }
    if (!battle.InitialRobberyCount) return {};
    const int32_t required = *battle.InitialRobberyCount;
    return {.Required = required, .Done = std::min(std::max(battle.RobberyCount, 0), required)};
}

/// Returns how much the quest requires, and how much of this is done. Both numbers are 0 if the quest has nothing to
/// count, for example if it requires a technology.
Progress GetProgress(const UserReadGuard& user, const QuestState& state) {
    if (state.PrototypeId == FluentQuestId::FinishAllTutorial) {
        const auto data = StaticData::Current()->QuestData;
        return {.Required = data ? data->TutorialQuestsCount.value_or(0) : 0,
                .Done = user.Quests().GetCompletedTutorialQuestsAmount()};
    }
    if (const auto building = Quests::GetCompletionByBuilding(state)) {
        // Usually, a quest only counts buildings that were built after its start. If `CountBuilt` is negative, it
        // counts all buildings.
        const bool countsAllBuildings = building->CountBuilt < 0;
        return {.Required = building->CountRequired,
                .Done = countsAllBuildings ? user.Sector().GetBuildingsCount(building->SotId, building->Level)
                                           : building->CountBuilt};
    }
    if (const auto troops = state.Find(&QuestCompletion::ByTroops)) {
        const auto mostDone = std::max<int64_t>(troops->CountRequired, 0);
        return {.Required = troops->CountRequired, .Done = std::clamp<int64_t>(troops->CountBuilt, 0, mostDone)};
    }
    if (const auto stats = state.Find(&QuestCompletion::ByStats)) {
        const double mostDone = std::max(stats->ValueRequired, 0.0);
        const double done = std::clamp(user.Stats().GetValue(stats->StatsTypeId), 0.0, mostDone);
        return {.Required = static_cast<int64_t>(stats->ValueRequired), .Done = static_cast<int64_t>(done)};
    }
    if (const auto battle = state.Find(&QuestCompletion::ByBattle))
        return OfBattles(*battle, state.StateId == QuestStateId::Completed);
    if (const auto raids = state.Find(&QuestCompletion::RaidLocation); raids && raids->InitialLocationsCount)
        return {.Required = *raids->InitialLocationsCount,
                .Done = *raids->InitialLocationsCount - raids->LocationsLeft};
    if (const auto mine = state.Find(&QuestCompletion::DynamicMine); mine && mine->ResourcesToCollect)
        return {.Required = static_cast<int64_t>(*mine->ResourcesToCollect),
                .Done = static_cast<int64_t>(mine->ResourcesCollected.value_or(0))};
    return {};
}

/// Returns the training, research or construction that completes the quest. The job may not have started yet. Returns
/// null if the quest doesn't wait for a job.
Ref<BoostState> FindAwaitedJob(const UserReadGuard& user, const QuestState& state) {
    if (const auto troops = state.Find(&QuestCompletion::ByTroops)) {
        const auto order = RequiredSceneObjectHelper::GetRequiredOrder(user, *troops);
        return order ? BoostState::For(UserRef(user, order)) : nullptr;
    }
    if (const auto wanted = state.Find(&QuestCompletion::ByAbility)) {
        const auto ability = user.Dragon().GetAbility(wanted->AbilityId);
        return ability ? BoostState::For(UserRef(user, ability)) : nullptr;
    }
    const auto object = RequiredSceneObjectHelper::GetRequiredSceneObject(user, state);
    // If the building is broken, the running job is its repair, which doesn't complete the quest.
    if (!object || (object->BuildingInfo && object->BuildingInfo->Broken)) return nullptr;
    return BoostState::For(UserRef(user, object));
}

}

void QuestProgressContext::Set(const UserRef<QuestState>& quest) {
    _quest = quest;
    MarkAsDirtyAndResubscribe();
}

void QuestProgressContext::Subscribe(const UserReadGuard& user) {
    const auto& state = _quest.Get(user);
    if (!state) return;
    Subscriber.Enable(user.Quests().QuestStateChanged, state);
    if (state->Find(&QuestCompletion::DynamicMine)) Subscriber.EnableForUnits(user);
    if (state->StateId != QuestStateId::Completed) Subscriber.EnableOnNormalized(user);
}

/// Shows the progress. If it can't be counted, shows the job that completes the quest instead, so that the player can
/// speed it up.
void QuestProgressContext::Refresh(const UserReadGuard& user) {
    const auto& state = _quest.Get(user);
    if (!state) return;
    const bool waitsForJob = state->StateId != QuestStateId::Completed && !GetProgress(user, *state).IsCounted();
    ProgressBoost->Set(user, waitsForJob ? FindAwaitedJob(user, *state) : nullptr);
    ShowProgress(user);
}

/// Shows the progress as a number. If the quest only waits for a job, shows the remaining time of the job.
void QuestProgressContext::ShowProgress(const UserReadGuard& user) {
    const auto& state = *_quest.Get(user);
    const auto progress = GetProgress(user, state);
    if (progress.IsCounted()) {
        ProgressValue.Set(static_cast<float>(progress.Done) / static_cast<float>(progress.Required));
        Title.SetLocalizedValue("forms-quests-progressFormat", progress.Done, progress.Required);
        Text.Set(Title);
    } else {
        ProgressValue.Set(ProgressBoost->Progress);
        SetTimeTexts(Title, Text, ProgressBoost->RemainingTime(), DateFormatModes::Full);
    }
    Visibility.Set(state.StateId != QuestStateId::Completed && (progress.IsCounted() || ProgressBoost->IsRunning));
    if (!Visibility) Subscriber.DisableOnNormalized();  // hidden progress needs no regular updates
}

}
