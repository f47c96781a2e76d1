#include "model/map/MapCommands.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/army/UnitNoteManager.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/TrackedMapManager.h"
#include "model/map/UserNoteManager.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel {

VANTREL_TYPE(MapSizeOutput, Object,
    FIELD(MapSize, "m"),
    FIELD(MissingRect, "s"))

static constinit Logger Log("MapCmd");

namespace {

class MapBlocksInput : public Object {
    VANTREL_OBJECT(MapBlocksInput)
    List<Ref<MapPos>> Blocks;
};
VANTREL_TYPE(MapBlocksInput, Object,
    FIELD(Blocks, "b"))

class GetBlocksCmd : public GameCmd<GetBlocksCmd, MapBlocksInput, MapNotes> {
public:
    GetBlocksCmd(const String& method, const List<Ref<MapPos>>& blocks)
        : GameCmd(method, MakeInput<MapBlocksInput>([&](auto& input) { input.Blocks = blocks; })) {}
};

class GetTrackedBlocksCmd : public GameCmd<GetTrackedBlocksCmd, MapRefreshInput, MapRefreshOutput> {
public:
    GetTrackedBlocksCmd(const String& method, const Ref<MapRefreshInput>& blocks) : GameCmd(method, blocks) {}

protected:
    void OnError(const Ref<vantrel::FaultDto>& faultDto) override {
        AppModel::TrackedMap().Untrack(*Request()->Dto);
        AppModel::TrackedMap().UpdateLater();  // the map then requests the blocks again
        GameCmd::OnError(faultDto);
    }
};

}

MapCmd::MapCmd(const String& name, MapCacheTypeId type, const MapRect& rect) : WrapperCmd(name), _type(type) {
    Dto = rect.Clone();
}

void MapCmd::Execute() {
    Notifier.OnStarting();
    FaultDto = nullptr;
    System::Threads().Run([held = Ref(this)] { held->RunStep([&] { held->Load(); }); });
}

void MapCmd::OnRequestStart() {
    Notifier.OnRequestStart();
    Log.InfoFormat("[{0}] start loading from server with Rect : {1}", Tag(), Dto);
}

/// The map is divided into square blocks, and only blocks that aren't cached are requested.
void MapCmd::Load() {
    const auto blocks = AppModel::Map().GetUnknownBlocks(*Dto, _type);
    if (blocks.Count() == 0) return OnLoaded();
    OnRequestStart();
    Await(New<GetBlocksCmd>(Tag(), blocks), [=, this](const Ref<GetBlocksCmd>& cmd) {
        if (const auto& notes = cmd->Response()->Output()) notes->Store();
        AppModel::Map().AddKnownBlocks(blocks, _type);
        OnLoaded();
    });
}

void MapCmd::OnLoaded() {
    try {
        ResultDto = FromCaches();
    } catch (const InvalidOperationException&) {
        // FromCaches() needs the player's state, which is missing if the player has signed out meanwhile.
        if (AppModel::IsActive()) throw;
    }
    if (!AppModel::IsActive()) return Fail(New<vantrel::FaultDto>());
    if (!AppModel::Map().IsMapSizeUpdateRequired(_type)) return GetMissingNotes();
    Await(New<GetMapSizeCmd>(_type), [this](const auto&) { GetMissingNotes(); });
}

/// Loads the names of the players and alliances that the map shows, and finishes the command. If the names can't be
/// loaded, the command still succeeds, because the map can show everything else. It only fails if the player has signed
/// out in the meantime.
void MapCmd::GetMissingNotes() {
    ResultDto->MapSize = AppModel::Map().GetMapSize(_type);
    ResultDto->MissingRect = AppModel::Map().GetMapMissingRect(_type);
    const auto cmd = TrackedMapManager::GetUnknownNotesCmd(*ResultDto);
    if (!cmd) return Finish();
    cmd->SwitchNotifierToSyncMode();  // so that the callback doesn't wait for the main thread
    StartPart(cmd, [held = Ref(this)](const auto&, const Ref<vantrel::FaultDto>& fault) {
        const bool hasSignedOut = fault && !AppModel::IsActive();
        if (hasSignedOut) return held->Fail(fault);
        if (fault) AppModel::TrackedMap().UpdateLater();  // the map then requests the names again
        held->Finish();
    });
}

Ref<MapOutput> MapCmd::FromCaches() const {
    auto output = New<MapOutput>();
    output->UserNotes = AppModel::UserNotes().GetByMapRect(*Dto);
    output->LocationNotes = AppModel::LocationNotes().GetByMapRect(*Dto);
    return output;
}

Ref<MapOutput> GetTowersMapCmd::FromCaches() const {
    auto output = New<MapOutput>();
    output->LocationNotes = AppModel::LocationNotes().GetTowersByMapRect(*Dto);
    output->LocationNotes.AddRange(AppModel::LocationNotes().GetCitiesByMapRect(*Dto));
    return output;
}

/// Loads the objects in the requested rectangle, and starts to track the rectangle. From then on, the server sends all
/// changes in the rectangle with each automatic refresh. If the rectangle is already tracked, nothing is requested,
/// because the caches are up to date.
void GetMapBlocksCmd::Load() {
    const auto blocks = AppModel::TrackedMap().BuildAndTrack(*Dto);
    const bool isAlreadyTracked = !blocks;
    if (isAlreadyTracked) return OnLoaded();
    OnRequestStart();
    Await(New<GetTrackedBlocksCmd>(Tag(), blocks), [=, this](const Ref<GetTrackedBlocksCmd>& cmd) {
        if (const auto& output = cmd->Response()->Output()) AppModel::TrackedMap().Process(*blocks, *output);
        OnLoaded();
    });
}

Ref<MapOutput> GetMapBlocksCmd::FromCaches() const {
    auto output = MapCmd::FromCaches();
    output->UnitNotes = AppModel::UnitNotes().GetByMapRect(*Dto);
    return output;
}

void GetMapSizeCmd::OnOk(const Ref<MapSizeOutput>& output) {
    // `MissingRect` is a hole in the map, where nothing can be built. Only the map of bases (`Map`) has one.
    const auto missing = output && _type == MapCacheTypeId::Map ? output->MissingRect : nullptr;
    AppModel::Map().SetMapInfo(output ? output->MapSize : nullptr, missing, _type);
}

}
