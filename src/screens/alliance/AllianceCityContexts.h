#pragma once

#include "screens/controls/AllianceEmblemContext.h"
#include "screens/controls/InputControls.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/controls/TimeControls.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/forms/AllianceStates.h"
#include "screens/troops/commandcenter/TroopInSectorItemContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class AllianceCityTechnology;
class AllianceCityTechnologyLevelInfo;
class AllianceResourcesHistoryItem;
class QuestState;

/// A requirement for the next level of the alliance's city.
class AllianceCityRequirementContext : public Context {
    VANTREL_OBJECT(AllianceCityRequirementContext)
public:
    struct Params {
        String Text;
        bool IsDone;
    };
    StringProperty Text;
    BoolProperty IsDone;

    void Set(const Params& params);
};

/// A technology of the alliance's city, as an entry in a list. The list contains either the active technologies with
/// their bonuses, or the technologies that are missing for the next level of another technology.
class AllianceCityTechnologyBonusItemContext : public Context {
    VANTREL_OBJECT(AllianceCityTechnologyBonusItemContext)
public:
    struct Params {
        int32_t TechTypeId;
        int32_t Level;
    };
    StringProperty Name;
    IntProperty Level, TechTypeId, BonusValue;

    void Set(const Params& params);
};

/// One of the levels that the alliance's city can have.
class AllianceCityLevelProgressItem : public Context {
    VANTREL_OBJECT(AllianceCityLevelProgressItem)
    struct Params {
        int32_t Level;
        bool IsReached;
        bool IsBorder;
    };
    IntProperty RangeValue;
    BoolProperty IsReached;
    /// True if attacks can't reduce the city below this level after the city has reached it.
    BoolProperty IsBorder;

    void Set(const Params& params);
};

/// Shows the running tournament in which alliances fight for flags.
class InfoAllianceFlagContext : public RefreshableContext {
    VANTREL_OBJECT(InfoAllianceFlagContext)
public:
    BoolProperty ShowInfo;
    /// True if the alliance's own flag is still in its city.
    BoolProperty HasFlag;
    Child<CountdownTimerContext> Time;

    /// Opens the screen of the flag tournament on the tab that shows where the alliance's own flag is.
    void OnClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    UserRef<QuestState> _tournament;
};

/// The tab with general information about the alliance's city and the requirements for its next level.
class AllianceCityInfoTabContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceCityInfoTabContext)
public:
    Child<AllianceEmblemContext> AllianceEmblem;
    StringProperty Name, MapPos, Description, DomeLeftTime, LevelUpTime, DevelopTime, AllianceCashCount;
    IntProperty Level, MaxLevel, ImageIndex, BoostCost;
    // `InfluenceBonus` comes from the technologies and is in percent. `CityInfluenceBonus` comes from the city's level
    // and is a fixed number of points. The number of members who can help with one request is limited. The city's level
    // raises this limit by `BonusAllianceHelpMembers`.
    IntProperty InfluenceBonus, CityInfluenceBonus, BonusAllianceHelpMembers;
    /// Progress of the running upgrade, from 0 to 1. It is updated during the upgrade, although the name says "start".
    DoubleProperty StartValue;
    /// True if the server has sent the data of the city.
    BoolProperty IsKnown;
    BoolProperty IsMaxLevel, HasPermissions, IsUpgradeCityInProgress, CanUpgrade;
    Child<ContextList<AllianceCityRequirementContext>> Requirements;
    Child<ContextList<AllianceCityLevelProgressItem>> LevelRangeList;
    // An attack can destroy a level of the city or interrupt an upgrade. The alliance then gets back a part of the
    // price, in percent: `ResourcesReturnValue` for a destroyed level, `ResourcesReturnPercent` for an interrupted
    // upgrade. While no upgrade is possible, `ResourcesReturnPercent` is 0, which hides its text.
    IntProperty ResourcesReturnValue, ResourcesReturnPercent;
    Child<InfoAllianceFlagContext> InfoFlag;
    Child<ContextList<AllianceCityTechnologyBonusItemContext>> TechnologiesBonuses;

    void OnChangeName();
    void OnGetMoreCash();
    void OnUpgrade();
    void OnBoostClick();
    void OnSendTroops();
    void OnMoveCity();
    /// Shows the city on the map.
    void OnCityImageClick();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void RequestPlace(const UserReadGuard& user);
    void ShowRequirements(const UserReadGuard& user);
    void TellRequirements() const;
};

/// The tab with the troops that defend the alliance's city.
class AllianceCityUnitsTabContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceCityUnitsTabContext)
public:
    BoolProperty CanBeReturned, ShowWarning;
    StringProperty Text;
    Child<ContextList<TroopInSectorItemContext>> UnitsList;

    void OnReturnOwnTroops();
    void OnSendTroops();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

class AllianceCityTechnologyItemContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceCityTechnologyItemContext)
public:
    StringProperty Name, DevelopTime;
    /// `DevelopedLevel` is the level that the alliance has researched. `Level` determines the bonus. It can be lower,
    /// because a technology can't work at a higher level than the city.
    IntProperty Level, DevelopedLevel, TechTypeId;
    // In percent. If the city's level is too low, the bonus is reduced: `BonusValue` is the current bonus, and
    // `DevelopedBonusValue` is the full bonus. `DevelopedBonusValue` is 0 if the bonus isn't reduced. `NextBonusValue`
    // is 0 at the last level.
    IntProperty BonusValue, DevelopedBonusValue, NextBonusValue;
    IntProperty NextLevelPoints;
    /// The next level, if it won't have any effect until the city reaches this level too. Otherwise 0.
    IntProperty IdleLevel;
    /// The price of the next level in technology points. If `OffersPoints` is true, this is only the number of points
    /// that the alliance lacks. The player can buy them.
    IntProperty UpgradeCost;
    IntProperty BoostCost;
    BoolProperty OffersPoints;
    /// True if the player can neither start the research nor buy missing points.
    BoolProperty LockUpgrade;
    DoubleProperty StartValue;
    BoolProperty IsCroppedBonus, IsLastLevel, InProgress, HasRequiredTechnologies;

    void Set(int32_t typeId);
    void OnUpgrade();
    void OnBoostClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

class AllianceCityTechnologiesTabContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceCityTechnologiesTabContext)
public:
    StringProperty TechnologyPoints;
    IntProperty Level, MaxLevel;
    Child<ContextList<AllianceCityTechnologyItemContext>> Technologies;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// An entry in the history of the alliance's resources. Shows an income or an expense.
class AllianceCityHistoryItemContext : public Context {
    VANTREL_OBJECT(AllianceCityHistoryItemContext)
public:
    struct Params {
        Ref<AllianceResourcesHistoryItem> HistoryItem;
        bool IsTechPoints = false;
    };
    /// The member who has caused this entry, if there is one.
    Child<UserNoteContext> User;
    BoolProperty HasUser, IsIncome;
    StringProperty Title, Picture, ResourceCount, TransactionDateTime;

    void Set(const Params& params);
};

class AllianceCityHistoryTabContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceCityHistoryTabContext)
public:
    /// 0 shows the alliance's cash and 1 shows its technology points.
    IntProperty TabIndex;
    Child<DropDownContext> OperationDropDownContext;
    StringProperty ResourceCount;
    Child<ContextList<AllianceCityHistoryItemContext>> HistoryItems;
    BoolProperty IsEmpty;

    AllianceCityHistoryTabContext();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnTabChange();

    const Action<> _onFiltered{this, &AllianceCityHistoryTabContext::MarkAsDirty};
    const Action<> _onTabChange{this, &AllianceCityHistoryTabContext::OnTabChange};
};

class AllianceCityInfoContext : public FormContext<AllianceCityInfoState> {
    VANTREL_OBJECT(AllianceCityInfoContext)
public:
    Child<AllianceCityInfoTabContext> Info;
    Child<AllianceCityUnitsTabContext> Units;
    Child<AllianceCityTechnologiesTabContext> Technologies;
    Child<AllianceCityHistoryTabContext> History;
    /// The tabs of the screen. The enum `AllianceCityTab` lists them.
    Child<TabsContext> Tabs;

    AllianceCityInfoContext();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnTabChanged();

    const Action<> _onTabChanged{this, &AllianceCityInfoContext::OnTabChanged};
};

/// Shows the technologies that are required for a level of another technology.
class AllianceCityRequiredTechnologiesPopupContext : public PopupContext<AllianceCityTechnologyState> {
    VANTREL_OBJECT(AllianceCityRequiredTechnologiesPopupContext)
public:
    StringProperty Name;
    Child<ContextList<AllianceCityTechnologyBonusItemContext>> Technologies;

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

class ChangeAllianceCityNamePopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(ChangeAllianceCityNamePopupContext)
public:
    StringProperty NewName{""}, AlertText{""};
    Child<ResourcesContext> Price;

    void OnRename();

protected:
    void Refresh(const UserReadGuard& user) override;
};

}
