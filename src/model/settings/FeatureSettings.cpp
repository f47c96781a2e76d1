/*
 * Builds the settings of the game's features from one sign-in result. The public constructor turns
 * the raw parameter list into SignInParameters and hands it to the second constructor, which
 * creates one object for each area. Some of these classes read their entries themselves, others
 * are parsed from the JSON of a named entry, and a few take the whole sign-in result because they
 * need more than the parameters. ForStaticData() then picks out the flags that matter to static
 * data, and Features() gives the rest of the game access to the current settings.
 */
#include "model/settings/FeatureSettings.h"

#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/SubscriptionSettings.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "model/settings/SignInResultDto.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

/// Returns the languages that the server has disabled. They are in an entry like "disabled_languages:de-DE;fr-FR". The
/// name doesn't have to be at the beginning: "old disabled_languages:de-DE" is also valid.
static List<String> ReadDisabledLanguages(const List<String>& parameters) {
    // Null entries are skipped before the text search. If several entries contain the name, the
    // first one is used.
    const int32_t index = parameters.FindIndex(
        [](const String& entry) { return !entry.IsNull() && entry.Contains("disabled_languages"); });
    // For "disabled_languages:de-DE;fr-FR", the part after the colon is "de-DE;fr-FR", which gives
    // two languages. Without an entry the list is empty, not null.
    return index < 0 ? List<String>::New() : parameters[index].Split(':')[1].Split(';');
}

// The parameter list is converted to a temporary SignInParameters, which lives until the other
// constructor has finished. All settings are therefore built from the same object.
FeatureSettings::FeatureSettings(const SignInResultDto& result)
    : FeatureSettings(result, result.SignInParameters) {}

// Members are initialized in the order of their declaration in the class, whatever the order here.
// Each initializer therefore uses only the two arguments and no other member. The colon belongs to
// the JSON keys: with it, "st:" isn't the beginning of "stv2:" or "stto:".
FeatureSettings::FeatureSettings(const SignInResultDto& result, const SignInParameters& parameters)
    : SignInRecord(parameters),
      LocalStorage(New<LocalStorageSettings>(parameters)),
      BlackMarket(New<BlackMarketSettings>(parameters)),
      Rate(New<RateSettings>(parameters)),
      Alliance(New<AllianceSettings>(parameters)),
      AllianceEvent(parameters.GetRequiredJsonOrNew<AllianceEventSettings>("aec:")),
      Shop(New<ShopSettings>(parameters)),
      Inventory(New<InventorySettings>(parameters)),
      Technology(New<TechnologySettings>(parameters)),
      Messages(New<MessagesSettings>(parameters)),
      Video(New<VideoSettings>(parameters)),
      DynamicMines(New<DynamicMinesSettings>(result)),
      Gift(New<GiftSettings>(parameters)),
      Hospital(New<HospitalSettings>(parameters)),
      Resources(New<ResourcesSettings>(parameters)),
      SessionChest(New<SessionChestSettings>(parameters)),
      Vip(New<VipSettings>(parameters)),
      Towers(New<TowersSettings>(parameters)),
      TrackedMap(New<TrackedMapSettings>(parameters)),
      AllianceHelp(New<AllianceHelpSettings>(parameters)),
      WisdomSkills(New<WisdomSkillsSettings>(parameters)),
      About(New<AboutSettings>(parameters)),
      TroopsLevels(New<TroopsLevelSettings>(parameters)),
      Unit(UnitSettings::Create(parameters)),
      Share(ShareSettings::Create(result)),
      SectorTeleportation(parameters.GetRequiredJsonOrNew<SectorTeleportationSettings>("st:")),
      ProductsVisible(parameters.GetRequiredJsonOrNew<ProductsVisibleSettings>("products_visible:")),
      GlobalMessageShowMode(parameters.GetRequiredJsonOrNew<GlobalMessageShowModeSettings>("globalMessagesShowMode:")),
      Dragon(parameters.GetRequiredJsonOrNew<DragonSettings>("ds:")),
      SectorTeleportationV2(parameters.GetRequiredJsonOrNew<SectorTeleportationV2Settings>("stv2:")),
      AllianceCityFlag(parameters.GetRequiredJsonOrNew<AllianceCityFlagSettings>("flag_tournament_settings:")),
      CvCTournamentSettings(parameters.GetJsonOrNew<vantrel::CvCTournamentSettings>("cvc_settings:")),
      Occupation(OccupationSettings::Create(parameters)),
      ExternalSlots(ExternalSlotsSettings::Create(parameters)),
      PromotionOffers(New<PromotionOfferSettings>(parameters)),
      PeriodicQuests(parameters.GetJsonOrNew<PeriodicQuestSettings>("periodic_quests_settings:")),
      DefenseCenter(parameters.GetJsonOrNew<DefenseCenterSettings>("defense_center_settings:")),
      Trading(parameters.GetJsonOrNew<TradingOfferSettings>("stto:")),
      DailyReward(New<DailyRewardSettings>(parameters)),
      Generals(New<GeneralsSettings>(parameters)),
      Achievement(New<AchievementSettings>(parameters)),
      ClanPurchase(parameters.GetJsonOrNew<ClanPurchaseSettings>("cps:")),
      UserContact(parameters.GetJsonOrNew<UserContactSettings>("user_contact_settings:")),
      AllianceActivity(parameters.GetJsonOrNew<AllianceActivitySettings>("alliance_activity_settings:")),
      DisabledLanguages(ReadDisabledLanguages(result.SignInParameters)),
      FutureCity(FutureCitySettings::Create(parameters)),
      Subscriptions(parameters.GetJsonOrNew<SubscriptionSettings>("sub:")) {}
// Defined here, where the headers of the settings classes are included.
FeatureSettings::~FeatureSettings() = default;

StaticDataFeatures FeatureSettings::ForStaticData() const {
    // Three flags belong to this class and the others to the settings of single features. The
    // names must stay in the order in which StaticDataFeatures declares them, as designated
    // initializers require.
    return {.FutureCity = FutureCity->Enabled,
            .TechnologyToDrawingMap = UseTechnologyToDrawingMap,
            .Skills = SkillsEnabled,
            .TroopsLevels = TroopsLevels->Enabled,
            .Virality = ViralityEnabled,
            .DailyReward = DailyReward->Enabled,
            .Vip = Vip->Enabled};
}

// Shortcut for code that has no settings object at hand. The result is const, so callers can read
// the shared settings but not change them through it.
Ref<const FeatureSettings> Features() { return AppModel::Settings().Features(); }
}
