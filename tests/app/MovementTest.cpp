/*
 * Plays the game frame by frame and checks that its scenery moves, leans and fades as the
 * settings, the weather and the map demand. The helpers watch one scene node and reduce what they
 * see to a number or a map cell. Measuring with WayOf or LeanOf itself advances the game, so each
 * measurement begins where the last one ended. The map tests instead take twenty samples, 15
 * frames apart, and compare each place with the ground below it.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "app/ScreenPlayer.h"
#include "engine/layout/RectTransform.h"
#include "screens/scene/mapview/MapGround.h"
#include "screens/scene/sectorview/Weather.h"
#include "services/settings/SettingsManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

/// Returns the distance that a node moves in a second.
float WayOf(std::string_view node) {
    const auto transform = SceneNode::Find(node)->Transform();
    const auto before = transform->Position();
    ScreenPlayer::PlayFrames(30);
    // Only the first and the last place count. A node that leaves and returns within the 30 frames
    // has a way of 0.
    return (transform->Position() - before).Length();
}

/// Returns how far a node leans to the right within ten seconds. Returns 0 if it stands upright all the time.
float LeanOf(std::string_view node) {
    const auto transform = SceneNode::Find(node)->Transform();
    float farthest = 0;
    for (int i = 0; i < 300; ++i) {
        ScreenPlayer::PlayFrames(1);
        // For a node that turns within the picture, this is the sine of its angle: about 0.05 at
        // three degrees. Leaning to the left gives a negative value, which never replaces the 0 at
        // the start.
        farthest = std::max(farthest, transform->Up().x);
    }
    return farthest;
}

float OpacityOf(std::string_view picture) { return SceneNode::Find(picture)->Get<SpriteRenderer>()->Color.a; }

TEST(MovementTest, WhatOnlyPleasesStandsStillWithoutAnimations) {
    ScreenPlayer player;
    player.Enter();
    // Opens a screen and records its movement until it stands still.
    const auto open = [&](FormType form, std::string_view window) {
        AppViewModel::Forms()->Open(form);
        player.Await(window);
        // The measurement starts as soon as the window exists, so that it catches the opening
        // movement.
        const float way = WayOf(window);
        AppViewModel::Forms()->Close();
        player.AwaitGone(window);
        return way;
    };
    EXPECT_GT(open(FormType::QuestsForm, "QuestsForm/Window"), 0);
    player.Await([] { return WayOf("Traffic/Jeep") > 0; });  // it pauses after each journey
    player.Await([] { return OpacityOf("Pond/Wave1") > 0; });

    AppModel::Settings().SetAnimationEnabled(SettingState::Disabled);
    EXPECT_EQ(open(FormType::QuestsForm, "QuestsForm/Window"), 0);
    EXPECT_EQ(WayOf("Traffic/Jeep"), 0);
    EXPECT_EQ(OpacityOf("Pond/Wave1"), 0);
    EXPECT_EQ(LeanOf("Gardens/Tree1"), 0);
    const auto flag = SceneNode::Find("Flag1")->Get<SpriteRenderer>();
    const auto shown = flag->Sprite;
    ScreenPlayer::PlayFrames(10);
    EXPECT_EQ(flag->Sprite, shown);
}

TEST(MovementTest, TreesLeanMoreInTheRain) {
    ScreenPlayer player;
    player.Enter();
    const auto weather = SceneNode::Find("Gardens")->GetInParents<WeatherControl>();
    weather->RainEnableSpeedRange = {0, 0};  // the rain never starts or ends by itself
    weather->Rain = 0;
    const float inTheSun = LeanOf("Gardens/Tree1");
    // Without this floor, a tree that doesn't move in the sun would lower the limit below to 0,
    // and the slightest lean in the rain would pass.
    EXPECT_GT(inTheSun, 0.05f);
    weather->Rain = 1;
    EXPECT_GT(LeanOf("Gardens/Tree1"), 1.5f * inTheSun);
}

/// Returns the cell of the map below a node.
MapPosStruct CellOf(const SceneNode& node, const GlobalMapBuilder& ground) {
    const auto place = node.Transform()->Position() * (1 / static_cast<float>(ground.Controller->Scale));
    return {static_cast<int32_t>(std::lround(place.x)), static_cast<int32_t>(std::lround(place.z))};
}

TEST(MovementTest, ATruckDrivesOnTheRoadsOfTheMap) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/Map");
    const auto truck = [] { return SceneNode::Find("Bases/Truck"); };
    player.Await([&] { return truck() && truck()->Get<SpriteRenderer>()->IsEnabled(); });
    const auto ground = SceneNode::Find("Bases/Ground")->Get<GlobalMapBuilder>();
    for (int i = 0; i < 20; ++i) {
        ScreenPlayer::PlayFrames(15);
        const auto cell = CellOf(*truck(), *ground);
        EXPECT_TRUE(ground->IsRoad(cell)) << cell.X << ", " << cell.Y;
    }
}

TEST(MovementTest, WavesAreOnTheWaterOfTheMap) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/Map");
    player.Await("Bases/Waves");
    const auto ground = SceneNode::Find("Bases/Ground")->Get<GlobalMapBuilder>();
    auto& map = *ground->Controller;
    // Look at a river. The ground repeats after 30 cells.
    const auto start = map.CurrentPosition();
    auto river = start;
    // Tries 30 rows of 30 cells, starting with the current one. For example, i = 31 looks one cell
    // further in both directions.
    for (int32_t i = 0; i < 900 && !ground->IsWater(river); ++i) river = start + MapPosStruct(i % 30, i / 30);
    map.SetCurrentPosition(river);
    ScreenPlayer::PlayFrames(150);  // the waves of the former place disappear
    size_t seen = 0;
    for (int i = 0; i < 20; ++i) {
        ScreenPlayer::PlayFrames(15);
        for (const auto& wave : SceneNode::Find("Bases/Waves")->GetAllBelow<SpriteRenderer>()) {
            if (wave->Color.a == 0) continue;
            ++seen;
            const auto cell = CellOf(*wave->Node(), *ground);
            EXPECT_TRUE(ground->IsWater(cell)) << cell.X << ", " << cell.Y;
        }
    }
    // Without this, the test would also pass if no wave was ever visible.
    EXPECT_GT(seen, 0u);
}

}
}
