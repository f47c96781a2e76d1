#pragma once

#include <optional>

#include "model/player/UserRef.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class RequiredObject;
class SceneObject;
class SceneObjectType;

/// What something requires, or what requires it: a building, a technology, troops, a level of the player.
class RelatedObjItemContext : public SimpleContext {
    VANTREL_OBJECT(RelatedObjItemContext)
public:
    VANTREL_NESTED_ENUM(Groups, int32_t, Building = 0, Technology = 1, Troops = 2, PlayerLevel = 3, Achievement = 4)

    IntProperty TypeId;
    IntProperty GroupId;
    StringProperty Name;
    StringProperty Level;
    BoolProperty ShowAvatar;
    BoolProperty ButtonVisibility;
    /// The player is building or researching it now.
    BoolProperty SceneObjectInProgress;

    /// The player must reach a level.
    void Set(int32_t level);
    void Set(const Ref<const SceneObjectType>& type);
    void Set(const UserReadGuard& user, const Ref<const RequiredObject>& required);

    /// What the player has of it, or what he would get.
    void OnOpenRequired();
    void OnOpenRelated();

private:
    void ShowType(const Ref<const SceneObjectType>& type);

    Ref<const SceneObjectType> _type;
    int32_t _requiredLevel = 0;
    UserRef<SceneObject> _own;
};

}
