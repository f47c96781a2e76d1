#pragma once

#include "engine/scenes/LoadedScene.h"
#include "extras/resources/ModuleLoader.h"
#include "view/resources/GentlyDisabler.h"

namespace vantrel {

/// Opens a scene in addition to the current one and shows it while the loader is active. `Instance` is the first root
/// node of the scene.
///
///     SceneLoader: {LoadSource: RemoteBundle, BundleObjectName: Island, UnloadType: DestroyOnDestroy}
class SceneLoader : public Implements<ModuleBaseLoader, IGentlyDisabler> {
    VANTREL_OBJECT(SceneLoader)
    /// If false, the scene replaces all open scenes. Only the node of the loader stays.
    bool Additive = true;
    /// If true, the node of the loader is destroyed after the scene was opened. The scene stays open.
    bool DestroyAfterLoadLvl = false;
    bool UnloadUnusedAssets = false;
    /// If true, the scene is hidden while the loader is inactive.
    bool ControlSceneActivity = true;
    /// If true, sets `Scenes::HasFog` while the scene is open.
    bool EnableFog = false;

    /// Raised when the scene has been opened, and again when `Load` is called while it is open. The argument contains
    /// the root nodes of the scene.
    const EventNoExcept<const List<Link<SceneNode>>&> SceneIsDirty{"SceneLoader.SceneIsDirty"};
    /// The root nodes of the open scene. Null if no scene is open.
    const List<Link<SceneNode>>& SceneRoots() const noexcept { return _roots; }

    using ModuleBaseLoader::Load;
    void Load() override;
    void Unload(bool destroyInstance) override;

    bool GentlyDisabled() const override { return _isGentlyDisabled; }
    void EnableGently() override;
    void DisableGently() override;

protected:
    bool CanGetBundleForObject(const String& name) const override;
    void GetOrWaitObject(const String& name) override;
    void UnsubscribeLoadingObject(const String& name) override;

    void WhenEnabled() override;
    void WhenDisabled() override;
    void WhenDestroyed() override;

private:
    void OnBundleLoaded(const Link<LoadedScene>& none);
    void LoadLevel();
    void OnLevelLoaded(const String& name, const Link<LoadedScene>& scene);
    void ProcessScene();
    void Show();
    void Hide();
    List<Link<IGentlyDisabler>> Disablers() const;

    Link<LoadedScene> _scene;
    List<Link<SceneNode>> _roots;
    String _loadingScene;  // null if no scene is being loaded
    bool _isShown = false;
    bool _isGentlyDisabled = false;
};

}
