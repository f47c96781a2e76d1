#pragma once

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;

class InventoryWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnInventoryChanged{"InventoryWrapper.OnChanged"};

    bool HasData() const;
    /// Never absent.
    List<Ref<SceneObject>> Items() const;
    /// Those that are being turned to dust.
    List<Ref<SceneObject>> GetPowderingInventoryItems() const;
};

class InventoryWrapper : public InventoryWrapperReadOnly {
public:
    using InventoryWrapperReadOnly::InventoryWrapperReadOnly;
};

}
