#include "screens/scene/map/SquadAmountContext.h"

#include "base/Register.h"
#include "model/config/UnitLimits.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapSquadAmountContext, RefreshableContext,
             "Assets.Mobile.ViewModel.MainScene.Map.GlobalMapSquadAmountContext", FIELD(AttackAmount),
             FIELD(AttackWithoutLocationAmount), FIELD(IntelligenceSquadAmount), FIELD(TradingSquadAmount))

void GlobalMapSquadAmountContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Technologies().OnChanged);
}

void GlobalMapSquadAmountContext::Refresh(const UserReadGuard& user) {
    constexpr int64_t DemoUser = 0;
    const auto units = user.Units().Get().Where(UnitIs::ThisUser);
    const auto limit = user.Technologies().GetMovingUnitCountLimit();
    const auto attack = UnitIs::Outgoing && UnitIs::TroopsPayload && !UnitIs::InCooperativeAttack() &&
                        !UnitIs::Intelligence && !UnitIs::InBunker && !UnitIs::WithTarget(user.Id()) &&
                        !UnitIs::WithTarget(DemoUser) && !UnitIs::MissileStrike && !UnitIs::TargetedToGeneralMonster;
    const int32_t attacks = units.Count(attack), raids = units.Count(attack && UnitIs::TargetedToRaidLocation);
    AttackAmount.SetFormat("{0}/{1}", attacks, limit->AttackCount);
    AttackWithoutLocationAmount.SetFormat("{0}/{1}", attacks - raids, limit->AttackCount);
    IntelligenceSquadAmount.SetFormat("{0}/{1}", units.Count(UnitIs::Outgoing && UnitIs::Intelligence),
                                      limit->ReconCount);
    TradingSquadAmount.SetFormat("{0}/{1}", units.Count(UnitIs::TradingPayload && UnitIs::Moving),
                                 limit->CaravansCount);
}

}
