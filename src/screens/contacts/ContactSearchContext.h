#pragma once

#include "screens/controls/InputControls.h"
#include "screens/controls/UserNoteContext.h"
#include "viewmodel/containers/ContextList.h"
#include "viewmodel/containers/GrowingList.h"

namespace vantrel {

class GetRadarUsersCmd;
enum class TroopsOrderId : int32_t;

/// A row for a player that the search has found. It has buttons for scouting and robbing this player. If the user is
/// choosing the receiver of a letter, it has a button for writing instead.
class PvpContactUserItemContext : public Context {
    VANTREL_OBJECT(PvpContactUserItemContext)
public:
    Child<vantrel::UserNoteContext> UserNoteContext;
    StringProperty Distance;
    /// True if the row has a button for a robbery. The members of the player's own alliance have none.
    BoolProperty CanRob;
    /// True if the user is choosing the receiver of a letter. Set this before calling Set().
    BoolProperty IsForLetter;

    void Set(const UserReadGuard& user, const Ref<UserNote>& note);
    void SendRobbery();
    void SendIntelligence();
    void OnWrite();

private:
    Ref<UserNote> _note;
};

/// A tab where the player searches for others in a range of levels.
class PvpTabContext : public RefreshableContext {
    VANTREL_OBJECT(PvpTabContext)
public:
    Child<ContextList<PvpContactUserItemContext>> PvpUserNotes;
    Child<DropDownContext> LevelRangesDropDown, OrderByDropDown;
    BoolProperty IsEmpty, IsWaiting;
    /// True if the server may have more results.
    BoolProperty HasMore;

    /// Call this if the user is choosing the receiver of a letter.
    void SetForLetter() { _isForLetter = true; }
    void InvertSortingOrder();
    void OnMore();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    static constexpr int32_t LevelsPerRange = 10;
    static constexpr int32_t PageSize = 50;

    void Search();

    GrowingList<Ref<UserNote>> _found{IsWaiting};
    bool _isDescending = false;
    bool _isForLetter = false;
};

}
