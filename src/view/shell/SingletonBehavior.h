#pragma once

#include "core/LogManager.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// Base of components of which there is one at a time. Its node stays when another scene comes, and a second one on
/// another node goes at once. They use these hooks in place of `WhenCreated` and `WhenDestroyed`.
template <class T>
class SingletonBehavior : public Component {
public:
    /// Absent when there is none.
    static const Link<T>& Instance() noexcept { return Current(); }

protected:
    virtual void OnAwaking() {}
    virtual void OnDestroying() {}
    virtual bool DestroyOnLoad() const { return false; }

    void WhenCreated() final {
        if (Instance()) {
            if (Instance()->Node() != Node()) return Node()->Destroy();
            return Logger("SingletonBehavior").ErrorFormat("More than one {0} on one object.", T::ThisType.Name());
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
