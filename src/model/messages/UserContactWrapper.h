#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Unit;
class UserContactData;
class UserContactInteractionData;
class UserContactItem;
enum class UserContactGroupId : int32_t;
enum class UserContactInteractionTypeId : int32_t;

/// The id of a player or a location. Locations have negative ids.
struct ContactId {
    static constexpr bool IsPlainMemory = true;

    int64_t Id = 0;

    constexpr ContactId(int64_t id, bool isLocation) noexcept : Id((id < 0) == isLocation ? id : -id) {}
    constexpr bool IsLocation() const noexcept { return Id < 0; }
};

/// The last interaction with a player who isn't a contact.
struct UserContactInteractionItem {
    static constexpr bool IsPlainMemory = true;

    int64_t UserId = 0;
    UserContactInteractionTypeId InteractionType{};
    DateTime InteractionDate;
    std::optional<bool> UserWon;
};

/// The index and the old values of an overwritten entry in a table of interactions. An undo writes the values back.
struct AddInteractionUndoState {
    Ref<UserContactInteractionData> Data;  // null if nothing was written
    int32_t Index = 0;
    int64_t UserId = 0;
    DateTime InteractionDate;
    std::optional<bool> UserWon;
};

struct RemoveContactUndoState {
    Ref<UserContactItem> Contact;  // null if there was no such contact
    AddInteractionUndoState Interaction;
};

/// The player's contacts, which are sorted into groups, and the latest interactions with players who aren't contacts.
/// The interactions, for example attacks, are stored in one table for each type.
class UserContactWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"UserContact.OnChanged"};

    /// Returns the data about the player's contacts, or null until the server has sent it.
    const Ref<UserContactData>& ContactData() const;
    /// Returns true if contacts are enabled and the server has sent the data about them.
    bool HasData() const;

    Ref<UserContactItem> GetContact(int64_t id) const;
    /// Returns true if the player won the last battle with the contact. Returns an empty value if the last interaction
    /// wasn't a battle.
    static std::optional<bool> GetUserWon(const UserContactItem& contact);
    Ref<UserContactItem> GetContact(ContactId id) const { return GetContact(id.Id); }
    UserContactGroupId GetContactGroup(ContactId id) const;
    List<Ref<UserContactItem>> GetContacts(UserContactGroupId group) const;
    int32_t CellsCount() const;
    int32_t CurrentCellsLimit() const;

    std::optional<UserContactInteractionItem> GetInteraction(int64_t userId) const;
    List<UserContactInteractionItem> GetInteractions() const;

    /// Adds a contact, or moves it to another group. The last interaction with a new contact moves from
    /// `UserInteractions` to the contact, because `UserInteractions` is only for players who aren't contacts.
    void AddOrMoveContact(int64_t id, UserContactGroupId group);
    /// Undoes AddOrMoveContact(). `previous` is the contact's old group, or empty if the contact was new.
    void UndoAddOrMoveContact(int64_t id, std::optional<UserContactGroupId> previous);
    /// Removes a contact. The last interaction with this player moves back to `UserInteractions`. Returns the state for
    /// UndoRemove().
    RemoveContactUndoState RemoveContact(int64_t id);
    void UndoRemove(const RemoveContactUndoState& state);
    void SetComment(int64_t id, const String& comment);
    /// Raises the number of contacts that the player can have. To undo this, pass the negative number.
    void ExtendCells(int32_t cells);
    /// If the unit helps another player, stores this as the last interaction with that player. Call this after the
    /// server has accepted the unit.
    void UpdateOnUnitSent(const Unit& unit);

private:
    /// Returns the player's data about contacts, and creates it if it is missing.
    UserContactData& Data();
    void AddContact(int64_t id, UserContactGroupId group);
    Ref<UserContactInteractionData> GetInteractionData(UserContactInteractionTypeId type);
    void AddOrUpdateInteraction(int64_t id, UserContactInteractionTypeId type);
    UserContactInteractionItem RemoveInteraction(int64_t id);
};

}
