/*
 * Runs the commands that change a player's country, avatar and name against a test server, along
 * with the command that clears a building's completed mark. The fixture signs in and adds a note
 * about the player, and the tests then execute commands and read the result codes or the finished
 * command objects. The local profile is reduced to one string, which is compared with the server's
 * state or with the string taken before. Faults posted to the server last from one command to the
 * next, so their place in a test matters.
 */
#include "base/text/Format.h"
#include "json/JsonMain.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/ProfileCommands.h"
#include "model/sector/ResetBuildingCompletedCmd.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "net/ErrorCode.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

constexpr int64_t Player = 1001;

/// The player has one item to change the name and one to change the avatar.
class ProfileServerTest : public GameServerFixture {
protected:
    ProfileServerTest() {
        SignIn();
        const auto note = New<UserNote>();
        note->Id = Player;
        AppModel::UserNotes().Update(note);
    }

    // Joins the values that the commands may change, with the gold that may pay for them, so that
    // one comparison of strings covers them together.
    static String Describe(const UserGameData& data) {
        return Format("{0} / {1} / {2}, gold {3}", data.Sector->Name, data.Sector->Avatar, data.Sector->CountryCode,
                      data.Account->Resources->GoldMoney);
    }
    static String Own() { return Describe(*AppModel::ReadUser().RawGameData()); }
    String OnServer() const { return Describe(*JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData); }

    template <class TCmd>
    static Ref<TCmd> Try(const Ref<TCmd>& cmd) {
        // The callback holds a reference to this local event, so the function must not return
        // before Wait does. It gives back the command rather than a code, because the callers read
        // ResultDto or FaultDto from it.
        WaitEvent over;
        cmd->SwitchNotifierToSyncMode()->IfFinished([&] { over.Set(); })->Execute();
        over.Wait();
        return cmd;
    }
};

TEST_F(ProfileServerTest, WhatEverybodySeesIsAsOnTheServer) {
    // The order matters: the step with false uses up the only avatar item, so the next avatar is
    // bought with true. Each step also has to change the profile, or the check against the string
    // taken before fails.
    const std::function<int32_t()> steps[] = {
        [] { return Do(New<SetCountryCodeCmd>("jp")); },
        [] { return Do(New<SetAvatarCmd>("2", false)); },
        [] { return Do(New<SetAvatarCmd>("3", true)); },
        [] { return Do(New<SetSectorNameCmd>("A name of thirty letters, no less")); },
        [] { return Do(New<SetCountryCodeCmd>(nullptr)); },
    };
    for (const auto& step : steps) {
        const auto before = Own();
        EXPECT_EQ(step(), Done);
        EXPECT_NE(Own(), before);
        EXPECT_EQ(Own(), OnServer());
        const auto note = AppModel::UserNotes()[Player];
        const auto user = AppModel::ReadUser();
        EXPECT_EQ(note->SectorName, user.Sector().Name());
        EXPECT_EQ(note->SectorAvatar, user.Sector().Avatar());
        EXPECT_EQ(note->CountryCode, user.Sector().CountryCode());
    }
}

TEST_F(ProfileServerTest, AFailureTakesItBack) {
    const auto before = Own();
    // With a Count of 0 the fault stays for the five commands below. The fault without a Count in
    // the last test strikes only once.
    server.Post("faults", R"([{"Code": 5, "Count": 0}])");
    EXPECT_EQ(Do(New<SetCountryCodeCmd>("JP")), 5);
    for (const bool buy : {false, true}) {
        EXPECT_EQ(Do(New<SetAvatarCmd>("2", buy)), 5);
        EXPECT_EQ(Do(New<SetSectorNameForItemCmd>("Lopez", buy)), 5);
    }
    EXPECT_EQ(Own(), before);
    const auto user = AppModel::ReadUser();
    EXPECT_TRUE(user.BlackMarket().HasItems(900));
    EXPECT_TRUE(user.BlackMarket().HasItems(901));
}

TEST_F(ProfileServerTest, RefusesWhatTheRulesForbid) {
    constexpr auto BadName = static_cast<int32_t>(ErrorCode::Sector_InvalidName);
    constexpr auto BadAvatar = static_cast<int32_t>(ErrorCode::Sector_InvalidAvatarId);
    const auto before = Own();
    EXPECT_EQ(Do(New<SetCountryCodeCmd>("XX")), static_cast<int32_t>(ErrorCode::Unknown));
    for (const char* avatar : {"", "x2", "99"}) EXPECT_EQ(Do(New<SetAvatarCmd>(avatar, false)), BadAvatar);
    // The second name has 16 characters and is refused here, though SetSectorNameCmd accepts a
    // longer one in the first test.
    for (const char* name : {"", "Sixteen letters!", "#1", "№1"})
        EXPECT_EQ(Do(New<SetSectorNameForItemCmd>(name, true)), BadName) << name;
    EXPECT_EQ(Do(New<SetSectorNameCmd>("")), BadName);
    EXPECT_EQ(Own(), before);
    EXPECT_EQ(Do(New<SetAvatarCmd>("2", false)), Done);
    EXPECT_EQ(Do(New<SetAvatarCmd>("3", false)), static_cast<int32_t>(ErrorCode::Sector_NoItemToRenameSector));
}

TEST_F(ProfileServerTest, ANameIsCheckedFirst) {
    const auto before = Own();
    const auto refused = Try(New<TrySetSectorNameForItemCmd>("Major Okafor", true));
    EXPECT_TRUE(refused->ResultDto->Taken);
    EXPECT_FALSE(refused->ResultDto->AlternativeNames.IsNullOrEmpty());
    EXPECT_EQ(Own(), before);

    EXPECT_FALSE(Try(New<TrySetSectorNameCmd>("Lopez"))->ResultDto->Taken);
    EXPECT_EQ(AppModel::ReadUser().Sector().Name(), "Lopez");

    // The fault is tied to the renaming method, and the name must stay the one set by the command
    // before it.
    server.Post("faults", R"([{"Method": "SetSectorNameForItem", "Code": 5}])");
    EXPECT_EQ(Try(New<TrySetSectorNameForItemCmd>("Reyes", false))->FaultDto->Code, 5);
    EXPECT_EQ(AppModel::ReadUser().Sector().Name(), "Lopez");
}

TEST_F(ProfileServerTest, AFinishedBuildingIsShownUntilThePlayerHasSeenIt) {
    const auto building = AppModel::ReadUser().Sector().Buildings().First();
    building->GraphicsInfo->ShowCompleted = true;
    server.Post("faults", R"([{"Code": 5}])");
    EXPECT_EQ(Do(New<ResetBuildingCompletedCmd>(building->Id)), 5);
    EXPECT_TRUE(building->GraphicsInfo->ShowCompleted);
    EXPECT_EQ(Do(New<ResetBuildingCompletedCmd>(building->Id)), Done);
    EXPECT_FALSE(building->GraphicsInfo->ShowCompleted);
    EXPECT_EQ(Do(New<ResetBuildingCompletedCmd>(99999)), static_cast<int32_t>(ErrorCode::Unknown));
}

}
}
