#pragma once

#include "base/DateTime.h"
#include "model/player/UserRef.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/controls/UserNoteContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Location;
class LocationTowerData;

/// An entry in the history of a tower: a member has given resources, or has sent or used antigen.
class TowerHistoryItemContext : public Context {
    VANTREL_OBJECT(TowerHistoryItemContext)
public:
    struct State {
        int64_t UserId = 0;
        DateTime Date;
        /// What the resources or the antigen were used for, for example "Tower upgrade".
        String Purpose;
        Ref<const vantrel::Resources> Resources = nullptr;
        std::optional<double> Antigen = {};
    };
    Child<UserNoteContext> User;
    /// The member's rank. "" if the member has left the alliance.
    StringProperty RankName;
    StringProperty TransactionDateTime;
    StringProperty Purpose;
    Child<ResourcesContext> Resources;
    BoolProperty ShowAntigenAmount;
    IntProperty AntigenAmount;

    void Set(const State& state);
};

/// The tab with the resources that members have given for a tower, and with the use of its antigen.
class TowerHistoryTabContext : public RefreshableContext {
    VANTREL_OBJECT(TowerHistoryTabContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t, ResourcesTransferring = 0, AntigenTransferring = 1, AntigenUsage = 2)

    IntProperty TabIndex;
    Child<ContextList<TowerHistoryItemContext>> Collection;
    BoolProperty IsEmpty;

    TowerHistoryTabContext() { TabIndex.OnChange.Subscribe(_onTabChanged); }
    /// Shows the history of a tower. Starts with the tab about resources.
    void Set(const UserRef<Location>& tower);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Requests names that the client doesn't know yet, for example of former members and of towers that the alliance
    /// has lost.
    void LoadNotes(const List<TowerHistoryItemContext::State>& entries, const LocationTowerData& tower);

    UserRef<Location> _tower;
    const Action<> _onTabChanged{this, &TowerHistoryTabContext::MarkAsDirty};
};

}
