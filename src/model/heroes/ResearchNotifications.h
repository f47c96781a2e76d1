/*
 * Defines notifications about skills, abilities and items. Each carries one constant value that
 * its constructor sets, either a reference to the object or just an id.
 */
#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class Ability;
class SceneObject;
class Skill;

class SkillResearchedNotification : public BaseNotification {
public:
    // The namespace is needed because the field `Skill` hides the class of the same name in here.
    explicit SkillResearchedNotification(const UserRef<vantrel::Skill>& skill) : Skill(skill) {}

    const UserRef<vantrel::Skill> Skill;
};

class DragonAbilityResearchedNotification : public BaseNotification {
public:
    explicit DragonAbilityResearchedNotification(const UserRef<Ability>& ability) : AbilityRef(ability) {}

    const UserRef<Ability> AbilityRef;
};

// Carries only the id, so a receiver that needs the skill itself must look it up.
class WisdomSkillActivatedNotification : public BaseNotification {
public:
    explicit WisdomSkillActivatedNotification(int64_t skillId) : SkillId(skillId) {}

    const int64_t SkillId;
};

/// Tells the player that an item has been converted to dust. The player needs dust to upgrade other items.
class InventoryDestroyedNotification : public BaseNotification {
public:
    explicit InventoryDestroyedNotification(const UserRef<SceneObject>& item) : SoRef(item) {}

    const UserRef<SceneObject> SoRef;
};

// Has the same content as InventoryDestroyedNotification, so only the type tells receivers what
// happened to the item.
class InventoryUpgradedNotification : public BaseNotification {
public:
    explicit InventoryUpgradedNotification(const UserRef<SceneObject>& item) : SoRef(item) {}

    const UserRef<SceneObject> SoRef;
};

}
