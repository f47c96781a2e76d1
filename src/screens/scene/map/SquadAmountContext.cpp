#include "screens/scene/map/SquadAmountContext.h"

#include "base/Register.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitLimits.h"
#include "model/army/UnitWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/UserReadGuard.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapSquadAmountContext, RefreshableContext,
    FIELD(AttackAmount), FIELD(AttackWithoutLocationAmount), FIELD(RaidAmount), FIELD(IntelligenceSquadAmount),
    FIELD(TradingSquadAmount), FIELD(IsAnyUnderWay))

void GlobalMapSquadAmountContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Technologies().OnChanged);
}

/// Shows how many marches of each kind the player has sent, and how many are allowed.
void GlobalMapSquadAmountContext::Refresh(const UserReadGuard& user) {
    const auto units = user.Units().Get().Where(UnitIs::ThisUser);
    const auto limit = user.Technologies().GetMovingUnitCountLimit();
    // The limit for attacks also holds for most other marches with troops, for example reinforcements. Missile strikes
    // and attacks on monsters don't count toward it.
    const auto countsAsAttack = UnitIs::Outgoing && UnitIs::MayCountAsAttack && !UnitIs::MissileStrike &&
                                !UnitIs::TargetedToGeneralMonster;
    const int32_t attacks = units.Count(countsAsAttack);
    const int32_t raids = units.Count(countsAsAttack && UnitIs::TargetedToRaidLocation);
    // `AttackAmount` includes marches to raid locations, and `AttackWithoutLocationAmount` doesn't.
    AttackAmount.Set(FormatHelper::AmountWithin(attacks, limit.AttackCount));
    AttackWithoutLocationAmount.Set(FormatHelper::AmountWithin(attacks - raids, limit.AttackCount));
    // Marches to raid locations have a limit of their own. Troops that return from there count toward it, too.
    const int32_t movingRaids =
        units.Count(UnitIs::Moving && UnitIs::TroopsPayload && UnitIs::TargetedToRaidLocation);
    const int32_t scouts = units.Count(UnitIs::Outgoing && UnitIs::Intelligence);
    const int32_t caravans = units.Count(UnitIs::TradingPayload && UnitIs::Moving);
    RaidAmount.Set(FormatHelper::AmountWithin(movingRaids, limit.RaidLocationsCount));
    IntelligenceSquadAmount.Set(FormatHelper::AmountWithin(scouts, limit.ReconCount));
    TradingSquadAmount.Set(FormatHelper::AmountWithin(caravans, limit.CaravansCount));
    IsAnyUnderWay.Set(attacks - raids + movingRaids + scouts + caravans > 0);
}

}
