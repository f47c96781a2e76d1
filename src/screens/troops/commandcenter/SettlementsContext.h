#pragma once

#include "core/EventSubscriber.h"
#include "net/QuietRequest.h"
#include "screens/troops/commandcenter/LocationItemContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Unit;

/// The mines that the player's troops hold, of one of the two kinds.
class MinesContext : public RefreshableContext {
    VANTREL_OBJECT(MinesContext)
public:
    MinesContext() = default;
    explicit MinesContext(bool isDynamic) : _isDynamic(isDynamic) {}

    Child<ContextList<LocationItemContext>> Locations;
    BoolProperty IsEmpty, IsLoading;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Only the server reckons how fast the troops there work.
    void LoadAnew(const UserReadGuard& user);

    const bool _isDynamic = false;
    const Ref<QuietRequest> _renewal = New<QuietRequest>();
    EventSubscriber _events;
};

class SettlementsContext : public RefreshableContext {
    VANTREL_OBJECT(SettlementsContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t, Mines = 0, DynamicMines = 1)

    Child<MinesContext> Mines{false}, DynamicMines{true};
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Mines, DynamicMines}};
    // Which of them there are.
    BoolProperty HasMines, HasDynamicMines;

    SettlementsContext();
    /// There are mines at all.
    bool IsAvailable() const { return HasMines || HasDynamicMines; }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    /// Shows the kind that the player has, once it is known.
    void Refresh(const UserReadGuard& user) override;

private:
    bool _isKindKnown = false;
};

}
