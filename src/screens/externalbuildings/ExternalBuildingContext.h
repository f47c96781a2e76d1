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

/// The tab with information about an outpost and the next possible action, such as construction, upgrade or repair.
class ExternalBuildingInfoTabContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingInfoTabContext)
public:
    IntProperty TypeId;
    StringProperty Description;
    /// The level and the highest level, for example "2/5". "" before the outpost is built.
    StringProperty LevelString;
    StringProperty StatusText;
    /// The number of the player's screws, and how many the player can store.
    StringProperty ScrewsCount;
    Child<ExternalBuildingBonusesContext> Bonuses;
    Child<ExternalBuildingWorkContext> Work;

    // The requirements for the next action.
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
    /// Calls `action` if the player can pay the price. Otherwise offers the missing resources, and calls `action` after
    /// the player has bought them.
    void DoIfAffordable(const Action<>& action);
    /// Returns true if another outpost is under construction. In this case, offers to open that outpost.
    static bool TellIfBuilderIsBusy();

    ExternalBuildingTypeId _type{};
    BuildingStatus _status{};
    std::optional<int32_t> _buildingId;
};

/// The tab with the troops that defend an outpost.
class ExternalBuildingGarrisonTabContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingGarrisonTabContext)
public:
    Child<TroopsSendingBonusContext> Bonus;
    Child<ContextList<TroopInSectorItemContext>> UnitList;
    /// True if the player has troops in the outpost.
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

/// The tab with the screws or items that an outpost has produced. They are kept there until the player collects them.
class ExternalBuildingProductionTabContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingProductionTabContext)
public:
    StringProperty Picture;  // name of a picture in `Pictures/Rewards`
    StringProperty ProductionLabel;
    /// The progress until the store for screws is full, or until the next item is ready.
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

/// The screen of an outpost that the player owns or could build.
class ExternalBuildingFormContext : public FormContext<ExternalBuildingFormState> {
    VANTREL_OBJECT(ExternalBuildingFormContext)
public:
    Child<ExternalBuildingInfoTabContext> Info;
    Child<ExternalBuildingGarrisonTabContext> Garrison;
    Child<ExternalBuildingProductionTabContext> Production;
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Info, Garrison, Production}};
    /// `ShowTabs` is true if the outpost is on the map and works. `IsBuildingProducible` is true if it also produces
    /// something.
    BoolProperty ShowTabs;
    BoolProperty IsBuildingProducible;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
