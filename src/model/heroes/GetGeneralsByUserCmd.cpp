/*
 * Asks the server for generals, given as lists of general ids by user id, and hands the answer to
 * the player's `Generals()`. The registrations map the fields of the request and the answer to
 * short keys.
 */
#include "model/heroes/GetGeneralsByUserCmd.h"

#include "base/Register.h"
#include "model/army/Unit.h"
#include "model/commands/WaitForUser.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"

namespace vantrel {

VANTREL_TYPE(GetGeneralsByUserInput, Object, FIELD(GeneralIdsByUser, "g"))
VANTREL_TYPE(GeneralsResultDto, Object,
    FIELD(UnitRef, "i"),
    FIELD(Generals, "r"),
    FIELD(SupportiveGenerals, "s"))
VANTREL_TYPE(GetGeneralsByUserOutput, Object, FIELD(Generals, "g"))

GetGeneralsByUserCmd::GetGeneralsByUserCmd(const Dictionary<int64_t, List<int64_t>>& generalIdsByUser)
    : GameCmd("GetGeneralParameters_User",
              MakeInput<GetGeneralsByUserInput>([&](auto& input) { input.GeneralIdsByUser = generalIdsByUser; })) {}

void GetGeneralsByUserCmd::OnOk(const Ref<GetGeneralsByUserOutput>& output) {
    // Without an answer or a list of generals, the state stays unchanged and `OnChanged` isn't
    // raised.
    if (!output || !output->Generals) return;
    const auto user = WaitForUser();
    user.Generals().UpdateGenerals(output->Generals);
    user.Generals().OnChanged.Enqueue();
}

}
