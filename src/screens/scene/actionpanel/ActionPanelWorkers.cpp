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
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

#define WORKER_MEMBERS                                                                                                 \
    FIELD(HireText), FIELD(AdditionalHireText), FIELD(State), FIELD(NextWorkerLabel), FIELD(AdditionalWorkerLeftTime), \
        FIELD(IsUpgraded), FIELD(IsAdditionalWorkerAvailable), FIELD(CanUpgrade), METHOD(BuyOrdinaryWorker),           \
        METHOD(BuyAdditionalWorker), METHOD(OnUpgradeWorker), METHOD(OnImageClick)
VANTREL_TYPE(BaseActionPanelWorkerItemContext, ActionPanelBaseItemContext, nullptr, WORKER_MEMBERS)
VANTREL_TYPE(ActionPanelBuildItemContext, BaseActionPanelWorkerItemContext,
    "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelBuildItemContext")
VANTREL_TYPE(ActionPanelResearchItemContext, BaseActionPanelWorkerItemContext,
    "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelResearchItemContext")
VANTREL_TYPE(ActionPanelBuildContext, BaseActionPanelTabContext,
    "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelBuildContext", FIELD(Items), FIELD(ExternalBuilders),
    FIELD(IsOnlyOutpostBuilderFree))
VANTREL_TYPE(ActionPanelResearchContext, BaseActionPanelTabContext,
    "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelResearchContext", FIELD(Items))

/// "Barracks", or "Barracks (3 of 10)" when it has a level already.
static String NameOf(const SceneObject& item) {
    const auto name = LocalizedText::TextOf(item.Type()->Name);
    if (item.Level() < 1) return name;
    return Localized("controls-actionPanel-developingItem-name", name, item.Level(), item.MaxLevel());
}

// Workers.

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

/// Returns whether a worker is free, busy, can be hired or isn't available yet.
BaseActionPanelWorkerItemContext::States BaseActionPanelWorkerItemContext::StateOf(
    const UserReadGuard& user, const Ref<WorkerInfo>& worker) const {
    if (!worker) return States::Unavailable;
    if (worker->State != WorkerState::Disabled)
        return worker->State == WorkerState::Ready ? States::Ready : States::Busy;
    // Places for workers are unlocked one after the other.
    const auto isHired = [](const Ref<WorkerInfo>& each) { return each && each->State != WorkerState::Disabled; };
    const bool isForGood = worker->Price && !worker->Price->IsEmpty();
    if (!isHired(GetWorker(user, WorkerIndex - 1)))
        return isForGood && WorkerType() == WorkerTypes::BuildWorker && isHired(GetWorker(user, WorkerIndex - 2))
                   ? States::Next
                   : States::Unavailable;
    const bool isSold =
        worker->Price ? isForGood : ConstructionWorkerHelper::HasAdditionalWorker(user, WorkerType());
    return isSold ? States::ReadyForWorker : States::Unavailable;
}

void BaseActionPanelWorkerItemContext::Subscribe(const UserReadGuard& user) {
    ActionPanelBaseItemContext::Subscribe(user);
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(ConstructionWorkerHelper::WorkersOf(user, WorkerType()).OnChanged);
    ConstructionWorkerHelper::FollowOffers(user, Subscriber);
}

/// Shows a worker: what they build or research, or how to hire them.
void BaseActionPanelWorkerItemContext::Refresh(const UserReadGuard& user) {
    const auto worker = GetWorker(user, WorkerIndex);
    const auto state = StateOf(user, worker);
    State.Set(static_cast<int32_t>(state));
    NextWorkerLabel.SetLocalizedValue("forms-buildingShop-workers_nextWorker", WorkerIndex.Value());
    // Only places for permanent workers have a price.
    IsAdditionalWorker.Set(worker &&
                           (worker->IsTemporary() || (worker->State == WorkerState::Disabled && !worker->Price)));
    // If no permanent worker is for sale, the ordinary button already hires a temporary one.
    IsAdditionalWorkerAvailable.Set(state == States::ReadyForWorker && WorkerType() == WorkerTypes::BuildWorker &&
                                    worker->Price && ConstructionWorkerHelper::HasAdditionalWorker(user, WorkerType()));
    IsUpgraded.Set(worker && worker->IsUpgraded);
    CanUpgrade.Set(WorkerType() == WorkerTypes::BuildWorker &&
                   ConstructionWorkerHelper::GetUpgradableWorker(user) == WorkerIndex);
    if (state == States::ReadyForWorker && worker->Price && !worker->Price->IsEmpty())
        HireText.Set(Localized("actionPanel-hireFor", worker->Price->GetAny()));
    else
        HireText.Set(
            ConstructionWorkerHelper::GetHireText(user, WorkerType(), "actionPanel-hireFor", "actionPanel-hire"));
    AdditionalHireText.Set(ConstructionWorkerHelper::GetHireText(user, WorkerType(), "actionPanel-hireForAWhileFor",
                                                                 "actionPanel-hireForAWhile"));
    ActionPanelBaseItemContext::Refresh(user);
    if (const auto& item = ItemRef.Get(user)) {
        Name.Set(NameOf(*item));
    } else {
        Name.Set(GetWorkerName());
    }
    RefreshOnNormalized(user);
}

/// Updates how long a temporary worker stays.
void BaseActionPanelWorkerItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    // Permanent workers have the first places. Temporary ones follow in the order in which their time ends.
    const auto& workers = ConstructionWorkerHelper::WorkersOf(user, WorkerType());
    const auto additional = workers.GetAdditional();
    const int32_t index = WorkerIndex - workers.GetRegular();
    AdditionalWorkerLeftTime.Set(index >= 0 && index < additional.Count()
                                     ? FormatHelper::GetDateTimeString(additional[index] - user.Normalization().Time(),
                                                                       DateFormatModes::Short)
                                     : String(""));
}

String ActionPanelBuildItemContext::GetWorkerName() const {
    if (IsUpgraded) return Localized("forms-buildingShop-workers_universalWorkerName");
    return IsAdditionalWorker ? Localized("forms-buildingShop-workers_extraWorkerName")
                              : Localized("forms-buildingShop-workers_workerName", WorkerIndex + 1);
}

/// Opens the building that the worker builds, or the shop for the first free place.
void ActionPanelBuildItemContext::OnImageClick() {
    if (State == static_cast<int32_t>(States::Busy)) return FormManagerExtensions::OpenBuilding(ItemRef);
    if (State != static_cast<int32_t>(States::Ready)) return;
    // Find the first free place for a building.
    const bool isFuture = IsUpgraded && MainSceneManager::Scene()->FutureSectorActive();
    const auto kind = isFuture ? SlotKindId::FutureStandard : SlotKindId::Standard;
    const auto state = New<BuildingShopState>();
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto slot = StaticData::Current()->SlotData->Slots.FirstOrDefault([&](const auto& each) {
            return each->KindId == kind && !user.Sector().GetBuildingOnSlot(each->Id);
        });
        if (!slot) return;
        state->SlotId = slot->Id;
    }
    AppViewModel::Forms()->Open(FormType::BuildingShopForm, state);
}

String ActionPanelResearchItemContext::GetWorkerName() const {
    return IsAdditionalWorker ? Localized("forms-buildingShop-workers_extraResearcherName")
                              : Localized("forms-buildingShop-workers_researcherName", WorkerIndex + 1);
}

void ActionPanelResearchItemContext::OnImageClick() {
    if (State == static_cast<int32_t>(States::Busy))
        AppViewModel::Forms()->Open(FormType::TechInfoForm, New<TechInfoState>(ItemRef, false));
    else if (State == static_cast<int32_t>(States::Ready))
        AppViewModel::Forms()->Open(FormType::ScientificCenterForm,
                                    New<ScientificCenterState>(ScientificCenterTab::TechTree1));
}

// Tabs.

static String BadgeOf(const BaseWorkerWrapper& workers, int32_t otherBusy = 0, int32_t others = 0) {
    const auto hired =
        workers.Workers().Count([](const auto& worker) { return worker->State != WorkerState::Disabled; });
    return Format("{0}/{1}", workers.BusyWorkersCount() + otherBusy, hired + others);
}

static bool HasExternalBuilder() { return Features()->ExternalSlots->BuildingsEnabled(); }

void ActionPanelBuildContext::Initialize(const UserReadGuard& user) {
    Items->Set(ConstructionWorkerHelper::GetPlaces(user, WorkerTypes::BuildWorker));
    if (HasExternalBuilder()) ExternalBuilders->Set(List{0});
}

void ActionPanelBuildContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Workers().OnChanged);
    Subscriber.Enable(user.Sector().OnBuildingsAdded);
    Subscriber.Enable(user.Sector().OnBuildingsRemoved);
    Subscriber.Enable(user.Sector().OnBuildingFinished);
    Subscriber.Enable(user.Sector().OnBuildingUpgradeStarted);
    if (!HasExternalBuilder()) return;
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
}

Ref<BoostState> ActionPanelBuildContext::GetNearest(const UserReadGuard& user) {
    const auto inSector = JobOf(user, NearestOf(user.Workers()));
    const auto building = HasExternalBuilder() ? ExternalBuildingsHelper::FindBuildingInProgress(user) : nullptr;
    if (!building) return inSector;
    const auto outside = BoostState::ForExternalBuilding(building->Id);
    return inSector && Known(inSector->GetLeftTime(user)) < outside->GetLeftTime(user) ? inSector : outside;
}

/// Returns true if the player has a slot on the map, which the outpost builder needs.
static bool CanBuildOutposts(const UserReadGuard& user) {
    return HasExternalBuilder() && user.ExternalBuildings().GetBaseSlotsCount() > 0;
}

String ActionPanelBuildContext::GetBadge(const UserReadGuard& user) {
    if (!CanBuildOutposts(user)) return BadgeOf(user.Workers());
    return BadgeOf(user.Workers(), ExternalBuildingsHelper::FindBuildingInProgress(user) ? 1 : 0, 1);
}

void ActionPanelBuildContext::Refresh(const UserReadGuard& user) {
    BaseActionPanelTabContext::Refresh(user);
    const bool isAnyFreeInBase =
        user.Workers().Workers().Any([](const auto& worker) { return worker->State == WorkerState::Ready; });
    IsOnlyOutpostBuilderFree.Set(CanBuildOutposts(user) && !ExternalBuildingsHelper::FindBuildingInProgress(user) &&
                                 !isAnyFreeInBase);
}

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

}
