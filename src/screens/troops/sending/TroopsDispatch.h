#pragma once

#include "base/TimeSpan.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

class JoinCooperativeAttackCmd;
class UnitSendCmd;

/// An army as the player has chosen it. It leaves like that, whatever the screen shows once all questions are answered.
class TroopsDispatch : public Object {
public:
    /// The state has a payload, and all that the screen needs to know.
    explicit TroopsDispatch(const TroopsSendingState& chosen);

    const TroopsFilterSettings Settings;
    const Ref<vantrel::TroopsPayload> TroopsPayload;
    /// Absent for none.
    const Ref<Troops> BunkerTroops;

    /// Ordinary missiles warn those at whom the hidden ones are aimed.
    static bool MixesMissiles(const Ref<vantrel::TroopsPayload>& payload);

    /// Asks the player about everything that speaks against it.
    void Confirm(Action<> send) const;
    /// The same for a joint attack that he starts.
    static void ConfirmJointAttack(Action<> create);

    Ref<UnitSendCmd> Send() const;
    /// Helps the one who has started the attack, without a slot.
    Ref<UnitSendCmd> SendToInitiator() const;
    /// Without a slot it takes any that is open.
    Ref<JoinCooperativeAttackCmd> Join(std::optional<int32_t> slot) const;

private:
    Ref<UnitSendCmd> SendAs(TroopsOrderId order, MapObjectTypeId targetType) const;

    const bool _isFromUserContacts;
};

}
