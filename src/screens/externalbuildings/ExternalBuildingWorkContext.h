#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

class ExternalBuilding;
enum class ExternalBuildingTypeId : int32_t;

/// Shows the construction or repair of one of the player's outposts. Has a button to speed it up.
class ExternalBuildingWorkContext : public RefreshableContext {
    VANTREL_OBJECT(ExternalBuildingWorkContext)
public:
    Child<JobContext> Job;
    /// True if the construction is paused, because another construction is running or the outpost is in storage.
    BoolProperty IsPending;
    /// The progress at which the construction was paused, from 0 to 1.
    FloatProperty PendingProgress;

    void Set(ExternalBuildingTypeId type);

protected:
    /// Returns the outpost to show, or null if there is none.
    virtual Ref<ExternalBuilding> Find(const UserReadGuard& user) const;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    ExternalBuildingTypeId _type{};
};

/// A row in the list of the player's builders. One builder only works on outposts. The row shows which outpost this
/// builder is building now.
class ActionPanelExternalBuildItemContext : public ExternalBuildingWorkContext {
    VANTREL_OBJECT(ActionPanelExternalBuildItemContext)
public:
    /// The name of the outpost. If the builder has nothing to do, the name of the builder.
    StringProperty Name;
    /// The type of the outpost, or -1 if the builder has nothing to do.
    IntProperty TypeId{-1};

    /// Does nothing, because this row doesn't depend on an index. `ContextList` needs the function and calls it for
    /// each row.
    void Set(int32_t) {}
    void OnImageClick();

protected:
    Ref<ExternalBuilding> Find(const UserReadGuard& user) const override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
