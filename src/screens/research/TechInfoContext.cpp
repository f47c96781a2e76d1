#include "screens/research/TechInfoContext.h"

#include <algorithm>

#include "base/Register.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/BuyCommands.h"
#include "model/economy/ConstructionCommands.h"
#include "model/economy/DrawingWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/market/BlackMarketItemData.h"
#include "model/player/Buyable.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/mail/MailHelper.h"
#include "screens/purchase/ConstructionCheck.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(TechnologySaleInfoContext, Context,
    FIELD(Price), FIELD(InstantPrice), FIELD(IsSoonFree), FIELD(ConstructionSeconds), FIELD(Experience))
VANTREL_TYPE(TechInfoContext, FormContextBase,
    FIELD(TechId), FIELD(Level), FIELD(Description), FIELD(CommonDescription), FIELD(IsDeveloped),
    FIELD(UpgradeOrDevelopingLabel), FIELD(ShowCurrentBonus), FIELD(ShowNextBonus), FIELD(ShowLevelsInfo),
    FIELD(Current), FIELD(Next), FIELD(DependedTroops), FIELD(DependedItems), FIELD(IsDeveloping),
    FIELD(RequiredObjects), FIELD(IsRequirementsBlockAvailable), FIELD(Drawings), FIELD(BlackCrystalsDescription),
    FIELD(ShowBlackCrystalsDescription), FIELD(IsAvailable), FIELD(ShowInstantUpgradeControl), FIELD(SaleInfo),
    FIELD(Job), FIELD(ShowCancel), METHOD(OnBuyClick), METHOD(OnBuyInstantlyClick), METHOD(OnCancelClick),
    METHOD(OnOpenLevelsInfo))

/// Shows the price, the time and the experience for the next level of a technology. There is one price for normal
/// research and one for finishing it at once. At the highest level, there is no price.
void TechnologySaleInfoContext::Set(const UserReadGuard& user, const Ref<SceneObject>& ref) {
    const auto& technology = *ref;
    const auto type = technology.Type();
    Experience.Set(user.Experience().GetPoints(ref, /*forNextLevel=*/true));
    const TimeSpan time(user.ConstructionData()->GetConstructionTicks(*type, technology.Level()));
    ConstructionSeconds.Set(FormatHelper::GetDateTimeString(time, DateFormatModes::Short));
    IsSoonFree.Set(BoostsHelper::IsSoonFree(user, time));  // the player can finish short jobs for free
    const auto sale = technology.SaleableInfo();
    if (!sale) {
        Price->Set(nullptr);
        InstantPrice->Set(nullptr);
        return;
    }
    const auto requiredItems = AdditionalResources::Of(sale.Get());
    Price->SetPrice(user, sale->Price, requiredItems);
    InstantPrice->SetPrice(user, user.Shop().GetInstantPrice(*type, technology.NextLevel()), requiredItems);
}

bool TechInfoContext::IsFutureTechnology(int32_t typeId) noexcept {
    return TechnologyTypeId{typeId} >= TechnologyTypeId::FutureTechInfantry &&
           TechnologyTypeId{typeId} <= TechnologyTypeId::FutureTechPerimeter3;
}

bool TechInfoContext::IsUpgradeItem(const RequiredObject& required) {
    const BlackMarketPackType pack{required.TypeId};
    return required.RequiredType == RequiredType::BlackMarketPackItem &&
           (pack == BlackMarketPackType::UpgradeTechnology1 || pack == BlackMarketPackType::UpgradeTechnology2);
}

/// Refreshes the screen every second, when the research of this technology starts or ends, and when the player gets
/// something that the technology requires, such as a part of its drawing.
void TechInfoContext::Subscribe(const UserReadGuard& user) {
    const auto& technology = NotEmptyState()->SceneObjectRef.Get(user);
    if (!technology) return;
    _levelBeforeResearch = technology->Level();
    Subscriber.EnableOnNormalized(user);
    const auto isDrawingOfTechnology = [id = StaticData::GetDrawingId(technology->TypeId)](
                                           const Ref<SceneObject>& drawing) { return drawing->TypeId == id; };
    Subscriber.Enable(user.Drawings().OnAdded, isDrawingOfTechnology);
    Subscriber.Enable(user.Drawings().OnRemoved, isDrawingOfTechnology);
    Subscriber.Enable(technology->Buyable().OnChanged);
    // `Buyable().OnChanged` isn't raised if the player fulfils one of several missing requirements.
    Subscriber.Enable(user.Sector().OnBuildingFinished);
    Subscriber.Enable(user.Technologies().OnChanged);
    const auto& constructible = technology->ConstructionInfo->Constructible();
    Subscriber.Enable(constructible.OnConstructionStarted);
    Subscriber.Enable(constructible.OnLevelChanged);
}

/// Shows a technology with its bonuses and requirements. Leaves the screen after the research has finished.
void TechInfoContext::Refresh(const UserReadGuard& user) {
    const auto technology = NotEmptyState()->SceneObjectRef.Get(user);
    if (!technology) return AppViewModel::Forms()->OpenPrevious();
    // Cancelling a research that was started in an earlier session replaces the technology's object. Continue with the
    // new object.
    if (const auto current = user.Technologies()[technology->TypeId]; current && current != technology) {
        CurrentState->SceneObjectRef.Set(user, current);
        return MarkAsDirtyAndResubscribe();
    }
    const int32_t level = technology->Level();
    if (level != _levelBeforeResearch)
        return CurrentState->OpenPreviousAfterResearch ? AppViewModel::Forms()->OpenPrevious()
                                                       : AppViewModel::Forms()->Leave();

    const auto type = technology->Type();
    const auto& info = *type->TechnologyInfo;
    const int32_t maxLevel = technology->MaxLevel();
    TitleText.SetLocalizedValue("forms-techInfo-technology", LocalizedText::TextOf(type->Name).Replace("\n", ""));
    TechId.Set(type->Id);
    Level.SetLocalizedValue("forms-techInfo-level", level, maxLevel);
    Description.Set(LocalizedText::TextOf(type->Description));
    CommonDescription.Set(LocalizedText::TextOf(level > 0 ? info.UpgradeDescription : info.BonusDescription));
    UpgradeOrDevelopingLabel.Set(level > 0);
    IsDeveloped.Set(level == maxLevel);
    ShowInstantUpgradeControl.Set(Features()->InstantTechBuyingEnabled);

    ShowLevelsInfo.Set(info.LevelsCount() > 1);
    ShowCurrentBonus.Set(level > 0);
    ShowNextBonus.Set(level < maxLevel);
    const TechnologyLevel reached{.Level = level, .Info = info.GetLevelInfo(level), .HidesSpecialTargets = true};
    Current->Set(reached);
    Next->Set({.Level = level + 1, .Info = info.GetLevelInfo(level + 1), .HidesSpecialTargets = true}, reached);

    ShowDepended(user, *type, level);
    ShowRequired(user, *technology);
    if (!MailHelper::ContainsFirstScrollReport(user)) {
        constexpr int32_t ScrollReports = 4;
        QuestCompletionByClient::TryComplete(user, QuestCompletionByClientCode::OpenAdviser, ScrollReports);
    }
    Job->Set(user, technology->InProgress() ? BoostState::For(CurrentState->SceneObjectRef) : nullptr);
    RefreshOnNormalized(user);
}

void TechInfoContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& technology = CurrentState->SceneObjectRef.Get(user);
    if (!technology) return;
    ShowCancel.Set(ShopWrapper::CanStillCancel(*technology));
    ShowPrice(user, technology);
}

/// Returns the sort key for objects that a technology unlocks. The order is technologies, troops, buildings.
static int32_t OrderOf(const RequiredObject& object) {
    const auto type = StaticData::GetObjectType(object.TypeId);
    if (!type) return 0;
    if (type->IsBuilding()) return 4;
    if (type->IsTroop()) return 3;
    return type->IsTechnology() ? 2 : 1;
}

/// Shows the troops that this technology improves. Before its first research, also shows the objects that it unlocks.
void TechInfoContext::ShowDepended(const UserReadGuard& user, const SceneObjectType& type, int32_t level) {
    auto unlocked =
        level > 0 ? List<Ref<RequiredObject>>::New() : StaticData::GetRequirements(type, /*ignoreDuplicates=*/true);
    // This technology unlocks more objects than fit on the screen. Show only the first one.
    if (TechnologyTypeId{type.Id} == TechnologyTypeId::CommandCenter) unlocked = unlocked.Take(1);
    IsDeveloping.Set(unlocked.Count() > 0);
    DependedItems->Set(
        user, unlocked.OrderBy([](const auto& object) { return std::pair(OrderOf(*object), object->TypeId); }));
    ShowImprovedTroops(*type.TechnologyInfo, level);
}

/// Shows the troops that the technology improves. Technologies with a single level only unlock something, so the list
/// is empty for them.
void TechInfoContext::ShowImprovedTroops(const TechnologyTypeInfo& technology, int32_t level) {
    if (technology.LevelsCount() < 2) return DependedTroops->Clear();
    // A technology has only one of these bonuses for troops, so use the first bonus that is set. Its keys are the types
    // of troops that it improves.
    using Info = TechnologyLevelInfo;
    const auto info = technology.GetLevelInfo(std::max(level, 1));
    for (const auto bonus : {&Info::TroopsAttackBonus, &Info::TroopsDefBonus, &Info::TroopsMoveSpeedBonus,
                             &Info::TroopsConstructionSpeedBonus, &Info::TroopsCreditsConsumptionBonus,
                             &Info::TroopsMaxCountBonus, &Info::TroopsBonus})
        if (const auto& troops = (*info).*bonus)
            return DependedTroops->Set(troops.Keys().Select(&StaticData::GetObjectType));
    DependedTroops->Clear();
}

static std::optional<int32_t> MissingUserLevel(const UserReadGuard& user, const SceneObject& technology) {
    const auto sale = technology.SaleableInfo();
    const auto level = sale ? sale->RequiredUserLevel : std::nullopt;
    return level && user.Experience().Level() < *level ? level : std::nullopt;
}

/// Lists what the player lacks to research this technology: a player level, buildings and other technologies. Missing
/// items are left out, because they are shown as a part of the price. The parts of the drawing have their own list,
/// because the player can buy them on this screen.
void TechInfoContext::ShowRequired(const UserReadGuard& user, const SceneObject& technology) {
    const auto missingLevel = MissingUserLevel(user, technology);
    RequiredObjects->Set(missingLevel ? List{*missingLevel} : List<int32_t>::New());
    if (const auto& missing = technology.Buyable().MissingObjects)
        RequiredObjects->Add(user, missing.Where([&](const auto& required) {
            const bool isItem = required->RequiredType == RequiredType::BlackMarketPackItem;
            return !isItem && !StaticData::IsDrawingForTechnology(required->TypeId, technology.TypeId);
        }));
    IsRequirementsBlockAvailable.Set(RequiredObjects->Count() > 0);
    Drawings->Set(user, DrawingContext::GetParts(user, technology));
    const auto sale = technology.SaleableInfo();
    ShowBlackCrystalsDescription.Set(sale && sale->Price && sale->Price->BlackCrystals > 0);
    if (ShowBlackCrystalsDescription)
        BlackCrystalsDescription.SetLocalizedValue("forms-techInfo-blackCrystalsDescription");
    else
        BlackCrystalsDescription.Set("");
}

/// Shows the price and the time of the research, and whether the player can start it now. Missing items for upgrades
/// don't matter, because the player can buy them when starting the research.
void TechInfoContext::ShowPrice(const UserReadGuard& user, const Ref<SceneObject>& technology) {
    const auto& missing = technology->Buyable().MissingObjects;
    const bool hasRequirements =
        !missing || missing.All([](const auto& required) { return IsUpgradeItem(*required); });
    const bool hasNextLevel = technology->NextLevel() > 0;
    const bool isRunning = technology->ConstructionInfo->ConstructionStartTime.has_value();
    IsAvailable.Set(hasRequirements && hasNextLevel && !isRunning && !MissingUserLevel(user, *technology));
    SaleInfo->Set(user, technology);
}

/// Starts the research. If `isInstant` is true, finishes it at once for gold. The player may have to confirm the price
/// in gold.
void TechInfoContext::Buy(bool isInstant) {
    const auto& technology = CurrentState->SceneObjectRef;
    const auto buy = DoLater<BuyCmd>(New<BuyTechnologyCmd>(technology, isInstant));
    const auto resources = (isInstant ? *SaleInfo->InstantPrice : *SaleInfo->Price).Resources();
    const auto price = resources ? resources->Clone() : nullptr;
    // If the player lacks something, this call shows what is missing. If it is resources, the player can get them, and
    // `buy` is called afterwards.
    if (!CheckConstruction(technology, price, isInstant, buy)) return;
    if (isInstant)
        MiniBankHelper::ValidatePurchase({.Price = price,
                                          .OnOkCallback = buy,
                                          .DescriptionText = Localized("popup-purchaseConformation-instant")});
    else
        buy();
}

void TechInfoContext::OnCancelClick() {
    if (IsBusy) return;
    const auto& technology = CurrentState->SceneObjectRef;
    vantrel::Ask(CancelQuestion(technology), UnlessTooLateToCancel(technology, DoLater(New<CancelBuyCmd>(technology))));
}

void TechInfoContext::OnOpenLevelsInfo() {
    AppViewModel::Forms()->Open(New<TechLevelsInfoState>(CurrentState->SceneObjectRef));
}

}
