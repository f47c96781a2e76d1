#pragma once

#include "screens/controls/RelatedObjItemContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class UnitSource : int32_t;

/// Says whether the player can get troops of a type. `SomeMissing`: not yet, because a requirement is missing.
/// `NonBuyUnits`: the screen only describes the troops, for example those of another player.
VANTREL_ENUM(UnitInfoFormMode, int32_t, CanBuy = 0, SomeMissing = 1, DayPurchaseLimitReached = 2, NonBuyUnits = 3)

/// The requirements that the player must still fulfil to get troops of a type.
class UnitRequiredObjectsContext : public Context {
    VANTREL_OBJECT(UnitRequiredObjectsContext)
public:
    Child<ContextList<RelatedObjItemContext>> RequiredItems;
    BoolProperty ShowRequired;
    /// Despite its name, this isn't a level. It is the message that the player can't buy more of these troops today, or
    /// "".
    StringProperty Level;

    /// Checks the requirements. Troops from the black market require no buildings and technologies.
    void Set(const UserReadGuard& user, const Ref<const SceneObjectType>& type, UnitSource source);
    /// Removes all requirements. Used for troops of other players.
    void Clear();
    UnitInfoFormMode Mode() const noexcept { return _mode; }

private:
    void CheckObjects(const UserReadGuard& user, const Ref<const SceneObjectType>& type);
    void CheckBlackMarket(const UserReadGuard& user, const SceneObjectType& type);
    /// Returns false if the player's level is too low, and shows the required level.
    bool CheckLevel(const UserReadGuard& user, int32_t requiredLevel);

    UnitInfoFormMode _mode{};
};

}
