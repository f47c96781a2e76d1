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

/// A contact, or the last dealing with somebody who is none.
struct ContactEntry {
    int64_t Id = 0;  // as `ContactId` has it
    UserContactInteractionTypeId Interaction{};
    std::optional<DateTime> Date = {};
    std::optional<bool> UserWon = {};
    Ref<UserContactItem> Contact = {};

    /// Among those who are to be robbed, it is about what there was to get.
    static ContactEntry Of(const Ref<UserContactItem>& contact);
    static ContactEntry Of(const UserContactInteractionItem& item);
};

class NotesItemContext : public RefreshableContext {
    VANTREL_OBJECT(NotesItemContext)
public:
    VANTREL_NESTED_ENUM(InteractionResultId, int32_t, Normal = 0, NegativeResult = 1, PositiveResult = 2,
                        ReconedResource = 3, RaidedResource = 4)
    struct State {
        ContactEntry Entry;
        Action<int64_t> OnClick;
        bool IsForHelp = false;
        bool IsForLetter = false;
    };
    Child<AvatarExtendedContext> AvatarContext;
    StringProperty Name, Distance, Comment;
    /// Of the alliance that holds a tower or city.
    StringProperty AllianceName;
    BoolProperty IsAllianceAlly;
    /// The last dealing, how it ended, and when that was.
    StringProperty DynamicText;
    IntProperty DynamicTextColorIndex;
    StringProperty LastInteraction;
    // Who is to be robbed: what was found, and until when there is nothing more to get.
    Child<ResourcesContext> Resources;
    StringProperty LimitRichedText;
    // Shown for the one that the player tapped.
    BoolProperty IsSelected;
    void Select(bool isSelected);
    /// Only of those whom the player keeps, it is known how battles ended.
    BoolProperty HasHistory, HasLosses;
    IntProperty WonBattlesCount, LostBattlesCount;
    StringProperty OwnLoosesCount, EnemyLoosesCount;
    Child<NoteInfoPanelContext> Panel;
    /// The player may ask his alliance to attack there.
    BoolProperty CanRequestAttack;
    /// The player looks for somebody whom his alliance is to attack.
    BoolProperty IsForHelp;
    /// He looks for somebody to write to.
    BoolProperty IsForLetter;

    void Set(const UserReadGuard& user, const State& state);
    int64_t Id() const noexcept { return _state.Entry.Id; }

    void OnClick() { _state.OnClick(Id()); }
    /// What can be done there.
    void OnActions();
    void OnRequestAttack();
    void OnWrite();
    /// Moves it to another group.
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

/// Contacts of a group, or those with whom the player had to do lately.
class NotesSubTabContext : public RefreshableContext {
    VANTREL_OBJECT(NotesSubTabContext)
public:
    VANTREL_NESTED_ENUM(OrderType, int32_t, LastInteractionDate = 0, Distance = 1, Recomendation = 2, Loses = 3,
                        AmountOfBattles = 4, TypeOfInteraction = 5)
    VANTREL_NESTED_ENUM(FilterType, int32_t, Sector = 0, AllianceCity = 1, Tower = 2)

    NotesSubTabContext() = default;
    explicit NotesSubTabContext(UserContactGroupId group) : _group(group) {}

    Child<ContextList<NotesItemContext>> Items;
    Child<DropDownContext> OrderTypeDropDown, FilterTypeDropDown;
    BoolProperty IsEmpty;
    /// Also whether there are others than those of the chosen kind.
    StringProperty EmptyText;
    /// To scroll to.
    IntProperty FocusItemIndex{-1};

    /// Chooses the contact that is wanted, or none, and offers what the player has come for.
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
    /// The player wants another list, with nobody chosen.
    void Show(bool isDescending);
    void OnFilterOrOrder() { Show(IsDescendingFirst()); }
    /// 0 for none.
    void Select(int64_t id);
    /// True when nothing is known of some, and asks for that once.
    bool LoadNotes(const List<ContactEntry>& entries);
    void OnItemClicked(int64_t id) { Select(id == _selected ? 0 : id); }

    const UserContactGroupId _group{};
    int64_t _selected = 0;
    bool _isDescending = false;
    bool _isForHelp = false, _isForLetter = false;
    bool _isFocusWanted = false;
    bool _areSomeUnknown = false;
};

}
