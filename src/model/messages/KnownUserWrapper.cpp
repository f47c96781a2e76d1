#include "model/messages/KnownUserWrapper.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceCityId.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/UserAllianceData.h"
#include "model/army/BattleResult.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/commands/RequestField.h"
#include "model/config/StaticData.h"
#include "model/config/StaticKnownUsersData.h"
#include "model/economy/DrawingArchive.h"
#include "model/map/UserWorldData.h"
#include "model/messages/KnownUsersData.h"
#include "model/messages/Message.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/UserInvitationData.h"
#include "model/messages/UserMessageData.h"
#include "model/player/User.h"
#include "model/player/UserClanData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/quests/RatingWinners.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_USER_PART(KnownUserWrapper, KnownUsersData)

namespace {

template <class T>
bool Has(const List<T>& list, int64_t id) {
    if (!list) return false;
    if constexpr (std::is_same_v<T, int64_t>)
        return list.Contains(id);
    else
        return list.Any([&](const auto& each) { return each->UserId == id; });
}

int64_t& IdOf(FavoriteUser& favorite) { return favorite.UserId; }
int64_t& IdOf(FavoriteLocation& favorite) { return favorite.Id; }

template <class T>
int32_t IndexOf(const List<Ref<T>>& favorites, int64_t id) {
    return favorites ? favorites.FindIndex([&](const auto& each) { return IdOf(*each) == id; }) : -1;
}

template <class T>
Ref<T> FindFavorite(const List<Ref<T>>& favorites, int64_t id) {
    const int32_t index = IndexOf(favorites, id);
    return index >= 0 ? favorites[index] : nullptr;
}

template <class T>
void PutFirst(List<T>& list, const std::type_identity_t<T>& item, int32_t limit) {
    list.Insert(0, item);
    if (list.Count() > limit) list.RemoveRange(limit, list.Count() - limit);
}

/// `pending` contains the favourites that the player has changed since the last request. The next request sends them to
/// the server. Adds a favourite to this list, and removes an older entry for the same player or location.
template <class T>
void SetPending(List<Ref<T>>& pending, const Ref<T>& favorite) {
    const int32_t olderIndex = IndexOf(pending, IdOf(*favorite));
    if (olderIndex >= 0) {
        if (pending[olderIndex] == favorite) return;  // the entry is the same object, so it has the new values
        pending.RemoveAt(olderIndex);
    }
    pending.Add(favorite);
}

/// Adds a player or a location to the favourites, or changes an existing favourite. If `typeId` is `Removed`, removes
/// the favourite instead, and ignores `comment`. The change stays in `pending` until a request has sent it to the
/// server. Returns false if the favourite to remove doesn't exist.
template <class T>
bool ChangeFavorite(List<Ref<T>>& favorites, List<Ref<T>>& pending, int64_t id, FavoriteUserTypeId typeId,
                    const String& comment) {
    if (!favorites) favorites = List<Ref<T>>::New();
    const int32_t index = IndexOf(favorites, id);
    const bool isFavorite = index >= 0;
    const bool mustRemove = typeId == FavoriteUserTypeId::Removed;
    if (!isFavorite && mustRemove) return false;
    const auto favorite = isFavorite ? favorites[index] : New<T>();
    IdOf(*favorite) = id;  // IdOf() returns a reference to the member with the id
    favorite->TypeId = typeId;
    if (!mustRemove) favorite->Comment = comment;
    SetPending(pending, favorite);
    if (mustRemove)
        favorites.RemoveAt(index);
    else if (!isFavorite)
        favorites.Add(favorite);
    return true;
}

/// Removes all changes from `pending` and returns copies of them, because the originals may change while the request is
/// written.
template <class T>
List<Ref<T>> Purge(List<Ref<T>>& pending) {
    if (pending.Count() == 0) return nullptr;
    auto purged = pending.Select([](const auto& favorite) { return New<T>(*favorite); });
    pending.Clear();
    return purged;
}

/// Puts the changes of a failed request back into `pending`. Skips favourites that the player has changed again since
/// the request, because the newer change counts.
template <class T>
void UndoPurge(List<Ref<T>>& pending, const List<Ref<T>>& favorites) {
    if (!favorites) return;
    for (const auto& favorite : favorites)
        if (IndexOf(pending, IdOf(*favorite)) < 0) pending.Add(favorite);
}

/// The server has sent the list of favourites without the player's latest changes. Makes these changes again in the new
/// list. Returns false if there are no such changes.
template <class T>
bool ReapplyChanges(List<Ref<T>>& favorites, const List<Ref<T>>& pending) {
    if (pending.Count() == 0) return false;
    if (!favorites) favorites = List<Ref<T>>::New();
    for (const auto& change : pending) {
        const int32_t index = IndexOf(favorites, IdOf(*change));
        if (change->TypeId == FavoriteUserTypeId::Removed) {
            if (index >= 0) favorites.RemoveAt(index);
        } else if (index < 0) {
            favorites.Add(change);
        } else {
            favorites[index]->TypeId = change->TypeId;
            favorites[index]->Comment = change->Comment;
        }
    }
    return true;
}

void AddAll(HashSet<int64_t>& ids, const List<int64_t>& more) {
    if (!more) return;
    for (const int64_t id : more) ids.Add(id);
}

/// Adds one id from each record to `ids`. `id` is the member that contains it, for example `&KnownUser::UserId`. If
/// this member is optional, skips the records without a value.
template <class T, class Id>
void AddAll(HashSet<int64_t>& ids, const List<Ref<T>>& records, Id T::*id) {
    if (!records) return;
    for (const auto& record : records) {
        if constexpr (std::is_same_v<Id, int64_t>)
            ids.Add(record.Get()->*id);
        else if (record.Get()->*id)
            ids.Add(*(record.Get()->*id));
    }
}

/// Calls `addId` with the id of each player or location that appears in a message or takes part in a march. The ids of
/// locations are negative.
template <class AddId>
void ForEachParty(const List<Ref<Message>>& messages, const Ref<UserWorldData>& world, AddId addId) {
    for (const auto& message : messages) {
        if (message->Header->RefUserId) addId(*message->Header->RefUserId);
        const auto& body = message->Body;
        if (body->UserIdFrom) addId(*body->UserIdFrom);
        if (body->UserIdTo) addId(*body->UserIdTo);
        if (const auto& battle = body->BattleResult) {
            addId(battle->SectorUserId);
            addId(battle->AttackerUserId);
            addId(battle->DefenderUserId);
        }
    }
    if (world && world->Units) {
        for (const auto& unit : world->Units) {
            addId(unit->OwnerUserId);
            // Skip marches to raids and monsters. Their `TargetUserId` isn't the id of a player or location.
            if (unit->TargetTypeId == MapObjectTypeId::UserOrLocation || unit->TargetIsLocation())
                addId(unit->TargetUserId);
        }
    }
}

}

KnownUsersData& KnownUserWrapper::Data() const {
    auto& data = GameData().KnownUsersData;
    if (!data) data = New<KnownUsersData>();
    return *data;
}

const List<Ref<FavoriteUser>>& KnownUserWrapper::FavoriteUsers() const { return Data().FavoriteUsers; }
const List<Ref<FavoriteLocation>>& KnownUserWrapper::FavoriteLocations() const { return Data().KnownLocations; }
const List<int64_t>& KnownUserWrapper::FriendUserIds() const { return Data().FriendUserIds; }
const List<int64_t>& KnownUserWrapper::MateUserIds() const { return Data().MateUserIds; }
const List<int64_t>& KnownUserWrapper::ClanEnemyUserIds() const { return Data().ClanEnemyUserIds; }
const List<Ref<KnownUser>>& KnownUserWrapper::EnemyUserData() const { return Data().EnemyUserData; }

bool KnownUserWrapper::IsFriend(int64_t userId) const { return Has(FriendUserIds(), userId); }
bool KnownUserWrapper::IsMate(int64_t userId) const { return Has(MateUserIds(), userId); }
bool KnownUserWrapper::IsClanEnemy(int64_t userId) const { return Has(ClanEnemyUserIds(), userId); }
bool KnownUserWrapper::IsEnemy(int64_t userId) const { return Has(EnemyUserData(), userId); }
bool KnownUserWrapper::IsIncomingEnemy(int64_t userId) const { return Has(Data().IncomeEnemyUserData, userId); }

int32_t KnownUserWrapper::ExtraFavoriteUsersCount() const { return Data().ExtraFavoriteUsersCount; }

int32_t KnownUserWrapper::FavoriteUsersCurrentLimit() const {
    return ExtraFavoriteUsersCount() + StaticData::Current()->KnownUsersData->FavoriteUsersLimit;
}

bool KnownUserWrapper::CanAddFavoriteUser(int64_t userId) const {
    const auto isKept = [](const auto& favorite) { return favorite->TypeId != FavoriteUserTypeId::Removed; };
    const auto& favorites = FavoriteUsers();
    if (!favorites) return FavoriteUsersCurrentLimit() > 0;
    return favorites.Any([&](const auto& each) { return each->UserId == userId && isKept(each); }) ||
           favorites.Count(isKept) < FavoriteUsersCurrentLimit();
}

Ref<FavoriteUser> KnownUserWrapper::GetFavoriteUser(int64_t userId) const {
    return FindFavorite(FavoriteUsers(), userId);
}

Ref<FavoriteLocation> KnownUserWrapper::GetFavoriteLocation(int64_t locationId) const {
    return FindFavorite(FavoriteLocations(), locationId);
}

List<int64_t> KnownUserWrapper::GetFavoriteLocationIds() const {
    return FavoriteLocations() ? FavoriteLocations().Select(&FavoriteLocation::Id) : List<int64_t>::New();
}

List<Ref<Message>> KnownUserWrapper::Messages() const { return Owner().Messages().Repository().Messages(); }

List<int64_t> KnownUserWrapper::GetKnownUserIds() const {
    auto ids = HashSet<int64_t>::New();
    const auto& data = GameData();
    if (data.DrawingArchive) {
        AddAll(ids, data.DrawingArchive->ClicksForUserIds);
        AddAll(ids, data.DrawingArchive->ClicksFromUserIds);
    }
    AddAll(ids, FriendUserIds());
    AddAll(ids, MateUserIds());
    AddAll(ids, ClanEnemyUserIds());
    AddAll(ids, EnemyUserData(), &KnownUser::UserId);
    AddAll(ids, FavoriteUsers(), &FavoriteUser::UserId);
    if (data.MessageData) AddAll(ids, data.MessageData->BlackList);

    // Skip negative ids, because they belong to locations.
    const auto addUser = [&](int64_t id) {
        if (id >= 0) ids.Add(id);
    };
    const auto messages = Messages();
    ForEachParty(messages, data.WorldData, addUser);
    for (const auto& message : messages) {
        const auto& body = message->Body;
        if (body->BattleResult && body->BattleResult->Supporters)
            for (const auto& supporter : body->BattleResult->Supporters) addUser(supporter->UserId);
        if (body->RatingWinners && body->RatingWinners->Tops)
            for (const auto& top : body->RatingWinners->Tops)
                for (const auto& item : top.Value) addUser(item->EntityId);
        if (body->ChangedUserId.value_or(0) > 0) ids.Add(*body->ChangedUserId);
        if (body->AllianceCityMessageInfo && body->AllianceCityMessageInfo->UserInitiator != 0)
            addUser(body->AllianceCityMessageInfo->UserInitiator);
    }
    if (data.InvitationData) {
        AddAll(ids, data.InvitationData->AcceptedInvitations, &SocialInvitation::UserId);
        AddAll(ids, data.InvitationData->ReachedLevelInvitations, &SocialInvitation::UserId);
    }
    if (data.ClanData) {
        AddAll(ids, data.ClanData->Members, &ClanMember::UserId);
        AddAll(ids, data.ClanData->Invitations, &ClanInvitation::InviterUserId);
    }
    ids.Remove(User().Id);
    return ids.ToList();
}

/// Returns the ids of all alliances that the player's state mentions: the player's own alliance, alliances that have
/// invited the player, alliances that the player has asked to join, and those in messages. Screens show their names, so
/// the client must load their public data.
List<int64_t> KnownUserWrapper::GetKnownAllianceIds() const {
    auto ids = HashSet<int64_t>::New();
    const auto& alliance = GameData().AllianceData;
    if (!alliance) return ids.ToList();
    const auto addAlliance = [&](const std::optional<int64_t>& id) {
        if (id) ids.Add(*id);
    };
    addAlliance(alliance->AllianceId);
    AddAll(ids, alliance->Invitations, &UserAllianceInvitation::AllianceId);
    AddAll(ids, alliance->Requests, &UserAllianceRequest::AllianceId);
    for (const auto& message : Messages()) {
        addAlliance(message->Body->AllianceId);
        if (const auto& battle = message->Body->BattleResult) {
            addAlliance(battle->DefenderAllianceId);
            addAlliance(battle->AttackerAllianceId);
        }
    }
    return ids.ToList();
}

/// Returns the ids of all locations that the player's state mentions: those in messages and marches, the city of the
/// player's alliance, and the favourites. Screens show their names, so the client must load their public data.
List<int64_t> KnownUserWrapper::GetKnownLocationIds() const {
    auto ids = HashSet<int64_t>::New();
    ForEachParty(Messages(), GameData().WorldData, [&](int64_t id) {
        const bool isLocation = id < 0;  // ForEachParty() passes the ids of locations as negative numbers
        if (isLocation) ids.Add(-id);
    });
    const auto& alliance = GameData().AllianceData;
    const auto allianceNote =
        alliance && alliance->AllianceId ? AppModel::AllianceNotes()[*alliance->AllianceId] : nullptr;
    if (const auto cityId = GetCityLocationId(allianceNote)) ids.Add(*cityId);
    AddAll(ids, GetFavoriteLocationIds());
    return ids.ToList();
}

void KnownUserWrapper::InitIfNeed() {
    auto& data = Data();
    if (!data.EnemyUserData) data.EnemyUserData = List<Ref<KnownUser>>::New();
    if (!data.ClanEnemyUserIds) data.ClanEnemyUserIds = List<int64_t>::New();
    if (!data.MateUserIds) data.MateUserIds = List<int64_t>::New();
    if (!data.FriendUserIds) data.FriendUserIds = List<int64_t>::New();
}

/// Adds the other player to the mates if the troops or the caravan help, or to the enemies if the troops attack.
/// Enemies are in two lists. If they become mates later, they stay in the second list, `ClanEnemyUserIds`.
void KnownUserWrapper::UpdateOnUnitSent(const Unit& unit) {
    const int64_t userId = User().Id;
    const int64_t otherUserId = unit.OwnerUserId == userId ? unit.TargetUserId : unit.OwnerUserId;
    const bool isForPlayer = otherUserId >= 0 && unit.TargetTypeId == MapObjectTypeId::UserOrLocation;
    if (!isForPlayer || !unit.StateMovingForward) return;  // units on their way home change nothing
    if (otherUserId == userId) return;  // the march goes to one of the player's own outposts
    if (unit.TroopsPayload && !unit.TargetIsLocation()) {
        if (unit.TroopsPayload->Order == TroopsOrderId::Reinforcement) {
            AddMate(otherUserId);
        } else {
            AddEnemy(otherUserId);
            AddClanEnemy(otherUserId);
        }
    }
    // A caravan for a trading offer is a purchase and not help, so it doesn't make the other player a mate.
    if (unit.TradingPayload && !unit.TradingOfferPayload) AddMate(otherUserId);
}

void KnownUserWrapper::AddMate(int64_t userId) {
    InitIfNeed();
    RemoveUser(userId);
    PutFirst(Data().MateUserIds, userId, StaticData::Current()->KnownUsersData->MatesLimit);
    OnContactsChanged.Enqueue();
}

/// Puts a player at the beginning of the list of enemies, and removes the oldest enemy if the list is full.
void KnownUserWrapper::AddEnemy(int64_t userId) {
    InitIfNeed();
    RemoveUser(userId);  // also removes a mate, because nobody can be a mate and an enemy at the same time
    auto enemy = New<KnownUser>();
    enemy->UserId = userId;
    enemy->EditTime = AppModel::ServerTime().UtcNow();
    PutFirst(Data().EnemyUserData, enemy, StaticData::Current()->KnownUsersData->EnemiesLimit);
    OnContactsChanged.Enqueue();
}

void KnownUserWrapper::AddClanEnemy(int64_t userId) {
    RemoveClanEnemy(userId);
    PutFirst(Data().ClanEnemyUserIds, userId, StaticData::Current()->KnownUsersData->ClanEnemiesLimit);
}

void KnownUserWrapper::RemoveUser(int64_t userId) {
    auto& data = Data();
    if (data.MateUserIds) data.MateUserIds.Remove(userId);
    if (data.EnemyUserData) data.EnemyUserData.RemoveAll([&](const auto& enemy) { return enemy->UserId == userId; });
}

void KnownUserWrapper::RemoveClanEnemy(int64_t userId) {
    InitIfNeed();
    Data().ClanEnemyUserIds.Remove(userId);
    OnContactsChanged.Enqueue();
}

void KnownUserWrapper::SetFriendUserIds(const List<int64_t>& userIds) { Data().FriendUserIds = userIds.Clone(); }
void KnownUserWrapper::SetExtraFavoriteUsersCount(int32_t count) { Data().ExtraFavoriteUsersCount = count; }

/// Some quests ask the player to add a favourite. Completes these quests.
static void TryCompleteQuest() {
    QuestCompletionByClient::TryComplete(*UserReadGuard::Current(), QuestCompletionByClientCode::AddKnownUser, 0);
}

void KnownUserWrapper::MarkFavoriteUser(int64_t userId, FavoriteUserTypeId typeId, const String& comment) {
    if (ChangeFavorite(Data().FavoriteUsers, _changedFavoriteUsers, userId, typeId, comment))
        OnFavoriteUsersChanged.Enqueue();
    TryCompleteQuest();
}

void KnownUserWrapper::MarkFavoriteLocation(int64_t locationId, FavoriteUserTypeId typeId, const String& comment) {
    if (ChangeFavorite(Data().KnownLocations, _changedFavoriteLocations, locationId, typeId, comment))
        OnFavoriteUsersChanged.Enqueue();
    TryCompleteQuest();
}

List<Ref<FavoriteUser>> KnownUserWrapper::GetChangedFavoriteUsers() { return Purge(_changedFavoriteUsers); }
List<Ref<FavoriteLocation>> KnownUserWrapper::GetChangedFavoriteLocations() { return Purge(_changedFavoriteLocations); }

void KnownUserWrapper::UndoPurgeModifiedUsers(const List<Ref<FavoriteUser>>& favorites) {
    UndoPurge(_changedFavoriteUsers, favorites);
}

void KnownUserWrapper::UndoPurgeModifiedLocations(const List<Ref<FavoriteLocation>>& favorites) {
    UndoPurge(_changedFavoriteLocations, favorites);
}

void KnownUserWrapper::ApplyFavoriteUsers() {
    if (ReapplyChanges(Data().FavoriteUsers, _changedFavoriteUsers)) OnFavoriteUsersChanged.Enqueue();
}

void KnownUserWrapper::ApplyFavoriteLocation() {
    if (ReapplyChanges(Data().KnownLocations, _changedFavoriteLocations)) OnFavoriteUsersChanged.Enqueue();
}

VANTREL_REQUEST_FIELD(FavoriteUsers,
    .Purge = [](UserEditGuard& user) { return user.KnownUsers().GetChangedFavoriteUsers(); },
    .Undo = [](UserEditGuard& user, const auto& changed) { user.KnownUsers().UndoPurgeModifiedUsers(changed); },
    .Apply = [](UserEditGuard& user) { user.KnownUsers().ApplyFavoriteUsers(); })
VANTREL_REQUEST_FIELD(FavoriteLocations,
    .Purge = [](UserEditGuard& user) { return user.KnownUsers().GetChangedFavoriteLocations(); },
    .Undo = [](UserEditGuard& user, const auto& changed) { user.KnownUsers().UndoPurgeModifiedLocations(changed); },
    .Apply = [](UserEditGuard& user) { user.KnownUsers().ApplyFavoriteLocation(); })

}
