#include <gtest/gtest.h>

#include <cmath>

#include "app/ScreenPlayer.h"
#include "engine/layout/RectTransform.h"
#include "screens/scene/mapview/MapGround.h"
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
    return (transform->Position() - before).Length();
}

TEST(MovementTest, WhatOnlyPleasesStandsStillWithoutAnimations) {
    ScreenPlayer player;
    player.Enter();
    // Opens a screen and records its movement until it stands still.
    const auto open = [&](FormType form, std::string_view window) {
        AppViewModel::Forms()->Open(form);
        player.Await(window);
        const float way = WayOf(window);
        AppViewModel::Forms()->Close();
        player.AwaitGone(window);
        return way;
    };
    EXPECT_GT(open(FormType::QuestsForm, "QuestsForm/Window"), 0);
    player.Await([] { return WayOf("Traffic/Jeep") > 0; });  // it pauses after each journey

    AppModel::Settings().SetAnimationEnabled(SettingState::Disabled);
    EXPECT_EQ(open(FormType::QuestsForm, "QuestsForm/Window"), 0);
    EXPECT_EQ(WayOf("Traffic/Jeep"), 0);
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
        const auto place = truck()->Transform()->Position();
        const auto cellAt = [&](float at) { return static_cast<int32_t>(std::lround(at / ground->Controller->Scale)); };
        EXPECT_TRUE(ground->IsRoad({cellAt(place.x), cellAt(place.z)})) << place.x << ", " << place.z;
    }
}

}
}
