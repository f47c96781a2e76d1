#include "screens/rewards/CombinedUserPrize.h"

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/army/BattleResult.h"
#include "model/army/Troops.h"
#include "model/economy/ExternalSlotResult.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/messages/Message.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/quests/AchievementType.h"
#include "model/quests/AllianceAchievementType.h"
#include "model/sector/TemporarySkin.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

static Ref<Troops> Copy(const Ref<const Troops>& troops) { return troops ? New<Troops>(*troops) : nullptr; }

/// Returns the resources that were taken in a robbery or in a raid location. Returns null if there are none. The
/// attacker gets a bonus in addition to the stolen resources. The defender's report leaves out this bonus, because the
/// defender hasn't lost it.
static Ref<Resources> GetSpoils(const BattleResult& battle) {
    const auto& robbery = battle.RobberyResult;
    if (robbery && robbery->Resources) {
        const auto robbed = robbery->Resources->Clone();
        const bool isDefender = battle.DefenderUserId == AppModel::UserId();
        return robbery->BonusResources && !isDefender ? robbed->Add(*robbery->BonusResources) : robbed;
    }
    const auto& raid = battle.RaidResult;
    return raid && raid->ResourcesTaken ? raid->ResourcesTaken->Clone() : nullptr;
}

/// Collects everything that the player has got in a battle: resources, troops, items, experience and points. Leaves out
/// what belongs to disabled features.
CombinedUserPrize::CombinedUserPrize(const Message& message) {
    const auto& body = *message.Body;
    const auto& battle = *body.BattleResult;
    const auto& raid = battle.RaidResult;
    const auto features = Features();

    const auto prize = New<UserPrize>();
    prize->Resources = GetSpoils(battle);
    // The message contains the troops that the player has won. For some raids, they are in `RaidResult` instead.
    const bool areTroopsInRaid = raid && !body.Troops;
    prize->Troops = Copy(areTroopsInRaid ? raid->Troops : body.Troops);
    prize->Experience = battle.NewExperience;
    prize->VipPoints = body.VipPoints.value_or(0);
    prize->BlackMarketItems = Dictionary<int32_t, int32_t>::New();
    for (const auto& items : {body.BlackMarketItems, raid ? raid->BlackMarketItems : nullptr}) {
        if (!items) continue;
        for (const auto& [id, count] : items)
            prize->BlackMarketItems.Set(id, prize->BlackMarketItems.GetValueOrDefault(id) + count);
    }
    // Depending on this setting, players get wisdom points either from experience or from battles. Show the points of
    // this battle only in the second case.
    const bool isWisdomFromExperience = features->WisdomSkills->ExperienceInfluenceEnabled;
    if (features->WisdomSkills->Enabled && !isWisdomFromExperience)
        prize->WisdomPoints = battle.WisdomPoints.value_or(0);
    // Players need screws for building and repairing outposts. Only the attacker of an outpost wins some.
    if (features->ExternalSlots->Enabled && battle.ExternalSlotResult && battle.AttackerUserId == AppModel::UserId())
        prize->ExternalBuildingScrews = ToInt32(battle.ExternalSlotResult->ScrewsForDestruction.value_or(0));

    Prize = prize;
    Antigen = battle.AntigenGained.value_or(0);
    GeneralEnergy = body.GeneralsEnergyPoints.value_or(0);
    BattleResult = body.BattleResult;
    MessageInventoryItems = body.InventoryItems;
}

/// Some levels of an achievement let the player rob other players more often. Returns how many robberies this level
/// adds. The configuration contains the total for each level, and 0 for levels that add nothing. So subtracts the last
/// lower total that isn't 0.
static int32_t GetRobberies(const AchievementType& type, int32_t level) {
    const int32_t total = type.LevelInfos[level]->RobberyCounter;
    if (total <= 0) return 0;
    for (int32_t lower = level - 1; lower >= 0; --lower)
        if (const int32_t lowerTotal = type.LevelInfos[lower]->RobberyCounter; lowerTotal > 0)
            return total - lowerTotal;
    return total;
}

/// Collects the rewards for a level of an achievement.
CombinedUserPrize::CombinedUserPrize(const AchievementType& type, int32_t level)
    : Robberies(GetRobberies(type, level)) {
    const auto& info = *type.LevelInfos[level];
    const auto prize = New<UserPrize>();
    prize->Resources = info.Resources ? info.Resources->Clone() : New<Resources>();
    prize->Resources->GoldMoney += info.GoldMoneyPrize;
    prize->Troops = Copy(info.TroopsPrize);
    prize->SkillPoints = info.SkillPoints;
    prize->ConstructionBlocks = info.ConstructionBlockPrize;
    prize->VipPoints = info.VipPoints;
    prize->BlackMarketItems = info.BlackMarketItemsPrize;
    Prize = prize;
}

CombinedUserPrize::CombinedUserPrize(const AllianceAchievementBonusInfo& info) : Antigen(info.AntigenBonus) {
    const auto prize = New<UserPrize>();
    prize->Troops = Copy(info.BonusUserTroops);
    prize->SkillPoints = info.BonusUserSkillPoints;
    Prize = prize;
}

CombinedUserPrize::CombinedUserPrize(const TemporarySkin& skin) : TempSkinEffects(List<Ref<const EffectInfo>>::New()) {
    TempSkinEffects.Add(skin.SkinEffectInfo);
    for (const auto& effect : skin.AdditionalEffectInfos) TempSkinEffects.Add(effect);
}

static Ref<const EffectInfo> MakeEffect(EffectTypeId type, std::optional<double> power,
                                        const Ref<const EffectPeriodicActionInfo>& action) {
    const auto effect = New<EffectInfo>();
    effect->TypeId = type;
    effect->Power = power;
    effect->PeriodicAction = action;
    return effect;
}

// The next two constructors take active effects: the first those of the player, the second those of another player.
// Active effects have the same icons as the effects of a skin, so both constructors store them in `TempSkinEffects`.
CombinedUserPrize::CombinedUserPrize(const List<Ref<EffectItem>>& effects)
    : TempSkinEffects(effects.Select([](const auto& effect) {
          const auto& state = effect->ActiveState;
          const auto action = state ? state->PeriodicEffectActionState : nullptr;
          return MakeEffect(effect->TypeId, state ? state->Power : std::nullopt, action ? action->ActionInfo : nullptr);
      })) {}

CombinedUserPrize::CombinedUserPrize(const List<Ref<LightEffectItem>>& effects)
    : TempSkinEffects(effects.Select([](const auto& effect) {
          const auto& action = effect->PeriodicAction;
          return MakeEffect(effect->TypeId, effect->Power, action ? action->ActionInfo : nullptr);
      })) {}

/// Creates a reward of black market items. `items` contains the number of each item by its id.
CombinedUserPrize::CombinedUserPrize(const Dictionary<int32_t, int32_t>& items) {
    const auto prize = New<UserPrize>();
    prize->BlackMarketItems = items;
    Prize = prize;
}

}
