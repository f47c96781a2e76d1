#pragma once

#include <optional>

#include "base/Dictionary.h"
#include "base/Limit.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

class UserReadGuard;
enum class SpecialAbilityEvent : int32_t;
struct TroopsPower;

/// Who may go on a march, with whom, how strong and how many they are: by what the player has chosen so far.
class SendingRules {
public:
    SendingRules(const UserReadGuard& user, TroopsSendingState& state);

    /// Allies can't be struck but with hidden missiles.
    bool IsOnlyHiddenMissilesAllowed() const;
    /// Only they can fight infestations, and they aren't sent where the present has its raiders.
    void FilterFutureTroops(Dictionary<int32_t, int64_t>& troops) const;
    bool MayHaveGeneral() const;
    /// Which abilities of theirs count there.
    SpecialAbilityEvent GetAbilityEvent() const;
    TroopsPower GetPower() const;
    /// For their upkeep.
    Limit GetConsumptionLimit() const;
    /// Their upkeep is too high, and the player was told.
    bool IsConsumptionExceeded() const;

private:
    /// Whom they fight: in a joint attack that isn't the one to whom they go.
    std::optional<int64_t> GetBattleTarget() const;

    const UserReadGuard& _user;
    TroopsSendingState& _state;
    const bool _isBunker;
};

}
