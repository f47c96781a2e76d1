#include "extras/commands/MapCommands.h"

#include <cstdint>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/UserGetNotesCmd.h"
#include "services/accounts/AuthManager.h"
#include "services/settings/GameCluster.h"

namespace vantrel {

VANTREL_TYPE(GetFreeUsersMapInput, Object,
    FIELD(Position, "p"),
    FIELD(Radius, "r"))

/// Requests the public data of the inactive players whose bases are at most `radius` cells away from `position`. Other
/// players can move their bases to these places, so the places are called free.
GetFreeUsersMapCmd::GetFreeUsersMapCmd(const MapPos& position, int32_t radius)
    : GameCmd("GetFreeUsersMap", MakeInput<GetFreeUsersMapInput>([&](auto& input) {
                  input.Position = position.Clone();
                  input.Radius = radius;
              })) {}

void GetFreeUsersMapCmd::OnOk(const Ref<MapNotes>& output) {
    if (output) AppModel::UserNotes().Update(output->UserNotes);
}

UserGetNotesFromClustersCmd::UserGetNotesFromClustersCmd(const Dictionary<int32_t, List<String>>& socialIdsByCluster)
    : WrapperCmd("UserGetNotesFromClusters") {
    Dto = socialIdsByCluster;
}

/// Requests the public data of players from several clusters, and finishes after all have answered. A cluster is a game
/// world of its own, and stores only its own players.
void UserGetNotesFromClustersCmd::Execute() {
    Notifier.OnStarting();
    FaultDto = nullptr;
    ResultDto = Dictionary<int32_t, List<Ref<UserNote>>>::New();
    if (!Dto || Dto.All([](const auto& cluster) { return cluster.Value.IsNullOrEmpty(); })) return Finish();
    const auto clusters = AppModel::Auth().GetClusters();
    if (!clusters) return Fail(New<vantrel::FaultDto>());  // an error without details

    Notifier.OnRequestStart();
    const auto currentClusterId = AppModel::Auth().GetCurrentClusterId();
    auto clusterIdByCommand = Dictionary<Ref<UserGetNotesCmd>, int32_t>::New();
    for (const auto& cluster : clusters) {
        const auto ids = Dto.GetValueOrDefault(cluster->Id);
        if (ids.IsNullOrEmpty()) continue;
        // The cache contains only players of the current world, so don't store players of other worlds.
        const bool storeInCache = currentClusterId == cluster->Id;
        const auto cmd = New<UserGetNotesCmd>(ids, storeInCache)->SetCluster(*cluster);
        clusterIdByCommand.Add(cmd, cluster->Id);
    }
    AwaitAll(
        clusterIdByCommand.Keys(),
        [=, this](const Ref<UserGetNotesCmd>& cmd) {
            if (const auto notes = cmd->Notes()) ResultDto.Set(clusterIdByCommand[cmd], notes);
        },
        [this] { Finish(); });
}

}
