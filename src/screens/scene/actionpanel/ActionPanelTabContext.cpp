/*
 * Chooses the job on a tab's button and keeps the button's visibility up to date. `Refresh` takes
 * the job, the badge and the free state from the derived class, while visibility follows events,
 * not `Refresh`. Derived classes can build `GetNearest` from `NearestOf`, `EarlierOf` and `JobOf`.
 */
#include "screens/scene/actionpanel/ActionPanelTabContext.h"

#include "base/Register.h"
#include "model/player/BaseWorkerWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "screens/scene/MainSceneManager.h"

namespace vantrel {

VANTREL_TYPE(BaseActionPanelTabContext, RefreshableContext, VANTREL_ACTION_PANEL_TAB_MEMBERS)

BaseActionPanelTabContext::BaseActionPanelTabContext()
    : _isPanelOpen(MainSceneManager::Scene(), MainSceneManager::Scene()->IsActionPanelOpen) {
    // `ShowOrHide` reads these three values, so a change of each one must run it.
    _isPanelOpen.OnChange.Subscribe(_onChange);
    Job->IsRunning.OnChange.Subscribe(_onChange);
    HidesJob.OnChange.Subscribe(_onChange);
}

void BaseActionPanelTabContext::Refresh(const UserReadGuard& user) {
    Job->Set(user, GetNearest(user));
    Badge.Set(GetBadge(user));
    IsAnyoneFree.Set(HasAnyoneFree(user));
}

Ref<BoostState> BaseActionPanelTabContext::JobOf(const UserReadGuard& user, const Ref<SceneObject>& object) {
    return object ? BoostState::For(UserRef(user, object)) : nullptr;
}

/// Returns true if the construction has begun and its time isn't over yet. `construction` can be null.
static bool IsInProgress(const Ref<ConstructionObjInfo>& construction) {
    // A missing time counts as zero, so such a construction isn't in progress.
    return construction && construction->LeftTime().value_or(TimeSpan()) > TimeSpan() && construction->Progress();
}

Ref<SceneObject> BaseActionPanelTabContext::NearestOf(const BaseWorkerWrapper& workers) {
    Ref<SceneObject> nearest;
    // With 50 s, an idle worker and 20 s, `nearest` goes from the first object to the third.
    for (const auto& worker : workers.Workers()) nearest = EarlierOf(nearest, worker->SceneObject);
    return nearest;
}

Ref<SceneObject> BaseActionPanelTabContext::EarlierOf(const Ref<SceneObject>& first, const Ref<SceneObject>& second) {
    // `first` isn't checked, so it must be null or under construction, as results of `NearestOf`
    // are. If both times are equal, `first` wins.
    if (!second || !IsInProgress(second->ConstructionInfo)) return first;
    return !first || second->ConstructionInfo->LeftTime() < first->ConstructionInfo->LeftTime() ? second : first;
}

}
