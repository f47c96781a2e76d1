#pragma once

#include "base/Dictionary.h"
#include "base/Limit.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/Context.h"

namespace vantrel {

class UserReadGuard;

/// Manages the selection of troops for a march. The player selects troops with sliders, or selects the strongest
/// possible army with one button.
class TroopsSelectionContext : public Context {
    VANTREL_OBJECT(TroopsSelectionContext)
public:
    using Counts = Dictionary<int32_t, int64_t>;
    VANTREL_NESTED_ENUM(SelectionState, int32_t, Locked = 0, Unselected = 1, Selected = 2)

    struct Params {
        Ref<TroopsSendingState> State;
        Counts AllSectorTroops;
        /// The troops in the bunker, or null if they can't join this march.
        Counts AllBunkerTroops;
        bool IgnoreConsumptionLimit = false;
        bool RequireAutoSelection = false;
        /// The kinds of troops that the automatic selection may take.
        List<TroopsKindId> SelectionOrder;
        /// Moves the sliders to the given numbers of troops, after a button has changed the selection. The last
        /// argument is true for the sliders of the troops in the bunker.
        Action<const UserReadGuard&, const Counts&, bool> OnManualSelection;
        /// Called after the selection has changed. The arguments contain the selected troops in the base, those in the
        /// bunker, and the upkeep of both in money per hour.
        Action<const UserReadGuard&, const Ref<TroopsPayload>&, const Ref<Troops>&, double> OnParametersRefreshRequired;
    };

    /// A `SelectionState`. It is `Selected` if the march has a limit and no more suitable troops can be selected. It is
    /// `Locked` if there are no troops.
    IntProperty SelectionStateId;
    /// True if the button for the strongest possible army may also select troops in the bunker.
    BoolProperty IsBunkerIncluded;
    BoolProperty IsAllSectorSelected, IsAllBunkerSelected;

    /// Sets the available troops. If there is no previous selection and `RequireAutoSelection` is true, selects the
    /// most useful troops.
    void Set(const UserReadGuard& user, const Params& params);
    /// Called when the player moves a slider.
    void UpdateSelection(const UserReadGuard& user, int32_t typeId, int64_t count, bool isBunker);

    /// Returns all troops that can join the march.
    Counts Pool() const;
    /// Selects the strongest possible army. If `SelectionStateId` is `Selected`, clears the selection instead.
    void OnSelectClick();
    void ClickSelectSectorTroops();
    void ClickSelectBunkerTroops();
    void ClickIncludeBunkerTroops();

private:
    struct Limits {
        Limit Consumption, Power, Capacity;
    };
    Counts Selected() const;
    /// Returns the troops that suit the order. The most useful ones are first.
    Counts GetSuitable(const Counts& troops) const;
    /// Returns the troops that suit the order and can still be added without exceeding a limit.
    Counts GetAvailable(const Counts& troops) const;
    bool IsOverLimit() const;
    /// Returns true if the selection contains troops that don't suit the order.
    bool HasUnsuitable() const;
    /// Returns true if no more troops can be added to the selection.
    bool IsFull() const;
    /// Informs the player about the limit that prevents adding more troops.
    void ExplainLimit(const UserReadGuard& user) const;
    void SelectOptimal(const UserReadGuard& user);
    void Apply(const UserReadGuard& user, const Counts& inBase, const Counts& inBunker);
    void UnselectAll(const UserReadGuard& user);
    void Refresh(const UserReadGuard& user);
    void SetLimits(const UserReadGuard& user);
    void CreatePayload();

    Params _params;
    Limits _limits;
    /// The type id of the technology that raises the limit for the upkeep. The message about this limit offers to
    /// research the technology.
    int32_t _limitTechnology = 0;
    /// The selected troops in the base, and the order and the general for the whole march.
    Ref<TroopsPayload> _selection;
    /// The selected troops in the bunker.
    Ref<Troops> _bunkerSelection;
};

}
