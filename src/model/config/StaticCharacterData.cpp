/*
 * Pairs the members of the character, avatar and country types with short string keys, and finds a
 * character by its id with a linear search.
 */
#include "model/config/StaticCharacterData.h"

#include "base/Register.h"
#include "model/player/Resources.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(CharacterInfo, Object,
    FIELD(Id, "i"),
    FIELD(CharacterRace, "r"),
    FIELD(CharacterGender, "g"),
    FIELD(Price, "p"),
    FIELD(Name, "n"),
    FIELD(Description, "d"),
    FIELD(TroopsAttackBonus, "a"),
    FIELD(TroopsDefBonus, "b"),
    FIELD(TroopsMoveSpeedBonus, "z"),
    FIELD(TroopsConstructionSpeedBonus, "c"))

VANTREL_TYPE(StaticCharacterData, Object,
    FIELD(Characters, "c"))

VANTREL_TYPE(AvatarInfo, Object,
    FIELD(Index, "i"),
    FIELD(CharacterIds, "c"))

VANTREL_TYPE(CountryInfo, Object,
    FIELD(Region, "r"),
    FIELD(Code, "u"))

Ref<const CharacterInfo> StaticCharacterData::Get(int32_t id) const {
    // A missing list gives null instead of a search. If two characters had the same id, the one
    // that comes first in the list would be returned.
    return Characters ? Characters.FirstOrDefault([id](const auto& character) { return character->Id == id; })
                      : nullptr;
}

}
