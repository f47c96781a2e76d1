#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/heroes/PowerBonus.h"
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

    // Both in percent, in `TroopsBonuses.cpp`.
    static PowerBonus GetInventoryItemPowerBonus(const SceneObject& item);
    /// Of all items that the player wears, for troops of a type.
    PowerBonus GetPowerBonus(int32_t troopsTypeId) const;
    double GetAttackPowerBonus(int32_t troopsTypeId) const { return GetPowerBonus(troopsTypeId).AttackBonus; }
    double GetDefensePowerBonus(int32_t troopsTypeId) const { return GetPowerBonus(troopsTypeId).DefenseBonus; }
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
