#include "screens/scene/MainSceneManager.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/common/TransitionModifiersManager.h"

namespace vantrel {

Ref<MainSceneContext> MainSceneManager::TryGetContext(Action<> onLoaded) {
    if (!_context) _waitingForContext += std::move(onLoaded);
    return _context;
}

void MainSceneManager::SetMainSceneContext(const Ref<MainSceneContext>& context) {
    if (!context) throw ArgumentNullException("context");
    _context = context;
    std::exchange(_waitingForContext, nullptr).SafeInvoke();
}

void MainSceneManager::Reset() noexcept {
    _context = nullptr;
    _waitingForContext = nullptr;
}

void MainSceneManager::Subscribe() {
    _subscriber.Subscribe<GlobalEventAppModelStop>("MainSceneManager.Reset", [this](const auto&) { Reset(); });
}

void MainSceneManager::SwitchTo(Action<> open) {
    _context->SceneTransitionActive.Set(true);
    AppViewModelOf<TransitionModifiersManager>::Impl()->RunWithTransitionModifiers(open);
}

void MainSceneManager::OpenSector() {
    SwitchTo([context = _context] { context->OpenSector(); });
}

}
