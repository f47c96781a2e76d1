#pragma once

#include "model/player/UserRef.h"
#include "screens/forms/QuestStates.h"
#include "screens/troops/radar/RaidLocationContext.h"
#include "screens/troops/radar/StoryMapContexts.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

class QuestState;
class RaidLocationStoryType;
class RaidLocationStoryTypeStep;

/// What must be done before a step of a story.
class SideMissionFormItemContext : public StoryMapItemContext {
    VANTREL_OBJECT(SideMissionFormItemContext)
    BoolProperty IsClosedQuest;

protected:
    void Refresh(const UserReadGuard& user) override;
};

/// One step of a story: what it tells, its two locations, and its reward.
class SideMissionContext : public FormContext<SideMissionState> {
    VANTREL_OBJECT(SideMissionContext)
public:
    StringProperty StepTitle, MissionText, Description;
    /// The picture.
    IntProperty ImageIndex{-1};
    // The first page tells, the second one shows the locations.
    BoolProperty ShowInfo;
    Child<RaidLocationContext> Attacking, Defensive;
    BoolProperty ShowAttacking, ShowDefensive, ShowRewards;
    Child<ContextList<TrophyItemContext>> QuestReward;
    BoolProperty ShowNextButton, ShowRadarButton, ShowDescriptionButton, ShowCompleteButton, ShowCloseButton;
    /// The player can't play it yet: these are missing.
    BoolProperty IsUnavailable, IsStoryRequired, IsLevelUpRequired;
    Child<SideMissionFormItemContext> StoryItem, LevelUpItem;
    Child<ContextList<TrophyItemContext>> AttackingReward, DefensiveReward;

    struct CurrentStory {
        int32_t StoryId = 1, StepId = 0;
        bool IsKnown = false;
    };
    static CurrentStory GetCurrentStory(const UserReadGuard& user);
    /// Null for none.
    static Ref<const RaidLocationStoryType> FindStory(int32_t storyId);
    /// The player's; never absent.
    static List<Ref<RaidLocation>> GetLocations(const UserReadGuard& user, int32_t storyId, int32_t stepId);
    static Ref<QuestState> FindQuest(const UserReadGuard& user, int32_t storyId, int32_t stepId);
    /// On the step where the player is.
    static void Open();

    void OnNext() { ShowPage(false); }
    void OnDescription() { ShowPage(true); }
    void OnRadar();
    void OnComplete();
    void OnClose();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowPage(bool first);
    void ShowLocked(const UserReadGuard& user, const RaidLocationStoryTypeStep& step);

    UserRef<QuestState> _quest;
};

/// `PopupType::LevelUpMissionPopup`
class LevelUpMissionState : public Object {
public:
    int32_t Level;
    StoryMapItemContext::MapItemState ItemState;
    LevelUpMissionState(int32_t level, StoryMapItemContext::MapItemState state) : Level(level), ItemState(state) {}
};

/// A level of raid locations: its locations and reward, or what keeps it closed.
class LevelUpMissionContext : public PopupContext<LevelUpMissionState> {
    VANTREL_OBJECT(LevelUpMissionContext)
public:
    StringProperty Title, Description, RewardDescription;
    Child<ContextList<TrophyItemContext>> QuestReward;
    Child<RaidLocationContext> Attacking, Defensive;
    BoolProperty ShowAttacking, ShowDefensive;

protected:
    bool NullableState() const override { return false; }
    void Set() override;

private:
    void ShowOpened(const UserReadGuard& user);
};

}
