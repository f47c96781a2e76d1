#pragma once

#include "model/player/UserRef.h"
#include "screens/forms/QuestStates.h"
#include "screens/troops/radar/RaidLocationContext.h"
#include "screens/troops/radar/StoryMapContexts.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

class QuestState;
class RaidLocationStoryType;
class RaidLocationStoryTypeStep;

/// Shows a requirement that the player must fulfil before a step of a story opens.
class SideMissionFormItemContext : public StoryMapItemContext {
    VANTREL_OBJECT(SideMissionFormItemContext)
    BoolProperty IsClosedQuest;

protected:
    void Refresh(const UserReadGuard& user) override;
};

/// The screen for one step of a story. Shows its text, its two locations and its reward.
class SideMissionContext : public FormContext<SideMissionState> {
    VANTREL_OBJECT(SideMissionContext)
public:
    StringProperty StepTitle, MissionText, Description;
    /// The number of the step's picture.
    IntProperty ImageIndex{-1};
    // True on the first page, which shows the text. The second page shows the locations.
    BoolProperty ShowInfo;
    Child<RaidLocationContext> Attacking, Defensive;
    BoolProperty ShowAttacking, ShowDefensive, ShowRewards;
    Child<ContextList<TrophyItemContext>> QuestReward;
    BoolProperty ShowNextButton, ShowRadarButton, ShowDescriptionButton, ShowCompleteButton, ShowCloseButton;
    /// `IsUnavailable` is true if the player can't play this step yet. `IsStoryRequired` is true if the player must
    /// first win the story's previous step. `IsLevelUpRequired` is true if the player must first win raid locations of
    /// a lower level.
    BoolProperty IsUnavailable, IsStoryRequired, IsLevelUpRequired;
    Child<SideMissionFormItemContext> StoryItem, LevelUpItem;
    Child<ContextList<TrophyItemContext>> AttackingReward, DefensiveReward;

    struct CurrentStory {
        int32_t StoryId = 1, StepId = 0;
        bool IsKnown = false;  // false if the quest of the story doesn't name its step
    };
    static CurrentStory GetCurrentStory(const UserReadGuard& user);
    /// Returns the story, or null if it doesn't exist.
    static Ref<const RaidLocationStoryType> FindStory(int32_t storyId);
    /// Returns the player's locations for a step of a story. The list is never null.
    static List<Ref<RaidLocation>> GetLocations(const UserReadGuard& user, int32_t storyId, int32_t stepId);
    static Ref<QuestState> FindQuest(const UserReadGuard& user, int32_t storyId, int32_t stepId);
    /// Opens the screen of the step that the player has reached.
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
    void ShowLocations(const UserReadGuard& user, bool showLocations);
    void ShowLocked(const UserReadGuard& user, const RaidLocationStoryTypeStep& step);

    UserRef<QuestState> _quest;
};

/// Parameters of the popup that shows a level of raid locations.
class LevelUpMissionState : public StateFor<PopupType::LevelUpMissionPopup> {
public:
    int32_t Level;
    StoryMapItemContext::MapItemState ItemState;
    LevelUpMissionState(int32_t level, StoryMapItemContext::MapItemState state) : Level(level), ItemState(state) {}
};

/// A popup for a level of raid locations. Shows its locations and its reward, or the reason why it is locked.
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
