#include "model/market/RemoveBlueLightBonusCmd.h"

#include "base/Register.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/UserBluelightData.h"
#include "model/player/UserEditGuard.h"
#include "services/errors/ClientLogicException.h"

namespace vantrel {

VANTREL_TYPE(RemoveBlueLightBonusInput, Object, nullptr,
    FIELD(Id, "i"),
    FIELD(BonusId, "bi"))

RemoveBlueLightBonusCmd::RemoveBlueLightBonusCmd(int64_t eventId, int32_t bonusId)
    : UserEditCmd("bluelight.removebonus", MakeInput<RemoveBlueLightBonusInput>([&](auto& input) {
                      input.Id = eventId;
                      input.BonusId = bonusId;
                  })) {}

void RemoveBlueLightBonusCmd::Validate(const UserReadGuard& user, const Ref<RemoveBlueLightBonusInput>& input) {
    if (!user.Bluelight().GetState(input->Id)) throw ClientLogicException("Invalid bluelight state id.");
}

void RemoveBlueLightBonusCmd::PreEdit(UserEditGuard& user, const Ref<RemoveBlueLightBonusInput>& input) {
    auto& bluelight = user.Bluelight();
    if (!bluelight.RemoveBonus(input->Id, input->BonusId)) return;
    const auto tell = [id = input->Id](UserEditGuard& user) {
        user.Bluelight().OnChanged.Enqueue(user.Bluelight().GetState(id));
    };
    tell(user);
    OnUndo([=, bonusId = input->BonusId, id = input->Id](UserEditGuard& user) {
        if (user.Bluelight().AddBonus(id, bonusId)) tell(user);
    });
}

}
