#pragma once

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class BlackMarketItem;
class TemporarySkin;

/// Types of things that a reward can contain. Templates use their numbers and names.
VANTREL_ENUM(TrophyTypes, int32_t,
    Resources = 0, Experience = 1, Troops = 2, ResourceBoost = 3, TimeBoost = 4, SkillPoints = 5, Antigen = 6,
    Worker = 7, GlobalQuestBonus = 8, PvpPoints = 9, Rating = 10, VipActivator = 11, VipPointsItem = 12, VipPoints = 13,
    ConstructionBlocks = 14, Robberies = 15, TroopsBoost = 16, Gem = 17, GemChest = 18, GemRemoval = 19,
    GemSlotKey = 20, TournamentPoints = 21, SectorTeleport = 22, UpgradePack = 23, InventoryItem = 24,
    InventoryChest = 25, InventoryKey = 26, DiscardSkill = 27, SectorUpgradeItem = 28, TemporaryWorker = 29,
    ConsumptionReduce = 30, ResetDaily = 31, CancelUnitItem = 32, AutoMoveTroopsBunkerItem = 33,
    AdditionalRaidLocationsItem = 34, IncreasePowerItem = 35, DragonResources = 36, DragonPoints = 37,
    AllianceCityTeleportItem = 38, AllianceResources = 39, Shields = 40, AllianceBuffItem = 41, AllianceDebuffItem = 42,
    AllianceDebuffProtectionItem = 43, AllianceFlagItem = 44, AlliancePointsItem = 45, TemporaryResearcher = 46,
    TemporaryBreaker = 47, TowerBoostItem = 48, ExternalBuildingScrews = 49, ResourcePack = 50, SectorSkin = 51,
    WisdomPoints = 52, SectorSkinBonus = 53, ExperienceBoostItem = 54, MiningBoostItem = 55, ScrewPack = 56, Dust = 57,
    TroopsHiringBoost = 58, ExternalSlotActivator = 59, FakeArmy = 60, LevelUpPoints = 61,
    RedistributeTroopsUpgrade = 62, ShrinkArmy = 63, TroopsBattleExperience = 64, CooperativeAttackBoostItem = 65,
    CooperativeAttackBoostEffectItem = 66, CooperativeAttackAllSlotsOpener = 67, SectorDefenceItem = 68,
    GeneralScroll = 69, SkillImprovementItem = 70, GeneralXPBoostScroll = 71, Effect = 72, TrainingSpeedBonusAir = 73,
    TrainingSpeedBonusArtillery = 74, GachaChest = 75, Fortification = 76, AutoCompleteSpecialQuests = 77,
    GeneralEnergyRefillItem = 78, AdditionalExternalSlot = 79, DustPack = 80, GeneralEnergy = 81,
    RefreshFutureInfestationsItem = 82, FutureConstructionBoost = 83, Drawings = 84, ScrewsBoost = 85,
    UpgradedWorker = 86, BunkerTroopsCapacity = 87, SubscriptionBonus = 88, PrioritizedRobberyResourceItem = 89,
    AdditionalRobberiesItem = 90, GeneralsUnfreezeItem = 91)

/// The place where a reward is shown. `Primary` is the main part of an offer, where troops have a long description.
/// `Rating` is a ranking, where durations are hidden. The other modes all show the same.
VANTREL_ENUM(TrophyMode, int32_t, Default = 0, BattleResult = 5, Primary = 10, Promotion = 15, Rating = 20)

/// Options for showing a reward, for example `{.ValueFormatRequired = true}`.
struct TrophyConfiguration {
    TrophyMode Mode = TrophyMode::Default;
    bool ExcludeBonusCrystals = false;
    bool ExcludeBonusTopazes = false;
    bool ExcludeAllianceReward = false;
    /// Shows 0 instead of all amounts. Set this if the player hasn't earned the reward yet.
    bool ForceSetCountToZero = false;
    /// Shows large amounts in thousands.
    bool ValueFormatRequired = false;
    /// Disables the tooltips.
    bool SwallowClick = false;
    /// Hides how many items the reward contains, if there are at most this many. For example, 1 hides the number of a
    /// single item.
    int32_t CountVisibilityThreshold = 0;
    /// The format for counts and amounts, for example "+{0}".
    String FormatForCount;
    bool CombinedExperienceAndWisdomBonuses = false;
    /// Returns true for parts of the reward that should be hidden. `item` and `count` are set only if the part is an
    /// item of the black market.
    Func<bool(TrophyTypes type, const Ref<const BlackMarketItem>& item, int32_t count)> Excludes;
};

/// The data of an icon for a part of a reward.
class TrophyItemData : public Object {
public:
    /// Creates an icon for something that isn't a reward, for example for an offer in the market. It looks like the
    /// icon of a reward, but a tap on it does nothing.
    static Ref<TrophyItemData> WithPicture(const char* picture) {
        auto data = New<TrophyItemData>();
        data->Picture = picture;
        data->IsInteractive = false;
        return data;
    }

    TrophyTypes TrophyType{};
    /// The meaning depends on `TrophyType`. It can be the id of an item, a resource, a troop type, a building, an
    /// effect or a skin.
    int32_t TypeId = 0;
    int32_t Count = 0;
    int32_t Level = 0;
    int32_t Rareness = 0;
    bool IsPositiveValue = true;
    bool IsInteractive = true;
    bool IsOnMarket = false;  // true if a tap leads to a screen where the player can buy the troops
    Ref<const TemporarySkin> Skin;

    String Picture;  // name of a picture in `Pictures/Rewards`
    String Name = "";
    String TopValue = "";     // the duration or content of one item, for example "500" for a pack of 500 uranium
    String BottomValue = "";  // the number of items, or the amount of a resource
    String ExtraValue = "";   // the strength of the effect
    String Description = "";
    String AdditionalInformation = "";  // the possible content
    Dictionary<int32_t, int32_t> FlagsByCategory;  // the number of flags by their value; negative if they were lost

    /// Icons with smaller numbers come first. Here, 0 is the first place, unlike in `TrophyKind::WeightOf`.
    int32_t PromoOrder = 0;
};

}
