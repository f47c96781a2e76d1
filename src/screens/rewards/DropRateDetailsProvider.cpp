/*
 * Builds the text about the chances of a chest or scroll. The first kind of data found in the item
 * decides the path: gem chest, then general scroll, then inventory chest. Gem chances are computed
 * from the level range, scroll chances come from a fixed table, and for inventory chests the
 * rareness picks a complete localized text. Nothing is stored between calls.
 */
#include "screens/rewards/DropRateDetailsProvider.h"

#include "base/List.h"
#include "base/Number.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/heroes/GeneralIds.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"

namespace vantrel {

/// Returns a text with the number of gems in a chest and the chance of each gem level. All levels have the same chance.
static String GetDetailsForGemChest(const ChestData& chest) {
    const auto firstLevel = chest.GemLevelFrom, lastLevel = chest.GemLevelTo;
    auto lines = List<String>::New();
    lines.Add(Localized("controls-TrophyItem-DropRate"));
    lines.Add(Localized("controls-TrophyItem-GemChest-DropRate-Description", chest.GemCount,
                        firstLevel == lastLevel ? ToString(firstLevel) : Format("{0}-{1}", firstLevel, lastLevel)));
    // Both ends belong to the range, so levels 2 to 5 are 4 levels with 25 percent each. A single
    // level gives 100.
    const auto levelsCount = lastLevel - firstLevel + 1;
    for (auto level = firstLevel; level <= lastLevel; ++level)
        lines.Add(Localized("controls-TrophyItem-GemChest-DropRate-Details-LevelAndRate", level, 100 / levelsCount));
    return String::Join("\n", lines);
}

struct ScrollRate {
    int32_t ItemId;
    GeneralRarity Rarity;
    int32_t Percent;
};
// The rows of one `ItemId` add up to 100, for example 88 + 10 + 2 for 17000. Their order is the
// order of the lines in the text.
static constexpr ScrollRate ScrollRates[] = {
    {17000, GeneralRarity::FirstRarity, 88},  {17000, GeneralRarity::SecondRarity, 10},
    {17000, GeneralRarity::ThirdRarity, 2},   {17001, GeneralRarity::SecondRarity, 70},
    {17001, GeneralRarity::ThirdRarity, 20},  {17001, GeneralRarity::FourthRarity, 10},
    {17002, GeneralRarity::FourthRarity, 75}, {17002, GeneralRarity::FifthRarity, 25},
};

/// A scroll contains a general of a random rarity. Returns a text with the chance of each rarity, or "" if the chances
/// are unknown.
static String GetDetailsForGeneralScroll(int32_t itemId) {
    auto lines = List<String>::New();
    for (const auto& rate : ScrollRates) {
        if (rate.ItemId != itemId) continue;
        // The heading waits for the first matching row, so an unknown id leaves the list empty and
        // gives "" instead of a heading alone.
        if (lines.Count() == 0) lines.Add(Localized("controls-TrophyItem-GeneralScroll-DropRate"));
        // The rarity is part of the text key, so a new rarity in the table also needs its own
        // localized text.
        lines.Add(
            Localized(Format("controls-TrophyItem-GeneralScroll-DropRate-Rarity-{0}", rate.Rarity), rate.Percent));
    }
    return String::Join("\n", lines);
}

String DropRateDetailsProvider::GetDetailsForInventoryChest(InventoryItemRareness rareness) {
    return Localized(Format("controls-TrophyItem-InventoryChest-DropRate-Rarity-{0}", rareness));
}

String DropRateDetailsProvider::GetDropRateDetails(const BlackMarketItem& item) {
    if (item.ChestData) return GetDetailsForGemChest(*item.ChestData);
    if (item.GeneralScrollData) return GetDetailsForGeneralScroll(item.Id);
    return item.InventoryItemData ? GetDetailsForInventoryChest(item.InventoryItemData->Rareness) : "";
}

}
