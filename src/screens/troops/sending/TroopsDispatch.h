#pragma once

#include "base/TimeSpan.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

class JoinCooperativeAttackCmd;
class UnitSendCmd;

/// A copy of the player's selection of troops. Changes on the screen don't affect it while the player answers
/// questions.
class TroopsDispatch : public Object {
public:
    /// `chosen` must contain `SelectedSectorTroopsPayload`, and the ids of the troops' owner and of the target.
    explicit TroopsDispatch(const TroopsSendingState& chosen);

    const TroopsFilterSettings Settings;
    const Ref<vantrel::TroopsPayload> TroopsPayload;
    /// The selected troops from the bunker, or null.
    const Ref<Troops> BunkerTroops;

    /// Returns true if the selection contains both hidden and ordinary missiles. The ordinary missiles would reveal the
    /// hidden ones to the target.
    static bool MixesMissiles(const Ref<vantrel::TroopsPayload>& payload);

    /// Asks the player to confirm all risks of this march, and then calls `send`.
    void Confirm(Action<> send) const;
    /// Like `Confirm`, but for a joint attack that the player starts.
    static void ConfirmJointAttack(Action<> create);

    Ref<UnitSendCmd> Send() const;
    /// Returns a command that sends the troops to the player who has started the joint attack. Use it if the player has
    /// selected no slot in the attack.
    Ref<UnitSendCmd> SendToInitiator() const;
    /// Returns a command that joins a joint attack. If `slot` is null, the troops take any open slot.
    Ref<JoinCooperativeAttackCmd> Join(std::optional<int32_t> slot) const;

private:
    Ref<UnitSendCmd> SendAs(TroopsOrderId order, MapObjectTypeId targetType) const;

    const bool _isFromUserContacts;
};

}
