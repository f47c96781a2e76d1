#pragma once

#include "screens/controls/RelatedObjItemContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class UnitSource : int32_t;

/// Whether the player can get troops of a kind.
VANTREL_ENUM(UnitInfoFormMode, int32_t, CanBuy = 0, SomeMissing = 1, DayPurchaseLimitReached = 2, NonBuyUnits = 3)

/// What he lacks for them.
class UnitRequiredObjectsContext : public SimpleContext {
    VANTREL_OBJECT(UnitRequiredObjectsContext)
public:
    Child<ContextList<RelatedObjItemContext>> RequiredItems;
    BoolProperty ShowRequired;
    /// Why none can be bought today.
    StringProperty Level;

    /// `hasTechs`: on the black market they require technologies as well.
    void Set(const UserReadGuard& user, const Ref<const SceneObjectType>& type, UnitSource source, bool hasTechs);
    /// Those of others require nothing.
    void Clear();
    UnitInfoFormMode Mode() const noexcept { return _mode; }

private:
    void CheckObjects(const UserReadGuard& user, const Ref<const SceneObjectType>& type);
    void CheckBlackMarket(const UserReadGuard& user, const SceneObjectType& type);
    /// False when it is too low.
    bool CheckLevel(const UserReadGuard& user, int32_t requiredLevel);

    UnitInfoFormMode _mode{};
};

}
