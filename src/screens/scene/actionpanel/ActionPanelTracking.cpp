#include "screens/scene/actionpanel/ActionPanelTracking.h"

#include "base/Number.h"
#include "base/Register.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitLimits.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/forms/BuildingStates.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/troops/UnitHelper.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelTrackingItemContext, RefreshableContext,
    FIELD(Name), FIELD(OutgoingBadgeText), FIELD(ReinforcementBadgeText), FIELD(IntelligenceBadgeText),
    FIELD(RaidLocationBadgeText), FIELD(CaravansBadgeText), FIELD(MissileStrikeBadgeText),
    FIELD(MonsterAttackBadgeText), FIELD(ReturningBadgeText), FIELD(March), FIELD(MarchCount), FIELD(UnitOrder),
    FIELD(ShowBadges), METHOD(OnCommandCenterOpenClick))
VANTREL_TYPE(ActionPanelTrackingContext, BaseActionPanelTabContext,
    FIELD(Items), FIELD(IsThreat), FIELD(IsAlarming), FIELD(HidesTime))

/// Selects the marches that this row shows, for example those of enemies.
void ActionPanelTrackingItemContext::Set(States state) {
    // The names have the same order as the values of `States`.
    static constexpr const char* Names[] = {
        "controls-actionPanel-tracking-order_FromSector", "controls-actionPanel-tracking-order_ToSector",
        "controls-actionPanel-tracking-order_Enemies", "controls-actionPanel-tracking-order_Supporters"};
    _state = state;
    Name.SetLocalizedValue(Names[static_cast<int32_t>(state)]);
    MarkAsDirty();
}

void ActionPanelTrackingItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Technologies().OnChanged);  // technologies allow more marches
}

/// Returns the marches of this row: those that leave the player's base, those that return, those of enemies, or the
/// help that allies send.
List<Ref<Unit>> ActionPanelTrackingItemContext::GetUnits(const UserReadGuard& user) const {
    const auto units = user.Units().Get();
    switch (_state) {
    case States::FromSector:
        // A joint attack is one march that belongs to its leader. Also include joint attacks of other leaders if this
        // player has troops in them.
        return units.Where((UnitIs::ThisUser || UnitIs::SupportedBy(user.Id())) && UnitIs::Outgoing);
    case States::ToSector: return units.Where(UnitIs::ThisUser && UnitIs::Incoming);
    case States::Enemies: return units.Where(UnitIs::Enemy && UnitIs::Moving);
    case States::Support: return units.Where(UnitIs::Ally && UnitIs::Incoming);
    }
    return units;
}

void ActionPanelTrackingItemContext::Refresh(const UserReadGuard& user) {
    const auto units = GetUnits(user);
    const auto first = UnitHelper::FindNextArrival(units);
    March->Set(user, first);
    MarchCount.Set(units.Count());
    UnitOrder.Set(first ? UnitHelper::GetShownOrder(*first) : UnitOrderId::None);
    ShowBadgesOf(user, units);
}

static String TextOf(int32_t count) { return count > 0 ? vantrel::ToString(count) : String(""); }

namespace {

/// The texts of a row's badges. Each badge has its own symbol. Badges without a text are hidden.
struct Badges {
    String Outgoing = "", Reinforcement = "", Intelligence = "", Raids = "", Caravans = "", Missiles = "",
           Monsters = "", Returning = "";
    bool AreShown = false;
};

}

/// Returns how many reinforcements and caravans of other players are under way.
static Badges CountHelp(const List<Ref<Unit>>& units) {
    const auto reinforcements = units.Count(UnitIs::Reinforcement && UnitIs::Moving && !UnitIs::ThisUser);
    const auto caravans = units.Count(UnitIs::TradingPayload && UnitIs::Moving && !UnitIs::ThisUser);
    Badges badges;
    badges.Reinforcement = TextOf(reinforcements);
    badges.Caravans = TextOf(caravans);
    badges.AreShown = reinforcements + caravans > 0;
    return badges;
}

/// Returns the badges of the marches that the player has sent. Each badge shows how many marches of one kind are under
/// way, and how many are allowed at the same time.
static Badges CountSentMarches(const UserReadGuard& user, const List<Ref<Unit>>& units) {
    const auto limit = user.Technologies().GetMovingUnitCountLimit();
    const auto own = UnitIs::ThisUser && UnitIs::Outgoing;
    // One badge is for all marches that count for the limit `AttackCount`. `MayCountAsAttack` also includes missile
    // strikes, attacks on monsters and raids. These have badges of their own, so subtract them.
    const auto isLimited = own && UnitIs::MayCountAsAttack;
    const auto missileStrikes = units.Count(own && UnitIs::MissileStrike),
               monsterAttacks = units.Count(own && UnitIs::TargetedToGeneralMonster);
    auto attackCount = units.Count(isLimited) - missileStrikes - monsterAttacks;
    Badges badges;
    if (limit.RaidLocationsCount) {
        // Troops that return from a raid still count for the limit of raids.
        badges.Raids = FormatHelper::AmountWithin(units.Count(UnitIs::ThisUser && UnitIs::TroopsPayload &&
                                                              UnitIs::Moving && UnitIs::TargetedToRaidLocation),
                                                  limit.RaidLocationsCount);
        attackCount -= units.Count(isLimited && UnitIs::TargetedToRaidLocation);
    }
    // Reinforcements count for `AttackCount`, too. If the player has sent nothing else, show the number in the badge
    // with the symbol for reinforcements instead of the symbol for attacks.
    const bool areAllReinforcements = attackCount > 0 && !units.Any(isLimited && !UnitIs::Reinforcement);
    auto& attackBadge = areAllReinforcements ? badges.Reinforcement : badges.Outgoing;
    attackBadge = FormatHelper::AmountWithin(attackCount, limit.AttackCount);
    badges.Intelligence = FormatHelper::AmountWithin(units.Count(own && UnitIs::Intelligence), limit.ReconCount);
    badges.Caravans = FormatHelper::AmountWithin(
        units.Count(UnitIs::TradingPayload && UnitIs::ThisUser && UnitIs::Moving), limit.CaravansCount);
    if (Features()->Shop->TacticalUnitsEnabled) badges.Missiles = vantrel::ToString(missileStrikes);
    if (GeneralsHelper::AreOpen(user)) badges.Monsters = vantrel::ToString(monsterAttacks);
    badges.AreShown = true;
    return badges;
}

/// Shows the badges of this row. The rows for returning marches and for enemies have one badge with the number of
/// marches (`rowUnits`). The other rows have one badge for each kind of march.
void ActionPanelTrackingItemContext::ShowBadgesOf(const UserReadGuard& user, const List<Ref<Unit>>& rowUnits) {
    const auto getBadges = [&]() -> Badges {
        const int32_t count = rowUnits.Count();
        switch (_state) {
        case States::Support: return CountHelp(user.Units().Get());
        case States::FromSector: return CountSentMarches(user, user.Units().Get());
        case States::ToSector: return {.Returning = TextOf(count), .AreShown = count > 0};
        case States::Enemies: return {.Outgoing = TextOf(count), .AreShown = count > 0};  // the badge for attacks
        }
        return {};
    };
    const auto badges = getBadges();
    OutgoingBadgeText.Set(badges.Outgoing);
    ReinforcementBadgeText.Set(badges.Reinforcement);
    IntelligenceBadgeText.Set(badges.Intelligence);
    RaidLocationBadgeText.Set(badges.Raids);
    CaravansBadgeText.Set(badges.Caravans);
    MissileStrikeBadgeText.Set(badges.Missiles);
    MonsterAttackBadgeText.Set(badges.Monsters);
    ReturningBadgeText.Set(badges.Returning);
    ShowBadges.Set(badges.AreShown);
}

void ActionPanelTrackingItemContext::OnCommandCenterOpenClick() {
    if (March->ForegroundVisibility)
        AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::MovingUnits));
}

void ActionPanelTrackingContext::Initialize(const UserReadGuard&) {
    using States = ActionPanelTrackingItemContext::States;
    Items->Set(List<States>{States::FromSector, States::ToSector, States::Enemies, States::Support});
}

void ActionPanelTrackingContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);  // a shield can end the threat
    Subscriber.EnableOnNormalized(user);                // to show the next march as soon as one has arrived
}

/// Returns the march that arrives next, or null if none is moving.
static Ref<Unit> GetNextMarch(const UserReadGuard& user) {
    return UnitHelper::FindNextArrival(user.Units().Get().Where(UnitIs::Moving));
}

void ActionPanelTrackingContext::Refresh(const UserReadGuard& user) {
    BaseActionPanelTabContext::Refresh(user);
    const auto unit = GetNextMarch(user);
    IsThreat.Set(unit && UnitHelper::IsThreat(user, unit));
}

Ref<BoostState> ActionPanelTrackingContext::GetNearest(const UserReadGuard& user) {
    const auto unit = GetNextMarch(user);
    return unit ? BoostState::For(UserRef(user, unit)) : nullptr;
}

String ActionPanelTrackingContext::GetBadge(const UserReadGuard& user) {
    return TextOf(user.Units().Get().Count(UnitIs::Enemy && UnitIs::TroopsPayload && UnitIs::Incoming));
}

}
