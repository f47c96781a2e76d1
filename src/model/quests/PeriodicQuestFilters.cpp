#include "model/quests/PeriodicQuestFilters.h"

#include "base/text/Format.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/player/SceneObject.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestState.h"
#include "net/ClientLogicException.h"

namespace vantrel {

using Points = std::optional<int64_t>;

/// The filter of a quest contains lists of what the quest counts, for example groups of buildings. Returns true if the
/// quest counts `item`. A list that is null allows everything, but an empty list allows nothing.
template <class T>
static bool IsNullOrContains(const List<T>& list, T item) {
    return !list || list.Contains(item);
}
/// Like IsNullOrContains(), but an empty list also allows everything.
template <class T>
static bool IsEmptyOrContains(const List<T>& list, T item) {
    return list.IsNullOrEmpty() || list.Contains(item);
}

static Points GetBuildingPoints(const ComplexSource& source, const PeriodicQuestFilter& filter) {
    const auto type = source.SceneObject && source.SceneObject->IsBuilding() ? source.SceneObject->Type() : nullptr;
    if (!type || !type->BuildingInfo || !source.Count || !*source.Count) return {};
    return IsNullOrContains(filter.BuildingGroupIds, static_cast<int32_t>(type->BuildingInfo->GroupId)) ? source.Count
                                                                                                        : Points();
}

/// Returns the points for trained troops: one for each unit of the wanted types.
static Points GetTroopsPoints(const ComplexSource& source, const PeriodicQuestFilter& filter) {
    if (!source.TroopsTypeId || !source.Count || !*source.Count) return {};
    if (!IsEmptyOrContains(filter.TroopsTypeIds, *source.TroopsTypeId)) return {};
    if (filter.TroopsGroupId) {
        const auto type = StaticData::GetObjectType(*source.TroopsTypeId);
        if (!type || !type->TroopsInfo || type->TroopsInfo->GroupId != *filter.TroopsGroupId) return {};
    }
    return source.Count;
}

static Points GetUpgradedItemPoints(const ComplexSource& source, const PeriodicQuestFilter& filter) {
    const auto& tier = source.InventoryItemTier;
    const auto& level = source.InventoryItemLevel;
    if (filter.MinItemTier && (!tier || *tier < *filter.MinItemTier)) return {};
    if (filter.MinItemLevel && level && *level < *filter.MinItemLevel) return {};
    return 1;
}

/// Some quests ask the player to close other quests. Returns 1 if the closed quest in `source` counts for such a quest,
/// and an empty value if `filter` excludes its category or group.
static Points GetClosedQuestPoints(const ComplexSource& source, const PeriodicQuestFilter& filter) {
    if (!source.QuestCategoryId) return {};
    const auto category = static_cast<int32_t>(*source.QuestCategoryId);
    if (!IsEmptyOrContains(filter.QuestCategoryIds, category)) return {};
    if (filter.QuestCategoryIgnoredIds && filter.QuestCategoryIgnoredIds.Contains(category)) return {};
    if (filter.PeriodicQuestGroupIds) {
        const auto group = source.QuestState ? source.QuestState->PeriodicQuestGroupId : std::nullopt;
        if (!group || !filter.PeriodicQuestGroupIds.Contains(static_cast<int32_t>(*group))) return {};
    }
    return 1;
}

/// Returns how many points a daily, weekly or monthly quest gives for an activity. `id` is the kind of activity that
/// the quest counts, for example training troops. `source` describes what the player has just done. `questFilter` can
/// allow only a part of this, for example one type of troops. Returns an empty value if the activity doesn't count.
/// Throws for activities that only the server can count.
Points PeriodicQuestFilters::GetPoints(PeriodicQuestPrototypeId id, const ComplexSource& source,
                                       const Ref<PeriodicQuestFilter>& questFilter) {
    const auto filterRef = questFilter ? questFilter : New<PeriodicQuestFilter>();
    const auto& filter = *filterRef;
    switch (id) {
        using enum PeriodicQuestPrototypeId;
    case BuildBuilding: return GetBuildingPoints(source, filter);
    case TrainTroops:
    case BuyTroops: return GetTroopsPoints(source, filter);
    case LearnTechnologies:
    case LearnSkills: return 1;
    case EarningExperience: return source.Experience;
    case PowderItemHero: return source.PowderedInventoryItems;
    case CollectScrews: return source.Screws;
    case UpgradeInventoryItem: return GetUpgradedItemPoints(source, filter);
    case AllianceHelpResponse: {
        if (!filter.AllianceHelpRespondTypeIds) return 1;
        const auto& type = source.AllianceHelpResponseTypeId;
        const bool isWanted = type && filter.AllianceHelpRespondTypeIds.Contains(static_cast<int32_t>(*type));
        return isWanted ? Points(1) : Points();
    }
    case PerformPack: return GetClosedQuestPoints(source, filter);  // the player must close all quests of a group
    case UseBlackMarketItem: {
        const auto& wantedItems = filter.ApplicableItems;
        const bool isWanted = wantedItems.IsNullOrEmpty() || (source.ItemId && wantedItems.Contains(*source.ItemId));
        return isWanted ? Points(source.Count.value_or(1)) : Points();
    }
    default: throw ClientLogicException(Format("Missing filter for PrototypeId:{0}", id));
    }
}

}
