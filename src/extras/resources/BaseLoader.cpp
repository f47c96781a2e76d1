#include "extras/resources/BaseLoader.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"
#include "view/resources/BundleManager.h"

namespace vantrel {

VANTREL_TYPE(BaseLoader, Component,
    FIELD(LoadType), FIELD(DelaySeconds), FIELD(RiseLoadPriority), FIELD(BundleObjectName), FIELD(DestroyStubAfterLoad),
    FIELD(DisableStubAfterLoad), FIELD(Stub), FIELD(LogLoadingErrors), FIELD(Loaded))

static constinit Logger Log("BaseLoader");

void BaseLoader::WhenEnabled() {
    const bool isFirst = !std::exchange(_wasEnabled, true);
    if (LoadType == LoadTypes::WhenEnabled || (LoadType == LoadTypes::OnAwake && isFirst))
        Load();
    else if (IsLoading())
        // The loader was disabled while it waited for the bundle, so request the bundle again.
        TryLoadBundle();
}

void BaseLoader::WhenStarted() {
    if (LoadType == LoadTypes::Delayed || LoadType == LoadTypes::OnFirstPhysicsStep) StartRoutine(LoadLater());
}

Routine BaseLoader::LoadLater() {
    if (LoadType == LoadTypes::Delayed)
        co_yield New<WaitForSeconds>(DelaySeconds);
    else
        co_yield New<WaitForPhysicsStep>();
    Load();
}

void BaseLoader::Load(const String& objectName) {
    BundleObjectName = objectName;
    Load();
}

/// Requests the object `BundleObjectName` from its bundle. If the bundle must be downloaded first, the loader waits for
/// it.
void BaseLoader::TryLoadBundle() {
    StopWaiting();
    if (String::IsNullOrEmpty(BundleObjectName)) {
        if (LogLoadingErrors) Log.ErrorFormat("Cannot load bundle for empty BundleObjectName: {0}", Node()->Path());
    } else if (!BundleManager::Current() || !CanGetBundleForObject(BundleObjectName)) {
        if (LogLoadingErrors)
            Log.ErrorFormat("Bundle for object {0} does not exist: {1}", BundleObjectName, Node()->Path());
    } else {
        _waitingFor = BundleObjectName;
        GetOrWaitObject(_waitingFor);
    }
}

void BaseLoader::PauseWaiting() {
    if (IsLoading() && BundleManager::Current()) UnsubscribeLoadingObject(_waitingFor);
}

void BaseLoader::StopWaiting() {
    PauseWaiting();
    _waitingFor = nullptr;
}

void BaseLoader::EnableStub() {
    if (Stub && DisableStubAfterLoad) Stub->SetActive(true);
}

void BaseLoader::DisableStub() {
    if (!Stub) return;
    if (DisableStubAfterLoad)
        Stub->SetActive(false);
    else if (DestroyStubAfterLoad)
        DestroyObject(Stub);
}

void BaseLoader::DestroyObject(const Link<SceneNode>& node) {
    if (!node) return;
    node->SetActive(false);
    node->Destroy();
}

}
