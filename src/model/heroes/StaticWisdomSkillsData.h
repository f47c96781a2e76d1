#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

class LocalizedText;
class Resources;
class StaticUserLevelData;

VANTREL_ENUM(WisdomSkillBonusType, int32_t, ConstructionAcceleration = 1, ResearchAcceleration = 2,
             InfantryAttackBonus = 3, InfantryDefenceBonus = 4, ArmoredAttackBonus = 5, ArmoredDefenceBonus = 6,
             ArtileryAttackBonus = 7, ArtileryDefenceBonus = 8, AirAttackBonus = 9, AirDefenceBonus = 10,
             AllTroopsAttackBonus = 11, AllTroopsDefenceBonus = 12, AllTroopsAttackAndDefenceBonus = 13,
             UraniumProduction = 14, TitanitProduction = 15, MoneyProduction = 16, AllResourcesProduction = 17,
             DynamicMinesBonusMining = 18, TroopsSpeedBoost = 19, TroopsCapacityBoost = 20, BunkerCapacity = 22,
             AllianceCityAttackBonus = 23, AllianceCityDefenceBonus = 24, TroopsConsumptionBonus = 25,
             HospitalHealingPower = 26, HospitalHealingSpeed = 27, TowerAttackBonus = 28, TowerDefenceBonus = 29)

class WisdomSkillBonusInfo : public Object {
    VANTREL_OBJECT(WisdomSkillBonusInfo)
    WisdomSkillBonusType Type{};
    int32_t Percents = 0;
};

class WisdomSkillVisualData : public Object {
    VANTREL_OBJECT(WisdomSkillVisualData)
    Ref<const LocalizedText> Description;
};

class WisdomSkill : public Object {
    VANTREL_OBJECT(WisdomSkill)
    int32_t Id = 0;
    List<Ref<const WisdomSkillBonusInfo>> ProvidedBonuses;
    Ref<const WisdomSkillVisualData> VisualData;
};

class WisdomLevel : public Object {
    VANTREL_OBJECT(WisdomLevel)
    List<Ref<const WisdomSkill>> Skills;
    int32_t WisdomPointsToAchieve = 0;
    Ref<const Resources> Price;
};

class StaticWisdomSkillsData : public Object {
    VANTREL_OBJECT(StaticWisdomSkillsData)
    Dictionary<int32_t, Ref<const WisdomLevel>> WisdomSkillTree;  // by wisdom level, starting at 1

    /// Creates the tables that the functions below use. Call this once after the configuration was loaded.
    void Cache(const Ref<const StaticUserLevelData>& userLevels);

    Ref<const WisdomSkill> GetSkill(int32_t id) const { return _skillsById.GetValueOrDefault(id); }
    Ref<const WisdomLevel> GetLevel(int32_t level) const { return WisdomSkillTree.GetValueOrDefault(level); }
    // The next three functions throw if the id or the level doesn't exist.
    /// Returns the wisdom level that a skill belongs to.
    int32_t GetSkillLevel(int32_t id) const;
    /// Returns the lowest player level that gives this wisdom level.
    int32_t GetUserLevel(int32_t wisdomLevel) const;
    int32_t GetWisdomLevel(int32_t userLevel) const;

private:
    Dictionary<int32_t, Ref<const WisdomSkill>> _skillsById;
    Dictionary<int32_t, int32_t> _levelBySkillId;
    Dictionary<int32_t, int32_t> _wisdomLevelByUserLevel;
    Dictionary<int32_t, int32_t> _userLevelByWisdomLevel;
};

}
