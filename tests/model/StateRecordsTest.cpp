#include "base/Exception.h"
#include "model/alliance/AllianceChatWrapper.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceMissionData.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceUserTroopsStats.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/heroes/UserMonstersData.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/market/UserBluelightData.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionOfferData.h"
#include "model/market/UserPromotionOfferExtensions.h"
#include "model/market/UserSubscriptionData.h"
#include "model/player/UpdatableUtils.h"
#include "model/quests/BonusScale.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/UserQuestData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "net/ServerTimeManager.h"
#include "services/settings/SettingsManager.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

template <class T>
Ref<T> Read(const char* json) {
    return JsonMain::FromJsonStr<T>(String(json));
}
template <class T>
std::string Write(const Ref<T>& record) {
    return std::string(JsonMain::ToJsonStr(record));
}

class StateRecordsTest : public PlayerFixture {
protected:
    StateRecordsTest() { SignIn("{}"); }

    /// Merges what a server would send, and tells the watched events that this raises.
    template <class T>
    std::string Merge(Ref<T>& held, const char* received) {
        Raised();
        {
            auto user = AppModel::EditUser();
            UpdatableUtils::Update(user, held, Read<T>(received));
        }
        std::string events;
        for (const auto& event : Raised()) events += event + ' ';
        return events;
    }
};

TEST_F(StateRecordsTest, MembersKeepWhatOnlyTheClientKnows) {
    Watch("members", AppModel::EditUser().Alliance().Membership().MembersChanged);
    auto data = Read<AllianceMembershipData>(R"({"m":[{"u":1,"r":10},{"u":2,"r":80}],"l":20})");
    const auto first = data->Members.Get(1);
    first->UserTroopsStats = New<AllianceUserTroopsStats>();

    EXPECT_EQ(Merge(data, R"({"l":30})"), "members ");
    EXPECT_EQ(data->Members.Count(), 2);
    EXPECT_EQ(data->MembersLimit, 30);

    Merge(data, R"({"m":[{"u":3},{"u":1,"r":20,"l":86400000}]})");
    EXPECT_EQ(data->Members.Get(1), first);
    EXPECT_EQ(first->RankId, AllianceMemberRankId(20));
    EXPECT_TRUE(first->LastVisitDate && first->UserTroopsStats);
    EXPECT_EQ(data->Members[1]->UserId, 3);
    EXPECT_FALSE(data->Members.Get(2));

    Merge(data, R"({"m":[]})");
    EXPECT_EQ(data->Members.Count(), 0);
}

TEST_F(StateRecordsTest, AnAllianceKeepsItsJointAttacks) {
    const auto& alliance = AppModel::EditUser().Alliance();
    Watch("rooms", alliance.Chat().OnRoomsChanged);
    Watch("alliance", alliance.OnChanged);
    Watch("mission", alliance.Missions().OnMissionChanged);
    auto data =
        Read<AllianceGameData>(R"({"r":1,"sa":{"r":5},"p":{"p":{"20":4}},"k":{"m":[{"i":1,"a":5},{"i":2,"a":5}]}})");
    data->MissionData->Cache();
    EXPECT_EQ(Merge(data, R"({"r":2,"sa":{"r":6},"k":{"m":[{"i":2,"a":9},{"i":3}]}})"), "mission rooms alliance ");
    EXPECT_EQ(data->Revision, 2);
    EXPECT_EQ(data->CooperativeAttackData->Revision, 5);
    EXPECT_FALSE(data->PermissionData);
    EXPECT_FALSE(data->MissionData->MissionsById.ContainsKey(1));
    EXPECT_TRUE(data->MissionData->MissionsById.ContainsKey(3));
}

TEST_F(StateRecordsTest, EffectsAreKnownByTheirActiveState) {
    Watch("effects", AppModel::EditUser().Effect().OnEffectsChanged);
    auto data = Read<EffectData>(R"({"s":[{"t":1,"a":{"i":7}},{"t":2,"i":5}],"n":3})");
    const auto first = data->EffectItems[0];
    EXPECT_EQ(Merge(data, R"({"s":[{"t":1,"a":{"i":7,"v":10}},{"t":2,"i":5}],"n":4})"), "");
    EXPECT_EQ(data->EffectItems[0], first);
    EXPECT_EQ(first->ActiveState->Power, 10);
    EXPECT_EQ(data->NextObjectId, 4);
    EXPECT_EQ(Merge(data, R"({"s":[{"t":1,"a":{"i":8}},{"t":2}]})"), "effects ");
    EXPECT_NE(data->EffectItems[0], first);
    EXPECT_EQ(data->EffectItems.Count(), 2);
}

TEST_F(StateRecordsTest, GeneralsTellTheLevelBefore) {
    Watch("generals", AppModel::EditUser().Generals().OnChanged);
    Watch("monsters", AppModel::EditUser().Generals().Monsters().OnChanged);
    auto data = Read<UserGeneralsData>(R"({"s":10,"g":[{"i":1,"l":4,"x":1.5},{"i":2,"l":1}]})");
    const auto first = data->GeneralCollection[0];
    EXPECT_EQ(first->OldLevel(), 4);
    EXPECT_EQ(Merge(data, R"({"s":11,"g":[{"i":1,"l":4,"x":2,"d":5000},{"i":2,"l":1}]})"), "");
    EXPECT_TRUE(first->IsDead());
    EXPECT_EQ(Merge(data, R"({"g":[{"i":1,"l":6},{"i":2,"l":1}]})"), "generals ");
    EXPECT_EQ(first->OldLevel(), 4);
    EXPECT_EQ(first->Level, 6);
    EXPECT_EQ(Merge(data, R"({"s":12})"), "");
    EXPECT_EQ(data->GeneralCollection.Count(), 2);
    EXPECT_EQ(Merge(data, R"({"g":[{"i":2,"l":1}]})"), "generals ");

    auto monsters = Read<UserMonstersData>(R"({"m":[{"i":1,"h":50}],"e":10})");
    EXPECT_EQ(Merge(monsters, R"({"m":[{"i":1,"h":50}],"e":9})"), "");
    EXPECT_EQ(Merge(monsters, R"({"m":[{"i":1,"h":40}],"e":9})"), "monsters ");
    EXPECT_EQ(monsters->EnergyPoints, 9);
}

TEST_F(StateRecordsTest, PurchasesAreCountedByTheClient) {
    Configure(R"("sot":[])");
    auto data = Read<UserBlackMarketData>(R"({"c":{"300":2},"pt":{"0":1},"bmi":{"300":{"c":2},"301":{"c":1}}})");
    const auto box = data->BoxesItems[300];
    Merge(data, R"({"c":{"300":0},"bmi":{"300":{"c":5}}})");
    EXPECT_EQ(data->PurchaseCountById[300], 2);
    EXPECT_FALSE(data->CountByBlackMarketPackType);
    EXPECT_EQ(data->BoxesItems[300], box);
    EXPECT_EQ(box->Count, 5);
    EXPECT_EQ(data->BoxesItems.Count(), 1);
}

TEST_F(StateRecordsTest, SubscriptionsAndLightsTellWhatChanged) {
    const auto& subscriptions = AppModel::EditUser().Subscriptions();
    Watch("status", subscriptions.OnStatusChanged);
    Watch("changed", subscriptions.OnChanged);
    auto subscription = Read<UserSubscriptionData>("{}");
    EXPECT_EQ(Merge(subscription, R"({"s":{"i":1,"a":true}})"), "status changed ");
    EXPECT_EQ(Merge(subscription, R"({"s":{"i":2,"a":true}})"), "changed ");
    EXPECT_EQ(Merge(subscription, R"({"s":{"i":2}})"), "status changed ");

    Watch("opened", AppModel::EditUser().Bluelight().OnOpened);
    Watch("light", AppModel::EditUser().Bluelight().OnChanged);
    auto lights = Read<UserBluelightData>("{}");
    EXPECT_EQ(Merge(lights, R"({"d":{"7":{"i":7,"pc":1}}})"), "opened ");
    EXPECT_EQ(Merge(lights, R"({"d":{"7":{"i":7,"pc":1,"ob":[12000]}}})"), "");
    EXPECT_EQ(lights->BluelightByEventIds[7]->ObtainedBonusIds.Count(), 1);
    EXPECT_EQ(Merge(lights, R"({"d":{"7":{"i":7,"pc":2}}})"), "light ");
}

TEST_F(StateRecordsTest, OffersReadTheirSettingsAgain) {
    auto data = Read<UserPromotionOfferData>(R"({"e":[{"i":1,"isj":"{\"t\":5}","r":{"t":4}}],"c":{"5":[3]}})");
    const auto offer = data->PromotionOffers[0];
    const auto trigger = offer->TriggerData;
    EXPECT_EQ(offer->InterfaceSettings()->TitleId, 5);
    EXPECT_EQ(offer->InterfaceSettings()->Position, 10);
    Merge(data, R"({"e":[{"i":1,"isj":"{\"t\":6,\"p\":2}","r":{"t":5}},{"i":2}]})");
    EXPECT_EQ(offer->InterfaceSettings()->TitleId, 6);
    EXPECT_EQ(offer->InterfaceSettings()->Position, 2);
    EXPECT_EQ(offer->TriggerData, trigger);
    EXPECT_FALSE(data->PromotionOffers[1]->InterfaceSettings());
    EXPECT_TRUE(data->CompletedOffersByTypeId);
}

TEST_F(StateRecordsTest, OffersEndBeforeTheServerEndsThem) {
    SignInResultDto result;
    result.SignInParameters = {"additional_payment_minutes:15"};
    AppModel::Settings().SetFeatures(New<FeatureSettings>(result));
    const auto start = DateTime::FromUnixMilliseconds(0);
    const auto offer =
        Read<UserPromotionOffer>(R"({"s":6,"g":0,"v":3600000,"isj":"{\"n\":true,\"nd\":2,\"hs\":true}"})");
    const auto isActiveAfter = [&](double minutes) {
        AppModel::ServerTime().SetUtcNow(start.AddMinutes(minutes));
        return offer->IsActive();
    };
    EXPECT_TRUE(isActiveAfter(44));
    EXPECT_FALSE(isActiveAfter(46));
    offer->ValidTill = std::nullopt;
    EXPECT_TRUE(isActiveAfter(1e6));

    using Rules = UserPromotionOfferExtensions;
    EXPECT_FALSE(Rules::GetSpecialIndicatorValidTillTime(*offer));
    offer->StateId = PromotionOfferStateId::New;
    EXPECT_EQ(Rules::GetSpecialIndicatorValidTillTime(*offer), start.AddHours(2));
    EXPECT_FALSE(Rules::ShowSpecialIndicator(*offer));
    EXPECT_FALSE(Rules::ShowCounterIndicator(*offer));
    EXPECT_EQ(Rules::GetTabIndex(*offer), 1);
    offer->StateId = PromotionOfferStateId::Closed;
    EXPECT_FALSE(isActiveAfter(0));
}

TEST_F(StateRecordsTest, OpenQuestsKeepTheirIdentity) {
    Watch("states", AppModel::EditUser().Quests().StatesChanged);
    Watch("state", AppModel::EditUser().Quests().QuestStateChanged);
    auto data = Read<UserQuestData>(R"({"q":[{"l":1,"s":5,"ci":3},{"l":2,"s":5}]})");
    data->Cache();
    EXPECT_FALSE(data->OpenedStates);
    const auto first = data->OpenedStateById[1];
    first->Attempts = 2;
    EXPECT_EQ(Merge(data, R"({"q":[{"l":1,"s":5,"ci":4,"w":true},{"l":3}]})"), "states ");
    EXPECT_EQ(data->OpenedStateById[1], first);
    EXPECT_TRUE(first->IsWindowOpened);
    EXPECT_EQ(first->ColorIndex, 3);
    EXPECT_EQ(first->Attempts, 2);
    Merge(data, R"({"q":[{"l":1,"s":5,"d":86400000}]})");  // that of the next day
    EXPECT_EQ(first->Attempts, 0);
    EXPECT_FALSE(data->OpenedStateById.ContainsKey(2));
    EXPECT_EQ(Merge(data, R"({"q":[{"l":1,"s":9}]})"), "state states ");
    Merge(data, R"({"q":[{"l":1},{"l":1}]})");  // a server's mistake
    EXPECT_EQ(data->OpenedStateById.Count(), 1);
}

TEST(StateRecords, TravelWithoutLoss) {
    const char* quest = R"({"l":5,"bcp":{"s":{"100":1.5}},"apc":[{"x":1,"y":50,"s":{"10":2}}],)"
                        R"("ubs":[{"s":{"1":[{"e":7}]}}],"srv":[{"p":{"3":{"s":{"1":[{"e":8}]}}}}]})";
    const auto read = Read<Quest>(quest);
    double coefficient = 0;
    EXPECT_TRUE(read->TournamentPointsToBonusCoeff->TryGetPrev(150, coefficient));
    EXPECT_EQ(coefficient, 1.5);
    EXPECT_EQ(read->TournamentAlliancePointsToBonusCoeff[0]->AllianceMembersCountMax, 50);
    const auto again = JsonMain::FromJsonStr<Quest>(JsonMain::ToJsonStr(read));
    EXPECT_EQ(again->TournamentUserPointsBonuses[0]->Items[1].Count(), 1);
    EXPECT_EQ(Write(again), Write(read));

    const auto general = Write(Read<UserGeneralInfo>(R"({"i":1,"t":1001,"s":{"1":2},"x":3.5,"d":5000})"));
    for (const char* part : {R"("t":1001)", R"("s":{"1":2})", R"("x":3.5)", R"("d":5000)"})
        EXPECT_NE(general.find(part), std::string::npos) << general;
}

TEST(StateRecords, PeriodicQuestsTellWhatTheyAre) {
    EXPECT_EQ(Read<PeriodicQuestData>(R"({"p":300001,"pz":{"e":5,"r":{"m":2}}})")->ToString(),
              "PrototypeId:TrainTroops Res: GM:0, M:2, U:0, T:0, CI:0, Ex:5, \t Filter:null");
}

}
}
