#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class CharacterInfo;
class UserCharacterData;

/// The player's character, which is the player's figure in the game. Each character has a race and a gender, and
/// gives bonuses to some types of troops.
class CharacterWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnCharacterChanged{"CharacterWrapper.OnChanged"};

    /// Returns the data about the player's character, or null until the player has chosen one.
    const Ref<UserCharacterData>& CharacterData() const;
    bool HasData() const { return CharacterData() != nullptr; }
    /// Returns the id of the player's character, or 0 until the player has chosen one.
    int32_t CharacterTypeId() const;
    /// Returns the configuration of the player's character. Players who haven't chosen a character yet get the bonuses
    /// of the first one, so this function returns the first one for them. Returns null if the configuration doesn't
    /// contain the character.
    Ref<const CharacterInfo> GetCurrentCharacter() const;

    // The character's bonuses for a type of troops, in percent.
    double GetAttackBonus(int32_t typeId) const;
    double GetDefenceBonus(int32_t typeId) const;
    double GetSpeedBonus(int32_t typeId) const;
    double GetConstructionSpeedBonus(int32_t typeId) const;

    /// Sets the player's character. The id 0 means no character.
    void SetCharacterId(int32_t id);

private:
    double GetBonus(Dictionary<int32_t, double> CharacterInfo::* bonuses, int32_t typeId) const;
};

}
