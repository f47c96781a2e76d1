#include "json/JsonMain.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapCommands.h"
#include "model/map/TrackedMapManager.h"
#include "model/map/UnitNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/ChatManager.h"
#include "net/user/RequestResponseManager.h"
#include "net/user/ResponseDto.h"
#include "services/refresh/AutoRefreshCmd.h"
#include "support/GameServerFixture.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

class MapServerTest : public GameServerFixture {
protected:
    /// What the server was asked since the last call.
    std::string Asked() {
        const std::string log = server.Get("log");
        std::string methods;
        const std::string key = R"("ServerMethod": ")";
        for (size_t at = _seen; (at = log.find(key, at)) != std::string::npos;) {
            at += key.size();
            methods += log.substr(at, log.find('"', at) - at) + " ";
            _seen = at;
        }
        return methods;
    }
    static Ref<MapCmd> Load(const MapRect& rect) {
        WaitEvent finished;
        const auto cmd = MapManager::CreateMapCmd(rect);
        cmd->SwitchNotifierToSyncMode()->IfFinished([&] { finished.Set(); })->Execute();
        finished.Wait();
        return cmd;
    }
    static void KeepNotesFor(int64_t milliseconds) {
        const auto answer = New<ResponseDto>();
        answer->ServerTime = AppModel::ServerTime().UtcNow();
        answer->RefreshUserNoteTimeoutMs = milliseconds;
        AppModel::ServerRequestResponse().ProcessResponseDto(answer, false);
    }

    const TestFolder folder;
    const MapRect rect{110, 80, 139, 99};

private:
    size_t _seen = 0;
};

TEST_F(MapServerTest, LoadsOnlyTheBlocksThatItDoesntKnow) {
    SignIn();
    KeepNotesFor(60'000);
    AppModel::UserNotes().Clear();
    Asked();
    const auto cmd = Load(rect);
    EXPECT_FALSE(cmd->FaultDto);
    EXPECT_EQ(Asked(), "GetMap GetMapSize UserNoteManager.GetNotes ");
    EXPECT_EQ(cmd->ResultDto->UserNotes.Count(), 2);
    EXPECT_EQ(cmd->ResultDto->LocationNotes.Count(), 1);
    EXPECT_TRUE(cmd->ResultDto->MapSize->Equals(MapRect(0, 0, 999, 999)));
    EXPECT_TRUE(AppModel::AllianceNotes().Contains(501));

    EXPECT_EQ(Load(rect)->ResultDto->UserNotes.Count(), 2);
    EXPECT_EQ(Asked(), "");
    AppModel::Map().RemoveAppropriateMapBlock({125, 86}, MapCacheTypeId::Map);
    const auto unknown = AppModel::Map().GetUnknownBlocks(rect, MapCacheTypeId::Map);
    ASSERT_EQ(unknown.Count(), 1);
    EXPECT_TRUE(unknown[0] == MapPosStruct(6, 4));
}

TEST_F(MapServerTest, AFailedRequestLeavesTheBlocksUnknown) {
    SignIn();
    KeepNotesFor(60'000);
    server.Post("faults", R"([{"Method": "GetMap", "Code": 77}])");
    EXPECT_EQ(Load(rect)->FaultDto->Code, 77);
    EXPECT_FALSE(Load(rect)->FaultDto);
}

TEST_F(MapServerTest, TracksThePartThatThePlayerLooksAt) {
    const auto result = SignIn({"map_tracking", R"(map_tracking_settings:{"l":4})"});
    AppModel::Chat().Init(result->ChatUsersPerRadioRoom, result->ChatUsersPerRegionalRoom,
                          result->ChatMaxMessagesPerRoom);
    AppModel::Start(false);
    EXPECT_EQ(Load({0, 0, 99, 19})->FaultDto->Exception->Message(), "rect too big");
    AppModel::UserNotes().Clear();
    Asked();
    EXPECT_EQ(Load(rect)->ResultDto->UserNotes.Count(), 2);
    EXPECT_EQ(Load({122, 82, 125, 95})->ResultDto->UserNotes.Count(), 1);
    EXPECT_EQ(Asked(), "GetMapBlocks GetMapSize UserNoteManager.GetNotes ");

    // Only what has changed comes with a refresh. A march that the server doesn't tell of is over.
    const auto march = [](int64_t id, int32_t y) {
        auto note = New<UnitNote>();
        note->UnitId = id;
        note->From = New<MapPos>(0, y);
        note->To = New<MapPos>(300, y);
        return note;
    };
    AppModel::UnitNotes().Update(List<Ref<UnitNote>>{march(1, 90), march(2, 200)});
    WaitEvent updated;
    AppModel::TrackedMap().MapUpdated.Subscribe([&] { updated.Set(); });
    AppModel::UserNotes().Clear();
    const auto answer = Run(New<AutoRefreshCmd>())->Response();
    ASSERT_FALSE(answer->FaultDto) << answer->FaultDto->ToString().CStr();
    const auto refresh = answer->Output()->MapRefresh;
    ASSERT_TRUE(refresh);
    EXPECT_EQ(refresh->Blocks.Count() + refresh->UserNotes.Count(), 0);
    EXPECT_FALSE(AppModel::UnitNotes().Contains({1, 0, 0}));
    EXPECT_TRUE(AppModel::UnitNotes().Contains({2, 0, 0}));
    Frame();
    EXPECT_TRUE(updated.Wait(0));

    AppModel::TrackedMap().ClearTracked();
    EXPECT_FALSE(Run(New<AutoRefreshCmd>())->Response()->Output()->MapRefresh);
}

}
}
