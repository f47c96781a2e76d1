/*
 * Asks the local server for a diplomatic report and changes a notification setting, checking that
 * the server accepts both and that the setting is still there after the whole state has been sent
 * again.
 */
#include "extras/commands/MessageCommands.h"

#include "extras/commands/ChangeUserNotificationPreferencesNewCmd.h"
#include "model/messages/SetUserInviterCmd.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

using MailCommandsTest = GameServerFixture;

TEST_F(MailCommandsTest, TheServerFindsTheLastReportAboutRelations) {
    SignIn({"external_messages"});
    WaitEvent over;
    const auto cmd = New<GetLastUnreadDiplomaticRelationsReport>();
    // The handler is attached before Execute(), so the end can't be missed. FaultDto is read only
    // after the wait, when the command has finished.
    cmd->SwitchNotifierToSyncMode()->IfFinished([&] { over.Set(); })->Execute();
    over.Wait();
    EXPECT_FALSE(cmd->FaultDto);
}

TEST_F(MailCommandsTest, TheServerKeepsThePreferencesForNotifications) {
    SignIn();
    const auto preference = New<PreferenceByCategory>();
    preference->Category = UserNotificationCategory::TroopsQueue;
    preference->Preference = New<UserNotificationPreference>();
    preference->Preference->Enabled = false;
    EXPECT_FALSE(Run(New<ChangeUserNotificationPreferencesNewCmd>(List{preference}))->Response()->FaultDto);
    server.Post("give", R"({"GoldMoney": 1})");  // After this, the server sends the whole state again.
    // This command is run for its answer, which brings the whole state. The setting read below
    // then comes from the server and not from the client's own earlier change.
    EXPECT_FALSE(Run(New<SetUserInviterCmd>("vk77", SocialInvitationNetworkId::Viber))->Response()->FaultDto);
    const auto& saved = AppModel::ReadUser().RawGameData()->UiData->UserNotificationSettings->Preferences;
    EXPECT_EQ(saved[static_cast<int32_t>(preference->Category)]->Enabled, false);
}

}
}
