#include "base/Register.h"
#include "base/text/Format.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "support/PlayerFixture.h"
#include "support/SandboxServer.h"

namespace vantrel {
namespace {

/// What the server asks for the next level of an object.
class Offer : public Object {
    VANTREL_OBJECT(Offer)
    int64_t Id = 0;
    int32_t TypeId = 0;
    int32_t Level = 0;
    String Refusal;
    List<double> Price;
    List<double> InstantPrice;
    int64_t Ticks = 0;
};

}

VANTREL_TYPE(Offer, Object, "Tests.Offer", FIELD(Id, "Id"), FIELD(TypeId, "TypeId"), FIELD(Level, "Level"),
             FIELD(Refusal, "Refusal"), FIELD(Price, "Price"), FIELD(InstantPrice, "InstantPrice"),
             FIELD(Ticks, "Ticks"))

namespace {

class OffersTest : public PlayerFixture {
protected:
    template <class T>
    Held<T> Read(const char* control) const {
        return JsonMain::FromJsonStr<T>(String(server.Get(control)));
    }
    Ref<User> EnterAfter(const char* time) const {
        server.Post("clock", Format(R"({{"Advance": "{0}"}})", time).View().data());
        AppModel::Reset();
        SetFeatures(Read<List<String>>("parameters"));
        const auto features = Features()->ForStaticData();
        StaticData::SetCurrent(Read<StaticData>("configuration.wire"), features);
        auto player = Read<User>("state.wire");
        AppModel::InitUser(player, List<int64_t>::New());
        return player;
    }
    void CompareOffers() const {
        const auto user = AppModel::ReadUser();
        const auto offers = Read<List<Ref<Offer>>>("offers");
        EXPECT_GT(offers.Count(), 20);
        for (const auto& offer : offers) {
            SCOPED_TRACE(Format("{0} to level {1}", offer->TypeId, offer->Level).View());
            const auto isSame = [&](const auto& object) {
                return object->IsTechnology() ? object->TypeId == offer->TypeId : object->Id == offer->Id;
            };
            auto object = user.Sector().Buildings().FirstOrDefault(isSame);
            if (!object) object = user.Technologies().Get().FirstOrDefault(isSame);
            ASSERT_TRUE(object);
            const auto& type = *object->Type();
            const int32_t count = user.Sector().GetBuildingsCount(type.Id, 0);
            EXPECT_EQ(user.ConstructionData()->GetConstructionTicks(*object, count, false), offer->Ticks);
            EXPECT_TRUE(user.Shop().GetPriceWithDiscount(type, offer->Level, true)->Equals(AsResources(offer->Price)));
            EXPECT_NEAR(user.Shop().GetInstantPrice(type, offer->Level)->GoldMoney, offer->InstantPrice[0], 1e-9);
            const auto status = object->Buyable().Status;
            if (offer->Refusal.IsNull())
                EXPECT_TRUE(status == BuyableStatus::CanBeBought || status == BuyableStatus::NotEnoughResources);
            else
                EXPECT_TRUE(offer->Refusal.Contains(ToString(status)))
                    << offer->Refusal.View() << ToString(status).View();
        }
    }
    static bool IsRecord(const MemberInfo& member) { return member.IsStored() && member.type->kind == TypeKind::Class; }
    static void Remove(Object& record, const MemberInfo& member) {
        *reinterpret_cast<Ref<Object>*>(reinterpret_cast<std::byte*>(&record) + member.offset) = nullptr;
    }
    static Ref<Resources> AsResources(const List<double>& a) {
        return New<Resources>(a[0], a[1], a[2], a[3], a[4], a[5], a[6], a[7], a[8]);
    }

    const SandboxServer server{{"--rate", "0"}};
};

TEST_F(OffersTest, PricesDurationsAndLimitsAreThoseOfTheServer) {
    EnterAfter("0h");
    CompareOffers();
    // Now nobody is busy any more.
    EnterAfter("30h");
    CompareOffers();
}

TEST_F(OffersTest, BonusesAddUpAsOnTheServer) {
    const auto player = EnterAfter("5m");
    {
        auto user = AppModel::EditUser();
        user.ConstructionData()->UpdateAcceleration(user, user.RawGameData()->NormalizationTime);
    }
    EXPECT_EQ(server.Post("compare/state", std::string(JsonMain::ToJsonStr(player))), "[]\n");
}

TEST_F(OffersTest, AnyPartOfTheStateOrTheConfigurationMayBeMissing) {
    const String state(server.Get("state.wire")), configuration(server.Get("configuration.wire"));
    const auto parameters = Read<List<String>>("parameters");
    const auto enterWithout = [&](const MemberInfo* ofState, const MemberInfo* ofConfiguration) {
        AppModel::Reset();
        SetFeatures(parameters);
        auto data = JsonMain::FromJsonStr<StaticData>(configuration);
        if (ofConfiguration) Remove(*data, *ofConfiguration);
        StaticData::SetCurrent(nullptr, {});
        StaticData::SetCurrent(data, Features()->ForStaticData());
        const auto player = JsonMain::FromJsonStr<User>(state);
        if (ofState) Remove(*player->GameData, *ofState);
        AppModel::InitUser(player, List<int64_t>::New());
        auto user = AppModel::EditUser();
        user.Buying().Update(true, true);
        if (player->GameData->ConstructionData)
            user.ConstructionData()->UpdateAcceleration(user, player->GameData->NormalizationTime);
    };
    for (const auto* type = &UserGameData::ThisType; type; type = type->base) {
        for (const auto& member : type->members) {
            if (!IsRecord(member)) continue;
            EXPECT_NO_THROW(enterWithout(&member, nullptr)) << member.name;
        }
    }
    for (const auto& member : StaticData::ThisType.members) {
        const std::string_view name = member.name;
        const bool isAlwaysThere = name == "KnownUsersData" || name == "AllianceData" || name == "VipData";
        if (!IsRecord(member) || isAlwaysThere) continue;
        EXPECT_NO_THROW(enterWithout(nullptr, &member)) << name;
    }
}

}
}
