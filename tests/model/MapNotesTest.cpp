/*
 * Checks what the client knows about the map without asking a server: the kind of a cell, whether
 * a march crosses a rectangle, and what the managers of location, user, alliance and unit notes
 * answer. A test usually loads notes from JSON through `Update` and then queries a manager. The
 * fixture signs in a level 10 player of alliance 50 at a fixed server time, so ages and time
 * limits can be worked out exactly. Most managers are reached through `AppModel`, so within a test
 * later expectations depend on earlier updates, feature switches and configuration.
 */
#include "base/Exception.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/army/UnitNoteManager.h"
#include "model/map/CohenSutherlandClipping.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapBlock.h"
#include "model/map/MapManager.h"
#include "model/map/UserNoteManager.h"
#include "model/player/Resources.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"
#include "system/System.h"

namespace vantrel {
namespace {

TEST(MapBlockTest, TilesTheMapBelowZeroToo) {
    // The pattern repeats every 30 cells, so (3, 4) and (33, 34) are of the same kind. Below zero
    // a position must wrap upward: (-28, 1) stands for (2, 1). A plain C++ remainder would leave
    // -28.
    const struct {
        int32_t x, y;
        char kind;
    } cells[] = {{0, 0, '.'},   {30, 30, '.'}, {-30, 0, '.'}, {-1, -1, '.'}, {-2, 0, '.'}, {-3, 0, 'G'},
                 {3, 0, 'G'},   {4, 0, 'U'},   {5, 0, 'R'},   {6, 20, '.'},  {8, 21, 'R'}, {3, 4, 'G'},
                 {33, 34, 'G'}, {-28, 1, 'R'}, {29, 2, 'R'},  {0, 27, 'G'},  {0, 28, '.'}, {1, 3, 'U'}};
    for (const auto& [x, y, kind] : cells) {
        using Utils = MapBlockLocationUtils;
        // The first check that holds decides, so 'U' means that a cell is neither empty nor a
        // place for one of the two kinds of location.
        const char found = Utils::IsEmptyPos(x, y)            ? '.'
                           : Utils::IsGlobalLocationPos(x, y) ? 'G'
                           : Utils::IsRaidLocationPos(x, y)   ? 'R'
                                                              : 'U';
        EXPECT_EQ(found, kind) << x << ":" << y;
        EXPECT_EQ(Utils::IsLocationPos(x, y), kind == 'G' || kind == 'R');
    }
    // Unlike the helpers above, which accept (30, 30), this method takes a position within a
    // single block, where 29 is the highest coordinate.
    EXPECT_THROW(MapBlock::IsEmptyPos(30, 0), ArgumentOutOfRangeException);
}

TEST(CohenSutherlandClippingTest, TellsWhichWaysCrossARectangle) {
    const MapRectStruct rect(0, 10, 0, 10);
    // From (-8, 6) to (6, 20) neither end shares an outer side with the other, so only calculation
    // shows the miss: at X 0 the way is already at Y 14. The last way has differences of about
    // 200'000, whose product doesn't fit into 32 bits.
    const struct {
        MapPosStruct from, to;
        bool crosses;
    } ways[] = {{{2, 2}, {8, 8}, true},      {{-5, 0}, {-1, 9}, false},    {{5, 5}, {900, -700}, true},
                {{-100, 5}, {100, 6}, true}, {{5, 40}, {5, -40}, true},    {{-8, 6}, {6, 20}, false},
                {{-6, 11}, {1, -3}, true},  // half a cell outside of the corner
                {{-100'000, -100'000}, {100'000, 100'001}, true}};
    for (const auto& [from, to, crosses] : ways) {
        EXPECT_EQ(CohenSutherlandClipping::Clip(rect, from, to), crosses) << from.X << ":" << from.Y;
        // The lowest X is above the highest here, so nothing may cross this rectangle, not even
        // the ways that cross the proper one.
        EXPECT_FALSE(CohenSutherlandClipping::Clip({10, 0, 0, 10}, from, to));
    }
}

/// A player of level 10 who stands at (0, 0).
class MapNotesTest : public PlayerFixture {
protected:
    // The configuration, the features and the server time are in place before the player signs in.
    // The novice limits matter to the protection test, the city sizes to the test that looks for
    // room.
    MapNotesTest() {
        Configure(
            R"("SceneObjectTypes":[],"NoviceUserLevel":5,"NoviceUserDays":10,"SkilledUserLevel":20,"SkilledUserDays":30,
               "ElderSectorProtectionDays":3,"AllianceCityData":{"CityBlockSize":2,"CitySize":3})");
        SetFeatures({"alliance_city_enabled"});
        AppModel::ServerTime().SetUtcNow(Now);
        SignIn(R"({"Account":{"Level":10},"NormalizationTime":1000000000000,"AllianceData":{"AllianceId":50}})");
    }
    static void AddLocations(const char* json) {
        AppModel::LocationNotes().Update(FromNames<List<Ref<LocationNote>>>(json));
    }
    // Keeps the order of the notes, so comparing with `Expected` checks the order as well as the
    // content.
    static std::vector<int64_t> Ids(const auto& notes) {
        std::vector<int64_t> ids;
        for (const auto& note : notes) ids.push_back(note->Id);
        return ids;
    }
    using Expected = std::vector<int64_t>;

    static constexpr DateTime Now = DateTime::FromUnixMilliseconds(1'000'000'000'000);
    // Both members are initialized before the constructor's body, so signing in already runs on
    // this clock. Their order matters: `usingClock` is made from `clock` and is destroyed before
    // it.
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<IClock> usingClock{clock};
};

TEST_F(MapNotesTest, ShowsTheMinesThatThePlayerCanTake) {
    // Most mines were found a day ago, and exist for `TimeToLiveDays`. Some are only for players of certain levels.
    // Dynamic mines have an amount of resources instead.
    AddLocations(R"([{"Id":1,"MapPos":{"X":1,"Y":1},"MineInfo":{"TimeFound":999913600000,"TimeToLiveDays":1.5}},
        {"Id":2,"MapPos":{"X":1,"Y":1},"MineInfo":{"TimeFound":999913600000,"TimeToLiveDays":1}},
        {"Id":3,"MapPos":{"X":1,"Y":1},
         "MineInfo":{"TimeFound":999913600000,"TimeToLiveDays":9,"AttackersMinimalLevel":11}},
        {"Id":4,"MapPos":{"X":1,"Y":1},
         "MineInfo":{"TimeFound":999913600000,"TimeToLiveDays":9,"AttackersMaximalLevel":9}},
        {"Id":5,"MapPos":{"X":1,"Y":1},
         "MineInfo":{"TimeFound":999913600000,"TimeToLiveDays":9,"AttackersMaximalLevel":9},"OccupantUserId":5},
        {"Id":6,"MapPos":{"X":1,"Y":1},"MineInfo":{"Resources":0}},
        {"Id":7,"MapPos":{"X":1,"Y":1},"MineInfo":{"Resources":10}},
        {"Id":8,"MapPos":{"X":1,"Y":1},"CityInfo":{"Level":1},"Finalized":1},
        {"Id":9,"MapPos":{"X":9,"Y":1},"CityInfo":{"Level":1}},{"Id":10,"MineInfo":{"Resources":10}}])");
    auto& notes = AppModel::LocationNotes();
    // The mines were found exactly one day before `Now`. Mine 1 has half a day left, while mine 2
    // ends at this very moment and is gone. Level 10 is too low for mine 3 and too high for mine
    // 4. Mine 5 has the same limit as mine 4, but the player, whose ID is 5, holds it. Mine 6 is
    // used up, location 8 is finalized, and location 10 has no position. City 9 lies on the edge,
    // which belongs to the rectangle.
    EXPECT_EQ(Ids(notes.GetByMapRect({0, 0, 9, 9})), (Expected{1, 5, 7, 9}));
    EXPECT_EQ(Ids(notes.GetCitiesByMapRect({0, 0, 9, 9})), Expected{9});
    AppModel::EditUser().Locations().CachedRadarLocationsIds = List<int64_t>{99, 7, 3, 1, 9};
    // The result follows the order of the radar's IDs. The unknown 99, the city 9 and mine 3,
    // which needs level 11, drop out.
    EXPECT_EQ(Ids(notes.GetAvailableMines()), (Expected{7, 1}));
    SetFeatures({"show_all_mines"});
    // The feature lifts only the level limits: mines 3 and 4 appear, but the expired mine 2 and
    // the empty mine 6 don't. The list of available mines below stays as it was.
    EXPECT_EQ(Ids(notes.GetByMapRect({0, 0, 9, 8})), (Expected{1, 3, 4, 5, 7, 9}));
    EXPECT_EQ(Ids(notes.GetAvailableMines()), (Expected{7, 1}));

    notes.RemoveDynamicMineOccupant(7, Now);
    EXPECT_EQ(notes[7]->MineInfo->FreeFrom, Now);
    notes.FinalizeLocation(7);
    EXPECT_EQ(Ids(notes.GetAvailableMines()), Expected{1});
    // Finalizing an unknown location must neither fail nor create a note for it.
    notes.FinalizeLocation(404);
    EXPECT_FALSE(notes.Contains(404));
}

TEST_F(MapNotesTest, ReckonsWhatAMineHolds) {
    AddLocations(
        R"([{"Id":1,"SegmentId":3,"MineInfo":{"ResourceTotal":2400,"TimeFound":999913600000,"TimeToLiveDays":10}},
            {"Id":2,"MineInfo":{"Resources":5}},{"Id":3,"SegmentId":3,"TowerInfo":{"Level":2}}])");
    auto& notes = AppModel::LocationNotes();
    // 2400 resources over 10 days, or 240 hours, make 10 per hour. One day has passed, so 9 days
    // of 240 each remain.
    EXPECT_EQ(LocationNoteManager::GetMineResourcePerHour(*notes[1]), 10);
    EXPECT_EQ(LocationNoteManager::GetMineRemainingResources(*notes[1]), 9 * 240);
    AppModel::ServerTime().SetUtcNow(Now.AddDays(10));
    // This is 11 days after the mine was found. The remaining resources stop at 0 instead of
    // falling to -240, but the time left does go below zero.
    EXPECT_EQ(LocationNoteManager::GetMineRemainingResources(*notes[1]), 0);
    EXPECT_EQ(LocationNoteManager::GetLeftMineStopTime(*notes[1]), TimeSpan::FromDays(-1));
    // A dynamic mine ends with its resources, not at a time, so there is no stop time. A location
    // without a mine is an error instead.
    EXPECT_EQ(LocationNoteManager::GetLeftMineStopTime(*notes[2]), std::nullopt);
    EXPECT_THROW(LocationNoteManager::GetMineStopTime(*notes[3]), ArgumentException);

    EXPECT_EQ(notes.GetOrUnknown(404)->MineInfo->TypeId, -1);
    EXPECT_FALSE(notes.Contains(404));
    // Locations 1 and 3 share segment 3. The unknown 404 isn't dropped but goes under segment 0,
    // so that callers can still ask for it.
    const auto segments = notes.GetLocationIdsBySegment(List<int64_t>{1, 404, 3});
    EXPECT_EQ(segments.Count(), 2);
    EXPECT_EQ(segments[3].Count(), 2);
    EXPECT_EQ(segments[0][0], 404);
}

TEST_F(MapNotesTest, KeepsWhatOnlyTheNoteOfALocationTells) {
    AddLocations(
        R"([{"Id":1,"MineInfo":{"ResourceTypeId":2,"Resources":9}},{"Id":2,"TowerInfo":{"Level":1,"TowerBonusLevel":4}},
            {"Id":3,"CityInfo":{"Level":1,"TournamentIdToLeague":{"7":2},"ActiveSkin":{}}}])");
    auto& notes = AppModel::LocationNotes();
    for (const char* json : {R"({"Id":1,"GameData":{"MineData":{"TypeId":1001,"DynamicMineData":{"Resources":5}}}})",
                             R"({"Id":2,"GameData":{"TowerData":{"Level":2}}})",
                             R"({"Id":3,"GameData":{"AllianceCityData":{"Level":2}}})"})
        notes.Update(*FromNames<Location>(json));
    // A `Location` lacks some of what a note holds. The update must replace the values it brings,
    // such as 9 resources by 5, and keep the others: the resource type, the tower's bonus level,
    // the league and the skin.
    EXPECT_EQ(notes[1]->MineInfo->ResourceTypeId, ResourceTypeId::Titanite);
    EXPECT_EQ(notes[1]->MineInfo->Resources, 5);
    EXPECT_EQ(notes[2]->TowerInfo->TowerBonusLevel, 4);
    EXPECT_EQ(notes[3]->CityInfo->Level, 2);
    EXPECT_EQ(notes[3]->CityInfo->GetLeagueByTournamentId(7), 2);
    EXPECT_TRUE(notes[3]->CityInfo->ActiveSkin);
}

TEST_F(MapNotesTest, FindsRoomForCitiesAndBases) {
    AddLocations(
        R"([{"Id":1,"MapPos":{"X":9,"Y":0},"CityInfo":{"AllianceId":50}},
            {"Id":2,"MapPos":{"X":30,"Y":3},"TowerInfo":{"Level":1}},
            {"Id":3,"MapPos":{"X":50,"Y":3},"CityInfo":{"AllianceId":51}}])");
    auto& notes = AppModel::LocationNotes();
    // The city around (9, 0) covers X 8 to 10 and Y -1 to 1. A city around (11, 2) would start at
    // X 10 and Y 1 and share that corner; one around (12, 0) starts at X 11.
    EXPECT_FALSE(notes.ValidateCityPos(11, 2));
    EXPECT_TRUE(notes.ValidateCityPos(12, 0));
    EXPECT_FALSE(notes.ValidateCityPos(30, 3));
    // Of the city's nine cells only (10, 0) and (10, 1) lie in this rectangle.
    EXPECT_EQ(MapManager::GetAllianceCityMap({10, 0, 15, 1}).Count(), 2);

    // A city is 3 cells wide. The 2 cells on each side must be free of other alliances' cities and their margins.
    const auto blocked = [&](auto validate, MapPosStruct pos) {
        // Each call starts with a new list, so cells reported for one position don't add to the
        // count of the next.
        auto cells = List<MapPosStruct>::New();
        const bool isFree = validate(pos, cells);
        return std::pair(isFree, cells.Count());
    };
    const auto city = [&](MapPosStruct pos, auto& cells) { return notes.ValidateCityPosV2(pos, cells); };
    // The player's own alliance holds this city. It refuses its own center, but not the cell
    // beside it.
    EXPECT_EQ(blocked(city, {9, 0}), std::pair(false, 0));
    EXPECT_EQ(blocked(city, {10, 0}), std::pair(true, 0));
    // The tower at (30, 3) lies under a corner of the new city. It is reported as a blocked cell,
    // yet the result stays true, so callers have to look at both.
    EXPECT_EQ(blocked(city, {31, 4}), std::pair(true, 1));
    // With its margin, a city at X 44 reaches X 47. The other alliance's city covers 49 to 51 and
    // its margin starts at 47, so they meet. At X 43 the reach ends at 46.
    EXPECT_EQ(blocked(city, {44, 3}), std::pair(false, 0));
    EXPECT_EQ(blocked(city, {43, 3}), std::pair(true, 0));

    SetFeatures({SignInParameter<SectorTeleportationV2Settings>("stv2", R"({"Enabled":1})")});
    // Only the reported cells matter for a base. The comma expression supplies a `true` so that
    // `blocked` can be used here too.
    const auto base = [&](MapPosStruct pos, auto& cells) { return notes.ValidateSectorPosV2(pos, cells), true; };
    // A base around (11, 1) covers X 10 to 12 and Y 0 to 2, which takes in two cells of the city.
    // Around (12, 0) it starts at X 11, past the city.
    EXPECT_EQ(blocked(base, {11, 1}).second, 2);
    EXPECT_EQ(blocked(base, {31, 2}).second, 1);
    EXPECT_EQ(blocked(base, {12, 0}).second, 0);

    // This check is about one cell: (10, 1) belongs to the city, (11, 1) is just outside.
    EXPECT_FALSE(notes.ValidatePosition({10, 1}));
    EXPECT_TRUE(notes.ValidatePosition({11, 1}));

    // A city of a single cell has no corner inside the base's area, but blocks it too.
    Configure(R"("SceneObjectTypes":[],"AllianceCityData":{"CityBlockSize":2,"CitySize":1})");
    EXPECT_EQ(blocked(base, {9, 0}).second, 1);
    EXPECT_EQ(blocked(base, {11, 0}).second, 0);
}

TEST_F(MapNotesTest, KnowsWhatPlayersAreToThePlayer) {
    Refresh(
        R"({"Account":{"Level":10},"NormalizationTime":1000000000000,"AllianceData":{"AllianceId":50},
            "KnownUsersData":{"FriendUserIds":[7,6],"MateUserIds":[6],"EnemyUserData":[{"UserId":9}]}})");
    const auto status = [](const char* json) {
        return UserNoteManager::GetUserNoteStatus(Ref<const UserNote>(FromNames<UserNote>(json)));
    };
    EXPECT_EQ(status(R"({"Id":5})"), UserNoteStatus::ThisUser);
    EXPECT_EQ(status(R"({"Id":0})"), UserNoteStatus::DemoUser);
    EXPECT_EQ(status(R"({"Id":9,"Level":1})"), UserNoteStatus::Enemy);
    // User 6 is in both the friend and the mate list; being a helper comes first.
    EXPECT_EQ(status(R"({"Id":6})"), UserNoteStatus::Helper);
    EXPECT_EQ(status(R"({"Id":7})"), UserNoteStatus::Friend);
    EXPECT_EQ(status(R"({"Id":404,"AllianceId":50})"),
              UserNoteStatus::UnknownUser);  // the player's alliance isn't loaded
}

TEST_F(MapNotesTest, NamesThatPlayersHaveChosenHaveOneLine) {
    // The raw string passes the backslash on, so it is the JSON parser that makes the line break.
    // `Update` must turn it into a space.
    AppModel::UserNotes().Update(FromNames<UserNote>(R"({"Id":7,"SectorName":"A\nB","FullName":"C\nD"})"));
    EXPECT_EQ(AppModel::UserNotes()[7]->SectorName, "A B");
    EXPECT_EQ(AppModel::UserNotes()[7]->FullName, "C D");
    AppModel::AllianceNotes().Update(FromNames<AllianceNote>(R"({"Id":7,"Name":"A\nB","ShortName":""})"));
    EXPECT_EQ(AppModel::AllianceNotes()[7]->Name, "A B");
    EXPECT_EQ(AppModel::AllianceNotes()[7]->ShortName, "") << "An alliance can have no short name";
    AppModel::LocationNotes().Update(FromNames<LocationNote>(R"({"Id":7,"Name":"A\nB","CityInfo":{}})"));
    EXPECT_EQ(AppModel::LocationNotes()[7]->Name, "A B");
}

TEST_F(MapNotesTest, ThePlayersOwnNoteIsAVipsWhileHeIsOne) {
    const auto note = New<UserNote>();
    // Updates the same note each time, so the second call also shows that an earlier VIP level is
    // taken away when the state is missing, although `VipLevel` is still 3.
    const auto update = [&](const std::string& vip) {
        const String json(R"({"Account":{},"CommonData":{},"Sector":{},"WorldData":{},"AllianceData":{},"VipData":)" +
                          vip + "}");
        note->Update(*FromNames<UserGameData>(json));
        return note->ActiveVipLevel;
    };
    EXPECT_EQ(update(R"({"VipLevel":3,"ActiveState":{}})"), 3);
    EXPECT_EQ(update(R"({"VipLevel":3})"), std::nullopt);
}

TEST_F(MapNotesTest, ProtectsNewAndReturnedPlayers) {
    SetFeatures({SignInParameter<UnitSettings>("us", R"({"NoviceProtectionEnabled":1})")});
    const auto note = New<UserNote>();
    // Refers to the same note, so changes made through `note` are seen by the checks.
    const Ref<const UserNote> player = note;
    note->Level = 5;
    note->RegistrationTime = Now.AddDays(-10);
    // Level 5 and exactly 10 days are both still within the limits. One second more ends this
    // protection, while the one for new players lasts up to level 20 and 30 days.
    EXPECT_TRUE(UserNoteManager::IsUserUnderNoviceProtection(player));
    note->RegistrationTime = Now.AddDays(-10).AddSeconds(-1);
    EXPECT_FALSE(UserNoteManager::IsUserUnderNoviceProtection(player));
    EXPECT_TRUE(UserNoteManager::IsUserUnderNewPlayerProtection(player));
    note->Level = 21;
    EXPECT_FALSE(UserNoteManager::IsUserUnderNewPlayerProtection(player));
    EXPECT_FALSE(UserNoteManager::IsUserUnderOldPlayerProtection(player));
    note->LastReturnDate = Now.AddDays(-2.9);
    EXPECT_TRUE(UserNoteManager::IsUserUnderOldPlayerProtection(player));
    // Here the limit itself is already outside: after exactly 3 days the protection is over,
    // unlike that of novices.
    note->LastReturnDate = Now.AddDays(-3);
    EXPECT_FALSE(UserNoteManager::IsUserUnderOldPlayerProtection(player));
}

TEST_F(MapNotesTest, KnowsWhichCellsPlayersTake) {
    AppModel::UserNotes().Update(FromNames<List<Ref<UserNote>>>(R"([
        {"Id":1,"MapPos":{"X":1,"Y":1},"ExternalSlots":[{"SlotId":1,"MapPos":{"X":2,"Y":1}},{"SlotId":2}]},
        {"Id":2,"MapPos":{"X":3,"Y":1},"MapStateId":3},{"Id":3}])"));
    const auto& notes = AppModel::UserNotes();
    auto taken = List<MapPosStruct>::New();
    // Reports two cells, although the loop below finds three taken: X 1, 2 and 3. The slot and the
    // user without a position must not cause an error.
    notes.ValidateOnUsers({0, 9, 0, 9}, taken);
    EXPECT_EQ(taken.Count(), 2);
    for (int32_t x = 0; x < 5; ++x) EXPECT_EQ(notes.ValidatePosition({x, 1}), x == 0 || x == 4) << x;
    EXPECT_EQ(notes.GetByMapRect({1, 1, 3, 1}).Count(), 2);
}

TEST(UnitNoteManagerTest, FindsMarchesThatCrossBlocks) {
    const auto notes = New<UnitNoteManager>();
    notes->Update(FromNames<List<Ref<UnitNote>>>(
        R"([{"UnitId":1,"From":{"X":0,"Y":5},"To":{"X":90,"Y":5}},
            {"UnitId":2,"From":{"X":40,"Y":0},"To":{"X":40,"Y":9}},{"UnitId":3}])"));
    const int32_t first = MapPosBlockExtensions::GetBlockId(0, 0), second = MapPosBlockExtensions::GetBlockId(1, 0);
    EXPECT_EQ(notes->GetByBlockIds({first}, 20).Count(), 1);
    EXPECT_EQ(notes->GetByBlockIds({first, second}, 20).Count(), 2);
    // The rectangle starts at Y 6, just below the first march, which stays at Y 5. The second one
    // runs through it at X 40, and the third has no way at all.
    EXPECT_EQ(notes->GetByMapRect({35, 6, 45, 9}).Count(), 1);
}

}
}
