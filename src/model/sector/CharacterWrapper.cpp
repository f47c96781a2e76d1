/*
 * Keeps the player's chosen character in the game data and looks up its troop bonuses in the
 * static configuration. The public bonus getters differ only in the dictionary they pass to
 * GetBonus(), which takes the character from GetCurrentCharacter(). Null character data means that
 * no choice was made, and both the getters and SetCharacterId() rely on this.
 */
#include "model/sector/CharacterWrapper.h"

#include "model/config/StaticCharacterData.h"
#include "model/config/StaticData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/sector/UserCharacterData.h"

namespace vantrel {

VANTREL_USER_PART(CharacterWrapper, CharacterData)

const Ref<UserCharacterData>& CharacterWrapper::CharacterData() const { return GameData().CharacterData; }
int32_t CharacterWrapper::CharacterTypeId() const { return HasData() ? CharacterData()->TypeId : 0; }

Ref<const CharacterInfo> CharacterWrapper::GetCurrentCharacter() const {
    constexpr int32_t FirstCharacterId = 1;
    const auto& characters = StaticData::Current()->CharacterData;
    return characters ? characters->Get(HasData() ? CharacterTypeId() : FirstCharacterId) : nullptr;
}

// `bonuses` selects which dictionary of the character to read. Without a configured character or
// that dictionary, the bonus is 0.
double CharacterWrapper::GetBonus(Dictionary<int32_t, double> CharacterInfo::* bonuses, int32_t typeId) const {
    const auto character = GetCurrentCharacter();
    return character && (*character).*bonuses ? ((*character).*bonuses).GetValueOrDefault(typeId) : 0;
}

double CharacterWrapper::GetAttackBonus(int32_t typeId) const {
    return GetBonus(&CharacterInfo::TroopsAttackBonus, typeId);
}
double CharacterWrapper::GetDefenceBonus(int32_t typeId) const {
    return GetBonus(&CharacterInfo::TroopsDefBonus, typeId);
}
double CharacterWrapper::GetSpeedBonus(int32_t typeId) const {
    return GetBonus(&CharacterInfo::TroopsMoveSpeedBonus, typeId);
}
double CharacterWrapper::GetConstructionSpeedBonus(int32_t typeId) const {
    return GetBonus(&CharacterInfo::TroopsConstructionSpeedBonus, typeId);
}

/// New players have no character until they choose one. If this first choice is undone, `id` is 0.
void CharacterWrapper::SetCharacterId(int32_t id) {
    constexpr int32_t NoCharacter = 0;
    auto& data = GameData().CharacterData;
    // Drop the object instead of storing 0 in it. HasData() tests only for null, so
    // GetCurrentCharacter() would otherwise look up id 0 instead of 1.
    if (id == NoCharacter) {
        data = nullptr;
        return;
    }
    if (!data) data = New<UserCharacterData>();
    data->TypeId = id;
}

}
