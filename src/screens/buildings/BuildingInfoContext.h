#pragma once

#include "screens/buildings/BuildingBonusesContext.h"
#include "screens/buildings/BuildingStorageContext.h"
#include "screens/controls/RelatedObjItemContext.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/controls/UpgradeObjectContext.h"
#include "screens/settings/ServerContexts.h"
#include "screens/troops/training/UnitParametersContext.h"

namespace vantrel {

class QuestState;

/// Shows the price and the construction time of the next level.
class BuildingSaleInfoContext : public Context {
    VANTREL_OBJECT(BuildingSaleInfoContext)
    /// The label differs between construction and upgrade.
    StringProperty ConstructionTimeTitle;
    StringProperty ConstructionSeconds;
    IntProperty Experience;
    BoolProperty IsFree;
    /// True if the player can finish the construction for free soon after its start.
    BoolProperty IsSoonFree;
    Child<ResourcesContext> Price;
    Child<ResourcesContext> InstantPrice;

    /// Does nothing if the building has its highest level. `robot` is the robot that the building would replace, or
    /// null.
    void Set(const UserReadGuard& user, const Ref<SceneObject>& building, const Ref<SceneObject>& robot = nullptr);
};

/// Shows the player's progress towards the achievement that a statue requires.
class StatueAchievementProgressContext : public RefreshableContext {
    VANTREL_OBJECT(StatueAchievementProgressContext)
public:
    StringProperty ProgressText;
    /// The progress towards the required achievement, from 0 to 1.
    FloatProperty ProgressValue;
    BoolProperty ProgressVisibility;

    /// Shows the progress towards the achievement that is still missing for the building. If the player already has the
    /// achievement, shows nothing, or a complete progress if `tellsReached` is true.
    void Set(const UserReadGuard& user, const SceneObject& building, bool tellsReached = false);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    UserRef<QuestState> _achievement;
    /// The value of the required achievement, if the player has already reached it and it is shown. Otherwise null.
    std::optional<double> _reachedValue;
};

/// Shows the description, price and requirements of a building, with buttons to build or upgrade it.
class BuildingInfoTabContext : public RefreshableContext {
    VANTREL_OBJECT(BuildingInfoTabContext)
public:
    /// If true, the screen closes after the building has reached another level.
    bool AutoClose = false;

    /// The picture depends on the level of the building, and whether it is under construction.
    StringProperty Picture;
    BoolProperty IsBroken;
    /// True if the player has seen how the building reached its level. The template then celebrates it.
    BoolProperty HasNewLevel;
    StringProperty Description, CurrentLevel;
    /// Advice about the building, for example to collect its resources in time.
    StringProperty ExtraText;
    IntProperty ConstructionInfoTypeId;
    BoolProperty ShowInstantConstructionInfoControl;
    /// True if the screen shows the next construction or upgrade. False while the building is broken or under
    /// construction.
    BoolProperty ConstructionInfoVisibility;
    BoolProperty IsBuilt, IsMaximumLevel;
    Child<StatueAchievementProgressContext> StatueProgress;
    StringProperty RequiredObjectsTitle;
    Child<ContextList<RelatedObjItemContext>> RequiredObjects;
    Child<ContextList<RelatedObjItemContext>> DependentObjList;
    Child<BuildingSaleInfoContext> SaleInfo;
    Child<UpgradeObjectContext> UpgradeObject;
    Child<BuildingBonusesContext> Bonuses;
    /// Names the next level at which newly trained troops go to the bunker automatically. "" if there is none.
    StringProperty ExtraBonusText;
    /// True if there is a screen with the bonuses of all levels.
    BoolProperty CanShowInformation;
    Child<BuildingStorageContext> ResourcesStorageInfo;
    /// Shows the strength of the robot that defends the base.
    Child<UnitParametersContext> BattleParameters;
    BoolProperty BattleParametersVisibility;
    /// True if the robot can be replaced by a better one.
    BoolProperty ImproveButtonVisibility;
    /// True if the building is finished and can train troops.
    BoolProperty TrainsTroops;
    /// Says how many construction blocks the player has. "" if the building doesn't need them.
    StringProperty AdditionalInfoText;
    /// True if the player can move to another game world from this building.
    BoolProperty ShowServerInfo;
    Child<ServerInfoContext> ServerInfo;

    /// Shows this building. `slotId` is set only for a new building, and says where it will be built. `robot` is set
    /// only if a robot already stands on this slot. The new building is then a better robot, which replaces it.
    void Set(const UserRef<SceneObject>& building, std::optional<int32_t> slotId = {},
             BuildingInfoMode mode = BuildingInfoMode::Full, const UserRef<SceneObject>& robot = {});
    void OnMoreInformationClick();
    void OnImprove();
    void OnTrain();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowRequirements(const UserReadGuard& user, const SceneObject& building);
    void ShowBonuses(const UserReadGuard& user, const SceneObject& building);
    void ShowDefence(const UserReadGuard& user, const SceneObject& building);

    UserRef<SceneObject> _building;
    std::optional<int32_t> _slotId;
    UserRef<SceneObject> _robot;
    BuildingInfoMode _mode = BuildingInfoMode::Full;
    /// The building's level when the tab first showed it. Null before the first refresh.
    std::optional<int32_t> _initialLevel;
    /// The level that the tab shows now. Null before the first refresh.
    std::optional<int32_t> _shownLevel;
    bool _wasInProgress = false;
};

/// The screen of a building.
class BuildingInfoContext : public FormContext<BuildingInfoState> {
    VANTREL_OBJECT(BuildingInfoContext)
public:
    BuildingInfoContext() { BuildingInfo->AutoClose = true; }
    Child<BuildingInfoTabContext> BuildingInfo;

    void OnBackClick() override;
    void Close() override;

protected:
    void Initialize(const UserReadGuard& user) override;

private:
    void TellVisit() const;
};

}
