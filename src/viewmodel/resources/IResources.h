#pragma once

#include "base/Action.h"
#include "base/String.h"
#include "engine/nodes/Link.h"

namespace vantrel {

/// Templates and assets that come with the program, wherever it keeps them. Main thread only.
class IResources : public Interface {
public:
    /// Calls back once there is something to load from.
    virtual void Initialize(const Action<>& onComplete) = 0;
    /// Absent when there is none of this kind.
    template <class T>
    Link<T> Load(const String& path) {
        return Load(path, *TypeOf<T>).template As<T>();
    }
    virtual Link<Object> Load(const String& path, const TypeInfo& type) = 0;
};

}
