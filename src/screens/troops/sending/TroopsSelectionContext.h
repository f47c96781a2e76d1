#pragma once

#include "base/Dictionary.h"
#include "base/Limit.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/Context.h"

namespace vantrel {

class UserReadGuard;

/// Which troops the player sends: what he chose himself, or as many of the strongest as can go.
class TroopsSelectionContext : public SimpleContext {
    VANTREL_OBJECT(TroopsSelectionContext)
public:
    using Counts = Dictionary<int32_t, int64_t>;
    VANTREL_NESTED_ENUM(SelectionState, int32_t, Locked = 0, Unselected = 1, Selected = 2)

    struct Params {
        Ref<TroopsSendingState> State;
        Counts AllSectorTroops;
        /// Absent where none can go from there.
        Counts AllBunkerTroops;
        bool IgnoreConsumptionLimit = false;
        bool RequireAutoSelection = false;
        /// For what they are chosen by themselves, the most useful kind first.
        List<TroopsKindId> SelectionOrder;
        /// The lists are to show these; true for the bunker's.
        Action<const UserReadGuard&, const Counts&, bool> OnManualSelection;
        /// The selection is another one. Its upkeep is in money by the hour.
        Action<const UserReadGuard&, const Ref<TroopsPayload>&, const Ref<Troops>&, double> OnParametersRefreshRequired;
    };

    /// Whether there are troops to choose, and those that are meant for the order are chosen, as many as can go.
    IntProperty SelectionStateId;
    BoolProperty IsBunkerIncluded;
    BoolProperty IsAllSectorSelected, IsAllBunkerSelected;

    /// Without a selection from before, one may be made.
    void Set(const UserReadGuard& user, const Params& params);
    /// The player moved a slider.
    void UpdateSelection(const UserReadGuard& user, int32_t typeId, int64_t count, bool isBunker);

    /// All who could go.
    Counts Pool() const;
    /// The best army that can go, or none.
    void OnSelectClick();
    void ClickSelectSectorTroops();
    void ClickSelectBunkerTroops();
    void ClickIncludeBunkerTroops();

private:
    struct Limits {
        Limit Consumption, Power, Capacity;
    };
    Counts Selected() const;
    /// Those that are meant for the order, the best first.
    Counts GetSuitable(const Counts& troops) const;
    /// As many more of them as can go.
    Counts GetAvailable(const Counts& troops) const;
    bool IsOverLimit() const;
    /// Some go that aren't meant for the order.
    bool HasOthers() const;
    /// No more can go with those that are chosen.
    bool IsFull() const;
    /// Why no more can go.
    void TellLimit(const UserReadGuard& user) const;
    void SelectOptimal(const UserReadGuard& user);
    void Apply(const UserReadGuard& user, const Counts& sector, const Counts& bunker);
    void Unselect(const UserReadGuard& user, bool sector, bool bunker);
    void Refresh(const UserReadGuard& user);
    void CreatePayload();

    Params _params;
    Limits _limits;
    int32_t _limitTechnology = 0;
    Ref<TroopsPayload> _sector;
    Ref<Troops> _bunker;
};

}
