/*
 * Runs the commands for effects, gems, generals and inventory items against a sandbox server. The
 * constructor builds one player and one small configuration whose numbers all expected texts
 * depend on. Each area has a Describe function that condenses the state into one line.
 * ExpectTakenBack runs a command that the server refuses and checks the line before, during and
 * after it, so the state is the same for the next command. Tables of refused commands and a few
 * accepted ones follow, and there the client is compared with the server.
 */
#include <cmath>

#include "base/Clone.h"
#include "base/text/Format.h"
#include "json/JsonMain.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticInventoryData.h"
#include "model/config/StaticMonsterData.h"
#include "model/heroes/EffectCommands.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GemCommands.h"
#include "model/heroes/GeneralCommands.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralRevivalCommands.h"
#include "model/heroes/GeneralUsageType.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/InventoryItemCommands.h"
#include "model/heroes/InventorySlotCommands.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/MonsterCommands.h"
#include "model/heroes/UserGemData.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/heroes/UserInventoryData.h"
#include "model/heroes/UserMonstersData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/settings/MapSettings.h"
#include "net/ErrorCode.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

// Stands for success among the error codes, so it must differ from each of them.
constexpr int32_t Done = -1;
// Ids of black market items. They have to agree with the boxes of the player and with the items
// added to the configuration below.
constexpr int32_t EffectItemId = 5010, Extractor = 1, Boost = 2, TierKey = 3, Key = 150;

template <class T>
Ref<T> Parse(const char* json) {
    return FromNames<T>(json);
}

class HeroesServerTest : public GameServerFixture {
protected:
    // The player is posted before SignIn, which loads it. The configuration and the two buildings
    // come afterwards, since they go into what the client holds after signing in.
    HeroesServerTest() {
        const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        auto& data = *player->GameData;
        // NextObjectId is 10, so merged gems get ids from there on. Gems 1 and 2 have the same
        // type and level and can be merged, and gem 5 sits in slot 1.
        data.Get<UserGemData>() =
            Parse<UserGemData>(R"({"NextObjectId":10,"ActiveGemsCount":2,"ActivatedSlots":[1,2],
                "Gems":[
                    {"Id":1,"TypeId":3001,"ConstructionInfo":{"Level":1},"GemInfo":{"SlotId":-1}},
                    {"Id":2,"TypeId":3001,"ConstructionInfo":{"Level":1},"GemInfo":{"SlotId":-1}},
                    {"Id":3,"TypeId":3001,"ConstructionInfo":{"Level":2},"GemInfo":{"SlotId":-1}},
                    {"Id":4,"TypeId":3001,"ConstructionInfo":{"Level":3},"GemInfo":{"SlotId":-1}}],
                "ActiveGems":[{"Id":5,"TypeId":3003,"ConstructionInfo":{"Level":2},"GemInfo":{"SlotId":1}}]})");
        // General 1 is active and has 50 experience. Generals 1 and 2 share a type, while 3 and 4
        // have types of their own.
        data.GeneralsData = Parse<UserGeneralsData>(
            R"({"CollectionSize":6,"CurrentActiveGenerals":[1],"CompletedWizardPrototypes":[350000],
                "GeneralCollection":[
                    {"Id":1,"TypeId":1001,"Rarity":1,"Rank":1,"Level":1,"Experience":50},
                    {"Id":2,"TypeId":1001,"Rarity":1,"Rank":1,"Level":2},
                    {"Id":3,"TypeId":2001,"Rarity":1,"Rank":1,"Level":1},
                    {"Id":4,"TypeId":13000,"Rarity":1,"Rank":1,"Level":1}]})");
        // Item 1 is worn in slot 1, and items 2 and 3 lie in storage. Item 3 is sealed: its type
        // is still 0, and only its rareness is known.
        data.InventoryData = Parse<UserInventoryData>(
            R"({"DustAmount":40,"NextInventoryItemId":10,"LastUnlockedSlotId":3,
                "InventoryItemsById":{
                    "1":{"Id":1,"TypeId":501,"ConstructionInfo":{"Level":0},"InventoryItemInfo":{"SlotId":1}},
                    "2":{
                        "Id":2,"TypeId":501,"ConstructionInfo":{"Level":0},
                        "InventoryItemInfo":{"SlotId":2,"MinUserLevel":5}},
                    "3":{"Id":3,"TypeId":0,"ConstructionInfo":{"Level":0},"InventoryItemInfo":{"SlotId":3,"Sealed":1}}},
                "SealedItemDataById":{"3":{"Rareness":2}},
                "InventorySlotsById":{
                    "1":{"Id":1},"2":{"Id":2},"3":{"Id":3},"4":{"Id":4,"Locked":1},"5":{"Id":5},"6":{"Id":6}}})");
        // The second monster has no hit points left, so it serves for a refusal.
        data.MonstersData =
            Parse<UserMonstersData>(R"({"EnergyPoints":5,"Monsters":[{"Id":1,"HpLeft":10},{"Id":2,"HpLeft":0}]})");
        // The counts add up to 8, the number of items that the descriptions show before anything
        // is used.
        data.BlackMarketData = Parse<UserBlackMarketData>(
            R"({"BoxesItems":{
                    "5010":{"Count":1},"1":{"Count":1},"2":{"Count":3},"3":{"Count":1},"150":{"Count":1},
                    "800":{"Count":1}}})");
        data.Account->Resources = Parse<Resources>(R"({"Money":1000,"Topazes":100})");
        // Index 2 is the general with id 3. It died an hour ago and would come back in an hour, so
        // half of its two hours are over. This determines the price of a revival.
        auto& dead = *data.GeneralsData->GeneralCollection[2];
        dead.DeadFrom = data.NormalizationTime.AddHours(-1);
        dead.DeadUntil = data.NormalizationTime.AddHours(1);
        server.Post("state.wire", std::string(JsonMain::ToJsonStr(player)));
        SignIn({"generals_enabled", "inventory_settings_enabled", "inventory_purchase_storage_slot_count:1",
                "inventory_first_powder_sec:60",
                SignInParameter<UnitSettings>("us", R"({"GemsEnabled":1,"InitialGemCount":1})")});

        // Works on a copy, which becomes current only when it is complete.
        const auto configuration = Clone(StaticData::Current());
        for (const char* type : {R"({"Id":3001,"GemInfo":{"LevelInfos":[{},{},{}]}})",
                                 R"({"Id":3002,"GemInfo":{"LevelInfos":[{},{},{}]}})",
                                 R"({"Id":151,"BuildingInfo":{"LevelInfos":[{"GemCraftLevelLimit":4}]}})",
                                 R"({"Id":1001,"BuildingInfo":{"LevelInfos":[{}]}})",
                                 R"({"Id":501,
                 "InventoryItemInfo":{
                     "Rareness":2,"RequiredTier":1058,
                     "LevelInfos":[{"DismantlingDustAmount":10},{"DismantlingDustAmount":20}]},
                 "SaleableInfo":{"LevelInfos":[
                     {"DestructionSeconds":60},{"DustPrice":30,"ConstructionSeconds":3600}]}})"})
            Put(configuration->SceneObjectTypes, Parse<SceneObjectType>(type));
        // The market gets a copy of its own before items are put into it.
        const auto market = Clone(configuration->BlackMarketData);
        for (const char* item : {R"({"Id":1,"GemRemovalData":{"GemLevelFrom":1,"GemLevelTo":2}})",
                                 R"({"Id":2,"GeneralReviveBoostData":{"TimeSeconds":3600}})",
                                 R"({"Id":3,"InventoryKeyData":{"RequiredTechnology":1058,"Rareness":0}})"})
            Put(market->Items, Parse<BlackMarketItem>(item));
        configuration->BlackMarketData = market;
        // Slots of kind 0 are worn and those of kind 1 are storage. Slot 4 is the one with a
        // price, and slot 6 is a free worn slot.
        configuration->InventoryData = Parse<StaticInventoryData>(
            R"({"InventorySlots":[
                    {"Id":1,"Kind":0,"InventoryItemGroups":[0]},{"Id":2,"Kind":1},{"Id":3,"Kind":1},
                    {"Id":4,"Kind":1,"Price":{"Money":100}},{"Id":5,"Kind":1},
                    {"Id":6,"Kind":0,"InventoryItemGroups":[0]}]})");
        // General type 13000 has an empty UsageInfo, so it can't be activated. Level 3 of the
        // first rank needs an awakening, which makes level 2 the highest for other generals.
        configuration->GeneralsData = Parse<StaticGeneralsData>(R"({"GeneralTypeInfos":{
                "1001":{"Type":1001,"SkillTypes":[1],"UsageInfo":{"SectorUsage":{}}},
                "2001":{"Type":2001,"SkillTypes":[1],"UsageInfo":{"SectorUsage":{}}},
                "13000":{"Type":13000,"SkillTypes":[1],"UsageInfo":{}}},
            "GeneralsTypesGroups":{"1001":1,"2001":1,"13000":1},"MaxAwakeningLevel":1,"MaxFeedingVictimsCount":2,
            "MaxSkillPointsCanBeDistributed":2,"GeneralCollectionSlotPrices":[{"Money":500}],"SlotsOpeningCount":5,
            "Power":{"1":{"1":{
                "1":{
                    "1":{"GeneralExperienceNeededForNextLevel":100},"2":{"GeneralExperienceNeededForNextLevel":200},
                    "3":{"NeedsAwakening":1}},
                "2":{"1":{"GeneralExperienceNeededForNextLevel":100}}}}},
            "RankInfos":{
                "1":{
                    "ExperienceGained":120,"FeedingPrice":{"Money":10},"FreezingTime":72000000000,
                    "RevivePrice":{"Topazes":40}},
                "2":{"ExperienceGained":30,"FeedingPrice":{"Money":10}}}})");
        configuration->MonsterData =
            Parse<StaticMonsterData>(R"({"MaxEnergyPoints":20,"EnergyRefillPrice":{"Money":30},"MonsterHitPrice":5})");
        StaticData::SetCurrent(configuration, {});

        auto user = AppModel::EditUser();
        auto& buildings = user.RawGameData()->Sector->SectorScene->SceneObjects;
        // Buildings of these types are removed first, so that the ones added below are the only
        // ones and their levels are known.
        buildings.RemoveAll([](const auto& each) { return each->TypeId == 151 || each->TypeId == 1001; });
        for (const char* building :
             {R"({"Id":9001,"TypeId":151,"ConstructionInfo":{"Level":1},"BuildingInfo":{},"GraphicsInfo":{}})",
              R"({"Id":9002,"TypeId":1001,"ConstructionInfo":{"Level":1},"BuildingInfo":{},"GraphicsInfo":{}})"})
            buildings.Add(Parse<SceneObject>(building));
    }

    /// Adds an item to a list. Replaces the item with the same id, if there is one.
    template <class T>
    static void Put(List<Ref<const T>>& list, const Ref<T>& added) {
        // Where yields a new list without the old item, so the id stays unique.
        list = list.Where([&](const auto& each) { return each->Id != added->Id; });
        list.Add(added);
    }

    /// Executes a command. Returns the error code if the server refuses it, or `Done`.
    template <class TCmd>
    static int32_t Do(const Ref<TCmd>& cmd) {
        // Refusals are part of the tests and must not open a popup.
        cmd->DisableErrorPopup();
        const auto fault = Run(cmd)->Response()->FaultDto;
        return fault ? fault->Code : Done;
    }

    /// Executes a command. Returns the state that the player sees until the server answers.
    template <class TCmd>
    static String During(const Ref<TCmd>& cmd, String (*describe)(const UserGameData&)) {
        WaitEvent over;
        cmd->DisableErrorPopup();
        // The handler has to be set before Execute, or the end of the command could be missed and
        // the wait below would not return.
        cmd->SwitchNotifierToSyncMode()->IfOver([&] { over.Set(); });
        String seen;
        {
            // The guard covers both the execution and the description, so the text shows the state
            // before the answer is applied. It is released before the wait.
            const auto user = AppModel::EditUser();
            cmd->Execute();
            seen = describe(*user.RawGameData());
        }
        over.Wait();
        return seen;
    }
    using Describe = String (*)(const UserGameData&);
    /// Checks that the player sees the change at once, and that the client undoes it when the server refuses the
    /// command.
    template <class TCmd>
    void ExpectTakenBack(const Ref<TCmd>& cmd, Describe describe, const char* done) {
        // The fault applies to one command, which is the one run below.
        server.Post("faults", R"([{"Code": 5}])");
        const auto before = Own(describe);
        // During returns after the command is over, so the refusal has already been processed when
        // the next line looks at the state again.
        EXPECT_EQ(During(cmd, describe), done);
        EXPECT_EQ(Own(describe), before) << done;
    }

    // Describes the client's state.
    static String Own(String (*describe)(const UserGameData&)) { return describe(*AppModel::ReadUser().RawGameData()); }
    // Describes what the server has stored, read anew on each call, so it doesn't depend on the
    // client having applied an answer.
    String OnServer(String (*describe)(const UserGameData&)) const {
        return describe(*JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData);
    }
    const Using<SteppedClock> clock{New<SteppedClock>()};  // The server's clock stands still too.
};

String Join(const List<String>& parts) { return String::Join(" ", parts); }

// Adds up the counts and not the kinds of boxes: three boosts count as 3.
int32_t CountItems(const UserGameData& data) {
    return data.BlackMarketData->BoxesItems.Sum([](const auto& box) { return box.Value->Count; });
}

TEST_F(HeroesServerTest, AnItemGivesAnEffectAndIsUsedUp) {
    const auto describe = [](const UserGameData& data) {
        // A player without any effect may have no effect data at all, which counts as zero.
        return Format("{0} effects, {1} items", data.EffectData ? data.EffectData->EffectItems.Count() : 0,
                      CountItems(data));
    };
    const auto activate = [](int32_t itemId) { return New<ActivateEffectItemCmd>(itemId, AppModel::UserId()); };
    // The player owns this item, but it gives no effect.
    EXPECT_EQ(Do(activate(Extractor)), static_cast<int32_t>(ErrorCode::Unknown));
    server.Post("faults", R"([{"Code": 5}])");
    // The item is gone at once, but the effect appears only with the server's answer. After the
    // refusal the item has to be back.
    EXPECT_EQ(During(activate(EffectItemId), describe), "0 effects, 7 items");
    EXPECT_EQ(Own(describe), "0 effects, 8 items");

    EXPECT_EQ(Do(activate(EffectItemId)), Done);
    EXPECT_EQ(Own(describe), "1 effects, 7 items");
    EXPECT_EQ(OnServer(describe), Own(describe));
    // The effect isn't just listed, it also counts in the calculated bonus.
    EXPECT_EQ(AppModel::ReadUser().Effect().GetPowerEffect(EffectTypeId::UserAttackPowerBonus), 10);
    // There was one such item and the command before has used it, so a second activation fails.
    EXPECT_EQ(Do(activate(EffectItemId)), static_cast<int32_t>(ErrorCode::BlackMarket_CannotFindBoughtItem));
}

/// Returns the gems in storage, the gems in slots, the open slots, and the items from the black market.
String DescribeGems(const UserGameData& data) {
    const auto& gems = *data.Get<UserGemData>();
    // Sorted by id, because a rollback or the server may leave the gems in another order.
    const auto stored = gems.Gems.OrderBy(&SceneObject::Id);
    const auto active = gems.ActiveGems.OrderBy(&SceneObject::Id);
    return Format("{0} | {1} | {2} | {3}",
                  Join(stored.Select([](const auto& gem) { return Format("{0}^{1}", gem->Id, gem->Level()); })),
                  Join(active.Select([](const auto& gem) { return Format("{0}@{1}", gem->Id, gem->GemInfo->SlotId); })),
                  Join(gems.ActivatedSlots.Select([](int32_t slot) { return Format("{0}", slot); })), CountItems(data));
}

TEST_F(HeroesServerTest, GemsAreSetMergedAndTakenOut) {
    ExpectTakenBack(New<ActivateGemCmd>(1, 2), DescribeGems, "2^1 3^2 4^3 | 1@2 5@1 | 1 2 | 8");
    // The extractor removes gems of levels 1 to 2, so it fits gem 5. The gem returns to storage,
    // and the item is used up.
    ExpectTakenBack(New<RemoveGemCmd>(5, Extractor), DescribeGems, "1^1 2^1 3^2 4^3 5^2 |  | 1 2 | 7");
    // Breaking a gem needs no item, but the gem is lost.
    ExpectTakenBack(New<BreakGemCmd>(5), DescribeGems, "1^1 2^1 3^2 4^3 |  | 1 2 | 8");
    // A new slot costs one item from the black market, so 7 are left.
    ExpectTakenBack(New<BuyGemSlotCmd>(3), DescribeGems, "1^1 2^1 3^2 4^3 | 5@1 | 1 2 3 | 7");
    // Merging goes on with its own results. Gems 1 and 2 become gem 10 of level 2, which merges
    // with gem 3 into gem 11 of level 3. That is the highest level, so gems 4 and 11 stay apart.
    ExpectTakenBack(New<UpgradeAllGemsCmd>(), DescribeGems, "4^3 11^3 | 5@1 | 1 2 | 8");
    // The new gem has id 12, because ids 10 and 11 were taken by the command above and the
    // rollback doesn't give them back.
    ExpectTakenBack(New<UpgradeGemCmd>(List<int64_t>{1, 2}), DescribeGems, "3^2 4^3 12^2 | 5@1 | 1 2 | 8");
    EXPECT_EQ(Do(New<ActivateGemCmd>(1, 2)), Done);
    EXPECT_EQ(Own(DescribeGems), "2^1 3^2 4^3 | 1@2 5@1 | 1 2 | 8");
    EXPECT_EQ(OnServer(DescribeGems), Own(DescribeGems));

    // The commands run in this order while the table is built. Gem 1 is in slot 2 by now, and slot
    // 3 isn't open. The pair 2, 2 names one gem twice and so doesn't count as two. For 4 and 3 the
    // levels differ too, but the highest level is reported first.
    const struct {
        int32_t Result;
        ErrorCode Expected;
    } refused[] = {
        {Do(New<ActivateGemCmd>(77, 3)), ErrorCode::Gem_GemNotFound},
        {Do(New<ActivateGemCmd>(4, 3)), ErrorCode::Gem_NoFreeGemSlots},
        {Do(New<RemoveGemCmd>(5, Boost)), ErrorCode::BlackMarket_CannotFindItem},
        {Do(New<UpgradeGemCmd>(List<int64_t>{2, 2})), ErrorCode::Gem_IncorrectGemsCountForUpgrade},
        {Do(New<UpgradeGemCmd>(List<int64_t>{2, 3})), ErrorCode::Gem_InconsistentGemsTypeOrLevel},
        {Do(New<UpgradeGemCmd>(List<int64_t>{4, 3})), ErrorCode::Gem_GemIsAlreadyOfMaxLevel},
    };
    for (const auto& each : refused) EXPECT_EQ(each.Result, static_cast<int32_t>(each.Expected));
}

/// Returns the generals with their rank, level, experience and awakening. Then follow the active generals, the maximum
/// number of generals, the energy for monsters, the credits, the topazes and the items from the black market.
String DescribeGenerals(const UserGameData& data) {
    // General 1 starts as "1:1*1+50": id 1, rank 1, level 1, 50 experience. An "a" at the end
    // marks an awakened general and a "d" a dead one.
    const auto& generals = *data.GeneralsData;
    const auto all = generals.GeneralCollection.OrderBy(&UserGeneralInfo::Id).Select([](const auto& general) {
        return Format("{0}:{1}*{2}+{3}{4}{5}", general->Id, static_cast<int32_t>(general->Rank), general->Level,
                      general->Experience, general->IsAwaken() ? "a" : "", general->IsDead() ? "d" : "");
    });
    const auto active = generals.CurrentActiveGenerals.Select([](int64_t id) { return Format("{0}", id); });
    const auto& resources = *data.Account->Resources;
    // The money is rounded because it is a fractional number, and tiny differences would change
    // the text.
    return Format("{0} | {1} | {2} {3} | {4} {5} {6}", Join(all), Join(active), generals.CollectionSize,
                  data.MonstersData->EnergyPoints, std::round(resources.Money), resources.Topazes, CountItems(data));
}

TEST_F(HeroesServerTest, GeneralsWorkGrowAndComeBack) {
    using Ids = List<int64_t>;
    constexpr auto BoostId = static_cast<BlackMarketItemId>(Boost);
    // The second argument names the active general to be replaced, so 2 takes the place of 1 in
    // the list.
    ExpectTakenBack(New<ActivateGeneralCmd>(2, 1), DescribeGenerals,
                    "1:1*1+50 2:1*2+0 3:1*1+0d 4:1*1+0 | 2 | 6 5 | 1000 100 8");
    // Five more slots cost 500: the maximum goes from 6 to 11.
    ExpectTakenBack(New<BuyNextSlotsCmd>(), DescribeGenerals,
                    "1:1*1+50 2:1*2+0 3:1*1+0d 4:1*1+0 | 1 | 11 5 | 500 100 8");
    // Each general of rank 1 gives 120 experience, so 50 + 240 is more than the 100 for level 2.
    // The rest is dropped, because level 3 needs an awakening. The price is 10 for each of the
    // two, and a dead general can be fed as well.
    ExpectTakenBack(New<FeedGeneralCmd>(1, Ids{3, 4}), DescribeGenerals, "1:1*2+0 2:1*2+0 | 1 | 6 5 | 980 100 8");
    const auto better = AppModel::EditUser().Generals().Get(4);
    // The rank of the general that is fed decides what it gives. With two stars it is 30, so
    // general 1 gets 50 + 30 = 80 and stays at level 1.
    better->Rank = GeneralRank::TwoStars;
    ExpectTakenBack(New<FeedGeneralCmd>(1, Ids{4}), DescribeGenerals,
                    "1:1*1+80 2:1*2+0 3:1*1+0d | 1 | 6 5 | 990 100 8");
    // The rollback has put the same object back into the collection. Otherwise this pointer would
    // change a general that is no longer in it.
    better->Rank = GeneralRank::OneStar;
    // General 2 has the highest level of its rank. It gets rank 2 and starts again at level 1, and
    // general 4 is used up.
    ExpectTakenBack(New<RaiseGeneralRankCmd>(2, Ids{4}), DescribeGenerals,
                    "1:1*1+50 2:2*1+0 3:1*1+0d | 1 | 6 5 | 1000 100 8");
    // General 2 is used up. General 1 keeps its level and experience and can now go beyond level
    // 2.
    ExpectTakenBack(New<AwakenGeneralCmd>(1, 2), DescribeGenerals, "1:1*1+50a 3:1*1+0d 4:1*1+0 | 1 | 6 5 | 1000 100 8");
    // The full price of 40 topazes is reduced to the share of the time that is left: one hour of
    // two makes 20.
    ExpectTakenBack(New<ReviveGeneralCmd>(3), DescribeGenerals,
                    "1:1*1+50 2:1*2+0 3:1*1+0 4:1*1+0 | 1 | 6 5 | 1000 80 8");
    // One boost is used up, but the general is still dead. It takes the two boosts of the next
    // command to bring it back.
    ExpectTakenBack(New<BoostGeneralRevivalCmd>(3, BoostId, 1), DescribeGenerals,
                    "1:1*1+50 2:1*2+0 3:1*1+0d 4:1*1+0 | 1 | 6 5 | 1000 100 7");
    ExpectTakenBack(New<BoostGeneralRevivalCmd>(3, BoostId, 2), DescribeGenerals,
                    "1:1*1+50 2:1*2+0 3:1*1+0 4:1*1+0 | 1 | 6 5 | 1000 100 6");
    // The energy is filled up to the maximum of 20 for a fixed price of 30.
    ExpectTakenBack(New<RefillEnergyCmd>(), DescribeGenerals,
                    "1:1*1+50 2:1*2+0 3:1*1+0d 4:1*1+0 | 1 | 6 20 | 970 100 8");

    // The state is the initial one again, since all commands above were taken back. General 4
    // can't be activated because its type has no use. An active general can't be fed to another,
    // nor can one be named twice. Only a general of the highest level can rise in rank, which
    // general 1 at level 1 is not.
    const struct {
        int32_t Result;
        ErrorCode Expected;
    } refused[] = {
        {Do(New<ActivateGeneralCmd>(2, std::nullopt)), ErrorCode::Generals_InvalidGeneralPassed},
        {Do(New<ActivateGeneralCmd>(3, std::nullopt)), ErrorCode::Generals_GeneralIsDead},
        {Do(New<ActivateGeneralCmd>(4, std::nullopt)), ErrorCode::Generals_GeneralCannotPerformThisAction},
        {Do(New<ActivateGeneralCmd>(std::nullopt, 2)), ErrorCode::Generals_GeneralNotFound},
        {Do(New<FeedGeneralCmd>(2, Ids{4})), ErrorCode::Generals_GeneralHasMaxLevel},
        {Do(New<FeedGeneralCmd>(4, Ids{1})), ErrorCode::Generals_GeneralIsActive},
        {Do(New<FeedGeneralCmd>(1, Ids{4, 4})), ErrorCode::Generals_InvalidGeneralPassed},
        {Do(New<FeedGeneralCmd>(1, Ids{1})), ErrorCode::Generals_GeneralNotFound},
        {Do(New<RaiseGeneralRankCmd>(1, Ids{4})), ErrorCode::Generals_PredatorNeedsToBeMaxLevel},
        {Do(New<AwakenGeneralCmd>(2, 4)), ErrorCode::Generals_InvalidGeneralPassed},
        {Do(New<ReviveGeneralCmd>(1)), ErrorCode::Generals_InvalidGeneralPassed},
        {Do(New<SendGeneralToMonsterCmd>(1, 2)), ErrorCode::Generals_MonsterIsDead},
    };
    for (const auto& each : refused) EXPECT_EQ(each.Result, static_cast<int32_t>(each.Expected));

    EXPECT_EQ(Do(New<ActivateGeneralCmd>(2, 1)), Done);
    // An accepted command must lead to the same state on both sides.
    EXPECT_EQ(OnServer(DescribeGenerals), Own(DescribeGenerals));
    EXPECT_EQ(Do(New<SendGeneralToMonsterCmd>(2, 1)), Done);
    // The attack costs 5 energy, which is all there was. General 2 has left the active list, which
    // is now empty.
    EXPECT_EQ(Own(DescribeGenerals), "1:1*1+50 2:1*2+0 3:1*1+0d 4:1*1+0 |  | 6 0 | 1000 100 8");
    // The client remembers who was sent, so that the same general can be offered again.
    EXPECT_EQ(AppModel::ReadUser().Generals().GetLastUsedGeneral(GeneralUsageType::Monster), 2);
    EXPECT_EQ(Do(New<SendGeneralToMonsterCmd>(2, 1)), static_cast<int32_t>(ErrorCode::Generals_NotEnoughEnergy));
}

/// Returns the items with their slots. "?" marks sealed items, and "*" items that are being upgraded or destroyed. Then
/// follow the dust, the last open slot and the items from the black market.
String DescribeInventory(const UserGameData& data) {
    const auto& inventory = *data.InventoryData;
    // The slot is dereferenced without a check, so this works only while each item has one.
    const auto items = inventory.InventoryItemsById.Values().OrderBy(&SceneObject::Id).Select([](const auto& item) {
        return Format("{0}@{1}{2}{3}", item->Id, *item->InventoryItemInfo->SlotId,
                      item->InventoryItemInfo->Sealed ? "?" : "",
                      item->ConstructionInfo->ConstructionStartTime ? "*" : "");
    });
    return Format("{0} | {1} {2} {3}", Join(items), inventory.DustAmount, inventory.LastUnlockedSlotId,
                  CountItems(data));
}

TEST_F(HeroesServerTest, ItemsAreWornUpgradedAndTurnedToDust) {
    using Slots = Dictionary<int64_t, int32_t>;
    // The worn item and the stored one exchange their slots in one step.
    ExpectTakenBack(New<SwapInventoryItemsCmd>(1, 2), DescribeInventory, "1@2 2@1 3@3? | 40 3 8");
    ExpectTakenBack(New<MoveInventoryItemFromActiveSlotCmd>(1, 5), DescribeInventory, "1@5 2@2 3@3? | 40 3 8");
    // The dictionary maps item ids to new slots. Items 2 and 3 trade places, which works only if
    // all moves are applied together, since each target is still occupied.
    ExpectTakenBack(New<ReorderInventoryCmd>(Slots{{2, 3}, {3, 2}}), DescribeInventory, "1@1 2@3 3@2? | 40 3 8");
    // The price of 30 dust is paid at once, 40 - 30 = 10, while the upgrade itself takes an hour.
    ExpectTakenBack(New<UpgradeInventoryItemCmd>(2), DescribeInventory, "1@1 2@2* 3@3? | 10 3 8");
    // The dust is gained only when the destruction is over, so the amount stays at 40 for now.
    ExpectTakenBack(New<DismantleInventoryItemCmd>(2), DescribeInventory, "1@1 2@2* 3@3? | 40 3 8");
    ExpectTakenBack(New<RemoveInventoryItemCmd>(3), DescribeInventory, "1@1 2@2 | 40 3 8");
    // The last open slot moves from 3 to 4. The price is in money, which this description doesn't
    // show.
    ExpectTakenBack(New<BuyInventoryStorageSlotsCmd>(), DescribeInventory, "1@1 2@2 3@3? | 40 4 8");

    // The targets show one obstacle each: slot 1 is worn by item 1, slot 4 is locked, slot 5
    // belongs to storage, and slot 6 is free but item 3 is sealed. A worn item can't be
    // dismantled, and only sealed items can be removed.
    const struct {
        int32_t Result;
        ErrorCode Expected;
    } refused[] = {
        {Do(New<MoveInventoryItemToActiveSlotCmd>(2, 1)), ErrorCode::Inventory_SlotIsOccupied},
        {Do(New<MoveInventoryItemToActiveSlotCmd>(2, 4)), ErrorCode::Inventory_SlotIsLocked},
        {Do(New<MoveInventoryItemToActiveSlotCmd>(2, 5)), ErrorCode::Inventory_InvalidSlotKind},
        {Do(New<MoveInventoryItemToActiveSlotCmd>(3, 6)), ErrorCode::Inventory_InventoryItemIsSealed},
        {Do(New<DismantleInventoryItemCmd>(1)), ErrorCode::Unknown},
        {Do(New<RemoveInventoryItemCmd>(2)), ErrorCode::Inventory_InventoryItemIsNotSealed},
        {Do(New<UnsealInventoryItemCmd>(2)), ErrorCode::Inventory_InventoryItemIsSealed},
    };
    for (const auto& each : refused) EXPECT_EQ(each.Result, static_cast<int32_t>(each.Expected));

    // Slot 6 is free and of the worn kind, so the same item that was refused above is accepted
    // here.
    EXPECT_EQ(Do(New<MoveInventoryItemToActiveSlotCmd>(2, 6)), Done);
    EXPECT_EQ(Do(New<UpgradeInventoryItemCmd>(2)), Done);
    // The server charges less dust than the client expected.
    EXPECT_EQ(Own(DescribeInventory), "1@1 2@6* 3@3? | 15 3 8");
    // The dust is 40 - 25 = 15 and not the 10 of the client's own calculation, so the server's
    // amount has replaced it.
    EXPECT_EQ(OnServer(DescribeInventory), Own(DescribeInventory));
    // One upgrade is possible at a time, and item 2 is still busy.
    EXPECT_EQ(Do(New<UpgradeInventoryItemCmd>(1)),
              static_cast<int32_t>(ErrorCode::Inventory_InventoryItemIsInProgress));

    EXPECT_EQ(Do(New<UnsealInventoryItemCmd>(3)), Done);
    const auto user = AppModel::ReadUser();
    // The type was unknown while the item was sealed, and it has to be filled in from the answer.
    EXPECT_TRUE(user.Inventory().GetInventoryItem(3)->Type());
    EXPECT_TRUE(user.BlackMarket().HasItems(TierKey));  // This key doesn't open such items.
    // Opening the item has used up the key that fits.
    EXPECT_FALSE(user.BlackMarket().HasItems(Key));
}

TEST_F(HeroesServerTest, AnItemThatIsNotInStorageYetTakesThePlaceOfAWornOne) {
    const auto configuration = Clone(StaticData::Current());
    // Slot 2 gets a kind that is neither worn nor storage. Item 2 lies there, as it is issued only
    // tomorrow.
    configuration->InventoryData = Parse<StaticInventoryData>(
        R"({"InventorySlots":[
                {"Id":1,"Kind":0,"InventoryItemGroups":[0]},{"Id":2,"Kind":2},{"Id":3,"Kind":1},{"Id":5,"Kind":1}]})");
    StaticData::SetCurrent(configuration, {});
    // The change is made in the client's state alone. Each temporary guard ends with its
    // statement.
    AppModel::EditUser().Inventory().GetInventoryItem(2)->InventoryItemInfo->IssueTime =
        AppModel::EditUser().RawGameData()->NormalizationTime.AddDays(1);
    // Item 1 goes to the storage slot 5, and item 2 takes the worn slot 1 that becomes free.
    AppModel::EditUser().Inventory().Storage().MoveAndSwap(1, 2, 5);
    // The exchange may take several commands and frames, so the server's state is polled until it
    // matches. Item 77 doesn't exist, so the command that is used for waiting changes nothing.
    vantrel::Await([this] {
        Do(New<RemoveInventoryItemCmd>(77));  // This command waits until the earlier ones are finished.
        Frame();
        return OnServer(DescribeInventory) == "1@5 2@1 3@3? | 40 3 8";
    });
    // The client must end with the same arrangement as the server.
    EXPECT_EQ(Own(DescribeInventory), "1@5 2@1 3@3? | 40 3 8");
}

TEST_F(HeroesServerTest, TheOrderOfTheStorageIsSavedBeforeAnItemIsWorn) {
    {
        // Move changes the order in storage, and Equip then wears item 2 from its new place. The
        // guard is released at the end of the block, before anything is waited for.
        const auto user = AppModel::EditUser();
        user.Inventory().Storage().Move(2, 5);
        // Slot 2 is free only because item 2 has just left it, so the order of the two moves
        // counts.
        user.Inventory().Storage().Move(3, 2);
        user.Inventory().Storage().Equip(2, 6);
    }
    // A further command waits until the earlier ones are finished.
    const auto wait = [] { Do(New<RemoveInventoryItemCmd>(77)); };
    wait();
    // The new order of the storage has arrived, but item 2 is still in slot 5. Wearing it has to
    // wait, or the server would apply the order to an item that is already worn.
    EXPECT_EQ(OnServer(DescribeInventory), "1@1 2@5 3@2? | 40 3 8");
    // The next frame lets the waiting command go out, and the second wait covers it.
    Frame();
    wait();
    EXPECT_EQ(OnServer(DescribeInventory), "1@1 2@6 3@2? | 40 3 8");
}

}
}
