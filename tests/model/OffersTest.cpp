/*
 * Checks that the client's model arrives at the same prices, durations, refusals and bonuses as a
 * sandbox server. The fixture reads state, configuration, parameters and clock from the server and
 * rebuilds the global AppModel from them. The tests then compare the model's results with the
 * server's lists, or post the resulting state back and expect an empty list of differences. Time
 * stands still on both sides unless a test advances the server's clock, so both calculate for the
 * same moment. AppModel and StaticData are global, so they must be reset and filled in a fixed
 * order before a test reads them.
 */
#include <functional>

#include "base/Clone.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/army/TroopsFactory.h"
#include "model/army/UserTroopsData.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyCenter.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserInventoryData.h"
#include "model/heroes/UserSkillData.h"
#include "model/heroes/UserWisdomSkillsData.h"
#include "model/market/UserVipData.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"
#include "support/PlayerFixture.h"
#include "support/SandboxServer.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

/// The price and time that the server calculates for the next level of an object.
class Offer : public Object {
    VANTREL_OBJECT(Offer)
    int64_t Id = 0;
    int32_t TypeId = 0;
    int32_t Level = 0;
    // Null if the server would sell the level. Otherwise the text has to contain the name of the
    // client's BuyableStatus.
    String Refusal;
    // Nine amounts, in the order of the parameters of the Resources constructor.
    List<double> Price;
    // Only the first amount, the gold, is compared.
    List<double> InstantPrice;
    int64_t Ticks = 0;
};

/// The price that the server calculates for something else, such as training troops or finishing work at once.
class Cost : public Object {
    VANTREL_OBJECT(Cost)
    String Kind;
    // What this identifies depends on Kind: for "Level" it is an object type, for "Cancelled" a
    // single building or technology of the player.
    int32_t Id = 0;
    // For the kind "End", this carries the number of a BoostTypeId instead of a level.
    int32_t Level = 0;
    List<double> Price;
};

}

VANTREL_TYPE(Cost, Object, FIELD(Kind, "Kind"), FIELD(Id, "Id"), FIELD(Level, "Level"), FIELD(Price, "Price"))
VANTREL_TYPE(Offer, Object,
    FIELD(Id, "Id"), FIELD(TypeId, "TypeId"), FIELD(Level, "Level"), FIELD(Refusal, "Refusal"), FIELD(Price, "Price"),
    FIELD(InstantPrice, "InstantPrice"), FIELD(Ticks, "Ticks"))

namespace {

class OffersTest : public PlayerFixture {
protected:
    template <class T>
    Held<T> Read(const char* control) const {
        return JsonMain::FromJsonStr<T>(String(server.Get(control)));
    }
    // Moves the server's clock before the state is read, so the client enters at the new time. The
    // doubled braces are escapes of Format: "30h" becomes {"Advance": "30h"}.
    Ref<User> EnterAfter(const char* time) const {
        server.Post("clock", Format(R"({{"Advance": "{0}"}})", time).View().data());
        return Enter();
    }
    // Starts the client anew from what the server holds at this moment. The features come first
    // because the configuration is set with them, and the configuration comes before the user
    // whose objects refer to it.
    Ref<User> Enter() const {
        AppModel::Reset();
        SetFeatures(Read<List<String>>("parameters"));
        const auto features = Features()->ForStaticData();
        StaticData::SetCurrent(Read<StaticData>("configuration.wire"), features);
        auto player = Read<User>("state.wire");
        AppModel::InitUser(player, List<int64_t>::New());
        const auto now = server.Get("clock");
        constexpr std::string_view TextBefore = "\"Milliseconds\": ";
        // The number begins right after the searched text, and stoll stops at the first character
        // that isn't a digit. From "Milliseconds": 1500} it reads 1500, whatever follows.
        AppModel::ServerTime().SetUtcNow(
            DateTime::FromUnixMilliseconds(std::stoll(now.substr(now.find(TextBefore) + TextBefore.size()))));
        return player;
    }
    // Needs a preceding Enter, because it compares the offers of the server with the current
    // AppModel.
    void CompareOffers() const {
        const auto user = AppModel::ReadUser();
        const auto offers = Read<List<Ref<Offer>>>("offers");
        // Without this check, an empty list would pass the test without comparing anything.
        EXPECT_GT(offers.Count(), 20);
        for (const auto& offer : offers) {
            SCOPED_TRACE(Format("{0} to level {1}", offer->TypeId, offer->Level).View());
            // Technologies are matched by their type, but buildings by their own id, since a
            // player can have several buildings of one type.
            const auto isSame = [&](const auto& object) {
                return object->IsTechnology() ? object->TypeId == offer->TypeId : object->Id == offer->Id;
            };
            auto object = user.Sector().Buildings().FirstOrDefault(isSame);
            if (!object) object = user.Technologies().Get().FirstOrDefault(isSame);
            // A failure here leaves CompareOffers at once, because the lines below dereference the
            // object.
            ASSERT_TRUE(object);
            const auto& type = *object->Type();
            const int32_t count = user.Sector().GetBuildingsCount(type.Id, 0);
            EXPECT_EQ(user.ConstructionData()->GetConstructionTicks(*object, count), offer->Ticks);
            EXPECT_TRUE(user.Shop().GetPriceWithDiscount(type, offer->Level)->Equals(AsResources(offer->Price)));
            // The instant price is a calculated fraction, so a tiny difference is tolerated here,
            // while the normal price above must be equal.
            EXPECT_NEAR(user.Shop().GetInstantPrice(type, offer->Level)->GoldMoney, offer->InstantPrice[0], 1e-9);
            const auto status = object->Buyable().Status;
            // A lack of resources isn't a refusal to the server, so without a refusal the client
            // may report either status.
            if (offer->Refusal.IsNull())
                EXPECT_TRUE(status == BuyableStatus::CanBeBought || status == BuyableStatus::NotEnoughResources);
            else
                EXPECT_TRUE(offer->Refusal.Contains(ToString(status)))
                    << offer->Refusal.View() << ToString(status).View();
        }
    }
    // Accepts the stored fields that refer to another object. Numbers, texts and lists are left
    // out, because Remove can only clear references.
    static bool IsRecord(const MemberInfo& member) { return member.IsStored() && member.type->kind == TypeKind::Class; }
    // Clears a field through its offset in the record. The memory there is treated as a
    // Ref<Object>, so the member must have passed IsRecord and must belong to the type of the
    // record.
    static void Remove(Object& record, const MemberInfo& member) {
        *reinterpret_cast<Ref<Object>*>(reinterpret_cast<std::byte*>(&record) + member.offset) = nullptr;
    }
    // The list must have at least nine elements.
    static Ref<Resources> AsResources(const List<double>& a) {
        return New<Resources>(a[0], a[1], a[2], a[3], a[4], a[5], a[6], a[7], a[8]);
    }

    const Ref<SteppedClock> clock = New<SteppedClock>();  // The server's clock stands still too.
    // Must be declared after the clock, because members are initialized in the order of their
    // declaration.
    const Using<SteppedClock> usingClock{clock};
    // With the rate 0, only the requests of EnterAfter move the server's time.
    const SandboxServer server{{"--rate", "0"}};
};

/// Returns the price that the client calculates, or null if the client doesn't know this kind.
Ref<Resources> PriceOf(const UserReadGuard& user, const Cost& cost) {
    // The number of troops has to be the one for which the server calculates its prices, or all
    // troop prices would differ.
    constexpr int32_t Some = 7;
    const auto& shop = user.Shop();
    // For some kinds the id isn't an object type. The result is therefore dereferenced only in the
    // branches that need a type.
    const auto type = StaticData::GetObjectType(cost.Id);
    const auto troops = New<Troops>(cost.Id, Some);
    // This price is calculated for one unit and then multiplied by 7, whereas the price for
    // finishing at once gets the number of troops itself.
    if (cost.Kind == "Training") return shop.GetPrice(*type, 1, true)->Scale(Some);
    if (cost.Kind == "TroopsAtOnce") return shop.GetInstantTroopsPrice(*type, Some);
    if (cost.Kind == "Healing") return shop.GetHealingPrice(*troops, false);
    if (cost.Kind == "HealingAtOnce") return shop.GetHealingPrice(*troops, true);
    // A duration travels as an amount of gold, so it can be compared like a price. Fractions of a
    // millisecond are cut off: 1500.7 becomes 1500.
    if (cost.Kind == "HealingTime")
        return Resources::FromGoldMoney(std::floor(user.Hospital().GetHealingTime(*troops).TotalMilliseconds()));
    if (cost.Kind == "Resurrection") return shop.GetResurrectionPrice(*troops, LossesType::Paid);
    if (cost.Kind == "Level") return shop.GetPriceWithDiscount(*type, cost.Level);
    if (cost.Kind == "LevelAtOnce") return shop.GetInstantPrice(*type, cost.Level);
    if (cost.Kind == "Item") return shop.GetBlackMarketItemPrice(cost.Id);
    if (cost.Kind == "MarketTroops") return shop.GetBlackMarketPrice(cost.Id, Some);
    if (cost.Kind == "End") return shop.GetInstantObjectPrice(BoostTypeId{cost.Level}, cost.Id);
    if (cost.Kind != "Cancelled") return nullptr;
    // The id belongs to one building or technology here. It must be found in one of the two lists,
    // because the result is dereferenced.
    const auto isIt = [&](const auto& object) { return object->Id == cost.Id; };
    const auto building = user.Sector().Buildings().FirstOrDefault(isIt);
    return shop.GetCompensation(building ? *building : *user.Technologies().Get().FirstOrDefault(isIt));
}

/// Starts all work that takes time.
void BeginAll(UserGameData& data) {
    // The counter lives in the lambda and grows with each call, so each work ends at a different
    // time: the first after 1.3 hours, the second after 2.6, the third after 3.9. Prices that
    // depend on the remaining time thus differ between the objects.
    auto begin = [&, hours = 0.0](Ref<ConstructionObjInfo>& work) mutable {
        if (!work) work = New<ConstructionObjInfo>();
        work->ConstructionStartTime = data.NormalizationTime;
        work->ConstructionFinishTime = data.NormalizationTime + TimeSpan::FromHours(hours += 1.3);
    };
    // Objects that can't be bought have no work to start and are skipped.
    for (const auto& all : {data.Sector->SectorScene->SceneObjects, data.TechnologyCenter->ResearchedTechnologies})
        for (const auto& each : all)
            if (each->SaleableInfo()) begin(each->ConstructionInfo);
    for (const auto& each : data.InventoryData->InventoryItemsById) begin(each.Value->ConstructionInfo);
    for (const auto& each : data.DragonData->Abilities) begin(each->ConstructionInfo);
    for (const auto& each : data.ExternalSlotsData->BuildingsData->Buildings) begin(each->ConstructionInfo);
    // The skills of the player are replaced by a single one, whose work is running.
    const auto skill = New<Skill>();
    skill->TypeId = 1;
    begin(skill->ConstructionInfo);
    data.SkillData = New<UserSkillData>();
    data.SkillData->Skills = List<Ref<Skill>>{skill};
    const auto healing = New<TroopsHealing>();
    healing->Troops = New<Troops>(1, 20);
    begin(healing->ConstructionInfo);
    data.TroopsData->HealingTroops = List<Ref<TroopsHealing>>{healing};
    auto& orders = data.TroopsData->TroopsFactory->Orders;
    orders.Clear();
    for (const int32_t typeId : {1, 1, 5, 9, 13}) {
        // The counter is raised before use, so the new ids continue after the last one that was
        // given out.
        const auto order = New<TroopsOrder>(++data.TroopsData->TroopsFactory->LastOrderId, typeId, 5, std::nullopt);
        // The second order has the same type as the first and isn't started, so the data also
        // contains an order that is still waiting. The other four are started.
        if (orders.Count() != 1) begin(order->ConstructionInfo);
        orders.Add(order);
    }
}

TEST_F(OffersTest, PricesDurationsAndLimitsAreThoseOfTheServer) {
    EnterAfter("0h");
    CompareOffers();
    // After this time, all work is finished.
    EnterAfter("30h");
    CompareOffers();
}

TEST_F(OffersTest, BonusesAddUpAsOnTheServer) {
    const auto player = EnterAfter("5m");
    {
        // The block ends the editing before the state is written as JSON below.
        auto user = AppModel::EditUser();
        user.ConstructionData()->UpdateAcceleration(user, user.RawGameData()->NormalizationTime);
    }
    EXPECT_EQ(server.Post("compare/state", std::string(JsonMain::ToJsonStr(player))), "[]\n");
}

/// Tests everything that the configuration offers, with each bonus separately.
TEST_F(OffersTest, WhatIsShownIsWhatIsTaken) {
    using Change = std::function<void(UserGameData&)>;
    // Makes a change that adds one effect with the power 25. The inner lambda copies the type,
    // because it runs long after the outer one has returned.
    const auto effect = [](EffectTypeId typeId) {
        return [typeId](UserGameData& data) {
            const auto item = New<EffectItem>();
            item->OwnerUserId = item->TargetUserId = 1001;
            item->TypeId = typeId;
            item->ActiveState = New<EffectItemState>();
            item->ActiveState->Until = data.NormalizationTime + TimeSpan::FromHours(30);
            item->ActiveState->Power = 25;
            data.EffectData->EffectItems.Add(item);
        };
    };
    // Each change is applied to a fresh copy of the state, so bonuses never add up between the
    // rows. "nothing" keeps the VIP status that the server's state has, and "no VIP" takes it
    // away.
    const std::pair<const char*, Change> bonuses[] = {
        {"nothing", [](UserGameData&) {}},
        {"VIP",
         [](UserGameData& data) {
             data.VipData->VipLevel = 5;
             data.VipData->ActiveState = New<VipState>();
             data.VipData->ActiveState->EndTime = data.NormalizationTime + TimeSpan::FromHours(30);
         }},
        {"no VIP", [](UserGameData& data) { data.VipData->ActiveState = nullptr; }},
        {"research", effect(EffectTypeId::ResearchAcceleration)},
        {"construction", effect(EffectTypeId::ConstructionAcceleration)},
        {"infantry", effect(EffectTypeId::InfantryTrainingBoost)},
        {"armoured troops", effect(EffectTypeId::ArmoredTrainingBoost)},
        {"artillery", effect(EffectTypeId::ArtilleryTrainingBoost)},
        {"aerospace troops", effect(EffectTypeId::AirTrainingBoost)},
        {"all troops", effect(EffectTypeId::AllTroopsTrainingSpeed)},
        {"dragon", effect(EffectTypeId::DragonAbilitiesResearchAcceleration)},
        {"wisdom",
         [](UserGameData& data) {
             // Activates every skill of the tree at once, without regard to the order in which a
             // player could get them.
             data.WisdomSkillsData->ActiveWisdomSkills = List<Ref<UserWisdomSkill>>::New();
             for (const auto& level : StaticData::Current()->WisdomSkillsData->WisdomSkillTree)
                 for (const auto& each : level.Value->Skills) {
                     const auto skill = New<UserWisdomSkill>();
                     skill->Id = each->Id;
                     data.WisdomSkillsData->ActiveWisdomSkills.Add(skill);
                 }
         }},
        {"second buildings",
         [](UserGameData& data) {
             auto& all = data.Sector->SectorScene->SceneObjects;
             // The loop runs over a copy of the list, because it adds to the original. Otherwise
             // it would also meet the objects it has just added.
             for (const auto& each : all.ToList()) {
                 const auto another = Clone(each);
                 // The offset keeps the ids apart from those of the originals: 12 becomes 10012.
                 another->Id += 10'000;
                 another->ConstructionInfo->Level = 0;
                 // Each copy was started before its original, so it counts for the price of the original.
                 if (auto& start = another->ConstructionInfo->ConstructionStartTime) start = start->AddMinutes(-1);
                 all.Add(another);
             }
         }},
        {"first troops", [](UserGameData& data) { data.ConstructionData->BuildTrooperFaster = true; }},
    };
    // The configuration must be in place before the loop, since a change may read
    // StaticData::Current before the next Enter.
    Enter();
    const String before(server.Get("state.wire"));
    for (const auto& [name, change] : bonuses) {
        SCOPED_TRACE(name);
        const auto state = JsonMain::FromJsonStr<User>(before);
        // The work is started before the change is applied, because "second buildings" copies
        // objects together with their running work.
        BeginAll(*state->GameData);
        change(*state->GameData);
        // The server gets the changed state first. The costs and the state that Enter loads
        // afterwards then both rest on it.
        server.Post("state.wire", std::string(JsonMain::ToJsonStr(state)));
        const auto costs = Read<List<Ref<Cost>>>("prices");
        const auto player = Enter();
        {
            auto user = AppModel::EditUser();
            // The resurrection prices are derived from the instant price of each troop at level 1.
            // They must be set before PriceOf is asked for a resurrection.
            auto prices = Dictionary<int32_t, double>::New();
            for (const auto& type : StaticData::Current()->SceneObjectTypes)
                if (const auto price = type->IsTroop() ? user.Shop().GetInstantPrice(*type, 1) : nullptr)
                    prices.Add(type->Id, price->GoldMoney);
            user.Shop().SetResurrectionPrices(prices);
            user.ConstructionData()->UpdateAcceleration(user, user.RawGameData()->NormalizationTime);
        }
        EXPECT_EQ(server.Post("compare/state", std::string(JsonMain::ToJsonStr(player))), "[]\n");
        EXPECT_GT(costs.Count(), 1000);
        const auto user = AppModel::ReadUser();
        for (const auto& cost : costs) {
            SCOPED_TRACE(Format("{0} {1}, {2}", cost->Kind, cost->Id, cost->Level).View());
            const auto told = PriceOf(user, *cost);
            const auto taken = AsResources(cost->Price);
            // A kind that the client doesn't know counts as free, so the test fails if the server
            // takes anything for it.
            EXPECT_EQ((told ? told : New<Resources>())->ToString(), taken->ToString());
            // Rounding must not change what the server takes, so the amounts have to be rounded
            // already.
            EXPECT_TRUE(taken->Equals(*Resources::Round(*taken)));
        }
    }
}

TEST_F(OffersTest, AnyPartOfTheStateOrTheConfigurationMayBeMissing) {
    // The texts are loaded once but parsed anew for each case, because Remove damages the objects
    // made from them.
    const String state(server.Get("state.wire")), configuration(server.Get("configuration.wire"));
    const auto parameters = Read<List<String>>("parameters");
    // Enters with one record missing from the state or from the configuration. A null pointer
    // leaves that side complete.
    const auto enterWithout = [&](const MemberInfo* ofState, const MemberInfo* ofConfiguration) {
        AppModel::Reset();
        SetFeatures(parameters);
        auto data = JsonMain::FromJsonStr<StaticData>(configuration);
        if (ofConfiguration) Remove(*data, *ofConfiguration);
        // Drops the configuration of the previous case first, so that it can't stand in for the
        // record removed now.
        StaticData::SetCurrent(nullptr, {});
        StaticData::SetCurrent(data, Features()->ForStaticData());
        const auto player = JsonMain::FromJsonStr<User>(state);
        if (ofState) Remove(*player->GameData, *ofState);
        AppModel::InitUser(player, List<int64_t>::New());
        auto user = AppModel::EditUser();
        user.Buying().Update(BuyingCheck::All);
        // One of the cases removes this very record, and then there is no acceleration to update.
        if (player->GameData->ConstructionData)
            user.ConstructionData()->UpdateAcceleration(user, player->GameData->NormalizationTime);
    };
    // The members of the base types are listed with those types, so the loop climbs up to them.
    for (const auto* type = &UserGameData::ThisType; type; type = type->base) {
        for (const auto& member : type->members) {
            if (!IsRecord(member)) continue;
            EXPECT_NO_THROW(enterWithout(&member, nullptr)) << member.name;
        }
    }
    for (const auto& member : StaticData::ThisType.members) {
        const std::string_view name = member.name;
        // These three records are exempt, so the client may rely on them being in the
        // configuration.
        const bool isAlwaysThere = name == "KnownUsersData" || name == "AllianceData" || name == "VipData";
        if (!IsRecord(member) || isAlwaysThere) continue;
        EXPECT_NO_THROW(enterWithout(nullptr, &member)) << name;
    }
}

}
}
