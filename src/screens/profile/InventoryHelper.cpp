#include "screens/profile/InventoryHelper.h"

#include <algorithm>

#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsGroupId.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserInventoryData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/player/ConstructionData.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/InventoryItemTier.h"
#include "model/sector/TroopsTypeIdExtensions.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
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

/// Returns the name of a tier, or "" if there is no tier.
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

/// Returns the names of these groups, for example "Infantry, Artillery". Some groups have the same name, such as
/// `Infantry` and `Infantry2`. Each name is returned only once.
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
    const auto bonus = InventoryWrapperReadOnly::GetInventoryItemPowerBonus(item, level);
    const auto names = GetTroopsText(item.Type()->InventoryItemInfo->AffectedTroopsGroups);
    return bonus.AttackBonus > 0 ? Localized("forms-formHero_attackBonus", names, bonus.AttackBonus)
                                 : Localized("forms-formHero_defenceBonus", names, bonus.DefenseBonus);
}

/// The name of a kind of chests, and the tier of the keys that open it. `RequiredTechnology` of these keys contains the
/// tier. The first kind contains equipment for one group of troops, the second kind for two groups, and so on.
struct ChestKind {
    const char* Name;
    InventoryItemTier KeyTier;
};
static constexpr ChestKind ChestKinds[] = {
    {"forms-formHero_inventoryItemSealed_typeCaldrin", InventoryItemTier::Tier1},
    {"forms-formHero_inventoryItemSealed_typeOrks", InventoryItemTier::Tier2},
    {"forms-formHero_inventoryItemSealed_typeThornvale", InventoryItemTier::Tier3},
    {"forms-formHero_inventoryItemSealed_typeDragons", InventoryItemTier::Tier4}};

/// Returns the names of the chests that a key with this `RequiredTechnology` opens. This member of a key contains the
/// tier of the chests, or -1 for all chests.
String InventoryHelper::GetChestNames(int32_t technology) {
    const InventoryItemTier tier{technology};
    auto names = List<String>::New();
    for (const auto& kind : ChestKinds)
        if (tier == InventoryItemTier::AllTires || tier == kind.KeyTier) names.Add(Localized(kind.Name));
    return String::Join(", ", names);
}

String InventoryHelper::GetPictureName(const SceneObject& item) {
    return Format("Pictures/Equipment/{0}", static_cast<int32_t>(item.Type()->InventoryItemInfo->Group));
}

TimeSpan InventoryHelper::GetPowderTime(const UserReadGuard& user, SceneObject& item) {
    const auto time =
        TimeSpan(user.ConstructionData()->GetDestructionTicks(item, user.Inventory().GetFixedPowderSeconds()));
    return std::max(time, TimeSpan::FromSeconds(1));
}

static int32_t CountTroops(const SealedInventoryItemData& chest) {
    return chest.AffectedTroopsGroups ? chest.AffectedTroopsGroups.Count() : 0;
}

String InventoryHelper::GetChestName(const SealedInventoryItemData& chest) {
    return Localized(ChestKinds[std::clamp<int32_t>(CountTroops(chest), 1, std::size(ChestKinds)) - 1].Name);
}

bool InventoryHelper::AreUniversalKeysEnabled() { return Features()->BlackMarket->InventoryItemUniversalKeysEnabled; }

static InventoryHelper::Keys FindKeys(const Func<bool(const InventoryKeyData&)>& fits) {
    return StaticData::Current()->BlackMarketData->Items.Where([&](const auto& item) {
        return item->InventoryKeyData && !item->IsInventoryChestItem() && fits(*item->InventoryKeyData);
    });
}

/// Returns the keys of this type. There is one key for each rarity of chests, but `UniversalKey` opens chests of all
/// rarities.
InventoryHelper::Keys InventoryHelper::GetKeys(InventroyKeyTypes type) {
    // The first types of keys are in the order of the `ChestKinds` that they open.
    const auto index = static_cast<int32_t>(type);
    const auto tier = index < std::ssize(ChestKinds) ? ChestKinds[index].KeyTier : InventoryItemTier::AllTires;
    const bool wantsUniversal = type == InventroyKeyTypes::UniversalKey;
    return FindKeys([&](const InventoryKeyData& key) {
        const InventoryItemTier keyTier{key.RequiredTechnology};  // keys store their tier in this member
        const bool isUniversal = key.Rareness == InventoryItemRareness::AllRareness;
        return keyTier == tier && isUniversal == wantsUniversal;
    });
}

/// Returns the keys that open a chest. Which keys fit depends on the rarity of the chest, and on the number of troops
/// groups that its equipment is for.
InventoryHelper::Keys InventoryHelper::GetKeysFor(const SealedInventoryItemData& chest) {
    const bool hasUniversal = AreUniversalKeysEnabled();
    // `ChestKinds` contains the chests with equipment for one troops group, then those for two groups, and so on. Each
    // of these kinds has its own keys. Chests for more groups need a universal key.
    const int32_t groupsCount = std::max(CountTroops(chest), 1);
    const bool hasSpecialKeys = groupsCount <= std::ssize(ChestKinds);
    const auto tier = hasSpecialKeys ? ChestKinds[groupsCount - 1].KeyTier : InventoryItemTier::AllTires;
    return FindKeys([&](const InventoryKeyData& key) {
        const InventoryItemTier keyTier{key.RequiredTechnology};  // keys store their tier in this member
        const bool fitsTier = keyTier == tier || (hasUniversal && keyTier == InventoryItemTier::AllTires);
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
