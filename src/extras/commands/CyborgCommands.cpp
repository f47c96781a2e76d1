#include "extras/commands/CyborgCommands.h"

#include "base/Register.h"
#include "model/army/TroopsAddUndoState.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticCyborgData.h"
#include "model/config/StaticData.h"
#include "model/map/CyborgsWrapper.h"
#include "model/map/UserCyborgData.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(CreateCyborgInput, Object,
    FIELD(FriendUserId, "u"))

static void RequireFriend(const UserReadGuard& user, int64_t id, const char* message) {
    const auto& friends = user.KnownUsers().FriendUserIds();
    if (!friends || !friends.Contains(id)) throw ClientLogicException(ErrorCode::Cyborg_UserIsNotFriend, message);
}

using IdList = List<int64_t> UserCyborgData::*;

/// Adds an id to a list of the player's cyborg data, and returns the undo step.
static Action<UserEditGuard&> AddId(UserEditGuard& user, IdList list, int64_t id) {
    auto& ids = user.Cyborgs().CyborgData().*list;
    if (!ids) ids = List<int64_t>::New();
    ids.Add(id);
    return [=](UserEditGuard& user) { (user.Cyborgs().CyborgData().*list).Remove(id); };
}

/// Checks if the player can create a cyborg from this friend. Cyborgs are troops, and each cyborg of a player is
/// created from a different friend. There are limits for new cyborgs per day and for all cyborgs that the player owns.
void CreateCyborgCmd::Validate(const UserReadGuard& user, const Ref<CreateCyborgInput>& input) {
    const auto& cyborgs = user.Cyborgs();
    if (!user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdCyborgLaboratory))
        throw ClientLogicException(ErrorCode::Cyborg_CyborgLaboratoryRequired,
                                   "Cyborg laboratory is required to create cyborgs");
    if (cyborgs.TodayCyborgsCreatedByMe() >= cyborgs.CreatedCyborgsDailyLimit())
        throw ClientLogicException(ErrorCode::Cyborg_CyborgsCreatedDailyLimitReached,
                                   "Cyborgs created daily limit reached");
    if (cyborgs.CyborgUserIds().Count() >= cyborgs.CyborgsLimit())
        throw ClientLogicException(ErrorCode::Cyborg_TotalCyborgsLimitReached, "Cyborgs limit reached");
    if (cyborgs.CyborgUserIds().Contains(input->FriendUserId))
        throw ClientLogicException(ErrorCode::Cyborg_CyborgIsAlreadyCreatedFromUser,
                                   "Cyborg is already created from this user");
    RequireFriend(user, input->FriendUserId, "User should be friend to create cyborgs");
}

/// Adds the cyborg to the player's troops before the server has answered. Stores from which friend the cyborg was
/// created, and counts the cyborg for today and in the player's statistics.
void CreateCyborgCmd::PreEdit(UserEditGuard& user, const Ref<CreateCyborgInput>& input) {
    // The caller can put the cyborg into the bunker. For some players, all new troops go there automatically. The
    // server enables this feature by registration time, and during a test only for a part of the user ids.
    const bool hideInBunker =
        _autoHideInBunker || Features()->Shop->IsAutohideTroopsEnabled(user.Id(), user.Stats().RegistrationTime());
    const auto addedTroops =
        user.Troops().AddTroops(static_cast<int32_t>(TroopsTypeId::CyborgUnit1), /*count=*/1, hideInBunker);
    AddUndo([addedTroops](UserEditGuard& user) { user.Troops().RemoveTroops(*addedTroops); });

    const int64_t friendId = input->FriendUserId;
    AddUndo(AddId(user, &UserCyborgData::CyborgUserIds, friendId));
    // `MadeCyborgFromUserIds` contains each friend only once, even if the player creates another cyborg from the same
    // friend later.
    if (!user.Cyborgs().MadeCyborgFromUserIds().Contains(friendId))
        AddUndo(AddId(user, &UserCyborgData::MadeCyborgFromUserIds, friendId));
    ++user.Cyborgs().CyborgData().TodayCyborgsCreatedByMe;
    user.Stats().CyborgCreated();
    AddUndo([](UserEditGuard& user) {
        --user.Cyborgs().CyborgData().TodayCyborgsCreatedByMe;
        user.Stats().UndoCyborgCreated();
    });
}

/// Checks if the player can give a cyborg to this friend. Each friend can get one cyborg per day from the player, and
/// there is a limit for the number of friends per day.
void CreateCyborgForUserCmd::Validate(const UserReadGuard& user, const Ref<CreateCyborgInput>& input) {
    const auto servedUserIds = user.Cyborgs().TodayCyborgsCreatedForUserIds();
    if (servedUserIds.Count() >= StaticData::Current()->CyborgData->CyborgsCreatedForOtherUsersDailyLimit)
        throw ClientLogicException(ErrorCode::Cyborg_CyborgsCreatedForOtherUserDailyLimitReached,
                                   "Cyborgs created for other users daily limit reached");
    if (servedUserIds.Contains(input->FriendUserId))
        throw ClientLogicException(ErrorCode::Cyborg_CyborgIsAlreadyCreatedForGivenUser,
                                   "Cyborg is already created for this user");
    RequireFriend(user, input->FriendUserId, "User should be friend to create cyborg for him");
}

void CreateCyborgForUserCmd::PreEdit(UserEditGuard& user, const Ref<CreateCyborgInput>& input) {
    AddUndo(AddId(user, &UserCyborgData::TodayCyborgsCreatedForUserIds, input->FriendUserId));
    if (!user.Cyborgs().MadeCyborgForUserIds().Contains(input->FriendUserId))
        AddUndo(AddId(user, &UserCyborgData::MadeCyborgForUserIds, input->FriendUserId));
}

}
