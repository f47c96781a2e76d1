/*
 * Turns item data into what a screen shows: localized texts for rareness, tier and bonus, a
 * picture path and a duration. The functions are static and keep no state, so they can be called
 * in any order. Texts come from the Localizer through one small wrapper, and the bonus text embeds
 * the list of troop kinds, so a change to that list also changes the bonus text.
 */
#include "screens/rules/InventoryHelper.h"

#include <algorithm>

#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/InventoryItemTier.h"
#include "services/text/Localizer.h"

namespace vantrel {

template <class... Args>
static String Text(const char* key, const Args&... args) {
    return Localizer::Instance()->Localize(key, args...);
}

String InventoryHelper::GetRarenessText(InventoryItemRareness rareness) {
    static constexpr const char* Keys[] = {
        "forms-formHero_inventoryControlDescription_Common", "forms-formHero_inventoryControlDescription_Uncommon",
        "forms-formHero_inventoryControlDescription_Rare", "forms-formHero_inventoryControlDescription_Epic"};
    const auto index = static_cast<int32_t>(rareness);
    // The order of the keys must follow the numbers of the enum: 2 picks the Rare key. A number
    // outside 0 to 3 gives an empty text instead of reading past the array.
    return index >= 0 && index < 4 ? Text(Keys[index]) : String("");
}

String InventoryHelper::GetTierTypeText(std::optional<InventoryItemTier> tier) {
    if (!tier) return "";
    switch (*tier) {
        case InventoryItemTier::Tier1: return Text("forms-currentUser-inventoryItem-tier1");
        case InventoryItemTier::Tier2: return Text("forms-currentUser-inventoryItem-tier2");
        case InventoryItemTier::Tier3: return Text("forms-currentUser-inventoryItem-tier3");
        case InventoryItemTier::Tier4: return Text("forms-currentUser-inventoryItem-tier4");
        default: return "";
    }
}

String InventoryHelper::GetTroopsText(const List<int32_t>& groups) {
    static constexpr const char* Keys[] = {"forms-common-troopsGroupIdInfantry", "forms-common-troopsOrderIdArtillery",
                                           "forms-common-troopsOrderIdArmoured", "forms-common-troopsOrderIdAerospace"};
    auto names = List<String>::New();
    // Going through the kinds, not the groups, names each kind once and in a fixed order: groups
    // 5, 0 and 4 give kinds 0 and 2. A null list names none.
    for (int32_t kind = 0; kind < 4; ++kind)
        if (groups && (groups.Contains(2 * kind) || groups.Contains(2 * kind + 1))) names.Add(Text(Keys[kind]));
    return String::Join(", ", names);
}

String InventoryHelper::GetBonusText(const SceneObject& item, std::optional<int32_t> level) {
    const auto bonus = InventoryWrapperReadOnly::GetInventoryItemPowerBonus(item, level);
    const auto names = GetTroopsText(item.Type()->InventoryItemInfo->AffectedTroopsGroups);
    // Only one bonus is shown: a positive attack bonus wins, and otherwise the defence text is
    // used, even for a bonus of 0.
    return bonus.AttackBonus > 0 ? Text("forms-formHero_attackBonus", names, bonus.AttackBonus)
                                 : Text("forms-formHero_defenceBonus", names, bonus.DefenseBonus);
}

String InventoryHelper::GetPictureName(const SceneObject& item) {
    return Format("Pictures/Equipment/{0}", static_cast<int32_t>(item.Type()->InventoryItemInfo->Group));
}

TimeSpan InventoryHelper::GetPowderTime(const UserReadGuard& user, SceneObject& item) {
    const auto time = TimeSpan(user.ConstructionData()->GetDestructionTicks(item, user.Inventory().GetFixedPowderSeconds()));
    // Shorter times, including zero, are raised to one second.
    return std::max(time, TimeSpan::FromSeconds(1));
}

}
