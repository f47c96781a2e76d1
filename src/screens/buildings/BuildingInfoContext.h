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

/// What the next level of a building costs, and how long it takes.
class BuildingSaleInfoContext : public SimpleContext {
    VANTREL_OBJECT(BuildingSaleInfoContext)
    /// To build, or to upgrade it.
    StringProperty ConstructionTimeTitle;
    StringProperty ConstructionSeconds;
    IntProperty Experience;
    BoolProperty IsFree;
    Child<ResourcesContext> Price;
    Child<ResourcesContext> InstantPrice;

    /// Stays as it is at the highest level. `robot` is what it would replace, if anything.
    void Set(const UserReadGuard& user, const Ref<SceneObject>& building, const Ref<SceneObject>& robot = nullptr);
};

/// How far the player is with the achievement that a statue asks for.
class StatueAchievementProgressContext : public RefreshableContext {
    VANTREL_OBJECT(StatueAchievementProgressContext)
public:
    StringProperty ProgressText;
    /// From 0 to 1.
    FloatProperty ProgressValue;
    BoolProperty ProgressVisibility;

    /// Finds the achievement among what is missing, or else, if wanted, the one that the player has reached.
    void Set(const UserReadGuard& user, const SceneObject& building, bool tellsReached = false);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    UserRef<QuestState> _achievement;
    std::optional<double> _reached;
};

/// All about one building: what it is, what it costs or requires, and the buttons to build it.
class BuildingInfoTabContext : public RefreshableContext {
    VANTREL_OBJECT(BuildingInfoTabContext)
public:
    /// Closes the screen once the building has another level.
    bool AutoClose = false;

    /// As it stands there: whole, broken or worked on.
    StringProperty Picture;
    StringProperty Description, CurrentLevel;
    /// Advice, and what else there is to know.
    StringProperty ExtraText;
    IntProperty ConstructionInfoTypeId;
    BoolProperty ShowInstantConstructionInfoControl;
    /// It could become better now: neither broken nor worked on.
    BoolProperty ConstructionInfoVisibility;
    BoolProperty IsBuilt, IsMaximumLevel;
    Child<StatueAchievementProgressContext> StatueProgress;
    StringProperty RequiredObjectsTitle;
    Child<ContextList<RelatedObjItemContext>> RequiredObjects;
    Child<ContextList<RelatedObjItemContext>> DependentObjList;
    Child<BuildingSaleInfoContext> SaleInfo;
    Child<UpgradeObjectContext> UpgradeObject;
    Child<BuildingBonusesContext> Bonuses;
    /// Names the next level that brings something on top.
    StringProperty ExtraBonusText;
    /// There is more to tell of its levels.
    BoolProperty IsCanShowInformation;
    Child<BuildingStorageContext> ResourcesStorageInfo;
    /// Of the robot that defends there.
    Child<UnitParametersContext> BattleParameters;
    BoolProperty BattleParametersVisibility;
    /// A better robot can take its place.
    BoolProperty ImproveButtonVisibility;
    /// It stands, and troops are trained there.
    BoolProperty TrainsTroops;
    /// Of construction blocks, which its next level takes; "" elsewhere.
    StringProperty AdditionalInfoText;
    /// From here the player can move to another world.
    BoolProperty ShowServerInfo;
    Child<ServerInfoContext> ServerInfo;

    /// A new one has a place, where a robot may stand that it replaces.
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
    std::optional<int32_t> _levelAtFirst;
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
