/*
 * Runs the mail, notification and locale commands against a test server and compares the client's
 * model with what the server logged or stored. One fixture keeps the mail outside the player's
 * state, so commands must request it; the other signs in with the mail inside the state. A test
 * typically prepares the server with Post, runs a command through Fetch or Run, and then reads the
 * result through a fresh AppModel::ReadUser(). Injected faults show that read marks which failed
 * to reach the server are sent again.
 */
#include "model/map/UserNoteManager.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/EngineNotificationData.h"
#include "model/messages/GetMessagesCommands.h"
#include "model/messages/Message.h"
#include "model/messages/MessageDialog.h"
#include "model/messages/MessageSendCmd.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/NotificationWrapper.h"
#include "model/messages/SetNotificationSettingsCmd.h"
#include "model/messages/SetUserInviterCmd.h"
#include "model/messages/SetUserLocaleCmd.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/ServerTimeManager.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

/// Executes a command. Returns the fault, or null if it succeeded.
template <class TCmd>
Ref<FaultDto> Fetch(const Ref<TCmd>& cmd) {
    // The handler is attached before Execute, so a command that ends at once without a request
    // still releases the wait. The lambda refers to the local event, which therefore has to
    // outlive the command's completion; Wait ensures that.
    WaitEvent over;
    cmd->SwitchNotifierToSyncMode()->IfFinished([&] { over.Set(); })->Execute();
    over.Wait();
    return cmd->FaultDto;
}

/// The server stores the mail separately from the player's state.
class MailServerTest : public GameServerFixture {
protected:
    // The letter is posted before the sign-in, so it is already in the store when the first
    // command asks for it.
    MailServerTest() {
        server.Post("mail", R"({"UserIdFrom": 1002, "Text": "Hello"})");
        SignIn({"external_messages"});
    }

    // The method name is searched with its quotes, so "Messages.Get" would not be counted inside
    // "Messages.GetNewest". The search continues one character after each hit and ends at npos,
    // which gives 0 for a method that was not called.
    int CountRequests(const char* method) const {
        const std::string log = server.Get("log"), entry = std::string("\"") + method + "\"";
        int count = 0;
        for (size_t at = log.find(entry); at != std::string::npos; at = log.find(entry, at + 1)) ++count;
        return count;
    }
};

TEST_F(MailServerTest, FetchesOnceWhatIsMissing) {
    EXPECT_FALSE(Fetch(New<GetConversationsCmd>()));
    EXPECT_FALSE(Fetch(New<GetConversationsCmd>()));
    EXPECT_EQ(CountRequests("Messages.GetConversations"), 1);
    EXPECT_EQ(AppModel::ReadUser().Messages().Repository().GetDialog(1002)->Messages().Last()->Body->Text, "Hello");
    // The client also knows the author of the letter.
    EXPECT_TRUE(AppModel::UserNotes().Contains(1002));

    // An empty list needs no request, the first Vantrel list needs one, and the last list needs
    // one more for Scientific alone, since Vantrel is already there: 0 + 1 + 1 = 2.
    EXPECT_FALSE(Fetch(New<GetNewestMessagesCmd>(List<AdviserTypeId>::New())));
    EXPECT_FALSE(Fetch(New<GetNewestMessagesCmd>(List{AdviserTypeId::Vantrel})));
    EXPECT_FALSE(Fetch(New<GetNewestMessagesCmd>(List{AdviserTypeId::Vantrel, AdviserTypeId::Scientific})));
    EXPECT_EQ(CountRequests("Messages.GetNewest"), 2);
}

TEST_F(MailServerTest, WhatWasReadIsToldAgainAfterAFault) {
    ASSERT_FALSE(Fetch(New<GetConversationsCmd>()));
    AppModel::EditUser().Messages().MarkDialogAsRead(1002);
    // One of two requests fails. The command reports one fault after both have ended.
    server.Post("faults", R"([{"Method": "Messages.GetNewest", "Code": 1}])");
    EXPECT_TRUE(Fetch(New<GetNewestMessagesCmd>(List{AdviserTypeId::Vantrel, AdviserTypeId::Scientific})));
    // The read mark is still unreported on one side or the other when this answer arrives, yet the
    // dialog must stay at 0 unread. The null purge afterwards shows that nothing is left waiting
    // to be told.
    ASSERT_FALSE(Fetch(New<GetConversationCmd>(1002)));
    EXPECT_EQ(AppModel::ReadUser().Messages().Repository().GetDialog(1002)->UnreadCount(), 0);
    EXPECT_TRUE(AppModel::EditUser().Messages().PurgeReadMessages().IsNull());
}

TEST_F(MailServerTest, TheServerKeepsHowThePlayerIsNotified) {
    EXPECT_FALSE(Run(New<DisableNotificationsCmd>())->Response()->FaultDto);
    EXPECT_FALSE(AppModel::ReadUser().Notifications().IsEnabled());
    EXPECT_NE(server.Get("state").find(R"("-1": true)"), std::string::npos);
    // Changing the state of one type while notifications are disabled as a whole stores that state
    // but doesn't switch the whole back on.
    Run(New<SetNotificationSettingsCmd>(Dictionary<int32_t, NotificationState>{{6, NotificationState::Disabled}}));
    EXPECT_FALSE(AppModel::ReadUser().Notifications().IsEnabled());
    EXPECT_EQ(AppModel::ReadUser().Notifications().GetNotificationState(6), NotificationState::Disabled);
    Run(New<EnableNotificationsCmd>());
    EXPECT_TRUE(AppModel::ReadUser().Notifications().IsEnabled());
}

/// The mail is part of the player's state.
class LetterTest : public GameServerFixture {
protected:
    LetterTest() { SignIn(); }
};

TEST_F(LetterTest, AreShownWithoutAskingTheServer) {
    // The log is copied after the sign-in. Comparing the complete text later rules out a request
    // of any kind, not just the mail methods.
    const std::string log = server.Get("log");
    EXPECT_FALSE(Fetch(New<GetConversationsCmd>()));
    EXPECT_FALSE(Fetch(New<GetNewestMessagesCmd>(List{AdviserTypeId::Vantrel})));
    EXPECT_EQ(server.Get("log"), log);
}

TEST_F(LetterTest, ReachThePlayerUnlessTheyAreRefused) {
    // The letter is sent without a header. The copy found in the dialog has one, and its id is the
    // value that the server returned.
    const auto letter = New<Message>();
    letter->Body = New<MessageBody>();
    letter->Body->TypeId = MessageTypeId::UserMessage;
    letter->Body->UserIdFrom = AppModel::UserId();
    letter->Body->UserIdTo = 1002;
    letter->Body->Text = "Agreed";
    letter->Body->Time = AppModel::ServerTime().UtcNow();
    const auto sent = Run(New<MessageSendCmd>(letter));
    ASSERT_FALSE(sent->Response()->FaultDto);
    {
        // The inner scope ends this read access before the next command runs.
        const auto user = AppModel::ReadUser();
        const auto held = user.Messages().Repository().GetDialog(1002)->Messages().Last();
        EXPECT_EQ(held->Body->Text, "Agreed");
        EXPECT_TRUE(held->Header->IsRead);  // the player's own letters count as read
        EXPECT_EQ(held->Header->Id, sent->Response()->Value);
    }
    letter->Body->UserIdTo = 9999;  // This player doesn't exist.
    EXPECT_TRUE(Run(New<MessageSendCmd>(letter))->Response()->FaultDto);
    // A refused letter must leave no trace, so not even an empty dialog is created for the
    // recipient.
    EXPECT_FALSE(AppModel::ReadUser().Messages().Repository().GetDialog(9999));

    Run(New<MessageBlackListAddCmd>(1003));
    EXPECT_TRUE(AppModel::ReadUser().Messages().BlackList().Contains(1003));
    Run(New<MessageBlackListRemoveCmd>(1003));
    EXPECT_FALSE(AppModel::ReadUser().Messages().BlackList().Contains(1003));
}

TEST_F(LetterTest, WhatWasReadTravelsWithTheNextAction) {
    server.Post("mail", R"({"UserIdFrom": 1002, "Text": "Hello"})");
    // The inviter command serves here as an ordinary action that has nothing to do with mail but
    // carries the pending read marks.
    const auto act = [] {
        return Run(New<SetUserInviterCmd>("vk77", SocialInvitationNetworkId::Viber))->Response()->FaultDto;
    };
    EXPECT_FALSE(act());  // The answer contains the whole state, and the letter with it.
    EXPECT_EQ(AppModel::ReadUser().RawGameData()->CommonData->InviterSocialId, "vk77");
    const auto unread = [] { return AppModel::ReadUser().Messages().Repository().GetDialog(1002)->UnreadCount(); };
    // Without an unread letter at this point, the final check for 0 would prove nothing.
    ASSERT_GT(unread(), 0);
    AppModel::EditUser().Messages().MarkDialogAsRead(1002);

    // The fault hits one request: the first action fails and its repetition succeeds. The marks
    // taken by the failed request must return to the queue and leave with the second, so the purge
    // below finds nothing.
    server.Post("faults", R"([{"Method": "SetUserInviter", "Code": 1}])");
    EXPECT_TRUE(act());
    EXPECT_FALSE(act());
    EXPECT_TRUE(AppModel::EditUser().Messages().PurgeReadMessages().IsNull());
    server.Post("give", R"({"GoldMoney": 1})");  // After this, the server sends the whole state again.
    EXPECT_FALSE(act());
    // The state that has just arrived replaces the client's own, so 0 unread here means that the
    // server itself has recorded the letter as read.
    EXPECT_EQ(unread(), 0);
}

TEST_F(LetterTest, ComeInTheLanguageThatThePlayerChose) {
    const auto locale = [] { return AppModel::Settings().GameServer()->Credentials()->Locale; };
    // This leaves a settings change waiting while the locale changes. Reporting it later must not
    // bring the previous language back, which is checked on the client and in the server's state.
    AppModel::EditUser().GameSettings().SetMusicEnabled(false);  // The client reports this change with the next action.
    Run(New<SetUserLocaleCmd>("de-DE"));
    // The credentials are read after a frame has run, not directly after the command.
    Frame();
    EXPECT_EQ(locale(), "de-DE");
    Run(New<SetUserInviterCmd>("vk77", SocialInvitationNetworkId::Viber));
    EXPECT_EQ(AppModel::ReadUser().GameSettings().LocaleName(), "de-DE");
    EXPECT_NE(server.Get("state").find(R"("LocaleName": "de-DE")"), std::string::npos);
    Run(New<SetUserLocaleCmd>(""));
    Frame();
    EXPECT_EQ(locale(), "de-DE");
}

}
}
