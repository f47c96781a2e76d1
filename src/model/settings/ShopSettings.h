#pragma once

#include "base/DateTime.h"
#include "services/settings/SignInParameters.h"

namespace vantrel {

class UserReadGuard;
enum class DeviceOSId : int32_t;

// Settings for purchases, gifts and trading.

class BlackMarketSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool SellBlackCrystals = Has("skill_point_black_cristal_enabled");
    bool SellNearestNeededDrawings = Has("sell_nearest_needed_drawings");
    bool MoveTroopsToSector = Has("move_black_market_troops_to_sector");
    bool EffectAttackPowerBonusEnabled = Has("bmi_effect_attack_power_bonus_enabled");
    bool EffectDefencePowerBonusEnabled = Has("bmi_effect_defense_power_bonus_enabled");
    bool CeilingPriceRoundingEnabled = Has("ceiling_price_rounding_enabled");
    bool TemporarySkinsEnabled = Has("bmi_temp_skin_enabled");
    bool SaleableExperienceEnabled = Has("saleable_experience_enabled");
    double SaleableExperienceCrystalPrice = Number<double>("saleable_experience_crystal_price:");
    int32_t SaleableExperienceMinPrice = Number<int32_t>("saleable_experience_min_price:");
    int32_t SaleableExperienceMaxLevel = Number<int32_t>("saleable_experience_max_level:");
    int32_t SaleableExperienceMaxCount = Number<int32_t>("saleable_experience_max_count:");
    int32_t UsedBlackMarketItemResetDailyLimit = Number<int32_t>("used_blackmarketitem_reset_daily_limit:");
    bool EffectAttackAndDefencePowerBonusEnabled = Has("bmi_effect_attack_defense_enabled");
    bool ConsumeResourcesLimitOnlyOnTitaniteAndUranium = Has("consume_resources_only_on_titan_and_uran");
    bool TroopsScalePriceAfterThreshold = Has("troops_scale_price_after_threshold");
    bool InventoryItemUniversalKeysEnabled = Has("universal_keys_enabled");
    bool EffectSectorDefencePowerBonus = Has("bmi_effect_sector_defense_power_bonus_enabled");
    bool EffectTroopsTrainingSpeedBonusEnabled = Has("bmi_effect_troops_training_speed_bonus_enabled");
    bool EffectConstructionAccelerationEnabled = Has("bmi_effect_construction_acceleration_enabled");
    bool EffectResearchAccelerationEnabled = Has("bmi_effect_research_acceleration_enabled");
    bool EffectAdditionalExternalSlotsEnabled = Has("bmi_effect_additional_external_slots_enabled");
    bool EffectScrewsBoostEnabled = Has("bmi_effect_screws_boost_enabled");
    bool EffectBunkerTroopsCapacityEnabled = Has("bmi_effect_bunker_troops_capacity_enabled");
    bool LimitAdditionalWorkerInRewards = Has("bmi_limit_additional_worker_in_rewards");
    bool LimitAdditionalWorkerInRewardsWithoutActive = Has("bmi_limit_additional_worker_in_rewards_without_active");

private:
    /// Searches the sign-in parameters for an entry that begins with `keyStart`, and returns its number. For example,
    /// returns 5 for "key:5" or "key:5:text". Returns 0 if there is no such entry.
    template <class T>
    T Number(std::string_view keyStart) const;
};

/// A period in which new players have registered. All new troops of these players automatically go to the bunker, where
/// attackers can't reach them.
class AutoHideTroopsSettingInterval : public Object {
    VANTREL_OBJECT(AutoHideTroopsSettingInterval)
    bool Enabled = false;
    /// If this is true and `Enabled` is false, only players with an even id get their troops hidden. The game's
    /// developers compare them with the other players (an A/B test).
    bool AbTestEnabled = false;
    DateTime StartDate;
    DateTime EndDate;
};

class ShopSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool ClaimedTroopsOrdersEnabled = Has("claimed_troops_orders_enabled");
    bool ClaimedTroopsOrders2Enabled = Has("claimed_troops_orders_2_enabled");
    int32_t FirstFastTroopsCount = GetValue("first_fast_troops_count:", 1);
    bool SeparatedConstructionWorkers = Has("separated_construction_workers");
    bool ConstructionWorkerTimeValidationEnabled = Has("construction_worker_time_validation_enabled");
    bool ResearcherTimeValidationEnabled = Has("researcher_time_validation_enabled");
    bool TemporaryWorkerProlongationEnabled = Has("temp_worker_prolongation");
    bool TemporaryResearcherProlongationEnabled = Has("temp_researcher_prolongation");
    bool InventoryItemDestroyerTimeValidationEnabled = Has("inventory_item_destroyer_time_validation_enabled");
    bool SpecialBoostsForTroopsEnabled = Has("special_boosts_for_troops_enabled");
    bool TacticalUnitsEnabled = Has("tactical_units_enabled");
    int32_t DrawingMinSellPrice = GetValue("drawing_min_sell_price:", 20);
    bool BlackCrystalsInInstantPriceEnabled = Has("black_crystals_in_instant_price_enabled");

    bool IsAutohideTroopsEnabled(int64_t userId, DateTime userRegTime) const;

private:
    List<Ref<AutoHideTroopsSettingInterval>> _autohideTroopsSettings =
        GetRequiredJson<List<Ref<AutoHideTroopsSettingInterval>>>("autohide_settings");
};

class InventorySettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool Enabled = Has("inventory_settings_enabled");
    TimeSpan StorageTime = TimeSpan::FromSeconds(GetValue("inventory_keep_dropped_item_sec:", 0.0));
    int32_t PurchaseStorageSlotCount = GetValue("inventory_purchase_storage_slot_count:", 0);
    int64_t FirstDismantlingSeconds = GetValue("inventory_first_powder_sec:", int64_t{0});
};

class GiftSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    int32_t MaxWrongAttempts = GetValue("gift_attempts:", 0);
    double BlockMinutes = GetValue("gift_blockMinutes:", 0.0);
    std::optional<int32_t> DailyLimit = GetNullableValue<int32_t>("gift_dailyLimit:");

    /// Returns true if gift codes are enabled on this device.
    bool IsEnabled() const;

private:
    List<int32_t> _enabledOnPlatforms = GetValueJson<List<int32_t>>("gift_platforms:");
};

class SessionChestSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool Enabled = Has("session_chest_enabled");
    int32_t RequiredUserLevel = GetValue("session_chest_required_level:", 0);
};

class DailyRewardSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool Enabled = Has("daily_reward_program_enabled");
    int32_t AdditionGoldRewardEndingEvery5Day = GetValue("daily_reward_addition_gold_5day", 0);
};

class VipSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool Enabled = Has("vip");
    int32_t RequiredUserLevel = GetValue("vip_user_required_level:", 0);
    bool NewLevelsEnabled = Has("vip_15levels_enabled");

    /// Returns true if the server has VIP levels, and the player's state contains the data about their own level.
    bool IsEnabled(const UserReadGuard& user) const;
};

class TradingOfferSettings : public Object {
    VANTREL_OBJECT(TradingOfferSettings)
    bool Enabled = true;
    int32_t TradingOfferLimit = 0;  // 0 means no limit
    int32_t TradingCapacityLimit = 0;
    double OfferObsoleteTimeoutDays = 3;

    bool TradingOfferLimitEnabled() const noexcept { return TradingOfferLimit > 0; }
    bool TradingCapacityLimitEnabled() const noexcept { return TradingCapacityLimit > 0; }
};

class ClanPurchaseSettings : public Object {
    VANTREL_OBJECT(ClanPurchaseSettings)
    bool Enabled = false;
    double MinCountForBatchOpen = 0;
};

/// Settings that hide cheap products from players who often buy them. If a player has bought `Count` cheap products
/// during the last `Period`, the shop only shows the more expensive ones.
class ProductsVisibleSettings : public Object {
    VANTREL_OBJECT(ProductsVisibleSettings)
    /// Cheap products are only hidden on these types of devices. If the list is null or empty, they are never hidden.
    List<DeviceOSId> DeviceTypes;
    TimeSpan Period;
    double Value = 0;  // US dollars; a product with a lower price is cheap
    int32_t Count = 0;
};

}
