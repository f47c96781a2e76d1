#pragma once

#include <optional>

#include "screens/boosts/JobContext.h"

namespace vantrel {

class RequiredObject;
class SceneObject;
class SceneObjectType;

/// Shows something that is required for an object, or something that the object unlocks. It can be a building, a
/// technology, troops or a player level.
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
    /// The running construction or research of this object. The player can speed it up.
    Child<JobContext> Job;
    /// The level that the object will have after its running upgrade. "" if no upgrade is running, or if this level is
    /// high enough for the requirement.
    StringProperty NextLevel;

    /// The requirement that the player has won a raid of this level.
    struct WonRaid {
        int32_t Level;
    };

    /// A troop type that gets a bonus from the shown troops.
    struct Supported {
        Ref<const SceneObjectType> Type;
        double Bonus;
    };

    /// An object that becomes available when the building reaches `FromLevel`.
    struct Opened {
        Ref<const SceneObjectType> Type;
        int32_t FromLevel;
    };

    /// Shows a required player level.
    void Set(int32_t level);
    void Set(const WonRaid& raid);
    void Set(const Ref<const SceneObjectType>& type);
    void Set(const Supported& troops);
    void Set(const Opened& opened);
    void Set(const UserReadGuard& user, const Ref<const RequiredObject>& required);

    /// Called for rows with a requirement. Opens the object if the player owns it, and otherwise its description. For
    /// buildings with their own screen, opens that screen.
    void OnOpenRequired();
    /// Called for all other rows. Opens the description of the object. For buildings with their own screen, opens that
    /// screen.
    void OnOpenRelated();

private:
    void ShowType(const Ref<const SceneObjectType>& type);
    /// Shows a name and a level without a button.
    void ShowText(Groups group, const String& name, const String& level);
    /// Opens the building's own screen. Returns false if the building has no screen of its own or isn't in the base
    /// yet.
    bool OpenOwnScreen() const;

    Ref<const SceneObjectType> _type;
    int32_t _requiredLevel = 0;
    UserRef<SceneObject> _objectInProgress;
};

}
