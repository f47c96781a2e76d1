#pragma once

#include "screens/forms/MapStates.h"
#include "screens/towers/TowerUpgradeContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A fortification among those of its tower.
class FortificationsItemContext : public SimpleContext {
    VANTREL_OBJECT(FortificationsItemContext)
public:
    struct State {
        UserRef<Location> LocationRef;
        TowerFortificationTypeId FortificationTypeId{};
    };
    IntProperty TypeId;
    StringProperty Name;
    /// Whom it helps.
    StringProperty Protected;
    IntProperty Level, DefBonus;
    IntProperty CurrentSendings, MaxSendings;
    BoolProperty IsMaxLevel;
    /// Of its upgrade; "" without one.
    StringProperty UpgradeProgressTime;

    void Set(const UserReadGuard& user, const State& state);
    void OnClick();

private:
    State _state;
};

/// What is missing for a fortification's next level: one of the tower, or of another fortification.
class FortificationRequirementItemContext : public SimpleContext {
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

/// A fortification strengthens one group of the troops that defend a tower.
class FortificationInfoContext : public FormContext<FortificationInfoState> {
    VANTREL_OBJECT(FortificationInfoContext)
public:
    IntProperty TypeId;
    IntProperty CurrentDefBonus, NextDefBonus;
    /// Whom it helps.
    StringProperty Protected;
    Child<TowerUpgradeContext> Upgrade;
    Child<ContextList<FortificationRequirementItemContext>> Requirements;

    static String GetName(TowerFortificationTypeId type);
    /// The troops that it helps.
    static String GetProtected(TowerFortificationTypeId type);

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
