#pragma once

#include "base/List.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class AllianceNote;
class LocationNote;
class UserNote;
class UserReadGuard;

class GetNotesInput : public Object {
    VANTREL_OBJECT(GetNotesInput)
    List<int64_t> UserIds;
    List<int64_t> AllianceIds;
    List<int64_t> LocationIds;
    bool WithOccupants = false;
    bool WithAllianceOwners = false;
    bool WithAllMatchingAlliances = false;
};

class GetNotesOutput : public Object {
    VANTREL_OBJECT(GetNotesOutput)
    List<Ref<UserNote>> UserNotes;
    List<Ref<AllianceNote>> AllianceNotes;
    List<Ref<LocationNote>> LocationNotes;
};

/// Fetches notes of players, alliances and locations into their caches. The switches add notes of who is related to
/// them.
class GetNotesCmd : public GameCmd<GetNotesCmd, GetNotesInput, GetNotesOutput> {
public:
    GetNotesCmd(const List<int64_t>& userIds, const List<int64_t>& allianceIds, const List<int64_t>& locationIds,
                bool withOccupants, bool withAllianceOwners, bool withAllMatchingAlliances);
    // Those of whom there is no note, and whom nobody has asked about in this session: the server may not know them
    // either. After a failure they are asked about again a while later. Absent when there are none. A refusal shows no
    // error: the names are missing then.
    static Ref<GetNotesCmd> ForUnknown(const List<int64_t>& userIds, const List<int64_t>& allianceIds,
                                       const List<int64_t>& locationIds = nullptr);
    /// Of all whom the player's state names.
    static Ref<GetNotesCmd> ForUnknown(const UserReadGuard& user);

protected:
    void OnOk(const Ref<GetNotesOutput>& notes) override;
};

}
