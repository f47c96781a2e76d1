#pragma once

#include "screens/externalbuildings/ExternalBuildingBonuses.h"

namespace vantrel {

/// An external building that the player has, or could have.
class ExternalBuildingShopItemContext : public SimpleContext {
    VANTREL_OBJECT(ExternalBuildingShopItemContext)
public:
    StringProperty Name, Description;
    /// 0 before it is built.
    IntProperty Level;
    StringProperty StatusText;
    /// The player's level is too low.
    BoolProperty IsLocked;
    IntProperty LevelRequired;
    Child<ExternalBuildingLevelBonusContext> Bonus;

    void Set(const UserReadGuard& user, ExternalBuildingTypeId type);
    void OnOpenCallback();

private:
    ExternalBuildingTypeId _type{};
};

/// All types of external buildings: the player's own first, then those that he can build.
class ExternalBuildingsShopContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingsShopContext)
    Child<ContextList<ExternalBuildingShopItemContext>> ExternalBuildings;
    StringProperty ScrewsCount;
    IntProperty SlotsCount, SlotsCountMax;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
