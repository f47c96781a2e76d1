#pragma once

#include "screens/controls/RelatedObjItemContext.h"
#include "screens/externalbuildings/ExternalBuildingBonuses.h"
#include "screens/externalbuildings/ExternalBuildingWorkContext.h"
#include "screens/troops/commandcenter/TroopInSectorItemContext.h"
#include "screens/troops/sending/SendingBonusContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

class ExternalBuildingPrizeBonus;
enum class BuildingStatus : int32_t;

/// What an external building is, and what the player can do with it next.
class ExternalBuildingInfoTabContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingInfoTabContext)
public:
    IntProperty TypeId;
    StringProperty Description;
    /// "2/5", or "" before it is built.
    StringProperty LevelString;
    StringProperty StatusText;
    /// That the player has, and how many he has room for.
    StringProperty ScrewsCount;
    Child<ExternalBuildingBonusesContext> Bonuses;
    Child<ExternalBuildingWorkContext> Work;

    // To build it, put it back on the map, improve or repair it.
    Child<ContextList<RelatedObjItemContext>> RequiredItems;
    BoolProperty ShowPrice, IsScrewsEnough;
    Child<ResourcesContext> Price;
    DoubleProperty PriceScrews;
    StringProperty ActionDuration;
    BoolProperty ShowChangeStateAction;
    BoolProperty HasActions;
    StringProperty ActionButtonText;
    BoolProperty CanMoveToStorage;

    void Set(ExternalBuildingTypeId type);
    void OnActionClick();
    void OnMoveToStorageClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowNextLevel(const UserReadGuard& user, const Ref<ExternalBuilding>& building, int32_t level);
    void Place();
    /// Runs `action` unless the player lacks something for the price.
    void Pay(const Action<>& action);
    /// True when something else is built, to which the player is led.
    static bool IsBuilderBusy();

    ExternalBuildingTypeId _type{};
    BuildingStatus _status{};
    std::optional<int32_t> _buildingId;
};

/// Who defends an external building.
class ExternalBuildingGarrisonTabContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingGarrisonTabContext)
public:
    Child<TroopsSendingBonusContext> Bonus;
    Child<ContextList<TroopInSectorItemContext>> UnitList;
    /// The player has troops there.
    BoolProperty CanBeReturned;

    void Set(ExternalBuildingTypeId type);
    void OnSendTroops() { Send(TroopsOrderId::Reinforcement, TroopsFilterCategories::ThisUserAll); }
    void OnReturnYoursTroops() { Send(TroopsOrderId::Return, TroopsFilterCategories::AllyUnitInExternalBuilding); }

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void Send(TroopsOrderId order, TroopsFilterCategories category) const;

    ExternalBuildingTypeId _type{};
    std::optional<int32_t> _slotId;
};

/// What an external building has made: screws, or items. It waits there until the player collects it.
class ExternalBuildingProductionTabContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingProductionTabContext)
public:
    StringProperty Picture;  // in `Pictures/Rewards`
    StringProperty ProductionLabel;
    /// Screws: until there is no more room; items: of the next one.
    FloatProperty ProductionProgress;
    StringProperty ProductionProgressText;
    Child<ContextList<TrophyItemContext>> PrizeItems;
    BoolProperty CanCollect;

    void Set(ExternalBuildingTypeId type);
    void OnCollectClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowProgress(const UserReadGuard& user, const ExternalBuilding& building, int32_t count,
                      const ExternalBuildingPrizeBonus& bonus);

    ExternalBuildingTypeId _type{};
};

/// One of the player's buildings on the map, or one that he could have.
class ExternalBuildingFormContext : public FormContext<ExternalBuildingFormState> {
    VANTREL_OBJECT(ExternalBuildingFormContext)
public:
    Child<ExternalBuildingInfoTabContext> Info;
    Child<ExternalBuildingGarrisonTabContext> Garrison;
    Child<ExternalBuildingProductionTabContext> Production;
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Info, Garrison, Production}};
    /// It stands on the map.
    BoolProperty ShowTabs;
    BoolProperty IsBuildingProducible;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
