#include "screens/scene/actionpanel/ActionPanelTracking.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/config/UnitLimits.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitMoveCommands.h"
#include "model/map/UnitReturnCommands.h"
#include "model/map/UnitStates.h"
#include "model/map/UnitWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/UserReadGuard.h"
#include "net/game/ServerTimeManager.h"
#include "screens/forms/BuildingStates.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/rules/ShieldHelper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/MapSettings.h"
#include "services/settings/features/ShopSettings.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelTrackingItemContext, RefreshableContext,
    "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelTrackingItemContext",
    FIELD(ActionType), FIELD(ActionText), FIELD(Name), FIELD(OutgoingBadgeText),
    FIELD(ReinforcementBadgeText), FIELD(IntelligenceBadgeText), FIELD(RaidLocationBadgeText), FIELD(CaravansBadgeText),
    FIELD(MissileStrikeBadgeText), FIELD(MonsterAttackBadgeText), FIELD(Job), FIELD(ShowBadges), METHOD(OnCommandCenterOpenClick), METHOD(OnActionClick))
VANTREL_TYPE(ActionPanelTrackingContext, BaseActionPanelTabContext,
    "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelTrackingContext", FIELD(Items))

/// Nothing is begun that the server would get too late.
static constexpr TimeSpan SafeEndTime = TimeSpan(3 * TimeSpan::TicksPerSecond);

static Ref<Unit> FirstToArrive(const List<Ref<Unit>>& units) {
    Ref<Unit> first;
    for (const auto& unit : units)
        if (unit->LeftTime() && (!first || unit->LeftTime() < first->LeftTime())) first = unit;
    return first;
}

static void SubscribeToUnits(const UserReadGuard& user, RefreshableContextSubscriber& subscriber) {
    subscriber.Enable(user.Units().OnUnitAdded);
    subscriber.Enable(user.Units().OnUnitRemoved);
    subscriber.Enable(user.Units().OnUnitStateChanged);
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
    SubscribeToUnits(user, Subscriber);
    Subscriber.EnableOnNormalized(user);
}

List<Ref<Unit>> ActionPanelTrackingItemContext::GetUnits(const UserReadGuard& user) const {
    const auto units = user.Units().Get();
    switch (_state) {
        case States::FromSector: return units.Where((UnitIs::ThisUser || UnitIs::SupportedBy(user.Id())) && UnitIs::Outgoing);
        case States::ToSector: return units.Where(UnitIs::ThisUser && UnitIs::Incoming);
        case States::Enemies: return units.Where(UnitIs::Enemy && UnitIs::Moving);
        case States::Support: return units.Where(UnitIs::Ally && UnitIs::Incoming);
    }
    return units;
}

void ActionPanelTrackingItemContext::Refresh(const UserReadGuard& user) {
    const auto units = GetUnits(user);
    const auto unit = FirstToArrive(units);
    _unit.Set(user, unit);
    ShowBadgesOf(user, units);
    Job->Set(user, unit ? BoostState::For(_unit) : nullptr);
    RefreshOnNormalized(user);
}

void ActionPanelTrackingItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& unit = _unit.Get(user);
    const auto action = unit ? GetAction(user, *unit) : ActionTypes::None;
    ActionType.Set(static_cast<int32_t>(action));
    static constexpr const char* Actions[] = {"", "actionPanel-cancel", "actionPanel-cancel", "actionPanel-shield"};
    if (action != ActionTypes::None) ActionText.SetLocalizedValue(Actions[ActionType]);
}

ActionPanelTrackingItemContext::ActionTypes ActionPanelTrackingItemContext::GetAction(const UserReadGuard& user, const Unit& unit) const {
    const auto& way = unit.StateMovingForward ? unit.StateMovingForward : unit.StateMovingBack;
    if (!way || way->Canceling) return ActionTypes::None;
    const auto left = way->ArrivalTime - AppModel::ServerTime().UtcNow();
    if (left <= SafeEndTime) return ActionTypes::None;
    if (unit.OwnerUserId != user.Id()) return ShieldHelper::CanUseFullShield(user, unit) ? ActionTypes::Shield : ActionTypes::None;
    if (!unit.StateMovingForward || !user.Units().IsCancelable(unit.UnitId)) return ActionTypes::None;
    const auto& rules = *AppModel::Settings().Features()->Unit;
    const bool isEarly = way->OriginalTravelTime - left < rules.CancelationPeriod;
    return isEarly && !(unit.TradingPayload && rules.TradingCancelationForItemOnly) ? ActionTypes::Cancel : ActionTypes::Back;
}

static String TextOf(int32_t count) { return count > 0 ? vantrel::ToString(count) : String(""); }

void ActionPanelTrackingItemContext::ShowBadgesOf(const UserReadGuard& user, const List<Ref<Unit>>& units) {
    const auto all = user.Units().Get();
    const auto own = UnitIs::ThisUser && UnitIs::Outgoing;
    String outgoing = "", reinforcement = "", intelligence = "", raids = "", caravans = "", missiles = "", monsters = "";
    bool isShown = units.Count() > 0;
    if (_state == States::Support) {
        const auto supports = all.Count(UnitIs::Reinforcement && UnitIs::Moving && !UnitIs::ThisUser);
        const auto trades = all.Count(UnitIs::TradingPayload && UnitIs::Moving && !UnitIs::ThisUser);
        reinforcement = TextOf(supports);
        caravans = TextOf(trades);
        isShown = supports + trades > 0;
    } else if (_state == States::FromSector) {
        const auto limit = user.Technologies().GetMovingUnitCountLimit();
        const auto attack = own && UnitIs::TroopsPayload && !UnitIs::InCooperativeAttack() && !UnitIs::Intelligence &&
                            !UnitIs::InBunker && !UnitIs::WithTarget(user.Id());
        const auto strikes = all.Count(own && UnitIs::MissileStrike), hunts = all.Count(own && UnitIs::TargetedToGeneralMonster);
        auto attacks = all.Count(attack) - strikes - hunts;
        if (limit->RaidLocationsCount >= 1) {
            const auto count = all.Count(attack && UnitIs::TargetedToRaidLocation);
            raids = Format("{0}/{1}", count, limit->RaidLocationsCount);
            attacks -= count;
        }
        outgoing = Format("{0}/{1}", attacks, limit->AttackCount);
        intelligence = Format("{0}/{1}", all.Count(own && UnitIs::Intelligence), limit->ReconCount);
        caravans = Format("{0}/{1}", all.Count(UnitIs::TradingPayload && UnitIs::ThisUser && UnitIs::Moving), limit->CaravansCount);
        if (AppModel::Settings().Features()->Shop->TacticalUnitsEnabled) missiles = vantrel::ToString(strikes);
        monsters = vantrel::ToString(hunts);
        isShown = true;
    } else {
        outgoing = TextOf(units.Count());
    }
    OutgoingBadgeText.Set(outgoing);
    ReinforcementBadgeText.Set(reinforcement);
    IntelligenceBadgeText.Set(intelligence);
    RaidLocationBadgeText.Set(raids);
    CaravansBadgeText.Set(caravans);
    MissileStrikeBadgeText.Set(missiles);
    MonsterAttackBadgeText.Set(monsters);
    ShowBadges.Set(isShown);
}

void ActionPanelTrackingItemContext::OnCommandCenterOpenClick() {
    if (!_unit.IsNull()) AppViewModel::Forms()->Open(FormType::CommandCenter, New<CommandCenterState>(CommandCenterTab::MovingUnits));
}

void ActionPanelTrackingItemContext::OnActionClick() {
    if (_unit.IsNull()) return;
    switch (ActionTypes{ActionType.Value()}) {
        case ActionTypes::None: return;
        case ActionTypes::Cancel: return CallBack();
        case ActionTypes::Back: return CallBackWithItem();
        case ActionTypes::Shield:
            if (const auto shields = BuyAndUseItemParamsBuilder::Build(EffectTypeId::UserFullProtection))
                AppViewModel::Popups()->Open(PopupType::BuyAndUseItemPopup, shields);
    }
}

void ActionPanelTrackingItemContext::CallBack() {
    const bool isTrade = _unit.Get(AppModel::ReadUserOrUseCurrent())->TradingPayload != nullptr;
    Ask(Localizer::Instance()->Localize(isTrade ? "controls-actionPanel-tracking-cancelTradingUnit"
                                                : "controls-actionPanel-tracking-cancelAlert-confirmation"),
        New<UnitCancelCmd>(_unit));
}

void ActionPanelTrackingItemContext::CallBackWithItem() {
    bool isTrade;
    std::optional<DateTime> deadline;
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto& unit = _unit.Get(user);
        if (!unit->StateMovingForward) return;
        isTrade = unit->TradingPayload != nullptr;
        deadline = unit->StateMovingForward->ArrivalTime - SafeEndTime;
    }
    const auto state = BuyAndUseItemParamsBuilder::Build(
        isTrade ? "controls-actionPanel-tracking-cancelTradingUnit" : "controls-actionPanel-tracking-cancelAlert",
        "popups-useItemConfirmationPopup-cancelUnitItemDescription", [](const auto& item) { return item.CancelUnitData != nullptr; },
        deadline);
    if (!state) return;
    state->Use = [self = Ref(this), unit = _unit](const auto& item) { self->Do(New<UnitCancelCmd>(unit, item->Id)); };
    AppViewModel::Popups()->Open(PopupType::BuyAndUseItemPopup, state);
}

void ActionPanelTrackingContext::Initialize(const UserReadGuard&) {
    using States = ActionPanelTrackingItemContext::States;
    Items->Set(List<States>{States::FromSector, States::ToSector, States::Enemies, States::Support});
}

void ActionPanelTrackingContext::Subscribe(const UserReadGuard& user) {
    SubscribeToUnits(user, Subscriber);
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
