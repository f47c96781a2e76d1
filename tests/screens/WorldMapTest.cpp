/*
 * Checks how coordinates are typed, how marches to one place get separate paths, which alliance
 * owns a hexagon, and how owners become colours and meshes. Towers go into a TerritoryGrid, which
 * stores one owner per hexagon. TerritoryMesh then reads the grid with a table of colours to build
 * cells and borders. The tests share no state: each makes its own objects.
 */
#include <set>

#include "core/CoreFixture.h"
#include "model/alliance/KnownAllianceData.h"
#include "screens/scene/map/MapPosContext.h"
#include "screens/scene/mapview/MarchPaths.h"
#include "screens/scene/mapview/Territory.h"

namespace vantrel {
namespace {

using WorldMapTest = CoreFixture;

TEST_F(WorldMapTest, CoordinatesAreTypedWithTheirSignFirstOrLast) {
    // In the keys, - is the minus button and < is backspace. A number over 50000 is cut to that
    // limit. A minus typed after the digits still goes to the front, a second one changes nothing,
    // and backspace removes it like a digit. A minus alone stays visible but is applied as 0.
    for (const auto& [keys, shown, x] :
         std::initializer_list<std::tuple<const char*, const char*, int32_t>>{{"12", "12", 12},
                                                                              {"600000", "50000", 50'000},
                                                                              {"-12", "-12", -12},
                                                                              {"12-", "-12", -12},
                                                                              {"-12<<", "-", 0},
                                                                              {"-12<<3", "-3", -3},
                                                                              {"-<5", "5", 5},
                                                                              {"--7", "-7", -7},
                                                                              {"5<", "0", 0}}) {
        const auto input = New<MapPosContext>();
        input->OnShowHide();
        for (const char key : std::string_view(keys)) {
            if (key == '-')
                input->OnClickMinus();
            else if (key == '<')
                input->OnClickBackspace();
            else
                input->OnDigit(key - '0');
        }
        EXPECT_EQ(input->X.Value(), shown) << keys;
        // No case expects (-1, -1), so the comparison fails if OnApply() doesn't report a
        // position.
        MapPosStruct chosen{-1, -1};
        const Action<MapPosStruct> note = [&](MapPosStruct pos) { chosen = pos; };
        input->Chosen.Subscribe(note);
        input->OnApply();
        EXPECT_EQ(chosen, MapPosStruct(x, 0)) << keys;
        EXPECT_FALSE(input->IsShowMapPosInput);
    }
}

TEST_F(WorldMapTest, MarchesToOnePlaceRunSideBySide) {
    GlobalMapUnitPathGrids grids(1, 5);
    std::vector<GlobalMapUnitPathGrids::Slot> slots;
    std::set<std::pair<float, float>> shifts;
    for (int i = 0; i < 25; ++i) {
        slots.push_back(grids.Take({10, 0}, {0, 0}));
        EXPECT_TRUE(shifts.emplace(slots.back().shift.x, slots.back().shift.y).second) << i;
    }
    // These marches run along the x axis, so side by side means an equal x. Their y differs,
    // because the set has accepted both shifts as new.
    EXPECT_EQ(slots[0].shift.x, slots[1].shift.x) << "The first marches must run side by side";
    // The 25 marches fill the place (0, 0), and another start doesn't help.
    EXPECT_EQ(grids.Take({3, 3}, {0, 0}).id, -1) << "There is no room for another march";
    EXPECT_EQ(grids.Take({3, 3}, {3, 3}).id, -1) << "A march needs two different positions";
    const auto first = slots[0].id;
    grids.Release(slots[0]);
    // Releasing a slot again must do no harm: the next march still gets the freed id.
    grids.Release(slots[0]);
    EXPECT_EQ(grids.Take({10, 0}, {0, 0}).id, first);
}

// A tower is given as alliance, strength and position. At equal distance the stronger one wins,
// but a tower inside the hexagon beats even the strength 5 from 11 units away. Towers of one
// alliance work together: the tie between 80 and 120 goes to 8, until a further tower at 75 turns
// it to 7.
TEST_F(WorldMapTest, TheStrongestSignalHoldsThePartsOfTheWorld) {
    using Towers = std::vector<TerritoryTower>;
    const TerritoryGrid::Rules rules;
    // The centre of the hexagon (5, 0) is at (100, 0).
    for (const auto& [towers, owner] : std::initializer_list<std::pair<Towers, int64_t>>{
             {{}, TerritoryGrid::Nobody},
             {{{7, 1, {90, 0}}}, 7},
             {{{7, 1, {60, 0}}}, TerritoryGrid::Nobody},  // The tower is too far away.
             {{{7, 1, {70, 0}}, {8, 3, {130, 0}}}, 8},
             {{{7, 1, {80, 0}}, {8, 1, {120, 0}}}, 8},  // If both towers are equally strong, the later one counts.
             {{{7, 1, {80, 0}}, {8, 1, {120, 0}}, {7, 1, {75, 0}}}, 7},
             {{{8, 5, {111, 0}}, {7, 1, {104, 3}}}, 7}})  // The tower of alliance 7 is inside the hexagon.
        EXPECT_EQ(TerritoryGrid::OwnerOf(5, 0, towers, rules), owner) << towers.size();

    // Columns are 20 apart, so x from -40 to 100 covers the 8 columns from -2 to 5. With 10 rows,
    // that makes 80 owners.
    const TerritoryGrid grid({-40, 100, 0, 100}, {{7, 1, {30, 50}}}, rules);
    EXPECT_EQ(std::tuple(grid.x, grid.y, grid.width, grid.height), std::tuple(-2, 1, 8, 10));
    EXPECT_EQ(grid.owners.size(), 80u);
}

TEST_F(WorldMapTest, AlliancesHaveColorsByWhatTheyAreToThePlayer) {
    // Returns the hue in degrees. The colour must not be grey, since high - low would be 0. If red
    // is highest and blue exceeds green, a full turn is added: (1, 0, 0.5) gives -30 and so 330.
    const auto hueOf = [](const Color& color) {
        const float high = std::max({color.r, color.g, color.b}), low = std::min({color.r, color.g, color.b});
        const float hue = high == color.r   ? (color.g - color.b) / (high - low)
                          : high == color.g ? 2 + (color.b - color.r) / (high - low)
                                            : 4 + (color.r - color.g) / (high - low);
        return hue < 0 ? hue * 60 + 360 : hue * 60;
    };
    // `others` is left without an own alliance and statuses, like the device of another player.
    TerritoryColors colors, others;
    colors.ownAllianceId = 1;
    colors.statuses = Dictionary<int64_t, DiplomaticStatusTypeId>::New();
    for (int64_t id = 10; id < 40; ++id) {
        colors.statuses.Set(id, id < 20   ? DiplomaticStatusTypeId::Enemy
                                : id < 30 ? DiplomaticStatusTypeId::Ally
                                          : DiplomaticStatusTypeId::None);
        const float hue = hueOf(colors.Of(id));
        if (id < 20) {
            EXPECT_TRUE(hue > 319 && hue < 360) << hue;
        } else if (id < 30) {
            EXPECT_TRUE(hue > 94 && hue < 135) << hue;
        } else {
            EXPECT_FALSE((hue > 96 && hue < 134) || (hue > 216 && hue < 254)) << hue;
            EXPECT_EQ(colors.Of(id), others.Of(id)) << "The colour must be equal on all devices";
        }
    }
    EXPECT_EQ(colors.Of(1), Color(0, 0.5f, 0, 1));
    EXPECT_EQ(colors.Of(TerritoryGrid::Nobody).a, 0);
}

TEST_F(WorldMapTest, BordersRunBetweenOwners) {
    // Alliance 7 owns the hexagon in the middle. Alliance 8 owns all others.
    TerritoryGrid grid({0, 80, 0, 50}, {}, {});
    ASSERT_EQ(std::pair(grid.width, grid.height), std::pair(5, 5));
    std::ranges::fill(grid.owners, 8);
    // The middle of five rows of five has the index 12. This relies on the size asserted above.
    grid.owners[2 * 5 + 2] = 7;
    const TerritoryMesh::ColorOf colors{{7, Color32(255, 0, 0)}, {8, Color32(0, 0, 255)}};
    EXPECT_EQ(TerritoryMesh(20, 1, true).Cells(grid, colors).Vertices.size(), 25u * 6);
    // The hexagon in the middle has six sides with another owner behind them, and each takes four
    // vertices. The outer edge of the grid adds nothing.
    EXPECT_EQ(TerritoryMesh(20, 1, true).Borders(grid, colors).Vertices.size(), 6u * 4)
        << "Each border must be drawn once";
    const auto own = TerritoryMesh(20, 1, false).Borders(grid, colors);
    EXPECT_EQ(std::ranges::count(own.Colors, Color32(255, 0, 0)), 6 * 4)
        << "Each owner must have a border on its own side";
    std::ranges::fill(grid.owners, TerritoryGrid::Nobody);
    EXPECT_TRUE(TerritoryMesh(20, 1, false).Cells(grid, colors).Vertices.empty());
}

}
}
