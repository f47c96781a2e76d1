#include "model/player/UserGameData.h"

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
#include "model/player/UserAccount.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserPart.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class UserGameDataTest : public PlayerFixture {
protected:
    static const UserGameData& Data() { return *AppModel::ReadUserOrUseCurrent().RawGameData(); }
};

TEST_F(UserGameDataTest, ARefreshMergesWhatItBrings) {
    SignIn(R"({"r": 1, "a": {"l": 5, "x": 10}, "map": {"x": 3, "y": 4}})");
    const auto account = Data().Account;
    const auto note = New<UserNote>();
    note->Id = 5;
    AppModel::UserNotes().Update(note);
    auto user = AppModel::EditUser();
    Watch("experience", user.Experience().OnChanged);
    Watch("level", user.Experience().OnLevelChanged);
    Watch("map", user.Map().OnMapPosChanged);
    Watch("chest", user.SessionChest().ChestChanged);
    Watch("vip level", user.Vip().VipLevelChanged);
    Watch("vip state", user.Vip().VipActiveStateChanged);
    Watch("external", user.ExternalBuildings().OnChanged);

    user.UpdateOnFullUserRefresh(
        JsonMain::FromJsonStr<UserGameData>(R"({"r": 2, "a": {"l": 7, "x": 90}, "map": {"x": 3, "y": 5}, "ch": {}})"));
    EXPECT_THAT(Raised(), ElementsAre("map", "experience", "level", "chest", "vip level", "vip state", "external"));
    EXPECT_EQ(Data().Account, account);
    EXPECT_EQ(Data().Revision, 2);
    EXPECT_EQ(account->Level, 7);
    EXPECT_EQ(user.Experience().OldLevel, 5);
    EXPECT_EQ(AppModel::UserNotes()[5]->Level, 7);
    EXPECT_EQ(AppModel::UserNotes()[5]->MapPos->Y, 5);
}

TEST_F(UserGameDataTest, WhatIsTheSameOrMissingChangesNothing) {
    SignIn(R"({"r": 1, "a": {"l": 5}, "map": {"x": 3, "y": 4}})");
    {
        const auto user = AppModel::ReadUser();
        Watch("experience", user.Experience().OnChanged);
        Watch("map", user.Map().OnMapPosChanged);
    }
    Refresh(R"({"r": 2, "a": {"l": 5}, "map": {"x": 3, "y": 4}})");
    Refresh(R"({"r": 3})");
    EXPECT_THAT(Raised(), IsEmpty());
    EXPECT_TRUE(Data().MapPos);
    EXPECT_FALSE(Data().Account);
}

/// A feature comes into the state by one line, and is told what happens to it.
class Hobby : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    void UpdateOnFullUserRefresh() override {
        ++Refreshes;
        if (Fails) throw InvalidOperationException("Hobby");
    }
    int Refreshes = 0;
    bool Fails = false;
};
VANTREL_USER_PART(Hobby)

TEST_F(UserGameDataTest, AFailedMergeDoesntCountAsReceived) {
    SignIn(R"({"r": 1})");
    Refresh(R"({"r": 2})");
    AppModel::EditUser().Get<Hobby>().Fails = true;
    EXPECT_THROW(Refresh(R"({"r": 3})"), InvalidOperationException);
    const auto user = AppModel::ReadUser();
    EXPECT_EQ(user.Get<Hobby>().Refreshes, 2);
    EXPECT_EQ(user.Revision(), 2);
}

TEST_F(UserGameDataTest, WhatARefreshOverwritesIsTold) {
    SignIn(R"({"r": 1, "ar": {}})");
    const auto held = Data().DailyRewardData;
    Watch("reward", AppModel::ReadUser().DailyReward().OnChanged);
    Refresh(R"({"r": 2, "ar": {}})");
    EXPECT_THAT(Raised(), ElementsAre("reward"));
    EXPECT_EQ(Data().DailyRewardData, held);
}

TEST_F(UserGameDataTest, APartialRefreshTakesTheRevisionOnly) {
    SignIn(R"({"r": 1, "t": 1000})");
    const auto data = AppModel::EditUser().RawGameData();
    EXPECT_TRUE(data->UpdateOnPartialUserRefresh(7, DateTime::FromUnixMilliseconds(9000)));
    EXPECT_FALSE(data->UpdateOnPartialUserRefresh(8, std::nullopt));
    EXPECT_EQ(data->Revision, 8);
    EXPECT_EQ(data->NormalizationTime.ToUnixMilliseconds(), 1000);
}

TEST_F(UserGameDataTest, WhatTheClientSetsItselfOutlivesARefresh) {
    SignIn(R"({"cd": {"cn": 1, "ja": 5000, "jc": true, "lr2": 6000, "d": 1}})");
    Refresh(R"({"cd": {"cn": 2, "d": 2}})");
    const auto& common = *Data().CommonData;
    EXPECT_EQ(common.SocialInvitationNetworkId, SocialInvitationNetworkId::Facebook);
    EXPECT_TRUE(common.LastJoinAcademyAskTime && common.JoinAcademyCompleted && common.LastReturnDate);
    EXPECT_EQ(common.PlayedDays, 2);
}

}
}
