#pragma once

#include "base/HashSet.h"
#include "model/alliance/AllianceHelpData.h"
#include "screens/controls/AvatarContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/controls/ResourcesContext.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class TabNavigation;
class TroopsSendingState;
enum class TroopsOrderId : int32_t;

/// A row for a help request. Its type determines which of the properties are set.
class AllianceHelpRequestItemContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceHelpRequestItemContext)
public:
    struct Params {
        Ref<const AllianceHelpRequest> Request;
        /// Set only for the player's own requests.
        std::optional<AllianceHelpRequestState> OwnState;
        int32_t RankId = -1;  // -1 if the sender isn't a member any more
        /// True while the player is deleting requests of other members.
        bool IsEdit = false;
        Action<> OnExpired;
    };
    Child<vantrel::AvatarContext> AvatarContext;
    StringProperty Name, RankName, Time, Description;
    IntProperty ResponseCount;
    /// True if this is the player's own request and it is fulfilled. The player can then close it.
    BoolProperty IsCompleted;
    BoolProperty IsOwnRequest, CanWithdraw;
    // The resources that the sender still needs. Set only if the request is about resources.
    Child<ResourcesContext> RequiredResources;
    // The target that the alliance should attack. Set only if the request is about an attack.
    Child<AvatarExtendedContext> TargetAvatar;
    StringProperty TargetName;
    BoolProperty CanDeleteAttackRequest, CanScout, IsMissileEnabled;
    // The construction or research that the alliance should speed up, and how many members can help with it.
    StringProperty ObjectName;
    IntProperty MaxResponsesAmount;
    DoubleProperty SatisfiedResponsesPercentage;

    static int64_t KeyOf(const Params& params);
    void Set(const UserReadGuard& user, const Params& params);

    /// Helps the member who has sent the request. If this is the player's own request, deletes it.
    void OnClick();
    void CloseRequest();
    void SendRecon();
    void SendMissile();

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowTime();
    void ShowSender(const UserReadGuard& user);
    void ShowTarget(const UserReadGuard& user);
    void ShowConstruction(const UserReadGuard& user);
    void Respond();
    void Attack(TroopsOrderId order);
    Ref<TroopsSendingState> Sending(TroopsOrderId order) const;

    Params _params;
};

/// A tab with help requests of certain types. The player's own requests are first.
class AllianceHelpRequestTabContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceHelpRequestTabContext)
public:
    using TypeId = AllianceHelpRequestTypeId;
    using Items = List<AllianceHelpRequestItemContext::Params>;

    Child<ContextList<AllianceHelpRequestItemContext>> AllianceHelpRequests;
    BoolProperty CanCreateNewRequest, IsEmpty;

    explicit AllianceHelpRequestTabContext(List<TypeId> types = List<TypeId>::New()) : _types(std::move(types)) {}
    /// Returns the number of requests that the player can answer.
    int32_t GetRequestsCount(const UserReadGuard& user) const;
    /// Opens the popup where the player can ask for help.
    void OpenPopup();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    /// Returns the requests in the order in which they are shown.
    virtual Items GetItems(const UserReadGuard& user) { return GetRequests(user, _types, /*withCompleted=*/true); }

    Items GetRequests(const UserReadGuard& user, const List<TypeId>& types, bool withCompleted) const;

    const List<TypeId> _types;
};

class AttackTabContext : public AllianceHelpRequestTabContext {
    VANTREL_OBJECT(AttackTabContext)
public:
    Child<DropDownContext> FilterDropDownContext;
    BoolProperty IsEdit, HasRequestsToDelete;

    AttackTabContext();
    void SwitchEdit();

protected:
    void Initialize(const UserReadGuard& user) override;
    Items GetItems(const UserReadGuard& user) override;

private:
    void LoadTargets(const Items& items);

    const Action<> _onFiltered{this, &AttackTabContext::MarkAsDirty};
};

/// The tab with requests to speed up constructions and research.
class DevelopmentHelpRequestTabContext : public AllianceHelpRequestTabContext {
    VANTREL_OBJECT(DevelopmentHelpRequestTabContext)
public:
    Child<ContextList<AllianceHelpRequestItemContext>> OwnAllianceHelpRequests;
    IntProperty RequestsAmount, ResponsesLimit;
    BoolProperty IsResponsesLimitReached, IsCityUpgradeAvailable;

    DevelopmentHelpRequestTabContext();
    void HelpAll();
    void ClickUpgradeAllianceCity();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    Items GetItems(const UserReadGuard& user) override;

private:
    void OnBusy();
    const Action<> _onBusy{this, &DevelopmentHelpRequestTabContext::OnBusy};
};

/// The tabs with the help requests for troops, for resources and for attacks.
class AllianceHelpRequestsContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceHelpRequestsContext)
public:
    Child<AllianceHelpRequestTabContext> Reinforcement, Resources;
    Child<AttackTabContext> Attack;
    IntProperty ReinforcementRequestsCount, ResourcesRequestsCount, AttackRequestsCount;
    Child<TabsContext> Tabs;

    AllianceHelpRequestsContext();
    int32_t GetRequestsCount(const UserReadGuard& user) const;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
