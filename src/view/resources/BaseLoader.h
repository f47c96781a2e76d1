#pragma once

#include "base/Enum.h"
#include "engine/nodes/NodeEvent.h"

namespace vantrel {

/// When a loader loads: as soon as it is active, whenever it is, some seconds after its start, when asked, or at the
/// first physics step.
VANTREL_ENUM(LoadTypes, int32_t, OnAwake = 0, WhenEnabled = 1, Delayed = 2, OnDemand = 3, OnFirstPhysicsStep = 4)

/// Fills a place of a view with content that isn't part of its template, and shows a stub until it is there. What can't
/// be had is logged; the stub stays then.
class BaseLoader : public Component {
    VANTREL_OBJECT(BaseLoader)
    LoadTypes LoadType = LoadTypes::OnAwake;
    float DelaySeconds = 0;
    /// Its bundle is downloaded before others.
    bool RiseLoadPriority = false;
    /// The content: an object of a bundle, or the path of a template that comes with the program.
    String BundleObjectName;
    bool DestroyStubAfterLoad = false;
    bool DisableStubAfterLoad = false;
    Link<SceneNode> Stub;
    bool LogLoadingErrors = true;
    NodeEvent<> Loaded{"BaseLoader.Loaded"};

    virtual void Load() = 0;
    /// Other content.
    virtual void Load(const String& objectName);
    /// Forgets the content, and destroys it if asked to.
    virtual void Unload(bool destroyInstance) = 0;
    virtual bool IsLoaded() const = 0;
    /// It waits for a bundle.
    bool IsLoading() const noexcept { return !String::IsNullOrEmpty(_waitingFor); }

protected:
    // How the bundles are asked for this kind of content.
    virtual bool CanGetBundleForObject(const String& name) const = 0;
    virtual void GetOrWaitObject(const String& name) = 0;
    virtual void UnsubscribeLoadingObject(const String& name) = 0;

    void TryLoadBundle();
    /// Of whatever asked `TryLoadBundle`.
    void StopWaiting();
    /// Asks again when it is enabled.
    void PauseWaiting();
    void BundleArrived() noexcept { _waitingFor = nullptr; }

    void EnableStub();
    void DisableStub();
    /// Switches it off at once; it goes with the frame's end.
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
