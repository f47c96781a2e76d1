/*
 * Checks how a full refresh from the server is merged into the signed-in player's data and which
 * events it raises. SignIn creates the state, Watch records the events by name, and Refresh or a
 * direct call brings new data for the tests to compare. Hobby and HobbyData form a small feature
 * that shows how a registered part receives its record, takes part in normalization and can make a
 * merge fail. Other tests cover the revision and the values that a refresh must leave alone.
 */
#include "base/Exception.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/MapWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/market/DailyRewardWrapper.h"
#include "model/market/SessionChestWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/messages/SocialInvitationNetworkId.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NEvent.h"
#include "model/player/Normalizer.h"
#include "model/player/UserAccount.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class UserGameDataTest : public PlayerFixture {
protected:
    // Looks up the data anew on each call, so a call after a refresh sees the merged state.
    static const UserGameData& Data() { return *AppModel::ReadUser().RawGameData(); }
};

TEST_F(UserGameDataTest, ARefreshMergesWhatItBrings) {
    SignIn(R"({"Revision": 1, "Account": {"Level": 5, "Experience": 10}, "MapPos": {"X": 3, "Y": 4}})");
    // Held to prove that the refresh updates this account object instead of replacing it.
    const auto account = Data().Account;
    const auto note = New<UserNote>();
    note->Id = 5;
    AppModel::UserNotes().Update(note);
    auto user = AppModel::EditUser();
    // The events are registered in another order than they are expected below, so the check covers
    // the order of the merge itself.
    Watch("experience", user.Experience().OnChanged);
    Watch("level", user.Experience().OnLevelChanged);
    Watch("map", user.Map().OnMapPosChanged);
    Watch("chest", user.SessionChest().ChestChanged);
    Watch("vip level", user.Vip().VipLevelChanged);
    Watch("vip state", user.Vip().VipActiveStateChanged);
    Watch("external", user.ExternalBuildings().OnChanged);

    user.UpdateOnFullUserRefresh(FromNames<UserGameData>(
        R"({"Revision":2,"Account":{"Level":7,"Experience":90},"MapPos":{"X":3,"Y":5},"UserSessionChestData":{}})"));
    // Only the account, the position and the chest are in the JSON. The VIP and building events
    // are raised even though it brings nothing for them.
    EXPECT_THAT(Raised(), ElementsAre("map", "experience", "level", "chest", "vip level", "vip state", "external"));
    EXPECT_EQ(Data().Account, account);
    EXPECT_EQ(Data().Revision, 2);
    EXPECT_EQ(account->Level, 7);
    // The level before the refresh stays readable, so listeners can compare 5 with 7.
    EXPECT_EQ(user.Experience().OldLevel, 5);
    // The refresh also writes the new level and position into the note with id 5.
    EXPECT_EQ(AppModel::UserNotes()[5]->Level, 7);
    EXPECT_EQ(AppModel::UserNotes()[5]->MapPos->Y, 5);
}

TEST_F(UserGameDataTest, WhatIsTheSameOrMissingChangesNothing) {
    SignIn(R"({"Revision": 1, "Account": {"Level": 5}, "MapPos": {"X": 3, "Y": 4}})");
    {
        // This guard closes at the end of the block, before the refreshes start.
        const auto user = AppModel::ReadUser();
        Watch("experience", user.Experience().OnChanged);
        Watch("map", user.Map().OnMapPosChanged);
    }
    Refresh(R"({"Revision": 2, "Account": {"Level": 5}, "MapPos": {"X": 3, "Y": 4}})");
    // This refresh has neither an account nor a position. The position is kept and the account
    // becomes null, and neither raises an event.
    Refresh(R"({"Revision": 3})");
    EXPECT_THAT(Raised(), IsEmpty());
    EXPECT_TRUE(Data().MapPos);
    EXPECT_FALSE(Data().Account);
}

class HobbyData : public Object {
    VANTREL_OBJECT(HobbyData)
    int32_t Level = 0;
};
VANTREL_TYPE(HobbyData, Object, FIELD(Level, "l"))

/// An example feature. One line registers it with its record. The state then notifies it of changes.
class Hobby : public Implements<FeatureWrapper, INormalizable> {
public:
    using Implements::Implements;
    const UserEvent<> OnChanged{"Hobby.OnChanged"};

    // Without a record the level is 0, so callers needn't check for null.
    int32_t Level() const { return GameData().Get<HobbyData>() ? GameData().Get<HobbyData>()->Level : 0; }
    Ref<INEvent> GetNextEvent(UserEditGuard&, DateTime time) override {
        // An event due exactly at the given time is already returned. Null means that nothing is
        // due yet.
        if (!LevelUpAt || *LevelUpAt > time) return nullptr;
        // Taking the time out with exchange clears it, so the next call returns null and the same
        // event isn't delivered twice. The level rises only when the event is run.
        return New<WrappedUserEvent>(*std::exchange(LevelUpAt, std::nullopt), nullptr,
                                     [this](UserEditGuard&) { ++GameData().Get<HobbyData>()->Level; });
    }
    void UpdateOnFullUserRefresh() override {
        // Lets a test break a refresh in the middle of the merge.
        if (Fails) throw InvalidOperationException("Hobby");
    }

    std::optional<DateTime> LevelUpAt;
    bool Fails = false;
};
// Ties the wrapper to its record, so that both Get<Hobby>() on a guard and Get<HobbyData>() on the
// game data find their part.
VANTREL_USER_PART(Hobby, HobbyData, "toy")

TEST_F(UserGameDataTest, AFeatureBringsItsRecordAndItsEvents) {
    SignIn(R"({"Revision": 1, "NormalizationTime": 1000, "HobbyData": {"Level": 2}})");
    const auto level = [] { return AppModel::ReadUser().Get<Hobby>().Level(); };
    EXPECT_EQ(level(), 2);
    Watch("hobby", AppModel::ReadUser().Get<Hobby>().OnChanged);
    // The feature's own code doesn't raise OnChanged. The merge does so when it brings a new
    // record.
    Refresh(R"({"Revision": 2, "NormalizationTime": 1000, "HobbyData": {"Level": 5}})");
    EXPECT_EQ(level(), 5);
    EXPECT_THAT(Raised(), ElementsAre("hobby"));

    auto user = AppModel::EditUser();
    user.Get<Hobby>().LevelUpAt = DateTime::FromUnixMilliseconds(3000);
    // The level-up is due at 3000, so normalizing to 2000 leaves level 5 and normalizing to 4000
    // raises it to 6.
    Normalizer::Normalize(user, DateTime::FromUnixMilliseconds(2000));
    EXPECT_EQ(user.Get<Hobby>().Level(), 5);
    Normalizer::Normalize(user, DateTime::FromUnixMilliseconds(4000));
    EXPECT_EQ(user.Get<Hobby>().Level(), 6);
    // The feature's record must survive writing and reading the whole game data, including the
    // level gained from the event.
    EXPECT_EQ(JsonMain::FromJsonStr<UserGameData>(JsonMain::ToJsonStr(user.RawGameData()))->Get<HobbyData>()->Level, 6);
}

TEST_F(UserGameDataTest, AFeatureThatIsntRegisteredSaysHowToDoIt) {
    class OtherHobby : public FeatureWrapper {};
    class OtherHobbyData : public Object {};
    SignIn(R"({"Revision": 1})");
    const auto user = AppModel::ReadUser();
    // Both lookups, by wrapper and by record, must name the macro in their message, since a
    // forgotten registration shows up only at run time.
    const auto namesMacro = testing::ThrowsMessage<InvalidOperationException>(testing::HasSubstr("VANTREL_USER_PART"));
    EXPECT_THAT([&] { user.Get<OtherHobby>(); }, namesMacro);
    EXPECT_THAT([&] { user.RawGameData()->Get<OtherHobbyData>(); }, namesMacro);
}

TEST_F(UserGameDataTest, AFailedMergeDoesntCountAsReceived) {
    SignIn(R"({"Revision": 1})");
    // The guard closes with this statement, but the flag stays on the feature object that the
    // refresh will use.
    AppModel::EditUser().Get<Hobby>().Fails = true;
    EXPECT_THROW(Refresh(R"({"Revision": 2})"), InvalidOperationException);
    // Revision 2 was received but its merge threw, so the state still reports 1.
    EXPECT_EQ(AppModel::ReadUser().Revision(), 1);
}

TEST_F(UserGameDataTest, WhatARefreshOverwritesIsTold) {
    SignIn(R"({"Revision": 1, "DailyRewardData": {}})");
    const auto held = Data().DailyRewardData;
    Watch("reward", AppModel::ReadUser().DailyReward().OnChanged);
    Refresh(R"({"Revision": 2, "DailyRewardData": {}})");
    // The event is raised although both records are empty: being received is enough here, and the
    // held object stays the same.
    EXPECT_THAT(Raised(), ElementsAre("reward"));
    EXPECT_EQ(Data().DailyRewardData, held);
}

TEST_F(UserGameDataTest, APartialRefreshTakesTheRevisionOnly) {
    SignIn(R"({"Revision": 1, "NormalizationTime": 1000})");
    const auto data = AppModel::EditUser().RawGameData();
    // The result is true with a time and false without one. The revision moves on in both cases,
    // to 7 and then to 8, while the held normalization time stays at 1000.
    EXPECT_TRUE(data->UpdateOnPartialUserRefresh(7, DateTime::FromUnixMilliseconds(9000)));
    EXPECT_FALSE(data->UpdateOnPartialUserRefresh(8, std::nullopt));
    EXPECT_EQ(data->Revision, 8);
    EXPECT_EQ(data->NormalizationTime.ToUnixMilliseconds(), 1000);
}

TEST_F(UserGameDataTest, WhatTheClientSetsItselfOutlivesARefresh) {
    SignIn(
        R"({"CommonData":{
                "SocialInvitationNetworkId":1,"LastJoinAcademyAskTime":5000,"JoinAcademyCompleted":true,
                "LastReturnDate":6000,"PlayedDays":1}})");
    Refresh(R"({"CommonData": {"SocialInvitationNetworkId": 2, "PlayedDays": 2}})");
    const auto& common = *Data().CommonData;
    EXPECT_EQ(common.SocialInvitationNetworkId, SocialInvitationNetworkId::Facebook);
    // The refresh brings none of these three values, and yet they stay set. PlayedDays, in
    // contrast, follows the server from 1 to 2.
    EXPECT_TRUE(common.LastJoinAcademyAskTime && common.JoinAcademyCompleted && common.LastReturnDate);
    EXPECT_EQ(common.PlayedDays, 2);
}

}
}
