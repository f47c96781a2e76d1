/*
 * Registers the shared helpers of the screens in the locator of AppViewModel, so that the screens
 * can get them from one place.
 */
#include "core/Locator.h"
#include "screens/bank/OffersLog.h"
#include "screens/contacts/MissingNotes.h"
#include "screens/controls/PopupQueue.h"
#include "screens/features/DeeplinkHelper.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/FormsHelper.h"
#include "screens/login/AskQuestionPopupManager.h"
#include "screens/login/FacebookHelper.h"
#include "screens/login/ViberHelper.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/scene/MainSceneManager.h"

namespace vantrel {

VANTREL_LOCATOR(AppViewModel, App, 25) {
    locator.Register<MainSceneManager>();
    locator.Register<DeeplinkHelper>();
    locator.Register<AskQuestionPopupManager>();
    locator.Register<OpenFormValidator>();
    locator.Register<FacebookHelper>();
    locator.Register<ViberHelper>();
    locator.Register<OffersLog>();
    locator.Register<PopupQueue>();
    locator.Register<MissingNotes>();
    // This entry and the next are registered under an interface: a request for IPurchaseGate gives
    // a PurchaseGate. Another implementation can be put in here without changing the callers.
    locator.Register<IPurchaseGate, PurchaseGate>();
    locator.Register<IFormOpener, VantrelFormOpener>();
}

}
