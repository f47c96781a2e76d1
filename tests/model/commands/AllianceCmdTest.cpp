/*
 * Checks how an alliance command handles the answer of the alliance's server. A short answer
 * leaves the state in place, and the command makes its own change to it. An answer with the whole
 * state replaces the client's state, and the command adds nothing. The client's revision decides
 * as well: if it has moved on since the request, the change of the command is skipped.
 */
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceUserTroopsStats.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/messages/SendAllianceMessageCmd.h"
#include "model/player/UserEditGuard.h"
#include "support/AllianceFixture.h"

namespace vantrel {
namespace {

class AllianceCmdTest : public AllianceFixture {
protected:
    AllianceCmdTest()
        : AllianceFixture(
              R"({"Revision":7,"MembershipData":{"Members":[{"UserId":11,"RankId":10},{"UserId":12,"RankId":50}]},
                  "KnownAllianceData":{"KnownAlliances":[]}})") {
        // Both members share one object for the current and the last week. The tests compare with
        // it to see which statistics an answer replaced and which were carried over.
        for (const auto& member : alliance->GameData->MembershipData->Members)
            member->UserTroopsStats = member->UserTroopsStatsLastWeek = known;
    }

    /// Sends a message to the alliance. The server answers with this text.
    Ref<SendAllianceMessageCmd> Send(const String& answer) {
        return Answer(New<SendAllianceMessageCmd>("Hello", List<AllianceMemberRankId>{AllianceMemberRankId::Attacker}),
                      answer);
    }

    const Ref<AllianceUserTroopsStats> known = New<AllianceUserTroopsStats>();
};

TEST_F(AllianceCmdTest, GoesToTheAlliancesServerAndMakesItsOwnChange) {
    const auto cmd = Send(R"({"n":"New","o":{"l":2,"d":1}})");
    EXPECT_FALSE(cmd->Response()->FaultDto);
    EXPECT_EQ(web->sent[0]->Url, "http://second:2/segment.ashx");
    // The request carries the revision 7 of the client's state and the rank 50 of Attacker.
    EXPECT_EQ(web->sent[0]->Body, R"({"o":{"t":"Hello","r":[50]},"i":3,"r":7})");
    EXPECT_EQ(alliance->Name, "Old");
    ASSERT_TRUE(alliance->GameData->MessageData);
    EXPECT_EQ(alliance->GameData->MessageData->LeaderDailyMessagesSent, 2);
}

TEST_F(AllianceCmdTest, TakesOverTheWholeState) {
    const auto cmd =
        Send(R"({"e":1,"f":1,"n":"New","d":{"r":8,"m":{"m":[{"u":11,"r":20},{"u":12,"r":50},{"u":13,"r":50}]},)"
             R"("w":{"k":[]}},"w":{"k":[{"a":21,"i":{},"c":{}},{"a":22,"i":{}}],"r":[{"a":23}]},)"
             R"("m":{"11":{},"13":{}},"b":{"12":{}},"o":{"l":2}})");
    ASSERT_FALSE(cmd->Response()->FaultDto) << cmd->Response()->FaultDto->ToString().View();
    EXPECT_EQ(alliance->Name, "New");
    EXPECT_EQ(alliance->GameData->Revision, 8);
    EXPECT_FALSE(alliance->GameData->MessageData);  // The new state already contains the change of the command.
    const auto members = AppModel::ReadUser().Alliance().Membership().Members();
    EXPECT_EQ(members.Get(11)->RankId, AllianceMemberRankId::Deputy);
    // The answer has new current statistics for 11 and 13, and new ones of the last week for 12.
    // The rest must come from the old state, or it would be lost.
    EXPECT_NE(members.Get(11)->UserTroopsStats, known);
    EXPECT_EQ(members.Get(11)->UserTroopsStatsLastWeek, known);
    EXPECT_EQ(members.Get(12)->UserTroopsStats, known);
    EXPECT_NE(members.Get(12)->UserTroopsStatsLastWeek, known);
    EXPECT_TRUE(members.Get(13)->UserTroopsStats);
    // Only members who decide about war and peace see proposed relations.
    const auto& relations = *alliance->GameData->KnownAllianceData;
    // The answer lists 21 with "i" and "c", 22 with "i" alone, and a request of 23. Only 21 stays,
    // without its InitiatingState.
    ASSERT_EQ(relations.KnownAlliances.Count(), 1);
    EXPECT_EQ(relations.KnownAlliances[0]->AllianceId, 21);
    EXPECT_FALSE(relations.KnownAlliances[0]->InitiatingState);
    EXPECT_EQ(relations.KnownAllianceRequests.Count(), 0);

    // The client requests the names of the players and alliances in the new state.
    threads->RunAll();
    EXPECT_EQ(web->sent.back()->Headers.Get("server-method"), "UserNoteManager.GetNotes");
    EXPECT_EQ(web->sent.back()->Body, R"({"u":[11,12,13],"a":[21],"l":[],"o":0,"w":1,"m":1})");
    web->Fail(WebExceptionStatus::ProtocolError);
}

TEST_F(AllianceCmdTest, MakesNoChangeThatANewerStateAlreadyContains) {
    const auto cmd = New<SendAllianceMessageCmd>("Hello", List<AllianceMemberRankId>{AllianceMemberRankId::Attacker});
    cmd->DisableErrorPopup()->Execute();
    threads->RunAll();
    // The request has already left with revision 7. Send cannot be used here, because it would
    // answer before this line could raise the revision.
    alliance->GameData->Revision = 8;  // The answer to a later request has arrived first.
    AnswerLast(R"({"o":{"l":2}})");
    EXPECT_FALSE(cmd->Response()->FaultDto);
    EXPECT_FALSE(alliance->GameData->MessageData);
}

TEST_F(AllianceCmdTest, NeedsAnAlliance) {
    {
        // The block releases the guard before the command runs.
        auto user = AppModel::EditUser();
        SetAllianceId(user, std::nullopt);
    }
    const auto cmd = Send("");
    EXPECT_TRUE(web->sent.empty());
    EXPECT_TRUE(cmd->Response()->FaultDto);
}

}
}
