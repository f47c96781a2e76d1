#pragma once

#include "core/EventSubscriber.h"
#include "view/resources/BaseLoader.h"

namespace vantrel {

/// What becomes of the content with its loader: it stays, is hidden together with it, or is destroyed when the loader
/// is disabled or destroyed.
VANTREL_ENUM(UnloadTypes, int32_t, Never = 0, DisableOnly = 1, DestroyOnDisable = 2, DestroyOnDestroy = 3)
/// The loader's own template, a bundle, or what comes with the program; the last one is the own template if its name
/// fits.
VANTREL_ENUM(LoadSources, int32_t, LocalTemplate = 0, RemoteBundle = 1, LocalResource = 2, LocalResourceOrTemplate = 3)
VANTREL_ENUM(AddModuleTypes, int32_t, AsChild = 0, NearSelf = 1, AsRoot = 2)

/// A loader whose content is nodes.
class ModuleBaseLoader : public BaseLoader {
    VANTREL_OBJECT(ModuleBaseLoader)
    UnloadTypes UnloadType = UnloadTypes::Never;
    LoadSources LoadSource = LoadSources::LocalTemplate;
    /// The content is drawn on the layer that the loader is on.
    bool SetLoaderLayer = true;
    Link<SceneNode> Instance;

    using BaseLoader::Load;
    bool IsLoaded() const override { return static_cast<bool>(Instance); }
    void Unload(bool destroyInstance) override;
    /// Anew, if it only loads when asked.
    void LoadOnDemand(bool destroyInstance);

protected:
    virtual void OnLoaded(const Link<SceneNode>& instance);
    void WhenEnabled() override;
    void WhenDisabled() override;
    void WhenDestroyed() override;
};

/// Shows a copy of a template.
///
///     ModuleLoader: {LoadSource: RemoteBundle, BundleObjectName: DragonCave, DisableStubAfterLoad: true, Stub: Egg}
class ModuleLoader : public ModuleBaseLoader {
    VANTREL_OBJECT(ModuleLoader)
    AddModuleTypes AddModuleType = AddModuleTypes::AsChild;
    Link<SceneNode> ModuleTemplate;

    void Load() override;
    void Load(const String& objectName) override;
    /// Shows nothing any more, and what is on its way neither.
    void StopLoad();
    void StopLoadOnDemand() {
        if (LoadType == LoadTypes::OnDemand) StopLoad();
    }
    /// Other content from now on; it is loaded now if it is loaded on demand.
    void ApplyNewAndLoad(const String& name, bool destroyInstanceOnUnload);

protected:
    virtual void AddModule(const Link<SceneNode>& prefab);

    bool CanGetBundleForObject(const String& name) const override;
    void GetOrWaitObject(const String& name) override;
    void UnsubscribeLoadingObject(const String& name) override;

private:
    void OnObjectLoaded(const Link<SceneNode>& object);
};

/// One that is there before the shell, and waits for it.
class EarlyModuleLoader : public ModuleLoader {
    VANTREL_OBJECT(EarlyModuleLoader)
    using ModuleLoader::Load;
    void Load() override;

private:
    EventSubscriber _subscriber;
};

}
