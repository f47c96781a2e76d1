#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "model/map/MapOutput.h"
#include "model/map/MapPos.h"
#include "net/WrapperCmd.h"
#include "services/game/GameCmd.h"

/// \file
/// Requests about the map that no screen sends.

namespace vantrel {

class UserNote;

class GetFreeUsersMapInput : public Object {
    VANTREL_OBJECT(GetFreeUsersMapInput)
    Ref<MapPos> Position;
    int32_t Radius = 0;
};

/// Loads the public data of the inactive players whose bases are near a cell. On the first version of the map, a base
/// can only move to the place of an inactive player. The server calls such a place free.
class GetFreeUsersMapCmd : public GameCmd<GetFreeUsersMapCmd, GetFreeUsersMapInput, MapNotes> {
public:
    GetFreeUsersMapCmd(const MapPos& position, int32_t radius);

protected:
    void OnOk(const Ref<MapNotes>& output) override;
};

/// Loads the public data of players from several game worlds. For each world, the input contains the players' ids in a
/// social network, and the output contains their public data.
class UserGetNotesFromClustersCmd : public WrapperCmd<UserGetNotesFromClustersCmd, Dictionary<int32_t, List<String>>,
                                                      Dictionary<int32_t, List<Ref<UserNote>>>> {
public:
    explicit UserGetNotesFromClustersCmd(const Dictionary<int32_t, List<String>>& socialIdsByCluster);

    void Execute() override;
};

}
