#include "screens/quests/QuestsContext.h"

#include "base/Register.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "screens/forms/FormOpener.h"
#include "screens/quests/QuestsFilterHelper.h"

namespace vantrel {

VANTREL_TYPE(QuestsGroupContext, Context,
    FIELD(GroupTypeTitle), FIELD(Kind), FIELD(IsOpened), FIELD(HasQuests), FIELD(Quests), METHOD(OnOpenGroup))
VANTREL_TYPE(QuestsContext, FormContextBase,
    FIELD(Completed), FIELD(RecommendedQuest), FIELD(HasRecommendedQuest), FIELD(QuestsCollection),
    FIELD(TutorialCompleted), FIELD(IsEmpty), METHOD(OnOpenDailyQuests))

void QuestsGroupContext::Set(const UserReadGuard& user, const QuestsFilterHelper::Group& group,
                             const Ref<CloseQuestContext>& claims) {
    Kind.Set(group.Id);
    GroupTypeTitle.Set(QuestItemHelper::GetQuestGroupTitle(group.Id));
    HasQuests.Set(group.Quests.Count() > 0);
    Quests->Set(user, group.Quests.Select([&](const auto& state) {
        return QuestItemContext::Params{UserRef(user, state), claims};
    }));
}

void QuestsContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-questsForm-headerTitle");
    Completed->IsOpened.Set(true);
}

void QuestsContext::OnEnabled() {
    _claims = New<CloseQuestContext>(Action<>(this, &QuestsContext::OnClaimsAnswered));
    _notYetRecommended = 0;
    _isRewardWaiting = false;
}
void QuestsContext::OnDisabled() { _claims->Flush(); }

void QuestsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Quests().QuestStateChanged);
    Subscriber.Enable(user.Quests().StatesChanged);
}

/// Sends the collected rewards to the server after the current refresh, because a refresh may only read the player's
/// state.
void QuestsContext::SendClaims() {
    MainThread::Enqueue("QuestsContext.SendClaims", [claims = _claims] { claims->Flush(); });
}

/// Beginners get a new quest only after the server knows that they have collected the rewards of the earlier quests.
/// Usually, the screen sends the collected rewards when it closes. If the player has just collected the last reward of
/// a quest before `recommended`, this function sends them immediately.
void QuestsContext::SendEarlierRewards(const UserReadGuard& user, const QuestState& recommended) {
    const bool isRewardWaiting = QuestsFilterHelper::IsEarlierRewardWaiting(user, recommended);
    // The new quest will come before `recommended`, so don't recommend `recommended` yet.
    if (isRewardWaiting) _notYetRecommended = recommended.QuestId;
    const bool wasRewardWaiting = std::exchange(_isRewardWaiting, isRewardWaiting);
    const bool isJustCollected = wasRewardWaiting && !isRewardWaiting;
    if (isJustCollected) SendClaims();
}

/// Called when the server has answered. If a new quest comes before the others, it has arrived now. So recommend a
/// quest again, even if it is the same one as before.
void QuestsContext::OnClaimsAnswered() {
    _notYetRecommended = 0;
    MarkAsDirty();
}

/// Shows the recommended quest, the completed quests and all other quests, in this order. Shows no recommended quest to
/// beginners who must first collect earlier rewards.
void QuestsContext::Refresh(const UserReadGuard& user) {
    auto recommended = user.Quests().GetRecommendedQuest();
    if (recommended) SendEarlierRewards(user, *recommended);
    const bool mustCollectFirst = recommended && recommended->QuestId == _notYetRecommended;
    if (mustCollectFirst) recommended = nullptr;
    HasRecommendedQuest.Set(recommended != nullptr);
    if (recommended) RecommendedQuest->Set(user, {UserRef(user, recommended), nullptr});

    auto groups = QuestsFilterHelper::GetSortedQuestsList(user, recommended);
    const bool hasQuests = recommended || groups.Any([](const auto& group) { return group.Quests.Count() > 0; });
    // When the server knows that the last rewards were collected, it may send new quests.
    const bool canGetQuests = !_claims->IsAnswered();
    if (!hasQuests && canGetQuests) SendClaims();
    IsEmpty.Set(!hasQuests && !canGetQuests);
    // The first group contains the completed quests.
    Completed->Set(user, groups[0], _claims);
    groups.RemoveAt(0);
    QuestsCollection->Fill<QuestsGroupContext>(
        groups, [&](QuestsGroupContext& context, const auto& group) { context.Set(user, group, _claims); });
    OpenFirstGroup();
    ShowWizardTarget();
    const auto finishTutorial = user.Quests().GetStateByPrototype(FluentQuestId::FinishAllTutorial);
    TutorialCompleted.Set(finishTutorial && finishTutorial->StateId == QuestStateId::Completed);
}

/// Expands the first group with open quests. When its quests are done, expands the next group. Never collapses a group,
/// because only the player does that.
void QuestsContext::OpenFirstGroup() {
    int32_t firstGroup = 0;
    while (firstGroup < QuestsCollection->Count() && !(*QuestsCollection)[firstGroup]->HasQuests) ++firstGroup;
    const int32_t previousFirstGroup = std::exchange(_firstGroup, firstGroup);
    if (previousFirstGroup != firstGroup && firstGroup < QuestsCollection->Count())
        (*QuestsCollection)[firstGroup]->IsOpened.Set(true);
}

/// Marks the quests to which the tutorial points: the recommended quest, and one of the completed quests, so that the
/// player collects its reward.
void QuestsContext::ShowWizardTarget() {
    // There is only one recommended quest.
    RecommendedQuest->IsWizardTarget.Set(
        HasRecommendedQuest &&
        QuestsFilterHelper::IsWizardTarget(RecommendedQuest->QuestPrototypeId, /*isFirst=*/true));
    const auto& completed = *Completed->Quests;
    bool isFound = false;
    for (int32_t i = 0; i < completed.Count(); ++i) {
        const bool isTarget = !isFound && QuestsFilterHelper::IsWizardTarget(completed[i]->QuestPrototypeId, i == 0);
        completed[i]->IsWizardTarget.Set(isTarget);
        isFound |= isTarget;
    }
}

void QuestsContext::OnOpenDailyQuests() { Service<IFormOpener>()->OpenDailyQuestsForm(); }

}
