/*
 * Plays clan commands against a test server and checks how the clan changes. `Do` runs one command
 * and returns its error code, and `Describe` turns a clan into text, taken either from the
 * client's model or from the state that the server has stored. Equal texts thus show that both
 * sides apply the same rules.
 */
#include "base/text/Format.h"
#include "extras/commands/ClanCommands.h"
#include "json/JsonMain.h"
#include "model/map/UserNoteManager.h"
#include "model/player/ConstructionData.h"
#include "model/player/UserClanData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserStatsData.h"
#include "net/ErrorCode.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

/// The player has the ally 1002 and an invitation from 1004. The player 1003 is a stranger.
class ClanServerTest : public GameServerFixture {
protected:
    ClanServerTest() {
        SignIn();
        SetLimit(5);
        // Only these users get a note. The id 77, which the tests use for refusals, has none.
        for (const int64_t id : {1002, 1003, 1004}) {
            const auto note = New<UserNote>();
            note->Id = id;
            AppModel::UserNotes().Update(note);
        }
    }

    static void SetLimit(int32_t count) {
        // Writes to the client's data directly, without a command.
        AppModel::EditUser().RawGameData()->ConstructionData->NumberOfAllies = count;
    }
    /// Returns the members and invitations, such as "1002 ally, 1003 invited, from 1004; counted: 1".
    static String Describe(const UserGameData& data) {
        // Any member state other than `Normal` counts as invited. The number at the end comes from
        // the statistics, so it can differ from the number of allies in the list.
        auto parts = List<String>::New();
        for (const auto& member : data.ClanData->Members)
            parts.Add(Format("{0} {1}", member->UserId, member->State == ClanMemberState::Normal ? "ally" : "invited"));
        for (const auto& invitation : data.ClanData->Invitations)
            parts.Add(Format("from {0}", invitation->InviterUserId));
        return Format("{0}; counted: {1}", String::Join(", ", parts), data.StatsData->ClanMembers);
    }
    static String Clan() { return Describe(*AppModel::ReadUser().RawGameData()); }
    String ClanOnServer() const {
        return Describe(*JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData);
    }

    static constexpr int32_t Done = -1;
    /// Executes a command. Returns the error code if the server refuses it, or `Done`.
    template <class TCmd>
    static int32_t Do(int64_t id) {
        const auto fault = Run(New<TCmd>(id)->DisableErrorPopup())->Response()->FaultDto;
        return fault ? fault->Code : Done;
    }
};

TEST_F(ClanServerTest, GrowsAndShrinksAsOnTheServer) {
    // The steps build on each other. Inviting 1003 adds an open invitation and leaves the count at
    // 1. The player 1004 has already sent one, so inviting 1004 makes an ally at once and the
    // count 2. Removing the ally 1002 later doesn't lower the count.
    const struct {
        int32_t (*Do)(int64_t);
        int64_t Id;
        const char* Clan;
    } steps[] = {
        {Do<ClanInviteCmd>, 1003, "1002 ally, 1003 invited, from 1004; counted: 1"},
        {Do<ClanInviteCmd>, 1004, "1002 ally, 1003 invited, 1004 ally; counted: 2"},
        {Do<ClanCancelCmd>, 1003, "1002 ally, 1004 ally; counted: 2"},
        {Do<ClanCancelCmd>, 1002, "1004 ally; counted: 2"},
    };
    for (const auto& step : steps) {
        EXPECT_EQ(step.Do(step.Id), Done);
        EXPECT_EQ(Clan(), step.Clan);
        EXPECT_EQ(ClanOnServer(), step.Clan);
    }
}

TEST_F(ClanServerTest, RefusesWhatTheRulesForbid) {
    const auto before = Clan();
    // The ally 1002 already takes the only place, so 1004 can't become an ally in spite of the
    // invitation.
    SetLimit(1);
    EXPECT_EQ(Do<ClanInviteCmd>(1004), static_cast<int32_t>(ErrorCode::Alliance_MembersLimitReached));
    EXPECT_EQ(Do<ClanInviteCmd>(77), static_cast<int32_t>(ErrorCode::Unknown));
    EXPECT_EQ(Do<ClanAcceptCmd>(1003), static_cast<int32_t>(ErrorCode::Alliance_InvitationNotFound));
    EXPECT_EQ(Do<ClanCancelCmd>(77), static_cast<int32_t>(ErrorCode::Unknown));
    EXPECT_EQ(Clan(), before);
}

/// For example, an ally must stay an ally if a second invitation to this ally fails.
TEST_F(ClanServerTest, AFailureTakesBackOnlyWhatWasAdded) {
    const auto before = Clan();
    // This one fault holds for all seven commands below, although its count is 0.
    server.Post("faults", R"([{"Code": 5, "Count": 0}])");
    // An ally, a stranger and the sender of an invitation start from different states, so a failed
    // command has something different to restore for each.
    for (const int64_t id : {1002, 1003, 1004}) {
        EXPECT_EQ(Do<ClanInviteCmd>(id), 5);
        EXPECT_EQ(Clan(), before);
        EXPECT_EQ(Do<ClanCancelCmd>(id), 5);
        EXPECT_EQ(Clan(), before);
    }
    // Only 1004 has sent an invitation that can be accepted.
    EXPECT_EQ(Do<ClanAcceptCmd>(1004), 5);
    EXPECT_EQ(Clan(), before);
}

}
}
