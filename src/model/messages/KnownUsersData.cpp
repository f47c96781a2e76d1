/*
 * Registers the short field names of the contact and favourite lists, and takes over a newer set
 * of them. An update handles the contact data apart from the other members and then queues both
 * change events.
 */
#include "model/messages/KnownUsersData.h"

#include "base/Register.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/UserContactData.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(KnownUser, Object,
    FIELD(UserId, "u"),
    FIELD(EditTime, "t"))

VANTREL_TYPE(FavoriteUser, Object,
    FIELD(UserId, "u"),
    FIELD(TypeId, "t"),
    FIELD(Comment, "c"),
    FIELD(AddDate, "d"))

VANTREL_TYPE(FavoriteLocation, Object,
    FIELD(Id, "u"),
    FIELD(TypeId, "t"),
    FIELD(Comment, "c"),
    FIELD(AddDate, "d"))

VANTREL_TYPE(KnownUsersData, Object,
    FIELD(FriendUserIds, "u"),
    FIELD(MateUserIds, "f"),
    FIELD(ClanEnemyUserIds, "b"),
    FIELD(FavoriteUsers, "k"),
    FIELD(ExtraFavoriteUsersCount, "a"),
    FIELD(EnemyUserData, "n"),
    FIELD(IncomeEnemyUserData, "i"),
    FIELD(KnownLocations, "l"),
    FIELD(ContactData, "ucd"))

void KnownUsersData::Update(UserEditGuard& user, const Ref<KnownUsersData>& other) {
    // `CopyMembers()` would replace `ContactData` with the one from `other`, so this local
    // reference carries the separately updated contacts past the copy.
    auto contacts = ContactData;
    UpdatableUtils::Update(user, contacts, other->ContactData);
    // This replaces the favourites too, so unsent changes are missing until `ApplyFavoriteUsers()`
    // and `ApplyFavoriteLocation()` make them again.
    UpdatableUtils::CopyMembers(*this, *other);
    ContactData = contacts;
    user.KnownUsers().OnFavoriteUsersChanged.Enqueue();
    user.KnownUsers().OnContactsChanged.Enqueue();
}

}
