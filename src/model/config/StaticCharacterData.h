/*
 * Holds plain data about characters, avatars and countries; avatars refer to characters by number
 * instead of holding references to them.
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class LocalizedText;
class Resources;

VANTREL_ENUM(Race, int32_t, Elf = 0, Orc = 1, Human = 2)

VANTREL_ENUM(Gender, int32_t, Male = 0, Female = 1)

VANTREL_FLAGS(CountryRegion, int32_t, Africa = 1, Asia = 2, Europe = 4, NorthAmerica = 8, AustraliaOceania = 16,
              SouthAmerica = 32)

class CharacterInfo : public Object {
    VANTREL_OBJECT(CharacterInfo)
    int32_t Id = 0;
    /* `{}` gives the value 0, which is `Elf`, so a race that was never filled in looks the same as
       a real one. */
    Race CharacterRace{};
    Gender CharacterGender{};
    Ref<const Resources> Price;
    Ref<const LocalizedText> Name;
    Ref<const LocalizedText> Description;
    Dictionary<int32_t, double> TroopsAttackBonus;
    Dictionary<int32_t, double> TroopsDefBonus;
    Dictionary<int32_t, double> TroopsMoveSpeedBonus;
    Dictionary<int32_t, double> TroopsConstructionSpeedBonus;
};

class StaticCharacterData : public Object {
    VANTREL_OBJECT(StaticCharacterData)
    List<Ref<const CharacterInfo>> Characters;

    Ref<const CharacterInfo> Get(int32_t id) const;
};

class AvatarInfo : public Object {
    VANTREL_OBJECT(AvatarInfo)
    int32_t Index = 0;
    List<int32_t> CharacterIds;
};

/* `Region` can hold several regions at once, because each has its own bit: Asia and Europe
   together are 2 + 4 = 6. The default 0 contains none. */
class CountryInfo : public Object {
    VANTREL_OBJECT(CountryInfo)
    CountryRegion Region{};
    String Code;
};

}
