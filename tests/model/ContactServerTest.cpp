/*
 * Runs contact, purchase and radar commands against a test server and compares the client's model
 * with the state that the server holds. A test can post a fault for a server method, which makes
 * the next call of it fail, and then check that the client took its early change back. Small edits
 * without a command of their own are made directly on the user and have to reach the server along
 * with a later request.
 */
#include "base/Dictionary.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/ChatSettingsWrapper.h"
#include "model/messages/ContactCommands.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "model/messages/UserChatSettings.h"
#include "model/messages/UserContactData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "net/ErrorCode.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

class ContactServerTest : public GameServerFixture {
protected:
    ContactServerTest() { SignIn(); }

    static UserContactGroupId GroupOf(int64_t id) {
        return AppModel::ReadUser().Contacts().GetContactGroup(ContactId(id, false));
    }
    // Searches the whole state as text, so the words looked for have to be unique within it.
    bool ServerHas(const char* text) const { return server.Get("state").find(text) != std::string::npos; }
};

TEST_F(ContactServerTest, KeepsContactsWithTheServer) {
    const ContactId id(1002, false);
    EXPECT_FALSE(Run(New<AddOrMoveContactCmd>(id, UserContactGroupId::Attack))->Response()->FaultDto);
    EXPECT_EQ(GroupOf(1002), UserContactGroupId::Attack);
    Run(New<UpdateContactCmd>(id, "Owes me uranium"));
    EXPECT_TRUE(ServerHas("Owes me uranium"));

    // The server refuses the command, so the contact stays in its group.
    server.Post("faults", R"([{"Method": "UserContactManager.AddOrMoveContact", "Code": 1}])");
    Run(New<AddOrMoveContactCmd>(id, UserContactGroupId::Robbery));
    // The client had moved the contact to Robbery, and the refusal brings back the earlier group.
    EXPECT_EQ(GroupOf(1002), UserContactGroupId::Attack);
    server.Post("faults", R"([{"Method": "UserContactManager.RemoveContact", "Code": 1}])");
    Run(New<RemoveContactCmd>(id));
    // Undoing a refused removal has to restore the whole contact, with its comment and not just
    // its group.
    EXPECT_EQ(AppModel::ReadUser().Contacts().GetContact(id)->Comment, "Owes me uranium");

    // The posted fault was used up by the first attempt, so the same command now succeeds.
    Run(New<RemoveContactCmd>(id));
    EXPECT_EQ(GroupOf(1002), UserContactGroupId::None);
    EXPECT_FALSE(ServerHas("Owes me uranium"));
}

TEST_F(ContactServerTest, ARefusedPurchaseOfRoomCostsNothing) {
    StaticData::SetCurrent(
        FromNames<StaticData>(
            R"({"AllianceData":{},"KnownUsersData":{},"SceneObjectTypes":[],
                "BlackMarketData":{"ExtraFavoriteUsersBoosts":[
                    {"TypeId":1,"Price":{"Money":1},"BoostValue":500},
                    {"TypeId":2,"Price":{"Money":1e15},"BoostValue":5}]}})"),
        {});
    // The money and the cell limit are what a purchase changes, so comparing this pair before and
    // after shows any trace that a refused one left.
    const auto state = [] {
        const auto user = AppModel::ReadUser();
        return std::pair(user.Resources().Raw()->Money, user.Contacts().CurrentCellsLimit());
    };
    const auto before = state();
    // This reads the fault without a check, so it is meant for purchases that are refused. A
    // successful command has no FaultDto.
    const auto buy = [](int32_t boostId) {
        return Run(New<BuyExtensionCellsCmd>(boostId))->Response()->FaultDto->Code;
    };
    // Id 3 isn't configured, and the price of 1e15 for id 2 is more than the player has. Id 1 is
    // affordable, so it gets as far as the posted server fault 77.
    EXPECT_EQ(buy(3), static_cast<int32_t>(ErrorCode::BlackMarket_InvalidExtraFavoriteUsersBoostId));
    EXPECT_EQ(buy(2), static_cast<int32_t>(ErrorCode::Generic_NotEnoughResources));
    server.Post("faults", R"([{"Method": "UserContactManager.BuyExtensionCells", "Code": 77}])");
    EXPECT_EQ(buy(1), 77);
    EXPECT_EQ(state(), before);
}

TEST_F(ContactServerTest, SmallChangesTravelWithTheNextRequest) {
    {
        // The guard ends with this block, so the edit is closed before a command runs.
        auto user = AppModel::EditUser();
        user.KnownUsers().MarkFavoriteUser(1002, FavoriteUserTypeId::Help, "Brings titanite");
        const auto settings = New<UserChatSettings>();
        settings->SelectedRegionalChat = "de-DE";
        user.ChatSettings().Update(settings);
    }
    const auto radar = New<GetRadarUsersInput>();
    radar->MaxLevel = 100;
    radar->Count = 50;
    // The request that would carry the changes fails. They have to stay pending, or the next
    // request would have nothing to deliver.
    server.Post("faults", R"([{"Method": "GetRadarUsers", "Code": 1}])");
    Run(New<GetRadarUsersCmd>(radar));
    EXPECT_FALSE(ServerHas("Brings titanite"));
    // With the notes emptied, user 1002 can only be found at the end if the second response
    // brought that player.
    AppModel::UserNotes().Clear();
    Run(New<GetRadarUsersCmd>(radar));
    EXPECT_TRUE(ServerHas("Brings titanite"));
    EXPECT_TRUE(ServerHas("de-DE"));
    EXPECT_TRUE(AppModel::UserNotes().Contains(1002));
    // Once delivered, the favourites no longer count as changed, so they aren't sent again.
    EXPECT_FALSE(AppModel::EditUser().KnownUsers().GetChangedFavoriteUsers());
}

}
}
