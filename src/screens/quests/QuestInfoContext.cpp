#include "screens/quests/QuestInfoContext.h"

#include "base/Optional.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/BattleResult.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/Message.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MailStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(QuestBodyContext, RefreshableContext,
    FIELD(Text), FIELD(IntroText), FIELD(DescriptionText), FIELD(Steps), FIELD(ProgressText), FIELD(Time),
    FIELD(IsCompleted), FIELD(Icon), FIELD(Progress), FIELD(QuestReward), FIELD(RewardText), FIELD(AvailableRobbery),
    FIELD(ButtonText), FIELD(RaidLocations), METHOD(OnGetRewardClick), METHOD(OnClick))
VANTREL_TYPE(QuestInfoContext, FormContextBase,
    FIELD(Body), FIELD(QuestTransfer), FIELD(Sharing), FIELD(ShowHideButton), METHOD(OnHideButtonClick))

using Quests = QuestWrapper;

/// Returns true if the time for a quest about battles is over and the player hasn't reached its goal. The quest has
/// one of these goals:
/// - An amount of resources, `TargetResources`.
/// - A number of robberies, `InitialRobberyCount`. Here `RobberyCount` is the number of robberies that are done.
/// - Robberies of players with at least `MinDemandedUserLevel`. Here `RobberyCount` is the number still to do.
static bool HasMissedBattleGoal(const UserReadGuard& user, const QuestState& state) {
    const auto battle = state.Find(&QuestCompletion::ByBattle);
    if (!battle || Known(state.TimeDeadline) > user.Normalization().Time()) return false;
    return (battle->TargetResources && battle->GotResources < *battle->TargetResources) ||
           (battle->InitialRobberyCount && battle->RobberyCount < *battle->InitialRobberyCount) ||
           (battle->MinDemandedUserLevel && battle->RobberyCount > 0);
}

/// Returns a text with the number of robberies that the player can still do. If the quest has a limit for robberies,
/// this is the rest of its limit. Returns "" for quests that don't require robberies.
static String GetAvailableRobbery(const UserReadGuard& user, const Quest& quest, const QuestState& state) {
    const auto battle = state.Find(&QuestCompletion::ByBattle);
    if (!battle || !battle->OrderId || *battle->OrderId == TroopsOrderId::Intelligence) return "";
    // Quests with the order `Attack` only require robberies if they belong to the category `Robbery`.
    if (*battle->OrderId == TroopsOrderId::Attack && quest.CategoryId != QuestCategoryId::Robbery) return "";
    // Some quests ask for an amount of resources, which the player must get in a limited number of robberies. Show how
    // many of them are left. For other quests, show how many robberies the player can do at the moment.
    const int32_t count = battle->TargetResources && battle->InitialRobberyCount
                              ? *battle->InitialRobberyCount - battle->RobberyCount
                              : user.Units().RobberyCounter();
    return Format("{0} {1}", Localized("forms-quests-achievement-availableRobebry"), count);
}

static String TimeLeft(const QuestState& state) {
    return FormatHelper::TimeLeft(Quests::LeftTimeToDeadLine(state).value_or(TimeSpan()), DateFormatModes::Full);
}

void QuestBodyContext::Set(const UserRef<QuestState>& quest, QuestType type) {
    _quest = quest;
    _type = type;
    MarkAsDirtyAndResubscribe();
}

/// Subscribes to changes of the quest. While it has a time limit, the remaining time is updated regularly.
void QuestBodyContext::Subscribe(const UserReadGuard& user) {
    const auto& state = _quest.Get(user);
    if (!state) return;
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.Enable(user.Units().OnChanged);  // the number of robberies has changed
    if (_type == QuestType::DynamicMine)
        Subscriber.Enable(user.Experience().OnLevelChanged);  // the rewards depend on the player's level
    if (state->StateId != QuestStateId::Completed && Known(state->TimeDeadline) > user.Normalization().Time())
        Subscriber.EnableOnNormalized(user);
}

void QuestBodyContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (!IsCompleted) Time.Set(TimeLeft(*_quest.Get(user)));
}

/// Returns the raid locations where the player can do the quest. They must have the level that the quest requires. For
/// infestations (`IsFutureLocation`), the quest can require a different level. Returns null if the quest isn't about
/// raid locations, or if any level is allowed.
static List<Ref<RaidLocation>> GetWantedLocations(const UserReadGuard& user,
                                                  const Ref<QuestCompletionRaidLocation>& wanted) {
    constexpr int32_t AnyLevel = -1;
    const auto all = user.Raids().Locations();
    if (!wanted || !all || wanted->MaxDemandedWonLocationLevel == AnyLevel) return nullptr;
    return all.Where([&](const auto& location) {
        const bool isFuture = !location->IsStoryLocation() && location->Type() && location->Type()->IsFutureLocation();
        return !location->Closed && (location->Level == wanted->MaxDemandedWonLocationLevel ||
                                     (isFuture && location->Level == wanted->FutureLocationLevel));
    });
}

/// Returns the type of troops that the quest asks for. Returns null if the quest isn't about troops.
static Ref<const SceneObjectType> GetWantedTroops(const QuestState& state) {
    const auto troops = state.Find(&QuestCompletion::ByTroops);
    return troops ? StaticData::GetObjectType(static_cast<int32_t>(troops->TroopsTypeId)) : nullptr;
}

/// Shows the goal, the progress and the reward of a quest. When the quest has ended, shows another text instead of the
/// goal. There is no reward if the quest has failed.
void QuestBodyContext::Refresh(const UserReadGuard& user) {
    const auto& ref = _quest.Get(user);
    const auto quest = ref ? user.Quests().GetQuestById(ref->QuestId) : nullptr;
    // Don't update the screen while the reward is being collected, because the screen closes afterwards.
    if (!quest || IsBusy) return;
    const auto& state = *ref;
    if (!user.Quests().HasOpenState(state.QuestId))
        return AppViewModel::Forms()->OpenPrevious();  // the quest was closed in the meantime

    const bool isCompleted = state.StateId == QuestStateId::Completed;
    const bool hasFailed = user.Quests().IsFailed(state);
    const bool isLost = hasFailed || (isCompleted && HasMissedBattleGoal(user, state));
    // Other screens then stop pointing to the goal of a quest.
    QuestsUtils::Hints().LastTappedQuest = QuestHints::NoQuest;
    IsCompleted.Set(isCompleted);
    Icon->Set(user, *quest, state);
    Progress->Set(_quest);
    QuestReward->Set(TrophyDataFactory::Get(user, hasFailed ? nullptr : QuestsHelper::GetQuestBonuses(*quest, state),
                                            {.ValueFormatRequired = true}));
    if (isCompleted) {
        Text.Set("");
        IntroText.Set("");
        Steps.Set("");
        Time.Set("");
        AvailableRobbery.Set("");
        DescriptionText.Set(LocalizedText::TextOf(isLost ? quest->OutroText2 : quest->OutroText));
        if (hasFailed && String::IsNullOrEmpty(DescriptionText))
            DescriptionText.Set(QuestsHelper::GetQuestDeadlineTitle(/*isFinished=*/true));
    } else {
        const auto text = QuestsHelper::GetQuestTitle(user, *quest, state, /*useText=*/true);
        Text.Set(String::IsNullOrEmpty(text) ? text : text + ".");
        IntroText.Set(LocalizedText::TextOf(quest->IntroText));
        Steps.Set(QuestsHelper::GetQuestSteps(*quest));
        Time.Set(TimeLeft(state));
        AvailableRobbery.Set(GetAvailableRobbery(user, *quest, state));
        DescriptionText.Set("");
    }
    RewardText.SetLocalizedValue(isLost ? "global-app_ok" : "forms-questInfo-claimReward");
    ProgressText.SetLocalizedValue(ProgressKey(state));
    RaidLocations->Set(user,
                       IsCompleted ? nullptr : GetWantedLocations(user, state.Find(&QuestCompletion::RaidLocation)));
    const auto* button = ButtonKey(state);
    ButtonText.Set(button ? Localized(button) : String(""));
}

/// Returns the key of the text beside the progress bar.
const char* QuestBodyContext::ProgressKey(const QuestState& state) const {
    const auto building = Quests::GetCompletionByBuilding(state);
    const auto troops = state.Find(&QuestCompletion::ByTroops);
    switch (_type) {
    case QuestType::ConstructionBuildings:
        return building && building->CountRequired == 1 ? "forms-questInfo-singleBuildingProgress"
                                                        : "forms-questInfo-fewBuildingsProgress";
    case QuestType::ConstructionTechnologies: return "forms-questInfo-technologyProgress";
    case QuestType::ConstructionTroops:
        return troops && troops->CountRequired == 1 ? "forms-questInfo-trainTroopProgress"
                                                    : "forms-questInfo-commonProgress";
    case QuestType::Ability: return "forms-questInfo-abilityProgress";
    case QuestType::DynamicMine: return "forms-commandCenter-dynamicMine-collected";
    default: return "forms-questInfo-commonProgress";
    }
}

/// Returns the key of the text on the button that opens the required troops, the battle report or the raid locations.
/// Returns null if there is no button.
const char* QuestBodyContext::ButtonKey(const QuestState& state) const {
    if (GetWantedTroops(state)) return "forms-questInfo-aboutTroops";
    if (_type != QuestType::RaidAndSimpleLocations || !state.Find(&QuestCompletion::RaidLocation)) return nullptr;
    if (state.StateId == QuestStateId::Completed) return "forms-questInfo-openvantrelReports";
    // If this screen already lists suitable locations, the player doesn't need the button that leads to the list of all
    // raid locations.
    return RaidLocations->Count() > 0 ? nullptr : "forms-questInfo-openEagleNest";
}

void QuestBodyContext::OnGetRewardClick() {
    if (_quest.IsNull()) return;
    const auto quest = _quest.Get(AppModel::ReadUser());
    ResourcesCapacityHelper::TakeReward(
        quest, DoLater(New<CloseQuestCmd>(quest, nullptr), [] { AppViewModel::Forms()->OpenPreviousSync(); }));
}

/// Opens the troops that the quest requires, the report of the battle that has completed the quest, or the raid
/// locations.
void QuestBodyContext::OnClick() {
    if (_quest.IsNull() || String::IsNullOrEmpty(ButtonText)) return;
    if (const auto troops = GetWantedTroops(*_quest.Get(AppModel::ReadUser())))
        AppViewModel::Forms()->Open(New<UnitInfoState>(troops, UnitSource::NonBuyingSource, TroopsOwnerType::Own));
    else if (IsCompleted)
        OpenReport();
    else
        LocationsHelper::OpenRaids();
}

/// The quest doesn't say which battle has completed it. So this function returns the id of any report about a battle in
/// a raid location of the required level, or 0 if there is none.
static int64_t FindReport(const UserReadGuard& user, const QuestCompletionRaidLocation& wanted) {
    const auto locations = user.Raids().Locations();
    if (!locations) return 0;
    const auto reports = user.Messages().Repository().GetReports(AdviserTypeId::Vantrel);
    for (const auto& location : locations) {
        if (location->Level != wanted.MaxDemandedWonLocationLevel) continue;
        const auto report = reports.FirstOrDefault([&](const auto& message) {
            return message->Body->BattleResult && message->Body->BattleResult->SectorUserId == location->Id;
        });
        if (report) return report->Header->Id;
    }
    return 0;
}

/// Opens the report of a battle that fits the completed quest. If there is none, opens the list of all battle reports.
void QuestBodyContext::OpenReport() {
    const auto user = AppModel::ReadUser();
    const auto wanted = _quest.Get(user)->Find(&QuestCompletion::RaidLocation);
    const int64_t report = wanted ? FindReport(user, *wanted) : 0;
    if (report)
        AppViewModel::Forms()->Open(New<BattleResultState>(report));
    else
        AppViewModel::Forms()->Open(New<MailState>(MailTab::VantrelReports));
}

/// Shows the quest. The player can hide some quests for a while, so these also get a button for this.
void QuestInfoContext::Refresh(const UserReadGuard& user) {
    if (!CurrentState) return;
    const auto& state = CurrentState->QuestState.Get(user);
    const auto quest = state ? user.Quests().GetQuestById(state->QuestId) : nullptr;
    if (!quest) return;
    TitleText.Set(QuestsHelper::GetQuestTitle(user, *quest, *state));
    Body->Set(CurrentState->QuestState, QuestsUtils::GetQuestType(*state, *quest));
    QuestTransfer->Set(user, CurrentState->QuestState);
    ShowHideButton.Set(QuestsHelper::IsQuestCanBeSkipped(*state));
}

/// Hides the quest for a while and returns to the previous screen. To hide it, the client sends the server the
/// completion code `Skipped`.
void QuestInfoContext::OnHideButtonClick() {
    if (!CurrentState || !ShowHideButton) return;
    const auto user = AppModel::ReadUser();
    const auto& state = *CurrentState->QuestState.Get(user);
    if (!QuestsHelper::IsQuestCanBeSkipped(state) || QuestsHelper::IsQuestStateSkipped(state)) return;
    const int64_t param = state.Completions[0]->ByClient->Param;  // tells the server which quest to skip
    New<TryCompleteQuestCmd>(QuestCompletionByClientCode::Skipped, param)->Execute();
    OnBackClick();
}

}
