#pragma once

#include <optional>

#include "screens/boosts/JobContext.h"

namespace vantrel {

class RequiredObject;
class SceneObject;
class SceneObjectType;

/// Shows something that is required for an object, or something that the object unlocks. It can be a building, a
/// technology, troops or a player level.
class RelatedObjItemContext : public Context {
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

    /// Strategic units make other troops stronger. This is a troop type that gets such a bonus.
    struct Supported {
        Ref<const SceneObjectType> Type;
        double Bonus;
    };

    /// An object that becomes available when the building reaches `FromLevel`. This is 0 if the object is already
    /// available.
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

    /// Returns the name and the level for use within a sentence, for example "Barracks level 5".
    String NameAndLevel() const;

    /// Called when the player taps a requirement. Opens the screen of the required object, for example to build or
    /// research it.
    void OnOpenRequired();
    /// Called when the player taps an object that isn't a requirement. Does the same as `OnOpenRequired`, but for most
    /// buildings it only opens a short description, without the price and the construction time.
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
