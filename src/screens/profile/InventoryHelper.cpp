#include "screens/profile/InventoryHelper.h"

#include <algorithm>

#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserInventoryData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/player/ConstructionData.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/InventoryItemTier.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/rewards/TrophyKinds.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

String InventoryHelper::GetRarenessText(InventoryItemRareness rareness) {
    static constexpr const char* Keys[] = {
        "forms-formHero_inventoryControlDescription_Common", "forms-formHero_inventoryControlDescription_Uncommon",
        "forms-formHero_inventoryControlDescription_Rare", "forms-formHero_inventoryControlDescription_Epic"};
    const auto index = static_cast<int32_t>(rareness);
    return index >= 0 && index < 4 ? Localized(Keys[index]) : String("");
}

String InventoryHelper::GetTierTypeText(std::optional<InventoryItemTier> tier) {
    if (!tier) return "";
    switch (*tier) {
    case InventoryItemTier::Tier1: return Localized("forms-currentUser-inventoryItem-tier1");
    case InventoryItemTier::Tier2: return Localized("forms-currentUser-inventoryItem-tier2");
    case InventoryItemTier::Tier3: return Localized("forms-currentUser-inventoryItem-tier3");
    case InventoryItemTier::Tier4: return Localized("forms-currentUser-inventoryItem-tier4");
    default: return "";
    }
}

/// `Infantry` and `Infantry2` have the same name, so the text contains it only once.
String InventoryHelper::GetTroopsText(const List<int32_t>& groups) {
    using enum TroopsGroupId;
    if (!groups) return "";
    auto names = List<String>::New();
    for (const auto group : {Infantry, Artillery, Armoured, Aerospace})
        if (groups.Any([&](int32_t id) { return TroopsTypeIdExtensions::ToRegular(TroopsGroupId{id}) == group; }))
            names.Add(Localized(TroopsLocalizationHelper::GetTroopsGroupIdTitle(group)));
    return String::Join(", ", names);
}

String InventoryHelper::GetBonusText(const SceneObject& item, std::optional<int32_t> level) {
    const auto bonus = InventoryWrapper::GetInventoryItemPowerBonus(item, level);
    const auto names = GetTroopsText(item.Type()->InventoryItemInfo->AffectedTroopsGroups);
    return bonus.AttackBonus > 0 ? Localized("forms-formHero_attackBonus", names, bonus.AttackBonus)
                                 : Localized("forms-formHero_defenceBonus", names, bonus.DefenceBonus);
}

/// The tiers of the four kinds of chests. The black market sells separate keys for each kind. A key opens a kind of
/// chest if its `RequiredTechnology` is this tier. The items in the first kind make one group of troops stronger. The
/// items in the second kind help two groups, and so on.
static constexpr InventoryItemTier ChestTiers[] = {InventoryItemTier::Tier1, InventoryItemTier::Tier2,
                                                   InventoryItemTier::Tier3, InventoryItemTier::Tier4};

static String NameOfChest(InventoryItemTier tier) {
    return Localized(TrophyKind::Of(TrophyTypes::InventoryChest).NameKey(static_cast<int32_t>(tier)));
}

String InventoryHelper::GetChestNames(int32_t technology) {
    const InventoryItemTier tier{technology};
    auto names = List<String>::New();
    for (const auto each : ChestTiers)
        if (tier == InventoryItemTier::AllTiers || tier == each) names.Add(NameOfChest(each));
    return String::Join(", ", names);
}

String InventoryHelper::GetPictureName(const SceneObject& item) {
    return Format("Pictures/Equipment/{0}", static_cast<int32_t>(item.Type()->InventoryItemInfo->Group));
}

TimeSpan InventoryHelper::GetDismantlingTime(const UserReadGuard& user, SceneObject& item) {
    const auto time =
        TimeSpan(user.ConstructionData()->GetDestructionTicks(item, user.Inventory().GetFixedDismantlingSeconds()));
    return std::max(time, TimeSpan::FromSeconds(1));
}

static int32_t CountTroops(const SealedInventoryItemData& chest) {
    return chest.AffectedTroopsGroups ? chest.AffectedTroopsGroups.Count() : 0;
}

String InventoryHelper::GetChestName(const SealedInventoryItemData& chest) {
    return NameOfChest(ChestTiers[std::clamp<int32_t>(CountTroops(chest), 1, std::size(ChestTiers)) - 1]);
}

bool InventoryHelper::AreUniversalKeysEnabled() { return Features()->BlackMarket->InventoryItemUniversalKeysEnabled; }

static InventoryHelper::Keys FindKeys(const Func<bool(const InventoryKeyData&)>& fits) {
    return StaticData::Current()->BlackMarketData->Items.Where([&](const auto& item) {
        return item->InventoryKeyData && !item->IsInventoryChestItem() && fits(*item->InventoryKeyData);
    });
}

/// Returns the keys of this type. There is one key for each rarity of chests, for example one for rare Orc chests. Only
/// a `UniversalKey` opens chests of all rarities.
InventoryHelper::Keys InventoryHelper::GetKeys(InventoryKeyTypes type) {
    // The first four types each open one kind of chest, and are in the order of `ChestTiers`. The other types open all
    // kinds.
    const auto index = static_cast<int32_t>(type);
    const auto tier = index < std::ssize(ChestTiers) ? ChestTiers[index] : InventoryItemTier::AllTiers;
    const bool wantsUniversal = type == InventoryKeyTypes::UniversalKey;
    return FindKeys([&](const InventoryKeyData& key) {
        const InventoryItemTier keyTier{key.RequiredTechnology};  // keys store their tier in this member
        const bool isUniversal = key.Rareness == InventoryItemRareness::AllRareness;
        return keyTier == tier && isUniversal == wantsUniversal;
    });
}

/// A key must fit the kind of the chest and its rarity. On some servers, there are also universal keys that fit all
/// kinds or all rarities.
InventoryHelper::Keys InventoryHelper::GetKeysFor(const SealedInventoryItemData& chest) {
    const bool hasUniversal = AreUniversalKeysEnabled();
    // The kind of a chest depends on how many groups of troops its items help. If they help more groups than there are
    // `ChestTiers`, only a key for all kinds opens the chest.
    const int32_t groupsCount = std::max(CountTroops(chest), 1);
    const bool isKnownKind = groupsCount <= std::ssize(ChestTiers);
    const auto tier = isKnownKind ? ChestTiers[groupsCount - 1] : InventoryItemTier::AllTiers;
    return FindKeys([&](const InventoryKeyData& key) {
        const InventoryItemTier keyTier{key.RequiredTechnology};  // keys store their tier in this member
        const bool fitsTier = keyTier == tier || (hasUniversal && keyTier == InventoryItemTier::AllTiers);
        const bool fitsRareness =
            key.Rareness == chest.Rareness || (hasUniversal && key.Rareness == InventoryItemRareness::AllRareness);
        return fitsTier && fitsRareness;
    });
}

Ref<const BlackMarketItem> InventoryHelper::FindKeyForSale(const SealedInventoryItemData& chest) {
    return GetKeysFor(chest)
        .Where([](const auto& key) { return key->HasPrice() && key->CanBePurchased(); })
        .FindMin([](const auto& key) { return key->OriginalPrice()->GetAny(); });
}

}
