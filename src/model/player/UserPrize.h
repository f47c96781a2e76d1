#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class AllianceResources;
class AllianceTacticsBonuses;
class DragonResources;
class DrawingPart;
class EffectInfo;
class InventoryItemQuestBonus;
class QuestBonusesWeights;
class Resources;
class TemporarySkin;
class Troops;
class UserPrizeOrder;

/// All that a reward can contain. The functions return new rewards and don't change existing ones, because the
/// configuration's rewards are shared.
class UserPrize : public Object {
    VANTREL_OBJECT(UserPrize)
    int32_t BonusesId = 0;
    Ref<vantrel::Resources> Resources;
    Ref<vantrel::AllianceResources> AllianceResources;
    Ref<vantrel::AllianceTacticsBonuses> AllianceTacticsBonuses;
    List<Ref<const DrawingPart>> DrawingParts;
    Ref<vantrel::Troops> Troops;
    int64_t Experience = 0;
    int32_t SkillPoints = 0;
    int32_t VipPoints = 0;
    List<int32_t> ArtifactTypes;
    List<int32_t> SectorSkinTypes;
    Dictionary<int32_t, int32_t> BlackMarketItems;
    int32_t ConstructionBlocks = 0;
    int32_t ConstructionWorkers = 0;
    int32_t UpgradedConstructionWorkers = 0;
    List<Ref<const InventoryItemQuestBonus>> InventoryItems;
    std::optional<int32_t> Mobilizers;
    std::optional<int32_t> BonusMiniGameCoin;
    Ref<vantrel::DragonResources> DragonResources;
    std::optional<int32_t> DragonPoints;
    std::optional<int32_t> Dust;
    std::optional<int32_t> ExternalBuildingScrews;
    int64_t WisdomPoints = 0;
    int32_t LevelUpPoints = 0;
    // Careful: Clone() doesn't copy `NonItemBonuses`, `Characters` and `AllianceCitySkinTypeId`. Merge(), Subtract()
    // and Scale() start with a clone, so their results lack these members too.
    List<int32_t> NonItemBonuses;
    List<Ref<const TemporarySkin>> TemporarySkins;
    List<Ref<EffectInfo>> EffectInfos;
    List<int32_t> Characters;
    std::optional<int32_t> AllianceCitySkinTypeId;
    int32_t MinUserCollectedCount = 0;
    int32_t MaxUserCollectedCount = 0;
    int32_t FloorBonusValue = 0;
    int32_t MinBonusValue = 0;
    int32_t BonusValueStep = 0;
    Ref<const QuestBonusesWeights> Weights;
    Ref<const UserPrizeOrder> Order;

    Ref<UserPrize> Clone() const;
    /// Returns the sum of both rewards, or a copy of this one if `prize` is null.
    Ref<UserPrize> Merge(const Ref<const UserPrize>& prize) const;
    /// Returns the sum of both rewards, or null if both are null.
    static Ref<UserPrize> Merge(const Ref<const UserPrize>& prize, const Ref<const UserPrize>& otherPrize);
    /// Returns this reward minus `prize`. Careful: if `prize` is null, returns null and not a copy of this reward.
    Ref<UserPrize> Subtract(const Ref<const UserPrize>& prize) const;
    Ref<UserPrize> Scale(double factor) const;
    /// Returns a copy without the given black market items.
    Ref<UserPrize> ExceptBmItems(const List<int32_t>& bmItems) const;

    /// Returns true if the player would receive nothing.
    bool IsEmpty() const;
    bool ContainAllianceReward() const;
    bool ContainBlackMarketItem(int32_t blackMarketItemId) const;
    bool ContainsTroops(const List<int32_t>& troopsIds) const;
    /// Returns true if one of the black market items contains this skin.
    bool ContainsSkinInBlackMarketItems(int32_t skinTypeId) const;
    bool ContainsSkin(int32_t skinTypeId) const;
    bool ContainsSkin() const { return !TemporarySkins.IsNullOrEmpty(); }
};

}
