#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class ExternalBuilding;
enum class ExternalBuildingTypeId : int32_t;

/// Work on one of the player's external buildings, and the way to have it done sooner.
class ExternalBuildingWorkContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingWorkContext)
public:
    BoolProperty InProgress;
    /// It waits for its turn: something else is built.
    BoolProperty IsPending;
    FloatProperty Progress;
    StringProperty TimeLeft;
    BoolProperty BoostsEnabled;
    /// It costs nothing.
    BoolProperty FreeBoost;
    StringProperty BoostText;

    void Set(ExternalBuildingTypeId type);
    void OnBoostButtonClick();

protected:
    /// Null for nothing.
    virtual Ref<ExternalBuilding> Find(const UserReadGuard& user) const;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowBoost(const UserReadGuard& user, const ExternalBuilding& building);

    ExternalBuildingTypeId _type{};
    int32_t _buildingId = 0;
    bool _isForGold = false;
};

/// The builder of external buildings, among the other ones: what he builds or improves now.
class ActionPanelExternalBuildItemContext : public ExternalBuildingWorkContext {
    VANTREL_OBJECT(ActionPanelExternalBuildItemContext)
public:
    /// Of what he works on, or his own.
    StringProperty Name;

    /// There is one for each entry of a list.
    void Set(int32_t) {}
    void OnImageClick();

protected:
    Ref<ExternalBuilding> Find(const UserReadGuard& user) const override;
    void Refresh(const UserReadGuard& user) override;
};

}
