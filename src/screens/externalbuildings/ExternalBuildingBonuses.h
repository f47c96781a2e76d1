#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/forms/FeatureStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

class ExternalBuildingLevelInfo;

/// Shows the bonus of an outpost at one level.
class ExternalBuildingLevelBonusContext : public Context {
    VANTREL_OBJECT(ExternalBuildingLevelBonusContext)
    /// The description of the bonus. It depends on the `ExternalBuildingBonusType`.
    StringProperty Text;
    /// Resources that a mine produces per hour.
    Child<ResourcesContext> Resources;

    /// Describes the bonus of this level. Shows nothing if `level` is null.
    void Set(const UserReadGuard& user, const Ref<const ExternalBuildingLevelInfo>& level);
};

/// Shows the bonuses of an outpost at its current level and at the next one.
class ExternalBuildingBonusesContext : public Context {
    VANTREL_OBJECT(ExternalBuildingBonusesContext)
public:
    Child<ExternalBuildingLevelBonusContext> CurrentBonus, NextBonus;
    BoolProperty IsMaxLevel, IsFirstLevel;
    /// False if the outpost is broken. It then gives no bonus until it is repaired.
    BoolProperty IsAvailable;

    void Set(const UserReadGuard& user, ExternalBuildingTypeId type, int32_t level, bool isBonusAvailable);
    void OnMoreInformationClick();

private:
    ExternalBuildingTypeId _type{};
};

class ExternalBuildingLevelInfoItemContext : public Context {
    VANTREL_OBJECT(ExternalBuildingLevelInfoItemContext)
    struct State {
        Ref<const ExternalBuildingLevelInfo> Info;
        int32_t Level = 0;
        bool IsCurrent = false;
    };
    IntProperty Level;
    BoolProperty IsCurrentLevel;
    Child<ExternalBuildingLevelBonusContext> Bonus;

    void Set(const UserReadGuard& user, const State& state);
};

/// The screen with the bonuses of all levels of an outpost.
class ExternalBuildingLevelsInfoContext : public FormContext<ExternalBuildingLevelsInfoState> {
    VANTREL_OBJECT(ExternalBuildingLevelsInfoContext)
    Child<ContextList<ExternalBuildingLevelInfoItemContext>> LevelInfos;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
