#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;
class SceneObjectType;
enum class TroopsGroupId : int32_t;

class GemWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"GemWrapper.OnChanged"};
    const UserEvent<Ref<SceneObject>> OnStateChanged{"GemWrapper.OnStateChanged"};

    // What the gems in slots add to troops, in percent; in `TroopsBonuses.cpp`.
    double GetTroopsBonusAttack(const SceneObjectType& troopType) const;
    /// Only for those that defend, against troops of that group.
    double GetTroopsBonusDefence(const SceneObjectType& troopType, TroopsGroupId groupId) const;
    double GetTroopsBonusDefenceAverage(const SceneObjectType& troopType) const;
};

class GemWrapper : public GemWrapperReadOnly {
public:
    using GemWrapperReadOnly::GemWrapperReadOnly;
};

}
