#include "extras/resources/ModuleLoader.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"
#include "engine/resources/BuiltIn.h"
#include "view/resources/BundleManager.h"
#include "view/resources/NodeInstantiateExtension.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

VANTREL_TYPE(ModuleBaseLoader, BaseLoader, FIELD(UnloadType), FIELD(LoadSource), FIELD(SetLoaderLayer))
VANTREL_TYPE(ModuleLoader, ModuleBaseLoader, FIELD(AddModuleType), FIELD(ModuleTemplate))
VANTREL_TYPE(EarlyModuleLoader, ModuleLoader)

static constinit Logger Log("ModuleLoader");

void ModuleBaseLoader::Unload(bool destroyInstance) {
    if (destroyInstance) DestroyObject(Instance);
    Instance = nullptr;
}

void ModuleBaseLoader::LoadOnDemand(bool destroyInstance) {
    if (LoadType != LoadTypes::OnDemand) return;
    Unload(destroyInstance);
    Load();
}

void ModuleBaseLoader::OnLoaded(const Link<SceneNode>& instance) {
    Instance = instance;
    Loaded.Dispatch();
}

void ModuleBaseLoader::WhenEnabled() {
    if (Instance && UnloadType == UnloadTypes::DisableOnly) Instance->SetActive(true);
    BaseLoader::WhenEnabled();
}

/// Hides, keeps or destroys the content, depending on `UnloadType`. If the loader is still waiting for a bundle, it
/// stops waiting.
void ModuleBaseLoader::WhenDisabled() {
    if (UnloadType == UnloadTypes::DestroyOnDisable) {
        StopWaiting();
        Unload(/*destroyInstance=*/true);
    } else {
        PauseWaiting();  // `WhenEnabled` requests the bundle again
        if (Instance && UnloadType == UnloadTypes::DisableOnly) Instance->SetActive(false);
    }
}

void ModuleBaseLoader::WhenDestroyed() {
    BaseLoader::WhenDestroyed();
    if (UnloadType == UnloadTypes::DestroyOnDestroy) Unload(/*destroyInstance=*/true);
}

static std::string_view FileName(const String& path) {
    const auto text = path.ViewOrEmpty();
    return text.substr(text.rfind('/') + 1);
}

/// Shows a copy of a template, or the stub while the template is still being loaded. `LoadSource` says where the
/// template comes from: the field `ModuleTemplate`, the resources of the program, or a bundle.
void ModuleLoader::Load() {
    if (IsLoaded()) return;
    EnableStub();
    // `LocalResourceOrTemplate` uses `ModuleTemplate` if it is the requested template. Otherwise, it reads the
    // program's resources.
    const bool hasRequestedTemplate = ModuleTemplate && ModuleTemplate->Name() == FileName(BundleObjectName);
    const bool isResource = LoadSource == LoadSources::LocalResource ||
                            (LoadSource == LoadSources::LocalResourceOrTemplate && !hasRequestedTemplate);
    if (isResource) ModuleTemplate = BuiltIn::Load<SceneNode>(BundleObjectName);
    // A bundle is loaded only once, because OnObjectLoaded() stores its template in `ModuleTemplate`.
    if (LoadSource == LoadSources::RemoteBundle && !ModuleTemplate)
        TryLoadBundle();
    else
        AddModule(ModuleTemplate);
}

void ModuleLoader::Load(const String& objectName) {
    StopLoad();
    Unload(/*destroyInstance=*/true);
    ModuleBaseLoader::Load(objectName);
}

void ModuleLoader::StopLoad() {
    StopWaiting();
    // This template came from a bundle. Forget it, because the next `Load` may need another one.
    if (LoadSource == LoadSources::RemoteBundle) ModuleTemplate = nullptr;
}

void ModuleLoader::ApplyNewAndLoad(const String& name, bool destroyInstanceOnUnload) {
    StopLoad();
    Unload(destroyInstanceOnUnload);
    BundleObjectName = name;
    if (LoadType == LoadTypes::OnDemand) Load();
}

bool ModuleLoader::CanGetBundleForObject(const String& name) const {
    return BundleManager::Current()->CanGetBundleFor<SceneNode>(name);
}
void ModuleLoader::GetOrWaitObject(const String& name) {
    BundleManager::Current()->GetOrWait<SceneNode>(name, RiseLoadPriority, {this, &ModuleLoader::OnObjectLoaded});
}
void ModuleLoader::UnsubscribeLoadingObject(const String& name) {
    BundleManager::Current()->UnsubscribeLoading<SceneNode>(name, {this, &ModuleLoader::OnObjectLoaded});
}

void ModuleLoader::OnObjectLoaded(const Link<SceneNode>& object) {
    BundleArrived();
    ModuleTemplate = object;
    AddModule(object);
}

/// Shows a copy of `prefab` instead of the stub. `AddModuleType` says whether the copy is created below the node of the
/// loader, next to this node or as a root node.
void ModuleLoader::AddModule(const Link<SceneNode>& prefab) {
    if (!prefab) return Log.ErrorFormat("ModuleLoader fail: 'Module' is null @{0}", Node()->Path());
    if (Instance) return;  // a copy is already shown
    Link<SceneNode> parent;
    // With `AsRoot`, the content has no parent.
    if (AddModuleType == AddModuleTypes::AsChild) parent = Node();
    if (AddModuleType == AddModuleTypes::NearSelf) parent = Node()->Parent();
    // The template has its own position.
    OnLoaded(
        NodeInstantiateExtension::AddChildWithInit(parent, *prefab, nullptr, /*resetChild=*/false, SetLoaderLayer));
    // If the stub is the loader's own node, it is the parent of the new copy. Removing the stub would also remove the
    // copy, so keep the stub.
    if (AddModuleType == AddModuleTypes::AsChild && Stub == Node())
        Log.Error("Cannot destroy module loader because it will destroy module instance");
    else
        DisableStub();
}

void EarlyModuleLoader::Load() {
    // This call replaces an earlier one that may still be waiting for the `AppView`.
    _subscriber.Unsubscribe();
    if (AppViewModel::AppView()) return ModuleLoader::Load();
    _subscriber.Subscribe<GlobalEventAppViewModelInit>("EarlyModuleLoader",
                                                       [this](const GlobalEventAppViewModelInit&) { Load(); });
}

}
