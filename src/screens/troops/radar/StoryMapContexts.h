#pragma once

#include "base/Enum.h"
#include "base/String.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// An item on the map of missions. There are two kinds of missions: to win the raid locations of one level, which
/// unlocks the next level, or to complete one step of a story.
class StoryMapItemContext : public RefreshableContext {
    VANTREL_OBJECT(StoryMapItemContext)
public:
    VANTREL_NESTED_ENUM(MapItemState, int32_t, Closed = 0, Opened = 1, Unavailable = 2)  // Closed: completed

    struct Params {
        /// The level of the raid locations. For a step of a story, the level that the player must have unlocked before
        /// the step can begin.
        int32_t Level;
        // The ids of the story and its step. 0 if the mission isn't part of a story.
        int32_t StoryId = 0, StepId = 0;
        /// The number that the item shows. The first item has the number 1.
        int32_t Index = 0;
        String Name = {};
    };

    IntProperty State{static_cast<int32_t>(MapItemState::Unavailable)};
    IntProperty Level, Index;
    BoolProperty IsStory, IsLast;
    StringProperty StoryMissionName;
    // The states of the two locations of a story's step.
    IntProperty AttackingStateId, DefensiveStateId;

    void Set(const Params& params);
    void OnClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

    int32_t StoryId() const noexcept { return _params.StoryId; }
    int32_t StepId() const noexcept { return _params.StepId; }

private:
    void ShowRaidLevel(const UserReadGuard& user);
    void ShowStoryStep(const UserReadGuard& user);

    Params _params{};
};

/// The tab that shows how many levels of raid locations and how many steps of the story the player has completed.
class StoryMapInfoContext : public RefreshableContext {
    VANTREL_OBJECT(StoryMapInfoContext)
    IntProperty LevelUpCount, LevelUpTotalCount;
    IntProperty StoryAttackingCount, StoryAttackingTotalCount, StoryDefCount, StoryDefTotalCount;
    Child<ContextList<StoryMapItemContext>> LevelUpMissions, SideMissions;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
