/*
 * Registers the shared objects that the `AppViewModel` locator provides. `LoginManager` is
 * registered under `ILoginManager`, so callers ask for the interface.
 */
#include "core/Locator.h"
#include "platform/virality/ViralityWrapper.h"
#include "viewmodel/common/SupportManager.h"
#include "viewmodel/common/TransitionModifiersManager.h"
#include "viewmodel/login/LoginManager.h"

namespace vantrel {

VANTREL_LOCATOR(AppViewModel, Core) {
    locator.Register<TransitionModifiersManager>();
    locator.Register<SupportManager>();
    locator.Register<ViralityWrapper>();
    locator.Register<ILoginManager, LoginManager>();
}

}
