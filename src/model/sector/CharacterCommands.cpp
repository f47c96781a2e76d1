#include "model/sector/CharacterCommands.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/StaticCharacterData.h"
#include "model/config/StaticData.h"
#include "model/economy/ConstructionSteps.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBmiData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/CharacterWrapper.h"
#include "model/sector/SectorNotifications.h"
#include "model/sector/SectorWrapper.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(SetRaceAndGenderExInput, Object,
    FIELD(CharacterId, "c"),
    FIELD(ChangeAvatarIfDeleted, "a"))

static constexpr auto CharacterItem = static_cast<int32_t>(BlackMarketItemId::ItemSelectCharacter);

/// Some avatars are only for certain characters. Returns `avatar` if it fits the player's new character, and otherwise
/// another avatar that fits. If the game no longer contains `avatar`, replaces it only if `changeIfDeleted` is true.
static String GetFittingAvatar(const String& avatar, int32_t characterId, bool changeIfDeleted) {
    const auto configuration = StaticData::Current();
    const auto& avatars = configuration->AvatarInfosData;
    int32_t index = 0;
    // An avatar is the index of a picture in `avatars`. If `avatar` isn't a number, return it unchanged.
    if (!avatars || !TryParse(avatar.ViewOrEmpty(), index)) return avatar;
    const auto isForCharacter = [&](const Ref<const AvatarInfo>& avatarInfo) {
        return avatarInfo->CharacterIds && avatarInfo->CharacterIds.Contains(characterId);
    };
    const auto isForAll = [](const Ref<const AvatarInfo>& avatarInfo) { return !avatarInfo->CharacterIds; };
    const auto current = avatars.FirstOrDefault([&](const auto& avatarInfo) { return avatarInfo->Index == index; });
    const bool isDeleted = !current;
    if (isDeleted && !changeIfDeleted) return avatar;
    if (!isDeleted && (isForCharacter(current) || isForAll(current))) return avatar;
    auto fitting = avatars.FirstOrDefault(isForCharacter);
    if (!fitting) fitting = avatars.FirstOrDefault(isForAll);
    if (!fitting) throw ClientLogicException("Avatar not found for this character");
    return ToString(fitting->Index);
}

CharacterChange::CharacterChange(int32_t characterId, bool changeAvatarIfDeleted)
    : _characterId(characterId),
      _changeAvatarIfDeleted(changeAvatarIfDeleted),
      _payment(FirebaseItemCategory::ChangeCharacter, characterId) {}

/// Checks if the player can choose this character, which is the player's figure in the game. A change uses up an item,
/// and some characters also cost resources. Also finds an avatar that fits the new character.
void CharacterChange::Validate(const UserReadGuard& user) {
    const auto characters = StaticData::Current()->CharacterData;
    if (!characters) throw ClientLogicException("Static character data is null");
    _character = characters->Get(_characterId);
    if (!_character) throw ClientLogicException("Character with given type id does not exist!");
    if (_character->Price) _payment.Require(user, _character->Price, "Not enough resources");
    if (!user.BlackMarket().HasItems(CharacterItem))
        throw ClientLogicException(ErrorCode::Sector_NoItemToSelectCharacter,
                                   "User doesn't have item to change character");
    _avatar = GetFittingAvatar(user.Sector().Avatar(), _characterId, _changeAvatarIfDeleted);
}

static void Set(UserEditGuard& user, int32_t characterId, const String& avatar) {
    user.Character().SetCharacterId(characterId);
    user.ConstructionData()->UpdateAcceleration(user, user.Normalization().Time());
    if (user.Sector().Avatar() != avatar) user.Sector().SetAvatar(avatar);
    AppModel::UserNotes().Update(user.Id(), characterId, avatar);
    user.Character().OnCharacterChanged.Enqueue();
}

/// Each character makes the training of some troops faster, so the change also moves the end of the current training.
/// The undo restores the old times.
Action<UserEditGuard&> CharacterChange::Apply(UserEditGuard& user) const {
    const auto refund = _character->Price ? _payment.Pay(user) : Action<UserEditGuard&>();
    const auto returnItem = user.BlackMarket().UseItem(CharacterItem);
    const int32_t characterBefore = user.Character().CharacterTypeId();
    const String avatarBefore = user.Sector().Avatar();
    const auto restoreTrainingTimes = ConstructionSteps::KeepTrainingTimes(user);
    Set(user, _characterId, _avatar);
    return [=](UserEditGuard& user) {
        if (refund) refund(user);
        returnItem(user);
        Set(user, characterBefore, avatarBefore);
        restoreTrainingTimes(user);
    };
}

void CharacterChange::Notify(UserEditGuard& user) const {
    user.Notifications().Enqueue(New<CharacterChangedNotification>());
}

}
