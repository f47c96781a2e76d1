#pragma once

#include <optional>

#include "screens/boosts/JobContext.h"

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
    /// The player is building or researching it now, and can speed it up.
    Child<JobContext> Job;
    /// The level that he has then, where more is required; "" otherwise.
    StringProperty NextLevel;

    /// The player must win one of that level.
    struct WonRaid {
        int32_t Level;
    };

    /// Troops that others support.
    struct Supported {
        Ref<const SceneObjectType> Type;
        double Bonus;
    };

    /// What a building opens, from this level of it on.
    struct Opened {
        Ref<const SceneObjectType> Type;
        int32_t FromLevel;
    };

    /// The player must reach a level.
    void Set(int32_t level);
    void Set(const WonRaid& raid);
    void Set(const Ref<const SceneObjectType>& type);
    void Set(const Supported& troops);
    void Set(const Opened& opened);
    void Set(const UserReadGuard& user, const Ref<const RequiredObject>& required);

    /// What the player has of it, or what he would get.
    void OnOpenRequired();
    void OnOpenRelated();

private:
    void ShowType(const Ref<const SceneObjectType>& type);
    /// Without anything to open.
    void ShowText(Groups group, const String& name, const String& level);
    /// Some buildings have one. False for others, and for one that isn't built yet.
    bool OpenOwnScreen() const;

    Ref<const SceneObjectType> _type;
    int32_t _requiredLevel = 0;
    UserRef<SceneObject> _own;
};

}
