#pragma once

#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// The base class of components that exist only once. The node of the component is kept when the scene changes. If a
/// second component is created on another node, that node is destroyed. Subclasses must override `OnAwaking` and
/// `OnDestroying` instead of `WhenCreated` and `WhenDestroyed`.
template <class T>
class SingletonBehaviour : public Component {
public:
    /// Returns null if the component doesn't exist.
    static const Link<T>& Instance() noexcept { return Current(); }

protected:
    virtual void OnAwaking() {}
    virtual void OnDestroying() {}
    virtual bool DestroyOnLoad() const { return false; }

    void WhenCreated() final {
        if (Instance()) {
            if (Instance()->Node() != Node()) return Node()->Destroy();
            return Logger("SingletonBehaviour").ErrorFormat("More than one {0} on one object.", T::ThisType.Name());
        }
        Current() = static_cast<T*>(this);
        if (!DestroyOnLoad() && !Node()->Parent()) Node()->KeepAcrossScenes();
        OnAwaking();
    }
    void WhenDestroyed() final {
        if (Instance().Get() != static_cast<T*>(this)) return;
        OnDestroying();
        Current() = nullptr;
    }

private:
    static Link<T>& Current() noexcept {
        static auto& current = *new Link<T>();
        return current;
    }
};

}
