#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "engine/layout/RectTransform.h"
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
    EXPECT_GT(WayOf("Traffic/Jeep"), 0);

    AppModel::Settings().SetAnimationEnabled(SettingState::Disabled);
    EXPECT_EQ(open(FormType::QuestsForm, "QuestsForm/Window"), 0);
    EXPECT_EQ(WayOf("Traffic/Jeep"), 0);
}

}
}
