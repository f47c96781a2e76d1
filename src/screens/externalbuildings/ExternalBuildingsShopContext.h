#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/externalbuildings/ExternalBuildingBonuses.h"
#include "screens/externalbuildings/ExternalBuildingWorkContext.h"

namespace vantrel {

/// A row for an outpost that the player owns or could build.
class ExternalBuildingShopItemContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingShopItemContext)
public:
    struct Data {
        ExternalBuildingTypeId Type;
        /// The time when the outpost will lose its temporary slot, or null if it won't lose its slot.
        std::optional<DateTime> Until;
    };
    static ExternalBuildingTypeId KeyOf(const Data& data) { return data.Type; }

    IntProperty TypeId;
    StringProperty Name, Description;
    /// The level of the outpost, or 0 if it isn't built yet.
    IntProperty Level;
    StringProperty StatusText;
    /// True if the player's level is too low for this outpost.
    BoolProperty IsLocked;
    IntProperty LevelRequired;
    Child<ExternalBuildingLevelBonusContext> Bonus;
    Child<ExternalBuildingWorkContext> Work;
    Child<CountdownTimerContext> AdditionalSlotTime;
    /// True if the outpost will lose its temporary slot within the next three days.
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

/// The list of all types of outposts. Those that the player owns are first.
class ExternalBuildingsShopContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingsShopContext)
    Child<ContextList<ExternalBuildingShopItemContext>> ExternalBuildings;
    StringProperty ScrewsCount;
    IntProperty SlotsCount, SlotsCountMax;
    /// The player level for the first slot, or 0 if the player has already reached it.
    IntProperty ExternalBuildingsRequiredLevel;
    /// The number of items that give a permanent slot.
    IntProperty SlotActivatorsAmount;
    BoolProperty CanUseSlotActivator;
    /// True if the player has no item for a permanent slot, but can buy a pack that contains such items.
    BoolProperty HasPackWithSlotActivator;
    /// True if the player can use items that give temporary slots. This requires a minimum level.
    BoolProperty AdditionalSlotEnabled;
    /// True if a temporary slot ends within the next six days. The player is then warned.
    BoolProperty ShowAlarm;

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
