#pragma once

#include "base/Action.h"
#include "base/String.h"
#include "engine/nodes/Link.h"

namespace vantrel {

/// Loads templates and assets that come with the program. Use this class only on the main thread.
class IResources : public Interface {
public:
    /// Calls `onComplete` when resources can be loaded.
    virtual void Initialize(const Action<>& onComplete) = 0;
    /// Loads a resource. Returns null if there is no resource of the type `T` at this path.
    template <class T>
    Link<T> Load(const String& path) {
        return Load(path, *TypeOf<T>).template As<T>();
    }
    virtual Link<Object> Load(const String& path, const TypeInfo& type) = 0;
};

}
