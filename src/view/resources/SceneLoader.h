#pragma once

#include "engine/scenes/LoadedScene.h"
#include "view/resources/GentlyDisabler.h"
#include "view/resources/ModuleLoader.h"

namespace vantrel {

/// Opens a scene in the running one, and shows it as long as the loader is active. `Instance` is the scene's first
/// node.
///
///     SceneLoader: {LoadSource: RemoteBundle, BundleObjectName: Island, UnloadType: DestroyOnDestroy}
class SceneLoader : public Implements<ModuleBaseLoader, IGentlyDisabler> {
    VANTREL_OBJECT(SceneLoader)
    /// Otherwise it takes the place of all scenes, and the loader's node goes along.
    bool Additive = true;
    /// The loader's node isn't needed any more.
    bool DestroyAfterLoadLvl = false;
    bool UnloadUnusedAssets = false;
    bool ControlSceneActivity = true;
    /// There is fog as long as the scene is open.
    bool EnableFog = false;

    /// The nodes at the top of the scene are there, or may have changed.
    const EventNoExcept<const List<Link<SceneNode>>&> SceneIsDirty{"SceneLoader.SceneIsDirty"};
    /// Absent without a scene.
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
    void OnLevelLoaded(const Link<LoadedScene>& scene);
    void ProcessScene();
    void Show();
    void Hide();
    List<Link<IGentlyDisabler>> Disablers() const;

    Link<LoadedScene> _scene;
    List<Link<SceneNode>> _roots;
    String _loadingScene;  // absent when none is
    bool _isShown = false;
    bool _isGentlyDisabled = false;
};

}
