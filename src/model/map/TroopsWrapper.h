#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Resources;
class SceneObjectType;
class Troops;
class TroopsAddUndoState;
class TroopsFactoryWrapper;
class TroopsFactoryWrapperReadOnly;

class TroopsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Where troops are trained.
    TroopsFactoryWrapperReadOnly& Factory() const;

    /// What troops change by the hour: upkeep is below 0. Bonuses lower it, in percent by troops type, and may be
    /// absent. A type that the configuration doesn't know throws.
    Ref<Resources> CalculateTroopsConsumption(const Troops& troops, const Dictionary<int32_t, double>& bonuses) const;

    // By the configuration alone: an attacker's attack, a defender's average defence, a spy's skill.
    static double GetPureTroopPower(const SceneObjectType& type);
    static double GetPureTroopPower(int32_t typeId);

    const UserEvent<> OnTroopsChanged{"Troops.OnTroopsChanged"};

protected:
    void SetUp() override;

    Ref<TroopsFactoryWrapper> _factory;
};

class TroopsWrapper : public TroopsWrapperReadOnly {
public:
    using TroopsWrapperReadOnly::TroopsWrapperReadOnly;

    TroopsFactoryWrapper& Factory() const { return *_factory; }

    // Missiles go to their storage, the rest into the bunker as far as that is allowed and has room, or else home. Give
    // what to undo it with.
    Ref<TroopsAddUndoState> AddTroops(const Troops& troops, bool bunkerAllowed);
    /// Takes back what was added. Fewer than that throw.
    void RemoveTroops(const TroopsAddUndoState& added);
    Ref<TroopsAddUndoState> AddSectorTroops(const Troops& troops) { return AddTroops(troops, false); }
};

}
