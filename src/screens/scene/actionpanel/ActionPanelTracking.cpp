#include "screens/scene/actionpanel/ActionPanelTracking.h"

#include "base/Number.h"
#include "base/Register.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/config/UnitLimits.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitStates.h"
#include "model/map/UnitWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/forms/BuildingStates.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/troops/UnitHelper.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelTrackingItemContext, RefreshableContext,
    "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelTrackingItemContext",
    FIELD(Name), FIELD(OutgoingBadgeText), FIELD(ReinforcementBadgeText), FIELD(IntelligenceBadgeText),
    FIELD(RaidLocationBadgeText), FIELD(CaravansBadgeText), FIELD(MissileStrikeBadgeText),
    FIELD(MonsterAttackBadgeText), FIELD(ReturningBadgeText), FIELD(March), FIELD(UnitOrder), FIELD(ShowBadges),
    METHOD(OnCommandCenterOpenClick))
VANTREL_TYPE(ActionPanelTrackingContext, BaseActionPanelTabContext,
    "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelTrackingContext", FIELD(Items))

static Ref<Unit> FirstToArrive(const List<Ref<Unit>>& units) {
    Ref<Unit> first;
    for (const auto& unit : units)
        if (unit->LeftTime() && (!first || unit->LeftTime() < first->LeftTime())) first = unit;
    return first;
}

void ActionPanelTrackingItemContext::Set(States state) {
    static constexpr const char* Names[] = {
        "controls-actionPanel-tracking-order_FromSector", "controls-actionPanel-tracking-order_ToSector",
        "controls-actionPanel-tracking-order_Enemies", "controls-actionPanel-tracking-order_Supporters"};
    _state = state;
    Name.SetLocalizedValue(Names[static_cast<int32_t>(state)]);
    MarkAsDirty();
}

void ActionPanelTrackingItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Technologies().OnChanged);  // they raise the limits
}

/// Returns the marches of this row: leaving, returning, enemies or allied help.
List<Ref<Unit>> ActionPanelTrackingItemContext::GetUnits(const UserReadGuard& user) const {
    const auto units = user.Units().Get();
    switch (_state) {
    case States::FromSector:
        return units.Where((UnitIs::ThisUser || UnitIs::SupportedBy(user.Id())) && UnitIs::Outgoing);
    case States::ToSector: return units.Where(UnitIs::ThisUser && UnitIs::Incoming);
    case States::Enemies: return units.Where(UnitIs::Enemy && UnitIs::Moving);
    case States::Support: return units.Where(UnitIs::Ally && UnitIs::Incoming);
    }
    return units;
}

void ActionPanelTrackingItemContext::Refresh(const UserReadGuard& user) {
    const auto units = GetUnits(user);
    const auto first = FirstToArrive(units);
    March->Set(user, first);
    UnitOrder.Set(static_cast<int32_t>(first ? UnitHelper::GetShownOrder(*first) : UnitOrderId::None));
    ShowBadgesOf(user, units);
}

static String TextOf(int32_t count) { return count > 0 ? vantrel::ToString(count) : String(""); }

/// Shows how many marches of each kind are under way, and how many are allowed.
void ActionPanelTrackingItemContext::ShowBadgesOf(const UserReadGuard& user, const List<Ref<Unit>>& units) {
    const auto all = user.Units().Get();
    const auto own = UnitIs::ThisUser && UnitIs::Outgoing;
    String outgoing = "", reinforcement = "", intelligence = "", raids = "", caravans = "", missiles = "",
           monsters = "", returning = "";
    bool isShown = units.Count() > 0;
    if (_state == States::Support) {
        const auto supports = all.Count(UnitIs::Reinforcement && UnitIs::Moving && !UnitIs::ThisUser);
        const auto trades = all.Count(UnitIs::TradingPayload && UnitIs::Moving && !UnitIs::ThisUser);
        reinforcement = TextOf(supports);
        caravans = TextOf(trades);
        isShown = supports + trades > 0;
    } else if (_state == States::FromSector) {
        const auto limit = user.Technologies().GetMovingUnitCountLimit();
        constexpr int64_t DemoUser = 0;
        const auto attack = own && UnitIs::TroopsPayload && !UnitIs::InCooperativeAttack() && !UnitIs::Intelligence &&
                            !UnitIs::InBunker && !UnitIs::WithTarget(user.Id()) && !UnitIs::WithTarget(DemoUser);
        const auto strikes = all.Count(own && UnitIs::MissileStrike),
                   hunts = all.Count(own && UnitIs::TargetedToGeneralMonster);
        auto attacks = all.Count(attack) - strikes - hunts;
        if (limit.RaidLocationsCount) {
            // Returning troops count for the limit of raids, too.
            raids = FormatHelper::AmountWithin(all.Count(UnitIs::ThisUser && UnitIs::TroopsPayload && UnitIs::Moving &&
                                                         UnitIs::TargetedToRaidLocation),
                                               limit.RaidLocationsCount);
            attacks -= all.Count(attack && UnitIs::TargetedToRaidLocation);
        }
        const bool areAllSupport = attacks > 0 && !all.Any(attack && !UnitIs::Reinforcement);
        (areAllSupport ? reinforcement : outgoing) = FormatHelper::AmountWithin(attacks, limit.AttackCount);
        intelligence = FormatHelper::AmountWithin(all.Count(own && UnitIs::Intelligence), limit.ReconCount);
        caravans = FormatHelper::AmountWithin(
            all.Count(UnitIs::TradingPayload && UnitIs::ThisUser && UnitIs::Moving), limit.CaravansCount);
        if (Features()->Shop->TacticalUnitsEnabled) missiles = vantrel::ToString(strikes);
        if (GeneralsHelper::AreOpen(user))
            monsters = vantrel::ToString(hunts);
        isShown = true;
    } else {
        (_state == States::ToSector ? returning : outgoing) = TextOf(units.Count());
    }
    OutgoingBadgeText.Set(outgoing);
    ReinforcementBadgeText.Set(reinforcement);
    IntelligenceBadgeText.Set(intelligence);
    RaidLocationBadgeText.Set(raids);
    CaravansBadgeText.Set(caravans);
    MissileStrikeBadgeText.Set(missiles);
    MonsterAttackBadgeText.Set(monsters);
    ReturningBadgeText.Set(returning);
    ShowBadges.Set(isShown);
}

void ActionPanelTrackingItemContext::OnCommandCenterOpenClick() {
    if (March->ForegroundVisibility)
        AppViewModel::Forms()->Open(FormType::CommandCenter, New<CommandCenterState>(CommandCenterTab::MovingUnits));
}

void ActionPanelTrackingContext::Initialize(const UserReadGuard&) {
    using States = ActionPanelTrackingItemContext::States;
    Items->Set(List<States>{States::FromSector, States::ToSector, States::Enemies, States::Support});
}

void ActionPanelTrackingContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
}

Ref<BoostState> ActionPanelTrackingContext::GetNearest(const UserReadGuard& user) {
    const auto unit = FirstToArrive(user.Units().Get().Where(UnitIs::Moving));
    return unit ? BoostState::For(UserRef(user, unit)) : nullptr;
}

String ActionPanelTrackingContext::GetBadge(const UserReadGuard& user) {
    return TextOf(user.Units().Get().Count(UnitIs::Enemy && UnitIs::TroopsPayload && UnitIs::Incoming));
}

}
