#pragma once

#include "screens/controls/RelatedObjItemContext.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A row with one value of a troop type, for example "Speed  12 (10 + 2) km/h".
class UnitParameterContext : public Context {
    VANTREL_OBJECT(UnitParameterContext)
    StringProperty Title, Value;
    /// The name of a picture in the folder `Pictures`.
    StringProperty Picture;
    /// The value as a part of the largest value of all troops, from 0 to 1. 0 if there is no bar.
    FloatProperty Progress;

    struct State {
        String Title, Value;
        double Progress = 0;
        const char* Picture = "Rewards/Energy";
    };
    void Set(const State& state);
};

/// A list with the values of a troop type.
class UnitParametersContext : public Context {
    VANTREL_OBJECT(UnitParametersContext)
public:
    Child<ContextList<UnitParameterContext>> Parameters;
    /// True if a value contains "??", which stands for the bonuses of another player. The screen then explains this
    /// sign.
    BoolProperty HasUnknownBonuses;
    /// The special abilities of the troops. Only troops of the future city have any.
    Child<ContextList<UnitParameterContext>> FutureAbilities;
    /// Only for strategic troops. Shows which troops they strengthen, how many, and the largest bonus.
    Child<ContextList<RelatedObjItemContext>> StrategistGroup;
    BoolProperty ShowStrategist;
    StringProperty StrategistUnitsCapacity, StrategistMaxBonus;

    /// Shows the values of a troop type. `defencePoints` is for robots in the base: it is their defence at their
    /// current level. If it is null, a robot is shown with the defence of its first level.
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
