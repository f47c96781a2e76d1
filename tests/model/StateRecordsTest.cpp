/*
 * Merges later server data into player state records and checks which fields, objects and lookups
 * survive, and which events come out. A fixture test reads a first record from JSON, usually
 * subscribes with Watch, and then passes a second JSON to Merge, which returns the names of the
 * raised events in order. References taken before a merge show whether an element was updated in
 * place or replaced. Watch has to come before the merge it observes. The last two tests need no
 * signed-in user: they check writing, rereading and printing.
 */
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
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

// T appears only in the return type, so callers have to name it, as in Read<Quest>(json).
template <class T>
Ref<T> Read(const char* json) {
    return FromNames<T>(json);
}
// Copies the text into a std::string, so that it can be compared by content and searched with
// find.
template <class T>
std::string Write(const Ref<T>& record) {
    return std::string(ToNames(record));
}

class StateRecordsTest : public PlayerFixture {
protected:
    // Signs in with an empty JSON object, so the tests begin with a user that AppModel::EditUser()
    // can hand out.
    StateRecordsTest() { SignIn("{}"); }

    /// Merges data from the server into a record. Returns the watched events that this raises.
    template <class T>
    std::string Merge(Ref<T>& held, const char* received) {
        // Discards what earlier steps raised, so the result covers this merge alone.
        Raised();
        {
            // The inner block ends the life of `user` before the events are collected below, so
            // events raised when the edit ends are counted too.
            auto user = AppModel::EditUser();
            // `held` refers to the caller's own Ref, so the caller sees the outcome whether the
            // record is filled in or replaced.
            UpdatableUtils::Update(user, held, Read<T>(received));
        }
        std::string events;
        // A space follows each name, which is why expectations end in one, as in "status changed
        // ". An empty result means that no watched event was raised. The comparison also fixes the
        // order of the events.
        for (const auto& event : Raised()) events += event + ' ';
        return events;
    }
};

// Members are matched by UserId. An absent list leaves the held members alone, while an empty list
// removes them.
TEST_F(StateRecordsTest, MembersKeepWhatOnlyTheClientKnows) {
    Watch("members", AppModel::EditUser().Alliance().Membership().MembersChanged);
    auto data = Read<AllianceMembershipData>(
        R"({"Members":[{"UserId":1,"RankId":10},{"UserId":2,"RankId":80}],"MembersLimit":20})");
    const auto first = data->Members.Get(1);
    // The JSON in this test never carries UserTroopsStats, so finding it after a merge proves that
    // the member object was kept.
    first->UserTroopsStats = New<AllianceUserTroopsStats>();

    // Only the limit arrives here. Both members stay, yet MembersChanged is still raised.
    EXPECT_EQ(Merge(data, R"({"MembersLimit":30})"), "members ");
    EXPECT_EQ(data->Members.Count(), 2);
    EXPECT_EQ(data->MembersLimit, 30);

    // User 1 is known and gets the new rank and visit date, user 3 is added, and user 2 is dropped
    // because the received list does not name it.
    Merge(data, R"({"Members":[{"UserId":3},{"UserId":1,"RankId":20,"LastVisitDate":86400000}]})");
    EXPECT_EQ(data->Members.Get(1), first);
    EXPECT_EQ(first->RankId, AllianceMemberRankId(20));
    EXPECT_TRUE(first->LastVisitDate && first->UserTroopsStats);
    // Get looks up by UserId, but the index is a position. User 3 comes first in the received list
    // and still lands at position 1, because the kept user 1 holds position 0.
    EXPECT_EQ(data->Members[1]->UserId, 3);
    EXPECT_FALSE(data->Members.Get(2));

    Merge(data, R"({"Members":[]})");
    EXPECT_EQ(data->Members.Count(), 0);
}

// The parts of an alliance follow different rules in one merge: the joint attacks stay as held,
// absent permissions are cleared and the missions follow the received list.
TEST_F(StateRecordsTest, AnAllianceKeepsItsJointAttacks) {
    const auto& alliance = AppModel::EditUser().Alliance();
    Watch("rooms", alliance.Chat().OnRoomsChanged);
    Watch("alliance", alliance.OnChanged);
    Watch("mission", alliance.Missions().OnMissionChanged);
    auto data = Read<AllianceGameData>(
        R"({"Revision":1,"CooperativeAttackData":{"Revision":5},"PermissionData":{"PermissionByRank":{"20":4}},
            "MissionData":{"Missions":[{"Id":1,"MissionState":5},{"Id":2,"MissionState":5}]}})");
    // Prepares the held missions before the merge. Cache() is not called again, so the merge
    // itself has to bring MissionsById up to date for the checks below.
    data->MissionData->Cache();
    EXPECT_EQ(
        Merge(
            data,
            R"({"Revision":2,"CooperativeAttackData":{"Revision":6},
                "MissionData":{"Missions":[{"Id":2,"MissionState":9},{"Id":3}]}})"),
        "mission rooms alliance ");
    EXPECT_EQ(data->Revision, 2);
    // The received revision 6 is not taken over; the held joint attack data stays at 5.
    EXPECT_EQ(data->CooperativeAttackData->Revision, 5);
    // PermissionData is absent from the second JSON and becomes null, unlike an absent member
    // list, which is kept.
    EXPECT_FALSE(data->PermissionData);
    EXPECT_FALSE(data->MissionData->MissionsById.ContainsKey(1));
    EXPECT_TRUE(data->MissionData->MissionsById.ContainsKey(3));
}

// An effect keeps its object as long as the Id of its ActiveState stays the same. OnEffectsChanged
// reports a change in the set of effects, not new values inside one.
TEST_F(StateRecordsTest, EffectsAreKnownByTheirActiveState) {
    Watch("effects", AppModel::EditUser().Effect().OnEffectsChanged);
    auto data = Read<EffectData>(
        R"({"EffectItems":[{"TypeId":1,"ActiveState":{"Id":7}},{"TypeId":2,"SourceItemId":5}],"NextObjectId":3})");
    const auto first = data->EffectItems[0];
    EXPECT_EQ(
        Merge(
            data,
            R"({"EffectItems":[{"TypeId":1,"ActiveState":{"Id":7,"Power":10}},{"TypeId":2,"SourceItemId":5}],
                "NextObjectId":4})"),
        "");
    // Id 7 is unchanged, so the same object takes Power 10, and NextObjectId moves from 3 to 4
    // without an event.
    EXPECT_EQ(data->EffectItems[0], first);
    EXPECT_EQ(first->ActiveState->Power, 10);
    EXPECT_EQ(data->NextObjectId, 4);
    // The TypeId is still 1, but ActiveState has Id 8 instead of 7, so this counts as another
    // effect: a new object and an event.
    EXPECT_EQ(Merge(data, R"({"EffectItems":[{"TypeId":1,"ActiveState":{"Id":8}},{"TypeId":2}]})"), "effects ");
    EXPECT_NE(data->EffectItems[0], first);
    EXPECT_EQ(data->EffectItems.Count(), 2);
}

// OnChanged is raised when a level changes or a general leaves the list. Experience, DeadUntil and
// CollectionSize are updated silently.
TEST_F(StateRecordsTest, GeneralsTellTheLevelBefore) {
    Watch("generals", AppModel::EditUser().Generals().OnChanged);
    Watch("monsters", AppModel::EditUser().Generals().Monsters().OnChanged);
    auto data = Read<UserGeneralsData>(
        R"({"CollectionSize":10,"GeneralCollection":[{"Id":1,"Level":4,"Experience":1.5},{"Id":2,"Level":1}]})");
    const auto first = data->GeneralCollection[0];
    // Before any merge the old level equals the level that was read.
    EXPECT_EQ(first->OldLevel(), 4);
    EXPECT_EQ(
        Merge(
            data,
            R"({"CollectionSize":11,
                "GeneralCollection":[{"Id":1,"Level":4,"Experience":2,"DeadUntil":5000},{"Id":2,"Level":1}]})"),
        "");
    // The merge raised nothing, but DeadUntil still reached the general object held from before.
    EXPECT_TRUE(first->IsDead());
    // Level goes from 4 to 6. The object is kept, and OldLevel() still answers 4, so both sides of
    // the change can be read.
    EXPECT_EQ(Merge(data, R"({"GeneralCollection":[{"Id":1,"Level":6},{"Id":2,"Level":1}]})"), "generals ");
    EXPECT_EQ(first->OldLevel(), 4);
    EXPECT_EQ(first->Level, 6);
    // Without a GeneralCollection both generals stay, and a new size alone raises nothing.
    EXPECT_EQ(Merge(data, R"({"CollectionSize":12})"), "");
    EXPECT_EQ(data->GeneralCollection.Count(), 2);
    // General 1 is no longer listed. The level of general 2 is unchanged, so the removal is what
    // raises the event.
    EXPECT_EQ(Merge(data, R"({"GeneralCollection":[{"Id":2,"Level":1}]})"), "generals ");

    auto monsters = Read<UserMonstersData>(R"({"Monsters":[{"Id":1,"HpLeft":50}],"EnergyPoints":10})");
    // Energy falls from 10 to 9 without an event; only the fall of HpLeft from 50 to 40 in the
    // next merge raises one.
    EXPECT_EQ(Merge(monsters, R"({"Monsters":[{"Id":1,"HpLeft":50}],"EnergyPoints":9})"), "");
    EXPECT_EQ(Merge(monsters, R"({"Monsters":[{"Id":1,"HpLeft":40}],"EnergyPoints":9})"), "monsters ");
    EXPECT_EQ(monsters->EnergyPoints, 9);
}

// The held purchase counts win over the received ones, while boxes follow the server and keep
// their objects.
TEST_F(StateRecordsTest, PurchasesAreCountedByTheClient) {
    Configure(R"("SceneObjectTypes":[])");
    auto data = Read<UserBlackMarketData>(
        R"({"PurchaseCountById":{"300":2},"CountByBlackMarketPackType":{"0":1},
            "BoxesItems":{"300":{"Count":2},"301":{"Count":1}}})");
    const auto box = data->BoxesItems[300];
    Merge(data, R"({"PurchaseCountById":{"300":0},"BoxesItems":{"300":{"Count":5}}})");
    // The server sends 0 for item 300, but the client's count of 2 stays.
    EXPECT_EQ(data->PurchaseCountById[300], 2);
    // This count is absent from the second JSON and is cleared, in contrast to PurchaseCountById.
    EXPECT_FALSE(data->CountByBlackMarketPackType);
    EXPECT_EQ(data->BoxesItems[300], box);
    EXPECT_EQ(box->Count, 5);
    // Box 300 is updated in place from 2 to 5, and box 301 goes because it was not received.
    EXPECT_EQ(data->BoxesItems.Count(), 1);
}

// OnStatusChanged is raised only when the subscription turns active or inactive; OnChanged also
// reports a switch to another subscription. A light has separate events for its first appearance
// and for later progress.
TEST_F(StateRecordsTest, SubscriptionsAndLightsTellWhatChanged) {
    const auto& subscriptions = AppModel::EditUser().Subscriptions();
    Watch("status", subscriptions.OnStatusChanged);
    Watch("changed", subscriptions.OnChanged);
    auto subscription = Read<UserSubscriptionData>("{}");
    EXPECT_EQ(Merge(subscription, R"({"CurrentSubscription":{"SubscriptionId":1,"IsActive":true}})"),
              "status changed ");
    // Subscription 2 replaces 1 and both are active, so the status event is not raised.
    EXPECT_EQ(Merge(subscription, R"({"CurrentSubscription":{"SubscriptionId":2,"IsActive":true}})"), "changed ");
    // An absent IsActive reads as false, so the status flips although the SubscriptionId stays 2.
    EXPECT_EQ(Merge(subscription, R"({"CurrentSubscription":{"SubscriptionId":2}})"), "status changed ");

    Watch("opened", AppModel::EditUser().Bluelight().OnOpened);
    Watch("light", AppModel::EditUser().Bluelight().OnChanged);
    auto lights = Read<UserBluelightData>("{}");
    // A light that was not held before raises only OnOpened, not OnChanged.
    EXPECT_EQ(Merge(lights, R"({"BluelightByEventIds":{"7":{"EventId":7,"Points":1}}})"), "opened ");
    // The points are still 1, so the new bonus id is stored without an event.
    EXPECT_EQ(Merge(lights, R"({"BluelightByEventIds":{"7":{"EventId":7,"Points":1,"ObtainedBonusIds":[12000]}}})"),
              "");
    EXPECT_EQ(lights->BluelightByEventIds[7]->ObtainedBonusIds.Count(), 1);
    EXPECT_EQ(Merge(lights, R"({"BluelightByEventIds":{"7":{"EventId":7,"Points":35.9,"PointsRequired":120}}})"),
              "light ");
    // 120 - 35.9 leaves 84.1, and 85 is expected: a point that is only partly earned still counts
    // as needed.
    EXPECT_EQ(BluelightWrapper::GetPointsToNextStep(lights->BluelightByEventIds[7]), 85);
}

// Interface settings arrive as JSON text inside a string and are read through InterfaceSettings().
// A merge with new text has to replace the settings read from the old text.
TEST_F(StateRecordsTest, OffersReadTheirSettingsAgain) {
    auto data = Read<UserPromotionOfferData>(
        R"({"PromotionOffers":[{"OfferId":1,"_interfaceSettingsJson":"{\"t\":5}","TriggerData":{"TriggerEventType":4}}],
            "CompletedOffersByTypeId":{"5":[3]}})");
    const auto offer = data->PromotionOffers[0];
    const auto trigger = offer->TriggerData;
    // Reading the settings before the merge matters: a result kept from this call would show up as
    // a stale TitleId 5 afterwards.
    EXPECT_EQ(offer->InterfaceSettings()->TitleId, 5);
    // The text has no "p", so Position takes its default of 10.
    EXPECT_EQ(offer->InterfaceSettings()->Position, 10);
    Merge(
        data,
        R"({"PromotionOffers":[
                {"OfferId":1,"_interfaceSettingsJson":"{\"t\":6,\"p\":2}","TriggerData":{"TriggerEventType":5}},
                {"OfferId":2}]})");
    EXPECT_EQ(offer->InterfaceSettings()->TitleId, 6);
    EXPECT_EQ(offer->InterfaceSettings()->Position, 2);
    // The trigger object is kept, although its received data differs.
    EXPECT_EQ(offer->TriggerData, trigger);
    // An offer without settings text yields null rather than default settings.
    EXPECT_FALSE(data->PromotionOffers[1]->InterfaceSettings());
    // The completed offers are absent from the second JSON and are kept.
    EXPECT_TRUE(data->CompletedOffersByTypeId);
}

// An offer counts as ended some minutes before ValidTill, by the amount that the sign-in parameter
// gives, here 15.
TEST_F(StateRecordsTest, OffersEndBeforeTheServerEndsThem) {
    SignInResultDto result;
    result.SignInParameters = {"additional_payment_minutes:15"};
    AppModel::Settings().SetFeatures(New<FeatureSettings>(result));
    const auto start = DateTime::FromUnixMilliseconds(0);
    const auto offer = Read<UserPromotionOffer>(
        R"({"StateId":6,"GivenTime":0,"ValidTill":3600000,
            "_interfaceSettingsJson":"{\"n\":true,\"nd\":2,\"hs\":true}"})");
    // Moves the server clock and then asks the offer. The clock stays where the last call put it,
    // which the indicator checks below rely on.
    const auto isActiveAfter = [&](double minutes) {
        AppModel::ServerTime().SetUtcNow(start.AddMinutes(minutes));
        return offer->IsActive();
    };
    // ValidTill is at minute 60, and 60 - 15 = 45, so minute 44 is still active and minute 46 is
    // not.
    EXPECT_TRUE(isActiveAfter(44));
    EXPECT_FALSE(isActiveAfter(46));
    // Without an end time the offer does not run out, even after a million minutes.
    offer->ValidTill = std::nullopt;
    EXPECT_TRUE(isActiveAfter(1e6));

    using Rules = UserPromotionOfferExtensions;
    EXPECT_FALSE(Rules::GetSpecialIndicatorValidTillTime(*offer));
    offer->StateId = PromotionOfferStateId::New;
    // In the New state the time is GivenTime plus the 2 from "nd", taken as hours. In the state
    // read from JSON there was none.
    EXPECT_EQ(Rules::GetSpecialIndicatorValidTillTime(*offer), start.AddHours(2));
    // The clock still stands at a million minutes, far beyond the two hours, so the indicator is
    // hidden.
    EXPECT_FALSE(Rules::ShowSpecialIndicator(*offer));
    EXPECT_FALSE(Rules::ShowCounterIndicator(*offer));
    EXPECT_EQ(Rules::GetTabIndex(*offer), 1);
    offer->StateId = PromotionOfferStateId::Closed;
    // Closed wins over time: the offer is inactive at minute 0, although it has no end.
    EXPECT_FALSE(isActiveAfter(0));
}

// A quest state keeps its object, color and attempts while the same quest goes on. StatesChanged
// reports the merges as a whole, and QuestStateChanged a new StateId.
TEST_F(StateRecordsTest, OpenQuestsKeepTheirIdentity) {
    Watch("states", AppModel::EditUser().Quests().StatesChanged);
    Watch("state", AppModel::EditUser().Quests().QuestStateChanged);
    auto data =
        Read<UserQuestData>(R"({"OpenedStates":[{"QuestId":1,"StateId":5,"ColorIndex":3},{"QuestId":2,"StateId":5}]})");
    // Cache() moves the states from the received list into OpenedStateById and clears the list, so
    // later code has to use the lookup.
    data->Cache();
    EXPECT_FALSE(data->OpenedStates);
    const auto first = data->OpenedStateById[1];
    first->Attempts = 2;
    EXPECT_EQ(
        Merge(data,
              R"({"OpenedStates":[{"QuestId":1,"StateId":5,"ColorIndex":4,"IsWindowOpened":true},{"QuestId":3}]})"),
        "states ");
    // The same object takes IsWindowOpened from the server but keeps its own color 3 and its 2
    // attempts.
    EXPECT_EQ(data->OpenedStateById[1], first);
    EXPECT_TRUE(first->IsWindowOpened);
    EXPECT_EQ(first->ColorIndex, 3);
    EXPECT_EQ(first->Attempts, 2);
    // This is the quest of the next day.
    Merge(data, R"({"OpenedStates":[{"QuestId":1,"StateId":5,"TimeDeadline":86400000}]})");
    // The received TimeDeadline differs from the held state, which had none, so the attempts start
    // again from zero.
    EXPECT_EQ(first->Attempts, 0);
    EXPECT_FALSE(data->OpenedStateById.ContainsKey(2));
    // StateId goes from 5 to 9, so the event for the single quest comes first, followed by the one
    // for the collection.
    EXPECT_EQ(Merge(data, R"({"OpenedStates":[{"QuestId":1,"StateId":9}]})"), "state states ");
    Merge(data, R"({"OpenedStates":[{"QuestId":1},{"QuestId":1}]})");  // A faulty server can send a quest twice.
    EXPECT_EQ(data->OpenedStateById.Count(), 1);
}

// Compares the text of a quest before and after a trip through JsonMain, with nested maps and
// lists filled in.
TEST(StateRecords, TravelWithoutLoss) {
    const char* quest =
        R"({"Id":5,"TournamentPointsToBonusFactor":{"Items":{"100":1.5}},
            "TournamentAlliancePointsToBonusFactor":[
                {"AllianceMembersCountMin":1,"AllianceMembersCountMax":50,"Items":{"10":2}}],)"
        R"("TournamentUserPointsBonuses":[{"Items":{"1":[{"Experience":7}]}}],
           "TournamentAllianceSummaryRatingBonuses":[{"PointsToScale":{"3":{"Items":{"1":[{"Experience":8}]}}}}]})";
    const auto read = Read<Quest>(quest);
    double factor = 0;
    // Key 150 does not exist, so TryGetPrev falls back to the nearest lower key, 100, and stores
    // its value in `factor`.
    EXPECT_TRUE(read->TournamentPointsToBonusFactor->TryGetPrev(150, factor));
    EXPECT_EQ(factor, 1.5);
    EXPECT_EQ(read->TournamentAlliancePointsToBonusFactor[0]->AllianceMembersCountMax, 50);
    const auto again = JsonMain::FromJsonStr<Quest>(JsonMain::ToJsonStr(read));
    // Checks the nested list directly, since a bonus lost in the first reading would be absent
    // from both texts and they would still match.
    EXPECT_EQ(again->TournamentUserPointsBonuses[0]->Items[1].Count(), 1);
    EXPECT_EQ(Write(again), Write(read));

    const auto general = Write(
        Read<UserGeneralInfo>(R"({"Id":1,"TypeId":1001,"SkillLevels":{"1":2},"Experience":3.5,"DeadUntil":5000})"));
    // Searches for parts instead of comparing the whole text, so member order and additional
    // members do not matter. A failure prints the full text.
    for (const char* part :
         {R"("TypeId":1001)", R"("SkillLevels":{"1":2})", R"("Experience":3.5)", R"("DeadUntil":5000)"})
        EXPECT_NE(general.find(part), std::string::npos) << general;
}

// The text shows the prototype by name, amounts that were not given as 0 and an absent filter as
// null.
TEST(StateRecords, PeriodicQuestsTellWhatTheyAre) {
    EXPECT_EQ(Read<PeriodicQuestData>(R"({"PrototypeId":300001,"Prize":{"Experience":5,"Resources":{"Money":2}}})")
                  ->ToString(),
              "PrototypeId:TrainTroops Res: GM:0, M:2, U:0, T:0, CI:0, Ex:5, \t Filter:null");
}

}
}
