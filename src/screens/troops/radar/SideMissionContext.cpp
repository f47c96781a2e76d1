#include "screens/troops/radar/SideMissionContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/config/StaticData.h"
#include "model/map/MapPos.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "screens/forms/FormOpener.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(SideMissionFormItemContext, StoryMapItemContext, FIELD(IsClosedQuest))
VANTREL_TYPE(SideMissionContext, FormContextBase,
    FIELD(StepTitle), FIELD(MissionText), FIELD(Description), FIELD(ImageIndex), FIELD(ShowInfo), FIELD(Attacking),
    FIELD(Defensive), FIELD(ShowAttacking), FIELD(ShowDefensive), FIELD(ShowRewards), FIELD(QuestReward),
    FIELD(ShowNextButton), FIELD(ShowRadarButton), FIELD(ShowDescriptionButton), FIELD(ShowCompleteButton),
    FIELD(ShowCloseButton), FIELD(IsUnavailable), FIELD(IsStoryRequired), FIELD(IsLevelUpRequired), FIELD(StoryItem),
    FIELD(LevelUpItem), FIELD(AttackingReward), FIELD(DefensiveReward), METHOD(OnNext), METHOD(OnDescription),
    METHOD(OnRadar), METHOD(OnComplete), METHOD(OnClose))
VANTREL_TYPE(LevelUpMissionContext, PopupContextBase,
    FIELD(Title), FIELD(Description), FIELD(RewardDescription), FIELD(QuestReward), FIELD(Attacking), FIELD(Defensive),
    FIELD(ShowAttacking), FIELD(ShowDefensive))

/// Shows a raid location. Returns false if the location is null, or if its strength isn't a number from 1 to 5.
static bool ShowLocation(const UserReadGuard& user, RaidLocationContext& context, const Ref<RaidLocation>& location) {
    if (!location || location->Strength < 1 || location->Strength > 5) return false;
    context.Set(user, location);
    return true;
}

/// Returns the first location that the player must attack, or null if there is none.
static Ref<RaidLocation> FindAttacking(const List<Ref<RaidLocation>>& locations) {
    return locations.FirstOrDefault(
        [](const auto& location) { return location->Type() && location->Type()->IsAttacking(); });
}

/// Returns the first location that the player must defend, or null if there is none.
static Ref<RaidLocation> FindDefensive(const List<Ref<RaidLocation>>& locations) {
    return locations.FirstOrDefault(
        [](const auto& location) { return location->Type() && !location->Type()->IsAttacking(); });
}

void SideMissionFormItemContext::Refresh(const UserReadGuard& user) {
    StoryMapItemContext::Refresh(user);
    IsClosedQuest.Set(IsStory ? !SideMissionContext::FindQuest(user, StoryId(), StepId()) &&
                                    user.Raids().GetCompletedStep(StoryId()) >= StepId()
                              : State == MapItemState::Closed);
}

/// Returns the story that the player is playing, and a step of it:
/// - If the player has a quest of the main story, returns the step that the quest names.
/// - Otherwise, returns the last completed step of the story that the player can continue. If there is no such story,
///   uses the first story. Stories for troops of the future city don't count.
SideMissionContext::CurrentStory SideMissionContext::GetCurrentStory(const UserReadGuard& user) {
    if (const auto quest = user.Quests().RaidStoryState()) {
        const auto step = quest->Find(&QuestCompletion::RaidLocation);
        if (!step || !step->StoryId || !step->StepId) return {};  // `IsKnown` is false
        return {.StoryId = *step->StoryId, .StepId = *step->StepId, .IsKnown = true};
    }
    const auto story = user.Raids().GetCurrentStory([](const RaidLocationStoryType& each) {
        return each.RaidLocationTypes &&
               each.RaidLocationTypes.Any([](const auto& type) { return !type->IsFutureLocation(); });
    });
    const int32_t firstStoryId = CurrentStory().StoryId;  // the default value
    const int32_t storyId = story ? story->StoryId : firstStoryId;
    return {.StoryId = storyId, .StepId = user.Raids().GetCompletedStep(storyId), .IsKnown = true};
}

Ref<const RaidLocationStoryType> SideMissionContext::FindStory(int32_t storyId) {
    const auto& stories = StaticData::Current()->RaidLocationStoryTypes;
    return stories ? stories.FirstOrDefault([&](const auto& story) { return story->StoryId == storyId; }) : nullptr;
}

List<Ref<RaidLocation>> SideMissionContext::GetLocations(const UserReadGuard& user, int32_t storyId, int32_t stepId) {
    const auto all = user.Raids().Locations();
    if (!all) return List<Ref<RaidLocation>>::New();
    return all.Where([&](const auto& location) {
        return location->StoryInfo && location->StoryInfo->StoryId == storyId && location->StoryInfo->StepId == stepId;
    });
}

Ref<QuestState> SideMissionContext::FindQuest(const UserReadGuard& user, int32_t storyId, int32_t stepId) {
    return user.Quests().OpenedStates().FirstOrDefault([&](const Ref<QuestState>& quest) {
        return quest->Completions && quest->Completions.Any([&](const Ref<QuestCompletion>& each) {
            return each->RaidLocation && each->RaidLocation->StoryId == storyId && each->RaidLocation->StepId == stepId;
        });
    });
}

void SideMissionContext::Open() {
    const auto current = GetCurrentStory(AppModel::ReadUser());
    if (current.IsKnown) AppViewModel::Forms()->Open(New<SideMissionState>(current.StoryId, current.StepId));
}

void SideMissionContext::Initialize(const UserReadGuard& user) {
    const auto quest = FindQuest(user, CurrentState->StoryId, CurrentState->StepId);
    // Each step of a story has a quest. The quest starts when the player opens the step for the first time.
    if (quest && quest->StateId == QuestStateId::New) New<StartQuestCmd>(quest->QuestId)->Execute();
}

/// Selects the page on which the screen starts, and refreshes the screen when the story or its locations change.
void SideMissionContext::Subscribe(const UserReadGuard& user) {
    // Start with the page of the locations while the player still has to win them. Otherwise start with the first page,
    // which also shows the reward.
    if (const auto quest = FindQuest(user, CurrentState->StoryId, CurrentState->StepId))
        CurrentState->DisplayFirstPage = quest->StateId != QuestStateId::InProgress;
    Subscriber.Enable(user.Quests().QuestStateChanged);
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.Enable(user.Raids().LocationsChanged);
    Subscriber.Enable(user.Raids().LocationChanged);
}

/// Shows one step of a story. Each step has a quest, which ends when the player takes its reward:
/// - Before the quest, the step is locked. Shows what the player must win first.
/// - During the quest, the first page shows the text of the story. The second page shows the two locations that the
///   player must win.
/// - After the quest, the first page shows everything.
void SideMissionContext::Refresh(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-sideMission-header");
    const int32_t storyId = CurrentState->StoryId, stepId = CurrentState->StepId;
    const auto story = FindStory(storyId);
    const auto step =
        story ? story->Steps.FirstOrDefault([&](const auto& each) { return each->StepId == stepId; }) : nullptr;
    if (!step) return;
    ImageIndex.Set(stepId);
    StepTitle.Set(LocalizedText::TextOf(step->Name));
    // The player has completed this step after winning both of its locations.
    const bool isWon = user.Raids().GetCompletedStep(storyId) >= stepId;
    const auto quest = FindQuest(user, storyId, stepId);
    IsUnavailable.Set(!quest && !isWon);
    if (IsUnavailable) return ShowLocked(user, *step);
    _quest = UserRef(user, quest);
    if (quest) QuestReward->Set(TrophyDataFactory::Get(user, user.Quests().GetBonuses(*quest, nullptr)));
    const bool isOver = !quest;  // the player has taken the reward
    if (isOver) CurrentState->DisplayFirstPage = true;
    const bool isFirstPage = CurrentState->DisplayFirstPage;
    ShowInfo.Set(isFirstPage);
    ShowRewards.Set(quest && QuestReward->Count() > 0 && (!isFirstPage || isWon));
    ShowCloseButton.Set(isOver);
    ShowNextButton.Set(isFirstPage && !isWon);
    ShowCompleteButton.Set(isFirstPage && isWon && quest);
    ShowRadarButton.Set(!isFirstPage);
    ShowDescriptionButton.Set(!isFirstPage);
    MissionText.Set(LocalizedText::TextOf(isOver ? step->Outro : step->Intro));
    ShowLocations(user, !isFirstPage || isOver);
}

/// Shows the two locations where the player has to fight, and says whether one of them is still open. Hides them if
/// `showLocations` is false.
void SideMissionContext::ShowLocations(const UserReadGuard& user, bool showLocations) {
    const auto locations = GetLocations(user, CurrentState->StoryId, CurrentState->StepId);
    ShowAttacking.Set(showLocations && ShowLocation(user, *Attacking, FindAttacking(locations)));
    ShowDefensive.Set(showLocations && ShowLocation(user, *Defensive, FindDefensive(locations)));
    const bool isAnyOpen = (ShowAttacking && !Attacking->Closed) || (ShowDefensive && !Defensive->Closed);
    if (showLocations)
        Description.SetLocalizedValue(isAnyOpen ? "forms-sideMission-descriptionText"
                                                : "forms-sideMission-completedQuest");
    else
        Description.Set("");
}

/// Shows what the player must win before this step opens: the previous step of the story, and raid locations of the
/// level `requiredLevel`. Also shows the rewards of the step's two locations.
void SideMissionContext::ShowLocked(const UserReadGuard& user, const RaidLocationStoryTypeStep& step) {
    for (auto* hidden : {&ShowInfo, &ShowAttacking, &ShowDefensive, &ShowRewards, &ShowNextButton, &ShowRadarButton,
                         &ShowDescriptionButton, &ShowCompleteButton})
        hidden->Set(false);
    ShowCloseButton.Set(true);
    Description.SetLocalizedValue("forms-sideMission-lockedDescription");
    const int32_t requiredLevel = step.StartLevel - 1;
    IsStoryRequired.Set(step.StepId > 1);
    if (IsStoryRequired) {
        const int32_t previousStepId = step.StepId - 1;
        const auto previousStep = FindStory(CurrentState->StoryId)->Steps.FirstOrDefault([&](const auto& each) {
            return each->StepId == previousStepId;
        });
        StoryItem->Set({.Level = requiredLevel,
                        .StoryId = CurrentState->StoryId,
                        .StepId = previousStepId,
                        .Name = LocalizedText::TextOf((previousStep ? *previousStep : step).Name)});
    }
    IsLevelUpRequired.Set(requiredLevel > 0);
    if (IsLevelUpRequired) LevelUpItem->Set({.Level = requiredLevel, .Index = requiredLevel});
    AttackingReward->Set(TrophyDataFactory::Get(user, step.AttackingLocationBonus));
    DefensiveReward->Set(TrophyDataFactory::Get(user, step.DefensiveLocationBonus));
}

void SideMissionContext::ShowPage(bool first) {
    CurrentState->DisplayFirstPage = first;
    MarkAsDirty();
}

/// Opens the radar's list of raid locations. If all locations of the story are future locations, opens the list of
/// future locations instead.
void SideMissionContext::OnRadar() {
    const auto opener = Service<IFormOpener>();
    const bool isFuture = FindStory(CurrentState->StoryId)->RaidLocationTypes.All(&RaidLocationType::IsFutureLocation);
    isFuture ? opener->OpenFutureInfestations() : opener->OpenRaidLocations();
}

/// Takes the reward of the completed step. If the step's quest hasn't started yet, starts the quest first, because a
/// quest that hasn't started gives no reward.
void SideMissionContext::OnComplete() {
    const auto quest = _quest.Get(AppModel::ReadUser());
    if (!quest) return;
    if (quest->StateId != QuestStateId::New)
        return ResourcesCapacityHelper::TakeReward(
            quest, DoLater(New<CloseQuestCmd>(quest, nullptr), [] { AppViewModel::Forms()->Leave(); }));
    // Usually, the quest has started when this screen opened. Start it here in case that has failed. If the quest has
    // already started, this command fails without any harm.
    New<StartQuestCmd>(quest->QuestId)
        ->BlockUi()
        ->IfOver([self = Ref(this)] {
            if (!self->Enabled() || !AppModel::IsActive()) return;
            const auto begun = self->_quest.Get(AppModel::ReadUser());
            if (begun && begun->StateId != QuestStateId::New) self->OnComplete();
        })
        ->Execute();
}

/// Closes this screen. The player may have opened this step from the screen of another step. Skips such screens, so
/// that the player doesn't see them again.
void SideMissionContext::OnClose() {
    for (auto previous = AppViewModel::Forms()->PreviousForm();
         previous && previous->Type() == FormType::SideMissionForm; previous = AppViewModel::Forms()->PreviousForm())
        AppViewModel::Forms()->RemovePreviousSync();
    AppViewModel::Forms()->OpenPrevious();
}

/// Returns a text that explains why the player can't play this level of raid locations yet.
static String GetLockReason(const UserReadGuard& user, int32_t level) {
    const bool isNextLevel = level == user.Raids().MaxWonLevel() + 1;
    if (level == 1 && !user.MapPos()) return Localized("popup-lockedStoryLocation-userNotOnMap");
    if (!isNextLevel) return Localized("popup-lockedStoryLocation-description", level - 1);
    return Localized(user.Raids().IsLocationsLimitExceeded() ? "popup-lockedStoryLocation-dailyLocationsLimitReached"
                                                             : "popup-lockedStoryLocation-destroyAllRaids");
}

/// Shows a level of raid locations. If the player can play it now, shows its locations and its reward. Otherwise shows
/// that it is completed or why it is locked.
void LevelUpMissionContext::Set() {
    using enum StoryMapItemContext::MapItemState;
    const auto user = AppModel::ReadUser();
    const auto state = CurrentState();
    Title.SetLocalizedValue("popup-levelUpMission-levelText", state->Level);
    RewardDescription.Set("");
    QuestReward->Clear();
    ShowAttacking.Set(false);
    ShowDefensive.Set(false);
    if (state->ItemState == Closed) Description.SetLocalizedValue("popup-closedLocation-description", state->Level);
    if (state->ItemState == Opened) ShowOpened(user);
    if (state->ItemState != Unavailable) return;
    Description.Set(GetLockReason(user, state->Level));
    RewardDescription.SetLocalizedValue("popup-storyMission-unvailableMission-rewardDescription");
}

/// Returns true if the player hasn't taken the reward of an earlier quest about raid locations yet. The next quest
/// starts only after the player has taken this reward.
static bool HasRaidReward(const UserReadGuard& user) {
    return user.Quests().GetCompletedQuests().Any(
        [](const auto& state) { return static_cast<bool>(state->Find(&QuestCompletion::RaidLocation)); });
}

/// Shows the open locations of this level, one to attack and one to defend, and the reward for winning them. If the
/// player hasn't taken the reward of an earlier quest yet, asks the player to take it first.
void LevelUpMissionContext::ShowOpened(const UserReadGuard& user) {
    Description.SetLocalizedValue("popup-levelUpMission-description");
    const auto openLocations = user.Raids().Locations().Where(
        [&](const auto& location) { return location->Level == CurrentState()->Level && !location->Closed; });
    ShowAttacking.Set(ShowLocation(user, *Attacking, FindAttacking(openLocations)));
    ShowDefensive.Set(ShowLocation(user, *Defensive, FindDefensive(openLocations)));
    const auto quest = user.Quests().GetRaidLocationState();
    if (!quest) {
        if (HasRaidReward(user)) RewardDescription.SetLocalizedValue("popup-storyMission-takePreviousReward");
        return;
    }
    RewardDescription.SetLocalizedValue("popup-storyMission-openedMission-rewardDescription");
    QuestReward->Set(TrophyDataFactory::Get(user, user.Quests().GetBonuses(*quest, nullptr)));
}

}
