/*
 * Runs alliance commands with prepared server replies and reads the outcome from the client's
 * model. `Answer` takes a command through to its reply in one go. The rename test runs these
 * stages separately, to see the state between the request and the reply.
 */
#include "extras/commands/AllianceCommands.h"

#include "base/text/Format.h"
#include "extras/commands/AllianceRelationCommands.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "net/ErrorCode.h"
#include "support/AllianceFixture.h"

namespace vantrel {
namespace {

/// The player 1001 leads an alliance with the member 12.
class AllianceCommandsTest : public AllianceFixture {
protected:
    AllianceCommandsTest()
        : AllianceFixture(
              R"({"Revision":7,"AppearanceData":{"ShortName":"OLD","Description":"text"},
                  "MembershipData":{"Members":[{"UserId":1001,"RankId":10},{"UserId":12,"RankId":50}]}})") {
        AppModel::EditUser().Alliance().SetUserRankId(AllianceMemberRankId::Leader);
    }

    template <class TCmd>
    int32_t Code(const Ref<TCmd>& cmd) {
        // The reply "{}" carries no error, so a code other than -1 comes from the command's own
        // checks.
        const auto fault = Answer(cmd, "{}")->Response()->FaultDto;
        return fault ? fault->Code : -1;
    }
};

TEST_F(AllianceCommandsTest, AMemberGetsAndLosesPermissions) {
    using enum AlliancePermissionType;
    const auto can = [](AlliancePermissionType right) {
        return AppModel::ReadUser().Alliance().Permissions().HasPermission(int64_t{12}, right);
    };
    EXPECT_FALSE(can(Statistics));
    const auto toggle = [&](AlliancePermissionType right) {
        Answer(New<AllianceSetPermissionsByUserIdCmd>(12, right), "{}");
    };
    // The command switches rights over: the second call takes away `Statistics`, which the first
    // one gave, and leaves `Antigen` alone.
    toggle(Antigen | Statistics);
    toggle(Statistics);
    EXPECT_TRUE(can(Antigen));
    EXPECT_FALSE(can(Statistics));
}

TEST_F(AllianceCommandsTest, ARefusedRenameCostsNothing) {
    // Puts both names and the gold into one text, so that a single comparison covers the rename
    // and its price.
    const auto state = [] {
        const auto user = AppModel::ReadUser();
        return Format("{0} {1} {2}", user.Alliance().Name(), user.Alliance().ShortName(),
                      user.Resources().Raw()->GoldMoney);
    };
    const String before = state();
    EXPECT_EQ(Code(New<AllianceRenameCmd>(3, nullptr, nullptr)), static_cast<int32_t>(ErrorCode::Alliance_InvalidName));
    EXPECT_EQ(Code(New<AllianceRenameCmd>(4, "New", nullptr)), static_cast<int32_t>(ErrorCode::Alliance_LowMemberRank));

    const auto cmd = New<AllianceRenameCmd>(3, nullptr, "NEW");
    cmd->DisableErrorPopup()->Execute();
    threads->RunAll();
    EXPECT_TRUE(state().StartsWith("Old NEW "));
    // The price is taken before the server replies. If only the short name had changed, the two
    // texts would be equal.
    EXPECT_NE(state(), before.Replace("OLD", "NEW"));
    // The refusal arrives with status 200, so it has to be found in the body. It must take back
    // both the short name and the gold.
    web->Answer(200, R"(e{"c":3003,"m":"taken"})");
    EXPECT_EQ(state(), before);
}

TEST_F(AllianceCommandsTest, RelationsGoThroughTheirPhases) {
    using enum KnownAllianceType;
    alliance->GameData->KnownAllianceData =
        FromNames<KnownAllianceData>(R"({"KnownAllianceRequests":[{"FromAllianceId":9,"Type":3}]})");
    // The letters show which phases have a state: initiating, active and terminating. An example
    // is "ia Ally, requests: 0" for an accepted relation.
    const auto state = [] {
        const auto user = AppModel::ReadUser();
        const auto known = user.Alliance().GetKnownAllianceById(9);
        if (!known) return Format("none, requests: {0}", user.Alliance().GetKnownAllianceRequests().Count());
        return Format("{0}{1}{2} {3}, requests: {4}", known->InitiatingState ? "i" : "", known->ActiveState ? "a" : "",
                      known->TerminatingState ? "t" : "", user.Alliance().GetKnownAllianceType(9),
                      user.Alliance().GetKnownAllianceRequests().Count());
    };
    Answer(New<InitiateAllianceRelationshipCmd>(9, War, false), "{}");
    EXPECT_EQ(state(), "i None, requests: 1");
    // Accepting uses up the open request and adds the active state. The type was None until now
    // and becomes Ally, not the War proposed above.
    Answer(New<AcceptAllianceRelationshipCmd>(9), "{}");
    EXPECT_EQ(state(), "ia Ally, requests: 0");
    // With this reply the relation stays and is only marked as terminating. The same command
    // below, after a cancelled termination and with the reply "{}", removes the relation at once.
    Answer(New<TerminateAllianceRelationshipCmd>(9), R"({"o":1700000000000})");
    EXPECT_EQ(state(), "iat Ally, requests: 0");
    Answer(New<CancelTerminateAllianceRelationshipCmd>(9), "{}");
    // Cancelling doesn't remove the terminating state but marks it, so the pointer must still be
    // set here.
    EXPECT_TRUE(AppModel::ReadUser().Alliance().GetKnownAllianceById(9)->TerminatingState->Cancelling);
    Answer(New<TerminateAllianceRelationshipCmd>(9), "{}");
    EXPECT_EQ(state(), "none, requests: 0");

    const auto status = New<DiplomaticStatus>();
    status->AllianceId = 9;
    // Changes and sends the same object each time, so all three calls concern alliance 9: Ally
    // replaces Enemy instead of adding a second entry, and None removes the entry.
    const auto statuses = [&](DiplomaticStatusTypeId typeId) {
        status->TypeId = typeId;
        Answer(New<SetAllianceDiplomaticStatusCmd>(status), "{}");
        return AppModel::ReadUser().Alliance().Diplomacy()->DiplomaticStatuses.Count();
    };
    EXPECT_EQ(statuses(DiplomaticStatusTypeId::Enemy), 1);
    EXPECT_EQ(statuses(DiplomaticStatusTypeId::Ally), 1);
    EXPECT_EQ(statuses(DiplomaticStatusTypeId::None), 0);
}

}
}
