#pragma once

#include "base/Object.h"
#include "model/player/UserRef.h"

/// \file
/// What the forms that speed something up are opened with.

namespace vantrel {

class Ability;
class Location;
class QuestState;
class SceneObject;
class Skill;
class TroopsOrder;
class Unit;
enum class TowerFortificationTypeId : int32_t;

/// Something of the player's state.
template <class T>
class BoostStateOf : public Object {
public:
    UserRef<T> Target;
    explicit BoostStateOf(const UserRef<T>& target) : Target(target) {}
};
/// `FormType::BuildingBoostForm`, `TechnologyBoostForm`, `InventoryItemBoostForm`
using SceneObjectBoostState = BoostStateOf<SceneObject>;
/// `FormType::UnitsMovingBoostForm`
using UnitsMovingBoostState = BoostStateOf<Unit>;
/// `FormType::DailyQuestBoostForm`
using DailyQuestBoostState = BoostStateOf<QuestState>;
/// `FormType::DragonAbilityBoostForm`
using DragonAbilityBoostState = BoostStateOf<Ability>;
/// `FormType::SkillBoostForm`
using SkillBoostState = BoostStateOf<Skill>;
/// `FormType::TroopsOrderBoostForm`
using TroopsOrderBoostState = BoostStateOf<TroopsOrder>;
/// `FormType::EmitterUpgradingBoostForm`
using EmitterUpgradingBoostState = BoostStateOf<Location>;

/// `FormType::FortificationUpgradingBoostForm`
class FortificationUpgradingBoostState : public Object {
public:
    UserRef<Location> Target;
    TowerFortificationTypeId FortificationTypeId;
    FortificationUpgradingBoostState(const UserRef<Location>& location, TowerFortificationTypeId type)
        : Target(location), FortificationTypeId(type) {}
};

/// What has a number only: `FormType::TroopsTierUpgradingBoostForm` (a tier), `TroopsQueueBoostForm` (a troops group),
/// `ExternalBuildingBoostForm` (a building).
class IdBoostState : public Object {
public:
    int32_t Id;
    explicit IdBoostState(int32_t id) : Id(id) {}
};

}
