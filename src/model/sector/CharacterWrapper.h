#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class CharacterInfo;
class UserCharacterData;

/// The race and gender of the player, which make some troops stronger.
class CharacterWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnCharacterChanged{"CharacterWrapper.OnChanged"};

    /// Null until the player has chosen one.
    const Ref<UserCharacterData>& CharacterData() const;
    bool HasData() const { return CharacterData() != nullptr; }
    /// 0 until then.
    int32_t CharacterTypeId() const;
    /// Until then the first one; null when the configuration lacks it.
    Ref<const CharacterInfo> GetCurrentCharacter() const;

    // By troops type, in percent.
    double GetAttackBonus(int32_t typeId) const;
    double GetDefenceBonus(int32_t typeId) const;
    double GetSpeedBonus(int32_t typeId) const;
    double GetConstructionSpeedBonus(int32_t typeId) const;

private:
    double GetBonus(Dictionary<int32_t, double> CharacterInfo::* bonuses, int32_t typeId) const;
};

class CharacterWrapper : public CharacterWrapperReadOnly {
public:
    using CharacterWrapperReadOnly::CharacterWrapperReadOnly;

    /// 0 for none.
    void SetCharacterId(int32_t id);
};

}
