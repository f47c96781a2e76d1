#include "screens/troops/commandcenter/SettlementsContext.h"

#include "base/Register.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/troops/LocationsHelper.h"

namespace vantrel {

VANTREL_TYPE(MinesContext, RefreshableContext, FIELD(Locations), FIELD(IsEmpty), FIELD(IsLoading))
VANTREL_TYPE(SettlementsContext, RefreshableContext, FIELD(Tabs), FIELD(HasMines), FIELD(HasDynamicMines))

/// Returns the ids of the mines and towers that the player's troops occupy.
static List<int64_t> GetOccupiedLocationIds(const UserReadGuard& user) {
    return user.Units()
        .Get()
        .Where(UnitIs::ThisUser && UnitIs::InLocation() && UnitIs::Occupant)
        .Select(&Unit::TargetLocationId);
}

/// The player's effects and technologies change how fast the troops work in dynamic mines. Only the server calculates
/// this speed, so requests these mines again after each change.
void MinesContext::Initialize(const UserReadGuard& user) {
    if (!_isDynamic) return;
    _events.Subscribe(user.Effect().OnEffectsChanged, {this, &MinesContext::LoadAgain});
    _events.Subscribe(user.Technologies().OnChanged,
                      [this](const UserReadGuard& user, const auto&) { LoadAgain(user); });
    LoadAgain(user);
}

void MinesContext::LoadAgain(const UserReadGuard& user) {
    const auto loadedIds =
        GetOccupiedLocationIds(user).Where([&](int64_t id) { return user.Locations()[id] != nullptr; });
    if (loadedIds.Count() > 0) _renewal->Send(New<GetOwnLocationsCmd>(loadedIds), {this, &MinesContext::MarkAsDirty});
}

void MinesContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Locations().LocationsChanged);
    Subscriber.EnableForUnits(user);
}

/// Lists the mines that the player's troops hold. This tab shows either dynamic mines or ordinary ones. Requests mines
/// that aren't loaded yet, and refreshes the list after the answer.
void MinesContext::Refresh(const UserReadGuard& user) {
    static constexpr TimeSpan RequestInterval{30 * TimeSpan::TicksPerSecond};
    const auto occupiedIds = GetOccupiedLocationIds(user);
    const auto unknownIds = occupiedIds.Where([&](int64_t id) { return !user.Locations()[id]; });
    const Ref held(this);
    const bool isRequested =
        LocationsHelper::LoadIfNeeded(unknownIds, RequestInterval, [held] { held->MarkAsDirty(); });
    auto mines = user.Locations().GetByIds(occupiedIds).Where([this](const Ref<Location>& location) {
        return location->IsMine() && location->IsDynamicMine() == _isDynamic;
    });
    // Dynamic mines are sorted by the time when their troops can't carry any more. The earliest one comes first.
    if (_isDynamic)
        mines = mines.OrderBy([&](const Ref<Location>& mine) {
            return user.Locations().GetDynamicMineCollectionStopTime(*mine);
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
    Tabs->SetTab(HasDynamicMines ? Tab::DynamicMines : Tab::Mines);
}

void SettlementsContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Locations().LocationsChanged); }

/// At first, the tab of dynamic mines is open. When the player's mines are loaded and all of them are ordinary, opens
/// the tab of ordinary mines. Does this only once, so that the player can select the other tab afterwards.
void SettlementsContext::Refresh(const UserReadGuard& user) {
    const auto occupiedMines = user.Locations().GetByIds(GetOccupiedLocationIds(user)).Where(&Location::IsMine);
    if (_hasSelectedTab || occupiedMines.IsNullOrEmpty()) return;
    _hasSelectedTab = true;
    if (HasMines && !occupiedMines.Any(&Location::IsDynamicMine)) Tabs->SetTab(Tab::Mines);
}

}
