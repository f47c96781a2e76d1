#include "screens/buildings/BuildingShopContext.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSlotData.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/player/WorkerWrapper.h"
#include "model/quests/TriggerManager.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "screens/buildings/BuildingBonuses.h"
#include "screens/buildings/BuildingInfoHelper.h"
#include "screens/quests/QuestsUtils.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(BuildingShopItemContext, Context,
    FIELD(BuildingTypeId), FIELD(Name), FIELD(Description), FIELD(IsLocked), FIELD(IsRecommended), FIELD(CountText),
    FIELD(DefencePercentValue), FIELD(SaleInfo), FIELD(Missing), FIELD(StatueProgress), METHOD(OnOpenCallback))
VANTREL_TYPE(BuildingShopContext, FormContextBase,
    FIELD(Buildings), FIELD(Workers), FIELD(Outside), FIELD(IsShowOutsideBuildings), FIELD(IsSpecialSlot),
    FIELD(PositionScroll))

using Type = Ref<const SceneObjectType>;

int32_t BuildingShopItemContext::KeyOf(const Data& data) { return data.Type->Id; }

/// Returns a text with the defence bonus of the building's first level. For a robot, the text also contains its power.
/// Returns "" if the building doesn't defend the base.
static String GetDefenceText(const UserReadGuard& user, const SceneObjectType& type) {
    const auto points = BuildingInfoHelper::GetDefencePoints(type);
    if (!points) return "";
    const auto percent = Localized("forms-global-variableWithPercentageAndPlus",
                                   DefenseCenterWrapper::ConvertDefenceBonusToPercentage(*points));
    const auto power = RoundHalfToEven(GetRobotPower(user, *type.BuildingInfo->GetLevelInfo(1)));
    return power > 0 ? Format("{0}   {1}", percent, Localized("forms-buildingShop-robotPower", power)) : percent;
}

/// Returns how many buildings of this type the player can have. `count` is the number that the player already has.
/// Defences also need a free slot of their `SlotKind`. If `isReplacement` is true, the slot of the replaced robot is
/// available too.
static int32_t GetMaximumCount(const UserReadGuard& user, const SceneObjectType& type, int32_t count,
                               bool isReplacement) {
    const auto& building = *type.BuildingInfo;
    const int32_t limit = type.SaleableInfo->Limit;
    if (!building.IsDefensive() || !building.SlotKind) return limit;
    int32_t usableSlots = count + user.Sector().GetEmptySlotsCountByKindId(*building.SlotKind);
    if (isReplacement) ++usableSlots;  // the replaced robot leaves its slot
    return std::min(limit, usableSlots);
}

/// Returns a text that names the first missing requirement, for example another building, a won raid or a player level.
static String DescribeMissingRequirement(const UserReadGuard& user, const SceneObject& sold,
                                         std::optional<int32_t> slotId) {
    if (sold.Buyable().Status == BuyableStatus::ExistingObjectsOfSameTypeShouldHaveMaxLevel)
        return Localized("controls-upgradeObjectControll-warning-ExistingObjectsOfSameTypeShouldHaveMaxLevel");
    // `RelatedObjItemContext` is a row that describes a requirement. Only its texts are used here.
    const auto required = New<RelatedObjItemContext>();
    const auto missing = BuildingInfoHelper::GetRequiredObjects(sold);
    if (missing.Count() > 0)
        required->Set(user, missing[0]);
    else if (const auto raid = BuildingInfoHelper::GetRequiredRaid(user, sold))
        required->Set(RelatedObjItemContext::WonRaid{*raid});
    else if (const auto level = BuildingInfoHelper::GetRequiredUserLevel(sold, slotId))
        required->Set(*level);
    return Format("{0}: {1}", Localized("forms-buildingShop-needs"), required->NameAndLevel());
}

/// Shows the building type with its price. If the building is locked, also shows the first missing requirement.
void BuildingShopItemContext::Set(const UserReadGuard& user, const Data& data) {
    _data = data;
    const auto& type = *data.Type;
    BuildingTypeId.Set(type.Id);
    Name.Set(LocalizedText::TextOf(type.Name));
    Description.Set(LocalizedText::TextOf(type.Description));
    IsLocked.Set(data.IsLocked);
    IsRecommended.Set(data.IsRecommended);
    const int32_t count = user.Sector().GetBuildingsCount(type.Id, /*minLevel=*/0);
    if (type.SaleableInfo->Limit == SaleableTypeInfo::NoLimit)
        CountText.Set("");
    else
        CountText.SetFormat("{0} / {1}", count, GetMaximumCount(user, type, count, !data.CurrentRobotRef.IsNull()));
    DefencePercentValue.Set(GetDefenceText(user, type));
    const auto sold = user.Buying().GetBuyingObject(data.Type);
    if (!sold) return;
    ShowPrice(user);
    StatueProgress->Set(user, *sold);  // statues require an achievement
    Missing.Set(data.IsLocked ? DescribeMissingRequirement(user, *sold, data.SlotId) : "");
}

void BuildingShopItemContext::ShowPrice(const UserReadGuard& user) {
    if (const auto sold = user.Buying().GetBuyingObject(_data.Type))
        SaleInfo->Set(user, sold, _data.CurrentRobotRef.Get(user));
}

/// Opens the building's own screen, where the player can build it on the chosen slot. If no slot was chosen, the
/// building gets the next free slot.
void BuildingShopItemContext::OnOpenCallback() {
    const auto user = AppModel::ReadUser();
    auto slot = _data.SlotId;
    // If the player has just built on the chosen slot and returned to this list, the slot is no longer empty. Then use
    // the next free one. The slot of a robot that the player wants to replace is never empty, so keep it.
    const bool hasJustBuiltThere = slot && _data.CurrentRobotRef.IsNull() && !user.Sector().SlotIsEmpty(*slot);
    if (!slot || hasJustBuiltThere)
        if (const auto free = user.Sector().GetTargetSlot(BuildingTypeId)) slot = free;
    AppViewModel::Forms()->Open(New<BuildingInfoState>(_data.Type, slot, _data.CurrentRobotRef));
}

void BuildingShopContext::OpenOutposts() {
    AppViewModel::Forms()->Open(FormType::BuildingShopForm, FormNavigation::OpenTab(Tab::OutsideBuildings));
}

void BuildingShopContext::Initialize(const UserReadGuard&) {
    NotEmptyState();
    // A quest may have recommended a building. Take this recommendation and clear it, so that the next visit doesn't
    // show it again.
    auto& recommendedTypeId = QuestsUtils::Hints().RecommendedQuestBuildingTypeId;
    _recommended = recommendedTypeId;
    recommendedTypeId = {};
}

void BuildingShopContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Workers().OnChanged);
    // A new technology or a new player level can unlock buildings, so refresh the list.
    Subscriber.Enable(user.Technologies().OnChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
    Subscriber.EnableOnNormalized(user);
}

void BuildingShopContext::RefreshOnNormalized(const UserReadGuard& user) {
    for (int32_t i = 0; i < Buildings->Count(); ++i) (*Buildings)[i]->ShowPrice(user);
}

std::optional<SlotKindId> BuildingShopContext::CurrentSlotKind() const {
    if (!CurrentState->SlotId) return {};
    const auto slot = StaticData::Current()->SlotData->GetSlot(*CurrentState->SlotId);
    return slot ? std::optional(slot->KindId) : std::nullopt;
}

bool BuildingShopContext::IsDefensive() const {
    const auto kind = CurrentSlotKind();
    return kind == SlotKindId::Turrets || kind == SlotKindId::Robots || kind == SlotKindId::Decor ||
           kind == SlotKindId::Wall || kind == SlotKindId::Gate || kind == SlotKindId::FutureWall;
}

bool BuildingShopContext::CheckLayer(const SceneObjectType& type) const {
    if (!type.BuildingInfo->SlotKind || CurrentState->Layer == SceneLayer::All) return true;
    return type.BuildingInfo->IsFutureBuilding() == (CurrentState->Layer == SceneLayer::Future);
}

/// Returns the types of buildings that the player can put on the chosen slot. If the player wants to replace a robot,
/// returns only robots with more defence points. If no slot was chosen, returns all types except defences and
/// decorations.
BuildingShopContext::Types BuildingShopContext::GetAvailableBuildings(const UserReadGuard& user) const {
    auto buildings = Types::New();
    const bool isDefensive = IsDefensive();
    // The screen shows either defences and decorations, or all other buildings.
    const auto groups =
        isDefensive ? List{BuildingGroupId::Defensive, BuildingGroupId::DecorForLand, BuildingGroupId::DecorForSector}
                    : List{BuildingGroupId::Administrative, BuildingGroupId::Resource, BuildingGroupId::Vantrel};
    for (const auto group : groups) {
        const auto* types = user.Buying().AvailableBuildings().Find(group);
        if (!types) continue;
        for (const auto& type : *types) {
            // Skip ore deposits, because they exist from the start.
            const bool isOre = type->Id >= BuildingTypeId::BuildingIdHousingEstateOre &&
                               type->Id <= BuildingTypeId::BuildingIdTitaniteOre;
            // The shop can be open for the base or for the city of the future (`CurrentState->Layer`). `CheckLayer`
            // skips the buildings of the other place. Defences need no such check, because only those that fit on the
            // chosen slot are kept below.
            if (isDefensive || (!isOre && CheckLayer(*type))) buildings.Add(type);
        }
    }
    if (const auto kind = CurrentSlotKind())
        buildings = buildings.Where([&](const Type& type) { return type->BuildingInfo->SlotKind == kind; });
    if (!isDefensive || CurrentState->CurrentRobotRef.IsNull()) return buildings;
    // A robot can be replaced only by a better one.
    const auto currentPoints = BuildingInfoHelper::GetDefencePoints(*CurrentState->CurrentRobotRef.Get(user)->Type());
    return buildings.Where(
        [&](const Type& type) { return currentPoints && BuildingInfoHelper::GetDefencePoints(*type) > currentPoints; });
}

/// Shows the buildings that the player can build, or the outposts if their tab is open.
void BuildingShopContext::Refresh(const UserReadGuard& user) {
    IsShowOutsideBuildings.Set(TabNavigation &&
                               TabNavigation->CurrentIndex() == static_cast<int32_t>(Tab::OutsideBuildings));
    if (IsShowOutsideBuildings) return void(TitleText.SetLocalizedValue("forms-buildingShop-outsideBuildings"));
    const bool isDefensive = IsDefensive();
    TitleText.SetLocalizedValue(isDefensive && CurrentSlotKind() != SlotKindId::Decor
                                    ? "forms-buildingShop-towerDefence"
                                    : "forms-buildingShop-title");
    // Defences need no builder, so don't show the builders for them.
    Workers->Set(isDefensive ? List<int32_t>::New()
                             : ConstructionWorkerHelper::GetPlaces(user, WorkerTypes::BuildWorker));
    ShowBuildings(user, GetAvailableBuildings(user));
    // Return to the previous screen if nothing more can be built here. For the replacement of a robot, this means that
    // there is no better robot. Otherwise it means that all slots are used.
    const auto kind = CurrentSlotKind();
    IsSpecialSlot.Set(kind && kind != SlotKindId::Standard && kind != SlotKindId::FutureStandard);
    const bool isReplacement = !CurrentState->CurrentRobotRef.IsNull();
    const bool areSlotsUsed = kind && user.Sector().GetEmptySlotsCountByKindId(*kind) == 0;
    const bool isNothingLeft = isReplacement ? Buildings->Count() == 0 : areSlotsUsed;
    if (isNothingLeft) AppViewModel::Forms()->OpenPrevious();
}

/// Sorts and shows the buildings, and scrolls to the requested one. `PriorityBuildingId` comes first, then the unlocked
/// buildings, then the locked ones. In each of these two groups, recommended buildings come first.
void BuildingShopContext::ShowBuildings(const UserReadGuard& user, const Types& types) {
    auto items = types.Select([&](const Type& type) {
        const auto sold = user.Buying().GetBuyingObject(type);
        return BuildingShopItemContext::Data{type, CurrentState->SlotId, sold && sold->Buyable().IsLocked(),
                                             type->Id == _recommended, CurrentState->CurrentRobotRef};
    });
    // `false` is sorted before `true`. So the priority building and the recommended buildings need a negated condition.
    const auto getSortKey = [&](const BuildingShopItemContext::Data& item) {
        constexpr auto Last = std::numeric_limits<int32_t>::max();
        // Stronger defences are further down. The configuration sets the order of other buildings (`ShopWeight`).
        std::optional<int32_t> weight;
        if (IsDefensive())
            weight = BuildingInfoHelper::GetDefencePoints(*item.Type);
        else if (item.Type->GraphicsInfo)
            weight = item.Type->GraphicsInfo->ShopWeight;
        return std::tuple(item.Type->Id != CurrentState->PriorityBuildingId, item.IsLocked, !item.IsRecommended,
                          weight.value_or(Last), item.Type->Id);
    };
    items.Sort([&](const auto& a, const auto& b) { return getSortKey(a) < getSortKey(b); });
    Buildings->Set(user, items);
    const auto scrollTypeId = CurrentState->ScrollBuildingId;
    if (!scrollTypeId) return;
    const int32_t index = items.FindIndex([&](const auto& item) { return item.Type->Id == *scrollTypeId; });
    if (index >= 0) PositionScroll.Set(index);
}

void BuildingShopContext::OnBackClick() {
    FormContext::OnBackClick();
    TellVisit();
}
void BuildingShopContext::Close() {
    FormContext::Close();
    TellVisit();
}

/// Informs the offer system that the player is looking at turrets, because there may be an offer for them.
void BuildingShopContext::TellVisit() const {
    if (CurrentState && Features()->PromotionOffers->Enabled && CurrentSlotKind() == SlotKindId::Turrets)
        AppModel::Promotions().Triggers->NoPurchaseDefensiveBuildingVisit();
}

}
