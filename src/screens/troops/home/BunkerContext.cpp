#include "screens/troops/home/BunkerContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/Troops.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/forms/FormTabs.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/quests/QuestsUtils.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(BunkerTroopsCapacityEffectContext, RefreshableContext,
    FIELD(IsEnabled), FIELD(IsEffectActive), FIELD(EffectPower), FIELD(CountDown), METHOD(OnAction))
VANTREL_TYPE(BunkerContext, FormContextBase,
    FIELD(BuildingInfo), FIELD(TroopsInfo), FIELD(Tabs), FIELD(KindIdDropDown), FIELD(BunkerTroopsCapacity),
    FIELD(ShieldEffect), FIELD(AutoHide), FIELD(LockedBunkerText), FIELD(IsBunkerEmpty), FIELD(CanHideTroops),
    METHOD(OnClickSendToBunker), METHOD(OnClickReturnFromBunker))

void BunkerTroopsCapacityEffectContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Effect().OnEffectsChanged);
}

/// Shows the effect that lets the bunker hold more troops. `EffectPower` is the new capacity in percent of the normal
/// one, for example 150 for an effect of 50%.
void BunkerTroopsCapacityEffectContext::Refresh(const UserReadGuard& user) {
    IsEnabled.Set(Features()->BlackMarket->EffectBunkerTroopsCapacityEnabled && user.Sector().HasActiveBunker());
    const auto effect = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::BunkerTroopsCapacity);
    const auto active = effect ? effect->ActiveState : nullptr;
    IsEffectActive.Set(active != nullptr);
    constexpr int32_t NormalCapacity = 100;
    EffectPower.Set(active ? NormalCapacity + ToInt32(RoundHalfAwayFromZero(active->Power.value_or(0))) : 0);
    CountDown->Set(active ? std::optional(active->Until) : std::nullopt, DateFormatModes::ThreeValues,
                   {.IgnoreWeeks = true});
}

void BunkerTroopsCapacityEffectContext::OnAction() {
    BuyAndUseItemParamsBuilder::Offer(BuyAndUseItemParamsBuilder::Build(EffectTypeId::BunkerTroopsCapacity));
}

BunkerContext::BunkerContext() {
    Tabs->InitWithTabs({BuildingInfo, TroopsInfo});
    Tabs->OnTabIndexChangeByUser.Subscribe(_onTabChangeByUser);
    KindIdDropDown->OnItemSelected.Subscribe(_onFilter);
}

static Ref<SceneObject> BunkerOf(const UserReadGuard& user) {
    const auto bunker = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdBunker);
    if (!bunker) throw NullReferenceException("Bunker sceneObject not found");
    return bunker;
}

/// Prepares the filter for the kinds of troops. If a quest has led the player to the bunker, opens the tab where the
/// player can upgrade the bunker.
void BunkerContext::Initialize(const UserReadGuard& user) {
    const auto bunker = BunkerOf(user);
    TitleText.Set(LocalizedText::TextOf(bunker->Type()->Name));
    BuildingInfo->Set(UserRef(user, bunker));
    const bool hasComeFromQuest = QuestsUtils::TakeTargetBuilding(BuildingTypeId::BuildingIdBunker);
    if (hasComeFromQuest) TabNavigation->SetCurrentIndex(FormTabs::BunkerInfo);
    constexpr int32_t AllKinds = 0;
    KindIdDropDown->SetLocalized({"forms-troopsInfo-filterAll", "forms-troopsInfo-filterAttack",
                                  "forms-troopsInfo-filterDefense", "forms-troopsInfo-filterIntelligence"},
                                 AllKinds);
}

void BunkerContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
    Subscriber.Enable(BunkerOf(user)->ConstructionInfo->Constructible().OnLevelChanged);
}

/// Troops can hide in the bunker only if the bunker and the player have certain levels. Returns a text with these
/// levels, or "" if troops can already hide.
static String GetLockedBunkerText(const UserReadGuard& user, const SceneObject& bunker) {
    const auto requiredLevel = SectorWrapper::GetRequiredBunkerLevel(bunker);
    const auto& saleable = bunker.Type()->SaleableInfo;
    const auto requirements = requiredLevel && saleable ? saleable->GetLevelInfo(*requiredLevel) : nullptr;
    if (!requirements) return "";  // no such levels are configured
    const int32_t requiredUserLevel = requirements->RequiredUserLevel.value_or(0);
    const bool canHideTroops = bunker.Level() >= *requiredLevel && user.Experience().Level() >= requiredUserLevel;
    if (canHideTroops) return "";
    if (requiredUserLevel == 0) return Localized("forms-bunker-bunkerIsLockedByLevel", *requiredLevel);
    return Localized("forms-bunker-bunkerIsLocked", requiredUserLevel, *requiredLevel);
}

/// Shows the troops in the bunker that pass the filter, and whether the player can hide more.
void BunkerContext::Refresh(const UserReadGuard& user) {
    LockedBunkerText.Set(GetLockedBunkerText(user, *BunkerOf(user)));
    Tabs->SetTab(TabNavigation->CurrentIndex());
    TroopsInfo->Set(
        TroopsFilterSettings::Owner(AppModel::UserId()),
        {TroopsFilterCategories::ThisUserInBunker, TroopsInfoHelper::GetKindIdFilterIndex(KindIdDropDown->Index())});
    IsBunkerEmpty.Set(TroopsInfoHelper::CheckIfBunkerIsEmpty(user));
    CanHideTroops.Set(user.Sector().HasActiveBunker() && !user.Troops().Get()->IsEmpty());
}

/// Opens the screen where the player selects the troops that move into the bunker or leave it.
static void Send(TroopsFilterCategories category, TroopsOrderId order) {
    const auto state = New<TroopsSendingState>(
        TroopsFilterSettings::ThisUserOnSectorOrLocation(AppModel::UserId(), {}, order), category);
    state->Filter.KindIdFilter = TroopsKindId::All;
    state->ResetCamera = true;
    TroopsSendingHelper::Open(state);
}
void BunkerContext::OnClickSendToBunker() { Send(TroopsFilterCategories::ThisUserAll, TroopsOrderId::Bunker); }
void BunkerContext::OnClickReturnFromBunker() { Send(TroopsFilterCategories::ThisUserInBunker, TroopsOrderId::Return); }

}
