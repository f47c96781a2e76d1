#include "screens/scene/actionpanel/ActionPanelHero.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/SceneObjectType.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/player/InventoryDestroyerWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/forms/FormTabs.h"
#include "screens/profile/InventoryHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelInventoryItemContext, ActionPanelBaseItemContext,
    FIELD(Picture), FIELD(CanHire), FIELD(IsThere), FIELD(AdditionalWorkerLeftTime), FIELD(AdditionalHireText),
    METHOD(OpenForm), METHOD(BuyAdditionalWorker))
VANTREL_TYPE(ActionPanelHeroContext, BaseActionPanelTabContext,
    FIELD(HasInventory), FIELD(InventoryItems), FIELD(Skills), FIELD(DragonAbilities))

void ActionPanelInventoryItemContext::Set(const Worker& worker) {
    InventoryType.Set(worker.Type);
    DestroyerIndex.Set(worker.DestroyerIndex);
    MarkAsDirtyAndResubscribe();
}

/// Returns the item that this row's worker is upgrading or dismantling. Returns null if the worker is free. Only one
/// item can be upgraded at a time, but several workers (`Destroyers`) can dismantle items.
Ref<SceneObject> ActionPanelInventoryItemContext::FindItem(const UserReadGuard& user) {
    if (InventoryType == InventoryTypes::Upgrading) return user.Inventory().GetUpgradingInventoryItem();
    const auto& workers = user.InventoryDestroyers().Workers();
    const auto item = DestroyerIndex < workers.Count() ? workers[DestroyerIndex]->SceneObject : nullptr;
    return item && item->IsInventoryItem() && item->InProgress() ? item : nullptr;
}

/// The worker who upgrades items and the first one who dismantles items are always there. The second one who dismantles
/// items can be permanent (`Regular`) or temporary (`Additional`), and must be hired first.
bool ActionPanelInventoryItemContext::IsAvailable(const UserReadGuard& user) const {
    return DestroyerIndex < user.InventoryDestroyers().GetRegular() ||
           user.InventoryDestroyers().GetAdditional().Count() >= DestroyerIndex;
}

void ActionPanelInventoryItemContext::Subscribe(const UserReadGuard& user) {
    ActionPanelBaseItemContext::Subscribe(user);
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.Inventory().OnInventoryChanged);
    Subscriber.Enable(user.InventoryDestroyers().OnChanged);
    ConstructionWorkerHelper::FollowOffers(user, Subscriber);
}

/// Shows the hero's item that the worker of this row upgrades or dismantles. If the worker has nothing to do, shows the
/// worker. If the player doesn't have this worker yet, shows a button for hiring one.
void ActionPanelInventoryItemContext::Refresh(const UserReadGuard& user) {
    ActionPanelBaseItemContext::Refresh(user);
    const auto& item = ItemRef.Get(user);
    AdditionalHireText.Set(ConstructionWorkerHelper::GetHireText(user, WorkerTypes::DestroyWorker,
                                                                 "actionPanel-hireFor", "actionPanel-hire"));
    // Only the second worker who dismantles items (`DestroyWorker`) can be hired. The others are always there.
    CanHire.Set(!item && !IsAvailable(user) && ConstructionWorkerHelper::CanHire(user, WorkerTypes::DestroyWorker));
    IsThere.Set(item || CanHire || IsAvailable(user));
    const bool isUpgrading = InventoryType == InventoryTypes::Upgrading;
    const char* workerPicture = isUpgrading ? "Pictures/Rewards/HeroItem" : "Pictures/Rewards/Breaker";
    Picture.Set(item ? InventoryHelper::GetPictureName(*item) : String(workerPicture));
    if (item && isUpgrading) {
        const int32_t lastLevel = item->MaxLevel() - 1;  // the levels of items start at 0
        Name.SetLocalizedValue("controls-actionPanel-developingItem-name", LocalizedText::TextOf(item->Type()->Name),
                               item->Level(), lastLevel);
    } else if (item) {
        Name.Set(LocalizedText::TextOf(item->Type()->Name));
    } else if (CanHire) {
        Name.SetLocalizedValue("forms-userInfo-destroyerInfo-name");
    } else {
        Name.SetLocalizedValue(isUpgrading ? "actionPanel-upgradingWorker" : "actionPanel-powderingWorker");
    }
    RefreshOnNormalized(user);
}

/// Updates the time until a temporary worker (`Additional`) leaves. Permanent workers (`Regular`) show no time.
void ActionPanelInventoryItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& workers = user.InventoryDestroyers();
    const bool isTemporary = DestroyerIndex >= workers.GetRegular();  // permanent workers have the first rows
    const auto leavingTimes = isTemporary ? workers.GetAdditional() : List<DateTime>::New();
    String remainingTime = "";
    if (leavingTimes.Count() > 0) {
        const auto leavingTime = leavingTimes[0];  // only one row can belong to a temporary worker
        remainingTime =
            FormatHelper::GetDateTimeString(leavingTime - user.Normalization().Time(), DateFormatModes::Short);
    }
    AdditionalWorkerLeftTime.Set(remainingTime);
}

void ActionPanelInventoryItemContext::OpenForm() {
    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(FormTabs::HeroItems));
}

/// Creates two rows for workers who dismantle items (`Dismantling`), and one row for the worker who upgrades items.
/// Also creates one row for the hero's skill and one for the dragon's ability that is being learned.
void ActionPanelHeroContext::Initialize(const UserReadGuard&) {
    using Item = ActionPanelInventoryItemContext;
    HasInventory.Set(Features()->Inventory->Enabled);
    InventoryItems->Set(List<Item::Worker>{{Item::InventoryTypes::Dismantling, 0},
                                           {Item::InventoryTypes::Dismantling, 1},
                                           {Item::InventoryTypes::Upgrading, 0}});
    // The rows for skills and for the dragon's abilities find their data themselves. A list with one element creates
    // one row, and its value isn't used.
    Skills->Set(List{0});
    DragonAbilities->Set(List{0});
}

void ActionPanelHeroContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Inventory().OnInventoryChanged);
    Subscriber.Enable(user.InventoryDestroyers().OnChanged);
}

Ref<BoostState> ActionPanelHeroContext::GetNearest(const UserReadGuard& user) {
    return JobOf(user, EarlierOf(NearestOf(user.InventoryDestroyers()), user.Inventory().GetUpgradingInventoryItem()));
}

/// Returns the number of items that are being worked on and how many are possible at the same time, for example "1/2".
String ActionPanelHeroContext::GetBadge(const UserReadGuard& user) {
    int32_t total = 0, used = 0;
    for (int32_t i = 0; i < InventoryItems->Count(); ++i) {
        const auto item = (*InventoryItems)[i];
        const bool isAtWork = item->IsAtWork(user);
        if (isAtWork) ++used;
        if (isAtWork || item->IsAvailable(user)) ++total;
    }
    return Format("{0}/{1}", used, total);
}

}
