/*
 * Turns the entries of a sign-in result into typed values that other code reads through
 * `Features()`. Larger groups of settings live in their own classes behind `Ref` members, while
 * single flags and numbers are filled by the initializers beside them, using the lookups inherited
 * from `SignInRecord`. Each of those initializers holds both the name of the entry and the value
 * to use without it, so a change there alters how the program behaves when the server sends
 * nothing. The fields are public, and what keeps them from being changed is that `Features()`
 * hands out a `Ref` to a const object.
 */
#pragma once

#include "services/settings/SignInParameters.h"

namespace vantrel {

// The settings types are only declared here, because the class holds them through `Ref`. Code that
// reads a field such as `Features()->Hospital->Enabled` must also include the header that defines
// that settings class.
class AboutSettings;
class AchievementSettings;
class AllianceActivitySettings;
class AllianceCityFlagSettings;
class AllianceEventSettings;
class AllianceHelpSettings;
class AllianceSettings;
class BlackMarketSettings;
class ClanPurchaseSettings;
class CvCTournamentSettings;
class DailyRewardSettings;
class DefenseCenterSettings;
class DragonSettings;
class DynamicMinesSettings;
class ExternalSlotsSettings;
class FutureCitySettings;
class GeneralsSettings;
class GiftSettings;
class GlobalMessageShowModeSettings;
class HospitalSettings;
class InventorySettings;
class LocalStorageSettings;
class MessagesSettings;
class OccupationSettings;
class PeriodicQuestSettings;
class ProductsVisibleSettings;
class PromotionOfferSettings;
class RateSettings;
class ResourcesSettings;
class SectorTeleportationSettings;
class SectorTeleportationV2Settings;
class SessionChestSettings;
class ShareSettings;
class ShopSettings;
class SignInResultDto;
class SubscriptionSettings;
class TechnologySettings;
class TowersSettings;
class TrackedMapSettings;
class TradingOfferSettings;
class TroopsLevelSettings;
class UnitSettings;
class UserContactSettings;
class VideoSettings;
class VipSettings;
class WisdomSkillsSettings;
// `ForStaticData()` returns this struct by value. The declaration is enough to declare the method,
// but a caller needs the full definition.
struct StaticDataFeatures;

/// The features and settings that the server has enabled for this player, for example `Features()->Hospital->Enabled`.
/// A new object is created at each sign-in, and it never changes.
class FeatureSettings : public SignInRecord {
public:
    /// Throws if a required setting is invalid.
    explicit FeatureSettings(const SignInResultDto& result);
    // Only declared here, because an inline destructor would have to release the `Ref` members at
    // a point where their types are still incomplete.
    ~FeatureSettings() override;

    // Members of the type `Ref` are never null. If the server has sent no settings for a feature, its member contains
    // the default values.
    Ref<const LocalStorageSettings> LocalStorage;
    Ref<const BlackMarketSettings> BlackMarket;
    Ref<const RateSettings> Rate;
    Ref<const AllianceSettings> Alliance;
    Ref<const AllianceEventSettings> AllianceEvent;
    Ref<const ShopSettings> Shop;
    Ref<const InventorySettings> Inventory;
    Ref<const TechnologySettings> Technology;
    Ref<const MessagesSettings> Messages;
    Ref<const VideoSettings> Video;
    // Its `Enabled` flag comes from a sign-in entry, but its configuration comes from a separate
    // part of the result. Check the flag and also expect the getters to return their fallback
    // values.
    Ref<const DynamicMinesSettings> DynamicMines;
    Ref<const GiftSettings> Gift;
    // `GetMassacreLossesPaidPercents()` derives the paid part from `MassacreLossesMainPercents`:
    // 70 gives 30, and 100 or more gives 0. Without an entry the main part is 0, so the paid part
    // is 100.
    Ref<const HospitalSettings> Hospital;
    Ref<const ResourcesSettings> Resources;
    Ref<const SessionChestSettings> SessionChest;
    Ref<const VipSettings> Vip;
    Ref<const TowersSettings> Towers;
    Ref<const TrackedMapSettings> TrackedMap;
    Ref<const AllianceHelpSettings> AllianceHelp;
    Ref<const WisdomSkillsSettings> WisdomSkills;
    Ref<const AboutSettings> About;
    Ref<const TroopsLevelSettings> TroopsLevels;
    Ref<const UnitSettings> Unit;
    Ref<const ShareSettings> Share;
    Ref<const SectorTeleportationSettings> SectorTeleportation;
    Ref<const ProductsVisibleSettings> ProductsVisible;
    Ref<const GlobalMessageShowModeSettings> GlobalMessageShowMode;
    Ref<const DragonSettings> Dragon;
    // Has its own `Enabled` flag and its own delays, independent of `SectorTeleportation`. It has
    // no inactivity timeout and no flag for selling, so it can't simply replace the older member
    // in code that reads those.
    Ref<const SectorTeleportationV2Settings> SectorTeleportationV2;
    Ref<const AllianceCityFlagSettings> AllianceCityFlag;
    // The member has the same name as its type. Inside the class the plain name would mean the
    // member, so the type must be written with its namespace.
    Ref<const vantrel::CvCTournamentSettings> CvCTournamentSettings;
    Ref<const OccupationSettings> Occupation;
    Ref<const ExternalSlotsSettings> ExternalSlots;
    Ref<const PromotionOfferSettings> PromotionOffers;
    Ref<const PeriodicQuestSettings> PeriodicQuests;
    Ref<const DefenseCenterSettings> DefenseCenter;
    Ref<const TradingOfferSettings> Trading;
    Ref<const DailyRewardSettings> DailyReward;
    Ref<const GeneralsSettings> Generals;
    Ref<const AchievementSettings> Achievement;
    Ref<const ClanPurchaseSettings> ClanPurchase;
    Ref<const UserContactSettings> UserContact;
    Ref<const AllianceActivitySettings> AllianceActivity;
    /// The locales that the player can't choose.
    List<String> DisabledLanguages;
    Ref<const FutureCitySettings> FutureCity;
    Ref<const SubscriptionSettings> Subscriptions;

    // The initializers from here on run during construction, in the order of declaration. The base
    // class is constructed before them, so `GetValue` and `Has` can already read the entries. If a
    // constructor initializes one of these members in its own list, the initializer here is
    // skipped.
    double UnitSpeedFactor = GetValue("unit_speed_coefficient", 1.0);
    int32_t GlobalEventsRangeLevel = GetValue("global_events_range_level", 5);
    // Empty if there is no limit from the server, which is different from a limit of 0. Check for
    // a value before comparing it with a level.
    std::optional<int32_t> SendTroopsAndGoToMapLevelLimit =
        GetNullableValue<int32_t>("open_map_after_send_troops_level_limit");
    std::optional<int32_t> AutoPlayBattleReportLevel = GetNullableValue<int32_t>("autoplay_battle_report_level");
    int32_t AllGemsCraftPairCount = GetValue("all_gems_craft_pair_count", 5);
    int32_t DailyQuestsRequiredLevel = GetValue("daily_quests_required_level", 0);
    // Unlike the `Has` flags, this one is true by default, so the server must send a false value
    // to turn it off.
    bool DailyQuestsOpenedByQuest = GetValue("daily_quests_opened_by_quest", true);
    bool SkillsEnabled = Has("skill_tree_enabled");
    bool ConsumptionBoostsEnabled = Has("consumption_boosts_enabled");
    bool IsCheatGrabFixed = Has("cheatgrab_fixed");
    bool ViralityEnabled = Has("has_virality");
    bool StoryRaidsEnabled = Has("story_raid_locations_enabled");
    bool MovementBoostsEnabled = Has("movement_boosts_enabled");
    bool AllianceMissionEnabled = Has("alliance_missions_enabled");
    bool AllianceMissionGroupsEnabled = Has("alliance_mission_groups_enabled");
    bool NotificationTrackingDisabled = Has("notification_tracking_disabled");
    bool LoyaltyProgramEnabled = Has("loyalty_program_enabled");
    bool GiftsLocalNotificationEnabled = Has("gifts_local_notification_enabled");
    bool ChatRoomsEnabled = Has("chat_rooms_enabled");
    bool AllianceChatModerationEnabled = Has("alliance_chat_moderation_enabled");
    bool IncognitoModeEnabled = Has("incognito_mode_enabled");
    bool AllowTroopsStarvation = Has("allow_troops_starvation");
    bool ShowTournamentMaxMultiplier = Has("show_tournament_max_multiplier");
    // The entry turns the feature off, so the flag is negated: without the entry, support is
    // available.
    bool CanUseSupport = !Has("disable_kayako");
    bool InstantBuyingEnabled = Has("instant_buying_enabled");
    bool InstantTechBuyingEnabled = Has("instant_research_enabled");
    bool InstantTroopsBuyingEnabled = Has("instant_troops_enabled");
    // Negated in the other direction: the entry enables the chests, so without it this flag is
    // true. A check for available chests needs `!InventoryChestsDisabled`.
    bool InventoryChestsDisabled = !Has("inventory_chests_enabled");
    bool ResetDailyEnabled = Has("reset_daily_enabled");
    bool UnitAutoHideEnabled = Has("unit_autohide_enabled");
    bool CancelUnitEnabled = Has("cancel_unit_enabled");
    bool CancelUnitItemEnabled = Has("black_market_cancel_unit");
    bool NewResourceBoostsEnabled = Has("new_resource_boosts_enabled");
    // On by default, because the entry disables it. `FbSharingEnabled` and `ResourceMinesEnabled`
    // below work in the same way.
    bool ViberLoginEnabled = !Has("viber_login_disabled");
    bool IsGemSlotsFixEnabled = Has("gem_slots_fix_enabled");
    bool AdditionalRaidLocationsEnabled = Has("bmi_additional_raidLocation_enabled");
    bool FbSharingEnabled = !Has("disable_fb_sharing");
    bool ResourceMinesEnabled = !Has("resource_mines_disabled");
    bool ProductionTechnologiesEnabled = Has("production_technologies_enabled");
    bool AllianceCitiesEnabled = Has("alliance_city_enabled");
    bool ShowBuildingLevelDetails = Has("show_building_level_details");
    bool UseTechnologyToDrawingMap = Has("use_technology_to_drawing_map");
    bool RichNotificationCacheEnabled = Has("rich_notification_cache_enabled");
    bool ResourcePreloadEnabled = Has("resource_preload_enabled");
    bool CitySearchEnabled = Has("city_search_enabled");
    bool FullProtectionEnabled = Has("bmi_effect_full_protection_enabled");
    bool IntelligenceProtectionEnabled = Has("bmi_effect_intelligence_protection_enabled");
    bool MultiserverDeeplinkDisabled = Has("multiserver_deeplink_disabled");
    bool AllianceAdminMessagesEnabled = Has("alliance_admin_messages_enabled");
    bool HideTroopsToBunker = Has("hide_troops_to_bunker");
    // Test this flag and not the `Vip` pointer, which is never null, even if this flag is false.
    bool VipEnabled = Has("vip");
    // The two times for this prompt have different units: the cooldown is in hours (36 by default,
    // which is a day and a half), and the wait after the session start is in seconds. Convert them
    // before using them together.
    double AskJoinAcademyCooldownHours = GetValue("ask_join_academy_cooldownHours", 36.0);
    double AskJoinAcademyWaitFromSessionStartSeconds = GetValue("ask_join_academy_delay_seconds", 35.0);
    int32_t AskJoinAcademyUserLevel = GetValue("ask_join_academy_user_level", 25);
    std::optional<int32_t> GiveWorkerOnLevel = GetNullableValue<int32_t>("user_bonus_give_worker_on_level");
    bool ShowAllMines = Has("show_all_mines");
    bool MapV2Enabled = Has("map_v2_enabled");
    // This time and the missile time are in minutes, but the alliance time below is in hours. The
    // defaults are 10 minutes, 60 minutes and 24 hours, which is 1440 minutes.
    int32_t MapFireTimeMinutes = GetValue("map_fire_time_min", 10);
    int32_t MapFireMissileTimeMinutes = GetValue("map_fire_missile_time_min", 60);
    int32_t MapFireAllianceTimeHours = GetValue("map_fire_alliance_time_hours", 24);
    bool AchievementAwardOnRead = Has("achiev_award_on_read");
    bool AchievementsLevelsEnabled = Has("achievements_levels");
    // Reads no entry, so the server can't turn it off through this initializer.
    bool MissileEnabled = true;
    String CrossPromoUrl = GetValue("cross_promo_url");
    double NoConfirmationGoldMoneyThreshold = GetValue("no_confirmation_goldmoney_price", 100.0);
    double NoConfirmationTopazesThreshold = GetValue("no_confirmation_topazes_price", 10.0);
    bool ArtifactsEnabled = Has("artifacts_enabled");
    // `ResourcesSettings::BiochipsEnabled` reads the same entry, so the two flags change together.
    bool BioreactorEnabled = Has("bioreactor_enabled");
    // The entry has an older-looking name than the field. Search for the string as well as for the
    // field when you trace this flag.
    bool AllianceEnabled = Has("clans_enabled");
    bool AllianceRelationsEnabled = Has("alliance_relations");
    int32_t ShowMaximizedGlobalMapIntroductionWidgetLevel =
        GetValue("maximized_global_map_introduction_widget_level", 40);
    int32_t ShowMinimizedGlobalMapIntroductionWidgetLevel =
        GetValue("minimized_global_map_introduction_widget_level", 50);
    int32_t MinimizeGlobalMapIntroductionWidgetSeconds =
        GetValue("minimized_global_map_introduction_widget_seconds", 3);
    bool GooglePlayButtonEnabled = GetValue("google_play_button_enabled", true);
    // The default is 90 days: 7776000 / 86400 seconds per day = 90. The next field has the same
    // default but its own entry.
    int32_t ShowOrvandiIdConnectionButtonSeconds = GetValue("show_orvandi_id_connection_button_seconds", 7776000);
    int32_t ShowFBConnectionButtonSeconds = GetValue("show_fb_connection_button_seconds", 7776000);
    int32_t GoToMapCaravansCountLimit = GetValue("go_to_map_caravans_count_limit", 15);
    bool AntiPushingExperienceEnabled = Has("new_experience");
    bool AdditionalBuildingsLevelsVol2Enabled = Has("additional_buildings_levelsvol2_enabled");
    bool AllowExtractorRigBoost = Has("allow_extractor_rig_boost");
    bool FacebookInvitationsEnabled = Has("facebook_invitations_enabled");

    /// Returns the features for which `StaticData` must create additional lookup tables. Pass them to
    /// `StaticData::SetCurrent()`.
    StaticDataFeatures ForStaticData() const;

private:
    // Takes the parameters separately from the result. It is private, so code outside the class
    // passes only the result and can't combine it with the parameters of another sign-in.
    FeatureSettings(const SignInResultDto& result, const SignInParameters& parameters);
};

/// Returns the settings of the player's server. Returns null before the sign-in.
Ref<const FeatureSettings> Features();
}
