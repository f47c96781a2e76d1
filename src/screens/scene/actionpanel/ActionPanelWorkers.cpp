#include "screens/scene/actionpanel/ActionPanelWorkers.h"

#include "base/Optional.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSlotData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResearcherWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/player/WorkerWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/externalbuildings/ExternalBuildingsHelper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

#define WORKER_MEMBERS                                                                                             \
    FIELD(HireText), FIELD(AdditionalHireText), FIELD(State), FIELD(IsForHire), FIELD(NextWorkerLabel),            \
        FIELD(AdditionalWorkerLeftTime), FIELD(IsUpgraded), FIELD(IsAdditionalWorkerAvailable), FIELD(CanUpgrade), \
        METHOD(BuyOrdinaryWorker), METHOD(BuyAdditionalWorker), METHOD(OnUpgradeWorker), METHOD(OnImageClick)
VANTREL_TYPE(BaseActionPanelWorkerItemContext, ActionPanelBaseItemContext, WORKER_MEMBERS)
VANTREL_TYPE(ActionPanelBuildItemContext, BaseActionPanelWorkerItemContext)
VANTREL_TYPE(ActionPanelResearchItemContext, BaseActionPanelWorkerItemContext)
VANTREL_TYPE(ActionPanelBuildContext, BaseActionPanelTabContext, FIELD(Items), FIELD(ExternalBuilders))
VANTREL_TYPE(ActionPanelResearchContext, BaseActionPanelTabContext, FIELD(Items))

/// Returns the name of a building or technology. Also shows its level if it isn't new, for example "Barracks (3 of
/// 10)".
static String NameOf(const SceneObject& item) {
    const auto name = LocalizedText::TextOf(item.Type()->Name);
    if (item.Level() < 1) return name;
    return Localized("controls-actionPanel-developingItem-name", name, item.Level(), item.MaxLevel());
}

// The rows of the workers.

void BaseActionPanelWorkerItemContext::Set(int32_t workerIndex) {
    if (WorkerIndex == workerIndex) return;
    ItemRef.Reset();
    WorkerIndex.Set(workerIndex);
    MarkAsDirty();
}

Ref<WorkerInfo> BaseActionPanelWorkerItemContext::GetWorker(const UserReadGuard& user, int32_t index) const {
    const auto& workers = ConstructionWorkerHelper::WorkersOf(user, WorkerType()).Workers();
    return index >= 0 && index < workers.Count() ? workers[index] : nullptr;
}

Ref<SceneObject> BaseActionPanelWorkerItemContext::FindItem(const UserReadGuard& user) {
    const auto worker = GetWorker(user, WorkerIndex);
    return worker ? worker->SceneObject : nullptr;
}

/// Returns whether the worker of this row is free, is busy, can be hired, or isn't available yet. `worker` is null if
/// the player can't have so many workers.
BaseActionPanelWorkerItemContext::States BaseActionPanelWorkerItemContext::StateOf(
    const UserReadGuard& user, const Ref<WorkerInfo>& worker) const {
    if (!worker) return States::Unavailable;
    if (worker->State != WorkerState::Disabled)
        return worker->State == WorkerState::Ready ? States::Ready : States::Busy;
    // The worker isn't hired yet. Workers are hired in the order of the rows, so the worker of the previous row comes
    // first.
    const auto isHired = [&](int32_t index) {
        const auto each = GetWorker(user, index);
        return each && each->State != WorkerState::Disabled;
    };
    // `Price` is the price of a permanent worker. It is null if only a temporary worker can be hired, and empty if the
    // permanent worker isn't for sale.
    const bool isPermanentForSale = worker->Price && !worker->Price->IsEmpty();
    if (isHired(WorkerIndex - 1)) {
        const bool isForSale =
            worker->Price ? isPermanentForSale : ConstructionWorkerHelper::HasAdditionalWorker(user, WorkerType());
        return isForSale ? States::ReadyForWorker : States::Unavailable;
    }
    // The previous row can hire a worker now, and this row comes next. For builders, it asks the player to hire the
    // worker of the previous row first (`Next`).
    const bool isNextBuilder =
        isPermanentForSale && WorkerType() == WorkerTypes::BuildWorker && isHired(WorkerIndex - 2);
    return isNextBuilder ? States::Next : States::Unavailable;
}

void BaseActionPanelWorkerItemContext::Subscribe(const UserReadGuard& user) {
    ActionPanelBaseItemContext::Subscribe(user);
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(ConstructionWorkerHelper::WorkersOf(user, WorkerType()).OnChanged);
    ConstructionWorkerHelper::FollowOffers(user, Subscriber);
}

/// Sets the labels of the buttons for hiring a worker, for example "Hire: 500 gold". The first button hires a permanent
/// builder if one is for sale. Then a second button hires a temporary builder instead. Other workers are always
/// temporary, so the first button hires a temporary one. `worker` can be null.
void BaseActionPanelWorkerItemContext::ShowHireButtons(const UserReadGuard& user, const Ref<WorkerInfo>& worker) {
    const bool isPermanentOffered = State == States::ReadyForWorker && worker->Price;
    IsAdditionalWorkerAvailable.Set(isPermanentOffered && WorkerType() == WorkerTypes::BuildWorker &&
                                    ConstructionWorkerHelper::HasAdditionalWorker(user, WorkerType()));
    if (isPermanentOffered && !worker->Price->IsEmpty())
        HireText.Set(Localized("actionPanel-hireFor", worker->Price->GetAny()));
    else
        HireText.Set(
            ConstructionWorkerHelper::GetHireText(user, WorkerType(), "actionPanel-hireFor", "actionPanel-hire"));
    AdditionalHireText.Set(ConstructionWorkerHelper::GetHireText(user, WorkerType(), "actionPanel-hireForAWhileFor",
                                                                 "actionPanel-hireForAWhile"));
}

/// Shows what the worker of this row builds or researches. If the worker isn't hired yet, shows the buttons for hiring.
void BaseActionPanelWorkerItemContext::Refresh(const UserReadGuard& user) {
    const auto worker = GetWorker(user, WorkerIndex);
    const auto state = StateOf(user, worker);
    State.Set(state);
    IsForHire.Set(state == States::ReadyForWorker || state == States::Next);
    const int32_t previousWorkerNumber = WorkerIndex;  // the indexes start at 0, but the player sees numbers from 1
    NextWorkerLabel.SetLocalizedValue("forms-buildingShop-workers_nextWorker", previousWorkerNumber);
    // Only permanent workers have a `Price`. So a worker who isn't hired yet and has no price is a temporary one.
    IsAdditionalWorker.Set(worker &&
                           (worker->IsTemporary() || (worker->State == WorkerState::Disabled && !worker->Price)));
    IsUpgraded.Set(worker && worker->IsUpgraded);
    CanUpgrade.Set(WorkerType() == WorkerTypes::BuildWorker &&
                   ConstructionWorkerHelper::GetUpgradableWorker(user) == WorkerIndex);
    ShowHireButtons(user, worker);
    ActionPanelBaseItemContext::Refresh(user);
    if (const auto& item = ItemRef.Get(user)) {
        Name.Set(NameOf(*item));
    } else {
        Name.Set(GetWorkerName());
    }
    RefreshOnNormalized(user);
}

/// Updates the time until a temporary worker (`Additional`) leaves. Permanent workers (`Regular`) show no time.
void BaseActionPanelWorkerItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    // Permanent workers have the first rows. Temporary workers follow in the order in which they leave.
    const auto& workers = ConstructionWorkerHelper::WorkersOf(user, WorkerType());
    const auto leavingTimes = workers.GetAdditional();
    const int32_t temporaryIndex = WorkerIndex - workers.GetRegular();
    String remainingTime = "";
    if (temporaryIndex >= 0 && temporaryIndex < leavingTimes.Count())
        remainingTime = FormatHelper::GetDateTimeString(leavingTimes[temporaryIndex] - user.Normalization().Time(),
                                                        DateFormatModes::Short);
    AdditionalWorkerLeftTime.Set(remainingTime);
}

String ActionPanelBuildItemContext::GetWorkerName() const {
    if (IsUpgraded) return Localized("forms-buildingShop-workers_universalWorkerName");
    return IsAdditionalWorker ? Localized("forms-buildingShop-workers_extraWorkerName")
                              : Localized("forms-buildingShop-workers_workerName", WorkerIndex + 1);
}

/// Opens the building on which the worker works. If the worker is free, opens the shop for a new building on the first
/// free slot, or does nothing if all slots are taken.
void ActionPanelBuildItemContext::OnImageClick() {
    if (State == States::Busy) return FormManagerExtensions::OpenBuilding(ItemRef);
    if (State != States::Ready) return;
    // An upgraded worker can also build in the future city. If the player is looking at that city, find a free slot
    // there.
    const bool isFuture = IsUpgraded && MainSceneManager::Scene()->FutureSectorActive();
    const auto kind = isFuture ? SlotKindId::FutureStandard : SlotKindId::Standard;
    const auto state = New<BuildingShopState>();
    const auto user = AppModel::ReadUser();
    const auto slot = StaticData::Current()->SlotData->Slots.FirstOrDefault(
        [&](const auto& each) { return each->KindId == kind && !user.Sector().GetBuildingOnSlot(each->Id); });
    if (!slot) return;
    state->SlotId = slot->Id;
    AppViewModel::Forms()->Open(state);
}

String ActionPanelResearchItemContext::GetWorkerName() const {
    return IsAdditionalWorker ? Localized("forms-buildingShop-workers_extraResearcherName")
                              : Localized("forms-buildingShop-workers_researcherName", WorkerIndex + 1);
}

/// Opens the technology on which the researcher works. If the researcher is free, opens the list of technologies.
void ActionPanelResearchItemContext::OnImageClick() {
    // After the research, the player returns to the base or the map.
    if (State == States::Busy)
        AppViewModel::Forms()->Open(New<TechInfoState>(ItemRef, /*openPreviousAfterResearch=*/false));
    else if (State == States::Ready)
        AppViewModel::Forms()->Open(New<ScientificCenterState>(ScientificCenterTab::TechTree1));
}

// The tabs with the workers.

/// Returns the number of busy workers and the number of all hired workers, for example "1/2". `workers` doesn't contain
/// the builder of outposts. To count this builder too, set `others` to 1, and `busyOthers` to 1 if the builder is busy.
static String BadgeOf(const BaseWorkerWrapper& workers, int32_t busyOthers = 0, int32_t others = 0) {
    const auto hired =
        workers.Workers().Count([](const auto& worker) { return worker->State != WorkerState::Disabled; });
    return Format("{0}/{1}", workers.BusyWorkersCount() + busyOthers, hired + others);
}

static bool AreOutpostsEnabled() { return Features()->ExternalSlots->BuildingsEnabled(); }

void ActionPanelBuildContext::Initialize(const UserReadGuard& user) {
    Items->Set(ConstructionWorkerHelper::GetPlaces(user, WorkerTypes::BuildWorker));
    if (AreOutpostsEnabled()) ExternalBuilders->Set(List{0});
}

/// Refreshes the tab when the work in the base changes. If the server has turned outposts on, also refreshes the tab
/// when an outpost changes or the player reaches a new level.
void ActionPanelBuildContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Workers().OnChanged);
    Subscriber.Enable(user.Sector().OnBuildingsAdded);
    Subscriber.Enable(user.Sector().OnBuildingsRemoved);
    Subscriber.Enable(user.Sector().OnBuildingFinished);
    Subscriber.Enable(user.Sector().OnBuildingUpgradeStarted);
    if (!AreOutpostsEnabled()) return;
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
}

/// Returns the construction that ends next, in the base or at an outpost. Returns null if nothing is being built.
Ref<BoostState> ActionPanelBuildContext::GetNearest(const UserReadGuard& user) {
    const auto inSector = JobOf(user, NearestOf(user.Workers()));
    const auto building = AreOutpostsEnabled() ? ExternalBuildingsHelper::FindBuildingInProgress(user) : nullptr;
    if (!building) return inSector;
    const auto outside = BoostState::ForExternalBuilding(building->Id);
    return inSector && Known(inSector->GetLeftTime(user)) < outside->GetLeftTime(user) ? inSector : outside;
}

/// Returns true if the badge of the tab also counts the builder of outposts. Players without an outpost don't know this
/// builder. If the badge counted this builder as free, they would look for a free builder in the base.
static bool HasOutpostBuilder(const UserReadGuard& user) {
    return AreOutpostsEnabled() && user.ExternalBuildings().GetAllBuildings().Count() > 0;
}

String ActionPanelBuildContext::GetBadge(const UserReadGuard& user) {
    if (!HasOutpostBuilder(user)) return BadgeOf(user.Workers());
    constexpr int32_t OutpostBuilders = 1;
    const int32_t busyOutpostBuilders = ExternalBuildingsHelper::FindBuildingInProgress(user) ? 1 : 0;
    return BadgeOf(user.Workers(), busyOutpostBuilders, OutpostBuilders);
}

/// Returns true if a hired worker has nothing to do.
static bool IsAnyReady(const BaseWorkerWrapper& workers) {
    return workers.Workers().Any([](const auto& worker) { return worker->State == WorkerState::Ready; });
}

/// Ignores the builder of outposts, who can't work in the base.
bool ActionPanelBuildContext::HasAnyoneFree(const UserReadGuard& user) const { return IsAnyReady(user.Workers()); }

void ActionPanelResearchContext::Initialize(const UserReadGuard& user) {
    Items->Set(ConstructionWorkerHelper::GetPlaces(user, WorkerTypes::ResearchWorker));
}

void ActionPanelResearchContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Researchers().OnChanged);
    Subscriber.Enable(user.Technologies().OnChanged);
}

Ref<BoostState> ActionPanelResearchContext::GetNearest(const UserReadGuard& user) {
    return JobOf(user, NearestOf(user.Researchers()));
}

String ActionPanelResearchContext::GetBadge(const UserReadGuard& user) { return BadgeOf(user.Researchers()); }

bool ActionPanelResearchContext::HasAnyoneFree(const UserReadGuard& user) const {
    return IsAnyReady(user.Researchers());
}

}
