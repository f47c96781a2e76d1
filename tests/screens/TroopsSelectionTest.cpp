/*
 * Checks how the game fills an army within a limit on its hourly upkeep. The fixture passes four
 * troop types and two callbacks to the selection context; the callbacks store what would be sent,
 * and the tests read that after the clicks. Open hands over the current parameters, so the tests
 * change them first and then call Open again. The sending state is shared by all openings in a
 * test and carries earlier choices over.
 */
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/Troops.h"
#include "screens/troops/sending/TroopsSelectionContext.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

constexpr int32_t Riflemen = 1, Tanks = 2, Guards = 3, Scouts = 4;

/// An army may cost 10 money per hour. A tank costs 2, and all other troops cost 1. Tanks are the strongest fighters.
class TroopsSelectionTest : public PlayerFixture {
protected:
    TroopsSelectionTest() {
        Configure(
            R"("SceneObjectTypes":[
                   {"Id":1,
                    "TroopsInfo":{
                        "KindId":0,"LevelInfos":[{"Resources":{"Money":-1},"BattleParameters":{"Attack":10}}]}},
                   {"Id":2,
                    "TroopsInfo":{
                        "KindId":0,"LevelInfos":[{"Resources":{"Money":-2},"BattleParameters":{"Attack":30}}]}},
                   {"Id":3,
                    "TroopsInfo":{
                        "KindId":1,"LevelInfos":[{"Resources":{"Money":-1},"BattleParameters":{"Attack":1}}]}},
                   {"Id":4,
                    "TroopsInfo":{
                        "KindId":2,"LevelInfos":[{"Resources":{"Money":-1},"BattleParameters":{"Attack":99}}]}},
                   {"Id":1001,"TechnologyInfo":{"LevelInfos":[{"ArmySizeLimitBonus":{"SinglePvpLimit":10}}]}}])");
        // The limit of 10 comes from the SinglePvpLimit of this technology, which counts because
        // it is researched at level 1.
        SignIn(
            R"({"TechnologyCenter":{"ResearchedTechnologies":[
                    {"Id":-1,"TypeId":1001,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}}]}})");
        params.State = state;
        params.AllSectorTroops = {{Riflemen, 5}, {Tanks, 3}, {Guards, 4}, {Scouts, 7}};
        // Scouts have KindId 2, which this order leaves out. They are not picked automatically,
        // even with the highest attack, 99.
        params.SelectionOrder = {TroopsKindId::Attacking, TroopsKindId::Defensive};
        params.OnManualSelection = [this](const UserReadGuard&, const auto& counts, bool isBunker) {
            (isBunker ? bunkerList : sectorList) = counts;
        };
        params.OnParametersRefreshRequired = [this](const UserReadGuard&, const Ref<TroopsPayload>& payload,
                                                    const Ref<Troops>& bunker, double upkeep) {
            sent = payload->Troops;
            sentFromBunker = bunker;
            this->upkeep = upkeep;
        };
    }
    void Open() { selection.Set(AppModel::ReadUser(), params); }
    String Sent() const { return ToNames(sent); }

    const Ref<TroopsSendingState> state =
        New<TroopsSendingState>(TroopsFilterSettings::ThisUserOnSectorOrLocation(9, {}, TroopsOrderId::Robbery),
                                TroopsFilterCategories::ThisUserAll);
    TroopsSelectionContext::Params params;
    Dictionary<int32_t, int64_t> sectorList, bunkerList;
    Ref<Troops> sent, sentFromBunker;
    double upkeep = 0;
    Ref<TroopsSelectionContext> context = New<TroopsSelectionContext>();
    // This must be declared after context, because members are initialized in the order of their
    // declaration and the reference is bound to the object that context holds.
    TroopsSelectionContext& selection = *context;
};

TEST_F(TroopsSelectionTest, TheBestArmyThatCanGoIsTheStrongestWithinItsUpkeep) {
    Open();
    EXPECT_EQ(Sent(), R"({"CountByType":{}})");
    // Tanks bring 15 attack per money and riflemen 10, so tanks go first: 3 tanks cost 6, and the
    // remaining 4 pay for 4 riflemen.
    selection.OnSelectClick();
    EXPECT_EQ(Sent(), R"({"CountByType":{"1":4,"2":3}})");
    EXPECT_EQ(upkeep, 10);
    EXPECT_EQ(selection.SelectionStateId, static_cast<int32_t>(TroopsSelectionContext::SelectionState::Selected));
    EXPECT_EQ(sectorList.GetValueOrDefault(Riflemen), 4);

    // The troops that the player has selected stay. The game only adds further ones.
    selection.UpdateSelection(AppModel::ReadUser(), Tanks, 0, false);
    selection.UpdateSelection(AppModel::ReadUser(), Riflemen, 1, false);
    selection.UpdateSelection(AppModel::ReadUser(), Guards, 4, false);
    EXPECT_EQ(selection.SelectionStateId, static_cast<int32_t>(TroopsSelectionContext::SelectionState::Unselected));
    // One rifleman and 4 guards cost 5. The other 5 pay for 2 tanks and one more rifleman.
    selection.OnSelectClick();
    EXPECT_EQ(sent->Get(Guards), 4);
    EXPECT_EQ(sent->Get(Tanks), 2);
    EXPECT_EQ(sent->Get(Riflemen), 2);
}

TEST_F(TroopsSelectionTest, ReplacesATooLargeArmyWithoutAMessage) {
    // This test has no window, so it fails if the game opens a message.
    Open();
    // All the troops cost 5 + 3 × 2 + 4 + 7 = 22. A selection above the limit is not extended but
    // replaced by the best army.
    selection.ClickSelectSectorTroops();
    EXPECT_GT(upkeep, 10);
    selection.OnSelectClick();
    EXPECT_EQ(Sent(), R"({"CountByType":{"1":4,"2":3}})");

    // Five riflemen and 3 tanks cost 5 + 6 = 11, one more than the limit.
    selection.UpdateSelection(AppModel::ReadUser(), Riflemen, 5, false);
    EXPECT_EQ(upkeep, 11);
    selection.OnSelectClick();
    EXPECT_EQ(Sent(), R"({"CountByType":{"1":4,"2":3}})");
}

TEST_F(TroopsSelectionTest, TheBestAreFewerThanAll) {
    using enum TroopsSelectionContext::SelectionState;
    params.IgnoreConsumptionLimit = true;
    Open();
    selection.ClickSelectSectorTroops();
    EXPECT_EQ(sent->Get(Scouts), 7);
    EXPECT_EQ(selection.SelectionStateId, static_cast<int32_t>(Unselected));
    // Even without a limit the scouts don't belong to the best army, so this click takes all 7 out
    // again.
    selection.OnSelectClick();
    const auto strongest = R"({"CountByType":{"1":5,"2":3,"3":4}})";
    EXPECT_EQ(Sent(), strongest);
    EXPECT_EQ(selection.SelectionStateId, static_cast<int32_t>(Unselected));
    selection.OnSelectClick();  // Without a limit, a second tap doesn't clear the selection.
    EXPECT_EQ(Sent(), strongest);
}

TEST_F(TroopsSelectionTest, TroopsLeaveTheBunkerOnlyWhereThereAreNoMoreInTheSector) {
    params.AllSectorTroops = {{Tanks, 2}};
    params.AllBunkerTroops = {{Tanks, 5}, {Riflemen, 1}};
    Open();
    // Five tanks use up the limit of 10. The 2 from the sector go first, the bunker gives the
    // other 3, and nothing is left for its rifleman.
    selection.OnSelectClick();
    EXPECT_EQ(sent->Get(Tanks), 2);
    EXPECT_EQ(sentFromBunker->Get(Tanks), 3);
    EXPECT_EQ(sentFromBunker->Get(Riflemen), 0);

    // Troops from the bunker are replaced by troops from the base when there are enough.
    params.AllSectorTroops = {{Tanks, 10}};
    Open();
    selection.UpdateSelection(AppModel::ReadUser(), Tanks, 3, true);
    selection.OnSelectClick();
    EXPECT_EQ(sent->Get(Tanks), 5);
    EXPECT_EQ(sentFromBunker->Get(Tanks), 0);
    EXPECT_EQ(upkeep, 10);

    // The game remembers that the player has excluded the bunker.
    selection.ClickIncludeBunkerTroops();
    Open();
    EXPECT_FALSE(selection.IsBunkerIncluded);
}

TEST_F(TroopsSelectionTest, WhatWasChosenBeforeIsStillChosenAsFarAsItIsThere) {
    state->SelectedSectorTroopsPayload = New<TroopsPayload>();
    state->SelectedSectorTroopsPayload->Troops = New<Troops>();
    // Nine riflemen were chosen but only 5 are there, so the number is cut to 5. The 2 guards are
    // within the 4 available and stay.
    state->SelectedSectorTroopsPayload->Troops->CountByType = {{Riflemen, 9}, {Guards, 2}};
    Open();
    EXPECT_EQ(sent->Get(Riflemen), 5);
    EXPECT_EQ(sent->Get(Guards), 2);
}

}
}
