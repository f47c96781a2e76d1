#include "screens/quests/QuestsContext.h"

#include "base/Register.h"
#include "core/MainThread.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/CloseQuestCommands.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "screens/quests/QuestsFilterHelper.h"

namespace vantrel {

VANTREL_TYPE(QuestsGroupContext, SimpleContext, "Assets.Mobile.ViewModel.Base.Forms.Quests.QuestsGroupContext",
    FIELD(GroupTypeTitle), FIELD(IsOpened), FIELD(HasQuests), FIELD(Quests), METHOD(OnOpenGroup))
VANTREL_TYPE(QuestsContext, FormContextBase, "Assets.Mobile.ViewModel.Base.Forms.Quests.QuestsContext",
    FIELD(RecommendedQuest), FIELD(HasRecommendedQuest), FIELD(QuestsCollection), FIELD(TutorialCompleted))

void QuestsGroupContext::Set(const UserReadGuard& user, const List<Ref<QuestState>>& quests,
                             const Ref<CloseQuestContext>& claims) {
    HasQuests.Set(quests.Count() > 0);
    Quests->Set(user, quests.Select([&](const auto& state) {
        return QuestItemContext::Params{UserRef(user, state), claims};
    }));
}

void QuestsContext::Initialize(const UserReadGuard&) { TitleText.SetLocalizedValue("forms-questsForm-headerTitle"); }

void QuestsContext::OnEnabled() {
    _claims = New<CloseQuestContext>();
    _notYetRecommended = 0;
    _isRewardWaiting = false;
}
void QuestsContext::OnDisabled() { _claims->Flush(); }

void QuestsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Quests().QuestStateChanged);
    Subscriber.Enable(user.Quests().StatesChanged);
}

/// A beginner must first collect the rewards of the quests that come before `recommended`. When the last of them is
/// collected, sends the collected rewards to the server, which then recommends another quest.
void QuestsContext::SendEarlierRewards(const UserReadGuard& user, const QuestState& recommended) {
    const bool isRewardWaiting = QuestsFilterHelper::IsEarlierRewardWaiting(user, recommended);
    // While an earlier reward is waiting, hide this recommendation. The server recommends another quest afterwards.
    if (isRewardWaiting) _notYetRecommended = recommended.QuestId;
    const bool wasRewardWaiting = std::exchange(_isRewardWaiting, isRewardWaiting);
    const bool isJustCollected = wasRewardWaiting && !isRewardWaiting;
    if (isJustCollected)
        MainThread::Enqueue("QuestsContext.SendClaims", [claims = _claims] { claims->Flush(); });
}

/// Shows the recommended quest and, below it, all other quests in groups.
void QuestsContext::Refresh(const UserReadGuard& user) {
    auto recommended = user.Quests().GetRecommendedQuest();
    if (recommended) SendEarlierRewards(user, *recommended);
    const bool mustCollectFirst = recommended && recommended->QuestId == _notYetRecommended;
    if (mustCollectFirst) recommended = nullptr;
    HasRecommendedQuest.Set(recommended != nullptr);
    if (recommended) RecommendedQuest->Set(user, {UserRef(user, recommended), nullptr});

    const auto groups = QuestsFilterHelper::GetSortedQuestsList(user, recommended);
    constexpr bool Appends = false;
    QuestsCollection->Fill<QuestsGroupContext>(groups, Appends, [&](QuestsGroupContext& context, const auto& group) {
        context.GroupTypeTitle.Set(QuestItemHelper::GetQuestGroupTitle(group.Id));
        context.Set(user, group.Quests, _claims);
    });
    OpenFirstGroups();
    ShowWizardTarget();
    const auto last = user.Quests().GetStateByPrototype(FluentQuestId::FinishAllTutorial);
    TutorialCompleted.Set(last && last->StateId == QuestStateId::Completed);
}

/// Called at each refresh. The first time, expands the group with rewards and the first group with unfinished quests.
/// When all unfinished quests of this second group are done, expands the next group. Other groups stay as the player
/// has left them.
void QuestsContext::OpenFirstGroups() {
    // Group 0 contains the completed quests, so start after it.
    int32_t first = 1;
    while (first < QuestsCollection->Count() && !(*QuestsCollection)[first]->HasQuests) ++first;
    const int32_t previous = std::exchange(_firstGroup, first);
    const bool isFirstRefresh = previous == 0;
    if (isFirstRefresh) (*QuestsCollection)[0]->IsOpened.Set(true);
    if (previous != first && first < QuestsCollection->Count()) (*QuestsCollection)[first]->IsOpened.Set(true);
}

/// Marks the quests to which the tutorial points: the recommended quest, and one of the quests whose reward can be
/// collected.
void QuestsContext::ShowWizardTarget() {
    constexpr bool IsFirst = true;  // there is only one recommended quest
    RecommendedQuest->IsWizardTarget.Set(
        HasRecommendedQuest && QuestsFilterHelper::IsWizardTarget(RecommendedQuest->QuestPrototypeId, IsFirst));
    const auto& completed = *(*QuestsCollection)[0]->Quests;
    bool isFound = false;
    for (int32_t i = 0; i < completed.Count(); ++i) {
        const bool isTarget = !isFound && QuestsFilterHelper::IsWizardTarget(completed[i]->QuestPrototypeId, i == 0);
        completed[i]->IsWizardTarget.Set(isTarget);
        isFound |= isTarget;
    }
}

}
