#include "screens/vip/VipItemsHelper.h"

#include "core/AppModel.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/MarketStates.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

static void OpenItems(bool hasItems, Categories category) {
    AppViewModel::Forms()->Open(hasItems ? FormType::MyItemsForm : FormType::BlackMarketForm,
                                New<BlackMarketState>(category));
}

void VipItemsHelper::GetPoints() {
    OpenItems(AppModel::ReadUser().BlackMarket().HasVipPointsItem(), Categories::VipPoints);
}

bool VipItemsHelper::CanActivateStatus(const UserReadGuard& user) {
    if (user.Vip().VipLevel() == 0) return false;
    return !user.Vip().ActiveState() || user.BlackMarket().HasVipActivatorItem();
}

/// Opens the list of items that start the VIP status for some time. These are the player's own items, or the items for
/// sale if the player has none. While the status is active, no such items are for sale, so the player can extend it
/// only with own items.
void VipItemsHelper::ActivateStatus() {
    const auto user = AppModel::ReadUser();
    const bool hasItems = user.BlackMarket().HasVipActivatorItem();
    if (!user.Vip().ActiveState()) return OpenItems(hasItems, Categories::VipActivators);
    if (!hasItems) return ShowMessage("forms-vipStatus-statusActiveExplanationAlertText");
    const auto openOwnItems = [] { OpenItems(/*hasItems=*/true, Categories::VipActivators); };
    Ask(Suggestion(Localized("forms-vipStatus-statusActiveExplanationAlertText-longer"),
                   Localized("forms-vipStatus-statusActiveExplanationAlertText-MyItemsButtonLabel")),
        openOwnItems);
}

}
