#pragma once

#include "core/EventSubscriber.h"
#include "extras/resources/BaseLoader.h"

namespace vantrel {

/// Says when a loader removes its content:
/// - `Never`: the content stays.
/// - `DisableOnly`: the content is hidden while the loader is disabled.
/// - `DestroyOnDisable`: the content is destroyed when the loader is disabled.
/// - `DestroyOnDestroy`: the content is destroyed together with the loader.
VANTREL_ENUM(UnloadTypes, int32_t, Never = 0, DisableOnly = 1, DestroyOnDisable = 2, DestroyOnDestroy = 3)
/// The source of the content:
/// - `LocalTemplate`: the loader's field `ModuleTemplate`.
/// - `RemoteBundle`: a bundle from the server.
/// - `LocalResource`: the resources that come with the program.
/// - `LocalResourceOrTemplate`: `ModuleTemplate` if it has the requested name, otherwise the program's resources.
VANTREL_ENUM(LoadSources, int32_t, LocalTemplate = 0, RemoteBundle = 1, LocalResource = 2, LocalResourceOrTemplate = 3)
VANTREL_ENUM(AddModuleTypes, int32_t, AsChild = 0, NearSelf = 1, AsRoot = 2)

/// The base class of loaders that add a node to a view, for example a copy of a template.
class ModuleBaseLoader : public BaseLoader {
    VANTREL_OBJECT(ModuleBaseLoader)
    UnloadTypes UnloadType = UnloadTypes::Never;
    LoadSources LoadSource = LoadSources::LocalTemplate;
    /// If true, the content gets the layer of the loader's node, so that the same camera shows both.
    bool SetLoaderLayer = true;
    Link<SceneNode> Instance;

    using BaseLoader::Load;
    bool IsLoaded() const override { return static_cast<bool>(Instance); }
    void Unload(bool destroyInstance) override;
    /// If `LoadType` is `OnDemand`, loads the content again. `destroyInstance` destroys the old content. Otherwise the
    /// old content stays in the view.
    void LoadOnDemand(bool destroyInstance);

protected:
    virtual void OnLoaded(const Link<SceneNode>& instance);
    void WhenEnabled() override;
    void WhenDisabled() override;
    void WhenDestroyed() override;
};

/// Shows a copy of a template. This example shows the node `Egg` until the template `DragonCave` is loaded from its
/// bundle:
///
///     ModuleLoader: {LoadSource: RemoteBundle, BundleObjectName: DragonCave, DisableStubAfterLoad: true, Stub: Egg}
class ModuleLoader : public ModuleBaseLoader {
    VANTREL_OBJECT(ModuleLoader)
    AddModuleTypes AddModuleType = AddModuleTypes::AsChild;
    Link<SceneNode> ModuleTemplate;

    void Load() override;
    void Load(const String& objectName) override;
    /// Stops waiting for a bundle and forgets the template that came from a bundle. The next `Load` requests it again.
    void StopLoad();
    void StopLoadOnDemand() {
        if (LoadType == LoadTypes::OnDemand) StopLoad();
    }
    /// Sets the name of the new content. Loads it immediately if `LoadType` is `OnDemand`. With
    /// `destroyInstanceOnUnload`, destroys the old content. Otherwise the old content stays in the view.
    void ApplyNewAndLoad(const String& name, bool destroyInstanceOnUnload);

protected:
    virtual void AddModule(const Link<SceneNode>& prefab);

    bool CanGetBundleForObject(const String& name) const override;
    void GetOrWaitObject(const String& name) override;
    void UnsubscribeLoadingObject(const String& name) override;

private:
    void OnObjectLoaded(const Link<SceneNode>& object);
};

/// A loader for views that may be created while the game is still starting. `Load` waits until `AppViewModel::AppView`
/// is set.
class EarlyModuleLoader : public ModuleLoader {
    VANTREL_OBJECT(EarlyModuleLoader)
    using ModuleLoader::Load;
    void Load() override;

private:
    EventSubscriber _subscriber;
};

}
