#include "screens/troops/commandcenter/SettlementsContext.h"

#include "base/Register.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/troops/LocationsHelper.h"

namespace vantrel {

VANTREL_TYPE(MinesContext, RefreshableContext, nullptr, FIELD(Locations), FIELD(IsEmpty), FIELD(IsLoading))
VANTREL_TYPE(SettlementsContext, RefreshableContext, nullptr, FIELD(Tabs), FIELD(HasMines), FIELD(HasDynamicMines))

static List<int64_t> GetOccupied(const UserReadGuard& user) {
    return user.Units()
        .Get()
        .Where(UnitIs::ThisUser && UnitIs::InLocation() && UnitIs::Occupant)
        .Select(&Unit::TargetLocationId);
}

void MinesContext::Initialize(const UserReadGuard& user) {
    if (!_isDynamic) return;
    _events.Subscribe(user.Effect().OnEffectsChanged, {this, &MinesContext::LoadAnew});
    _events.Subscribe(user.Technologies().OnChanged,
                      [this](const UserReadGuard& user, const auto&) { LoadAnew(user); });
    LoadAnew(user);
}

void MinesContext::LoadAnew(const UserReadGuard& user) {
    const auto held = GetOccupied(user).Where([&](int64_t id) { return user.Locations()[id] != nullptr; });
    if (held.Count() > 0) _renewal->Send(New<GetOwnLocationsCmd>(held), {this, &MinesContext::MarkAsDirty});
}

void MinesContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Locations().LocationsChanged);
    Subscriber.EnableForUnits(user);
}

/// Lists the mines that the player's troops hold.
void MinesContext::Refresh(const UserReadGuard& user) {
    static constexpr TimeSpan UpdateTimeout{30 * TimeSpan::TicksPerSecond};
    const auto occupied = GetOccupied(user);
    const Ref held(this);
    const bool isRequested =
        LocationsHelper::LoadIfNeeded(occupied.Where([&](int64_t id) { return !user.Locations()[id]; }), UpdateTimeout,
                                      [held] { held->MarkAsDirty(); });
    auto mines = user.Locations().GetByIds(occupied).Where([this](const Ref<Location>& location) {
        return location->IsMine() && location->IsDinamicMine() == _isDynamic;
    });
    // Mines whose troops finish first come first.
    if (_isDynamic)
        mines = mines.OrderBy([&](const Ref<Location>& mine) {
            Ref<Resources> resources;
            bool isExhausted = false;
            return user.Locations().GetDynamicMineCollectionStopTime(*mine, resources, isExhausted);
        });
    Locations->Set(user, mines);
    IsLoading.Set(mines.Count() == 0 && isRequested);
    IsEmpty.Set(mines.Count() == 0 && !isRequested);
}

SettlementsContext::SettlementsContext() {
    const auto& features = *Features();
    HasMines.Set(features.ResourceMinesEnabled);
    HasDynamicMines.Set(features.DynamicMines->Enabled);
}

void SettlementsContext::Initialize(const UserReadGuard&) {
    Tabs->SetTab(static_cast<int32_t>(HasDynamicMines ? Tab::DynamicMines : Tab::Mines));
}

void SettlementsContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Locations().LocationsChanged); }

/// Opens the tab of ordinary mines if the player holds no dynamic ones.
void SettlementsContext::Refresh(const UserReadGuard& user) {
    const auto held = user.Locations().GetByIds(GetOccupied(user)).Where(&Location::IsMine);
    if (_isKindKnown || held.IsNullOrEmpty()) return;
    _isKindKnown = true;
    if (HasMines && !held.Any(&Location::IsDinamicMine)) Tabs->SetTab(static_cast<int32_t>(Tab::Mines));
}

}
