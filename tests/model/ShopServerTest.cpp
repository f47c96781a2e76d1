/*
 * Runs shop, building, training, healing and research commands against a test server and checks
 * the result codes and the state the player is left with. The constructor prepares the server's
 * state and signs in only then, so the client starts from what was prepared. Helpers look up an
 * object in the signed-in user, wrap it as a UserRef and hand a command to Perform, which gives
 * back a code. They also fill lists of named steps, which one test runs as written and another in
 * any order. The remaining tests play single cases such as refusals, late cancelling and double
 * taps.
 */
#include "base/text/Format.h"
#include "core/EventSubscriber.h"
#include "model/DeedsFixture.h"
#include "model/army/HospitalCommands.h"
#include "model/army/Troops.h"
#include "model/army/TroopsCommands.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/BoostCommands.h"
#include "model/economy/BuyCommands.h"
#include "model/economy/BuyConstructionWorkerCmd.h"
#include "model/economy/ConstructionCommands.h"
#include "model/economy/ExternalBuildingCommands.h"
#include "model/economy/FutureCityCommands.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/StartResourceConversionJobCmd.h"
#include "model/economy/TechnologyCenter.h"
#include "model/economy/TechnologyResearchedNotification.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/AbilityCommands.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/InventoryItemCommands.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/SkillCommands.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserSkillData.h"
#include "model/map/MapPos.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/ImprovementCommands.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserAccount.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "net/ErrorCode.h"
#include "services/game/BaseGameCmd.h"

namespace vantrel {
namespace {

// The research center, barracks and wall are ids of single objects in the base, which Building
// looks up. They are not the type ids that Build takes.
constexpr int64_t ResearchCenter = 104;
constexpr int64_t Barracks = 102;
constexpr int64_t Cap = 1;
constexpr int64_t Wall = 127;
constexpr int32_t TenMinutes = 303;  // the item that shortens work by ten minutes
constexpr int32_t OneHour = 306;
constexpr int32_t Builder = 7000;  // the item for a temporary builder
constexpr int32_t TitaniteToBiochips = 1;
constexpr auto Jammer = static_cast<TroopsTypeId>(11003);
// Commands take a mine by this number, while buildings are passed as a UserRef.
constexpr int32_t ScrewsMine = 1, BrokenMine = 2;

/// At the start, both builders and the researcher are free.
class ShopServerTest : public DeedsFixture {
protected:
    // The gifts and the passed hour come first, so that the state read afterwards already holds
    // them.
    ShopServerTest() {
        server.Post("give", R"({"GoldMoney": 10000, "Money": 90000, "Titanite": 90000, "Uranium": 90000})");
        server.Post("clock", R"({"Advance": "1h"})");
        auto state = server.Get("state.wire");  // The state contains wounded troopers.
        // The entry goes right before the next key, so it has to end with a comma. If that key
        // were missing, find would give npos and insert would throw std::out_of_range, so a
        // changed format stops the test here and not later, when nobody is there to heal.
        state.insert(state.find("\"td\""), R"("rsd": {"r": [{"o": 1, "e": 9999999999999, "l": {"t": {"1": 500}}}]}, )");
        const std::string screws = R"("s": 45,)";  // too few for upgrading an outpost
        // The searched text includes the comma, so a longer number such as 450 doesn't match.
        state.replace(state.find(screws), screws.size(), R"("s": 400,)");
        server.Post("state.wire", state);
        SignIn();
    }

    /// Returns the resources, and all buildings and technologies with their levels and finish times.
    static String Own() {
        // Tests compare this text before and after a refusal, so only what is written here can be
        // noticed. Skills, abilities, inventory items and mines are not part of it.
        const auto& data = *AppModel::ReadUser().RawGameData();
        auto parts = List<String>::New();
        parts.Add(Resources::Round(*data.Account->Resources)->ToString());
        parts.Add(Format("{0} builders, {1} slots, a side of {2}", data.ConstructionData->ConstructionWorkersCount,
                         data.Sector->Slots.Count(), data.Sector->SectorScene->SizeX));
        const auto add = [&](const List<Ref<SceneObject>>& objects) {
            for (const auto& object : objects)
                parts.Add(Format("{0}: {1} at {2} until {3}", object->Id, object->TypeId, object->Level(),
                                 ConstructionObjInfo::FinishTimeOf(*object)));
        };
        // Only the type InfantryUnit1 is counted. Scouts and traps that are already trained don't
        // show up in the text.
        parts.Add(
            Format("{0} soldiers", data.TroopsData->Troops->Get(static_cast<int32_t>(TroopsTypeId::InfantryUnit1))));
        for (const auto& order : data.TroopsData->TroopsFactory->Orders)
            parts.Add(Format("Order {0}: {1} until {2}", order->Id, order->PendingCount,
                             ConstructionObjInfo::FinishTimeOf(*order)));
        // Technologies are scene objects as well, so one lambda writes both. The finish time is
        // included so that a lost timer is seen even if the level stays the same.
        add(data.Sector->SectorScene->SceneObjects);
        add(data.TechnologyCenter->ResearchedTechnologies);
        return String::Join("\n", parts);
    }

    // Pairs an object with the user. ReadUser is called each time, so the pair belongs to the
    // state of that moment.
    template <class T>
    static UserRef<T> Refer(const Ref<T>& object) {
        return {AppModel::ReadUser(), object};
    }
    /// Returns the first order, or a finished one if there is none.
    static UserRef<TroopsOrder> Order() {
        // FirstOrDefault gives null when nobody is in training. The new order in its place lets a
        // boosting step build its command even if it runs before the training steps, as can happen
        // with TryInAnyOrder.
        const auto order = AppModel::ReadUser().Troops().Factory().Orders().FirstOrDefault();
        return Refer(order ? order : New<TroopsOrder>());
    }
    static Ref<SceneObject> Building(int64_t id) { return AppModel::ReadUser().Sector().GetBuilding(id); }
    // Steps that cancel a new building rely on it being at the end of the list. When the steps are
    // mixed, this is whichever building is last by then.
    static Ref<SceneObject> LastBuilding() { return AppModel::ReadUser().Sector().Buildings().Last(); }
    /// Returns the player's technology, or a new one if the player hasn't researched it.
    static Ref<SceneObject> Technology(TechnologyTypeId typeId) {
        // A technology is found by its type, as the tests have no fixed id for it. If the player
        // lacks it, GetBuyingObject supplies one, so Research has something to buy, and Cancel or
        // a boost has an object to refer to.
        const auto type = StaticData::GetObjectType(static_cast<int32_t>(typeId));
        const auto isIt = [&](const auto& technology) { return technology->TypeId == type->Id; };
        const auto own = AppModel::ReadUser().Technologies().Get().FirstOrDefault(isIt);
        return own ? own : AppModel::ReadUser().Buying().GetBuyingObject(type);
    }

    // Takes a type id and a slot. The result is Done or the number of the error.
    int32_t Build(int32_t typeId, int32_t slotId) {
        return Perform(
            New<BuyBuildingCmd>(StaticData::GetObjectType(typeId), slotId, false, false, SceneLayer::Default));
    }
    int32_t Upgrade(int64_t id, bool instantly = false) {
        return Perform(New<UpgradeBuildingCmd>(Refer(Building(id)), instantly));
    }
    int32_t Research(TechnologyTypeId typeId, bool instantly = false) {
        return Perform(New<BuyTechnologyCmd>(Refer(Technology(typeId)), instantly));
    }
    // Soldiers are the default, so scouts and traps must be named by the caller.
    int32_t Train(int64_t count, bool instantly = false, TroopsTypeId typeId = TroopsTypeId::InfantryUnit1) {
        const auto type = StaticData::GetObjectType(static_cast<int32_t>(typeId));
        return Perform(New<BuyTroopsCmd>(SceneObjectFactory::MakeBuyingTroops(type, count, {}), instantly));
    }
    int32_t Heal(int64_t count) {
        const auto troops = New<Troops>(static_cast<int32_t>(TroopsTypeId::InfantryUnit1), count);
        return Perform(New<StartHealingCmd>(troops, false));
    }
    /// Finishes the healing of the troops that are being healed now.
    int32_t HealNow() {
        // Healing itself can be empty, so it is tested before its first entry is asked for. If
        // nobody is being healed, the command still goes out, with the id 0.
        const auto healing = AppModel::ReadUser().Troops().Healing();
        const auto first = healing ? healing.FirstOrDefault() : nullptr;
        return Perform(New<BuyTroopsHealingBoostCmd>(first ? first->Id : 0));
    }
    int32_t Cancel(const Ref<SceneObject>& object) { return Perform(New<CancelBuyCmd>(Refer(object))); }

    // Many steps need what an earlier one left behind: the cancelled building frees its builder,
    // then the barracks are upgraded, sped up and finished. The lambdas look up their objects only
    // when they run. If the list held the objects themselves, LastBuilding would be chosen before
    // the first step had built anything.
    Deeds InTheSector() {
        return {
            {"a building", [this] { return Build(BuildingTypeId::BuildingIdSenate, 10); }},
            {"no building", [this] { return Cancel(LastBuilding()); }},
            {"an upgrade", [this] { return Upgrade(Barracks); }},
            {"an upgrade sooner",
             [this] { return Perform(New<BuyBuildingBoostCmd>(Refer(Building(Barracks)), BoostItems{TenMinutes})); }},
            {"its end", [this] { return Perform(New<BuyBuildingBoostCmd>(Refer(Building(Barracks)))); }},
            {"an upgrade at once", [this] { return Upgrade(ResearchCenter, true); }},
            {"a wall", [this] { return Build(BuildingTypeId::BuildingIdWallLevel1, 51); }},
            {"research", [this] { return Research(TechnologyTypeId::CyberDog); }},
            {"no research", [this] { return Cancel(Technology(TechnologyTypeId::CyberDog)); }},
            {"research again", [this] { return Research(TechnologyTypeId::CyberDog); }},
            {"the end of research",
             [this] { return Perform(New<BuyTechnologyBoostCmd>(Refer(Technology(TechnologyTypeId::CyberDog)))); }},
            {"research at once", [this] { return Research(TechnologyTypeId::TitaniteProduction, true); }},
            {"soldiers", [this] { return Train(5); }},
            {"soldiers at once", [this] { return Train(5, true); }},
            {"more soldiers", [this] { return Train(90); }},
            {"the end of an order", [this] { return Perform(New<BuyTroopsOrderBoostCmd>(Order())); }},
            {"even more soldiers", [this] { return Train(120); }},
            {"scouts", [this] { return Train(3, false, TroopsTypeId::AirUnit1); }},
            {"more troops behind them", [this] { return Train(30, false, TroopsTypeId::AirUnit1); }},
            {"the end of those behind",
             [this] {
                 // Order would give the first order, but this step wants the one at the end. The
                 // condition accepts everything, so the result is the last order, or null if there
                 // is none.
                 const auto order = AppModel::ReadUser().Troops().Factory().Orders().LastOrDefault(
                     [](const auto&) { return true; });
                 return Perform(New<BuyTroopsOrderBoostCmd>(Refer(order ? order : New<TroopsOrder>())));
             }},
            {"traps at once", [this] { return Train(2, true, Jammer); }},
            {"the wounded", [this] { return Heal(5); }},
            {"others, who wait", [this] { return Heal(4); }},
            {"the end of the first, so that the others have their turn", [this] { return HealNow(); }},
            {"the end of all orders",
             [this] { return Perform(New<BuyTroopsQueueBoostCmd>(static_cast<int32_t>(TroopsGroupId::Infantry))); }},
            {"a better cap", [this] { return Perform(New<UpgradeInventoryItemCmd>(Cap)); }},
            {"that sooner by two items, which help as one",
             [this] {
                 // The step before this one has begun to improve the cap. Two items of ten minutes
                 // take twenty minutes off in one command.
                 const auto cap = Refer(AppModel::ReadUser().Inventory().GetInventoryItem(Cap));
                 return Perform(New<BuyInventoryBoostCmd>(cap, BoostItems{TenMinutes, 2}));
             }},
            {"biochips", [this] { return Perform(New<StartResourceConversionJobCmd>(TitaniteToBiochips, 3)); }},
            {"a builder for a while", [this] { return Perform(New<BuyBlackMarketItemCmd>(Builder, true, 1)); }},
            {"another one", [this] { return Perform(New<BuyBlackMarketItemCmd>(Builder, true, 1)); }},
            {"a builder, who takes the place of one", [this] { return Perform(New<BuyConstructionWorkerCmd>()); }},
            {"a better builder", [this] { return Perform(New<UpgradeConstructionWorkerCmd>()); }},
        };
    }
    // The mine's upgrade must start before its end can be bought, and the mine must be stored
    // before it can be placed again. This upgrade is why the constructor raises the screws from 45
    // to 400.
    Deeds OnTheMap() {
        return {
            {"a mine's prizes", [this] { return Perform(New<CollectPrizesCmd>(ScrewsMine)); }},
            {"its upgrade", [this] { return Perform(New<UpgradeExternalBuildingCmd>(ScrewsMine)); }},
            {"the end of it", [this] { return Perform(New<BuyExternalBuildingBoostCmd>(ScrewsMine, false)); }},
            {"storing it", [this] { return Perform(New<HideExternalBuildingCmd>(ScrewsMine)); }},
            {"placing it",
             [this] { return Perform(New<DeployExternalBuildingCmd>(ScrewsMine, New<MapPos>(121, 81))); }},
            {"a repair", [this] { return Perform(New<ReviveExternalBuildingCmd>(BrokenMine)); }},
        };
    }
    /// Returns the commands that shorten work with items and effects.
    Deeds SoonerByItems() {
        // Turns null into a new object of the same type, so a boost can be sent even if the player
        // has no such ability or skill yet. The type is taken from the dereferenced argument, with
        // the reference and const removed.
        const auto boosted = [](const auto& thing) {
            return thing ? Refer(thing) : Refer(New<std::decay_t<decltype(*thing)>>());
        };
        // This list is used only where the order is free, so its steps needn't follow from each
        // other: ability 2 is cancelled right before it is sped up. The boosts for training,
        // research and repair count on steps from the other two lists.
        return {
            {"items", [this] { return Perform(New<BuyBlackMarketItemCmd>(OneHour, false, 5)); }},
            {"a dragon's ability", [this] { return Perform(New<ImproveAbilityCmd>(2, false)); }},
            {"another one", [this] { return Perform(New<ImproveAbilityCmd>(3, false)); }},
            {"that at once", [this] { return Perform(New<ImproveAbilityCmd>(3, true)); }},
            {"no ability", [this] { return Perform(New<CancelImproveAbilityCmd>(2)); }},
            {"the ability sooner",
             [=, this] {
                 // The list outlives this method, so the lambda copies `boosted`. A reference to
                 // that local would dangle when the step runs.
                 return Perform(New<BuyAbilityBoostCmd>(boosted(AppModel::ReadUser().Dragon().GetAbility(2)),
                                                        BoostItems{OneHour, 1}));
             }},
            {"its end",
             [=, this] {
                 // Without items, a boost command ends the work outright.
                 return Perform(New<BuyAbilityBoostCmd>(boosted(AppModel::ReadUser().Dragon().GetAbility(2))));
             }},
            {"what the dragon does", [this] { return Perform(New<SaveAbilitiesCmd>(List<int32_t>{1})); }},
            {"that for an hour", [this] { return Perform(New<ActivateAbilitiesCmd>()); }},
            {"points for skills", [this] { return Perform(New<BuySkillPointsCmd>(3)); }},
            {"a skill", [this] { return Perform(New<ImproveSkillCmd>(1)); }},
            {"the skill sooner",
             [=, this] {
                 return Perform(
                     New<BuySkillBoostCmd>(boosted(AppModel::ReadUser().Skills().Get(1)), BoostItems{OneHour, 2}));
             }},
            {"the end of the skill",
             [=, this] { return Perform(New<BuySkillBoostCmd>(boosted(AppModel::ReadUser().Skills().Get(1)))); }},
            {"research sooner",
             [this] {
                 return Perform(
                     New<BuyTechnologyBoostCmd>(Refer(Technology(TechnologyTypeId::CyberDog)), BoostItems{OneHour, 1}));
             }},
            {"training sooner",
             [this] {
                 return Perform(New<BuyTroopsOrderBoostCmd>(Order(), false, BoostItems{TenMinutes, 1}));
             }},
            {"all training sooner",
             [this] {
                 // The group chooses a whole queue, so this boost isn't tied to one order.
                 return Perform(New<BuyTroopsQueueBoostCmd>(static_cast<int32_t>(TroopsGroupId::Infantry),
                                                            BoostItems{OneHour, 2}));
             }},
            {"no healing", [this] { return Perform(New<RemoveHealingCmd>(List<int32_t>{1})); }},
            {"a mine sooner",
             [this] {
                 // The second argument tells how to pay: it is true below, where the repair costs
                 // screws.
                 return Perform(New<BuyExternalBuildingBoostCmd>(ScrewsMine, false, BoostItems{OneHour, 1}));
             }},
            {"a repair for screws", [this] { return Perform(New<BuyExternalBuildingBoostCmd>(BrokenMine, true)); }},
            {"a mine that is repaired, upgraded",
             [this] { return Perform(New<UpgradeExternalBuildingCmd>(BrokenMine)); }},
        };
    }
};

// The map's steps run on the state that the sector's steps leave, so they must manage with the
// remaining resources.
TEST_F(ShopServerTest, WhatThePlayerDoesIsAsOnTheServer) {
    TryEach(InTheSector());
    TryEach(OnTheMap());
}

TEST_F(ShopServerTest, AnyOrderComesToTheSame) {
    // More is bought here than in the test above, so the player gets more to pay with. The client
    // has signed in already and learns of the gift from an answer.
    server.Post("give", R"({"Topazes": 1000, "BlackCrystals": 1000, "GoldMoney": 100000})");
    auto deeds = InTheSector();
    for (const auto& more : {OnTheMap(), SoonerByItems()}) deeds.insert(deeds.end(), more.begin(), more.end());
    TryInAnyOrder(deeds);
}

TEST_F(ShopServerTest, ARefusedSecondRepairLeavesTheFirstOne) {
    const auto wall = Building(Wall);
    // The running repair exists only in the client's objects, with one minute gone and one left.
    // The server isn't told of it.
    wall->BuildingInfo->Broken = true;
    wall->ConstructionInfo->ConstructionStartTime = AppModel::ServerTime().UtcNow().AddMinutes(-1);
    wall->ConstructionInfo->ConstructionFinishTime = AppModel::ServerTime().UtcNow().AddMinutes(1);
    const auto before = Own();
    server.Post("faults", R"([{"Code": 5, "Count": 0}])");
    EXPECT_EQ(Do(New<RepairBuildingCmd>(Refer(wall))), 5);
    // Own contains the wall's finish time, so this fails if the refusal clears the timer of the
    // running repair and doesn't restore it.
    EXPECT_EQ(Own(), before);
}

TEST_F(ShopServerTest, ResearchAtOnceIsAnnouncedOnce) {
    // Two technologies are needed because the gift at the end of the first round makes the second
    // answer carry the whole state. A technology that arrives that way must not be announced
    // again.
    for (const auto typeId : {TechnologyTypeId::TitaniteProduction, TechnologyTypeId::CyberDog}) {
        EXPECT_EQ(Research(typeId, true), Done);
        int32_t announced = 0;
        // The loop empties the queue, so the second round doesn't count messages of the first.
        // Other notifications are taken out too, but add 0.
        while (const auto notification = AppModel::EditUser().Notifications().Dequeue())
            announced += notification.Is<TechnologyResearchedNotification>();
        EXPECT_EQ(announced, 1);
        server.Post("give", R"({"GoldMoney": 1})");  // The next answer contains the whole state.
    }
}

TEST_F(ShopServerTest, NothingIsCancelledAfterAMinute) {
    EXPECT_EQ(Upgrade(Barracks), Done);
    // Both clocks move, as otherwise the client and the server would disagree about how long the
    // upgrade has been running. Cancelling ends at 60 seconds, so 61 is just too late.
    server.Post("clock", R"({"Advance": "61s"})");
    clock->Advance(TimeSpan(0, 0, 61));
    EXPECT_EQ(Cancel(Building(Barracks)), static_cast<int32_t>(ErrorCode::Cancel_CancellationPeriodIsOver));
}

/// With two banks, each level costs twice as much.
TEST_F(ShopServerTest, ASecondBankDoesntChangeTheRefund) {
    // The order of the steps matters: the upgrade is paid for while there is one bank and
    // cancelled while there are two. A refund worked out from the price at that moment would be
    // based on the doubled one.
    const auto bank = AppModel::ReadUser().Sector().GetBuildings(BuildingTypeId::BuildingIdBank, 1).First();
    TryEach({
        {"a better bank", [&] { return Upgrade(bank->Id); }},
        {"a second bank", [this] { return Build(BuildingTypeId::BuildingIdBank, 10); }},
        {"no better bank", [&] { return Cancel(Building(bank->Id)); }},
        {"no second bank", [this] { return Cancel(LastBuilding()); }},
    });
}

/// If the last order is already finished, the server starts another order for the new troops.
TEST_F(ShopServerTest, TroopsAreSpedUpAlsoWhenTheyWereOrderedAsTheLastOnesWereDone) {
    EXPECT_EQ(Train(1), Done);
    // The client's clock stays where it is, so for the client the first order still runs when the
    // server has already finished it.
    server.Post("clock", R"({"Advance": "20s"})");
    EXPECT_EQ(Train(20), Done);
    EXPECT_EQ(Train(1), Done);  // This answer contains the whole state.
    // This succeeds only if the order that the client names is one that the server knows.
    EXPECT_EQ(Perform(New<BuyTroopsOrderBoostCmd>(Order())), Done);
}

TEST_F(ShopServerTest, RefusesWhatTheRulesForbid) {
    constexpr auto CannotBeBought = static_cast<int32_t>(ErrorCode::Shop_ObjectCannotBeBought);
    const auto before = Own();
    EXPECT_EQ(Build(BuildingTypeId::BuildingIdConsulate, 10), CannotBeBought);  // The base already has this building.
    EXPECT_EQ(Build(BuildingTypeId::BuildingIdAirbase, 10), CannotBeBought);    // The player's level is too low.
    EXPECT_EQ(Upgrade(Wall), CannotBeBought);                                   // The wall has its highest level.
    // The barracks aren't being upgraded yet, so there is nothing to speed up.
    EXPECT_EQ(Do(New<BuyBuildingBoostCmd>(Refer(Building(Barracks)))),
              static_cast<int32_t>(ErrorCode::Boost_ObjectNotFoundOrNotConstructing));
    EXPECT_EQ(Own(), before);
    EXPECT_THAT(Differences(), testing::IsEmpty());

    // These two upgrades take both builders. InTheSector puts the same building into the same slot
    // while a builder is free, so the refusal below is due to the builders alone.
    EXPECT_EQ(Upgrade(Barracks), Done);
    EXPECT_EQ(Upgrade(ResearchCenter), Done);
    EXPECT_EQ(Build(BuildingTypeId::BuildingIdSenate, 10), CannotBeBought);  // No builder is free.
    EXPECT_EQ(Research(TechnologyTypeId::CyberDog), Done);
    // The only researcher is busy with the technology before.
    EXPECT_EQ(Research(TechnologyTypeId::Quarters), CannotBeBought);
}

/// The player taps again before the first answer arrives.
TEST_F(ShopServerTest, ATapTooManyIsDoneOnceAndNotTold) {
    std::vector<std::string> told;
    // The handler writes to `told` by reference, so the list is declared before the subscriber and
    // outlives it.
    EventSubscriber subscriber;
    subscriber.Subscribe<GlobalEventGameCmdError>("test", [&](const GlobalEventGameCmdError& error) {
        told.emplace_back(Format("{0}: {1}", error.Tag(), error.FaultDto()).View());
    });
    // `make` is called for each tap, so two separate commands go out. Both must end, but only one
    // may succeed.
    const auto tapTwice = [&](const char* what, const auto& make) {
        int over = 0, done = 0;
        {
            // The inner scope must close before Await. While `user` is held no answer can be used,
            // so the wait would be in vain.
            const auto user = AppModel::EditUser();  // The client can't use the first answer before the second tap.
            for (int i = 0; i < 2; ++i) make()->IfOk([&] { ++done; })->IfOver([&] { ++over; })->Execute();
        }
        // Waiting for both commands also keeps the two counters alive as long as something can
        // still write to them.
        Await([&] { return over == 2; });
        EXPECT_EQ(done, 1) << what;
    };
    // Each pair of taps on the barracks needs the one before: the upgrade is cancelled, started
    // again and then finished.
    const auto barracks = Refer(Building(Barracks));
    tapTwice("an upgrade", [&] { return New<UpgradeBuildingCmd>(barracks, false); });
    tapTwice("its price back", [&] { return New<CancelBuyCmd>(barracks); });
    tapTwice("an upgrade", [&] { return New<UpgradeBuildingCmd>(barracks, false); });
    tapTwice("its end", [&] { return New<BuyBuildingBoostCmd>(barracks); });
    const auto trooper = StaticData::GetObjectType(static_cast<int32_t>(TroopsTypeId::InfantryUnit1));
    EXPECT_EQ(Do(New<BuyTroopsCmd>(SceneObjectFactory::MakeBuyingTroops(trooper, 5, {}), false)), Done);
    tapTwice("the end of training",
             [] { return New<BuyTroopsQueueBoostCmd>(static_cast<int32_t>(TroopsGroupId::Infantry)); });
    EXPECT_THAT(told, testing::IsEmpty());
}

}
}
