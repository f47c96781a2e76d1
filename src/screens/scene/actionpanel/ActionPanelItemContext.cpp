/*
 * Fills a row from the object that the derived class returns from `FindItem`. `Refresh` stores it
 * in `ItemRef`, and the job and the alliance's help are then read from there. A derived row such
 * as `ActionPanelInventoryItemContext` therefore calls this `Refresh` before it uses `ItemRef`.
 */
#include "screens/scene/actionpanel/ActionPanelItemContext.h"

#include "base/Register.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelBaseItemContext, RefreshableContext, VANTREL_ACTION_PANEL_ITEM_MEMBERS)

void ActionPanelBaseItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().Help().OnChanged);
}

void ActionPanelBaseItemContext::Refresh(const UserReadGuard& user) {
    const auto item = FindItem(user);
    // Must come before the job and `ShowHelp`, which both read `ItemRef`.
    ItemRef.Set(user, item);
    TypeId.Set(item ? item->TypeId : 0);
    // An object that isn't in progress keeps its `TypeId`, but the row gets no job.
    Job->Set(user, item && item->InProgress() ? BoostState::For(ItemRef) : nullptr);
    ShowHelp(user);
}

static UpgradableObjectKindId KindOf(const SceneObject& item) {
    if (item.IsInventoryItem()) return UpgradableObjectKindId::InventoryItem;
    return item.IsTechnology() ? UpgradableObjectKindId::Technology : UpgradableObjectKindId::Building;
}

/// Shows how many members of the alliance have helped with this job. Shows nothing if the player hasn't asked for help.
void ActionPanelBaseItemContext::ShowHelp(const UserReadGuard& user) {
    const auto& item = ItemRef.Get(user);
    const auto request = item ? user.Alliance().Help().GetUserRequestById(item->Key(), KindOf(*item)) : nullptr;
    ShowClanHelpProgress.Set(request != nullptr);
    // Without a request the old text stays in `ClanHelpProgress`, and only the flag above tells
    // that it isn't valid.
    if (request)
        ClanHelpProgress.SetLocalizedValue("controls-actionPanel-workers-clanHelpProgress", request->ResponsesCount,
                                           user.Alliance().Help().GetMaxResponsesCount());
}

}
