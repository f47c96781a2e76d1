#pragma once

#include "screens/controls/RelatedObjItemContext.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// One thing that troops are measured by: "Speed  12 (10 + 2) km/h".
class UnitParameterContext : public SimpleContext {
    VANTREL_OBJECT(UnitParameterContext)
    StringProperty Title, Value;
    /// One of `Pictures`.
    StringProperty Picture;
    /// Of the most that there is, from 0 to 1; not all have one.
    FloatProperty Progress;

    struct State {
        String Title, Value;
        double Progress = 0;
        const char* Picture = "Rewards/Energy";
    };
    void Set(const State& state);
};

/// What one of a kind of troops can do.
class UnitParametersContext : public SimpleContext {
    VANTREL_OBJECT(UnitParametersContext)
public:
    Child<ContextList<UnitParameterContext>> Parameters;
    /// Of troops of the future.
    Child<ContextList<UnitParameterContext>> FutureAbilities;
    /// Whom a strategic unit makes stronger, how many of them, and by how much at most.
    Child<ContextList<RelatedObjItemContext>> StrategistGroup;
    BoolProperty ShowStrategist;
    StringProperty StrategistUnitsCapacity, StrategistMaxBonus;

    /// `defencePoints` are those of the building that fields them, at its level; absent for the first level with them.
    void Set(const UserReadGuard& user, const UnitInfoState& unit, std::optional<int32_t> defencePoints = {});

private:
    using States = List<UnitParameterContext::State>;

    static States GetParameters(const UserReadGuard& user, const UnitInfoState& unit,
                                std::optional<int32_t> defencePoints);
    static void AddHospital(const UserReadGuard& user, int32_t typeId, States& states);
    static States GetFutureAbilities(const UserReadGuard& user, const UnitInfoState& unit);
    void ShowStrategy(const SceneObjectType& type);
};

}
