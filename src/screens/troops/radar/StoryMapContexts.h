#pragma once

#include "base/Enum.h"
#include "base/String.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A level of raid locations, or a step of a story, and how far the player is with it.
class StoryMapItemContext : public RefreshableContext {
    VANTREL_OBJECT(StoryMapItemContext)
public:
    VANTREL_NESTED_ENUM(MapItemState, int32_t, Closed = 0, Opened = 1, Unavailable = 2)  // Closed: done

    struct Params {
        /// Where a story's step stands among the levels.
        int32_t Level;
        // Of a story's step; 0 for a level.
        int32_t StoryId = 0, StepId = 0;
        /// From 1 on.
        int32_t Index = 0;
        String Name = {};
    };

    IntProperty State{static_cast<int32_t>(MapItemState::Unavailable)};
    IntProperty Level, Index;
    BoolProperty IsStory, IsLast;
    StringProperty StoryMissionName;
    // Of a step's two locations.
    IntProperty AttackingStateId, DefensiveStateId;

    void Set(const Params& params);
    void OnClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

    int32_t StoryId() const noexcept { return _params.StoryId; }
    int32_t StepId() const noexcept { return _params.StepId; }

private:
    Params _params{};
};

/// How far the player has come with the levels of raid locations, and with the story they tell.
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
