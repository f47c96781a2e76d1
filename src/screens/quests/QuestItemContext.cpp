#include "screens/quests/QuestItemContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/SceneObjectType.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "screens/forms/QuestStates.h"
#include "screens/quests/QuestItemHelper.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(QuestIconContext, Context, FIELD(GeneralIconTypeId), FIELD(IconIndex), FIELD(Level), FIELD(CategoryIconId))
VANTREL_TYPE(QuestItemContext, RefreshableContext,
    FIELD(QuestPrototypeId), FIELD(Title), FIELD(DeadlineTimeTitle), FIELD(DeadlineTimeValue), FIELD(ButtonText),
    FIELD(IsTemporary), FIELD(IsCompleted), FIELD(IsFailed), FIELD(IsHighlightedQuest), FIELD(IsWizardTarget),
    FIELD(Icon), FIELD(Progress), FIELD(QuestTransfer), FIELD(RewardsList), METHOD(Click), METHOD(OnOpenQuestInfo),
    METHOD(OnClaimReward))

/// Selects the picture in the icon of the quest. If the quest requires a building, a technology or troops, the icon
/// shows this object. Each quest about generals has a picture of its own. For all other quests, the picture depends on
/// what the player must do.
void QuestIconContext::Set(const UserReadGuard& user, const Quest& quest, const QuestState& state) {
    using enum QuestGeneralIconTypes;
    const auto show = [this](QuestGeneralIconTypes kind, int32_t index) {
        GeneralIconTypeId.Set(kind);
        IconIndex.Set(index);
    };
    const auto building = QuestWrapper::GetCompletionByBuilding(state);
    Level.Set(building ? building->Level : 0);
    CategoryIconId.Set(QuestItemHelper::GetQuestCategoryIconType(quest, state));
    if (QuestsUtils::GetQuestType(state, quest) == QuestType::Generals) {
        show(Generals, state.PrototypeId);
    } else if (const auto requiredType = QuestsHelper::GetRequiredSot(user, state)) {
        if (requiredType->IsTechnology())
            show(Technology, requiredType->Id);
        else
            show(requiredType->IsTroop() ? Troops : Building, requiredType->Id);
    } else if (const auto ability = state.Find(&QuestCompletion::ByAbility)) {
        show(DragonAbility, ability->AbilityId);
    } else if (state.Find(&QuestCompletion::DynamicMine)) {
        show(DynamicMine, 0);
    } else {
        const auto stats = state.Find(&QuestCompletion::ByStats);
        show(Achievement, stats ? static_cast<int32_t>(stats->StatsTypeId) : state.PrototypeId);
    }
}

/// Shows a quest with its progress, deadline and reward. A failed quest has no reward, and its button only removes it.
void QuestItemContext::Set(const UserReadGuard& user, const Params& params) {
    _params = params;
    const auto& state = params.Quest.Get(user);
    const auto quest = state ? user.Quests().GetQuestById(state->QuestId) : nullptr;
    if (!quest) return;
    QuestPrototypeId.Set(state->PrototypeId);
    IsCompleted.Set(state->StateId == QuestStateId::Completed);
    IsFailed.Set(user.Quests().IsFailed(*state));
    // Two kinds of quests stand out in the list: the quest to finish the whole tutorial, and the quests of a story. A
    // story is a series of raid locations, and each quest asks the player to win the next step.
    IsHighlightedQuest.Set(state->PrototypeId == FluentQuestId::FinishAllTutorial ||
                           quest->CategoryId == QuestCategoryId::RaidStory);
    Title.Set(QuestsHelper::GetQuestTitle(user, *quest, *state));
    ButtonText.SetLocalizedValue(IsFailed ? "forms-questsForm-questItem-failedQuest-buttonText"
                                          : "forms-questsForm-questItem-claimReward");
    ShowDeadline(*state);
    Icon->Set(user, *quest, *state);
    Progress->Set(params.Quest);
    QuestTransfer->Set(user, params.Quest);
    if (IsFailed)
        RewardsList->Clear();
    else
        RewardsList->Set(
            TrophyDataFactory::Get(user, QuestsHelper::GetQuestBonuses(*quest, *state), {.ValueFormatRequired = true}));
    MarkAsDirtyAndResubscribe();
}

void QuestItemContext::Subscribe(const UserReadGuard& user) {
    if (IsTemporary && !IsFailed) Subscriber.EnableOnNormalized(user);
}

/// Shows the time until the quest ends, or that the time is over. Completed quests and quests without a time limit show
/// nothing.
void QuestItemContext::ShowDeadline(const QuestState& state) {
    const auto left = QuestWrapper::LeftTimeToDeadLine(state);
    const bool isSuccessful = IsCompleted && !IsFailed;
    IsTemporary.Set(left && !isSuccessful);
    const bool isOver = IsFailed || (left && *left <= TimeSpan());
    DeadlineTimeTitle.Set(QuestsHelper::GetQuestDeadlineTitle(isOver));
    DeadlineTimeValue.Set(left && !isOver ? FormatHelper::GetDateTimeString(*left, DateFormatModes::Full) : String(""));
}

void QuestItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    ShowDeadline(*_params.Quest.Get(user));
}

void QuestItemContext::Click() {
    if (_params.Quest.IsNull() || IsCompleted) return;
    if (QuestPrototypeId == FluentQuestId::CreateOrvandiId || QuestPrototypeId == FluentQuestId::CreateFacebookId)
        OnOpenQuestInfo();  // show the explanation of these quests first
    else
        QuestTransfer->ClickTransferAndRaiseEvent();
}

void QuestItemContext::OnOpenQuestInfo() {
    if (_params.Quest.IsNull() || IsFailed) return;
    if (!QuestTransferBaseContext::OpenStoryStep(*_params.Quest.Get(AppModel::ReadUser())))
        AppViewModel::Forms()->Open(New<QuestInfoState>(_params.Quest));
}

void QuestItemContext::OnClaimReward() {
    if (_params.Quest.IsNull() || !_params.Claims) return;
    const auto state = _params.Quest.Get(AppModel::ReadUser());
    ResourcesCapacityHelper::TakeReward(state, [claims = _params.Claims, state] { claims->AddQuest(state, nullptr); });
}

}
