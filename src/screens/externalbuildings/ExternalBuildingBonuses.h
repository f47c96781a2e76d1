#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/forms/FeatureStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

class ExternalBuildingLevelInfo;

/// What a level of an external building gives.
class ExternalBuildingLevelBonusContext : public SimpleContext {
    VANTREL_OBJECT(ExternalBuildingLevelBonusContext)
    /// An `ExternalBuildingBonusType`
    StringProperty Text;
    /// What a mine produces in an hour.
    Child<ResourcesContext> Resources;

    /// Null for nothing.
    void Set(const UserReadGuard& user, const Ref<const ExternalBuildingLevelInfo>& level);
};

/// What the level reached gives, and the next one.
class ExternalBuildingBonusesContext : public SimpleContext {
    VANTREL_OBJECT(ExternalBuildingBonusesContext)
public:
    Child<ExternalBuildingLevelBonusContext> CurrentBonus, NextBonus;
    BoolProperty IsMaxLevel, IsFirstLevel;
    /// The building works.
    BoolProperty IsAvailable;

    void Set(const UserReadGuard& user, ExternalBuildingTypeId type, int32_t level, bool isBonusAvailable);
    void OnMoreInformationClick();

private:
    ExternalBuildingTypeId _type{};
    int32_t _level = 0;
};

class ExternalBuildingLevelInfoItemContext : public SimpleContext {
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

/// All levels of a type of external buildings.
class ExternalBuildingLevelsInfoContext : public FormContext<ExternalBuildingLevelsInfoState> {
    VANTREL_OBJECT(ExternalBuildingLevelsInfoContext)
    Child<ContextList<ExternalBuildingLevelInfoItemContext>> LevelInfos;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
