/*
 * Declares two server commands that take a list of ids in the constructor and receive the loaded
 * notes in OnOk(). One loads notes of map locations, the other loads notes of players whose bases
 * are occupied.
 */
#pragma once

#include "services/game/GameCmd.h"

namespace vantrel {

class LocationNote;
class OccupiedUserNote;

// The following commands load the public data of one kind of object into its cache. `GetNotesCmd` loads several kinds
// at once.

class GetLocationNotesInput : public Object {
    VANTREL_OBJECT(GetLocationNotesInput)
    List<int64_t> LocationIds;
};
class GetLocationNotesCmd : public GameCmd<GetLocationNotesCmd, GetLocationNotesInput, List<Ref<LocationNote>>> {
public:
    explicit GetLocationNotesCmd(const List<int64_t>& locationIds);

protected:
    void OnOk(const List<Ref<LocationNote>>& notes) override;
};

class OccupiedUserGetNotesInput : public Object {
    VANTREL_OBJECT(OccupiedUserGetNotesInput)
    List<int64_t> UserIds;
};
// The answer is an object around the list, whereas GetLocationNotesCmd receives the bare list, so
// the two OnOk() functions take different parameters.
class OccupiedUserGetNotesOutput : public Object {
    VANTREL_OBJECT(OccupiedUserGetNotesOutput)
    List<Ref<OccupiedUserNote>> Notes;
};
class OccupiedUserGetNotesCmd
    : public GameCmd<OccupiedUserGetNotesCmd, OccupiedUserGetNotesInput, OccupiedUserGetNotesOutput> {
public:
    explicit OccupiedUserGetNotesCmd(const List<int64_t>& userIds);

protected:
    void OnOk(const Ref<OccupiedUserGetNotesOutput>& output) override;
};

}
