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

/// Loads the public data of players, alliances and locations, and stores it in the caches. The flags ask the server for
/// additional data. For example, `withOccupants` asks for the data of the players who occupy the locations.
class GetNotesCmd : public GameCmd<GetNotesCmd, GetNotesInput, GetNotesOutput> {
public:
    GetNotesCmd(const List<int64_t>& userIds, const List<int64_t>& allianceIds, const List<int64_t>& locationIds,
                bool withOccupants = false, bool withAllianceOwners = true, bool withAllMatchingAlliances = true);
    // Creates a request for the data that isn't cached. Leaves out ids for which the server has already answered in
    // this session, or was asked a short time ago. Returns null if no ids remain. Errors aren't shown, because screens
    // can do without the data.
    static Ref<GetNotesCmd> ForUnknown(const List<int64_t>& userIds, const List<int64_t>& allianceIds,
                                       const List<int64_t>& locationIds = nullptr);
    /// Creates a request for the missing data of all players, alliances and locations that the player's state mentions.
    /// Returns null if nothing is missing.
    static Ref<GetNotesCmd> ForUnknown(const UserReadGuard& user);

protected:
    void OnOk(const Ref<GetNotesOutput>& notes) override;
};

}
