#include "screens/quests/QuestsContext.h"

#include "base/Register.h"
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

void QuestsContext::OnEnabled() { _claims = New<CloseQuestContext>(); }
void QuestsContext::OnDisabled() { _claims->Flush(); }

void QuestsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Quests().QuestStateChanged);
    Subscriber.Enable(user.Quests().StatesChanged);
}

/// Lists the quests in groups, with the recommended one above them.
void QuestsContext::Refresh(const UserReadGuard& user) {
    const auto recommended = user.Quests().GetRecommendedQuest();
    HasRecommendedQuest.Set(recommended != nullptr);
    if (recommended) RecommendedQuest->Set(user, {UserRef(user, recommended), nullptr});

    const auto groups = QuestsFilterHelper::GetSortedQuestsList(user, recommended);
    QuestsCollection->Fill<QuestsGroupContext>(groups, false, [&](QuestsGroupContext& context, const auto& group) {
        context.GroupTypeTitle.Set(QuestItemHelper::GetQuestGroupTitle(group.Id));
        context.Set(user, group.Quests, _claims);
    });
    OpenFirstGroups();
    ShowWizardTarget();
    const auto last = user.Quests().GetStateByPrototype(FluentQuestId::FinishAllTutorial);
    TutorialCompleted.Set(last && last->StateId == QuestStateId::Completed);
}

void QuestsContext::OpenFirstGroups() {
    int32_t first = 1;
    while (first < QuestsCollection->Count() && !(*QuestsCollection)[first]->HasQuests) ++first;
    const int32_t before = std::exchange(_firstGroup, first);
    if (before == 0) (*QuestsCollection)[0]->IsOpened.Set(true);  // the group with rewards
    if (before != first && first < QuestsCollection->Count()) (*QuestsCollection)[first]->IsOpened.Set(true);
}

/// Marks the quest to which the tutorial points.
void QuestsContext::ShowWizardTarget() {
    RecommendedQuest->IsWizardTarget.Set(HasRecommendedQuest &&
                                         QuestsFilterHelper::IsWizardTarget(RecommendedQuest->QuestPrototypeId, true));
    const auto& completed = *(*QuestsCollection)[0]->Quests;
    bool isFound = false;
    for (int32_t i = 0; i < completed.Count(); ++i) {
        const bool isTarget = !isFound && QuestsFilterHelper::IsWizardTarget(completed[i]->QuestPrototypeId, i == 0);
        completed[i]->IsWizardTarget.Set(isTarget);
        isFound |= isTarget;
    }
}

}
