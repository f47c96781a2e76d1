#pragma once

#include "screens/forms/MapStates.h"
#include "screens/towers/TowerUpgradeContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A row for a fortification of a tower.
class FortificationsItemContext : public Context {
    VANTREL_OBJECT(FortificationsItemContext)
public:
    struct State {
        UserRef<Location> LocationRef;
        TowerFortificationTypeId FortificationTypeId{};
    };
    IntProperty TypeId;
    StringProperty Name;
    /// The names of the troops that the fortification protects.
    StringProperty Protected;
    IntProperty Level, DefBonus;
    IntProperty CurrentSendings, MaxSendings;
    BoolProperty IsMaxLevel;
    /// The remaining time of the upgrade, or "".
    StringProperty UpgradeProgressTime;

    void Set(const UserReadGuard& user, const State& state);
    void OnClick();

private:
    State _state;
};

/// A missing requirement for a fortification's next level. It can be a level of the tower or of another fortification.
class FortificationRequirementItemContext : public Context {
    VANTREL_OBJECT(FortificationRequirementItemContext)
public:
    struct State {
        UserRef<Location> LocationRef;
        std::optional<TowerFortificationTypeId> FortificationType;
        int32_t RequiredLevel = 0;
    };
    StringProperty Text;

    void Set(const State& state);
    void OnOpenRequired();

private:
    State _state;
};

/// The screen of a fortification. Each fortification makes one group of defending troops stronger.
class FortificationInfoContext : public FormContext<FortificationInfoState> {
    VANTREL_OBJECT(FortificationInfoContext)
public:
    IntProperty TypeId;
    IntProperty CurrentDefBonus, NextDefBonus;
    /// The names of the troops that the fortification protects.
    StringProperty Protected;
    Child<TowerUpgradeContext> Upgrade;
    Child<ContextList<FortificationRequirementItemContext>> Requirements;

    static String GetName(TowerFortificationTypeId type);
    /// Returns the names of the troops that this type of fortification protects.
    static String GetProtected(TowerFortificationTypeId type);

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
