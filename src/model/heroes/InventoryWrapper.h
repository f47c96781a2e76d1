#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;
class UserInventoryData;

class InventoryWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnInventoryChanged{"InventoryWrapper.OnChanged"};

    bool HasData() const;
    /// Never absent.
    List<Ref<SceneObject>> Items() const;
    /// Those that are being turned to dust.
    List<Ref<SceneObject>> GetPowderingInventoryItems() const;
    /// What that would give.
    double GetPowderDustAmount(const SceneObject& item) const;
};

class InventoryWrapper : public InventoryWrapperReadOnly {
public:
    using InventoryWrapperReadOnly::InventoryWrapperReadOnly;

    void AddDust(double amount);
    /// Whether there was one; for `removeSealedInfo`, whether what was known of a sealed one is gone, too.
    bool TryRemoveInventoryItem(int64_t id, bool removeSealedInfo);

private:
    /// Made when there is none.
    UserInventoryData& Data();
};

}
