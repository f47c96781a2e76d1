#include "screens/dragon/DragonAbilityInfoContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpCommands.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/economy/BoostCommands.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/AbilityCommands.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/messages/AdviserTypeId.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/mail/MailHelper.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(DragonAbilityRequiredItemContext, Context,
    FIELD(EffectTypeId), FIELD(Level), FIELD(Name), METHOD(OnOpenRequired))
VANTREL_TYPE(DragonAbilityInfoContext, FormContextBase,
    FIELD(EffectTypeId), FIELD(Level), FIELD(MaxLevel), FIELD(Description), FIELD(IsDeveloped), FIELD(CurrentBonus),
    FIELD(NextBonus), FIELD(RequiredObjects), FIELD(IsAvailable), FIELD(ShowInstantUpgradeControl),
    FIELD(ResourcesPrice), FIELD(ResourcesInstantPrice), FIELD(DragonResourcesPrice),
    FIELD(DragonResourcesInstantPrice), FIELD(ConstructionSeconds), FIELD(Job), FIELD(ShowCancel), METHOD(OnBuyClick),
    METHOD(OnBuyInstantlyClick), METHOD(OnCancelClick))

static Ref<const AbilityType> GetAbilityType(int32_t typeId) { return DragonWrapper::GetAbilityType(typeId); }
static void OpenAbility(int32_t typeId) {
    AppViewModel::Forms()->Open(New<DragonAbilityInfoState>(typeId, /*openPreviousAfterResearch=*/true));
}

void DragonAbilityRequiredItemContext::Set(const Ref<const RequiredAbility>& required) {
    const auto type = GetAbilityType(required->AbilityTypeId);
    _typeId = required->AbilityTypeId;
    EffectTypeId.Set(type ? static_cast<int32_t>(type->EffectTypeId) : 0);
    Level.Set(required->RequiredLevel);
    Name.Set(type ? LocalizedText::TextOf(type->Name) : String(""));
}
void DragonAbilityRequiredItemContext::OnOpenRequired() { OpenAbility(_typeId); }

void DragonAbilityInfoContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Dragon().OnChanged);
    Subscriber.EnableOnNormalized(user);
    const auto ability = CurrentState ? user.Dragon().GetAbility(CurrentState->TypeId) : nullptr;
    _lastLevel = ability ? ability->Level() : 0;
}

void DragonAbilityInfoContext::Leave() {
    if (CurrentState && CurrentState->OpenPreviousAfterResearch)
        AppViewModel::Forms()->OpenPrevious();
    else
        AppViewModel::Forms()->Leave();
}

/// Shows the ability. Closes the screen when the research is finished.
void DragonAbilityInfoContext::Refresh(const UserReadGuard& user) {
    const auto type = CurrentState ? GetAbilityType(CurrentState->TypeId) : nullptr;
    if (!type) return Leave();
    const auto ability = user.Dragon().GetAbility(type->Id);
    const int32_t level = ability ? ability->Level() : 0;
    const bool hasJustBeenResearched = _lastLevel < level;
    _lastLevel = level;
    if (hasJustBeenResearched) return Leave();

    TitleText.SetLocalizedValue("forms-dragonAbilityInfo-abilityTitle", LocalizedText::TextOf(type->Name));
    EffectTypeId.Set(type->EffectTypeId);
    Level.Set(level);
    MaxLevel.Set(type->LevelsCount());
    Description.Set(LocalizedText::TextOf(type->Description));
    ShowBonuses(user, *type);
    RequiredObjects->Set(user.Dragon().GetRequiredAbilities(type->Id));
    Job->Set(user, ability && ability->IsInProgress() ? BoostState::For(UserRef(user, ability)) : nullptr);
    RefreshOnNormalized(user);
    // A tutorial quest asks the player to read the report about the first scroll, which is a part of a technology's
    // blueprint. A player without this report can't do that. So opening an ability of the dragon also completes the
    // quest.
    if (!MailHelper::ContainsFirstScrollReport(user))
        QuestCompletionByClient::TryComplete(user, QuestCompletionByClientCode::OpenAdviser,
                                             static_cast<int32_t>(AdviserTypeId::Scientific));
}

void DragonAbilityInfoContext::ShowBonuses(const UserReadGuard& user, const AbilityType& type) {
    const auto getBonusAt = [&](int32_t level) {
        return DragonBonusListItemContext::State{.TypeId = level >= 1 && level <= MaxLevel ? type.Id : 0,
                                                 .Level = level};
    };
    CurrentBonus->Set(user, getBonusAt(Level));
    NextBonus->Set(user, Level > 0 ? getBonusAt(Level + 1) : getBonusAt(0));
}

/// Updates the buttons and the price. They change while the screen is open: the player gets resources, and a research
/// can be cancelled only in its first minute.
void DragonAbilityInfoContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto type = CurrentState ? GetAbilityType(CurrentState->TypeId) : nullptr;
    if (!type) return;
    const auto ability = user.Dragon().GetAbility(type->Id);
    const bool isBeingResearched =
        ability && ability->ConstructionInfo && ability->ConstructionInfo->ConstructionStartTime;
    IsDeveloped.Set(Level >= MaxLevel && !isBeingResearched);
    // `HasRequired` means that other abilities must be researched first.
    IsAvailable.Set(Level < MaxLevel && !isBeingResearched && !user.Dragon().HasRequired(type->Id));
    ShowInstantUpgradeControl.Set(IsAvailable && Features()->Dragon->InstantImprovementEnabled);
    if (IsAvailable) ShowPrice(user, *type);
    ShowCancel.Set(isBeingResearched && ShopWrapper::CanStillCancel(*ability));
}

/// Returns how many gems of each type the dragon lacks for the price, or null if nothing is missing. The number is
/// negative for types of which the dragon has more than enough.
static Ref<DragonResources> GetMissingGems(const UserReadGuard& user, const AbilityImprovementPrice& price) {
    if (!price.DragonResources || user.Dragon().IsEnough(*price.DragonResources)) return nullptr;
    const auto missing = price.DragonResources->Clone();
    const auto& owned = user.Dragon().Data().Resources;
    return owned ? missing->Subtract(*owned) : missing;
}
static int32_t GetMissingPoints(const UserReadGuard& user, const AbilityImprovementPrice& price) {
    return std::max(ToInt32(std::ceil(price.DragonPoints - user.Dragon().Data().DragonPoints)), 0);
}

/// Shows the price in two parts: resources, and the dragon's gems and points. Gems and points that the player lacks are
/// marked. `price` can be null.
static void ShowPriceParts(const UserReadGuard& user, const Ref<const AbilityImprovementPrice>& price,
                           ResourcesContext& resources, DragonResourcesContext& gems) {
    resources.SetPrice(user, price ? price->Resources : nullptr);
    if (price)
        gems.Set(price->DragonResources, {.Points = price->DragonPoints,
                                          .Missing = GetMissingGems(user, *price),
                                          .MissingPoints = static_cast<double>(GetMissingPoints(user, *price))});
    else
        gems.Set(nullptr);
}

/// Shows how long the research of the next level takes and what it costs. If the player can buy the level immediately,
/// also shows that price.
void DragonAbilityInfoContext::ShowPrice(const UserReadGuard& user, const AbilityType& type) {
    const auto nextLevel = type.GetLevelInfo(Level + 1);
    ConstructionSeconds.Set(
        FormatHelper::GetDateTimeString(user.Dragon().GetAbilityImprovementTime(*nextLevel), DateFormatModes::Short));
    ShowPriceParts(user, nextLevel->ImprovementPrice, *ResourcesPrice, *DragonResourcesPrice);
    if (ShowInstantUpgradeControl)
        ShowPriceParts(user, user.Shop().GetInstantAbilityPrice(type, Level + 1), *ResourcesInstantPrice,
                       *DragonResourcesInstantPrice);
}

/// Starts the research of the ability's next level. If the player can't pay the price, only shows what is missing. The
/// dragon can research only one ability at a time. If another research is running, offers to finish it first.
void DragonAbilityInfoContext::OnBuyClick() {
    const int32_t typeId = CurrentState->TypeId;
    const auto user = AppModel::ReadUser();
    const auto& dragon = user.Dragon();
    const auto type = GetAbilityType(typeId);
    const auto price = type ? dragon.GetUpgradePrice(*type) : nullptr;
    if (!price) return;
    if (MiniBankHelper::TryOpenMissingResourcesPopup(price->Resources, GetMissingGems(user, *price),
                                                     GetMissingPoints(user, *price)))
        return;
    const auto researchedAbility =
        dragon.Data().Abilities ? dragon.Data().Abilities.FirstOrDefault(&Ability::IsInProgress) : nullptr;
    if (researchedAbility)
        return AppViewModel::Popups()->Open(
            New<ConstructionAvailabilityState>(BoostState::For(UserRef(user, researchedAbility))));
    Do(New<ImproveAbilityCmd>(typeId, /*instant=*/false));
}

void DragonAbilityInfoContext::OnBuyInstantlyClick() {
    const auto user = AppModel::ReadUser();
    const auto type = GetAbilityType(CurrentState->TypeId);
    const auto price = type ? user.Shop().GetInstantAbilityPrice(*type, Level + 1) : nullptr;
    if (!price) return;
    // The player can't buy gems or points. So if some are missing, a popup only lists them.
    const bool lacksGemsOrPoints = MiniBankHelper::TryOpenMissingResourcesPopup(nullptr, GetMissingGems(user, *price),
                                                                                GetMissingPoints(user, *price));
    if (lacksGemsOrPoints) return;
    Buy(price->Resources, New<ImproveAbilityCmd>(CurrentState->TypeId, /*instant=*/true));
}

void DragonAbilityInfoContext::OnCancelClick() { Do(New<CancelImproveAbilityCmd>(CurrentState->TypeId)); }

}
