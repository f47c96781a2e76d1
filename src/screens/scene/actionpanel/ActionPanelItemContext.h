#pragma once

#include <optional>

#include "model/player/UserRef.h"
#include "screens/rules/BoostsHelper.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class BuyBoostCmd;
class ConstructionObjInfo;
class UserAllianceHelpRequest;
enum class UpgradableObjectKindId : int32_t;

/// A row of the action panel: something that is built, researched or taken apart, and the ways to have it sooner.
class ActionPanelBaseItemContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelBaseItemContext)
public:
    StringProperty Name;
    StringProperty TimeLeft;
    IntProperty BoostType;
    StringProperty BoostText;
    /// In gold; 0 when it is free.
    IntProperty BoostCost;
    IntProperty Level;
    FloatProperty Progress;
    /// The alliance has been asked for help.
    BoolProperty ShowClanHelpProgress;
    StringProperty ClanHelpProgress;

    void OnBoostButtonClick();

protected:
    UserRef<SceneObject> ItemRef;  // null when nothing is going on

    virtual Ref<SceneObject> FindItem(const UserReadGuard& user) = 0;
    virtual Ref<BuyBoostCmd> GetBoostCmd(const UserRef<SceneObject>& item) = 0;
    virtual bool CanBoost() { return !ItemRef.IsNull(); }
    // What the alliance can be asked for, and under which kind it keeps the request.
    virtual AllianceHelpRequestTypeId HelpType() const = 0;
    virtual UpgradableObjectKindId HelpKind() const = 0;
    virtual bool IsAllianceHelpAvailable(const UserReadGuard& user, const Ref<SceneObject>& item) = 0;

    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowHelp(const UserReadGuard& user);

    bool _isRunning = false;
};

#define VANTREL_ACTION_PANEL_ITEM_MEMBERS                                                                                  \
    FIELD(Name), FIELD(TimeLeft), FIELD(BoostType), FIELD(BoostText), FIELD(BoostCost), FIELD(Level), FIELD(Progress),     \
        FIELD(ShowClanHelpProgress), FIELD(ClanHelpProgress), METHOD(OnBoostButtonClick)

}
