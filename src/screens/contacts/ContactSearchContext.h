#pragma once

#include "screens/controls/InputControls.h"
#include "screens/controls/UserNoteContext.h"
#include "viewmodel/containers/ContextList.h"
#include "viewmodel/containers/GrowingList.h"

namespace vantrel {

class GetRadarUsersCmd;
enum class TroopsOrderId : int32_t;

/// Somebody who can be robbed.
class PvpContactUserItemContext : public SimpleContext {
    VANTREL_OBJECT(PvpContactUserItemContext)
public:
    Child<vantrel::UserNoteContext> UserNoteContext;
    StringProperty Distance;
    /// Allies aren't robbed.
    BoolProperty CanRob;

    void Set(const UserReadGuard& user, const Ref<UserNote>& note);
    void SendRobbery();
    void SendIntelligence();

private:
    Ref<UserNote> _note;
};

/// Players of a range of levels, whom the server finds.
class PvpTabContext : public RefreshableContext {
    VANTREL_OBJECT(PvpTabContext)
public:
    Child<ContextList<PvpContactUserItemContext>> PvpUserNotes;
    Child<DropDownContext> LevelRangesDropDown, OrderByDropDown;
    BoolProperty IsEmpty, IsWaiting;
    /// There may be more than are shown.
    BoolProperty HasMore;

    void InvertSortingOrder();
    void OnMore();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    static constexpr int32_t LevelsOfRange = 10;
    static constexpr int32_t PageSize = 50;

    void Search();

    GrowingList<Ref<UserNote>> _found{IsWaiting};
    bool _isDescending = false;
};

}
