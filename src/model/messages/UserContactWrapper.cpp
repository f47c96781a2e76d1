#include "model/messages/UserContactWrapper.h"

#include <algorithm>

#include "core/AppModel.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/TradingPayload.h"
#include "model/messages/KnownUsersData.h"
#include "model/messages/UserContactData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"

namespace vantrel {

VANTREL_USER_PART(UserContactWrapper)

namespace {

using Table = UserContactInteractionData;

/// Returns the settings for contacts. Before the sign-in, all values are 0, so the player has no contacts.
Ref<const UserContactSettings> Settings() {
    const auto features = Features();
    return features && features->UserContact ? features->UserContact : New<UserContactSettings>();
}

UserContactInteractionItem ItemAt(int32_t type, const Table& table, int32_t index) {
    return {table.UserId[index], static_cast<UserContactInteractionTypeId>(type), table.InteractionDate[index],
            table.UserWon[index]};
}

void Write(Table& table, int32_t index, int64_t id, DateTime date, std::optional<bool> won) {
    table.UserId[index] = id;
    table.InteractionDate[index] = date;
    table.UserWon[index] = won;
}

/// Stores a new interaction with another player, for example an attack. Overwrites the entry with the earliest date.
/// Free entries have the earliest possible date, so they are used first. Returns the overwritten values, so that the
/// caller can restore them.
AddInteractionUndoState AddInteraction(const Ref<Table>& table, int64_t id, DateTime date, std::optional<bool> won) {
    const auto dates = table->InteractionDate.Span();
    if (dates.empty()) return {};
    const auto index = static_cast<int32_t>(std::min_element(dates.begin(), dates.end()) - dates.begin());
    const AddInteractionUndoState undo{table, index, table->UserId[index], table->InteractionDate[index],
                                       table->UserWon[index]};
    Write(*table, index, id, date, won);
    return undo;
}

bool IsBattle(UserContactInteractionTypeId type) {
    return type >= UserContactInteractionTypeId::IncomingAttack &&
           type <= UserContactInteractionTypeId::OutgoingIntelligence;
}

/// Returns how the unit helps another player: with troops or with resources. Returns `None` if it doesn't help anybody,
/// for example because it goes to a raid location or to the owner's own place. Reinforcements can go to a player's
/// base, a tower or a mine. Resources can only go to a base or a tower.
UserContactInteractionTypeId GetInteractionType(const Unit& unit) {
    if (unit.TargetTypeId == MapObjectTypeId::RaidLocation || unit.TargetUserId == unit.OwnerUserId)
        return UserContactInteractionTypeId::None;
    const auto location = unit.TargetIsLocation() ? AppModel::LocationNotes()[unit.TargetLocationId()] : nullptr;
    const bool toUser = unit.TargetTypeId == MapObjectTypeId::UserOrLocation && unit.TargetUserId > 0;
    const bool toTower = location && location->IsTower();
    const bool toDynamicMine = location && location->IsDynamicMine();
    const bool hasReinforcements = unit.TroopsPayload && unit.TroopsPayload->Order == TroopsOrderId::Reinforcement;
    if (hasReinforcements && (toUser || toTower || toDynamicMine))
        return UserContactInteractionTypeId::SentReinforcements;
    const bool hasResources = unit.TradingPayload && unit.TradingPayload->Resources;
    if (hasResources && (toUser || toTower)) return UserContactInteractionTypeId::SentResources;
    return UserContactInteractionTypeId::None;
}

}

const Ref<UserContactData>& UserContactWrapper::ContactData() const {
    auto& known = GameData().KnownUsersData;
    if (!known) known = New<KnownUsersData>();
    return known->ContactData;
}

bool UserContactWrapper::HasData() const { return Settings()->Enabled && ContactData(); }

std::optional<bool> UserContactWrapper::GetUserWon(const UserContactItem& contact) {
    if (!IsBattle(contact.InteractionTypeId) || !contact.UserWon) return std::nullopt;
    // The list is a ring buffer with the results of the last battles. `nextIndex` is where the next result will be
    // written, so the latest result is just before it. If `nextIndex` is 0, the latest result is at the end of the
    // buffer. The buffer has at most `LossesHistorySize` elements, even if the list is longer.
    const int32_t size = contact.UserWon.Count();
    const int32_t nextIndex = contact.NextEditingHistoryIndex;
    const int32_t endIndex = std::min(Settings()->LossesHistorySize, size);
    const int32_t latestIndex = (nextIndex != 0 ? nextIndex : endIndex) - 1;
    return latestIndex >= 0 && latestIndex < size ? contact.UserWon[latestIndex] : std::nullopt;
}

Ref<UserContactItem> UserContactWrapper::GetContact(int64_t id) const {
    if (!HasData() || !ContactData()->Contacts) return nullptr;
    return ContactData()->Contacts.FirstOrDefault([&](const auto& contact) { return contact->UserId == id; });
}

UserContactGroupId UserContactWrapper::GetContactGroup(ContactId id) const {
    const auto contact = GetContact(id);
    return contact ? contact->GroupId : UserContactGroupId::None;
}

List<Ref<UserContactItem>> UserContactWrapper::GetContacts(UserContactGroupId group) const {
    if (!ContactData() || !ContactData()->Contacts) return List<Ref<UserContactItem>>::New();
    return ContactData()->Contacts.Where([&](const auto& contact) { return contact->GroupId == group; });
}

int32_t UserContactWrapper::CellsCount() const {
    return ContactData() && ContactData()->Contacts ? ContactData()->Contacts.Count() : 0;
}

int32_t UserContactWrapper::CurrentCellsLimit() const {
    return Settings()->BaseCells + (ContactData() ? ContactData()->ExtensionCells : 0);
}

std::optional<UserContactInteractionItem> UserContactWrapper::GetInteraction(int64_t userId) const {
    if (!ContactData() || !ContactData()->UserInteractions) return std::nullopt;
    for (const auto& table : ContactData()->UserInteractions)
        if (const int32_t index = table.Value->UserId.IndexOf(userId); index >= 0)
            return ItemAt(table.Key, *table.Value, index);
    return std::nullopt;
}

/// Returns the last interactions with players who aren't in the player's list of contacts, for example attacks.
List<UserContactInteractionItem> UserContactWrapper::GetInteractions() const {
    auto items = List<UserContactInteractionItem>::New();
    if (!ContactData() || !ContactData()->UserInteractions) return items;
    for (const auto& table : ContactData()->UserInteractions)
        for (int32_t i = 0; i < table.Value->UserId.Count(); ++i) {
            const bool isFreeEntry = table.Value->UserId[i] == 0;
            if (!isFreeEntry) items.Add(ItemAt(table.Key, *table.Value, i));
        }
    return items;
}

UserContactData& UserContactWrapper::Data() {
    if (!ContactData()) GameData().KnownUsersData->ContactData = New<UserContactData>();
    auto& data = *ContactData();
    if (!data.Contacts) data.Contacts = List<Ref<UserContactItem>>::New();
    if (!data.UserInteractions) data.UserInteractions = Dictionary<int32_t, Ref<Table>>::New();
    return data;
}

/// Returns the table with the last interactions of this type, for example attacks. If there is none, creates a table of
/// the configured size with free entries. The table has three lists. Elements with the same index form one entry.
Ref<Table> UserContactWrapper::GetInteractionData(UserContactInteractionTypeId type) {
    auto& table = Data().UserInteractions.GetOrAdd(static_cast<int32_t>(type));
    if (!table) {
        const int32_t size = Settings()->InteractionsCellsLimit;
        table = New<Table>();
        table->UserId = List<int64_t>::OfSize(size);
        table->InteractionDate = List<DateTime>::OfSize(size);
        table->UserWon = List<std::optional<bool>>::OfSize(size);
    }
    return table;
}

/// Removes the last interaction with this player from its table and returns it. Returns an empty item if there was
/// none.
UserContactInteractionItem UserContactWrapper::RemoveInteraction(int64_t id) {
    for (const auto& table : Data().UserInteractions) {
        const int32_t index = table.Value->UserId.IndexOf(id);
        if (index < 0) continue;
        const auto removedItem = ItemAt(table.Key, *table.Value, index);
        constexpr int64_t FreeEntryId = 0;
        Write(*table.Value, index, FreeEntryId, DateTime(), std::nullopt);
        return removedItem;
    }
    return {};
}

void UserContactWrapper::AddOrMoveContact(int64_t id, UserContactGroupId group) {
    if (const auto contact = GetContact(id))
        contact->GroupId = group;
    else
        AddContact(id, group);
    OnChanged.Enqueue();
}

/// Adds a contact. Moves the last interaction with this player to the contact, because the tables of interactions are
/// only for players who aren't contacts.
void UserContactWrapper::AddContact(int64_t id, UserContactGroupId group) {
    const auto interaction = RemoveInteraction(id);
    const int32_t historySize = Settings()->LossesHistorySize;
    auto contact = New<UserContactItem>();
    contact->UserId = id;
    contact->GroupId = group;
    contact->InteractionTypeId = interaction.InteractionType;
    contact->InteractionDate = interaction.InteractionDate;
    contact->UserWon = List<std::optional<bool>>::OfSize(historySize);
    contact->UserLosses = List<int32_t>::OfSize(historySize);
    contact->OpponentUserLosses = List<int32_t>::OfSize(historySize);
    // `UserWon`, `UserLosses` and `OpponentUserLosses` store the last battles with the contact. The last interaction
    // takes the first place, even if it wasn't a battle. So the next battle is stored at index 1.
    if (historySize > 0) contact->UserWon[0] = interaction.UserWon;
    contact->NextEditingHistoryIndex = 1;
    Data().Contacts.Add(contact);
}

void UserContactWrapper::UndoAddOrMoveContact(int64_t id, std::optional<UserContactGroupId> previous) {
    if (!previous) {
        RemoveContact(id);
    } else if (const auto contact = GetContact(id)) {
        contact->GroupId = *previous;
        OnChanged.Enqueue();
    }
}

RemoveContactUndoState UserContactWrapper::RemoveContact(int64_t id) {
    const auto contact = GetContact(id);
    if (!contact) return {};
    Data().Contacts.Remove(contact);
    RemoveContactUndoState undo{contact, {}};
    if (contact->InteractionTypeId != UserContactInteractionTypeId::None && contact->InteractionDate)
        undo.Interaction = AddInteraction(GetInteractionData(contact->InteractionTypeId), id, *contact->InteractionDate,
                                          GetUserWon(*contact));
    OnChanged.Enqueue();
    return undo;
}

void UserContactWrapper::UndoRemove(const RemoveContactUndoState& state) {
    if (!state.Contact) return;
    Data().Contacts.Add(state.Contact);
    if (const auto& was = state.Interaction; was.Data)
        Write(*was.Data, was.Index, was.UserId, was.InteractionDate, was.UserWon);
    OnChanged.Enqueue();
}

void UserContactWrapper::SetComment(int64_t id, const String& comment) {
    const auto contact = GetContact(id);
    if (!contact) return;
    contact->Comment = comment;
    OnChanged.Enqueue();
}

void UserContactWrapper::ExtendCells(int32_t cells) { Data().ExtensionCells += cells; }

/// For a contact, changes only the type of the last interaction, because the server sends its date.
void UserContactWrapper::UpdateOnUnitSent(const Unit& unit) {
    if (!HasData()) return;
    const auto type = GetInteractionType(unit);
    if (type == UserContactInteractionTypeId::None) return;
    if (const auto contact = GetContact(unit.TargetUserId))
        contact->InteractionTypeId = type;
    else
        AddOrUpdateInteraction(unit.TargetUserId, type);
}

/// Stores an interaction with a player who isn't a contact. Only the last interaction with each player is kept, so an
/// older one of another type is removed.
void UserContactWrapper::AddOrUpdateInteraction(int64_t id, UserContactInteractionTypeId type) {
    const auto table = GetInteractionData(type);
    const DateTime date = GameData().NormalizationTime;
    constexpr std::optional<bool> NoBattle;
    const int32_t index = table->UserId.IndexOf(id);
    if (index >= 0) {
        Write(*table, index, id, date, NoBattle);
        return;
    }
    RemoveInteraction(id);
    AddInteraction(table, id, date, NoBattle);
}

}
