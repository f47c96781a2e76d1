/*
 * Runs the map, radar and location commands against a test server and checks two things: what the
 * model holds afterwards, and which requests it took to get there. A test signs in, calls `Asked`
 * to drop the requests made so far, runs a command and compares the new ones, so an empty answer
 * proves that the cache was used. Faults posted to the server show how a failure reaches the
 * caller. With map tracking on, automatic refreshes keep the loaded part of the map up to date,
 * and events tell when it has changed.
 */
#include "model/alliance/AllianceNoteManager.h"
#include "model/army/UnitNoteManager.h"
#include "model/commands/RequestResponseManager.h"
#include "model/commands/ResponseDto.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapCommands.h"
#include "model/map/RadarCommands.h"
#include "model/map/TrackedMapManager.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/ChatManager.h"
#include "model/player/UserEditGuard.h"
#include "session/refresh/AutoRefreshCmd.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

class MapServerTest : public GameServerFixture {
protected:
    MapServerTest() : GameServerFixture({"--rate", "0", "--without", "map_tracking"}) {}
    /// Uses this clock until the test and all threads of the model have ended.
    void UseClock(const Ref<SteppedClock>& clock) { _usingClock.emplace(clock); }
    /// Returns the names of the requests since the last call.
    std::string Asked() {
        // The server returns its whole log, so `_seen` remembers where the last match ended and
        // the next search starts there. Calling this without using the result skips what has been
        // logged so far.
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
    // Passes a made-up answer through the usual processing, which is how the model learns for how
    // long user notes stay fresh.
    static void KeepNotesFor(int64_t milliseconds) {
        const auto answer = New<ResponseDto>();
        answer->ServerTime = AppModel::ServerTime().UtcNow();
        answer->RefreshUserNoteTimeoutMs = milliseconds;
        AppModel::ServerRequestResponse().ProcessResponseDto(answer, false);
    }

    template <class TCmd>
    static Ref<TCmd> Finish(const Ref<TCmd>& cmd) {
        // The handler is attached before the command starts, so a quick end isn't missed. It
        // refers to this local event, so the function must wait before it returns. Failed commands
        // end here as well, and callers read their `FaultDto`.
        WaitEvent finished;
        cmd->SwitchNotifierToSyncMode()->IfFinished([&] { finished.Set(); })->Execute();
        finished.Wait();
        return cmd;
    }
    static Ref<MapCmd> Load(const MapRect& rect) { return Finish(MapManager::CreateMapCmd(rect)); }

    // With blocks of 20 cells this covers the two blocks (5, 4) and (6, 4).
    const MapRect rect{110, 80, 139, 99};
    static constexpr int32_t OthersThere = 6;  // the notes of other players in `rect`, and of a free position

private:
    std::optional<Using<IClock>> _usingClock;
    size_t _seen = 0;
};

TEST_F(MapServerTest, LoadsOnlyTheBlocksThatItDoesntKnow) {
    SignIn();
    KeepNotesFor(60'000);
    // Without the notes of players the map command has to request them, which makes the third
    // request below predictable.
    AppModel::UserNotes().Clear();
    Asked();
    const auto cmd = Load(rect);
    EXPECT_FALSE(cmd->FaultDto);
    EXPECT_EQ(Asked(), "GetMap GetMapSize UserNoteManager.GetNotes ");
    EXPECT_EQ(cmd->ResultDto->UserNotes.Count(), OthersThere);
    EXPECT_GT(cmd->ResultDto->LocationNotes.Count(), 0);
    EXPECT_TRUE(cmd->ResultDto->MapSize->Equals(MapRect(-999, -999, 999, 999)));
    EXPECT_TRUE(AppModel::AllianceNotes().Contains(501));

    // The same number of notes must come from the cache, without any request.
    EXPECT_EQ(Load(rect)->ResultDto->UserNotes.Count(), OthersThere);
    EXPECT_EQ(Asked(), "");
    // 125 / 20 is 6 and 86 / 20 is 4, so only block (6, 4) is forgotten.
    AppModel::Map().RemoveAppropriateMapBlock({125, 86}, MapCacheTypeId::Map);
    const auto unknown = AppModel::Map().GetUnknownBlocks(rect, MapCacheTypeId::Map);
    ASSERT_EQ(unknown.Count(), 1);
    EXPECT_TRUE(unknown[0] == MapPosStruct(6, 4));
}

TEST_F(MapServerTest, AFailedRequestLeavesTheBlocksUnknown) {
    SignIn();
    KeepNotesFor(60'000);
    // A fault without a `Count` hits one request, so the second load gets through.
    server.Post("faults", R"([{"Method": "GetMap", "Code": 77}])");
    EXPECT_EQ(Load(rect)->FaultDto->Code, 77);
    EXPECT_FALSE(Load(rect)->FaultDto);
}

TEST_F(MapServerTest, TracksThePartThatThePlayerLooksAt) {
    const auto result = SignIn(
        {"map_tracking", R"(map_tracking_settings:{"l":4})"});
    AppModel::Chat().Init(result->ChatUsersPerRadioRoom, result->ChatUsersPerRegionalRoom,
                          result->ChatMaxMessagesPerRoom);
    AppModel::Start(false);
    EXPECT_EQ(Load({0, 0, 99, 19})->FaultDto->Exception->Message(), "rect too big");
    server.Post("faults", R"([{"Method": "GetMapBlocks", "Code": 77}])");
    EXPECT_EQ(Load(rect)->FaultDto->Code, 77);
    AppModel::UserNotes().Clear();
    Asked();
    EXPECT_EQ(Load(rect)->ResultDto->UserNotes.Count(), OthersThere);
    // This rectangle lies within the one just loaded. The requests below are those of the first
    // load alone.
    EXPECT_EQ(Load({122, 82, 125, 95})->ResultDto->UserNotes.Count(), 1);
    EXPECT_EQ(Asked(), "GetMapBlocks GetMapSize UserNoteManager.GetNotes ");

    // A refresh contains only changed locations. Marches that are missing have ended.
    const auto march = [](int64_t id, int32_t y) {
        auto note = New<UnitNote>();
        note->UnitId = id;
        note->From = New<MapPos>(0, y);
        note->To = New<MapPos>(300, y);
        return note;
    };
    // The first march crosses the tracked part, at Y 80 to 99; the second passes far from it. The
    // server knows neither, but its answer says nothing about places outside, so only the first
    // may be removed.
    AppModel::UnitNotes().Update(List<Ref<UnitNote>>{march(1, 90), march(2, 200)});
    WaitEvent updated;
    AppModel::TrackedMap().MapUpdated.Subscribe([&] { updated.Set(); });
    AppModel::UserNotes().Clear();
    const auto answer = Run(New<AutoRefreshCmd>())->Response();
    // The message is built only if the check fails, so a missing fault is never dereferenced.
    ASSERT_FALSE(answer->FaultDto) << answer->FaultDto->ToString().CStr();
    const auto refresh = answer->Output()->MapRefresh;
    ASSERT_TRUE(refresh);
    EXPECT_EQ(refresh->Blocks.Count() + refresh->UserNotes.Count(), 0);
    EXPECT_FALSE(AppModel::UnitNotes().Contains({1, 0, 0}));
    EXPECT_TRUE(AppModel::UnitNotes().Contains({2, 0, 0}));
    Frame();
    // Waits for no time at all: the handler must have run by the end of `Frame`.
    EXPECT_TRUE(updated.Wait(0));
    // The first event stays set, so a new one is needed to notice another update.
    WaitEvent updatedAgain;
    AppModel::TrackedMap().MapUpdated.Subscribe([&] { updatedAgain.Set(); });
    EXPECT_TRUE(Run(New<AutoRefreshCmd>())->Response()->Output()->MapRefresh);
    Frame();
    EXPECT_FALSE(updatedAgain.Wait(0)) << "Nothing has changed";

    // Once nothing is tracked, a refresh must no longer carry a map.
    AppModel::TrackedMap().ClearTracked();
    EXPECT_FALSE(Run(New<AutoRefreshCmd>())->Response()->Output()->MapRefresh);
}

TEST_F(MapServerTest, ShowsTheMapWithoutNamesAndAsksForThemAgainAMinuteLater) {
    const auto clock = New<SteppedClock>();
    // The clock has to be in place before signing in, so that the model takes its times from it
    // from the start.
    UseClock(clock);
    const auto result = SignIn(
        {"map_tracking", R"(map_tracking_settings:{"l":4})"});
    AppModel::Chat().Init(result->ChatUsersPerRadioRoom, result->ChatUsersPerRegionalRoom,
                          result->ChatMaxMessagesPerRoom);
    AppModel::Start(false);
    // With a `Count` of 0 the fault stays until the list is replaced below. The map must load all
    // the same, with notes for the players.
    server.Post("faults", R"([{"Method": "UserNoteManager.GetNotes", "Code": 77, "Count": 0}])");
    const auto map = Load(rect);
    EXPECT_FALSE(map->FaultDto);
    EXPECT_EQ(map->ResultDto->UserNotes.Count(), OthersThere);

    Run(New<AutoRefreshCmd>());  // This loads the marches.
    Frame();
    int updates = 0;
    AppModel::TrackedMap().MapUpdated.Subscribe([&] { ++updates; });
    server.Post("faults", "[]");
    const auto expectOneUpdateAMinuteLater = [&] {
        updates = 0;
        // The first refresh comes too early and changes nothing. After a minute the second brings
        // the update, and the third, yet another minute later, must not repeat it.
        for (const int expected : {0, 1, 1}) {
            Run(New<AutoRefreshCmd>());
            Frame();
            EXPECT_EQ(updates, expected);
            clock->Advance(TimeSpan::FromMinutes(1));
        }
    };
    expectOneUpdateAMinuteLater();
    Asked();
    Load(rect);
    // The client may also have asked for the player's alliance, so check only the first request.
    EXPECT_THAT(Asked(), testing::StartsWith("UserNoteManager.GetNotes "));

    server.Post("faults", R"([{"Method": "GetMapBlocks", "Code": 77}])");
    // A failed request for other blocks must lead to the same single update a minute later.
    EXPECT_TRUE(Load({0, 0, 9, 9})->FaultDto);
    expectOneUpdateAMinuteLater();
}

TEST_F(MapServerTest, TheRadarIsAskedWhenItsAnswerIsOld) {
    SignIn();
    Asked();
    const auto first = Finish(New<GetLocationsCmd>());
    // The second request loads the alliances of players who hold mines.
    EXPECT_EQ(Asked(), "GetRadarLocations UserNoteManager.GetNotes ");
    ASSERT_GT(first->ResultDto.Count(), 0);
    // The radar's answer is still fresh, so only the notes of its locations are requested again.
    EXPECT_EQ(Finish(New<GetLocationsCmd>())->ResultDto.Count(), first->ResultDto.Count());
    EXPECT_EQ(Asked(), "GetLocationNotes ");
    // The stored answer belongs to a radar level, so a different level makes it useless.
    AppModel::EditUser().Locations().CachedRadarLevel = 99;
    EXPECT_FALSE(Run(New<GetRadarLocationsCmd>())->ResponseFromCache());

    // The locations that the player occupies are loaded too.
    AppModel::LocationNotes().Update(2001, [](LocationNote& note) { note.OccupantUserId = AppModel::UserId(); });
    Asked();
    server.Post("faults", R"([{"Method": "GetLocationNotes", "Code": 77}])");
    // If these notes can't be loaded, the whole command fails with the server's code.
    EXPECT_EQ(Finish(New<GetLocationsCmd>())->FaultDto->Code, 77);
}

TEST_F(MapServerTest, LoadsTheLocationsOfEachSegment) {
    SignIn();
    Asked();
    // An empty list is a valid input that ends without a fault and without a request.
    EXPECT_FALSE(Finish(New<GetOwnLocationsCmd>(List<int64_t>::New()))->FaultDto);
    EXPECT_EQ(Asked(), "");
    // The player has no troops at this location, so the client doesn't keep it.
    EXPECT_FALSE(Finish(New<GetOwnLocationsCmd>(List<int64_t>{2001}))->FaultDto);
    EXPECT_EQ(Asked(), "GetOwnLocations ");
    EXPECT_EQ(AppModel::ReadUser().Locations().CachedLocations.Count(), 0);
    server.Post("faults", R"([{"Method": "GetOwnLocations", "Code": 77}])");
    EXPECT_EQ(Finish(New<GetOwnLocationsCmd>(List<int64_t>{2001}))->FaultDto->Code, 77);
}

}
}
