#pragma once

#include "base/Dictionary.h"
#include "net/WrapperCmd.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class LocationNote;
class OccupiedUserNote;
class UserNote;

/// Loads the public data of players from several game worlds. For each world, the input contains the players' ids in a
/// social network, and the output contains their public data.
class UserGetNotesFromClustersCmd : public WrapperCmd<UserGetNotesFromClustersCmd, Dictionary<int32_t, List<String>>,
                                                      Dictionary<int32_t, List<Ref<UserNote>>>> {
public:
    explicit UserGetNotesFromClustersCmd(const Dictionary<int32_t, List<String>>& socialIdsByCluster);

    void Execute() override;
};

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
