#include "model/heroes/InventoryWrapper.h"

#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/UserInventoryData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

bool InventoryWrapperReadOnly::HasData() const { return GameData().InventoryData != nullptr; }

List<Ref<SceneObject>> InventoryWrapperReadOnly::Items() const {
    const auto& data = GameData().InventoryData;
    if (!data || !data->InventoryItemsById) return List<Ref<SceneObject>>::New();
    return data->InventoryItemsById.Select([](const auto& item) { return item.Value; });
}

List<Ref<SceneObject>> InventoryWrapperReadOnly::GetPowderingInventoryItems() const {
    return Items().Where([](const auto& item) {
        const auto& construction = item->ConstructionInfo;
        return construction && construction->IsInProgress() && construction->IsDestruction;
    });
}

double InventoryWrapperReadOnly::GetPowderDustAmount(const SceneObject& item) const {
    const auto info = item.Type()->InventoryItemInfo;
    const auto level = info->GetLevelInfo(item.ConstructionInfo->Level + 1);
    if (!level) return 0;
    const double tier = info->RequiredTier ? Owner().Technologies->GetDustBonusCoeff(*info->RequiredTier) : 1;
    const double bonus = Owner().Effect->GetPowerEffect(EffectTypeId::ItemsDustBonus) + Owner().Sector->GetDustBonus();
    return (tier + bonus / 100) * level->PowderDustAmount;
}

UserInventoryData& InventoryWrapper::Data() {
    auto& data = GameData().InventoryData;
    if (!data) data = New<UserInventoryData>();
    if (!data->InventoryItemsById) data->InventoryItemsById = Dictionary<int64_t, Ref<SceneObject>>::New();
    return *data;
}

void InventoryWrapper::AddDust(double amount) { Data().DustAmount += amount; }

bool InventoryWrapper::TryRemoveInventoryItem(int64_t id, bool removeSealedInfo) {
    auto& data = Data();
    const bool removed = data.InventoryItemsById.Remove(id);
    return removed && removeSealedInfo && data.SealedItemDataById ? data.SealedItemDataById.Remove(id) : removed;
}

}
