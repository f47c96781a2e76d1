#include "screens/troops/sending/MissileStrikeLimitReachedPopupContext.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "model/map/UnitWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(MissileStrikeLimitReachedPopupContext, PopupContextRefreshableBase, nullptr, FIELD(Message))

/// Shows how long the player has to wait for the next missile strike.
void MissileStrikeLimitReachedPopupContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto reached = Localized("controls-globalMapSector-missile-limitReached");
    const auto next = user.Units().NextAvailableMissileStrikeDate();
    const auto left = next ? *next - user.Normalization().Time() : TimeSpan(-1);
    if (left < TimeSpan()) return (void)Message.Set(reached);
    Message.SetFormat("{0}\n{1}", reached,
                      Localized("controls-globalMapSector-missile-limitCountdown",
                                FormatHelper::GetDateTimeString(left, DateFormatModes::Short)));
}

}
