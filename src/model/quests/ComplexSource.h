#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class BattleResult;
class Deposit;
class QuestState;
class RaidLocation;
class Resources;
class SceneObject;
class SceneObjectType;
class Skill;
enum class AllianceHelpRequestTypeId : int32_t;
enum class InventoryItemTier : int32_t;
enum class QuestCategoryId : int32_t;

/// Describes something that the player has just done, for example trained 10 soldiers. Periodic quests use this to
/// check if the action brings the player closer to the quest's goal. Only the fields that fit the action are set.
class ComplexSource : public Object {
public:
    Ref<vantrel::BattleResult> BattleResult;
    Ref<vantrel::Resources> Resources;
    std::optional<int32_t> TroopsTypeId;
    std::optional<int64_t> Count;
    Ref<vantrel::QuestState> QuestState;
    std::optional<vantrel::QuestCategoryId> QuestCategoryId;
    Ref<vantrel::RaidLocation> RaidLocation;
    std::optional<int64_t> Experience;
    Ref<vantrel::SceneObject> SceneObject;
    Ref<vantrel::Skill> Skill;
    std::optional<vantrel::InventoryItemTier> InventoryItemTier;
    std::optional<int32_t> InventoryItemLevel;
    std::optional<int64_t> Screws;
    std::optional<int64_t> DismantledInventoryItems;
    Ref<const vantrel::SceneObjectType> SceneObjectType;
    Ref<vantrel::Deposit> Deposit;
    std::optional<AllianceHelpRequestTypeId> AllianceHelpResponseTypeId;
    std::optional<int32_t> RatingPos;
    std::optional<int32_t> GeneralsVictimizedForFeeding;
    std::optional<int32_t> ItemId;
};

}
