/*
 * Chooses the localized text that explains a market item to the player. `GetDescription` is a
 * chain of checks in which the first match wins: the item's own text, then the data blocks the
 * item carries, and finally a text named after its type. Keys, effects and sector changes have
 * their own helpers, which rely on `GetDescription` having checked that the data they read is
 * present. Nothing is stored between calls, so the order of the checks alone decides which text an
 * item with several data blocks gets.
 */
#include "screens/market/ItemTexts.h"

#include "model/army/TroopsGroupId.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/profile/InventoryHelper.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// Returns a localization key, not the text itself, so the caller must pass it to `Localized`.
// Types without a case share the general text in `default`, so the result is never null.
static const char* KeyOf(const UpdateSectorData& change) {
    switch (change.Type) {
    case UpdateSectorType::Rename: return "forms-blackMarketItem-renameDescription";
    case UpdateSectorType::SetAvatar: return "forms-blackMarketItem-setAvatarDescription";
    case UpdateSectorType::SelectCharacter: return "forms-blackMarketItem-selectCharacterDescription";
    default: return "forms-blackMarket-usedAt-UpdateSectorItems";
    }
}

/// Returns the description of an item that starts an effect, or "" if the name says enough.
static String DescribeEffect(const BlackMarketItem& item) {
    using enum EffectTypeId;
    // The four troop groups share one text, which takes the group's title and then the power. An
    // effect without a power shows 0.
    const auto describeExperience = [&](TroopsGroupId group) {
        return Localized("forms-blackMarketItem-unitExpBoost-description",
                         Localized(TroopsLocalizationHelper::GetTroopsGroupIdTitle(group)),
                         item.EffectData->Power.value_or(0));
    };
    // `EffectData` is read without a null check here, so call this function only for items that
    // have it.
    switch (item.EffectData->TypeId) {
    case UserFullProtection: return Localized("forms-blackMarket-items-shield-fullProtectionDescription");
    case UserProtectionIntelligence:
        return Localized("forms-blackMarket-items-shield-intelligenceProtectionDescription");
    case AdditionalExternalSlots: return Localized("popups-buyAndApply-additionalExternalSlot-description");
    case TroopsTierBattleExperienceInfantry: return describeExperience(TroopsGroupId::Infantry);
    case TroopsTierBattleExperienceArmoured: return describeExperience(TroopsGroupId::Armoured);
    case TroopsTierBattleExperienceArtillery: return describeExperience(TroopsGroupId::Artillery);
    case TroopsTierBattleExperienceAerospace: return describeExperience(TroopsGroupId::Aerospace);
    default: {
        // The key may be null. It then becomes "", which `GetDescription` returns as its final
        // answer.
        const auto* key = BuyAndUseItemParamsBuilder::GetDescription(item);
        return key ? Localized(key) : String("");
    }
    }
}

// Both texts take the chest names as their first argument. The rareness is added as the second one
// only if it has a text.
static String DescribeKey(const InventoryKeyData& key) {
    const auto rareness = InventoryHelper::GetRarenessText(key.Rareness);
    const auto chests = InventoryHelper::GetChestNames(key.RequiredTechnology);
    return String::IsNullOrEmpty(rareness) ? Localized("forms-blackMarket-key-opens", chests)
                                           : Localized("forms-blackMarket-key-opensRare", chests, rareness);
}

/// Returns the text that says what an item does. Uses the item's own description if it has one, and otherwise a text
/// for this kind of item. Returns "" if the name of the item says enough.
String ItemTexts::GetDescription(const BlackMarketItem& item) {
    const auto text = LocalizedText::TextOf(item.Description);
    if (!String::IsNullOrEmpty(text)) return text;
    // Without the second condition, a chest that contains keys would be described as a key. Such a
    // chest goes on to the checks below.
    const bool isKey = item.InventoryKeyData && !item.IsInventoryChestItem();  // some chests also contain keys
    if (isKey) return DescribeKey(*item.InventoryKeyData);
    // This returns even if the result is "", so an item with an effect never reaches the texts
    // further down.
    if (item.EffectData) return DescribeEffect(item);
    if (const auto& book = item.GeneralSkillImprovementData)
        return Localized("forms-blackMarket-usedAt-GeneralSkillImprovementItems",
                         GeneralsHelper::GetGeneralRarenessText(book->MaxRarity));
    if (item.UpdateSectorData) return Localized(KeyOf(*item.UpdateSectorData));
    if (const auto& teleport = item.SectorTeleportData)
        return Localized(teleport->Random ? "forms-blackMarket-items-teleports-emergencyBaseEvac"
                                          : "forms-blackMarket-items-teleports-mobileBaseTransport");
    // If the city configuration is null, the item isn't given an incomplete text but goes on to
    // the remaining checks.
    if (item.AllianceCityTeleportData)
        if (const auto& cities = StaticData::Current()->AllianceCityData)
            return Localized(
                "blackMarketItems-allianceCityTeleport-teleportationAlert",
                FormatHelper::GetDateTimeString(TimeSpan::FromHours(cities->AllianceCityTeleportationPeriodHours),
                                                DateFormatModes::Full, {.IgnoreWeeks = true}));
    if (item.ConstructionWorkersData) return Localized("items-constructionWorker-description");
    if (item.ResearcherData) return Localized("items-tempResearcher-description");
    if (item.InventoryItemDestroyerData) return Localized("items-tempDestroyer-description");
    // Boost data alone isn't enough: with a `TimeFactor` of 0, the item falls through to the last
    // check, which depends on where it is used.
    if (item.BoostData && item.BoostData->TimeFactor > 0) return Localized("forms-blackMarket-usedAt-marches");
    // The player uses some items on another screen. The text then names this screen.
    return ItemPurchase::UseOf(item) == ItemUse::Elsewhere
               ? Localized(Format("forms-blackMarket-usedAt-{0}", item.ItemTypeId()))
               : String("");
}

}
