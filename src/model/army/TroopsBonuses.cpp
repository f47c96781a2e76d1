// Bonuses of generals, gems, items and skills for troops, in percent.

#include <algorithm>
#include <array>

#include "base/Exception.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/GemTypeInfo.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticInventoryData.h"
#include "model/heroes/GemWrapper.h"
#include "model/heroes/GeneralExtensions.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/UserGemData.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserInventoryData.h"
#include "model/heroes/UserSkillData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserGameData.h"

namespace vantrel {

// Generals.

/// Usually the general's skill for the group of the troops decides, for example the skill for infantry. Spies (`Recon`)
/// are an exception: generals of the attacking types don't help them, and spy generals have a special skill for them.
double GeneralsWrapper::GetGeneralPower(const SceneObjectType& troopType, const UserVantrelDataGeneral& general) const {
    if (!troopType.IsTroop()) return 0;
    if (troopType.TroopsInfo->KindId == TroopsKindId::Recon) {
        if (GeneralExtensions::IsAttacking(general.TypeId)) return 0;
        if (general.TypeId == GeneralTypeId::SpyAttackDefenceGeneral1)
            return GetGeneralPower(general, GeneralSkillTypeId::SpyBonus);
    }
    switch (TroopsTypeIdExtensions::ToRegular(troopType.TroopsInfo->GroupId)) {
    case TroopsGroupId::Infantry: return GetGeneralPower(general, GeneralSkillTypeId::InfantryBonus);
    case TroopsGroupId::Artillery: return GetGeneralPower(general, GeneralSkillTypeId::ArtileryBonus);
    case TroopsGroupId::Armoured: return GetGeneralPower(general, GeneralSkillTypeId::ArmoredBonus);
    case TroopsGroupId::Aerospace: return GetGeneralPower(general, GeneralSkillTypeId::AirBonus);
    default: return 0;
    }
}

double GeneralsWrapper::GetAllSkillsPower(const UserVantrelDataGeneral& general) const {
    return StaticData::Current()
        ->GeneralsData->GetType(static_cast<int32_t>(general.TypeId))
        ->SkillTypes.Sum(
            [&](int32_t skill) { return GetGeneralPower(general, static_cast<GeneralSkillTypeId>(skill)); });
}

/// Returns by how many percent the active generals make these troops stronger. Ignores generals if `isUseful` returns
/// false for their type. The bonuses of several generals aren't added. Only the general with the highest total power of
/// all skills helps the troops, even if another general has a higher bonus for them.
template <class Test>
double GeneralsWrapper::GetBestActivePower(const SceneObjectType& troopType, Test isUseful) const {
    double bestTotalPower = 0, bonusOfBest = 0;
    for (const int64_t id : ActiveGenerals()) {
        const auto general = Get(id);
        if (!general || !isUseful(general->TypeId)) continue;
        const double totalPower = GetAllSkillsPower(*general);
        if (totalPower <= bestTotalPower) continue;
        bestTotalPower = totalPower;
        bonusOfBest = GetGeneralPower(troopType, *general);
    }
    return bonusOfBest;
}

double GeneralsWrapper::GetDefencePower(const SceneObjectType& troopType) const {
    return GetBestActivePower(troopType, &GeneralExtensions::IsDefensive);
}

double GeneralsWrapper::GetReconPower(const SceneObjectType& troopType) const {
    if (!troopType.IsTroop() || troopType.TroopsInfo->KindId != TroopsKindId::Recon) return 0;
    return GetBestActivePower(troopType,
                              [](GeneralTypeId typeId) { return typeId == GeneralTypeId::SpyAttackDefenceGeneral1; });
}

// Gems.

/// Returns the sum of `getValue` for all gems in slots that affect this type of troops.
template <class Value>
static double SumGems(const Ref<UserGemData>& data, const SceneObjectType& troopType, Value getValue) {
    if (!data || !data->ActiveGems) return 0;
    return data->ActiveGems.Sum([&](const auto& gem) {
        const auto type = gem->Type();
        const auto gemInfo = type ? type->GemInfo : nullptr;
        const auto levelInfo = gemInfo ? gemInfo->GetLevelInfo(gem->Level()) : nullptr;
        const bool isAffected = levelInfo && gemInfo->AffectedTypes && gemInfo->AffectedTypes.Contains(troopType.Id);
        return isAffected ? getValue(*levelInfo->Bonus) : 0.0;
    });
}

double GemWrapper::GetTroopsBonusAttack(const SceneObjectType& troopType) const {
    return SumGems(GameData().Get<UserGemData>(), troopType, [](const GemBonus& bonus) { return bonus.AttackBonus; });
}

/// Only troops for the defence get this bonus.
double GemWrapper::GetTroopsBonusDefence(const SceneObjectType& troopType, TroopsGroupId groupId) const {
    if (troopType.TroopsInfo->KindId != TroopsKindId::Defensive) return 0;
    return SumGems(GameData().Get<UserGemData>(), troopType, [&](const GemBonus& bonus) {
        switch (groupId) {
        case TroopsGroupId::Infantry: return bonus.DefenceInfantryBonus;
        case TroopsGroupId::Artillery: return bonus.DefenceArtilleryBonus;
        case TroopsGroupId::Armoured: return bonus.DefenceArmouredBonus;
        case TroopsGroupId::Aerospace: return bonus.DefenceAerospaceBonus;
        default: return 0.0;
        }
    });
}

double GemWrapper::GetTroopsBonusDefenceAverage(const SceneObjectType& troopType) const {
    constexpr std::array Groups{TroopsGroupId::Infantry, TroopsGroupId::Artillery, TroopsGroupId::Armoured,
                                TroopsGroupId::Aerospace};
    double sum = 0;
    for (const auto groupId : Groups) sum += GetTroopsBonusDefence(troopType, groupId);
    return sum / Groups.size();
}

// Equipped items.

/// The result is the sum of the item's basic bonuses and those of each level up to this one.
PowerBonus InventoryWrapper::GetInventoryItemPowerBonus(const SceneObject& item, std::optional<int32_t> level) {
    PowerBonus bonus{item.InventoryItemInfo->BaseDefenceBonus, item.InventoryItemInfo->BaseAttackBonus};
    const auto& type = *item.Type()->InventoryItemInfo;
    // The levels of items start at 0, so an item of level 0 already has the bonus of the first level.
    for (int32_t i = 0; i <= level.value_or(item.Level()) && i < type.LevelsCount(); ++i) {
        bonus.DefenceBonus += type.LevelInfos[i]->DefenceBonus;
        bonus.AttackBonus += type.LevelInfos[i]->AttackBonus;
    }
    return bonus;
}

/// Returns true if the item gives a bonus to a type of troops for which `test` returns true. A sealed item gives no
/// bonus until the player has opened it with a key.
template <class Test>
static bool HasBonusFor(const SceneObject& item, Test test) {
    const auto type = item.InventoryItemInfo->Sealed ? nullptr : item.Type();
    const auto affected = type ? type->InventoryItemInfo->AffectedTroopsTypeIds : nullptr;
    return affected && affected.Any(test);
}

/// Returns the total bonus of the items that the hero wears, which are in slots of the kind `Active`. Counts only items
/// that affect a type of troops that passes `test`.
template <class Test>
static PowerBonus SumWornItems(const Ref<UserInventoryData>& inventory, Test test) {
    PowerBonus total;
    const auto configuration = StaticData::Current()->InventoryData;
    if (!configuration || !inventory || !inventory->InventoryItemsById) return total;
    constexpr int32_t NoSlot = -1;
    for (const auto& [id, item] : inventory->InventoryItemsById) {
        if (!HasBonusFor(*item, test)) continue;
        const auto slot = configuration->GetSlot(item->InventoryItemInfo->SlotId.value_or(NoSlot));
        if (!slot || slot->Kind != InventorySlotKind::Active) continue;
        const auto bonus = InventoryWrapper::GetInventoryItemPowerBonus(*item);
        total.DefenceBonus += bonus.DefenceBonus;
        total.AttackBonus += bonus.AttackBonus;
    }
    return total;
}

/// Careful: if the player has a single item for these troops that isn't in any slot, the result is 0, even if the hero
/// wears other items for them. The server calculates the bonus in this way, and the client must get the same result.
PowerBonus InventoryWrapper::GetPowerBonus(int32_t troopsTypeId) const {
    const auto isThisType = [&](int32_t id) { return id == troopsTypeId; };
    const bool isAnyWithoutSlot = Items().Any(
        [&](const auto& item) { return HasBonusFor(*item, isThisType) && !GetSlotByInventoryItemId(item->Id); });
    return isAnyWithoutSlot ? PowerBonus() : SumWornItems(GameData().InventoryData, isThisType);
}

PowerBonus InventoryWrapper::GetPowerBonusByGroup(TroopsGroupId groupId, const Inventory& inventory) {
    return SumWornItems(inventory, [&](int32_t id) {
        const auto type = StaticData::GetObjectType(id);
        return type && type->IsTroop() && type->TroopsInfo->GroupId == groupId;
    });
}

// Skills and wisdom skills of the player.

double SkillWrapper::GetTroopsSpeedBonus(int32_t typeId) const {
    const auto& data = GameData().SkillData;
    if (!data || !data->Skills) return 0;
    return data->Skills.Sum([&](const auto& skill) {
        const auto type = skill->SkillType();
        const auto levelInfo = type ? type->GetLevelInfo(skill->Level()) : nullptr;
        const bool isAffected = levelInfo && type->EffectTypeId == SkillEffectTypeId::TroopsMovementSpeed &&
                                type->AffectedTypes && type->AffectedTypes.Contains(typeId);
        return isAffected ? levelInfo->EffectValue : 0.0;
    });
}

static constexpr auto NoBonus = WisdomSkillBonusType();

/// Returns the type of bonus for the group that `type` belongs to. For example, returns the parameter `artillery` if
/// `type` is artillery. Returns `NoBonus` for troops outside these four groups.
static WisdomSkillBonusType GetGroupBonusType(const SceneObjectType& type, WisdomSkillBonusType infantry,
                                              WisdomSkillBonusType artillery, WisdomSkillBonusType armoured,
                                              WisdomSkillBonusType aerospace) {
    if (!type.IsTroop()) throw ArgumentException("Type isn't troops");
    switch (TroopsTypeIdExtensions::ToRegular(type.TroopsInfo->GroupId)) {
    case TroopsGroupId::Infantry: return infantry;
    case TroopsGroupId::Artillery: return artillery;
    case TroopsGroupId::Armoured: return armoured;
    case TroopsGroupId::Aerospace: return aerospace;
    default: return NoBonus;
    }
}

/// Adds the bonuses for all troops, for the group of these troops, and for the place of the fight.
double WisdomWrapper::GetTroopsAttackBonus(const SceneObjectType& type, bool tower, bool allianceCity) const {
    using enum WisdomSkillBonusType;
    return SumBonuses(
        {AllTroopsAttackAndDefenceBonus, AllTroopsAttackBonus,
         GetGroupBonusType(type, InfantryAttackBonus, ArtileryAttackBonus, ArmoredAttackBonus, AirAttackBonus),
         tower ? TowerAttackBonus : NoBonus, allianceCity ? AllianceCityAttackBonus : NoBonus});
}

/// Returns by how many percent the active wisdom skills make these troops stronger in the defence. Adds the bonuses for
/// all troops, for the group of these troops, and for the place of the fight.
double WisdomWrapper::GetTroopsDefenceBonus(const SceneObjectType& type, bool tower, bool allianceCity) const {
    using enum WisdomSkillBonusType;
    return SumBonuses(
        {AllTroopsAttackAndDefenceBonus, AllTroopsDefenceBonus,
         GetGroupBonusType(type, InfantryDefenceBonus, ArtileryDefenceBonus, ArmoredDefenceBonus, AirDefenceBonus),
         tower ? TowerDefenceBonus : NoBonus, allianceCity ? AllianceCityDefenceBonus : NoBonus});
}

}
