// The server advances the player's state by itself, without any code of ours: both must come to the same.

#include "json/JsonMain.h"
#include "model/player/Normalizer.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/quests/UserQuestData.h"
#include "support/GameServerFixture.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

struct Rules {
    const char* name;
    std::vector<std::string> arguments;
};

class NormalizerServerTest : public GameServerFixture, public testing::WithParamInterface<Rules> {
protected:
    NormalizerServerTest() : GameServerFixture(GetParam().arguments) {
        player = SignIn()->User;
        player->GameData->QuestData->OpenedStateById.Clear();  // what they ask of the server changes the state there
    }

    /// Both go on by that time. Gives what differs then.
    std::string Advance(const char* time) {
        server.Post("clock", std::string(R"({"Advance": ")") + time + "\"}");
        const auto now = JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData->NormalizationTime;
        auto user = AppModel::EditUser();
        Normalizer::Normalize(user, now);
        return server.Post("compare/state", std::string(JsonMain::ToJsonStr(player)));
    }

    const TestFolder folder;
    Ref<User> player;
};

TEST_P(NormalizerServerTest, TimeBringsWhatTheServerSays) {
    for (const char* time : {"1s", "20s", "1h", "23h", "50h", "3d", "10d"}) {
        SCOPED_TRACE(time);
        EXPECT_EQ(Advance(time), "[]\n");
    }
}

INSTANTIATE_TEST_SUITE_P(Rules, NormalizerServerTest,
                         testing::Values(Rules{"Usual", {"--rate", "0"}},
                                         Rules{"Starving", {"--rate", "0", "--without", "allow_troops_starvation"}},
                                         Rules{"Stores", {"--rate", "0", "--feature", "local_storage:0.5;10"}},
                                         Rules{"NoLimit",
                                               {"--rate", "0", "--feature", "resources_incoming_limit_disabled"}}),
                         [](const auto& info) { return info.param.name; });

}
}
