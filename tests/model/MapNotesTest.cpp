#include "base/Exception.h"
#include "model/map/CohenSutherlandClipping.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapBlock.h"
#include "model/map/MapManager.h"
#include "model/map/UnitNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/player/Resources.h"
#include "net/ServerTimeManager.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"
#include "system/System.h"

namespace vantrel {
namespace {

TEST(MapBlockTest, TilesTheMapBelowZeroToo) {
    const struct {
        int32_t x, y;
        char kind;
    } cells[] = {{0, 0, '.'},   {30, 30, '.'}, {-30, 0, '.'}, {-1, -1, '.'}, {-2, 0, '.'}, {-3, 0, 'G'},
                 {3, 0, 'G'},   {4, 0, 'U'},   {5, 0, 'R'},   {6, 20, '.'},  {8, 21, 'R'}, {3, 4, 'G'},
                 {33, 34, 'G'}, {-28, 1, 'R'}, {29, 2, 'R'},  {0, 27, 'G'},  {0, 28, '.'}, {1, 3, 'U'}};
    for (const auto& [x, y, kind] : cells) {
        using Utils = MapBlockLocationUtils;
        const char found = Utils::IsEmptyPos(x, y)            ? '.'
                           : Utils::IsGlobalLocationPos(x, y) ? 'G'
                           : Utils::IsRaidLocationPos(x, y)   ? 'R'
                                                              : 'U';
        EXPECT_EQ(found, kind) << x << ":" << y;
        EXPECT_EQ(Utils::IsLocationPos(x, y), kind == 'G' || kind == 'R');
    }
    EXPECT_THROW(MapBlock::IsEmptyPos(30, 0), ArgumentOutOfRangeException);
}

TEST(CohenSutherlandClippingTest, TellsWhichWaysCrossARectangle) {
    const MapRectStruct rect(0, 10, 0, 10);
    const struct {
        MapPosStruct from, to;
        bool crosses;
    } ways[] = {{{2, 2}, {8, 8}, true},      {{-5, 0}, {-1, 9}, false},    {{5, 5}, {900, -700}, true},
                {{-100, 5}, {100, 6}, true}, {{5, 40}, {5, -40}, true},    {{-8, 6}, {6, 20}, false},
                {{-6, 11}, {1, -3}, true},  // half a cell outside the corner
                {{-100'000, -100'000}, {100'000, 100'001}, true}};
    for (const auto& [from, to, crosses] : ways) {
        EXPECT_EQ(CohenSutherlandClipping::Clip(rect, from, to), crosses) << from.X << ":" << from.Y;
        EXPECT_FALSE(CohenSutherlandClipping::Clip({10, 0, 0, 10}, from, to));
    }
}

/// A player of level 10 who stands at (0, 0).
class MapNotesTest : public PlayerFixture {
protected:
    MapNotesTest() {
        Configure(R"("sot":[],"nul":5,"nud":10,"sul":20,"sud":30,"epd":3,"acd":{"bs":2,"ss":3})");
        SetFeatures({"alliance_city_enabled"});
        AppModel::ServerTime().SetUtcNow(Now);
        SignIn(R"({"a":{"l":10},"t":1000000000000,"aa":{"i":50}})");
    }
    static void AddLocations(const char* json) {
        AppModel::LocationNotes().Update(JsonMain::FromJsonStr<List<Ref<LocationNote>>>(json));
    }
    static std::vector<int64_t> Ids(const auto& notes) {
        std::vector<int64_t> ids;
        for (const auto& note : notes) ids.push_back(note->Id);
        return ids;
    }
    using Expected = std::vector<int64_t>;

    static constexpr DateTime Now = DateTime::FromUnixMilliseconds(1'000'000'000'000);
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<IClock> usingClock{clock};
};

TEST_F(MapNotesTest, ShowsTheMinesThatThePlayerCanTake) {
    // Found a day ago, for so many days; for levels; dynamic ones with what is left.
    AddLocations(R"([
        {"i":1,"m":{"x":1,"y":1},"n":{"f":999913600000,"l":1.5}},
        {"i":2,"m":{"x":1,"y":1},"n":{"f":999913600000,"l":1}},
        {"i":3,"m":{"x":1,"y":1},"n":{"f":999913600000,"l":9,"n":11}},
        {"i":4,"m":{"x":1,"y":1},"n":{"f":999913600000,"l":9,"x":9}},
        {"i":5,"m":{"x":1,"y":1},"n":{"f":999913600000,"l":9,"x":9},"o":5},
        {"i":6,"m":{"x":1,"y":1},"n":{"dr":0}},
        {"i":7,"m":{"x":1,"y":1},"n":{"dr":10}},
        {"i":8,"m":{"x":1,"y":1},"l":{"l":1},"f":1},
        {"i":9,"m":{"x":9,"y":1},"l":{"l":1}},
        {"i":10,"n":{"dr":10}}])");
    auto& notes = AppModel::LocationNotes();
    EXPECT_EQ(Ids(notes.GetByMapRect({0, 0, 9, 9})), (Expected{1, 5, 7, 9}));
    EXPECT_EQ(Ids(notes.GetCitiesByMapRect({0, 0, 9, 9})), Expected{9});
    AppModel::EditUser().Locations().CachedRadarLocationsIds = List<int64_t>{99, 7, 3, 1, 9};
    EXPECT_EQ(Ids(notes.GetAvailableMines()), (Expected{7, 1}));
    SetFeatures({"show_all_mines"});
    EXPECT_EQ(Ids(notes.GetByMapRect({0, 0, 9, 8})), (Expected{1, 3, 4, 5, 7, 9}));
    EXPECT_EQ(Ids(notes.GetAvailableMines()), (Expected{7, 1}));

    notes.RemoveDynamicMineOccupant(7, Now);
    EXPECT_EQ(notes[7]->MineInfo->FreeFrom, Now);
    notes.FinalizeLocation(7);
    EXPECT_EQ(Ids(notes.GetAvailableMines()), Expected{1});
    notes.FinalizeLocation(404);
    EXPECT_FALSE(notes.Contains(404));
}

TEST_F(MapNotesTest, ReckonsWhatAMineHolds) {
    AddLocations(
        R"([{"i":1,"g":3,"n":{"r":2400,"f":999913600000,"l":10}},{"i":2,"n":{"dr":5}},{"i":3,"g":3,"t":{"l":2}}])");
    auto& notes = AppModel::LocationNotes();
    EXPECT_EQ(LocationNoteManager::GetMineResourcePerHour(*notes[1]), 10);
    EXPECT_EQ(LocationNoteManager::GetMineRemainingResources(*notes[1]), 9 * 240);
    AppModel::ServerTime().SetUtcNow(Now.AddDays(10));
    EXPECT_EQ(LocationNoteManager::GetMineRemainingResources(*notes[1]), 0);
    EXPECT_EQ(LocationNoteManager::GetLeftMineStopTime(*notes[1]), TimeSpan::FromDays(-1));
    EXPECT_EQ(LocationNoteManager::GetLeftMineStopTime(*notes[2]), std::nullopt);
    EXPECT_THROW(LocationNoteManager::GetMineStopTime(*notes[3]), ArgumentException);

    EXPECT_EQ(notes.GetMineById(404)->MineInfo->TypeId, -1);
    EXPECT_FALSE(notes.Contains(404));
    const auto segments = notes.GetLocationIdsBySegment(List<int64_t>{1, 404, 3});
    EXPECT_EQ(segments.Count(), 2);
    EXPECT_EQ(segments[3].Count(), 2);
    EXPECT_EQ(segments[0][0], 404);
}

TEST_F(MapNotesTest, KeepsWhatOnlyTheNoteOfALocationTells) {
    AddLocations(R"([{"i":1,"n":{"e":2,"dr":9}},{"i":2,"t":{"l":1,"x":4}},{"i":3,"l":{"l":1,"at":{"7":2},"cs":{}}}])");
    auto& notes = AppModel::LocationNotes();
    for (const char* json : {R"({"i":1,"g":{"md":{"t":1001,"e":{"r":5}}}})", R"({"i":2,"g":{"td":{"l":2}}})",
                             R"({"i":3,"g":{"cd":{"l":2}}})"})
        notes.Update(*JsonMain::FromJsonStr<Location>(json));
    EXPECT_EQ(notes[1]->MineInfo->ResourceTypeId, ResourceTypeId::Titanite);
    EXPECT_EQ(notes[1]->MineInfo->Resources, 5);
    EXPECT_EQ(notes[2]->TowerInfo->TowerBonusLevel, 4);
    EXPECT_EQ(notes[3]->CityInfo->Level, 2);
    EXPECT_EQ(notes[3]->CityInfo->GetLeagueByTournamentId(7), 2);
    EXPECT_TRUE(notes[3]->CityInfo->ActiveSkin);
}

TEST_F(MapNotesTest, FindsRoomForCitiesAndBases) {
    AddLocations(R"([{"i":1,"m":{"x":9,"y":0},"l":{"i":50}},{"i":2,"m":{"x":30,"y":3},"t":{"l":1}},
                     {"i":3,"m":{"x":50,"y":3},"l":{"i":51}}])");
    auto& notes = AppModel::LocationNotes();
    EXPECT_FALSE(notes.ValidateCityPos(11, 2));
    EXPECT_TRUE(notes.ValidateCityPos(12, 0));
    EXPECT_FALSE(notes.ValidateCityPos(30, 3));
    EXPECT_EQ(MapManager::GetAllianceCityMap({10, 0, 15, 1}).Count(), 2);

    // A city of 3 cells across keeps 2 cells on each side free of other alliances' cities and their margins.
    const auto blocked = [&](auto validate, MapPosStruct pos) {
        auto cells = List<MapPosStruct>::New();
        const bool isFree = validate(pos, cells);
        return std::pair(isFree, cells.Count());
    };
    const auto city = [&](MapPosStruct pos, auto& cells) { return notes.ValidateCityPosV2(pos, cells); };
    EXPECT_EQ(blocked(city, {9, 0}), std::pair(false, 0));
    EXPECT_EQ(blocked(city, {10, 0}), std::pair(true, 0));
    EXPECT_EQ(blocked(city, {31, 4}), std::pair(true, 1));
    EXPECT_EQ(blocked(city, {44, 3}), std::pair(false, 0));
    EXPECT_EQ(blocked(city, {43, 3}), std::pair(true, 0));

    SetFeatures({R"(stv2:{"e":1})"});
    const auto base = [&](MapPosStruct pos, auto& cells) { return notes.ValidateSectorPosV2(pos, cells), true; };
    EXPECT_EQ(blocked(base, {11, 1}).second, 2);
    EXPECT_EQ(blocked(base, {31, 2}).second, 1);
    EXPECT_EQ(blocked(base, {12, 0}).second, 0);

    EXPECT_FALSE(notes.ValidatePosition({10, 1}));
    EXPECT_TRUE(notes.ValidatePosition({11, 1}));

    // A city of a single cell has no corner of the base's area, and is in the way all the same.
    Configure(R"("sot":[],"acd":{"bs":2,"ss":1})");
    EXPECT_EQ(blocked(base, {9, 0}).second, 1);
    EXPECT_EQ(blocked(base, {11, 0}).second, 0);
}

TEST_F(MapNotesTest, KnowsWhatPlayersAreToThePlayer) {
    Refresh(R"({"a":{"l":10},"t":1000000000000,"aa":{"i":50},"ku":{"u":[7,6],"f":[6],"n":[{"u":9}]}})");
    const auto status = [](const char* json) {
        return UserNoteManager::GetUserNoteStatus(Ref<const UserNote>(JsonMain::FromJsonStr<UserNote>(json)));
    };
    EXPECT_EQ(status(R"({"i":5})"), UserNoteStatus::ThisUser);
    EXPECT_EQ(status(R"({"i":0})"), UserNoteStatus::DemoUser);
    EXPECT_EQ(status(R"({"i":9,"l":1})"), UserNoteStatus::Enemy);
    EXPECT_EQ(status(R"({"i":6})"), UserNoteStatus::Helper);
    EXPECT_EQ(status(R"({"i":7})"), UserNoteStatus::Friend);
    EXPECT_EQ(status(R"({"i":404,"x":50})"), UserNoteStatus::UnknownUser);  // the player's alliance isn't loaded
}

TEST_F(MapNotesTest, ThePlayersOwnNoteIsAVipsWhileHeIsOne) {
    const auto note = New<UserNote>();
    const auto update = [&](const std::string& vip) {
        const String json(R"({"a":{},"cd":{},"sd":{},"wd":{},"aa":{},"vd":)" + vip + "}");
        note->Update(*JsonMain::FromJsonStr<UserGameData>(json));
        return note->ActiveVipLevel;
    };
    EXPECT_EQ(update(R"({"l":3,"a":{}})"), 3);
    EXPECT_EQ(update(R"({"l":3})"), std::nullopt);
}

TEST_F(MapNotesTest, ProtectsNewAndReturnedPlayers) {
    SetFeatures({R"(us:{"n":1})"});
    const auto note = New<UserNote>();
    const Ref<const UserNote> player = note;
    note->Level = 5;
    note->RegistrationTime = Now.AddDays(-10);
    EXPECT_TRUE(UserNoteManager::IsUserUnderNoviceProtection(player));
    note->RegistrationTime = Now.AddDays(-10).AddSeconds(-1);
    EXPECT_FALSE(UserNoteManager::IsUserUnderNoviceProtection(player));
    EXPECT_TRUE(UserNoteManager::IsUserUnderNewPlayerProtection(player));
    note->Level = 21;
    EXPECT_FALSE(UserNoteManager::IsUserUnderNewPlayerProtection(player));
    EXPECT_FALSE(UserNoteManager::IsUserUnderOldPlayerProtection(player));
    note->LastReturnDate = Now.AddDays(-2.9);
    EXPECT_TRUE(UserNoteManager::IsUserUnderOldPlayerProtection(player));
    note->LastReturnDate = Now.AddDays(-3);
    EXPECT_FALSE(UserNoteManager::IsUserUnderOldPlayerProtection(player));
}

TEST_F(MapNotesTest, KnowsWhichCellsPlayersTake) {
    AppModel::UserNotes().Update(JsonMain::FromJsonStr<List<Ref<UserNote>>>(R"([
        {"i":1,"m":{"x":1,"y":1},"es":[{"s":1,"p":{"x":2,"y":1}},{"s":2}]},
        {"i":2,"m":{"x":3,"y":1},"ms":3},{"i":3}])"));
    const auto& notes = AppModel::UserNotes();
    auto taken = List<MapPosStruct>::New();
    notes.ValidateOnUsers({0, 9, 0, 9}, taken);
    EXPECT_EQ(taken.Count(), 2);
    for (int32_t x = 0; x < 5; ++x) EXPECT_EQ(notes.ValidatePosition({x, 1}), x == 0 || x == 4) << x;
    EXPECT_EQ(notes.GetByMapRect({1, 1, 3, 1}).Count(), 2);
}

TEST(UnitNoteManagerTest, FindsMarchesThatCrossBlocks) {
    const auto notes = New<UnitNoteManager>();
    notes->Update(JsonMain::FromJsonStr<List<Ref<UnitNote>>>(
        R"([{"i":1,"f":{"x":0,"y":5},"p":{"x":90,"y":5}},{"i":2,"f":{"x":40,"y":0},"p":{"x":40,"y":9}},{"i":3}])"));
    const int32_t first = MapPosBlockExtensions::GetBlockId(0, 0), second = MapPosBlockExtensions::GetBlockId(1, 0);
    EXPECT_EQ(notes->GetByBlockIds({first}, 20).Count(), 1);
    EXPECT_EQ(notes->GetByBlockIds({first, second}, 20).Count(), 2);
    EXPECT_EQ(notes->GetByMapRect({35, 6, 45, 9}).Count(), 1);
}

}
}
