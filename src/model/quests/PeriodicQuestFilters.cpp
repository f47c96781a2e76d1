#include "model/quests/PeriodicQuestFilters.h"

#include "base/text/Format.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/player/SceneObject.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestState.h"
#include "net/ClientLogicException.h"

namespace vantrel {

using Points = std::optional<int64_t>;

/// A quest's filter lists what counts for the quest, for example some groups of buildings. Returns true if `item`
/// counts. If the filter has no list (null), everything counts. If the list is empty, nothing counts.
template <class T>
static bool IsNullOrContains(const List<T>& list, T item) {
    return !list || list.Contains(item);
}
/// Like IsNullOrContains(), but if the list is empty, everything counts.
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

/// Returns the points for new troops: one for each unit, if the filter allows this type of troops.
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

/// Some quests ask the player to claim the rewards of other quests. The player has just claimed the reward of the quest
/// in `source`. Returns 1 if `filter` allows the category and the group of this quest, and otherwise an empty value.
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
    case DismantleHeroItem: return source.DismantledInventoryItems;
    case CollectScrews: return source.Screws;
    case UpgradeInventoryItem: return GetUpgradedItemPoints(source, filter);
    case AllianceHelpResponse: {
        if (!filter.AllianceHelpRespondTypeIds) return 1;
        const auto& type = source.AllianceHelpResponseTypeId;
        const bool isWanted = type && filter.AllianceHelpRespondTypeIds.Contains(static_cast<int32_t>(*type));
        return isWanted ? Points(1) : Points();
    }
    case PerformPack: return GetClosedQuestPoints(source, filter);  // the player must claim the rewards of other quests
    case UseBlackMarketItem: {
        const auto& wantedItems = filter.ApplicableItems;
        const bool isWanted = wantedItems.IsNullOrEmpty() || (source.ItemId && wantedItems.Contains(*source.ItemId));
        return isWanted ? Points(source.Count.value_or(1)) : Points();
    }
    default: throw ClientLogicException(Format("Missing filter for PrototypeId:{0}", id));
    }
}

}
