#include "screens/troops/radar/StoryMapContexts.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestWrapper.h"
#include "screens/forms/QuestStates.h"
#include "screens/troops/radar/SideMissionContext.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(StoryMapItemContext, RefreshableContext,
    FIELD(State), FIELD(Level), FIELD(Index), FIELD(IsStory), FIELD(IsLast), FIELD(StoryMissionName),
    FIELD(AttackingStateId), FIELD(DefensiveStateId), METHOD(OnClick))
VANTREL_TYPE(StoryMapInfoContext, RefreshableContext,
    FIELD(LevelUpCount), FIELD(LevelUpTotalCount), FIELD(StoryAttackingCount), FIELD(StoryAttackingTotalCount),
    FIELD(StoryDefCount), FIELD(StoryDefTotalCount), FIELD(LevelUpMissions), FIELD(SideMissions))

/// Returns true if this step of the story has a location of this kind that the player hasn't won yet.
static bool HasOpenLocation(const UserReadGuard& user, int32_t storyId, int32_t stepId, RaidLocationKindId kind) {
    return SideMissionContext::GetLocations(user, storyId, stepId).Any([kind](const Ref<RaidLocation>& location) {
        return !location->Closed && location->Type() && location->KindId() == kind;
    });
}

void StoryMapItemContext::Set(const Params& params) {
    _params = params;
    Level.Set(params.Level);
    Index.Set(params.Index);
    IsStory.Set(params.StoryId > 0);
    StoryMissionName.Set(params.Name);
    MarkAsDirtyAndResubscribe();
}

void StoryMapItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Raids().LocationsChanged);
    Subscriber.Enable(user.Raids().LocationChanged);
    if (IsStory) Subscriber.Enable(user.Quests().QuestStateChanged);
}

/// Shows whether a mission is completed, open or still locked.
void StoryMapItemContext::Refresh(const UserReadGuard& user) {
    if (IsStory)
        ShowStoryStep(user);
    else
        ShowRaidLevel(user);
}

/// Shows whether the player has won this level of raid locations (`Closed`), can play it now (`Opened`), or must win
/// other levels first (`Unavailable`).
void StoryMapItemContext::ShowRaidLevel(const UserReadGuard& user) {
    const auto& raids = user.Raids();
    const auto locations = raids.Locations();
    const bool isNextLevel = Level == raids.MaxWonLevel() + 1;
    const bool isOpen = isNextLevel && locations && locations.Any([&](const Ref<RaidLocation>& location) {
        return location->Level == Level;
    });
    auto state = isOpen ? MapItemState::Opened : MapItemState::Unavailable;
    if (raids.MaxWonLevel() >= Level) state = MapItemState::Closed;
    State.Set(state);
    IsLast.Set(Level == StaticData::Current()->RaidLevelUpLocationMaxLevel);
}

/// Shows the state of a step of a story, and the states of its two locations: completed (`Closed`), playable now
/// (`Opened`), or locked until the previous step is completed (`Unavailable`).
void StoryMapItemContext::ShowStoryStep(const UserReadGuard& user) {
    using enum MapItemState;
    const auto& raids = user.Raids();
    const auto current = SideMissionContext::GetCurrentStory(user);
    // `current` is the step for which the player has a quest. The player may have won this step already, without taking
    // the reward. If the player has no quest, `current` is the last completed step.
    const bool isCurrentCompleted = current.IsKnown && raids.GetCompletedStep(current.StoryId) == current.StepId;
    auto state = Unavailable;
    if (StepId() < current.StepId)
        state = Closed;
    else if (StepId() == current.StepId)
        state = isCurrentCompleted ? Closed : Opened;
    const auto getLocationState = [&](RaidLocationKindId kind) {
        if (state == Unavailable || !raids.Locations()) return Unavailable;
        return HasOpenLocation(user, StoryId(), StepId(), kind) ? Opened : Closed;
    };
    State.Set(state);
    AttackingStateId.Set(getLocationState(RaidLocationKindId::Attacking));
    DefensiveStateId.Set(getLocationState(RaidLocationKindId::Defensive));
}

void StoryMapItemContext::OnClick() {
    if (IsStory) return AppViewModel::Forms()->Open(New<SideMissionState>(StoryId(), StepId()));
    AppViewModel::Popups()->Open(New<LevelUpMissionState>(Level, MapItemState{State.Value()}));
}

void StoryMapInfoContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Raids().LocationsChanged);
    Subscriber.Enable(user.Raids().LocationChanged);
}

/// Lists the levels of raid locations and the steps of the current story, and shows how many of them the player has
/// won. Each step of the story has a location to attack and one to defend, which are counted separately.
void StoryMapInfoContext::Refresh(const UserReadGuard& user) {
    using Params = StoryMapItemContext::Params;
    const int32_t levels = StaticData::Current()->RaidLevelUpLocationMaxLevel;
    LevelUpCount.Set(user.Raids().MaxWonLevel());
    LevelUpTotalCount.Set(levels);
    auto missions = List<Params>::New();
    for (int32_t level = 1; level <= levels; ++level) missions.Add({.Level = level, .Index = level});
    LevelUpMissions->Set(missions);

    const auto current = SideMissionContext::GetCurrentStory(user);
    const auto story = SideMissionContext::FindStory(current.StoryId);
    if (!story) return SideMissions->Clear();
    missions.Clear();
    int32_t wonAttacks = 0, wonDefences = 0;
    for (const auto& step : story->Steps.OrderBy([](const auto& each) { return each->StartLevel; })) {
        missions.Add({.Level = step->StartLevel,
                      .StoryId = step->StoryId,
                      .StepId = step->StepId,
                      .Index = missions.Count() + 1,
                      .Name = LocalizedText::TextOf(step->Name)});
        const bool isReached = step->StepId <= current.StepId;
        if (!isReached || !user.Raids().Locations()) continue;
        // If a location of this step isn't open any more, the player has won it.
        if (!HasOpenLocation(user, story->StoryId, step->StepId, RaidLocationKindId::Attacking)) ++wonAttacks;
        if (!HasOpenLocation(user, story->StoryId, step->StepId, RaidLocationKindId::Defensive)) ++wonDefences;
    }
    SideMissions->Set(missions);
    StoryAttackingTotalCount.Set(missions.Count());
    StoryDefTotalCount.Set(missions.Count());
    StoryAttackingCount.Set(wonAttacks);
    StoryDefCount.Set(wonDefences);
}

}
