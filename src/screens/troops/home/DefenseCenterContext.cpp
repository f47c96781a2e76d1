#include "screens/troops/home/DefenseCenterContext.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/BuyCommands.h"
#include "model/economy/DefenseCenterCommands.h"
#include "model/economy/DefenseCenterTechTypeInfo.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(ProtocolTechnologyItemContext, Context,
    FIELD(ProtocolName), FIELD(ProtocolDescription), FIELD(CurrentLevel), FIELD(MaximumLevel), FIELD(Price),
    FIELD(MaximumLevelReached), FIELD(CurrentDefenceAmount), FIELD(NextLevelDefenceAmount), METHOD(OnBuy))
VANTREL_TYPE(DefenseCenterBonusesTabContext, RefreshableContext,
    FIELD(TotalProtocolDefenceAmount), FIELD(ProtocolTechnologies))
VANTREL_TYPE(DefenseCenterTrapItemContext, RefreshableContext,
    FIELD(Type), FIELD(Name), FIELD(Power), FIELD(CountString), FIELD(TechnologyState), FIELD(IsLocked),
    FIELD(IsSelected), METHOD(OnClick), METHOD(OnGoToTechnologyClick))
VANTREL_TYPE(DefenseCenterTrapsBuyingContext, UnitInfoDefaultContext)
VANTREL_TYPE(DefenseCenterTrapsTabContext, RefreshableContext,
    FIELD(ScrollIndex), FIELD(BuyContext), FIELD(Traps), FIELD(IsTrapSelected))
VANTREL_TYPE(DefenseCenterQueuesTabContext, RefreshableContext, FIELD(Queue), FIELD(IsQueueEmpty))
VANTREL_TYPE(DefenseCenterContext, FormContextBase,
    FIELD(BuildingInfo), FIELD(Stats), FIELD(Bonuses), FIELD(Traps), FIELD(Queues), FIELD(Tabs), FIELD(IsBuilt),
    FIELD(BonusesEnabled), FIELD(TrapsEnabled), FIELD(OrdersCount))

static constexpr int32_t TrapsQueue = static_cast<int32_t>(TroopsGroupId::Traps);

/// Shows a protocol, which improves the defence of the base. Shows its current bonus, how much the next level adds, and
/// the price of the next level.
void ProtocolTechnologyItemContext::Set(const UserReadGuard& user, const Ref<const SceneObjectType>& technology) {
    const auto& info = *technology->DefenseCenterTechInfo;
    const auto learned = user.DefenseCenter().GetLearnedTechnology(technology->Id);
    const int32_t level = learned ? learned->Level() : 0;
    const auto getPoints = [&](int32_t atLevel) {
        const auto levelInfo = info.GetLevelInfo(atLevel);
        return levelInfo ? levelInfo->SectorDefenceBonus.value_or(0) : 0;
    };
    const auto toPercent = [](double points) { return DefenseCenterWrapper::ConvertDefenceBonusToPercentage(points); };
    _technologyId = technology->Id;
    ProtocolName.Set(LocalizedText::TextOf(technology->Name));
    ProtocolDescription.Set(LocalizedText::TextOf(technology->Description));
    CurrentLevel.Set(level);
    MaximumLevel.Set(info.LevelsCount());
    MaximumLevelReached.Set(level >= info.LevelsCount());
    CurrentDefenceAmount.Set(toPercent(getPoints(level)));
    NextLevelDefenceAmount.Set(toPercent(getPoints(level + 1) - getPoints(level)));
    const auto sale = technology->SaleableInfo ? technology->SaleableInfo->GetLevelInfo(level + 1) : nullptr;
    Price->SetPrice(sale ? sale->Price : nullptr);
}

void ProtocolTechnologyItemContext::OnBuy() {
    if (MaximumLevelReached) return;
    Buy(Price->Resources() ? Price->Resources()->Clone() : New<Resources>(),
        New<BuyDefenseCenterTechCmd>(_technologyId, CurrentLevel + 1));
}

void DefenseCenterBonusesTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.DefenseCenter().OnChanged);
}

void DefenseCenterBonusesTabContext::Refresh(const UserReadGuard& user) {
    const auto& center = user.DefenseCenter();
    TotalProtocolDefenceAmount.Set(center.ConvertDefenceBonusToPercentage(center.GetDefenseCenterBonus()));
    ProtocolTechnologies->Set(user, center.GetDefenseCenterTechTypes());
}

void DefenseCenterTrapItemContext::Set(const State& state) {
    _trap = state.Sot;
    _onClick = state.OnClickCallback;
    Type.Set(_trap->Id);
    Name.Set(LocalizedText::TextOf(_trap->Name));
    MarkAsDirtyAndResubscribe();
}

void DefenseCenterTrapItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Technologies().OnChanged);
}

static int64_t CountOf(const UserReadGuard& user, int32_t trapTypeId) {
    const auto& traps = user.Troops().GetTraps();
    return traps ? traps->CountByType.GetValueOrDefault(trapTypeId) : 0;
}

/// The technology that unlocks the second generation of traps.
static constexpr auto MarkTwo = static_cast<int32_t>(TechnologyTypeId::TechOpenTrapsMark2);

/// Returns true if this trap belongs to the second generation, which requires a technology.
static bool IsMarkTwo(const SceneObjectType& trap) {
    const auto& required = trap.SaleableInfo ? trap.SaleableInfo->RequiredObjects : nullptr;
    return required && required.Any([](const auto& object) { return object->TypeId == MarkTwo; });
}

/// Shows a type of trap: its power, the number of traps with its limit, and whether technologies can still improve it.
/// Traps of the second generation are locked until the player has researched the technology `MarkTwo`.
void DefenseCenterTrapItemContext::Refresh(const UserReadGuard& user) {
    constexpr int32_t FirstLevel = 1;
    Power.Set(static_cast<int32_t>(user.Troops().GetTrapPower(*_trap)));
    CountString.SetFormat("{0}/{1}", CountOf(user, _trap->Id), user.Troops().GetTroopsLimit(_trap->Id));
    const auto& technologies = user.Technologies();
    IsLocked.Set(IsMarkTwo(*_trap) && !technologies.HasActiveTechnology(MarkTwo, FirstLevel));
    const auto data = StaticData::Current();
    const List improvements{data->GetTrapPowerTech(_trap->Id), data->GetTrapMaxCountTech(_trap->Id),
                            data->GetTrapConstructionSpeedTech(_trap->Id)};
    const bool areAllResearched = improvements.All([&](const Ref<const SceneObjectType>& type) {
        return !type || technologies.HasActiveTechnology(type->Id, type->TechnologyInfo->LevelsCount());
    });
    if (IsLocked)
        TechnologyState.SetLocalizedValue("forms-defenseDepot-trapsTab-trapItem-technologyNeedMK2");
    else
        TechnologyState.SetLocalizedValue(areAllResearched
                                              ? "forms-defenseDepot-trapsTab-trapItem-technologyMaxLevel"
                                              : "forms-defenseDepot-trapsTab-trapItem-technologyCanBeGraded");
}

void DefenseCenterTrapItemContext::OnClick() {
    if (IsLocked) return OnGoToTechnologyClick();
    _onClick.SafeInvoke(Type);
}

/// Opens the list of technologies at the one that unlocks this trap. If the trap is already unlocked, scrolls to the
/// technology that makes it stronger.
void DefenseCenterTrapItemContext::OnGoToTechnologyClick() {
    const auto state = New<ScientificCenterState>(ScientificCenterTab::TechTree3);
    const auto powerTechnology = StaticData::Current()->GetTrapPowerTech(Type);
    if (IsLocked)
        state->WantedTechnologyId = MarkTwo;
    else if (powerTechnology)
        state->WantedTechnologyId = powerTechnology->Id;
    AppViewModel::Forms()->Open(state);
}

/// Returns how many traps of this type the player can order now. The base can have a limited number of traps, and
/// ordered traps count toward this limit. The queue can have a limit, too.
int32_t DefenseCenterTrapsBuyingContext::GetMaxQuantity(const UserReadGuard& user) const {
    const int32_t typeId = CurrentUnitType()->Id;
    // Count the ordered traps that aren't in the base yet. Normally, a trap is in the base as soon as it is built, so
    // only the pending traps are missing. If the player must claim built traps, the unclaimed ones are missing, too.
    const bool mustClaimTraps = TroopsFactoryWrapper::MustClaimTroops();
    int64_t missingCount = 0;
    for (const auto& order : user.Troops().Factory().GetAllOrders(TrapsQueue))
        if (order->TypeId == typeId) missingCount += mustClaimTraps ? order->TotalCount : order->PendingCount;
    int64_t maxQuantity = user.Troops().GetTroopsLimit(typeId) - CountOf(user, typeId) - missingCount;
    const auto queue = GetQueue(user, *CurrentUnitType());
    if (queue.CountLimit > 0) maxQuantity = std::min(maxQuantity, queue.Free());
    return static_cast<int32_t>(std::max<int64_t>(maxQuantity, 0));
}

int32_t DefenseCenterTrapsBuyingContext::GetDefaultQuantity(const UserReadGuard& user) const {
    return std::max(GetMaxQuantity(user), 1);
}

/// When the player orders traps, opens the tab with the queue.
void DefenseCenterTrapsBuyingContext::Follow(BuyCmd& order) const {
    order.Follow(CmdEvent::Starting, [self = Ref(this)] {
        self->Ordered.Raise();
        AppViewModel::Forms()->Open(New<DefenseCenterState>(DefenseCenterTab::Queues));
    });
}

/// Lists all types of traps. If `ScrollTo` was called before, scrolls to the requested type.
void DefenseCenterTrapsTabContext::Initialize(const UserReadGuard&) {
    const auto traps =
        StaticData::Current()
            ->SceneObjectTypes.Where([](const auto& type) { return type->IsTroop() && type->TroopsInfo->IsTrap(); })
            .OrderBy(&SceneObjectType::Id);
    Traps->Set(traps.Select([this](const auto& type) {
        return DefenseCenterTrapItemContext::State{type, _onTrapItemClick};
    }));
    if (_requestedTypeId) ScrollTo(_requestedTypeId);
    // Close the panel for buying traps after an order. Otherwise it would still be open when the player returns from
    // the queue.
    BuyContext->Ordered.Subscribe({this, &DefenseCenterTrapsTabContext::Deselect});
}

/// Scrolls to this type of trap. If the list isn't filled yet, `Initialize` does this later.
void DefenseCenterTrapsTabContext::ScrollTo(int32_t trapTypeId) {
    _requestedTypeId = trapTypeId;
    // The list scrolls only when the value changes, so set another value first. Otherwise it wouldn't scroll again
    // after the player has scrolled away.
    constexpr int32_t NoIndex = -1;
    ScrollIndex.Set(NoIndex);
    for (int32_t i = 0; i < Traps->Count(); ++i)
        if ((*Traps)[i]->Type == trapTypeId) ScrollIndex.Set(i);
}

/// Selects the trap and shows its price. A second tap on the same trap clears the selection.
void DefenseCenterTrapsTabContext::OnTrapItemClick(int32_t trapTypeId) {
    constexpr int32_t NoTrap = 0;
    const bool isAlreadySelected = Traps->GetContexts().Any([&](const Ref<Context>& trap) {
        const auto& item = static_cast<const DefenseCenterTrapItemContext&>(*trap);
        return item.IsSelected && item.Type == trapTypeId;
    });
    Select(isAlreadySelected ? NoTrap : trapTypeId);
}

void DefenseCenterTrapsTabContext::Select(int32_t trapTypeId) {
    for (int32_t i = 0; i < Traps->Count(); ++i) (*Traps)[i]->IsSelected.Set((*Traps)[i]->Type == trapTypeId);
    IsTrapSelected.Set(trapTypeId != 0);
    BuyContext->Set(IsTrapSelected ? StaticData::GetObjectType(trapTypeId) : nullptr);
}

void DefenseCenterQueuesTabContext::Initialize(const UserReadGuard&) {
    Queue->Set({TroopsGroupId::Traps, "forms-unitShop-queueTab-trapsBlock"});
}
void DefenseCenterQueuesTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
}
void DefenseCenterQueuesTabContext::Refresh(const UserReadGuard& user) {
    IsQueueEmpty.Set(!user.Troops().Factory().GetCurrentOrder(TrapsQueue));
}

DefenseCenterContext::DefenseCenterContext()
    : Stats(DefenseCenterStatsTabContext::Links{Action<>(this, &DefenseCenterContext::OpenBonusesTab),
                                                Action<int32_t>(this, &DefenseCenterContext::OpenTrapsTab)}) {
    Tabs->InitWithTabs({BuildingInfo, Stats, Bonuses, Traps, Queues});
    Tabs->OnTabIndexChange.Subscribe(_onTabChanged);
}

void DefenseCenterContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-defenseDepot-headerTitle");
}

/// Also passes the building to its tab. This isn't done in `Initialize`, because a player without a defence centre can
/// build it on another screen and come back.
void DefenseCenterContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Sector().OnBuildingFinished);
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
    if (IsBuilt) return;  // the tab already shows the finished building
    constexpr int32_t TypeId = BuildingTypeId::BuildingIdDefenseCenter;
    if (const auto building = user.Sector().GetBuildingByType(TypeId))
        BuildingInfo->Set(UserRef(user, building));
    else
        BuildingInfo->Set(UserRef(user, user.Buying().GetBuyingObject(StaticData::GetObjectType(TypeId))),
                          user.Sector().GetTargetSlot(TypeId));
}

void DefenseCenterContext::Refresh(const UserReadGuard& user) {
    const auto building = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdDefenseCenter);
    IsBuilt.Set(building && building->IsBuilt());
    BonusesEnabled.Set(Features()->DefenseCenter->Enabled);
    TrapsEnabled.Set(Features()->Unit->SectorTrapsEnabled);
    OrdersCount.Set(user.Troops().Factory().GetAllOrders(TrapsQueue).Count());
    Tabs->SetTab(NotEmptyState()->TabToOpen);
}

void DefenseCenterContext::OpenTrapsTab(int32_t trapTypeId) {
    Tabs->SetTab(DefenseCenterTab::Traps);
    Traps->ScrollTo(trapTypeId);
}

}
