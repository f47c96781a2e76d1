#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class GeneralLevelInfo;
class GeneralRankInfo;
class GeneralTypeInfo;
class Resources;
enum class GeneralRank : int32_t;
enum class GeneralRarity : int32_t;

class StaticGeneralsData : public Object {
    VANTREL_OBJECT(StaticGeneralsData)
    Dictionary<int32_t, Ref<const GeneralTypeInfo>> GeneralTypeInfos;
    Dictionary<int32_t, int32_t> GeneralsTypesGroups;
    /// The values of generals, such as their power. They depend on the general's group, rarity, rank and level, which
    /// are the keys of the four dictionaries in this order. `GeneralsTypesGroups` contains the group of each type of
    /// generals.
    Dictionary<int32_t, Dictionary<int32_t, Dictionary<int32_t, Dictionary<int32_t, Ref<const GeneralLevelInfo>>>>>
        Power;
    int32_t MinCollectionSize = 0;
    int32_t MaxActiveGeneralsCount = 0;
    int32_t MaxAwakeningLevel = 0;
    int32_t MaxFeedingVictimsCount = 0;
    int32_t MaxSkillPointsCanBeDistributed = 0;
    int32_t MaxLevelWithoutAwakening = 0;
    int32_t MaxScrollsOfType = 0;
    int32_t MaxGeneralsByUserOnTarget = 0;
    int32_t MaxGeneralsPerCooperativeAttackSlot = 0;
    double GeneralsSpeed = 0;
    double ElementDominationFactor = 0;
    Dictionary<int32_t, double> SkillsSharpeningByLevel;
    Dictionary<int32_t, Ref<const GeneralRankInfo>> RankInfos;
    Dictionary<int64_t, double> AwakeningBonusByLevel;
    List<Ref<const Resources>> GeneralCollectionSlotPrices;
    int32_t SlotsOpeningCount = 0;

    /// Fills the lists of ranks, rarities and elements. Called when the configuration becomes the current one.
    void Cache();

    const List<int32_t>& Ranks() const { return _ranks; }
    const List<int32_t>& Rarities() const { return _rarities; }
    const List<int32_t>& Elements() const { return _elements; }

    // The following functions throw if the configuration doesn't contain the general.
    Ref<const GeneralTypeInfo> GetType(int32_t typeId) const { return GeneralTypeInfos[typeId]; }
    const Dictionary<int32_t, Ref<const GeneralLevelInfo>>& GetPowerByLevels(int32_t typeId, GeneralRarity rarity,
                                                                             GeneralRank rank) const {
        return Power[GeneralsTypesGroups[typeId]][static_cast<int32_t>(rarity)][static_cast<int32_t>(rank)];
    }
    Ref<const GeneralLevelInfo> GetLevel(int32_t typeId, GeneralRarity rarity, GeneralRank rank, int32_t level) const {
        return GetPowerByLevels(typeId, rarity, rank)[level];
    }

private:
    List<int32_t> _ranks;
    List<int32_t> _rarities;
    List<int32_t> _elements;
};

}
