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
    OpenItems(AppModel::ReadUserOrUseCurrent().BlackMarket().HasVipPointsItem(), Categories::VipPoints);
}

bool VipItemsHelper::CanActivateStatus(const UserReadGuard& user) {
    if (user.Vip().VipLevel() == 0) return false;
    return !user.Vip().ActiveState() || user.BlackMarket().HasVipActivatorItem();
}

void VipItemsHelper::ActivateStatus() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const bool hasItems = user.BlackMarket().HasVipActivatorItem();
    if (!user.Vip().ActiveState()) return OpenItems(hasItems, Categories::VipActivators);
    // Activators can't be bought while the status is active, but those that the player has can be used.
    if (!hasItems) return ShowMessage("forms-vipStatus-statusActiveExplanationAlertText");
    Ask(Suggestion(Localized("forms-vipStatus-statusActiveExplanationAlertText-longer"),
              Localized("forms-vipStatus-statusActiveExplanationAlertText-MyItemsButtonLabel")),
        [] { OpenItems(true, Categories::VipActivators); });
}

}
