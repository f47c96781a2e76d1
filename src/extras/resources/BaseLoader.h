#pragma once

#include "base/Enum.h"
#include "engine/nodes/NodeEvent.h"

namespace vantrel {

/// Says when a loader loads its content:
/// - `OnAwake`: when the loader is enabled for the first time.
/// - `WhenEnabled`: each time the loader is enabled.
/// - `Delayed`: `DelaySeconds` after the loader has started.
/// - `OnDemand`: only when `Load` is called.
/// - `OnFirstPhysicsStep`: in the first physics step after the loader has started.
VANTREL_ENUM(LoadTypes, int32_t, OnAwake = 0, WhenEnabled = 1, Delayed = 2, OnDemand = 3, OnFirstPhysicsStep = 4)

/// The base class of components that load a part of a view, such as a template, a scene, a picture or a sound. Until
/// the content is loaded, the view can show a placeholder, the `Stub`. If loading fails, the stub stays.
class BaseLoader : public Component {
    VANTREL_OBJECT(BaseLoader)
    LoadTypes LoadType = LoadTypes::OnAwake;
    float DelaySeconds = 0;
    /// If true, the bundle with the content is downloaded before other bundles.
    bool RiseLoadPriority = false;
    /// The name of an object in a bundle or the path of a template that comes with the program.
    String BundleObjectName;
    bool DestroyStubAfterLoad = false;
    bool DisableStubAfterLoad = false;
    Link<SceneNode> Stub;
    bool LogLoadingErrors = true;
    NodeEvent<> Loaded{"BaseLoader.Loaded"};

    virtual void Load() = 0;
    /// Replaces the current content by the object with this name.
    virtual void Load(const String& objectName);
    /// Forgets the loaded content, so that the loader can load it again. If the content is a node, `destroyInstance`
    /// decides whether the node is destroyed or stays in the scene.
    virtual void Unload(bool destroyInstance) = 0;
    virtual bool IsLoaded() const = 0;
    /// Returns true while the loader waits for a bundle.
    bool IsLoading() const noexcept { return !String::IsNullOrEmpty(_waitingFor); }

protected:
    // Subclasses implement these functions by calling the functions of `BundleManager` for their type of content.
    virtual bool CanGetBundleForObject(const String& name) const = 0;
    virtual void GetOrWaitObject(const String& name) = 0;
    virtual void UnsubscribeLoadingObject(const String& name) = 0;

    void TryLoadBundle();
    /// Stops waiting for the bundle that `TryLoadBundle` has requested.
    void StopWaiting();
    /// Stops waiting. The loader requests the bundle again when it is enabled.
    void PauseWaiting();
    void BundleArrived() noexcept { _waitingFor = nullptr; }

    void EnableStub();
    void DisableStub();
    /// Deactivates the node immediately and destroys it at the end of the frame.
    static void DestroyObject(const Link<SceneNode>& node);

    void WhenEnabled() override;
    void WhenStarted() override;
    void WhenDestroyed() override { StopWaiting(); }

private:
    Routine LoadLater();

    String _waitingFor;
    bool _wasEnabled = false;
};

}
