#include "model/map/GetOwnLocationsCmd.h"

#include "base/Dictionary.h"
#include "base/Exception.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/player/BuyingWrapper.h"
#include "net/user/WaitForUser.h"

namespace vantrel {

VANTREL_TYPE(LocationDto, Object, "Assets.Core.Model.Gameplay.Maps.LocationDto",
    FIELD(LocationId, "i"),
    FIELD(GameData, "g"))

VANTREL_TYPE(GetOwnLocationsInput, Object, nullptr,
    FIELD(LocationIds, "l"))

VANTREL_TYPE(GetOwnLocationsOutput, Object, nullptr,
    FIELD(Locations, "l"),
    FIELD(UserNotes, "u"))

Ref<Location> LocationDto::ToLocation() const {
    auto location = New<Location>();
    location->Id = LocationId;
    location->GameData = GameData;
    return location;
}

GetOwnLocationsFromSegmentCmd::GetOwnLocationsFromSegmentCmd(const List<int64_t>& ids, int32_t segmentId)
    : GameCmd("GetOwnLocations", [&] {
          const auto input = New<GetOwnLocationsInput>();
          input->LocationIds = ids;
          return input;
      }()) {
    Request()->SetSegment(segmentId);
}

void GetOwnLocationsFromSegmentCmd::OnOk(const Ref<GetOwnLocationsOutput>& output) {
    if (output) AppModel::UserNotes().Update(output->UserNotes);
}

GetOwnLocationsCmd::GetOwnLocationsCmd(const List<int64_t>& ids) : WrapperCmd("GetOwnLocationsCmd") {
    if (!ids) throw ArgumentNullException("ids");
    Dto = ids;
}

void GetOwnLocationsCmd::Execute() {
    Notifier.OnStarting();
    FaultDto = nullptr;
    _locations.Clear();
    if (Dto.Count() == 0) return Finish();

    Notifier.OnRequestStart();
    auto idsBySegment = Dictionary<int32_t, List<int64_t>>::New();
    for (const int64_t id : Dto) {
        const auto note = AppModel::LocationNotes()[id];
        auto& ids = idsBySegment.GetOrAdd(note ? note->SegmentId : 0);
        if (!ids) ids = List<int64_t>::New();
        ids.Add(id);
    }
    const Ref held(this);
    const auto commands = idsBySegment.Select([&](const auto& segment) {
        const auto cmd = New<GetOwnLocationsFromSegmentCmd>(segment.Value, segment.Key);
        cmd->SwitchNotifierToSyncMode()->IfFinished(
            [held](const Ref<GetOwnLocationsFromSegmentCmd>& cmd) { held->OnFetched(*cmd->Response()); });
        return cmd;
    });
    _activeCommands = commands.Count();
    for (const auto& cmd : commands) cmd->Execute();
}

void GetOwnLocationsCmd::OnFetched(const GameResponseOf<GetOwnLocationsOutput>& response) {
    {
        const std::lock_guard lock(_mutex);
        if (response.FaultDto && !FaultDto) FaultDto = response.FaultDto;
        const auto output = response.FaultDto ? nullptr : response.Output();
        if (output && output->Locations) _locations.AddRange(output->Locations.Select(&LocationDto::ToLocation));
    }
    if (--_activeCommands != 0) return;
    {
        auto user = WaitForUser();
        user.Locations().UpdateLocations(_locations);
        user.Buying().UpdateCityBuyables();
        user.Alliance().City().OnChanged.Enqueue();
    }
    Finish();
}

void GetOwnLocationsCmd::Finish() {
    if (FaultDto)
        Notifier.OnError();
    else
        Notifier.OnOk();
    Notifier.OnFinished();
}

}
