#include "screens/buildings/BuildingShopContext.h"

#include <limits>
#include <tuple>

#include "base/Register.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSlotData.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/player/WorkerWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "screens/rules/BuildingInfoHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(BuildingShopItemContext, Context, "Assets.Mobile.ViewModel.Base.Forms.BuildingShop.BuildingShopItemContext",
    FIELD(BuildingTypeId), FIELD(Name), FIELD(Description), FIELD(IsLocked), FIELD(BuildingsCount), FIELD(BuildingsLimit),
    FIELD(CountText), FIELD(DefenseValue), METHOD(OnOpenCallback))
VANTREL_TYPE(BuildingShopContext, FormContextBase, "Assets.Mobile.ViewModel.Base.Forms.BuildingShop.BuildingShopContext",
    FIELD(Buildings), FIELD(Workers), FIELD(IsShowDefensiveBuildings), FIELD(Outside), FIELD(IsShowOutsideBuildings),
    FIELD(PositionScroll))

using Type = Ref<const SceneObjectType>;

void BuildingShopItemContext::Set(const UserReadGuard& user, const Data& data) {
    _data = data;
    const auto& type = *data.Type;
    BuildingTypeId.Set(type.Id);
    Name.Set(LocalizedText::TextOf(type.Name));
    Description.Set(LocalizedText::TextOf(type.Description));
    IsLocked.Set(data.IsLocked);
    BuildingsCount.Set(user.Sector().GetBuildingsCount(type.Id, 0));
    BuildingsLimit.Set(type.SaleableInfo->Limit);
    if (type.SaleableInfo->Limit == SaleableTypeInfo::NoLimit)
        CountText.Set("");
    else
        CountText.SetFormat("{0} / {1}", BuildingsCount.Value(), BuildingsLimit.Value());
    DefenseValue.Set(BuildingInfoHelper::GetDefencePoints(type).value_or(0));
}

void BuildingShopItemContext::OnOpenCallback() {
    AppViewModel::Forms()->Open(FormType::BuildingInfoForm,
                                New<BuildingInfoState>(_data.Type, _data.SlotId, _data.CurrentRobotRef));
}

void BuildingShopContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Workers().OnChanged); }

std::optional<SlotKindId> BuildingShopContext::CurrentSlotKind() const {
    if (!CurrentState->SlotId) return {};
    const auto slot = StaticData::Current()->SlotData->GetSlot(*CurrentState->SlotId);
    return slot ? std::optional(slot->KindId) : std::nullopt;
}

bool BuildingShopContext::CheckLayer(const SceneObjectType& type) const {
    if (!type.BuildingInfo->SlotKind || CurrentState->Layer == SceneLayer::All) return true;
    return type.BuildingInfo->IsFutureBuilding() == (CurrentState->Layer == SceneLayer::Future);
}

List<Type> BuildingShopContext::GetAvailableBuildings(const UserReadGuard& user, Tab tab) const {
    auto found = List<Type>::New();
    const bool isDefensive = tab == Tab::DefensiveBuildings;
    const auto groups = isDefensive ? List{BuildingGroupId::Defensive, BuildingGroupId::DecorForLand, BuildingGroupId::DecorForSector}
                                    : List{BuildingGroupId::Administrative, BuildingGroupId::Resource, BuildingGroupId::Vantrel};
    for (const auto group : groups) {
        const auto* types = user.Buying().AvailableBuildings().Find(group);
        if (!types) continue;
        for (const auto& type : *types) {
            // Ores are there from the beginning.
            const bool isOre = type->Id >= BuildingTypeId::BuildingIdHousingEstateOre && type->Id <= BuildingTypeId::BuildingIdTitaniumOre;
            if (isDefensive || (!isOre && CheckLayer(*type))) found.Add(type);
        }
    }
    return found;
}

void BuildingShopContext::Refresh(const UserReadGuard& user) {
    NotEmptyState();
    IsShowOutsideBuildings.Set(TabNavigation && TabNavigation->CurrentIndex() == static_cast<int32_t>(Tab::OutsideBuildings));
    if (IsShowOutsideBuildings) return void(TitleText.SetLocalizedValue("forms-buildingShop-outsideBuildings"));
    const auto slotKind = CurrentSlotKind();
    const bool isDefensive = slotKind == SlotKindId::Turrets || slotKind == SlotKindId::Robots ||
                             slotKind == SlotKindId::Decor || slotKind == SlotKindId::FutureWall;
    IsShowDefensiveBuildings.Set(isDefensive);
    TitleText.SetLocalizedValue(isDefensive && slotKind != SlotKindId::Decor ? "forms-buildingShop-towerDefence"
                                                                            : "forms-buildingShop-title");
    Workers->Set(isDefensive ? List<int32_t>::New() : ConstructionWorkerHelper::GetPlaces(user, WorkerTypes::BuildWorker));
    auto types = GetAvailableBuildings(user, isDefensive ? Tab::DefensiveBuildings : Tab::RegularBuildings);
    if (slotKind) types = types.Where([&](const Type& type) { return type->BuildingInfo->SlotKind == slotKind; });
    if (isDefensive && !CurrentState->CurrentRobotRef.IsNull()) {
        // Only better ones take its place.
        const auto current = BuildingInfoHelper::GetDefencePoints(*CurrentState->CurrentRobotRef.Get(user)->Type());
        types = types.Where([&](const Type& type) { return current && BuildingInfoHelper::GetDefencePoints(*type) > current; });
    }
    auto items = types.Select([&](const Type& type) {
        const auto sold = user.Buying().GetBuyingObject(type);
        return BuildingShopItemContext::Data{type, CurrentState->SlotId, sold && sold->Buyable().IsLocked(),
                                             CurrentState->CurrentRobotRef};
    });
    const auto placeOf = [&](const BuildingShopItemContext::Data& item) {
        constexpr auto last = std::numeric_limits<int32_t>::max();
        const auto weight = isDefensive ? BuildingInfoHelper::GetDefencePoints(*item.Type)
                                        : (item.Type->GraphicsInfo ? item.Type->GraphicsInfo->ShopWeight : std::nullopt);
        return std::tuple(item.Type->Id != CurrentState->PriorityBuildingId, item.IsLocked, weight.value_or(last), item.Type->Id);
    };
    items.Sort([&](const auto& a, const auto& b) { return placeOf(a) < placeOf(b); });
    Buildings->Set(user, items);
    if (CurrentState->ScrollBuildingId)
        if (const int32_t at = items.FindIndex([&](const auto& item) { return item.Type->Id == *CurrentState->ScrollBuildingId; }); at >= 0)
            PositionScroll.Set(at);
}

}
