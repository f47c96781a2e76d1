#pragma once

#include <optional>

#include "base/TimeSpan.h"
#include "model/player/UserRef.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class BaseWorkerWrapper;
class ConstructionObjInfo;
class Resources;
class SceneObject;
enum class BoostTypeId : int32_t;

/// How far a piece of work is.
struct ProgressInfo {
    std::optional<TimeSpan> LeftTime;
    std::optional<int32_t> Progress;  // in percent
    Ref<Resources> Price;             // of finishing it at once
};
using ProgressSource = Func<ProgressInfo(const UserReadGuard&)>;

/// A tab of the action panel. Its button tells of the work that ends first.
class BaseActionPanelTabContext : public RefreshableContext {
    VANTREL_OBJECT(BaseActionPanelTabContext)
public:
    BoolProperty IsInProgress;
    BoolProperty HasFreeBoost;
    IntProperty BoostType;
    FloatProperty Progress;
    StringProperty Time;
    /// How many are at work, of how many.
    StringProperty Badge;

protected:
    UserRef<SceneObject> SoRef;  // whose work ends first

    /// Null when nothing is going on.
    virtual ProgressSource GetNearest(const UserReadGuard& user) = 0;
    virtual String GetBadge(const UserReadGuard& user) = 0;
    virtual bool CheckAllianceHelpAvailability(const UserReadGuard& user) { return false; }

    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

    /// Of what is built, researched or taken apart. Null for nothing.
    static ProgressSource SourceOf(const Ref<ConstructionObjInfo>& construction, int64_t objectId, BoostTypeId boost);
    static bool IsObjectInProgress(const Ref<ConstructionObjInfo>& construction);
    /// Of what the workers are at, that which ends first; null for nothing.
    static Ref<SceneObject> NearestOf(const BaseWorkerWrapper& workers);
    static Ref<SceneObject> EarlierOf(const Ref<SceneObject>& one, const Ref<SceneObject>& other);

private:
    ProgressSource _nearest;
};

#define VANTREL_ACTION_PANEL_TAB_MEMBERS                                                                                   \
    FIELD(IsInProgress), FIELD(HasFreeBoost), FIELD(BoostType), FIELD(Progress), FIELD(Time), FIELD(Badge)

}
