#include "model/market/RemoveBlueLightBonusCmd.h"

#include "base/Register.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/UserBluelightData.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"

namespace vantrel {

VANTREL_TYPE(RemoveBlueLightBonusInput, Object,
    FIELD(Id, "i"),
    FIELD(BonusId, "bi"))

/// Creates a command that removes a bonus of a Blue Light event from the list of bonuses that the player hasn't seen
/// yet. In such an event, the player gets points for payments, and a bonus for enough points.
RemoveBlueLightBonusCmd::RemoveBlueLightBonusCmd(int64_t eventId, int32_t bonusId)
    : UserEditCmd("bluelight.removebonus", MakeInput<RemoveBlueLightBonusInput>([&](auto& input) {
                      input.Id = eventId;
                      input.BonusId = bonusId;
                  })) {}

/// Checks that the event exists. The player keeps the bonus: the command only takes it off the list of bonuses that the
/// player hasn't seen yet.
void RemoveBlueLightBonusCmd::Validate(const UserReadGuard& user, const Ref<RemoveBlueLightBonusInput>& input) {
    if (!user.Bluelight().GetState(input->Id)) throw ClientLogicException("Invalid bluelight state id.");
}

static void NotifyChanged(UserEditGuard& user, int64_t eventId) {
    user.Bluelight().OnChanged.Enqueue(user.Bluelight().GetState(eventId));
}

/// Removes the bonus from the list of bonuses that the player hasn't seen yet, before the server has answered. Does
/// nothing if the bonus isn't in the list.
void RemoveBlueLightBonusCmd::PreEdit(UserEditGuard& user, const Ref<RemoveBlueLightBonusInput>& input) {
    _isRemoved = user.Bluelight().RemoveBonus(input->Id, input->BonusId);
    if (!_isRemoved) return;
    NotifyChanged(user, input->Id);
    AddUndo([id = input->Id, bonusId = input->BonusId](UserEditGuard& user) {
        if (user.Bluelight().AddBonus(id, bonusId)) NotifyChanged(user, id);
    });
}

void RemoveBlueLightBonusCmd::Finish(UserEditGuard& user, const Ref<RemoveBlueLightBonusInput>& input) {
    if (_isRemoved) NotifyChanged(user, input->Id);
}

}
