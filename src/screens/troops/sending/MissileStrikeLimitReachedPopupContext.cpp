#include "screens/troops/sending/MissileStrikeLimitReachedPopupContext.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "model/army/UnitWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(MissileStrikeLimitReachedPopupContext, PopupContextRefreshableBase, FIELD(Message))

/// Shows how long the player has to wait for the next missile strike. Leaves out this time if it isn't known or over.
void MissileStrikeLimitReachedPopupContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto message = Localized("controls-globalMapSector-missile-limitReached");
    const auto nextStrike = user.Units().NextAvailableMissileStrikeDate();
    const auto now = user.Normalization().Time();
    if (!nextStrike || *nextStrike < now) return (void)Message.Set(message);
    Message.SetFormat("{0}\n{1}", message,
                      Localized("controls-globalMapSector-missile-limitCountdown",
                                FormatHelper::GetDateTimeString(*nextStrike - now, DateFormatModes::Short)));
}

}
