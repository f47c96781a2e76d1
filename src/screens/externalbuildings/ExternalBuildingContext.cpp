#include "screens/externalbuildings/ExternalBuildingContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingCommands.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/map/MapPos.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/Buyable.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "screens/externalbuildings/ExternalBuildingSlotHelper.h"
#include "screens/externalbuildings/ExternalBuildingsHelper.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(ExternalBuildingInfoTabContext, RefreshableContext,
    FIELD(TypeId), FIELD(Description), FIELD(LevelString), FIELD(StatusText), FIELD(ScrewsCount), FIELD(Bonuses),
    FIELD(Work), FIELD(RequiredItems), FIELD(ShowPrice), FIELD(IsScrewsEnough), FIELD(Price), FIELD(PriceScrews),
    FIELD(ActionDuration), FIELD(ShowChangeStateAction), FIELD(HasActions), FIELD(ActionButtonText),
    FIELD(CanMoveToStorage), METHOD(OnActionClick), METHOD(OnMoveToStorageClick))
VANTREL_TYPE(ExternalBuildingGarrisonTabContext, RefreshableContext,
    FIELD(Bonus), FIELD(UnitList), FIELD(CanBeReturned), METHOD(OnSendTroops), METHOD(OnReturnOwnTroops))
VANTREL_TYPE(ExternalBuildingProductionTabContext, RefreshableContext,
    FIELD(Picture), FIELD(ProductionLabel), FIELD(ProductionProgress), FIELD(ProductionProgressText), FIELD(PrizeItems),
    FIELD(CanCollect), METHOD(OnCollectClick))
VANTREL_TYPE(ExternalBuildingFormContext, FormContextBase, FIELD(Tabs), FIELD(ShowTabs), FIELD(IsBuildingProducible))

static Ref<const ExternalBuildingType> GetConfiguration(ExternalBuildingTypeId type) {
    return StaticData::Current()->ExternalSlotsData->GetExternalBuildingType(type);
}
static String FormatMinutes(double minutes) {
    return FormatHelper::GetDateTimeString(TimeSpan::FromMinutes(minutes), DateFormatModes::Short);
}

void ExternalBuildingInfoTabContext::Set(ExternalBuildingTypeId type) {
    _type = type;
    Work->Set(type);
    MarkAsDirty();
}

void ExternalBuildingInfoTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
    Subscriber.EnableForUnits(user);
    Subscriber.EnableOnNormalized(user);
}

/// Returns true if enemy troops are on their way to this slot.
static bool IsThreatened(const UserReadGuard& user, int32_t slotId) {
    return user.Units()
        .Get()
        .Where(UnitIs::Troops && UnitIs::Enemy && UnitIs::Incoming)
        .Any([slotId](const Ref<Unit>& unit) { return unit->TargetExternalSlotId == slotId; });
}

void ExternalBuildingInfoTabContext::Refresh(const UserReadGuard& user) {
    const auto type = GetConfiguration(_type);
    if (!type) return;
    const auto building = ExternalBuildingsHelper::FindBuilding(user, _type);
    const auto status = ExternalBuildingsHelper::GetStatus(building).Status;
    const int32_t level = building ? building->ConstructionInfo->Level : 0;
    _buildingId = building ? std::optional(building->Id) : std::nullopt;

    TypeId.Set(_type);
    Description.Set(LocalizedText::TextOf(type->ExtendedDescription));
    if (level < 1)
        LevelString.Set("");
    else
        LevelString.SetFormat("{0}/{1}", level, type->LevelsCount());
    _status = status;
    StatusText.Set(ExternalBuildingsHelper::GetStatusText(status));
    const auto& buildings = user.ExternalBuildings();
    ScrewsCount.SetFormat("{0}/{1}", ToInt64(buildings.GetScrews()), ToInt64(buildings.GetCommandCenterScrewsLimit()));
    Bonuses->Set(user, _type, level, status != BuildingStatus::Broken && status != BuildingStatus::Repairing);
    CanMoveToStorage.Set(status == BuildingStatus::Deployed && !IsThreatened(user, *building->SlotId));

    ShowPrice.Set(false);
    ShowChangeStateAction.Set(false);
    Price->Set(nullptr);
    ActionDuration.Set("");
    RequiredItems->Clear();
    switch (status) {
    case BuildingStatus::None:
        ActionButtonText.SetLocalizedValue("forms-externalBuilding-infoTab-button-build");
        ShowNextLevel(user, building, level);
        break;
    case BuildingStatus::Deployed:
        ActionButtonText.SetLocalizedValue("forms-externalBuilding-infoTab-button-upgrade");
        ShowNextLevel(user, building, level);
        break;
    case BuildingStatus::InStorage:
    case BuildingStatus::Broken:
        ActionButtonText.SetLocalizedValue(status == BuildingStatus::Broken
                                               ? "forms-externalBuilding-infoTab-button-repair"
                                               : "forms-externalBuilding-infoTab-button-deploy");
        ActionDuration.Set(FormatMinutes(type->GetLevelInfo(std::max(level, 1))->ReviveMinutes));
        ShowChangeStateAction.Set(true);
        break;
    default: break;
    }
    HasActions.Set(ShowPrice || ShowChangeStateAction || CanMoveToStorage);
}

/// Shows the price, the duration and the missing requirements of the next level. `building` is null if the player
/// doesn't have the outpost yet. Shows nothing if `level` is the highest one.
void ExternalBuildingInfoTabContext::ShowNextLevel(const UserReadGuard& user, const Ref<ExternalBuilding>& building,
                                                   int32_t level) {
    const auto type = GetConfiguration(_type);
    const auto nextLevel = type->GetLevelInfo(level + 1);
    if (!nextLevel) return;
    // The list of missing requirements belongs to an outpost. If the player doesn't have this outpost yet,
    // `GetBuilding` returns the one that the shop offers.
    const auto offeredBuilding = building ? building : user.ExternalBuildings().GetBuilding(_type);
    const auto missing = offeredBuilding ? offeredBuilding->Buyable().MissingObjects : nullptr;
    if (missing) RequiredItems->Set(user, missing);
    if (user.Experience().Level() < type->UserLevelRequired) RequiredItems->Add(List{type->UserLevelRequired});

    const auto price = nextLevel->Price ? nextLevel->Price->Resources : nullptr;
    ShowPrice.Set(true);
    ShowChangeStateAction.Set(RequiredItems->Count() == 0);
    Price->SetPrice(user, price);
    PriceScrews.Set(nextLevel->Price ? nextLevel->Price->Screws : 0);
    IsScrewsEnough.Set(user.ExternalBuildings().CanSubtractScrews(PriceScrews));
    ActionDuration.Set(FormatMinutes(nextLevel->ConstructionMinutes));
}

bool ExternalBuildingInfoTabContext::TellIfBuilderIsBusy() {
    const auto buildingInProgress = ExternalBuildingsHelper::FindBuildingInProgress(AppModel::ReadUser());
    if (!buildingInProgress) return false;
    const auto question = Choice(Localized("forms-externalBuilding-constructionAlreadyInProgressAlert"),
                                 Localized("forms-externalBuilding-goToBuildingInProgressAlertButton"));
    const auto open = [](ExternalBuildingTypeId type) {
        AppViewModel::Forms()->Open(New<ExternalBuildingFormState>(type));
    };
    Ask(question, open, buildingInProgress->TypeId);
    return true;
}

void ExternalBuildingInfoTabContext::DoIfAffordable(const Action<>& action) {
    if (!IsScrewsEnough) {
        const double ownedScrews = AppModel::ReadUser().ExternalBuildings().GetScrews();
        return AppViewModel::Popups()->Open(New<MissingScrewsState>(ToInt32(PriceScrews - ownedScrews)));
    }
    const auto& price = Price->Resources();
    const bool lacksResources = price && MiniBankHelper::TryOpenMissingResourcesPopup(
                                             price->Clone(), MissingResourcesMode::ResourcesPacksOffers, action);
    if (!lacksResources) action();
}

void ExternalBuildingInfoTabContext::Place() {
    if (!GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup()) return;
    const auto scene = Service<MainSceneManager>();
    scene->OpenMap();
    scene->Context()->GlobalMap->CloseTools();
    scene->Context()->GlobalMap->ExternalBuildings->BeginPlacing(_type, _buildingId);
    AppViewModel::Forms()->Close();
}

/// Starts the next possible action: builds, places, upgrades or repairs the outpost.
void ExternalBuildingInfoTabContext::OnActionClick() {
    const Ref self(this);
    switch (_status) {
    case BuildingStatus::None:  // the outpost isn't built yet
        // A new outpost also needs a free slot on the map. If none is free, the player can pay for a temporary
        // slot. Before that, check that the player can build the outpost, because the slot would be useless
        // otherwise. Check this again afterwards, because getting a slot takes time and can cost resources.
        if (TellIfBuilderIsBusy()) return;
        return DoIfAffordable([self] {
            ExternalBuildingSlotHelper::ValidateSlotsAndExecute([self] {
                if (!TellIfBuilderIsBusy()) self->DoIfAffordable([self] { self->Place(); });
            });
        });
    case BuildingStatus::InStorage:
        return ExternalBuildingSlotHelper::ValidateSlotsAndExecute([self] { self->Place(); });
    case BuildingStatus::Deployed:
        if (!TellIfBuilderIsBusy()) DoIfAffordable(DoLater(New<UpgradeExternalBuildingCmd>(*_buildingId)));
        return;
    case BuildingStatus::Broken: return void(Do(New<ReviveExternalBuildingCmd>(*_buildingId)));
    default: return;
    }
}

/// Moves the outpost to storage after a confirmation. Warns the player if the outpost loses the screws or items that it
/// has produced.
void ExternalBuildingInfoTabContext::OnMoveToStorageClick() {
    if (!CanMoveToStorage) return;
    const bool losesProducts =
        _type == ExternalBuildingTypeId::ScrewsMine || _type == ExternalBuildingTypeId::BoostProducer;
    const auto question = Warning(Localized(losesProducts ? "forms-externalBuilding-moveToStorageLoosingProductsAlert"
                                                          : "forms-externalBuilding-moveToStorageAlert"));
    if (!losesProducts) question->FirstButtonColor = ButtonColor::Green;
    Ask(question, New<HideExternalBuildingCmd>(*_buildingId), [] { AppViewModel::Forms()->Leave(); });
}

void ExternalBuildingGarrisonTabContext::Set(ExternalBuildingTypeId type) {
    _type = type;
    MarkAsDirty();
}

void ExternalBuildingGarrisonTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
    Subscriber.EnableForUnits(user);
}

/// Lists the player's troops in the outpost, followed by the troops of other players.
void ExternalBuildingGarrisonTabContext::Refresh(const UserReadGuard& user) {
    const auto building = ExternalBuildingsHelper::FindBuilding(user, _type);
    _slotId = building ? building->SlotId : std::nullopt;
    if (!_slotId) return;
    const auto own = ExternalBuildingsHelper::GetTroopsInExternalBuilding(user, *_slotId, /*ownTroops=*/true);
    auto rows = own.Clone();
    rows.AddRange(ExternalBuildingsHelper::GetTroopsInExternalBuilding(user, *_slotId, /*ownTroops=*/false));
    UnitList->Set(user, rows);
    CanBeReturned.Set(own.Count() > 0);
    Bonus->Set(TroopsOrderId::Reinforcement, /*targetId=*/{});  // the bonuses of troops that defend a place
}

void ExternalBuildingGarrisonTabContext::Send(TroopsOrderId order, TroopsFilterCategories category) const {
    const auto slot = _slotId ? AppModel::ReadUser().ExternalBuildings().GetSlotById(*_slotId) : nullptr;
    if (!slot) return;
    const auto settings = TroopsFilterSettings::ExternalBuildingSlot(AppModel::UserId(), AppModel::UserId(), slot->Id,
                                                                     slot->Pos, order, {});
    TroopsSendingHelper::Open(New<TroopsSendingState>(settings, category));
}

void ExternalBuildingProductionTabContext::Set(ExternalBuildingTypeId type) {
    _type = type;
    MarkAsDirty();
}

void ExternalBuildingProductionTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Returns how many items of each type the prizes contain. The key is the id of the item's type.
static Dictionary<int32_t, int32_t> CountItems(const List<Ref<UserPrize>>& prizes) {
    auto counts = Dictionary<int32_t, int32_t>::New();
    if (prizes)
        for (const auto& prize : prizes)
            if (prize->BlackMarketItems)
                for (const auto& [id, count] : prize->BlackMarketItems)
                    counts.Set(id, counts.GetValueOrDefault(id) + count);
    return counts;
}

/// Shows the screws or items that the outpost has produced, and the progress of the production.
void ExternalBuildingProductionTabContext::Refresh(const UserReadGuard& user) {
    const auto building = ExternalBuildingsHelper::FindBuilding(user, _type);
    const auto level = building && building->BonusConstructionInfo()
                           ? GetConfiguration(_type)->GetLevelInfo(building->ConstructionInfo->Level)
                           : nullptr;
    const auto bonus = level ? level->PrizeBonus : nullptr;
    if (!bonus) return;
    const int32_t limit = bonus->CountLimit.value_or(0);
    int32_t count;
    if (building->IsScrewsFactory()) {
        count = building->ScrewsFactory->ProducedScrews;
        Picture.Set("Screws");
        ProductionLabel.SetLocalizedValue("forms-externalBuilding-tabs-production-screws", count, limit);
        PrizeItems->Clear();
    } else {
        const auto& prizes = building->UserPrizeFactory->ProducedPrizes;
        count = prizes ? prizes.Count() : 0;
        const auto item = ExternalBuildingsHelper::GetUserPrizeItem(*building);
        Picture.Set(item ? TrophyDataFactory::GetIcon(user, *item)->Picture : String(""));
        ProductionLabel.SetFormat("{0} {1}/{2}", item ? LocalizedText::TextOf(item->Name) : String(""), count, limit);
        PrizeItems->Set(TrophyDataFactory::Get(user, CountItems(prizes)));
    }
    CanCollect.Set(count > 0);
    ShowProgress(user, *building, count, *bonus);
}

/// Returns how long an outpost needs to produce this many screws. It produces some screws at the end of each period.
static TimeSpan GetTimeForScrews(const ExternalBuildingPrizeBonus& bonus, int32_t screws) {
    const int32_t screwsPerPeriod = std::max(bonus.Prize ? bonus.Prize->ExternalBuildingScrews.value_or(1) : 1, 1);
    const int32_t periods = (screws + screwsPerPeriod - 1) / screwsPerPeriod;  // rounded up
    return TimeSpan(TimeSpan::FromMinutes(bonus.ConstructionMinutes).Ticks() * periods);
}

/// Shows the remaining time of the production. An outpost can hold a limited number of screws, so this is the time
/// until the limit is reached. For items, it is the time until the next item is ready.
void ExternalBuildingProductionTabContext::ShowProgress(const UserReadGuard& user, const ExternalBuilding& building,
                                                        int32_t count, const ExternalBuildingPrizeBonus& bonus) {
    const auto finishTime = building.BonusConstructionInfo()->FinishTime;
    const int32_t limit = bonus.CountLimit.value_or(0);
    const bool isFull = count >= limit;
    if (building.IsBroken || isFull || !finishTime) {
        ProductionProgress.Set(isFull && !building.IsBroken ? 1 : 0);
        if (building.IsBroken)
            ProductionProgressText.SetLocalizedValue(
                "forms-externalBuilding-tabs-production-buildingBroken-progressLabel");
        else
            ProductionProgressText.SetLocalizedValue(isFull ? "forms-externalBuilding-tabs-production-complete" : "");
        return;
    }
    // Each period produces one item or some screws. For screws, add the periods that are needed to reach the limit.
    const auto period = TimeSpan::FromMinutes(bonus.ConstructionMinutes);
    const auto restOfPeriod = *finishTime - user.Normalization().Time();
    auto remainingTime = restOfPeriod, totalTime = period;
    if (building.IsScrewsFactory()) {
        const auto timeAfterPeriod = GetTimeForScrews(bonus, limit - count) - period;
        remainingTime = restOfPeriod + timeAfterPeriod;
        totalTime = GetTimeForScrews(bonus, limit);
    }
    ProductionProgress.Set(static_cast<float>(1 - remainingTime.TotalSeconds() / totalTime.TotalSeconds()));
    // Round up, so that the text doesn't show 0 during the last second.
    ProductionProgressText.Set(
        FormatHelper::GetDateTimeString(remainingTime + TimeSpan::FromSeconds(1), DateFormatModes::Short));
}

void ExternalBuildingProductionTabContext::OnCollectClick() { ExternalBuildingsHelper::Collect(_type); }

void ExternalBuildingFormContext::Initialize(const UserReadGuard&) {
    // Remember the tab for when the player returns to this screen.
    Tabs->OnTabIndexChange.Subscribe([this] {
        if (CurrentState) CurrentState->TabToOpen = static_cast<ExternalBuildingTab>(Tabs->Index());
    });
}

void ExternalBuildingFormContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
}

/// Shows the outpost. `CurrentState` contains the type of the outpost, or its slot if the player has tapped the outpost
/// on the map. The tabs for troops and production are only shown if the outpost is on the map and not broken.
void ExternalBuildingFormContext::Refresh(const UserReadGuard& user) {
    if (!CurrentState) return;
    if (const auto slotId = CurrentState->SlotId) {
        CurrentState->SlotId = std::nullopt;
        const auto buildingOnSlot = user.ExternalBuildings().GetBuildingBySlotId(*slotId);
        if (!buildingOnSlot) return AppViewModel::Forms()->OpenPrevious();
        // Remember the type, because the outpost may leave the slot later.
        CurrentState->BuildingType = buildingOnSlot->TypeId;
    }

    const auto typeId = CurrentState->BuildingType;
    const auto type = GetConfiguration(typeId);
    if (!type) return;
    const auto building = ExternalBuildingsHelper::FindBuilding(user, typeId);
    TitleText.Set(LocalizedText::TextOf(type->Name));
    const bool isWorking = building && building->ConstructionInfo->Level > 0 && !building->IsBroken;
    ShowTabs.Set(isWorking && !building->IsDeploying && building->SlotId);
    IsBuildingProducible.Set(ShowTabs && building->BonusConstructionInfo());
    Info->Set(typeId);
    Garrison->Set(typeId);
    Production->Set(typeId);
    const auto tab = CurrentState->TabToOpen;
    const bool isTabAvailable =
        tab == ExternalBuildingTab::Production ? IsBuildingProducible.Value() : ShowTabs.Value();
    Tabs->SetTab(isTabAvailable ? tab : ExternalBuildingTab::Info);
}

}
