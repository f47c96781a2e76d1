#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/externalbuildings/ExternalBuildingBonuses.h"
#include "screens/externalbuildings/ExternalBuildingWorkContext.h"

namespace vantrel {

/// An external building that the player has, or could have.
class ExternalBuildingShopItemContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingShopItemContext)
public:
    struct Data {
        ExternalBuildingTypeId Type;
        /// It stands on a place that the player has for a while.
        std::optional<DateTime> Until;
    };
    static ExternalBuildingTypeId KeyOf(const Data& data) { return data.Type; }

    IntProperty TypeId;
    StringProperty Name, Description;
    /// 0 before it is built.
    IntProperty Level;
    StringProperty StatusText;
    /// The player's level is too low.
    BoolProperty IsLocked;
    IntProperty LevelRequired;
    Child<ExternalBuildingLevelBonusContext> Bonus;
    Child<ExternalBuildingWorkContext> Work;
    Child<CountdownTimerContext> AdditionalSlotTime;
    /// Of that time only days are left.
    BoolProperty IsSlotAlmostOver;

    void Set(const UserReadGuard& user, const Data& data);
    void OnOpenCallback();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override { RefreshOnNormalized(user); }
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    ExternalBuildingTypeId _type{};
    std::optional<DateTime> _until;
};

/// All types of external buildings: the player's own first, then those that he can build.
class ExternalBuildingsShopContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingsShopContext)
    Child<ContextList<ExternalBuildingShopItemContext>> ExternalBuildings;
    StringProperty ScrewsCount;
    IntProperty SlotsCount, SlotsCountMax;
    /// Of the player, for the first place; 0 once he has it.
    IntProperty ExternalBuildingsRequiredLevel;
    /// Items that give another place for good.
    IntProperty SlotActivatorsAmount;
    BoolProperty CanUseSlotActivator;
    /// The player has none, but a pack with some is sold.
    BoolProperty HasPackWithSlotActivator;
    /// Items give places for a while.
    BoolProperty AdditionalSlotEnabled;
    /// One of those ends soon.
    BoolProperty IsNeedShowAlarm;

    void OnUseSlotActivator();
    void OnGetSlotActivator();
    void OnGetAdditionalSlot();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    List<ExternalBuildingShopItemContext::Data> GetItems(const UserReadGuard& user) const;
    void ShowSlots(const UserReadGuard& user);
};

}
