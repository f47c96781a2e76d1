#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

class ExternalBuilding;
enum class ExternalBuildingTypeId : int32_t;

/// Work on one of the player's external buildings, and the way to have it done sooner.
class ExternalBuildingWorkContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingWorkContext)
public:
    Child<JobContext> Job;
    /// It waits for its turn, as something else is built, or in storage.
    BoolProperty IsPending;
    /// How far it has come by then, from 0 to 1.
    FloatProperty PendingProgress;

    void Set(ExternalBuildingTypeId type);

protected:
    /// Null for nothing.
    virtual Ref<ExternalBuilding> Find(const UserReadGuard& user) const;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    ExternalBuildingTypeId _type{};
};

/// The builder of external buildings, among the other ones: what he builds or improves now.
class ActionPanelExternalBuildItemContext : public ExternalBuildingWorkContext {
    VANTREL_OBJECT(ActionPanelExternalBuildItemContext)
public:
    /// Of what he works on, or his own.
    StringProperty Name;
    /// -1 while he doesn't.
    IntProperty TypeId{-1};

    /// There is one for each entry of a list.
    void Set(int32_t) {}
    void OnImageClick();

protected:
    Ref<ExternalBuilding> Find(const UserReadGuard& user) const override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
