#include "screens/scene/actionpanel/ActionPanelTabContext.h"

#include "base/Register.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ShopWrapper.h"
#include "model/player/BaseWorkerWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "screens/rules/BoostsHelper.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(BaseActionPanelTabContext, RefreshableContext, nullptr, VANTREL_ACTION_PANEL_TAB_MEMBERS)

void BaseActionPanelTabContext::Subscribe(const UserReadGuard& user) { Subscriber.EnableOnNormalized(user); }

void BaseActionPanelTabContext::Refresh(const UserReadGuard& user) {
    _nearest = GetNearest(user);
    Badge.Set(GetBadge(user));
    RefreshOnNormalized(user);
}

void BaseActionPanelTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto work = _nearest ? _nearest(user) : ProgressInfo();
    const bool isOn = work.LeftTime.value_or(TimeSpan()) > TimeSpan() && work.Progress;
    const bool isFree = isOn && work.Price && work.Price->GoldMoney <= 0;
    IsInProgress.Set(isOn);
    Time.Set(isOn ? FormatHelper::GetDateTimeString(*work.LeftTime, DateFormatModes::Short) : String(""));
    Progress.Set(isOn ? static_cast<float>(*work.Progress) / 100 : 0);
    HasFreeBoost.Set(isFree);
    BoostType.Set(static_cast<int32_t>(isFree                                ? BoostTypes::FreeBoost
                                       : CheckAllianceHelpAvailability(user) ? BoostTypes::HelpRequest
                                                                             : BoostTypes::BoostWithCrystals));
}

ProgressSource BaseActionPanelTabContext::SourceOf(const Ref<ConstructionObjInfo>& construction, int64_t objectId, BoostTypeId boost) {
    if (!construction) return nullptr;
    return [=](const UserReadGuard& user) -> ProgressInfo {
        if (!construction->IsInProgress()) return {};
        return {construction->LeftTime(), construction->Progress(), user.Shop().GetInstantObjectPrice(boost, objectId)};
    };
}

bool BaseActionPanelTabContext::IsObjectInProgress(const Ref<ConstructionObjInfo>& construction) {
    return construction && construction->LeftTime().value_or(TimeSpan()) > TimeSpan() && construction->Progress();
}

Ref<SceneObject> BaseActionPanelTabContext::NearestOf(const BaseWorkerWrapper& workers) {
    Ref<SceneObject> nearest;
    for (const auto& worker : workers.Workers()) nearest = EarlierOf(nearest, worker->SceneObject);
    return nearest;
}

Ref<SceneObject> BaseActionPanelTabContext::EarlierOf(const Ref<SceneObject>& one, const Ref<SceneObject>& other) {
    if (!other || !IsObjectInProgress(other->ConstructionInfo)) return one;
    return !one || other->ConstructionInfo->LeftTime() < one->ConstructionInfo->LeftTime() ? other : one;
}

}
