/*
 * Checks what the creation of cyborgs changes in the player's data and which limits refuse it.
 * `Make` and `MakeFor` try a command through `ActionSteps` and return either the text of `State`
 * or the reason for the refusal. `Data` gives access to the player's own data, so changes made
 * through it remain in force for the later checks of the same test.
 */
#include "base/text/Format.h"
#include "extras/commands/CyborgCommands.h"
#include "model/army/Troops.h"
#include "model/army/TroopsWrapper.h"
#include "model/map/CyborgsWrapper.h"
#include "model/map/UserCyborgData.h"
#include "model/player/UserStatsData.h"
#include "support/ActionSteps.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// The player can create two cyborgs per day, one of them because of the laboratory (type 600). The players 7, 8 and 9
/// are friends. The player has already created a cyborg from player 7 before.
class CyborgTest : public PlayerFixture {
protected:
    CyborgTest() {
        Configure(
            R"("CyborgData":{"CyborgsCreatedDailyLimit":1,"CyborgsCreatedForOtherUsersDailyLimit":1,"CyborgsLimit":3},
               "SceneObjectTypes":[
                   {"Id":33,"TroopsInfo":{"LevelInfos":[{}]}},
                   {"Id":600,"BuildingInfo":{"LevelInfos":[{"CyborgsPerDay":1}]}}])");
        SignIn(
            R"({"KnownUsersData":{"FriendUserIds":[7,8,9]},"CommonData":{},"StatsData":{},"TroopsData":{"Troops":{}},
                "UserCyborgData":{"MadeCyborgFromUserIds":[7]},
                "Sector":{"SectorScene":{"SceneObjects":[
                    {"Id":1,"TypeId":600,"BuildingInfo":{},"ConstructionInfo":{"Level":1}}]}}})");
    }

    static String State() {
        const auto user = AppModel::ReadUser();
        const auto& cyborgs = user.Cyborgs();
        const auto text = [](const List<int64_t>& ids) {
            // An empty list gives an empty text, hence the "of ," and "for ," in the expected
            // results.
            return String::Join(",", ids.Select([](int64_t id) { return Format("{0}", id); }));
        };
        return Format("{0} troops, of {1}, {2} today, ever of {3}; today for {4}, ever for {5}",
                      user.Troops().TroopsCount(), text(cyborgs.CyborgUserIds()), cyborgs.TodayCyborgsCreatedByMe(),
                      text(cyborgs.MadeCyborgFromUserIds()), text(cyborgs.TodayCyborgsCreatedForUserIds()),
                      text(cyborgs.MadeCyborgForUserIds()));
    }
    static String Make(int64_t id) { return New<ActionSteps<CreateCyborgCmd>>(id, false)->Try(&State); }
    static String MakeFor(int64_t id) { return New<ActionSteps<CreateCyborgForUserCmd>>(id)->Try(&State, false); }
    static UserCyborgData& Data() { return AppModel::EditUser().Cyborgs().CyborgData(); }
};

TEST_F(CyborgTest, AreMadeOfFriends) {
    EXPECT_EQ(Make(7), "1 troops, of 7, 1 today, ever of 7; today for , ever for ");
    // The try with 7 has left nothing behind: there is one troop, made of 8 only. The 7 in "ever
    // of" comes from the data at sign-in.
    EXPECT_EQ(Make(8), "1 troops, of 8, 1 today, ever of 7,8; today for , ever for ");
    // A cyborg for somebody else changes only the two lists at the end, not the player's own
    // troops or count.
    EXPECT_EQ(MakeFor(8), "0 troops, of , 0 today, ever of 7; today for 8, ever for 8");
}

TEST_F(CyborgTest, HaveTheirLimits) {
    EXPECT_EQ(Make(6), "User should be friend to create cyborgs");
    EXPECT_EQ(MakeFor(6), "User should be friend to create cyborg for him");
    // Two cyborgs are below the limit of three, so only the repeated 7 stands in the way.
    Data().CyborgUserIds = {7, 8};
    EXPECT_EQ(Make(7), "Cyborg is already created from this user");
    // Now 7 is not in the list, but its three entries reach the limit.
    Data().CyborgUserIds = {1, 2, 3};
    EXPECT_EQ(Make(7), "Cyborgs limit reached");
    // The list is still full, so the new message shows that the daily limit, 1 + 1 = 2, is checked
    // before the total.
    Data().TodayCyborgsCreatedByMe = 2;
    EXPECT_EQ(Make(7), "Cyborgs created daily limit reached");
    // One entry is enough here, as the laboratory doesn't raise the limit for other users.
    Data().TodayCyborgsCreatedForUserIds = {7};
    EXPECT_EQ(MakeFor(7), "Cyborgs created for other users daily limit reached");
}

}
}
