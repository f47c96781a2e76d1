/*
 * Looks up players' notes by world and counts the requests in the server's log, to check that the
 * client asks only when there is a name to look up in a world that exists.
 */
#include "extras/commands/MapCommands.h"

#include "model/map/UserNoteManager.h"
#include "services/accounts/AuthManager.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

using MapCommandsTest = GameServerFixture;

TEST_F(MapCommandsTest, LooksPlayersUpInTheWorldsThatThereAre) {
    SignIn();
    // The notes start empty, so finding player 1002 at the end shows that the lookup has stored
    // him.
    AppModel::UserNotes().Clear();
    // Fetches the log anew and counts each mention of the method. Other requests may already be in
    // it, so the test compares with an earlier count.
    const auto requests = [this] {
        const std::string log = server.Get("log"), method = R"("GetUserNotes")";
        int32_t count = 0;
        for (size_t at = 0; (at = log.find(method, at)) != log.npos; ++at) ++count;
        return count;
    };
    const auto find = [](const Dictionary<int32_t, List<String>>& ids) {
        const auto cmd = New<UserGetNotesFromClustersCmd>(ids);
        WaitEvent over;
        cmd->SwitchNotifierToSyncMode()->IfFinished([&] { over.Set(); })->Execute();
        over.Wait();
        return cmd->ResultDto;
    };
    const int32_t before = requests();
    EXPECT_EQ(find({{1, List<String>::New()}}).Count(), 0);
    EXPECT_EQ(requests(), before);
    const int32_t cluster = *AppModel::Auth().GetCurrentClusterId();
    // World 404 doesn't exist. Its name costs no second request and leaves no entry in the result,
    // which holds the current world alone.
    const auto found = find({{cluster, {"um1002"}}, {404, {"um1003"}}});
    EXPECT_EQ(requests(), before + 1);
    ASSERT_EQ(found.Count(), 1);
    EXPECT_EQ(found[cluster][0]->Id, 1002);
    EXPECT_TRUE(AppModel::UserNotes().Contains(1002));
}

}
}
