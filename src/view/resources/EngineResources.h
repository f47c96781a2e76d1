/*
 * Passes each load straight to the store of built-in resources and keeps no state of its own.
 */
#pragma once

#include "engine/resources/BuiltIn.h"
#include "viewmodel/resources/IResources.h"

namespace vantrel {

/// Loads resources from the folder "data/Resources".
class EngineResources : public Implements<Object, IResources> {
public:
    using IResources::Load;
    // Nothing needs preparing, so `onComplete` runs before this method returns.
    void Initialize(const Action<>& onComplete) override { onComplete.SafeInvoke(); }
    Link<Object> Load(const String& path, const TypeInfo& type) override { return BuiltIn::Store()->Load(path, type); }
};

}
