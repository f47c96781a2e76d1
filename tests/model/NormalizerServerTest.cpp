// The server advances the player's state by itself, without any code of ours: both must come to the same.

#include "json/JsonMain.h"
#include "model/player/Normalizer.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "support/GameServerFixture.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

class NormalizerServerTest : public GameServerFixture {
protected:
    /// Both go on by that time. Gives what differs then.
    std::string Advance(const std::string& time) {
        server.Post("clock", R"({"Advance": ")" + time + "\"}");
        const auto now = JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData->NormalizationTime;
        auto user = AppModel::EditUser();
        Normalizer::Normalize(user, now);
        return server.Post("compare/state", std::string(JsonMain::ToJsonStr(player)));
    }

    TestFolder folder;
    Ref<User> player;
};

TEST_F(NormalizerServerTest, TimeBringsWhatTheServerSays) {
    player = SignIn()->User;
    EXPECT_EQ(Advance("1h"), "[]\n");
}

}
}
