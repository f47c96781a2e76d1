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

    // What the player still lacks for the next action, for example a higher level.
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
    /// Calls `action` if the player can pay the price. If resources are missing, offers to buy them, and then calls
    /// `action`. If screws are missing, only opens a popup that helps the player to get them.
    void DoIfAffordable(const Action<>& action);
    /// Only one outpost can be built or upgraded at a time. If another one is under construction, offers to open it and
    /// returns true.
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
    void OnReturnOwnTroops() { Send(TroopsOrderId::Return, TroopsFilterCategories::AllyUnitInExternalBuilding); }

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
    /// The progress from 0 to 1. For screws, 1 means that the outpost can't hold any more of them. For items, 1 means
    /// that the next item is ready.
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
    /// `ShowTabs` is true if the outpost is on the map and not broken. `IsBuildingProducible` is true if it also
    /// produces screws or items.
    BoolProperty ShowTabs;
    BoolProperty IsBuildingProducible;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
