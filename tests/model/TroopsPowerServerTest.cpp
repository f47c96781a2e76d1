/*
 * Compares the power that the app calculates for each troop type with the answer of the server, at
 * four places and for both attack and defence. Strengthen first writes extra bonuses into the
 * server's state, then the sign-in brings that state to the app. From then on both sides work from
 * the same player, the same four generals and the same type, so that a difference points to the
 * formulas.
 */
#include "base/Clone.h"
#include "base/text/Format.h"
#include "model/DeedsFixture.h"
#include "model/army/TroopsPowerParams.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/config/SceneObjectType.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/market/UserVipData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/player/UserStatsData.h"
#include "model/quests/Achievement.h"
#include "model/quests/AllianceAchievementType.h"

namespace vantrel {
namespace {

class TroopsPowerServerTest : public DeedsFixture {
protected:
    /// Gives the player further bonuses for the troops.
    void Strengthen() const {
        // This is a separate copy of the state. Nothing changed in it counts until it is posted
        // back at the end of the method.
        const auto user = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        auto& data = *user->GameData;
        // The end is counted from the time in the state and not from the clock of the machine, so
        // the bonuses last a day beyond that time whenever the test runs.
        const DateTime tomorrow = data.NormalizationTime.AddDays(1);
        // The player is both owner and target of the effect. Effects are added to those that the
        // state already has.
        const auto helpWith = [&](EffectTypeId typeId, double percents) {
            const auto effect = New<EffectItem>();
            effect->OwnerUserId = effect->TargetUserId = user->Id;
            effect->TypeId = typeId;
            effect->ActiveState = New<EffectItemState>();
            effect->ActiveState->Until = tomorrow;
            effect->ActiveState->Power = percents;
            data.EffectData->EffectItems.Add(effect);
        };
        helpWith(EffectTypeId::UserAttackPowerBonus, 10);
        helpWith(EffectTypeId::UserDefensePowerBonus, 20);
        helpWith(EffectTypeId::UserAttackAndDefensePowerBonus, 50);
        data.VipData = New<UserVipData>();
        data.VipData->VipLevel = 4;
        data.VipData->ActiveState = New<VipState>();
        data.VipData->ActiveState->EndTime = tomorrow;
        const auto tier = New<TroopsTierObjLevelInfo>();
        tier->ConstructionInfo = New<ConstructionObjInfo>();
        tier->AttackBonus = 3;
        tier->DefenceBonus = 2;
        // The new dictionary replaces any earlier tiers, which leaves tier 1 as the only one with
        // points.
        data.TroopsData->TiersLevelInfo = Dictionary<int32_t, Ref<TroopsTierObjLevelInfo>>::New();
        data.TroopsData->TiersLevelInfo.Set(1, tier);
        const auto achievement = New<AllianceAchievementUserInfo>();
        achievement->TypeId = AllianceAchievementTypeId::Raiders;
        achievement->ActiveLevel = 3;
        data.StatsData->AllianceAchievementsExtended = {achievement};
        server.Post("state.wire", std::string(JsonMain::ToJsonStr(user)));
    }
};

/// The screens must show the same bonuses that the server uses in a fight.
TEST_F(TroopsPowerServerTest, IsTheSameAsOnTheServer) {
    using enum TroopsBonusType;
    // Empty flags mean that the app is asked for no bonus beyond its usual ones. Each row must
    // name the flags that match what the server applies at that place, separately for the
    // attacking and the defending side.
    const struct {
        const char* Place;  // the name of the place on the server
        TroopsBonusType Attack, Defence;
    } scenes[] = {
        {"in_raid", {}, ActiveGeneralsBonus},
        {"at_home", {}, VipSectorDefenceBonus | ActiveGeneralsBonus},
        {"at_tower", VipTowerAttack | TowerBonus, {}},
        {"at_city", VipAllianceCityAttack | AllianceCityBonus, {}},
    };
    // This must come before the sign-in, or the app would start from a state without these
    // bonuses.
    Strengthen();
    SignInWithAlliance();
    StaticData::SetCurrent(Clone(StaticData::Current()), {.TroopsLevels = true});
    const auto user = AppModel::ReadUser();
    // These ids must stay the same as GeneralIds in the request below, or the two sides would
    // count different generals.
    const auto leaders = user.Generals().Get({1, 2, 3, 4});
    for (const auto& type : StaticData::Current()->SceneObjectTypes) {
        if (!type->IsTroop()) continue;
        for (const auto& [place, attack, defence] : scenes) {
            const auto onServer = [&](const char* defends) {
                // Format needs doubled braces for the literal ones. Defends is put in without
                // quotes, so it has to be the text true or false.
                constexpr auto SceneJson =
                    R"({{"Type": {0}, "Place": "{1}", "Defends": {2}, "GeneralIds": [1, 2, 3, 4]}})";
                // std::stod throws when the reply doesn't begin with a number, so an error text
                // fails the test instead of passing for a power.
                return std::stod(server.Post("strength", std::string(Format(SceneJson, type->Id, place, defends))));
            };
            // A failure inside the loops would otherwise not tell which type and place it belongs
            // to.
            SCOPED_TRACE(std::to_string(type->Id) + " " + place);
            EXPECT_NEAR(user.Troops().GetAttackPower(*type, {.UnitGenerals = leaders, .BonusType = attack}),
                        onServer("false"), 1e-6);
            EXPECT_NEAR(user.Troops().GetAverageDefenderPower(*type, {.UnitGenerals = leaders, .BonusType = defence}),
                        onServer("true"), 1e-6);
        }
    }
}

}
}
