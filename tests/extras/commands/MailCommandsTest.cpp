#include "extras/commands/MessageCommands.h"

#include "extras/commands/ChangeUserNotificationPreferencesNewCmd.h"
#include "model/messages/MessageDialog.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/SetUserInviterCmd.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

using MailCommandsTest = GameServerFixture;

TEST_F(MailCommandsTest, TheServerFindsTheLastReportAboutRelations) {
    SignIn({"external_messages"});
    WaitEvent over;
    const auto cmd = New<GetLastUnreadDiplomaticRelationsReport>();
    cmd->SwitchNotifierToSyncMode()->IfFinished([&] { over.Set(); })->Execute();
    over.Wait();
    EXPECT_FALSE(cmd->FaultDto);
}

TEST_F(MailCommandsTest, WhatWasReadTravelsWithTheNextAction) {
    SignIn();
    server.Post("mail", R"({"UserIdFrom": 1002, "Text": "Hello"})");
    // The answer contains the whole state, and the letter with it.
    Run(New<SetUserInviterCmd>("vk77", SocialInvitationNetworkId::Viber));
    EXPECT_EQ(AppModel::ReadUser().RawGameData()->CommonData->InviterSocialId, "vk77");
    const auto unread = [] { return AppModel::ReadUser().Messages().Repository().GetDialog(1002)->UnreadCount(); };
    ASSERT_GT(unread(), 0);
    AppModel::EditUser().Messages().MarkDialogAsRead(1002);

    server.Post("faults", R"([{"Method": "UISettings*", "Code": 1}])");
    const auto preference = New<PreferenceByCategory>();
    preference->Category = UserNotificationCategory::TroopsQueue;
    preference->Preference = New<UserNotificationPreference>();
    preference->Preference->Enabled = false;
    const auto change = [&] { return New<ChangeUserNotificationPreferencesNewCmd>(List{preference}); };
    EXPECT_TRUE(Run(change())->Response()->FaultDto);
    EXPECT_FALSE(Run(change())->Response()->FaultDto);
    EXPECT_TRUE(AppModel::EditUser().Messages().PurgeReadMessages().IsNull());
    server.Post("give", R"({"GoldMoney": 1})");  // After this, the server sends the whole state again.
    EXPECT_FALSE(Run(change())->Response()->FaultDto);
    EXPECT_EQ(unread(), 0);
    const auto& saved = AppModel::ReadUser().RawGameData()->UiData->UserNotificationSettings->Preferences;
    EXPECT_EQ(saved[static_cast<int32_t>(preference->Category)]->Enabled, false);
}

}
}
