#include "screens/troops/radar/SideMissionContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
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
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IFormManager.h"
#include "screens/forms/FormOpener.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(SideMissionFormItemContext, StoryMapItemContext, nullptr, FIELD(IsClosedQuest))
VANTREL_TYPE(SideMissionContext, FormContextBase, nullptr,
    FIELD(StepTitle), FIELD(MissionText), FIELD(Description), FIELD(ImageIndex), FIELD(ShowInfo), FIELD(Attacking),
    FIELD(Defensive), FIELD(ShowAttacking), FIELD(ShowDefensive), FIELD(ShowRewards), FIELD(QuestReward),
    FIELD(ShowNextButton), FIELD(ShowRadarButton), FIELD(ShowDescriptionButton), FIELD(ShowCompleteButton),
    FIELD(ShowCloseButton), FIELD(IsUnavailable), FIELD(IsStoryRequired), FIELD(IsLevelUpRequired), FIELD(StoryItem),
    FIELD(LevelUpItem), FIELD(AttackingReward), FIELD(DefensiveReward), METHOD(OnNext), METHOD(OnDescription),
    METHOD(OnRadar), METHOD(OnComplete), METHOD(OnClose))
VANTREL_TYPE(LevelUpMissionContext, PopupContextBase, nullptr,
    FIELD(Title), FIELD(Description), FIELD(RewardDescription), FIELD(QuestReward), FIELD(Attacking), FIELD(Defensive),
    FIELD(ShowAttacking), FIELD(ShowDefensive))

/// Shows a raid location. Returns false if its strength is invalid.
static bool ShowLocation(const UserReadGuard& user, RaidLocationContext& context, const Ref<RaidLocation>& location) {
    if (!location || location->Strength < 1 || location->Strength > 5) return false;
    context.Set(user, location);
    return true;
}

static Ref<RaidLocation> FindOfKind(const List<Ref<RaidLocation>>& locations, bool isAttacking) {
    return locations.FirstOrDefault([&](const auto& each) {
        return each->Type() && each->Type()->IsAttacking() == isAttacking;
    });
}

void SideMissionFormItemContext::Refresh(const UserReadGuard& user) {
    StoryMapItemContext::Refresh(user);
    IsClosedQuest.Set(IsStory ? !SideMissionContext::FindQuest(user, StoryId(), StepId()) &&
                                    user.Raids().GetCompletedStep(StoryId()) >= StepId()
                              : State == static_cast<int32_t>(MapItemState::Closed));
}

/// Returns the story and the step that the player has reached.
SideMissionContext::CurrentStory SideMissionContext::GetCurrentStory(const UserReadGuard& user) {
    CurrentStory current;
    if (const auto quest = user.Quests().RaidStoryState()) {
        const auto step = QuestWrapperReadOnly::GetCompletionByRaidLocation(*quest);
        return step && step->StoryId && step->StepId ? CurrentStory{*step->StoryId, *step->StepId, true} : current;
    }
    const auto story = user.Raids().GetCurrentStory([](const RaidLocationStoryType& each) {
        return each.RaidLocationTypes &&
               each.RaidLocationTypes.Any([](const auto& type) { return !type->IsFutureLocation(); });
    });
    if (story) current.StoryId = story->StoryId;
    return {current.StoryId, user.Raids().GetCompletedStep(current.StoryId), true};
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
    const auto current = GetCurrentStory(AppModel::ReadUserOrUseCurrent());
    if (current.IsKnown)
        AppViewModel::Forms()->Open(FormType::SideMissionForm, New<SideMissionState>(current.StoryId, current.StepId));
}

void SideMissionContext::Initialize(const UserReadGuard& user) {
    const auto quest = FindQuest(user, CurrentState->StoryId, CurrentState->StepId);
    // Opening a mission starts it.
    if (quest && quest->StateId == QuestStateId::New) New<StartQuestCmd>(quest->QuestId)->Execute();
}

void SideMissionContext::Subscribe(const UserReadGuard& user) {
    // After the battle, show the player what they have won.
    if (const auto quest = FindQuest(user, CurrentState->StoryId, CurrentState->StepId))
        CurrentState->DisplayFirstPage = quest->StateId != QuestStateId::InProgress;
    Subscriber.Enable(user.Quests().QuestStateChanged);
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.Enable(user.Raids().LocationsChanged);
    Subscriber.Enable(user.Raids().LocationChanged);
}

/// Shows a mission of a story: first its text, then the locations where the player has to fight.
void SideMissionContext::Refresh(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-sideMission-header");
    const auto& [storyId, stepId] = std::pair(CurrentState->StoryId, CurrentState->StepId);
    const auto story = FindStory(storyId);
    const auto step =
        story ? story->Steps.FirstOrDefault([id = stepId](const auto& each) { return each->StepId == id; }) : nullptr;
    if (!step) return;
    ImageIndex.Set(stepId);
    StepTitle.Set(LocalizedText::TextOf(step->Name));
    const bool isWon = user.Raids().GetCompletedStep(storyId) >= stepId;
    const auto quest = FindQuest(user, storyId, stepId);
    IsUnavailable.Set(!quest && !isWon);
    if (IsUnavailable) return ShowLocked(user, *step);
    _quest = UserRef(user, quest);
    if (quest) QuestReward->Set(TrophyDataFactory::Get(user, user.Quests().GetBonuses(*quest, nullptr)));
    const bool isOver = !quest;
    const bool isFirstPage = CurrentState->DisplayFirstPage |= isOver;
    ShowInfo.Set(isFirstPage);
    ShowRewards.Set(quest && QuestReward->Count() > 0 && (!isFirstPage || isWon));
    ShowCloseButton.Set(isOver);
    ShowNextButton.Set(isFirstPage && !isWon);
    ShowCompleteButton.Set(isFirstPage && isWon && quest);
    ShowRadarButton.Set(!isFirstPage);
    ShowDescriptionButton.Set(!isFirstPage);
    const bool showsLocations = !isFirstPage || isOver;
    const auto locations = GetLocations(user, storyId, stepId);
    ShowAttacking.Set(showsLocations && ShowLocation(user, *Attacking, FindOfKind(locations, true)));
    ShowDefensive.Set(showsLocations && ShowLocation(user, *Defensive, FindOfKind(locations, false)));
    if (showsLocations)
        Description.SetLocalizedValue(
            (ShowAttacking && !Attacking->Closed) || (ShowDefensive && !Defensive->Closed)
                ? "forms-sideMission-descriptionText"
                : "forms-sideMission-completedQuest");
    else
        Description.Set("");
    MissionText.Set(LocalizedText::TextOf(isOver ? step->Outro : step->Intro));
}

/// Explains what the player has to do before this mission opens, and which rewards it has.
void SideMissionContext::ShowLocked(const UserReadGuard& user, const RaidLocationStoryTypeStep& step) {
    for (auto* shown : {&ShowInfo, &ShowAttacking, &ShowDefensive, &ShowRewards, &ShowNextButton, &ShowRadarButton,
                        &ShowDescriptionButton, &ShowCompleteButton})
        shown->Set(false);
    ShowCloseButton.Set(true);
    Description.SetLocalizedValue("forms-sideMission-lockedDescription");
    IsStoryRequired.Set(step.StepId > 1);
    if (IsStoryRequired) {
        const auto before = FindStory(CurrentState->StoryId)->Steps.FirstOrDefault([&](const auto& each) {
            return each->StepId == step.StepId - 1;
        });
        StoryItem->Set({.Level = step.StartLevel - 1, .StoryId = CurrentState->StoryId, .StepId = step.StepId - 1,
                        .Name = LocalizedText::TextOf((before ? *before : step).Name)});
    }
    IsLevelUpRequired.Set(step.StartLevel > 1);
    if (IsLevelUpRequired) LevelUpItem->Set({.Level = step.StartLevel - 1, .Index = step.StartLevel - 1});
    AttackingReward->Set(TrophyDataFactory::Get(user, step.AttackingLocationBonus));
    DefensiveReward->Set(TrophyDataFactory::Get(user, step.DefensiveLocationBonus));
}

void SideMissionContext::ShowPage(bool first) {
    CurrentState->DisplayFirstPage = first;
    MarkAsDirty();
}

void SideMissionContext::OnRadar() {
    const auto opener = AppViewModelOf<IFormOpener>::Impl();
    const bool isFuture = FindStory(CurrentState->StoryId)->RaidLocationTypes.All(&RaidLocationType::IsFutureLocation);
    isFuture ? opener->OpenFutureInfestations() : opener->OpenRaidLocations();
}

/// Takes the reward of the finished mission. A mission that hasn't begun yet is started first.
void SideMissionContext::OnComplete() {
    const auto quest = _quest.Get(AppModel::ReadUserOrUseCurrent());
    if (!quest) return;
    if (quest->StateId != QuestStateId::New)
        return ResourcesCapacityHelper::TakeReward(
            quest, Agreed(New<CloseQuestCmd>(quest, nullptr), [] { AppViewModel::Forms()->Leave(); }));
    // The mission couldn't be started when this screen opened, or the server hasn't answered yet. In the second case,
    // this command fails, but the mission has started.
    New<StartQuestCmd>(quest->QuestId)
        ->BlockUi()
        ->IfOver([self = Ref(this)] {
            if (!self->Enabled() || !AppModel::IsActive()) return;
            const auto begun = self->_quest.Get(AppModel::ReadUserOrUseCurrent());
            if (begun && begun->StateId != QuestStateId::New) self->OnComplete();
        })
        ->Execute();
}

/// Closes all missions that the player has opened one after the other.
void SideMissionContext::OnClose() {
    for (auto previous = AppViewModel::Forms()->PreviousForm();
         previous && previous->Type() == FormType::SideMissionForm; previous = AppViewModel::Forms()->PreviousForm())
        AppViewModel::Forms()->RemovePreviousSync();
    AppViewModel::Forms()->OpenPrevious();
}

static String GetLockReason(const UserReadGuard& user, int32_t level) {
    if (level == 1 && !user.MapPos()) return Localized("popup-lockedStoryLocation-userNotOnMap");
    if (level != user.Raids().MaxWonLevel() + 1) return Localized("popup-lockedStoryLocation-description", level - 1);
    return Localized(user.Raids().IsLocationsLimitExceeded() ? "popup-lockedStoryLocation-dailyLocationsLimitReached"
                                                             : "popup-lockedStoryLocation-destroyAllRaids");
}

/// Shows a mission that raises the level of raid locations: done, open or still locked.
void LevelUpMissionContext::Set() {
    using enum StoryMapItemContext::MapItemState;
    const auto user = AppModel::ReadUserOrUseCurrent();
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

/// Returns true if a reward waits for the player. The next quest of this kind starts after it is taken.
static bool HasRaidReward(const UserReadGuard& user) {
    return user.Quests().GetCompletedQuests().Any([](const auto& state) {
        return static_cast<bool>(QuestWrapperReadOnly::GetCompletionByRaidLocation(*state));
    });
}

/// Shows the open locations of this level and the reward for winning them.
void LevelUpMissionContext::ShowOpened(const UserReadGuard& user) {
    Description.SetLocalizedValue("popup-levelUpMission-description");
    const auto open = user.Raids().Locations().Where(
        [&](const auto& each) { return each->Level == CurrentState()->Level && !each->Closed; });
    ShowAttacking.Set(ShowLocation(user, *Attacking, FindOfKind(open, true)));
    ShowDefensive.Set(ShowLocation(user, *Defensive, FindOfKind(open, false)));
    const auto quest = user.Quests().GetRaidLocactionState();
    if (!quest) {
        if (HasRaidReward(user)) RewardDescription.SetLocalizedValue("popup-storyMission-takePreviousReward");
        return;
    }
    RewardDescription.SetLocalizedValue("popup-storyMission-openedMission-rewardDescription");
    QuestReward->Set(TrophyDataFactory::Get(user, user.Quests().GetBonuses(*quest, nullptr)));
}

}
