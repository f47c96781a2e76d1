/*
 * Checks which other players and places the client remembers, and how that changes when the player
 * sends units or edits lists. The first group of tests covers mates, enemies, favourites and the
 * ids whose notes have to be loaded. The second group derives from the same fixture and covers
 * contacts together with the list of recent interactions, between which an entry moves back and
 * forth. In the JSON, the player has the id 5, and a negative target id means a location.
 */
#include "base/text/Format.h"
#include "model/army/Unit.h"
#include "model/map/LocationNoteManager.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "model/messages/UserContactData.h"
#include "model/messages/UserContactWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "net/ServerTimeManager.h"
#include "services/settings/SettingsManager.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

// Joins ids with single spaces and without one at the end, so lists can be compared as text.
std::string Text(const List<int64_t>& ids) {
    std::string text;
    for (const int64_t id : ids) text += (text.empty() ? "" : " ") + std::to_string(id);
    return text;
}

class KnownUsersTest : public PlayerFixture {
protected:
    // Every list holds two entries, so a third one shows which entry is dropped. Signing in is
    // left to the tests, because each needs its own data.
    KnownUsersTest() {
        AppModel::ServerTime().SetUtcNow(DateTime::FromUnixMilliseconds(9000));
        Configure(
            R"("SceneObjectTypes":[],
               "KnownUsersData":{"MatesLimit":2,"EnemiesLimit":2,"ClanEnemiesLimit":2,"FavoriteUsersLimit":2})");
    }

    static Ref<Unit> Sent(const char* unit) { return FromNames<Unit>(unit); }
};

TEST_F(KnownUsersTest, NobodyIsMateAndEnemyAndTheOldestGo) {
    SignIn(R"({"KnownUsersData":{"MateUserIds":[1,2]}})");
    auto user = AppModel::EditUser();
    auto& known = user.KnownUsers();
    // Order 1 makes the target an enemy and a clan enemy. The second unit goes to 2, who was a
    // mate and therefore leaves that list.
    known.UpdateOnUnitSent(
        *Sent(R"({"OwnerUserId":5,"TargetUserId":3,"StateMovingForward":{},"TroopsPayload":{"Order":1}})"));
    known.UpdateOnUnitSent(
        *Sent(R"({"OwnerUserId":5,"TargetUserId":2,"StateMovingForward":{},"TroopsPayload":{"Order":1}})"));
    EXPECT_TRUE(known.IsEnemy(3) && known.IsClanEnemy(3) && known.IsEnemy(2));
    EXPECT_EQ(Text(known.MateUserIds()), "1");
    // Order 5 turns 3 from an enemy into a mate, but the entry among the clan enemies stays.
    known.UpdateOnUnitSent(
        *Sent(R"({"OwnerUserId":5,"TargetUserId":3,"StateMovingForward":{},"TroopsPayload":{"Order":5}})"));
    EXPECT_FALSE(known.IsEnemy(3));
    EXPECT_TRUE(known.IsClanEnemy(3));
    // A trade makes a mate too. The newest comes first, so 4 joins 3, and 1 drops out as the
    // oldest.
    known.UpdateOnUnitSent(*Sent(R"({"OwnerUserId":5,"TargetUserId":4,"StateMovingForward":{},"TradingPayload":{}})"));
    EXPECT_EQ(Text(known.MateUserIds()), "4 3");
    // Units don't count if they go to locations, raids, monsters or the player's own buildings, or if they come back.
    for (const char* unit :
         {R"({"OwnerUserId":5,"TargetUserId":-9,"StateMovingForward":{},"TroopsPayload":{"Order":5}})",
          R"({"OwnerUserId":5,"TargetUserId":9,"TargetTypeId":1,"StateMovingForward":{},"TroopsPayload":{"Order":5}})",
          R"({"OwnerUserId":5,"TargetUserId":9,"TargetTypeId":2,"StateMovingForward":{},"TroopsPayload":{"Order":1}})",
          R"({"OwnerUserId":5,"TargetUserId":9,"StateMovingBack":{},"TroopsPayload":{"Order":5}})",
          R"({"OwnerUserId":5,"TargetUserId":5,"StateMovingForward":{},"TroopsPayload":{"Order":5}})"})
        known.UpdateOnUnitSent(*Sent(unit));
    // Both checks are needed: among the units above, those with order 5 would make 9 a mate, and
    // the one with order 1 would make 9 an enemy.
    EXPECT_EQ(Text(known.MateUserIds()), "4 3");
    EXPECT_FALSE(known.IsEnemy(9));
}

TEST_F(KnownUsersTest, TheNewestChangeOfAFavouriteReachesTheServer) {
    SignIn(R"({"KnownUsersData":{"FavoriteUsers":[{"UserId":1,"TypeId":1},{"UserId":2,"TypeId":-1}]}})");
    Watch("changed", AppModel::ReadUser().KnownUsers().OnFavoriteUsersChanged);
    auto user = AppModel::EditUser();
    auto& known = user.KnownUsers();
    EXPECT_TRUE(known.CanAddFavoriteUser(9));  // A removed player doesn't count.
    // Player 8 isn't a favourite, so the removal changes nothing and there is nothing to send.
    known.MarkFavoriteUser(8, FavoriteUserTypeId::Removed, nullptr);
    EXPECT_FALSE(known.GetChangedFavoriteUsers());

    known.MarkFavoriteUser(9, FavoriteUserTypeId::Help, "old");
    known.MarkFavoriteUser(1, FavoriteUserTypeId::Removed, nullptr);
    // Fetching the changes also clears them, so the second call returns nothing. The caller has to
    // keep the list in case sending fails.
    const auto failed = known.GetChangedFavoriteUsers();
    EXPECT_EQ(ToNames(failed), R"([{"UserId":9,"TypeId":5,"Comment":"old"},{"UserId":1,"TypeId":-1}])");
    EXPECT_FALSE(known.GetChangedFavoriteUsers());
    // This change comes while the earlier list is on its way. That list must keep "old", so the
    // new comment may not be written into the same object.
    known.MarkFavoriteUser(9, FavoriteUserTypeId::Help, "new");
    EXPECT_EQ(failed[0]->Comment, "old");
    // Puts the unsent changes back, but "new" wins over the older "old" for player 9. The removal
    // of player 1 has no newer change and returns as it was.
    known.UndoPurgeModifiedUsers(failed);

    known.SetExtraFavoriteUsersCount(0);
    // The server's state doesn't know the local changes yet: it still contains 1 and lacks 9.
    // Applying them again restores both, and they remain to be sent.
    user.UpdateOnFullUserRefresh(
        FromNames<UserGameData>(R"({"KnownUsersData":{"FavoriteUsers":[{"UserId":1,"TypeId":1}]}})"));
    known.ApplyFavoriteUsers();
    EXPECT_FALSE(known.GetFavoriteUser(1));
    EXPECT_EQ(known.GetFavoriteUser(9)->Comment, "new");
    EXPECT_EQ(ToNames(known.GetChangedFavoriteUsers()),
              R"([{"UserId":9,"TypeId":5,"Comment":"new"},{"UserId":1,"TypeId":-1}])");
}

TEST_F(KnownUsersTest, GathersAllOfWhomNotesAreNeeded) {
    // Each source has ids of its own, so a missing number shows which source was skipped: friends
    // give 2, the black list 4, the battle 6 and 7, and the units 8 and 9. Locations appear as
    // negative user ids and are returned as positive ones, such as -71 as 71. The player's own id
    // 5 is left out, and so is 10, the target with a TargetTypeId.
    SignIn(
        R"({"KnownUsersData":{"FriendUserIds":[2,5],"KnownLocations":[{"Id":70}]},"AllianceData":{"AllianceId":33},
            "MessageData":{
                "BlackList":[4],
                "Messages":[
                    {"Header":{"Id":1,"RefUserId":-71},
                     "Body":{
                         "TypeId":20,"UserIdFrom":0,"UserIdTo":-72,
                         "BattleResult":{"AttackerUserId":6,"DefenderUserId":7,"SectorUserId":-73}}}]},
            "WorldData":{"Units":[
                {"UnitId":1,"OwnerUserId":5,"TargetUserId":8},{"UnitId":2,"OwnerUserId":5,"TargetUserId":-74},
                {"UnitId":3,"OwnerUserId":9,"TargetUserId":10,"TargetTypeId":1}]}})");
    auto user = AppModel::ReadUser();
    // Sorting makes the comparison independent of the order in which the sources are read.
    const auto sorted = [](const List<int64_t>& ids) { return Text(ids.OrderBy([](int64_t id) { return id; })); };
    EXPECT_EQ(sorted(user.KnownUsers().GetKnownUserIds()), "0 2 4 6 7 8 9");
    EXPECT_EQ(sorted(user.KnownUsers().GetKnownLocationIds()), "70 71 72 73 74");
    EXPECT_EQ(sorted(user.KnownUsers().GetKnownAllianceIds()), "33");
}

class ContactsTest : public KnownUsersTest {
protected:
    static void SignInWith(const char* contacts,
                           const char* settings = R"({"e":true,"b":3,"l":5,"il":2,"h":2,"s":9})") {
        SignInResultDto result;
        result.SignInParameters = {Format("user_contact_settings:{0}", settings)};
        AppModel::Settings().SetFeatures(New<FeatureSettings>(result));
        // Doubled braces stand for single ones in the format, and only {0} is replaced. The
        // contacts may therefore be any JSON value, including null.
        SignIn(
            Format(R"({{"NormalizationTime":9000,"KnownUsersData":{{"ContactData":{0}}}}})", contacts).View().data());
    }
    /// Returns all interactions as "type:id@time".
    static std::string Interactions() {
        std::string text;
        for (const auto& item : AppModel::ReadUser().Contacts().GetInteractions())
            text += Format("{0}:{1}@{2} ", static_cast<int32_t>(item.InteractionType), item.UserId,
                           item.InteractionDate.ToUnixMilliseconds()).View();
        return text;
    }
};

TEST_F(ContactsTest, AContactTakesItsInteractionAlongAndGivesItBack) {
    // The interactions are grouped by type, and the three lists belong together by index: player 7
    // has the date 2000 and won, player 8 has the date 1000 and lost.
    SignInWith(R"({"UserInteractions":{"1":{"UserId":[7,8],"InteractionDate":[2000,1000],"UserWon":[true,false]}}})");
    auto user = AppModel::EditUser();
    auto& contacts = user.Contacts();
    // Becoming a contact takes the interaction of 7 out of the list and into the contact,
    // including the result of the fight.
    contacts.AddOrMoveContact(7, UserContactGroupId::Robbery);
    EXPECT_EQ(Interactions(), "1:8@1000 ");
    EXPECT_EQ(contacts.GetContact(7)->UserWon[0], true);
    contacts.AddOrMoveContact(7, UserContactGroupId::Attack);
    // Undoing needs the group from before the move. Without one, as further below, it removes the
    // contact and returns the interaction to the list.
    contacts.UndoAddOrMoveContact(7, UserContactGroupId::Robbery);
    EXPECT_EQ(contacts.GetContactGroup(ContactId(7, false)), UserContactGroupId::Robbery);

    const auto removed = contacts.RemoveContact(7);
    EXPECT_EQ(contacts.GetInteraction(7)->UserWon, true);
    EXPECT_EQ(Interactions(), "1:7@2000 1:8@1000 ");
    // The result of the removal holds what is needed to restore the contact, which takes its
    // interaction out of the list again.
    contacts.UndoRemove(removed);
    EXPECT_EQ(Interactions(), "1:8@1000 ");
    contacts.UndoAddOrMoveContact(7, std::nullopt);
    EXPECT_EQ(Interactions(), "1:7@2000 1:8@1000 ");
    // Removing an unknown player gives a result without a contact instead of an exception.
    EXPECT_FALSE(contacts.RemoveContact(99).Contact);
    // With the flag set, the sign of the id makes no difference.
    EXPECT_EQ(ContactId(-3, true).Id, ContactId(3, true).Id);
}

TEST_F(ContactsTest, InteractionsPushOutTheOldest) {
    SignInWith(
        R"({"UserInteractions":{"7":{"UserId":[7,8],"InteractionDate":[2000,1000],"UserWon":[null,null]}},
            "Contacts":[{"UserId":9}]})");
    auto user = AppModel::EditUser();
    auto& contacts = user.Contacts();
    contacts.UpdateOnUnitSent(*Sent(
        R"({"OwnerUserId":5,"TargetUserId":3,"StateMovingForward":{},"TradingPayload":{"Resources":{"Money":1}}})"));
    // There was no room for a third interaction of type 7, so 8 went, who had the oldest date.
    EXPECT_EQ(Interactions(), "7:7@2000 7:3@9000 ");
    contacts.UpdateOnUnitSent(
        *Sent(R"({"OwnerUserId":5,"TargetUserId":3,"StateMovingForward":{},"TroopsPayload":{"Order":5}})"));
    // A player has one interaction at a time: the reinforcements replace the trade with 3.
    EXPECT_EQ(Interactions(), "7:7@2000 5:3@9000 ");
    contacts.UpdateOnUnitSent(
        *Sent(R"({"OwnerUserId":5,"TargetUserId":9,"StateMovingForward":{},"TroopsPayload":{"Order":5}})"));
    // Player 9 is a contact, so the contact itself records the interaction and the list stays as
    // it is.
    EXPECT_EQ(contacts.GetContact(9)->InteractionTypeId, UserContactInteractionTypeId::SentReinforcements);
    contacts.UpdateOnUnitSent(
        *Sent(R"({"OwnerUserId":5,"TargetUserId":4,"StateMovingForward":{},"TroopsPayload":{"Order":1}})"));
    // This unit goes to the player's own building on the map.
    contacts.UpdateOnUnitSent(*Sent(
        R"({"OwnerUserId":5,"TargetUserId":5,"StateMovingForward":{},"TroopsPayload":{"Order":5}})"));
    // Among locations, only known towers and dynamic mines count.
    contacts.UpdateOnUnitSent(
        *Sent(R"({"OwnerUserId":5,"TargetUserId":-4,"StateMovingForward":{},"TroopsPayload":{"Order":5}})"));
    EXPECT_EQ(Interactions(), "7:7@2000 5:3@9000 ");
    AppModel::LocationNotes().Update(FromNames<LocationNote>(R"({"Id":4,"TowerInfo":{"Level":1}})"));
    contacts.UpdateOnUnitSent(
        *Sent(R"({"OwnerUserId":5,"TargetUserId":-4,"StateMovingForward":{},"TroopsPayload":{"Order":5}})"));
    // Three entries remain now, since the room is counted for each type: one entry has type 7 and
    // two have type 5.
    EXPECT_EQ(Interactions(), "7:7@2000 5:3@9000 5:-4@9000 ");
}

TEST_F(ContactsTest, WorkWithoutRoomAndWithoutData) {
    // These settings leave no room for interactions, and still nothing may throw, and contacts can
    // be added and removed.
    SignInWith("{}", R"({"e":true})");
    {
        auto user = AppModel::EditUser();
        user.Contacts().UpdateOnUnitSent(
            *Sent(R"({"OwnerUserId":5,"TargetUserId":3,"StateMovingForward":{},"TroopsPayload":{"Order":5}})"));
        user.Contacts().AddOrMoveContact(3, UserContactGroupId::Attack);
        EXPECT_TRUE(user.Contacts().RemoveContact(3).Contact);
    }
    AppModel::Reset();
    // With empty settings, even a contact that the server sent isn't visible.
    SignInWith(R"({"Contacts":[{"UserId":9}]})", "{}");
    EXPECT_FALSE(AppModel::ReadUser().Contacts().GetContact(9));
    AppModel::Reset();
    SignInWith("null");  // The server hasn't sent any contacts yet.
    AppModel::EditUser().Contacts().AddOrMoveContact(3, UserContactGroupId::Attack);
    EXPECT_TRUE(AppModel::ReadUser().Contacts().GetContact(3));
    AppModel::Reset();
    // Here the contact data is absent altogether, and reading gives empty results.
    SignIn(R"({"KnownUsersData":{}})");
    const auto user = AppModel::ReadUser();
    EXPECT_FALSE(user.Contacts().HasData());
    EXPECT_EQ(user.Contacts().CellsCount(), 0);
    EXPECT_FALSE(user.Contacts().GetInteraction(3));
}

}
}
