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

/// Something that the city's next level takes.
class AllianceCityRequirementContext : public SimpleContext {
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

/// What a technology of the city gives, or that it is needed.
class AllianceCityTechnologyBonusItemContext : public SimpleContext {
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

/// A level that the city can have.
class AllianceCityLevelProgressItem : public SimpleContext {
    VANTREL_OBJECT(AllianceCityLevelProgressItem)
    struct Params {
        int32_t Level;
        bool IsReached;
        bool IsBorder;
    };
    IntProperty RangeValue;
    BoolProperty IsReached;
    /// Attacks don't bring the city below it any more.
    BoolProperty IsBorder;

    void Set(const Params& params);
};

/// The tournament for flags, as long as it runs.
class InfoAllianceFlagContext : public RefreshableContext {
    VANTREL_OBJECT(InfoAllianceFlagContext)
public:
    BoolProperty ShowInfo;
    /// The alliance still has its own flag.
    BoolProperty HasFlag;
    Child<CountdownTimerContext> Time;

    /// To where the flag is.
    void OnClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    UserRef<QuestState> _tournament;
};

/// The city of the player's alliance, and its next level.
class AllianceCityInfoTabContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceCityInfoTabContext)
public:
    Child<AllianceEmblemContext> AllianceEmblem;
    StringProperty Name, MapPos, Description, DomeLeftTime, LevelUpTime, DevelopTime, AllianceCashCount;
    IntProperty Level, MaxLevel, ImageIndex, BoostCost;
    // In percent and points.
    IntProperty InfluenceBonus, CityInfluenceBonus, BonusAllianceHelpMembers;
    /// Of the running upgrade, from 0 to 1.
    DoubleProperty StartValue;
    /// It has come from the server.
    BoolProperty IsKnown;
    BoolProperty IsMaxLevel, HasPermissions, IsUpgradeCityInProgress, CanUpgrade;
    Child<ContextList<AllianceCityRequirementContext>> Requirements;
    Child<ContextList<AllianceCityLevelProgressItem>> LevelRangeList;
    // What comes back of the resources for a level, in percent: after enemies took it, and of an upgrade that they
    // interrupted. The latter is 0 while the upgrade can't begin.
    IntProperty ResourcesReturnValue, ResourcesReturnPercent;
    Child<InfoAllianceFlagContext> InfoFlag;
    Child<ContextList<AllianceCityTechnologyBonusItemContext>> TechnologiesBonuses;

    void OnChangeName();
    void OnGetMoreCash();
    void OnUpgrade();
    void OnBoostClick();
    void OnSendTroops();
    void OnMoveCity();
    /// Shows it on the map.
    void OnCityImageClick();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowRequirements(const UserReadGuard& user);
    void TellRequirements() const;
};

/// Who guards the city.
class AllianceCityUnitsTabContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceCityUnitsTabContext)
public:
    BoolProperty CanBeReturned, ShowWarning;
    StringProperty Text;
    Child<ContextList<TroopInSectorItemContext>> UnitsList;

    void OnReturnYoursTroops();
    void OnSendTroops();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

class AllianceCityTechnologyItemContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceCityTechnologyItemContext)
public:
    StringProperty Name, DevelopTime;
    /// No technology counts for more than the city's level: `Level` counts, `DevelopedLevel` was researched, and would
    /// bring `DevelopedBonusValue`.
    IntProperty Level, DevelopedLevel, TechTypeId;
    // In percent; that of the next level is 0 at the last one.
    IntProperty BonusValue, DevelopedBonusValue, NextBonusValue;
    IntProperty NextLevelPoints;
    /// The same; for who may not research it the points that he can still buy.
    IntProperty UpgradeCost;
    IntProperty BoostCost;
    BoolProperty OffersPoints;
    /// There is nothing that he can do.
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

/// What the alliance's resources were spent on, or where they came from.
class AllianceCityHistoryItemContext : public SimpleContext {
    VANTREL_OBJECT(AllianceCityHistoryItemContext)
public:
    struct Params {
        Ref<AllianceResourcesHistoryItem> HistoryItem;
        bool IsTechPoints = false;
    };
    /// Who did it, if it was a member.
    Child<UserNoteContext> User;
    BoolProperty HasUser, IsIncome;
    StringProperty Title, Picture, ResourceCount, TransactionDateTime;

    void Set(const Params& params);
};

class AllianceCityHistoryTabContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceCityHistoryTabContext)
public:
    /// 0 shows the cash, 1 the technology points.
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
    /// By `AllianceCityTab`.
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

/// What the city must research before a level of a technology.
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
