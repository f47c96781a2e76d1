#include "screens/scene/NativeInputHandler.h"

#include "base/Register.h"
#include "screens/scene/MainSceneManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

VANTREL_TYPE(NativeInputHandler, BackButtonLogic, "Assets.Mobile.View.MainScene.NativeInputHandler")

void NativeInputHandler::GoBack() {
    if (AppViewModel::WaitingView()->Active || AppViewModel::CloseOpenedPopupOnBackClick(nullptr)) return;
    const auto forms = AppViewModel::Forms();
    if (forms->FormsChainOpened()) return forms->OpenPrevious();
    const auto scene = AppViewModelOf<MainSceneManager>::Impl();
    if (scene->IsInitialized() && !scene->Context()->SectorActive()) return scene->OpenSector();
    AskToLeave();
}

}
