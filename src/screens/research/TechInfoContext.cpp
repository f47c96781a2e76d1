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
#include "model/settings/FeatureSettings.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/mail/MailHelper.h"
#include "screens/purchase/ConstructionCheck.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(TechnologySaleInfoContext, Context,
    "Assets.Mobile.ViewModel.Base.Forms.TechInfo.TechnologySaleInfoContext",
    FIELD(Price), FIELD(InstantPrice), FIELD(IsSoonFree), FIELD(ConstructionSeconds), FIELD(Experience))
VANTREL_TYPE(TechInfoContext, FormContextBase, "Assets.Mobile.ViewModel.Base.Forms.TechInfo.TechInfoContext",
    FIELD(TechId), FIELD(Level), FIELD(Description), FIELD(CommonDescription), FIELD(IsDeveloped),
    FIELD(UpgradeOrDevelopingLabel), FIELD(ShowCurrentBonus), FIELD(ShowNextBonus), FIELD(ShowLevelsInfo),
    FIELD(Current), FIELD(Next), FIELD(DependedTroops), FIELD(DependedItems), FIELD(IsDeveloping),
    FIELD(RequiredObjects), FIELD(IsRequirementsBlockAvailable), FIELD(Drawings), FIELD(BlackCrystalsDescription),
    FIELD(ShowBlackCrystalsDescription), FIELD(IsAvailable), FIELD(ShowInstantUpgradeControl), FIELD(SaleInfo),
    FIELD(Job), FIELD(ShowCancel), METHOD(OnBuyClick), METHOD(OnBuyInstantlyClick), METHOD(OnCancelClick),
    METHOD(OnOpenLevelsInfo))

/// Shows what the next level of a technology costs, how long it takes and what it brings.
void TechnologySaleInfoContext::Set(const UserReadGuard& user, const Ref<SceneObject>& ref) {
    const auto& technology = *ref;
    const auto type = technology.Type();
    Experience.Set(user.Experience().GetPoints(ref, true));
    const TimeSpan time(user.ConstructionData()->GetConstructionTicks(*type, technology.Level(), 0, false));
    ConstructionSeconds.Set(FormatHelper::GetDateTimeString(time, DateFormatModes::Short));
    IsSoonFree.Set(BoostsHelper::IsSoonFree(user, time));
    const auto sale = technology.SaleableInfo();
    if (!sale) {
        Price->Set(nullptr);
        InstantPrice->Set(nullptr);
        return;
    }
    const auto more = AdditionalResources::Of(sale.Get());
    Price->SetPrice(user, sale->Price, more);
    InstantPrice->SetPrice(user, user.Shop().GetInstantPrice(*type, technology.NextLevel()), more);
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

void TechInfoContext::Subscribe(const UserReadGuard& user) {
    const auto& technology = NotEmptyState()->SceneObjectRef.Get(user);
    if (!technology) return;
    _lastLevel = technology->Level();
    Subscriber.EnableOnNormalized(user);
    const auto isItsDrawing = [id = StaticData::GetDrawingId(technology->TypeId)](const Ref<SceneObject>& drawing) {
        return drawing->TypeId == id;
    };
    Subscriber.Enable(user.Drawings().OnAdded, isItsDrawing);
    Subscriber.Enable(user.Drawings().OnRemoved, isItsDrawing);
    Subscriber.Enable(technology->Buyable().OnChanged);
    const auto& constructable = technology->ConstructionInfo->Constructable();
    Subscriber.Enable(constructable.OnConstructionStarted);
    Subscriber.Enable(constructable.OnLevelChanged);
}

/// Shows a technology with its bonuses and requirements. Leaves the screen after the research has finished.
void TechInfoContext::Refresh(const UserReadGuard& user) {
    const auto technology = NotEmptyState()->SceneObjectRef.Get(user);
    if (!technology) return AppViewModel::Forms()->OpenPrevious();
    // If the player cancels a research from an earlier session, the object of the technology is replaced by another
    // one.
    if (const auto current = user.Technologies()[technology->TypeId]; current && current != technology) {
        CurrentState->SceneObjectRef.Set(user, current);
        return MarkAsDirtyAndResubscribe();
    }
    const int32_t level = technology->Level();
    if (level != _lastLevel)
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
    ShowCancel.Set(ShopWrapperReadOnly::GetCancelTimeLeftSeconds(*technology).has_value());
    ShowPrice(user, technology);
}

/// Returns the sort key for objects that a technology unlocks. The order is technologies, troops, buildings.
static int32_t OrderOf(const RequiredObject& object) {
    const auto type = StaticData::GetObjectType(object.TypeId);
    return !type ? 0 : type->IsBuilding() ? 4 : type->IsTroop() ? 3 : type->IsTechnology() ? 2 : 1;
}

/// Shows what this technology unlocks, and the troops that it improves.
void TechInfoContext::ShowDepended(const UserReadGuard& user, const SceneObjectType& type, int32_t level) {
    auto depended = level > 0 ? List<Ref<RequiredObject>>::New() : StaticData::GetDepenedRequireds(type, true);
    // Too many objects depend on this technology to show them all.
    if (TechnologyTypeId{type.Id} == TechnologyTypeId::CommandCenter) depended = depended.Take(1);
    IsDeveloping.Set(depended.Count() > 0);
    DependedItems->Set(
        user, depended.OrderBy([](const auto& object) { return std::pair(OrderOf(*object), object->TypeId); }));

    const auto& technology = *type.TechnologyInfo;
    if (technology.LevelsCount() < 2) return DependedTroops->Clear();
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

/// Shows what the player lacks to research this technology.
void TechInfoContext::ShowRequired(const UserReadGuard& user, const SceneObject& technology) {
    const auto level = MissingUserLevel(user, technology);
    RequiredObjects->Set(level ? List{*level} : List<int32_t>::New());
    if (const auto& missing = technology.Buyable().MissingObjects)
        RequiredObjects->Add(user, missing.Where([&](const auto& required) {
            return required->RequiredType != RequiredType::BlackMarketPackItem &&
                   !StaticData::IsDrawingForTechnology(required->TypeId, technology.TypeId);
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

/// Shows the price, if the player can research the technology now.
void TechInfoContext::ShowPrice(const UserReadGuard& user, const Ref<SceneObject>& technology) {
    const auto& buyable = technology->Buyable();
    const bool isNothingMissing = !buyable.MissingObjects || buyable.MissingObjects.All([](const auto& required) {
        return IsUpgradeItem(*required);
    });
    IsAvailable.Set(isNothingMissing && technology->NextLevel() > 0 &&
                    !technology->ConstructionInfo->ConstructionStartTime && !MissingUserLevel(user, *technology));
    SaleInfo->Set(user, technology);
}

/// Starts the research, or finishes it at once for gold.
void TechInfoContext::Buy(bool isInstant) {
    const auto& technology = CurrentState->SceneObjectRef;
    const auto buy = Agreed<BuyCmd>(New<BuyTechnologyCmd>(technology, isInstant));
    const auto price = (isInstant ? *SaleInfo->InstantPrice : *SaleInfo->Price).Resources();
    const auto cost = price ? price->Clone() : nullptr;
    if (!CheckConstruction(technology, cost, isInstant, buy)) return;
    if (isInstant)
        MiniBankHelper::ValidatePurchase({.Price = cost, .OnOkCallback = buy});
    else
        buy();
}

void TechInfoContext::OnCancelClick() {
    if (IsBusy) return;
    const auto& technology = CurrentState->SceneObjectRef;
    vantrel::Ask(CancelQuestion(technology), UnlessTooLateToCancel(technology, Agreed(New<CancelBuyCmd>(technology))));
}

void TechInfoContext::OnOpenLevelsInfo() {
    AppViewModel::Forms()->Open(FormType::TechLevelsInfoForm, New<TechLevelsInfoState>(CurrentState->SceneObjectRef));
}

}
