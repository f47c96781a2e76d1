#include "screens/vip/VipItemsHelper.h"

#include "core/AppModel.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/MarketStates.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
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
    const auto box = New<AlertPopupContextState>();
    box->Message = Localized("forms-vipStatus-statusActiveExplanationAlertText");
    box->IsCancellable = true;
    // The status can't be bought while it is active.
    if (hasItems) {
        box->Message = Localized("forms-vipStatus-statusActiveExplanationAlertText-longer");
        box->FirstButtonText = Localized("forms-vipStatus-statusActiveExplanationAlertText-MyItemsButtonLabel");
        box->OnDialogResult = [](DialogResult result) {
            if (result == DialogResult::Ok) OpenItems(true, Categories::VipActivators);
        };
    }
    AppViewModel::Dialogs()->OpenMessageBox(box);
}

}
