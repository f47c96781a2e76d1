#pragma once

#include <optional>

#include "base/Dictionary.h"
#include "base/Limit.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

class RaidLocation;
class UserReadGuard;
enum class SpecialAbilityEvent : int32_t;
struct TroopsPower;

/// The rules for selecting the troops of a march: which troops may join, their bonuses and their limits. They depend on
/// the target and on the player's selection.
class SendingRules {
public:
    SendingRules(const UserReadGuard& user, TroopsSendingState& state);

    /// Returns true if the player sends missiles to an ally. Only hidden missiles can hit allies.
    bool IsOnlyHiddenMissilesAllowed() const;
    /// Removes troops that can't fight at the target. Only troops of the future city can fight at future raid
    /// locations. They can't fight at other raid locations, and they can't reinforce dynamic mines.
    void FilterFutureTroops(Dictionary<int32_t, int64_t>& troops) const;
    bool MayHaveGeneral() const;
    /// Returns the type of battle in which the troops will fight. Special abilities depend on it.
    SpecialAbilityEvent GetAbilityEvent() const;
    TroopsPower GetPower() const;
    /// Returns the highest upkeep that the selected troops can have. Troops that return home have no limit.
    Limit GetConsumptionLimit() const;
    /// Returns true if the upkeep of the troops is too high. In this case, also informs the player.
    bool RefuseIfUpkeepTooHigh() const;

    /// Returns false if the raid location isn't scouted yet, or if the player has already won it.
    static bool AreEnemiesKnown(const RaidLocation& raid);
    /// Estimates the losses of these troops at the raid location that is their target, from 1 (low) to 4 (all troops).
    /// The enemies must be known.
    int32_t ForecastLosses(const RaidLocation& raid, const Dictionary<int32_t, int64_t>& troops) const;

private:
    /// Returns the target that the troops fight. In a joint attack, the troops first go to the player who has started
    /// it, so this isn't the target of their march.
    std::optional<int64_t> GetBattleTarget() const;
    double GetShareOfArmy(const Dictionary<int32_t, int64_t>& troops) const;

    const UserReadGuard& _user;
    TroopsSendingState& _state;
    const bool _isBunker;
};

/// How the player's troops at the base, including the bunker, would do at a raid location.
struct RaidOutlook {
    /// The value of `Strength` if the enemies would win.
    static constexpr int32_t TooStrong = 4;
    /// Has the same values as `RaidLocation::Strength`, which is about the player's whole army.
    int32_t Strength;
    /// False if troops that could fight at the location are away.
    bool IsWholeArmyAtBase;

    static RaidOutlook Get(const UserReadGuard& user, const RaidLocation& raid);
};

}
