#pragma once

#include "core/EventSubscriber.h"
#include "net/QuietRequest.h"
#include "screens/troops/commandcenter/LocationItemContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Unit;

/// A list of the mines that the player's troops hold. Shows either dynamic mines or ordinary ones.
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
    /// Requests the mines again, to get the current speed of the troops. Only the server calculates this speed.
    void LoadAgain(const UserReadGuard& user);

    const bool _isDynamic = false;
    const Ref<QuietRequest> _renewal = New<QuietRequest>();
    EventSubscriber _events;
};

/// The tab with the player's mines. It has a tab for ordinary mines and one for dynamic mines.
class SettlementsContext : public RefreshableContext {
    VANTREL_OBJECT(SettlementsContext)
public:
    VANTREL_NESTED_ENUM(Tab, int32_t, Mines = 0, DynamicMines = 1)

    Child<MinesContext> Mines{false}, DynamicMines{true};
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Mines, DynamicMines}};
    // The server can turn off each kind of mine. `HasMines` is true if ordinary mines are turned on, and
    // `HasDynamicMines` if dynamic mines are turned on.
    BoolProperty HasMines, HasDynamicMines;

    SettlementsContext();
    /// Returns false if both kinds of mines are turned off. The tab is then useless.
    bool IsAvailable() const { return HasMines || HasDynamicMines; }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// True after Refresh() has decided which tab is open at first.
    bool _hasSelectedTab = false;
};

}
