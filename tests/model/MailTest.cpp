/*
 * Tests how the client groups, counts, marks and removes messages, mostly by calling the model
 * directly. Small builders create the messages, and the results are turned into strings such as
 * "2: 11 12 (1) ", so that one comparison covers grouping, order and unread count. Several tests
 * follow one cycle: a local change is queued, a Purge method hands the queue to a request, an Undo
 * method puts it back after a failure, and an Apply method repeats the queued changes on newly
 * received data. Mail comes either with the player's state or from a separate store with counters
 * for each group.
 */
#include "base/text/Format.h"
#include "model/army/BattleResult.h"
#include "model/commands/RequestDto.h"
#include "model/commands/RequestResponseManager.h"
#include "model/commands/ResponseDto.h"
#include "model/commands/ResponseStep.h"
#include "model/config/StaticData.h"
#include "model/heroes/GeneralReports.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/GlobalMessage.h"
#include "model/messages/InvitationWrapper.h"
#include "model/messages/Message.h"
#include "model/messages/MessageDialog.h"
#include "model/messages/MessageDialogs.h"
#include "model/messages/MessageTraits.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/UserMessageData.h"
#include "model/player/UserCommonData.h"
#include "model/settings/ClientSettings.h"
#include "net/ServerTimeManager.h"
#include "support/FromNames.h"
#include "support/Growth.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

// The signed-in player. In a letter to or from this id, the other id names the dialog.
constexpr int64_t Me = 5;

// The id also serves as the time in milliseconds, so a message with a higher id is newer unless a
// test changes one of them.
Ref<Message> Make(int64_t id, MessageTypeId type, bool isRead = false) {
    const auto message = New<Message>();
    message->Header = New<MessageHeader>();
    message->Header->Id = id;
    message->Header->IsRead = isRead;
    message->Body = New<MessageBody>();
    message->Body->TypeId = type;
    message->Body->Time = DateTime::FromUnixMilliseconds(id);
    return message;
}
Ref<Message> Letter(int64_t id, int64_t from, int64_t to, bool isRead = false) {
    const auto message = Make(id, MessageTypeId::UserMessage, isRead);
    message->Body->UserIdFrom = from;
    message->Body->UserIdTo = to;
    return message;
}

// Keeps the order of the list, so a comparison with the result also checks the sorting. An empty
// list gives an empty string.
std::string Ids(const List<Ref<Message>>& messages) {
    std::string ids;
    for (const auto& message : messages) ids += (ids.empty() ? "" : " ") + std::to_string(message->Header->Id);
    return ids;
}
/// Returns all dialogs as "partner: ids (unread)". The dialog with the newest letter comes first.
std::string Dialogs(const MessagesRepository& mail) {
    auto dialogs = mail.Dialogs();
    dialogs.Sort([](const auto& a, const auto& b) { return a->CompareTo(b); });
    // Each entry ends with a space, and so do the expected strings. Without dialogs the result is
    // empty.
    std::string all;
    for (const auto& dialog : dialogs)
        all += Format("{0}: {1} ({2}) ", dialog->UserId, Ids(dialog->Messages()), dialog->UnreadCount()).View();
    return all;
}

class MailTest : public PlayerFixture {
protected:
    // The state sets NextMessageId to 100, above the ids that the tests pass in, so a message
    // added by the client gets an id of its own. The messages are put straight into the raw data
    // after the sign-in.
    static void SignInWith(const List<Ref<Message>>& messages) {
        SignIn(R"({"Revision":7,"MessageData":{"NextMessageId":100}})", Me);
        AppModel::EditUser().RawGameData()->MessageData->Messages = messages;
    }
    /// Signs in to a server that stores the messages separately from the player's state.
    static void SignInWithStore(const char* counters) {
        // The feature is set before the sign-in, and the state brings counters but no messages. In
        // the format string, doubled braces stand for literal ones, and {0} takes the counters as
        // JSON.
        SetFeatures({"external_messages"});
        SignIn(Format(R"({{"Revision":7,"MessageData":{{"NextMessageId":100,"MessagesCountByGroup":{0}}}}})", counters)
                   .View()
                   .data(),
               Me);
    }
    // In these tests GroupId 4 is the group of AdviserTypeId::Scientific, and GroupId 0 holds the
    // letters between players.
    static List<Ref<GroupCounter>> Counters(const char* json) {
        return FromNames<List<Ref<GroupCounter>>>(json);
    }
};

TEST_F(MailTest, LettersAreSortedByTheOtherPlayer) {
    const auto report = Make(30, MessageTypeId::TechnologyResearched);
    const auto aboutAlly = Letter(40, 2, Me);
    aboutAlly->Header->RefUserId = 2;
    // Letters 11 and 12 share dialog 2 although one was sent and the other received. Letter 21
    // passes between two other players and belongs to no dialog here. Letter 40 has a RefUserId,
    // which makes it a diplomatic report instead of a letter from player 2.
    SignInWith({Letter(12, 2, Me), Letter(11, Me, 2, true), Letter(20, 3, Me, true), Letter(21, 2, 3), report,
                aboutAlly});
    auto user = AppModel::EditUser();
    auto& mail = user.Messages().Repository();
    EXPECT_EQ(Dialogs(mail), "3: 20 (0) 2: 11 12 (1) ");
    EXPECT_EQ(mail.GetUnreadDialogsCount(), 1);
    EXPECT_EQ(Ids(mail.GetReports({AdviserTypeId::Scientific, AdviserTypeId::Diplomatic})), "30 40");
    EXPECT_EQ(mail.GetUnreadReportsCount(AdviserTypeId::Scientific), 1);

    // The id 0 is replaced by NextMessageId, 100, and the revision 7 comes from the state. The
    // time is still 0, so the letter stands before letter 20 in the dialog below despite its
    // higher id. It adds nothing to the unread count.
    const auto sent = Letter(0, Me, 3);
    user.Messages().AddMessage(sent);
    EXPECT_EQ(sent->Header->Id, 100);
    EXPECT_EQ(sent->Header->Revision, 7);
    // There is no message 77. Unknown ids are passed over and also don't enter the queue of
    // removed messages.
    user.Messages().RemoveMessages({12, 77});
    EXPECT_EQ(Dialogs(mail), "3: 100 20 (0) 2: 11 (0) ");
    user.Messages().RemoveDialog(3);
    EXPECT_EQ(Dialogs(mail), "2: 11 (0) ");
    EXPECT_EQ(Ids(mail.Messages()), "11 21 30 40");
    // The queue holds letter 12 and the two letters of dialog 3, which are 20 and 100.
    EXPECT_EQ(user.Messages().PurgeRemovedMessages().Count(), 3);
}

TEST_F(MailTest, WhatTheServerHasNotHeardOfOutlivesARefresh) {
    SignInWith({Letter(1, 2, Me), Letter(2, 2, Me), Letter(3, 4, Me)});
    // The two changes below are made under one edit guard and raise the event once, not once each.
    Watch("changed", AppModel::EditUser().Messages().OnMessagesChanged);
    {
        auto user = AppModel::EditUser();
        user.Messages().MarkDialogAsRead(2);
        user.Messages().RemoveMessage(3);
    }
    EXPECT_EQ(Raised(), std::vector<std::string>{"changed"});
    // Kept to show later that the refresh retains this message object instead of putting the
    // received copy in its place.
    const auto held = AppModel::ReadUser().Messages().Repository().GetMessage(1);

    // The request that reports the changes fails. Meanwhile the client receives the old state.
    auto user = AppModel::EditUser();
    auto& messages = user.Messages();
    // Purging hands over the queue and leaves it empty, so a second purge gives null. Whoever
    // purges must call the matching Undo method if the request fails, or the server would not
    // learn of the changes.
    const auto read = messages.PurgeReadMessages(), removed = messages.PurgeRemovedMessages();
    EXPECT_TRUE(messages.PurgeReadMessages().IsNull());
    messages.UndoPurgeReadMessages(read);
    messages.UndoPurgeRemovedMessages(removed);
    // This state was made before the server heard of the changes: letters 1 and 2 are unread again
    // and letter 3 is back. The queues restored above must prevail over it.
    const auto fresh = New<UserMessageData>();
    fresh->Messages = {Letter(1, 2, Me), Letter(2, 2, Me), Letter(3, 4, Me)};
    user.RawGameData()->MessageData->Update(user, fresh);
    EXPECT_EQ(Dialogs(messages.Repository()), "2: 1 2 (0) ");  // the removed letter doesn't come back
    // Applying the queues to data that already reflects them changes nothing. It doesn't empty
    // them either, so the purges below still return two read marks and one removal.
    messages.ApplyReadMessages();
    messages.ApplyDeletedMessages();
    EXPECT_EQ(Dialogs(messages.Repository()), "2: 1 2 (0) ");
    EXPECT_EQ(messages.Repository().GetMessage(1), held);
    EXPECT_EQ(messages.PurgeReadMessages().Count(), 2);
    EXPECT_EQ(messages.PurgeRemovedMessages().Count(), 1);

    // The next state contains no mail.
    messages.RemoveMessage(1);
    // With no list there is nothing to delete from, but the removal of letter 1 must stay queued
    // until it is reported.
    user.RawGameData()->MessageData->Messages = nullptr;
    messages.ApplyDeletedMessages();
    EXPECT_EQ(messages.PurgeRemovedMessages().Count(), 1);
}

TEST_F(MailTest, TheServersStoreIsCountedByTheServer) {
    SignInWithStore(R"([{"GroupId":4,"Count":30,"UnreadCount":2}])");
    auto user = AppModel::EditUser();
    auto& messages = user.Messages();
    auto& mail = messages.Repository();
    // No message has been loaded yet, so the last known id follows from the state: NextMessageId
    // 100 less 1.
    EXPECT_EQ(mail.LastKnownMessageId(), 99);
    EXPECT_EQ(mail.GetReportsCount(AdviserTypeId::Scientific), 30);

    // The server sends new messages without counters. The client counts each message once.
    mail.Update(user, nullptr,
                {Letter(101, 2, Me), Letter(102, 2, Me), Make(103, MessageTypeId::TechnologyResearched)});
    // Letter 101 arrives a second time and must not be counted again. The unread letters therefore
    // go from 0 to 2, and the unread scientific reports from 2 to 3 through message 103.
    mail.Update(user, nullptr, {Letter(101, 2, Me)});
    EXPECT_EQ(mail.GetUnreadDialogsCount(), 2);
    EXPECT_EQ(mail.GetUnreadReportsCount(AdviserTypeId::Scientific), 3);
    EXPECT_EQ(mail.LastKnownMessageId(), 103);
    messages.MarkMessageAsRead(101);
    // The second call finds the letter already read, so the count drops from 2 to 1 and not to 0.
    messages.MarkMessageAsRead(101);
    EXPECT_EQ(mail.GetUnreadDialogsCount(), 1);
    // The player has read the letter on another device.
    EXPECT_EQ(Dialogs(mail), "2: 101 102 (1) ");
    mail.Update(user, nullptr, {Letter(102, 2, Me, true)});
    EXPECT_EQ(Dialogs(mail), "2: 101 102 (0) ");

    // Older messages that are loaded later don't count as new.
    mail.Set(user, {Make(50, MessageTypeId::TechnologyResearched), Make(40, MessageTypeId::TechnologyResearched)});
    // The server's 30 and the new report 103 make 31. Reports 50 and 40 come through Set and leave
    // the count alone, although they appear in the list.
    EXPECT_EQ(mail.GetReportsCount(AdviserTypeId::Scientific), 31);
    EXPECT_EQ(Ids(mail.GetReports(AdviserTypeId::Scientific)), "103 50 40");
    // The server has deleted old messages.
    mail.Update(user, Counters(R"([{"GroupId":4,"Count":2,"UnreadCount":0},{"GroupId":0,"Count":9,"UnreadCount":9}])"),
                nullptr);
    // The new counter allows two reports in this group, so the oldest loaded one, 40, is dropped
    // from the list and from the lookup by id. The other counter replaces the client's own count
    // of unread letters with 9.
    EXPECT_EQ(Ids(mail.GetReports(AdviserTypeId::Scientific)), "103 50");
    EXPECT_FALSE(mail.GetMessage(40));
    EXPECT_EQ(mail.GetUnreadDialogsCount(), 9);
    messages.RemoveMessage(103);
    // Removing a message lowers the server's counter locally, from 2 to 1, without waiting for an
    // answer.
    EXPECT_EQ(mail.GetReportsCount(AdviserTypeId::Scientific), 1);

    // This answer is older than the changes of the player. It must not restore deleted or unread messages.
    mail.Set(user, {Letter(101, 2, Me), Make(103, MessageTypeId::TechnologyResearched)});
    // The answer brings letter 101 as unread and report 103 as present. The client had marked the
    // first as read and removed the second, and both changes hold.
    EXPECT_EQ(Dialogs(mail), "2: 101 102 (0) ");
    EXPECT_FALSE(mail.GetMessage(103));
}

TEST_F(MailTest, LettersThatTheServerHasDroppedCountNoMore) {
    SignInWithStore(R"([{"GroupId":0,"Count":3,"UnreadCount":3}])");
    auto user = AppModel::EditUser();
    auto& mail = user.Messages().Repository();
    mail.Set(user, {Letter(11, 2, Me), Letter(12, 2, Me), Letter(13, 2, Me)});
    // The count falls from 3 to 2 without naming the deleted letter. The client drops the oldest
    // one, 11, and keeps 12 and 13.
    mail.Update(user, Counters(R"([{"GroupId":0,"Count":2,"UnreadCount":2}])"), nullptr);
    EXPECT_EQ(Dialogs(mail), "2: 12 13 (2) ");
    user.Messages().MarkDialogAsRead(2);
    EXPECT_EQ(mail.GetUnreadDialogsCount(), 0);
    user.Messages().RemoveDialog(2);
    EXPECT_EQ(Dialogs(mail), "");
    // Letters are counted under AdviserTypeId::None, so removing the whole dialog has to bring
    // that group's count down to 0 as well.
    EXPECT_EQ(mail.GetReportsCount(AdviserTypeId::None), 0);
}

TEST_F(MailTest, VeryLongLettersAreCut) {
    const auto letter = Letter(1, 2, Me);
    letter->Body->Text = std::string(1'000'000, 'x');
    // The text is shortened in place to its first 10'000 characters.
    letter->CensorText();
    EXPECT_EQ(letter->Body->Text, std::string(10'000, 'x'));
}

TEST_F(MailTest, WhatIsReadWhileARequestIsOnItsWayStaysRead) {
    SignInWithStore(R"([{"GroupId":0,"Count":1,"UnreadCount":1}])");
    auto user = AppModel::EditUser();
    auto& mail = user.Messages().Repository();
    mail.Set(user, {Letter(11, 2, Me)});
    user.Messages().MarkMessageAsRead(11);
    const auto answer = New<ResponseDto>();
    answer->MessagesCountByGroup = Counters(R"([{"GroupId":0,"Count":1,"UnreadCount":1}])");
    // The counter in this answer still includes letter 11, whose read mark has not been purged
    // yet. The response step must take pending marks into account: 1 unread on the server less 1
    // pending gives 0.
    RequestResponseManager::Run(ResponseStepId::Messages, user, answer);
    EXPECT_EQ(mail.GetUnreadDialogsCount(), 0);
}

TEST_F(MailTest, WhatAFailedRequestToldCountsOnceInAStateThatCameMeanwhile) {
    SignInWithStore(R"([{"GroupId":0,"Count":3,"UnreadCount":3}])");
    auto user = AppModel::EditUser();
    auto& messages = user.Messages();
    auto& mail = messages.Repository();
    mail.Set(user, {Letter(11, 2, Me), Letter(12, 2, Me), Letter(13, 2, Me)});
    messages.MarkMessageAsRead(11);
    const auto lost = New<RequestDto>();
    // Letter 11 leaves the queue with this request, while letter 12 is marked afterwards and stays
    // in it. The two marks are thus in different places when the new counters arrive.
    lost->MessagesMarkAsReadIds = messages.PurgeReadMessages();
    lost->UserRefreshes = -1;
    messages.MarkMessageAsRead(12);
    mail.Update(user, Counters(R"([{"GroupId":0,"Count":3,"UnreadCount":3}])"), nullptr);
    messages.ApplyReadMessages();
    // The server's 3 unread letters are reduced by the queued letter 12 alone. Letter 11 is with
    // the request, whose outcome isn't known yet, so the count is 2.
    EXPECT_EQ(mail.GetUnreadDialogsCount(), 2);
    AppModel::ServerRequestResponse().UndoRequestDto(lost);
    // Undoing the request returns letter 11 to the queue and subtracts it from the newer counter,
    // 2 - 1 = 1. Both marks are then ready for the next request.
    EXPECT_EQ(mail.GetUnreadDialogsCount(), 1);
    EXPECT_EQ(messages.PurgeReadMessages().Count(), 2);
}

TEST_F(MailTest, ReportsAreGroupedByWhatTheyTell) {
    // The player's id matters for the last check below, where a battle is grouped by whether this
    // player was the attacker.
    SignIn("{}", Me);
    const auto group = [](const Ref<Message>& message) { return ThornvaleEngineMessageTraits().GetGroupId(*message); };
    using enum AdviserTypeId;
    // The last row is a number without a named type. It must fall into None like the types that
    // belong to no adviser.
    const std::pair<MessageTypeId, AdviserTypeId> cases[] = {
        {MessageTypeId::AllianceGlobalMessage, None},
        {MessageTypeId::TroopsSentBack, Vantrel},
        {MessageTypeId::AllianceAchievementCompleted, Diplomatic},
        {MessageTypeId::TeleportationTargetHasMoved, Scientific},
        {MessageTypeId::CooperativeAttackCancelled, Scientific},
        {MessageTypeId::AllianceDiplomaticEventStateTerminated, None},
        {MessageTypeId(12345), None},
    };
    for (const auto& [type, expected] : cases) EXPECT_EQ(group(Make(1, type)), expected) << static_cast<int32_t>(type);

    const auto battle = Make(1, MessageTypeId::BattleResult);
    EXPECT_EQ(group(battle), Vantrel);
    // A battle moves to GeneralsMonster when it has a MonsterResult and this player is the
    // attacker. With no result at all, or with another attacker, it stays with Vantrel.
    battle->Body->BattleResult = New<BattleResult>();
    battle->Body->BattleResult->MonsterResult = New<GeneralsMonsterResult>();
    EXPECT_EQ(group(battle), Vantrel);
    battle->Body->BattleResult->AttackerUserId = Me;
    EXPECT_EQ(group(battle), GeneralsMonster);
}

TEST_F(MailTest, NewsOpenByThemselves) {
    // The player registered two days ago, and signed in yesterday and today.
    constexpr int64_t Day = 86'400'000;
    // The clock is set before the sign-in. The registration and sign-in times below are whole days
    // counted back from this moment, day 10.
    AppModel::ServerTime().SetUtcNow(DateTime::FromUnixMilliseconds(10 * Day));
    SignIn(R"({"Account":{"Level":8},"GlobalMessagesData":{"UnreadMessageIds":[3,4]}})", Me);
    auto user = AppModel::EditUser();
    auto& messages = user.Messages();
    const auto common = user.RawGameData()->CommonData = New<UserCommonData>();
    common->RegistrationTime = DateTime::FromUnixMilliseconds(8 * Day);
    common->LastSignInTime = DateTime::FromUnixMilliseconds(10 * Day);
    common->LastSignInTimePrev = DateTime::FromUnixMilliseconds(9 * Day);
    // An empty pair becomes 0, an id that none of the news below has.
    const auto shown = [](const MessagePair& pair) { return pair ? pair.Message->Id : 0; };

    EXPECT_FALSE(messages.ByMessage());
    // The values of `ShowMode`: 0 never shows the news, 1 always, and 2 only if it is unread. 3 and 4 are like 1 and 2,
    // but only at the first sign-in of a day.
    messages.SetGlobalMessages(FromNames<List<Ref<GlobalMessage>>>(
        R"([{"Id":1,"ShowMode":1},{"Id":5,"ShowMode":3},{"Id":4,"ShowMode":2},{"Id":3,"ShowMode":4},
            {"Id":6,"ShowMode":0},{"Id":7,"ShowMode":2}])"));
    // The state lists 3 and 4 as unread. The other news, including 7, therefore counts as read.
    EXPECT_EQ(messages.GetGlobalMessagesUnreadCount(), 2);
    // The previous sign-in was yesterday, so this is the first one today and item 5 with mode 3
    // goes ahead of item 1 with mode 1. Its index is its position in the list, counted from 0.
    EXPECT_EQ(shown(messages.ByMessage()), 5);
    EXPECT_EQ(messages.ByMessage().Index, 1);
    EXPECT_EQ(shown(messages.OnceADay(8, 2)), 3);
    // The player has level 8 and registered two days ago. Asking for level 9, or below for three
    // days, gives nothing, while 8 and 2 are just met.
    EXPECT_EQ(shown(messages.OnceADay(9, 2)), 0);
    EXPECT_EQ(shown(messages.OnceADay(8, 3)), 0);
    // Equal times make this a later sign-in on the same day, so modes 3 and 4 no longer apply.
    // Unread item 4 with mode 2 now goes ahead of item 1, which follows once 4 is read.
    common->LastSignInTimePrev = common->LastSignInTime;
    EXPECT_EQ(shown(messages.ByMessage()), 4);
    EXPECT_EQ(shown(messages.OnceADay(8, 2)), 0);
    messages.MarkGlobalMessageAsRead(4);
    EXPECT_EQ(shown(messages.ByMessage()), 1);
    messages.MarkGlobalMessageAsRead(3);
    // The unread item 3 kept this result at 0 on a later sign-in. Once it is read, the result is
    // item 1, the same as from ByMessage.
    EXPECT_EQ(shown(messages.OnceADay(8, 2)), 1);
    EXPECT_EQ(messages.PurgeReadGlobalMessages().Count(), 2);

    SetFeatures({SignInParameter<GlobalMessageShowModeSettings>("globalMessagesShowMode", R"({"Id":7})")});
    EXPECT_FALSE(messages.GetShowingMessage());
}

TEST_F(MailTest, ConstructionBlocksAreCountedInTheLogisticsCenterToo) {
    // The four levels cost 3, 4, 5 and 6 blocks, 18 in all. The building below has level 2,
    // counted from 0, so the first three prices are spent and 6 blocks are still needed.
    Configure(
        R"("SceneObjectTypes":[
               {"Id":850,
                "SaleableInfo":{"LevelInfos":[
                    {"ConstructionBlockPrice":3},{"ConstructionBlockPrice":4},{"ConstructionBlockPrice":5},
                    {"ConstructionBlockPrice":6}]}}])");
    SignIn(
        R"({"Sector":{"SectorScene":{"SceneObjects":[
                {"Id":1,"TypeId":850,"BuildingInfo":{},
                 "ConstructionInfo":{"Level":2,"ConstructionStartTime":1000,"ConstructionFinishTime":2000}}]}}})",
        Me);
    auto user = AppModel::EditUser();
    auto& invitation = user.Invitation();
    EXPECT_EQ(invitation.ConstructionBlocks(), 0);
    EXPECT_EQ(invitation.GetLeftConstructionBlocks(), 6);
    invitation.SetConstructionBlocks(5);
    // The total is the 5 blocks in hand and the 12 already built into the center.
    EXPECT_EQ(invitation.GetAllConstructionBlocks(), 5 + 3 + 4 + 5);
    EXPECT_TRUE(invitation.CanUseMoreConstructionBlocks());
    // One block more than the 6 that are needed. The number left stops at 0 instead of becoming
    // -1.
    invitation.SetConstructionBlocks(7);
    EXPECT_EQ(invitation.GetLeftConstructionBlocks(), 0);
    EXPECT_FALSE(invitation.CanUseMoreConstructionBlocks());
}

TEST_F(MailTest, TenTimesMoreMailTakesTenTimesAsLong) {
    SignInWith(List<Ref<Message>>::New());
    auto user = AppModel::EditUser();
    EXPECT_LT(TimesAsLong(500, [&](int32_t count) {
        auto messages = List<Ref<Message>>::New();
        // Odd ids become letters and even ids battle reports. With 500 messages, the 250 letters
        // go to 25 partners, 10 each; with 5000 there are 250 partners, again with 10 each. So the
        // number of dialogs grows with the mail, not their length. The count must be at least 10,
        // or count / 10 would be 0 and the remainder undefined.
        for (int32_t id = 1; id <= count; ++id)
            messages.Add(id % 2 ? Letter(id, 1000 + id % (count / 10), Me) : Make(id, MessageTypeId::BattleResult));
        // The messages are built outside the returned function, which contains just the work on
        // them. It captures the list by value because the local variable is gone when it runs.
        return [&user, messages] {
            const auto received = New<UserMessageData>();
            // The model gets a clone, since the original list is still needed for the ids at the
            // end.
            received->Messages = messages.Clone();
            user.RawGameData()->MessageData->Update(user, received);
            user.Messages().Repository().Update(user, nullptr, nullptr);
            user.Messages().MarkMessagesAsRead(messages.Select([](const auto& each) { return each->Header->Id; }));
        };
    }), MostForTen);
}

}
}
