/*
 * Checks that a client counts as the latest unless its version is a smaller number than the last
 * one.
 */
#include <gtest/gtest.h>

#include "services/settings/GameServerSettings.h"

namespace vantrel {
namespace {

TEST(GameServerCredentials, KnowWhetherTheClientIsTheLatest) {
    GameServerSettings settings("150", "en-US");
    const auto credentials = New<GameServerCredentials>(*settings.Credentials());
    // 150 is below 151, but "1.5" counts as the latest version.
    for (const auto& [own, last, isLatest] : {std::tuple("150", 151, false), {"150", 150, true}, {"1.5", 151, true}}) {
        credentials->ClientVersion = own;
        credentials->LastClientVersion = last;
        EXPECT_EQ(credentials->ClientVersionIsLatest(), isLatest) << own;
    }
}

}
}
