#include "extras/resources/SceneLoader.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/resources/BuiltIn.h"
#include "extras/resources/SceneLoadManager.h"
#include "view/resources/BundleManager.h"

namespace vantrel {

VANTREL_TYPE(SceneLoader, ModuleBaseLoader,
    FIELD(Additive), FIELD(DestroyAfterLoadLvl), FIELD(UnloadUnusedAssets), FIELD(ControlSceneActivity),
    FIELD(EnableFog))

static constinit Logger Log("SceneLoader");

/// Opens the scene `BundleObjectName` instead of the previous one. If it comes from a bundle, waits for the bundle
/// first.
void SceneLoader::Load() {
    const bool isBeingLoaded = !_loadingScene.IsNull() && _loadingScene == BundleObjectName;
    if (isBeingLoaded) return;
    // The scene is already open. Only raise `SceneIsDirty` again, because its root nodes may have changed.
    if (_scene && _scene->Name() == BundleObjectName) return ProcessScene();
    // Close the previous scene.
    Unload(/*destroyInstance=*/true);
    if (LoadSource == LoadSources::RemoteBundle)
        TryLoadBundle();
    else if (LoadSource == LoadSources::LocalResource)
        LoadLevel();
}

void SceneLoader::OnBundleLoaded(const Link<LoadedScene>&) {
    BundleArrived();
    LoadLevel();
}

/// Opens the scene `BundleObjectName`. If the scene comes from a bundle, call this after the bundle was loaded.
void SceneLoader::LoadLevel() {
    // A scene is shown only while its loader is active, so an inactive loader doesn't open one.
    if (!IsActive()) return;
    EnableStub();
    // If `Additive` is false, opening the new scene destroys the nodes of all open scenes. Keep the loader's node,
    // because the loader must still process the new scene.
    if (!Additive) Node()->KeepAcrossScenes();
    _loadingScene = BundleObjectName;
    SceneLoadManager::LoadSceneAsync(_loadingScene, Additive ? SceneMode::Additive : SceneMode::Single,
                                     [weakSelf = Weak(this), name = _loadingScene](const Link<LoadedScene>& scene) {
                                         if (const auto self = weakSelf.Lock()) self->OnLevelLoaded(name, scene);
                                     });
}

/// Called when the scene `name` has been opened. Shows the scene if the loader is still active, and otherwise hides it.
void SceneLoader::OnLevelLoaded(const String& name, const Link<LoadedScene>& scene) {
    // `Unload` deletes `_loadingScene`, and the loader may have requested another scene since then. So if the names
    // differ, the scene is no longer needed.
    if (_loadingScene != name) return;
    _loadingScene = nullptr;
    if (!scene) return Log.ErrorFormat("SceneLoader: cant find loaded scene {0}", BundleObjectName);
    _scene = scene;
    if (EnableFog) Scenes::HasFog = true;
    ProcessScene();
    // The nodes of a new scene are active. `Hide` deactivates them only after a call of `Show`, so always call `Show`
    // first.
    Show();
    if (!IsActive()) Hide();
    OnLoaded(_roots.FirstOrDefault());
    if (!DestroyAfterLoadLvl) return;
    // The scene must stay open and visible. So forget it first, because a destroyed loader hides or closes its scene.
    _scene = nullptr;
    Instance = nullptr;
    DestroyObject(Node());
}

void SceneLoader::ProcessScene() {
    DisableStub();
    _roots = _scene->Roots();
    SceneIsDirty.Dispatch(_roots);
}

/// Releases the scene of this loader. The scene is closed if no other loader uses it. A closed scene always destroys
/// its nodes, so the parameter `destroyInstance` has no effect.
void SceneLoader::Unload(bool) {
    Hide();  // If other loaders keep the scene open, only they decide whether it is visible.
    if (EnableFog) Scenes::HasFog = false;
    if (const auto loading = std::exchange(_loadingScene, nullptr); !loading.IsNull())
        SceneLoadManager::UnloadScene(loading);
    if (_scene) SceneLoadManager::UnloadScene(_scene->Name());
    if (_scene && UnloadUnusedAssets) BuiltIn::ReleaseUnused();
    _scene = nullptr;
    _roots = nullptr;
    _isShown = false;
    Instance = nullptr;
}

void SceneLoader::Show() {
    // `SceneLoadManager` counts the loaders that show a scene. Each loader must be counted only once.
    if (!ControlSceneActivity || !_scene || _isShown) return;
    _isShown = true;
    SceneLoadManager::Show(_scene);
}

void SceneLoader::Hide() {
    if (!ControlSceneActivity || !_scene || !_isShown) return;
    _isShown = false;
    SceneLoadManager::Hide(_scene);
}

void SceneLoader::WhenEnabled() {
    ModuleBaseLoader::WhenEnabled();
    Show();
}

void SceneLoader::WhenDisabled() {
    Hide();
    ModuleBaseLoader::WhenDisabled();
}

void SceneLoader::WhenDestroyed() {
    if (!_loadingScene.IsNull()) Unload(/*destroyInstance=*/true);
    ModuleBaseLoader::WhenDestroyed();
    Hide();
}

bool SceneLoader::CanGetBundleForObject(const String& name) const {
    return BundleManager::Current()->CanGetBundleFor<LoadedScene>(name);
}
void SceneLoader::GetOrWaitObject(const String& name) {
    BundleManager::Current()->GetOrWait<LoadedScene>(name, RiseLoadPriority, {this, &SceneLoader::OnBundleLoaded});
}
void SceneLoader::UnsubscribeLoadingObject(const String& name) {
    BundleManager::Current()->UnsubscribeLoading<LoadedScene>(name, {this, &SceneLoader::OnBundleLoaded});
}

List<Link<IGentlyDisabler>> SceneLoader::Disablers() const {
    auto all = List<Link<IGentlyDisabler>>::New();
    if (_roots)
        for (const auto& root : _roots)
            if (root) root->AddAllBelow(all, /*alsoInactive=*/true);
    return all;
}

void SceneLoader::EnableGently() {
    _isGentlyDisabled = false;
    for (const auto& disabler : Disablers())
        if (disabler) disabler->EnableGently();
}

void SceneLoader::DisableGently() {
    _isGentlyDisabled = true;
    for (const auto& disabler : Disablers())
        if (disabler) disabler->DisableGently();
}

}
