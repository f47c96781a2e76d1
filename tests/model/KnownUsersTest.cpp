#include "base/text/Format.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/Unit.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "model/messages/UserContactData.h"
#include "model/messages/UserContactWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "net/ServerTimeManager.h"
#include "services/settings/SettingsManager.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

std::string Text(const List<int64_t>& ids) {
    std::string text;
    for (const int64_t id : ids) text += (text.empty() ? "" : " ") + std::to_string(id);
    return text;
}

class KnownUsersTest : public PlayerFixture {
protected:
    KnownUsersTest() {
        AppModel::ServerTime().SetUtcNow(DateTime::FromUnixMilliseconds(9000));
        Configure(R"("sot":[],"ku":{"f":2,"e":2,"b":2,"x":2})");
    }

    static Ref<Unit> Sent(const char* unit) { return JsonMain::FromJsonStr<Unit>(unit); }
};

TEST_F(KnownUsersTest, NobodyIsMateAndEnemyAndTheOldestGo) {
    SignIn(R"({"ku":{"f":[1,2]}})");
    auto user = AppModel::EditUser();
    auto& known = user.KnownUsers();
    known.UpdateOnUnitSent(*Sent(R"({"o":5,"t":3,"sf":{},"pt":{"o":1}})"));
    known.UpdateOnUnitSent(*Sent(R"({"o":5,"t":2,"sf":{},"pt":{"o":1}})"));
    EXPECT_TRUE(known.IsEnemy(3) && known.IsClanEnemy(3) && known.IsEnemy(2));
    EXPECT_EQ(Text(known.MateUserIds()), "1");
    known.UpdateOnUnitSent(*Sent(R"({"o":5,"t":3,"sf":{},"pt":{"o":5}})"));
    EXPECT_FALSE(known.IsEnemy(3));
    EXPECT_TRUE(known.IsClanEnemy(3));
    known.UpdateOnUnitSent(*Sent(R"({"o":5,"t":4,"sf":{},"pd":{}})"));
    EXPECT_EQ(Text(known.MateUserIds()), "4 3");
    // To places, raids and monsters, on the way back, and to the player's own buildings on the map.
    for (const char* unit : {R"({"o":5,"t":-9,"sf":{},"pt":{"o":5}})", R"({"o":5,"t":9,"u":1,"sf":{},"pt":{"o":5}})",
                             R"({"o":5,"t":9,"u":2,"sf":{},"pt":{"o":1}})", R"({"o":5,"t":9,"sb":{},"pt":{"o":5}})",
                             R"({"o":5,"t":5,"sf":{},"pt":{"o":5}})"})
        known.UpdateOnUnitSent(*Sent(unit));
    EXPECT_EQ(Text(known.MateUserIds()), "4 3");
    EXPECT_FALSE(known.IsEnemy(9));
}

TEST_F(KnownUsersTest, TheNewestChangeOfAFavouriteReachesTheServer) {
    SignIn(R"({"ku":{"k":[{"u":1,"t":1},{"u":2,"t":-1}]}})");
    Watch("changed", AppModel::ReadUser().KnownUsers().OnFavoriteUsersChanged);
    auto user = AppModel::EditUser();
    auto& known = user.KnownUsers();
    EXPECT_TRUE(known.CanAddFavoriteUser(9));  // a removed one doesn't count
    known.MarkFavoriteUser(8, FavoriteUserTypeId::Removed, nullptr);
    EXPECT_FALSE(known.GetChangedFavoriteUsers());

    known.MarkFavoriteUser(9, FavoriteUserTypeId::Help, "old");
    known.MarkFavoriteUser(1, FavoriteUserTypeId::Removed, nullptr);
    const auto failed = known.GetChangedFavoriteUsers();
    EXPECT_EQ(JsonMain::ToJsonStr(failed), R"([{"u":9,"t":5,"c":"old"},{"u":1,"t":-1}])");
    EXPECT_FALSE(known.GetChangedFavoriteUsers());
    known.MarkFavoriteUser(9, FavoriteUserTypeId::Help, "new");
    EXPECT_EQ(failed[0]->Comment, "old");
    known.UndoPurgeModifiedUsers(failed);

    known.SetExtraFavoriteUsersCount(0);
    user.UpdateOnFullUserRefresh(JsonMain::FromJsonStr<UserGameData>(R"({"ku":{"k":[{"u":1,"t":1}]}})"));
    known.ApplyFavoriteUsers();
    EXPECT_FALSE(known.GetFavoriteUser(1));
    EXPECT_EQ(known.GetFavoriteUser(9)->Comment, "new");
    EXPECT_EQ(JsonMain::ToJsonStr(known.GetChangedFavoriteUsers()), R"([{"u":9,"t":5,"c":"new"},{"u":1,"t":-1}])");
}

TEST_F(KnownUsersTest, GathersAllOfWhomNotesAreNeeded) {
    SignIn(R"({"ku":{"u":[2,5],"l":[{"u":70}]},"aa":{"i":33},"md":{"b":[4],"m":[
        {"h":{"i":1,"u":-71},"b":{"t":20,"f":0,"u":-72,"b":{"a":6,"d":7,"s":-73}}}]},
        "wd":{"u":[{"i":1,"o":5,"t":8},{"i":2,"o":5,"t":-74},{"i":3,"o":9,"t":10,"u":1}]}})");
    auto user = AppModel::ReadUser();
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
        SignIn(Format(R"({{"t":9000,"ku":{{"ucd":{0}}}}})", contacts).View().data());
    }
    /// "type:id@time" of all.
    static std::string Interactions() {
        std::string text;
        for (const auto& item : AppModel::ReadUserOrUseCurrent().Contacts().GetInteractions())
            text += Format("{0}:{1}@{2} ", static_cast<int32_t>(item.InteractionType), item.UserId,
                           item.InteractionDate.ToUnixMilliseconds()).View();
        return text;
    }
};

TEST_F(ContactsTest, AContactTakesItsInteractionAlongAndGivesItBack) {
    SignInWith(R"({"i":{"1":{"m":[7,8],"t":[2000,1000],"w":[true,false]}}})");
    auto user = AppModel::EditUser();
    auto& contacts = user.Contacts();
    contacts.AddOrMoveContact(7, UserContactGroupId::Robbery);
    EXPECT_EQ(Interactions(), "1:8@1000 ");
    EXPECT_EQ(contacts.GetContact(7)->UserWon[0], true);
    contacts.AddOrMoveContact(7, UserContactGroupId::Attack);
    contacts.UndoAddOrMoveContact(7, UserContactGroupId::Robbery);
    EXPECT_EQ(contacts.GetContactGroup(ContactId(7, false)), UserContactGroupId::Robbery);

    const auto removed = contacts.RemoveContact(7);
    EXPECT_EQ(contacts.GetInteraction(7)->UserWon, true);
    EXPECT_EQ(Interactions(), "1:7@2000 1:8@1000 ");
    contacts.UndoRemove(removed);
    EXPECT_EQ(Interactions(), "1:8@1000 ");
    contacts.UndoAddOrMoveContact(7, std::nullopt);
    EXPECT_EQ(Interactions(), "1:7@2000 1:8@1000 ");
    EXPECT_FALSE(contacts.RemoveContact(99).Contact);
    EXPECT_EQ(ContactId(-3, true).Id, ContactId(3, true).Id);
}

TEST_F(ContactsTest, InteractionsPushOutTheOldest) {
    SignInWith(R"({"i":{"7":{"m":[7,8],"t":[2000,1000],"w":[null,null]}},"c":[{"i":9}]})");
    auto user = AppModel::EditUser();
    auto& contacts = user.Contacts();
    contacts.UpdateOnUnitSent(*Sent(R"({"o":5,"t":3,"sf":{},"pd":{"r":{"m":1}}})"));
    EXPECT_EQ(Interactions(), "7:7@2000 7:3@9000 ");
    contacts.UpdateOnUnitSent(*Sent(R"({"o":5,"t":3,"sf":{},"pt":{"o":5}})"));
    EXPECT_EQ(Interactions(), "7:7@2000 5:3@9000 ");
    contacts.UpdateOnUnitSent(*Sent(R"({"o":5,"t":9,"sf":{},"pt":{"o":5}})"));
    EXPECT_EQ(contacts.GetContact(9)->InteractionTypeId, UserContactInteractionTypeId::SentReinforcements);
    contacts.UpdateOnUnitSent(*Sent(R"({"o":5,"t":4,"sf":{},"pt":{"o":1}})"));
    contacts.UpdateOnUnitSent(*Sent(R"({"o":5,"t":5,"sf":{},"pt":{"o":5}})"));  // to what he has built on the map
    // Of places only towers and dynamic mines count, as far as they are known.
    contacts.UpdateOnUnitSent(*Sent(R"({"o":5,"t":-4,"sf":{},"pt":{"o":5}})"));
    EXPECT_EQ(Interactions(), "7:7@2000 5:3@9000 ");
    AppModel::LocationNotes().Update(JsonMain::FromJsonStr<LocationNote>(R"({"i":4,"t":{"l":1}})"));
    contacts.UpdateOnUnitSent(*Sent(R"({"o":5,"t":-4,"sf":{},"pt":{"o":5}})"));
    EXPECT_EQ(Interactions(), "7:7@2000 5:3@9000 5:-4@9000 ");
}

TEST_F(ContactsTest, WorkWithoutRoomAndWithoutData) {
    SignInWith("{}", R"({"e":true})");
    {
        auto user = AppModel::EditUser();
        user.Contacts().UpdateOnUnitSent(*Sent(R"({"o":5,"t":3,"sf":{},"pt":{"o":5}})"));
        user.Contacts().AddOrMoveContact(3, UserContactGroupId::Attack);
        EXPECT_TRUE(user.Contacts().RemoveContact(3).Contact);
    }
    AppModel::Reset();
    SignInWith(R"({"c":[{"i":9}]})", "{}");
    EXPECT_FALSE(AppModel::ReadUser().Contacts().GetContact(9));
    AppModel::Reset();
    SignInWith("null");  // the server has sent none yet
    AppModel::EditUser().Contacts().AddOrMoveContact(3, UserContactGroupId::Attack);
    EXPECT_TRUE(AppModel::ReadUser().Contacts().GetContact(3));
    AppModel::Reset();
    SignIn(R"({"ku":{}})");
    const auto user = AppModel::ReadUser();
    EXPECT_FALSE(user.Contacts().HasData());
    EXPECT_EQ(user.Contacts().CellsCount(), 0);
    EXPECT_FALSE(user.Contacts().GetInteraction(3));
}

}
}
