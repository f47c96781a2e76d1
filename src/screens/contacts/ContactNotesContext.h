#pragma once

#include "model/messages/UserContactWrapper.h"
#include "screens/contacts/NoteInfoPanelContext.h"
#include "screens/controls/AvatarContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/controls/ResourcesContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class PvpContactsState;
class UserContactItem;

/// An entry in a list of contacts. It can also be a player who isn't a contact but has recently fought or traded with
/// the current player.
struct ContactEntry {
    int64_t Id = 0;  // positive for players, negative for places, like `ContactId`
    UserContactInteractionTypeId Interaction{};
    std::optional<DateTime> Date = {};
    std::optional<bool> UserWon = {};
    Ref<UserContactItem> Contact = {};

    /// Returns an entry with the last interaction between the player and the contact. For a contact in the group
    /// `Robbery`, this is the player's last attack or scouting, because the row shows the resources from it.
    static ContactEntry Of(const Ref<UserContactItem>& contact);
    static ContactEntry Of(const UserContactInteractionItem& item);
};

class NotesItemContext : public RefreshableContext {
    VANTREL_OBJECT(NotesItemContext)
public:
    VANTREL_NESTED_ENUM(InteractionResultId, int32_t, Normal = 0, NegativeResult = 1, PositiveResult = 2,
                        ScoutedResource = 3, RaidedResource = 4)
    struct State {
        ContactEntry Entry;
        Action<int64_t> OnClick;
        bool IsForHelp = false;
        bool IsForLetter = false;
    };
    Child<AvatarExtendedContext> AvatarContext;
    StringProperty Name, Distance, Comment;
    /// The alliance that holds the tower or city.
    StringProperty AllianceName;
    BoolProperty IsAllianceAlly;
    /// The last interaction with its result, and the time since then.
    StringProperty DynamicText;
    IntProperty DynamicTextColorIndex;
    StringProperty LastInteraction;
    // Both are shown only in the group `Robbery`. `Resources` contains what the last attack or scouting has found.
    // `LimitReachedText` contains the time until the player can rob this contact again.
    Child<ResourcesContext> Resources;
    StringProperty LimitReachedText;
    // True if the player has tapped this row. It then shows more details.
    BoolProperty IsSelected;
    void Select(bool isSelected);
    /// The results of battles are stored only for contacts, but the list can also contain other players. `HasHistory`
    /// is true for contacts. `HasLosses` is true if at least one side has lost troops.
    BoolProperty HasHistory, HasLosses;
    IntProperty WonBattlesCount, LostBattlesCount;
    StringProperty OwnLossesCount, EnemyLossesCount;
    Child<NoteInfoPanelContext> Panel;
    /// True if the player may ask the alliance to attack this target.
    BoolProperty CanRequestAttack;
    /// True if the player has opened the list to choose a target for the alliance's attack, and can choose this one.
    BoolProperty IsForHelp;
    /// True if the player has opened the list to choose the receiver of a letter, and can choose this one. Only players
    /// can receive letters.
    BoolProperty IsForLetter;

    void Set(const UserReadGuard& user, const State& state);
    int64_t Id() const noexcept { return _state.Entry.Id; }

    void OnClick() { _state.OnClick(Id()); }
    /// Opens a menu with actions for this contact.
    void OnActions();
    void OnRequestAttack();
    void OnWrite();
    /// Opens a popup for moving the contact to another group.
    void OnPinClicked();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowTarget(const UserReadGuard& user);
    void ShowInteraction();
    void ShowBattles();

    State _state;
};

/// A tab with the contacts of one group, or with the players and places that the player has recently dealt with.
class NotesSubTabContext : public RefreshableContext {
    VANTREL_OBJECT(NotesSubTabContext)
public:
    VANTREL_NESTED_ENUM(OrderType, int32_t, LastInteractionDate = 0, Distance = 1, Recommendation = 2, Losses = 3,
                        AmountOfBattles = 4, TypeOfInteraction = 5)
    VANTREL_NESTED_ENUM(FilterType, int32_t, Sector = 0, AllianceCity = 1, Tower = 2)

    NotesSubTabContext() = default;
    explicit NotesSubTabContext(UserContactGroupId group) : _group(group) {}

    Child<ContextList<NotesItemContext>> Items;
    Child<DropDownContext> OrderTypeDropDown, FilterTypeDropDown;
    BoolProperty IsEmpty;
    /// The text for an empty list. If the selected filter hides all entries, the text suggests another filter.
    StringProperty EmptyText;
    /// The index of the row to scroll to.
    IntProperty FocusItemIndex{-1};

    /// Selects the contact in `wanted.ContactToSelect`, or no contact if it is null. If the player is choosing a target
    /// for the alliance's attack or somebody to write to, the rows have a button for this.
    void Set(const PvpContactsState& wanted);
    void InvertSortingOrder() { Show(!_isDescending); }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    List<ContactEntry> GetEntries(const UserReadGuard& user) const;
    List<OrderType> Orders() const;
    OrderType Order() const { return Orders()[OrderTypeDropDown->Index()]; }
    bool IsDescendingFirst() const { return Order() != OrderType::Distance && Order() != OrderType::TypeOfInteraction; }
    /// Shows the list in descending or ascending order, and deselects the contact.
    void Show(bool isDescending);
    void OnFilterOrOrder() { Show(IsDescendingFirst()); }
    /// Selects the contact with this id, or none if `id` is 0.
    void Select(int64_t id);
    /// Requests the public data of players and locations that the client doesn't know yet. Returns false if there is
    /// nothing to request.
    bool LoadNotes(const List<ContactEntry>& entries);
    void OnItemClicked(int64_t id) { Select(id == _selected ? 0 : id); }

    const UserContactGroupId _group{};
    int64_t _selected = 0;
    bool _isDescending = false;
    bool _isForHelp = false, _isForLetter = false;
    bool _mustScrollToSelected = false;
    bool _areSomeUnknown = false;
};

}
