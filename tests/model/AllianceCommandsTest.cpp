/*
 * Checks how the alliance commands change the client's model once the server has answered, and
 * which requests they send. The answers come in two kinds: some bring only the result or nothing,
 * so that the command makes the change itself, and others also bring the alliance's data with a
 * revision. This revision decides whether the data is used, because answers can arrive late or
 * after the player has changed alliances. Many tests compare the whole membership as one line of
 * text, so that unwanted side effects show as well.
 */
#include "base/text/Format.h"
#include "model/alliance/AllianceBonusCommands.h"
#include "model/alliance/AllianceJoinCommands.h"
#include "model/alliance/AllianceMemberCommands.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceSettingsCommands.h"
#include "model/alliance/AllianceVisitCommands.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/ServerNotification.h"
#include "model/settings/MapSettings.h"
#include "services/settings/LanguageHelper.h"
#include "session/refresh/ServerNotificationsManager.h"
#include "support/AllianceFixture.h"
#include "support/FromNames.h"

namespace vantrel {
namespace {

/// The player 1001 leads an alliance with the members 12 and 13. The players 21 and 22 ask to join.
class AllianceCommandsTest : public AllianceFixture {
protected:
    // Player 21 appears twice among the requests, so the tests also show what happens to
    // duplicates. The revision 7 is the mark against which the answers below count as newer or
    // overtaken.
    AllianceCommandsTest()
        : AllianceFixture(
              R"({"Revision":7,"AppearanceData":{"ShortName":"OLD","Description":"text"},
                  "MembershipData":{"Members":[{"UserId":1001,"RankId":10},{"UserId":12,"RankId":50},)"
              R"({"UserId":13,"RankId":90}],"RequestsReceived":[{"UserId":21},{"UserId":22},{"UserId":21}],
                 "NewMembersEnabled":1}})") {
        // The player's own rank is kept apart from the list of members, so it must be set in
        // addition to the rank 10 in the JSON.
        const auto user = AppModel::EditUser();
        user.Alliance().SetUserRankId(AllianceMemberRankId::Leader);
    }

    /// Returns the members with their ranks, the requests and the invitations: "1001:10 12:50; asking: 21; invited: ".
    static String Describe() {
        // The entries keep the order of the lists, so the expected texts also depend on the order
        // in which members are added.
        const auto user = AppModel::ReadUser();
        const auto& membership = user.Alliance().Membership();
        const auto members = membership.Members().Select(
            [](const auto& each) { return Format("{0}:{1}", each->UserId, static_cast<int32_t>(each->RankId)); });
        return Format(
            "{0}; asking: {1}; invited: {2}", String::Join(" ", members),
            String::Join(" ", membership.Requests().Select([](const auto& r) { return Format("{0}", r->UserId); })),
            String::Join(" ", membership.Invitations().Select([](const auto& i) { return Format("{0}", i->UserId); })));
    }
};

TEST_F(AllianceCommandsTest, MembersComeAndGo) {
    AppModel::UserNotes().Update(
        List{FromNames<UserNote>(R"({"Id":13,"Level":3})"), FromNames<UserNote>(R"({"Id":21})")});
    // The note is used without a check, so ask only for players whose notes were loaded above.
    const auto allianceOf = [](int64_t userId) { return AppModel::UserNotes()[userId]->AllianceId; };
    // The new member gets the rank 80 from the answer, and both requests of player 21 disappear,
    // not just the first.
    Answer(New<AcceptAllianceRequestCmd>(21), R"({"o":{"u":21,"r":80}})");
    EXPECT_EQ(Describe(), "1001:10 12:50 13:90 21:80; asking: 22; invited: ");
    EXPECT_EQ(allianceOf(21), 3);
    // The note of player 13 was loaded without an alliance. It is filled in too, although the
    // command was about somebody else.
    EXPECT_EQ(allianceOf(13), 3);
    Answer(New<AllianceInviteUserCmd>(31), R"({"o":{"i":{"u":31,"i":1001}}})");
    // Player 22 had asked to join, so the server answers the invitation with a member. He skips
    // the list of invitations, and his request goes away.
    Answer(New<AllianceInviteUserCmd>(22), R"({"o":{"m":{"u":22,"r":80}}})");
    EXPECT_EQ(Describe(), "1001:10 12:50 13:90 21:80 22:80; asking: ; invited: 31");
    // The empty answers from here on carry no data, so the commands must make these changes in the
    // model themselves.
    Answer(New<CancelAllianceInvitationCmd>(31), "{}");
    Answer(New<DeclineAllAllianceRequestsCmd>(), "{}");
    Answer(New<RemoveFromAllianceCmd>(13), "{}");
    EXPECT_EQ(Describe(), "1001:10 12:50 21:80 22:80; asking: ; invited: ");
    EXPECT_EQ(allianceOf(13), std::nullopt);
}

TEST_F(AllianceCommandsTest, ALeaderHandsOverAndIsDeputy) {
    Answer(New<ChangeRankCmd>(12, AllianceMemberRankId::Procurator), "{}");
    EXPECT_FALSE(AppModel::ReadUser().Alliance().Membership().GetMember(12)->CanUseAntigen);
    // There can be only one leader, so the command changes two members: 12 rises to rank 10, and
    // the player falls to 20. The player's separately kept rank must follow, and the new leader
    // regains the right that he lacked as procurator.
    Answer(New<ChangeRankCmd>(12, AllianceMemberRankId::Leader), "{}");
    EXPECT_EQ(Describe(), "1001:20 12:10 13:90; asking: 21 22 21; invited: ");
    EXPECT_EQ(AppModel::ReadUser().Alliance().UserRankId(), AllianceMemberRankId::Deputy);
    EXPECT_TRUE(AppModel::ReadUser().Alliance().Membership().GetMember(12)->CanUseAntigen);
}

TEST_F(AllianceCommandsTest, ALeaderWhoHandedOverIsDeputyWhenTheAllianceComesWhole) {
    // With the notes of both members present, the refresh has no reason to load any.
    AppModel::UserNotes().Update(
        List{FromNames<UserNote>(R"({"Id":12})"), FromNames<UserNote>(R"({"Id":1001})")});
    // Revision 9 is newer than 7, so the data replaces the membership, and member 13 and the
    // requests are gone. The answer already contains the change of leader, which must not be
    // applied to it once more.
    Answer(New<ChangeRankCmd>(12, AllianceMemberRankId::Leader),
           R"({"d":{"r":9,"m":{"m":[{"u":1001,"r":20},{"u":12,"r":10}]}}})");
    EXPECT_EQ(Describe(), "1001:20 12:10; asking: ; invited: ");
    EXPECT_EQ(AppModel::ReadUser().Alliance().UserRankId(), AllianceMemberRankId::Deputy);
}

TEST_F(AllianceCommandsTest, SettingsWithADescriptionKeepTheDoorAsItIs) {
    const auto save = [&](const String& description) {
        // The fourth argument is false in both calls. It takes effect only if the description is
        // null, while the required level of 5 is saved either way.
        Answer(New<UpdateAllianceSettingsCmd>(description, nullptr, 5, false, Language::English, nullptr), "{}");
        const auto user = AppModel::ReadUser();
        EXPECT_EQ(user.Alliance().Membership().RequiredMemberLevel(), 5);
        return Format("{0} {1}", user.Alliance().Appearance()->Description,
                      user.Alliance().Membership().NewMembersEnabled());
    };
    // The order matters: this call must find the door still open, as the second one closes it.
    EXPECT_EQ(save(""), " True");
    EXPECT_EQ(save(nullptr), " False");
}

TEST_F(AllianceCommandsTest, RightsComeFromOneTable) {
    using enum AlliancePermissionType;
    using Rank = AllianceMemberRankId;
    // `who` is a rank or a user ID, and its type selects the overload. That is why the IDs below
    // are written as int64_t.
    const auto can = [](auto who, AlliancePermissionType right) {
        return AppModel::ReadUser().Alliance().Permissions().HasPermission(who, right);
    };
    const auto rights = [](AlliancePermissionType right) { return static_cast<int32_t>(right); };
    // The table names only rank 50, the attacker. Once the alliance has a table with ranks, it
    // replaces that of the configuration, but the leader keeps all rights without an entry.
    Answer(New<SaveAlliancePermissionsCmd>(Dictionary<int32_t, int32_t>{{50, rights(Statistics)}}), "{}");
    EXPECT_TRUE(can(Rank::Leader, All));
    // One of the combined rights is enough: the attacker has the second but not the first.
    EXPECT_TRUE(can(Rank::Attacker, Diplomatic | Statistics));
    EXPECT_FALSE(can(Rank::Attacker, Diplomatic));
    EXPECT_FALSE(can(Rank::Deputy, All));  // The alliance's own table doesn't contain this rank.

    // Some permissions belong to single members, not to ranks.
    EXPECT_TRUE(can(int64_t{1001}, Antigen));
    // Player 12 has rank 50, which does hold this right, but a question by ID doesn't look at the
    // rank.
    EXPECT_FALSE(can(int64_t{12}, Statistics));
}

TEST_F(AllianceCommandsTest, TheLeaderOnlyBeginsToDissolveIt) {
    Answer(New<LeaveAllianceCmd>(3), R"({"t":1700000000000})");
    {
        const auto user = AppModel::ReadUser();
        // The alliance continues to exist until the time from the answer, so the player is still a
        // member and can cancel.
        EXPECT_TRUE(user.Alliance().HasAlliance() && user.Alliance().DeletionInProgress());
        EXPECT_TRUE(user.Alliance().DeletionTime());
    }
    Answer(New<CancelDeleteAllianceCmd>(3), "");
    EXPECT_FALSE(AppModel::ReadUser().Alliance().DeletionInProgress());
}

TEST_F(AllianceCommandsTest, APlayerAsksToJoinAndIsTakenAtOnce) {
    {
        // The fixture starts with a player inside the alliance, so he must leave it before he can
        // ask to join.
        auto user = AppModel::EditUser();
        SetAllianceId(user, std::nullopt);
        user.Alliance().SetUserRankId(std::nullopt);
    }
    Answer(New<AddAllianceRequestCmd>(3), R"({"r":{"i":3}})");
    EXPECT_EQ(AppModel::ReadUser().Alliance().UserAllianceRequests().Count(), 1);
    EXPECT_FALSE(AppModel::ReadUser().Alliance().UserInAlliance());
    // Without the old request, the second attempt starts from the same state as the first.
    AppModel::EditUser().Alliance().RemoveUserRequest(3);
    // This answer brings a member without a rank in place of a request, so the player joins as a
    // recruit.
    Answer(New<AddAllianceRequestCmd>(3), R"({"m":{"u":1001}})");
    EXPECT_EQ(AppModel::ReadUser().Alliance().UserRankId(), AllianceMemberRankId::Recruit);
}

TEST_F(AllianceCommandsTest, ANoticeBringsTheJointAttacksToThoseWhoMayJoin) {
    SignInResultDto result;
    result.SignInParameters = {
        SignInParameter<UnitSettings>("us", R"({"CooperativeAttack":{"Enabled":1,"ScheduledAttackEnabled":1}})")};
    AppModel::Settings().SetFeatures(New<FeatureSettings>(result));
    // The data must exist at first, or its absence at the end would prove nothing.
    alliance->GameData->CooperativeAttackData = New<AllianceCooperativeAttackData>();
    // Each call delivers the same kind of notice, dated now. What it leads to depends only on the
    // player's rank at that time.
    const auto notice = [&] {
        const auto notices =
            FromNames<List<Ref<ServerNotification>>>(R"([{"Revision":1,"AllianceNotifications":[{"Type":350}]}])");
        notices[0]->NotificationTime = AppModel::ServerTime().UtcNow();
        AppModel::ServerNotifications().ProcessNotifications(notices);
        threads->RunAll();
    };
    notice();
    // The lines below read the first request, so the test must stop here if there is none.
    ASSERT_EQ(web->sent.size(), 1);
    EXPECT_EQ(web->sent[0]->Headers.Get("server-method"), "GetAllianceCooperativeAttackData");
    EXPECT_EQ(web->sent[0]->Body, R"({"a":3,"r":0})");
    AppModel::EditUser().Alliance().SetUserRankId(AllianceMemberRankId::Trainee);
    notice();
    // A trainee may not join the attacks. The notice sends no second request for him and removes
    // the data that he could see before.
    EXPECT_EQ(web->sent.size(), 1);
    EXPECT_FALSE(alliance->GameData->CooperativeAttackData);
    // The first request was never answered, so it is ended here.
    web->Fail(WebExceptionStatus::ProtocolError);
}

TEST_F(AllianceCommandsTest, ARefreshShowsDiplomacyToThoseWhoDecideIt) {
    // The same answer lowers the player to rank 80 and brings the diplomacy, so the new rank must
    // already apply when the alliances are filtered. Of the alliances 9 and 8, only 8 remains,
    // without its initiating state, and the request isn't shown.
    Answer(New<DeclineAllAllianceRequestsCmd>(),
           R"({"d":{"r":8,"a":{},"m":{"m":[{"u":1001,"r":80}]},"k":{"c":2,"m":[{"i":1}]}},
               "w":{"r":[{"a":9}],"k":[{"a":9,"i":{}},{"a":8,"i":{},"c":{"t":3}}]}})");
    threads->RunAll();
    web->Fail(WebExceptionStatus::ProtocolError);  // This request would load the missing notes.
    const auto user = AppModel::ReadUser();
    EXPECT_EQ(user.Alliance().Revision(), 8);
    EXPECT_TRUE(user.Alliance().Missions().GetAllianceMission(1));
    EXPECT_EQ(user.Alliance().GetKnownAllianceRequests().Count(), 0);
    ASSERT_EQ(user.Alliance().GetKnownAlliances().Count(), 1);
    EXPECT_FALSE(user.Alliance().GetKnownAllianceById(8)->InitiatingState);
}

TEST_F(AllianceCommandsTest, AnAnswerThatWasOvertakenTakesNoChangeBack) {
    Answer(New<RemoveFromAllianceCmd>(13), "{}");
    // The data still has member 13, but its revision 7 isn't newer than the client's, so it is
    // dropped as a whole. The command's own change remains: the requests are gone.
    Answer(New<DeclineAllAllianceRequestsCmd>(),
           R"({"d":{"r":7,"m":{"m":[{"u":1001,"r":10},{"u":12,"r":50},{"u":13,"r":90}],"c":[{"i":21}]}}})");
    EXPECT_EQ(Describe(), "1001:10 12:50; asking: ; invited: ");
}

TEST_F(AllianceCommandsTest, ALateAnswerDoesNotRepeatItsChange) {
    // The client has the revision 7, which already contains the invitation.
    alliance->GameData->MembershipData->InvitationsSent =
        FromNames<List<Ref<AllianceInvitation>>>(R"([{"UserId":31}])");
    // Revision 6 is older than the client's 7. If the command still added its invitation, player
    // 31 would be listed twice.
    Answer(New<AllianceInviteUserCmd>(31), R"({"d":{"r":6},"o":{"i":{"u":31,"i":1001}}})");
    EXPECT_EQ(Describe(), "1001:10 12:50 13:90; asking: 21 22 21; invited: 31");
}

TEST_F(AllianceCommandsTest, ALateAnswerAboutTheFormerAllianceChangesNothing) {
    // The command is sent here and answered further below, because the player must change
    // alliances in between.
    New<DeclineAllAllianceRequestsCmd>()->Execute();
    threads->RunAll();
    {
        auto user = AppModel::EditUser();
        SetAllianceId(user, 4);
        user.Alliance().Initialize(FromNames<Alliance>(R"({"Id":4,"GameData":{"Revision":2}})"));
    }
    // Revision 8 is higher than the new alliance's 2, so comparing the numbers alone would accept
    // it. The data must also belong to the current alliance.
    AnswerLast(R"({"d":{"r":8}})");
    EXPECT_EQ(AppModel::ReadUser().Alliance().Revision(), 2);
}

/// The command ends only when the notes of all players and alliances in the answer are loaded.
TEST_F(AllianceCommandsTest, AVisitSucceedsWhenAllItNamesIsKnown) {
    const auto visit = New<AllianceVisitCmd>(3);
    std::string steps;
    // The callbacks append to the text, so a second call or a wrong one would show up too.
    visit->SwitchNotifierToSyncMode()->IfOk([&] { steps += "ok"; })->IfError([&] { steps += "error"; })->Execute();
    threads->RunAll();
    ASSERT_EQ(web->sent.size(), 1);
    EXPECT_EQ(web->sent[0]->Headers.Get("server-method"), "VisitAlliance");
    EXPECT_EQ(web->sent[0]->Url, "http://second:2/segment.ashx");
    AnswerLast(R"({"i":3,"d":{"m":{"m":[{"u":77},{"u":78}]}},"w":[{"a":9}]})");
    threads->RunAll();
    ASSERT_EQ(web->sent.size(), 2);
    // The second request asks for the two members and for alliance 9. The visited alliance 3 isn't
    // in it.
    EXPECT_EQ(web->sent[1]->Body, R"({"u":[77,78],"a":[9],"l":[],"o":0,"w":1,"m":1})");
    // The visit itself is answered, but nothing may be reported before the notes arrive.
    EXPECT_EQ(steps, "");
    AnswerLast("{}");
    EXPECT_EQ(steps, "ok");
    EXPECT_EQ(visit->ResultDto->KnownAlliances.Count(), 1);
    // The note of the visited alliance takes its count from the two members in the first answer.
    EXPECT_EQ(AppModel::AllianceNotes()[3]->MembersCount, 2);
}

}
}
