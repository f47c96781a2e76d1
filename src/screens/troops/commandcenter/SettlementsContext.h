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
    /// Requests the mines from the server again, because only the server calculates how fast the troops work.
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
    // `HasMines` is true if the game has ordinary mines, and `HasDynamicMines` is true if it has dynamic mines.
    BoolProperty HasMines, HasDynamicMines;

    SettlementsContext();
    /// Returns true if any kind of mines exists in the game.
    bool IsAvailable() const { return HasMines || HasDynamicMines; }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// True after `Refresh` has selected the first tab.
    bool _hasSelectedTab = false;
};

}
