#include "screens/rewards/CombinedUserPrize.h"

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/economy/ExternalSlotResult.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/messages/Message.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/quests/AchievementType.h"
#include "model/quests/AllianceAchievementType.h"
#include "model/sector/BattleResult.h"
#include "model/sector/TemporarySkin.h"
#include "model/sector/Troops.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

static Ref<Troops> Copy(const Ref<const Troops>& troops) { return troops ? New<Troops>(*troops) : nullptr; }

/// Returns the resources that the attacker has taken. For the attacker, this includes a bonus. The defender doesn't
/// lose the bonus.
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

/// Collects everything that a battle has brought to the player.
CombinedUserPrize::CombinedUserPrize(const Message& message) {
    const auto& body = *message.Body;
    const auto& battle = *body.BattleResult;
    const auto& raid = battle.RaidResult;
    const auto features = Features();

    const auto prize = New<UserPrize>();
    prize->Resources = GetSpoils(battle);
    prize->Troops = Copy(body.Troops || !raid ? body.Troops : raid->Troops);
    prize->Experience = battle.NewExperience;
    prize->VipPoints = body.VipPoints.value_or(0);
    prize->BlackMarketItems = Dictionary<int32_t, int32_t>::New();
    for (const auto& items : {body.BlackMarketItems, raid ? raid->BlackMarketItems : nullptr}) {
        if (!items) continue;
        for (const auto& [id, count] : items)
            prize->BlackMarketItems.Set(id, prize->BlackMarketItems.GetValueOrDefault(id) + count);
    }
    if (features->WisdomSkills->Enabled && !features->WisdomSkills->ExperienceInfluenceEnabled)
        prize->WisdomPoints = battle.WisdomPoints.value_or(0);
    if (features->ExternalSlots->Enabled && battle.ExternalSlotResult && battle.AttackerUserId == AppModel::UserId())
        prize->ExternalBuildingScrews = ToInt32(battle.ExternalSlotResult->ScrewsForDestruction.value_or(0));

    Prize = prize;
    Antigen = battle.AntigenGained.value_or(0);
    GeneralEnergy = body.GeneralsEnergyPoints.value_or(0);
    BattleResult = body.BattleResult;
    MessageInventoryItems = body.InventoryItems;
}

/// Returns the number of additional robberies at this level. The configuration contains only the total number for each
/// level.
static int32_t GetRobberies(const AchievementType& type, int32_t level) {
    const int32_t all = type.LevelInfos[level]->RobberyCounter;
    if (all <= 0) return 0;
    for (int32_t before = level - 1; before >= 0; --before)
        if (const int32_t count = type.LevelInfos[before]->RobberyCounter; count > 0) return all - count;
    return all;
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

CombinedUserPrize::CombinedUserPrize(const AlianceAchievementBonusInfo& info) : Antigen(info.AntigenBonus) {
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

CombinedUserPrize::CombinedUserPrize(const Dictionary<int32_t, int32_t>& items) {
    const auto prize = New<UserPrize>();
    prize->BlackMarketItems = items;
    Prize = prize;
}

}
