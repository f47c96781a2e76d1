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

/// Names a player or, by a negative id, a location.
struct ContactId {
    static constexpr bool IsPlainMemory = true;

    int64_t Id = 0;

    constexpr ContactId(int64_t id, bool isLocation) noexcept : Id((id < 0) == isLocation ? id : -id) {}
    constexpr bool IsLocation() const noexcept { return Id < 0; }
};

/// The last dealing with somebody who is no contact.
struct UserContactInteractionItem {
    static constexpr bool IsPlainMemory = true;

    int64_t UserId = 0;
    UserContactInteractionTypeId InteractionType{};
    DateTime InteractionDate;
    std::optional<bool> UserWon;
};

/// A place in a table of interactions, and what stood there before.
struct AddInteractionUndoState {
    Ref<UserContactInteractionData> Data;  // absent: nothing was written
    int32_t Index = 0;
    int64_t UserId = 0;
    DateTime InteractionDate;
    std::optional<bool> UserWon;
};

struct RemoveContactUndoState {
    Ref<UserContactItem> Contact;  // absent: there was none
    AddInteractionUndoState Interaction;
};

/// The player's address book: contacts in groups, and the recent dealings with others, who may become contacts.
/// Everybody is in one place at most: the contacts or one table of interactions.
class UserContactWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"UserContact.OnChanged"};

    /// Absent until the server has sent it.
    const Ref<UserContactData>& ContactData() const;
    /// Whether there are contacts at all: the server may switch them off.
    bool HasData() const;

    Ref<UserContactItem> GetContact(int64_t id) const;
    /// How the last battle ended, if the last dealing was one.
    static std::optional<bool> GetUserWon(const UserContactItem& contact);
    Ref<UserContactItem> GetContact(ContactId id) const { return GetContact(id.Id); }
    UserContactGroupId GetContactGroup(ContactId id) const;
    List<Ref<UserContactItem>> GetContacts(UserContactGroupId group) const;
    int32_t CellsCount() const;
    int32_t CurrentCellsLimit() const;

    std::optional<UserContactInteractionItem> GetInteraction(int64_t userId) const;
    List<UserContactInteractionItem> GetInteractions() const;
};

class UserContactWrapper : public UserContactWrapperReadOnly {
public:
    using UserContactWrapperReadOnly::UserContactWrapperReadOnly;

    /// A new contact takes its interaction along.
    void AddOrMoveContact(int64_t id, UserContactGroupId group);
    /// `previous` is absent for one that was no contact before.
    void UndoAddOrMoveContact(int64_t id, std::optional<UserContactGroupId> previous);
    /// Its interaction goes back among those of the others.
    RemoveContactUndoState RemoveContact(int64_t id);
    void UndoRemove(const RemoveContactUndoState& state);
    void SetComment(int64_t id, const String& comment);
    /// Below 0 to take them back.
    void ExtendCells(int32_t cells);
    /// The server has accepted a unit.
    void UpdateOnUnitSent(const Unit& unit);

private:
    /// Made when there is none; with all lists.
    UserContactData& Data() const;
    Ref<UserContactInteractionData> GetInteractionData(UserContactInteractionTypeId type);
    void AddOrUpdateInteraction(int64_t id, UserContactInteractionTypeId type);
    UserContactInteractionItem RemoveInteraction(int64_t id);
};

}
