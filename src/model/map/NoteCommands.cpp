#include "model/map/NoteCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/AppModelOf.h"
#include "model/map/AskedNotes.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/OccupiedUserNoteManager.h"
#include "model/messages/UserGetNotesCmd.h"
#include "services/accounts/AuthManager.h"
#include "services/settings/GameCluster.h"

namespace vantrel {

VANTREL_TYPE(GetLocationNotesInput, Object, nullptr,
    FIELD(LocationIds, "i"))

VANTREL_TYPE(OccupiedUserGetNotesInput, Object, nullptr,
    FIELD(UserIds, "u"))

VANTREL_TYPE(OccupiedUserGetNotesOutput, Object, nullptr,
    FIELD(Notes, "o"))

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

GetLocationNotesCmd::GetLocationNotesCmd(const List<int64_t>& locationIds)
    : GameCmd("GetLocationNotes",
              MakeInput<GetLocationNotesInput>([&](auto& input) { input.LocationIds = locationIds; })) {}

void GetLocationNotesCmd::OnOk(const List<Ref<LocationNote>>& notes) { AppModel::LocationNotes().Update(notes); }

OccupiedUserGetNotesCmd::OccupiedUserGetNotesCmd(const List<int64_t>& userIds)
    : GameCmd("Occupation.GetUsers",
              MakeInput<OccupiedUserGetNotesInput>([&](auto& input) { input.UserIds = userIds; })) {}

void OccupiedUserGetNotesCmd::OnOk(const Ref<OccupiedUserGetNotesOutput>& output) {
    AppModelOf<AskedNotes>::Impl()->OccupiedUsers.Answered(Request()->Dto->UserIds);
    if (output) AppModel::OccupiedUserNotes().Update(output->Notes);
}

}
