#include "screens/troops/training/UnitRequiredObjectsContext.h"

#include "base/Register.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

VANTREL_TYPE(UnitRequiredObjectsContext, Context, FIELD(RequiredItems), FIELD(ShowRequired), FIELD(Level))

void UnitRequiredObjectsContext::Clear() {
    _mode = UnitInfoFormMode::NonBuyUnits;
    RequiredItems->Clear();
    ShowRequired.Set(false);
    Level.Set("");
}

void UnitRequiredObjectsContext::Set(const UserReadGuard& user, const Ref<const SceneObjectType>& type,
                                     UnitSource source) {
    Clear();
    if (source == UnitSource::NonBuyingSource) return;
    _mode = UnitInfoFormMode::CanBuy;
    if (source == UnitSource::BlackMarket)
        CheckBlackMarket(user, *type);
    else
        CheckObjects(user, type);
}

/// Shows the buildings and technologies that this troop type requires and the player lacks. Special forces also require
/// a player level. It is checked last, and is only shown if nothing else is missing.
void UnitRequiredObjectsContext::CheckObjects(const UserReadGuard& user, const Ref<const SceneObjectType>& type) {
    const auto object = user.Buying().GetBuyingObject(type);
    const auto missingObjects = object ? object->Buyable().MissingObjects : nullptr;
    if (!missingObjects.IsNullOrEmpty()) {
        _mode = UnitInfoFormMode::SomeMissing;
        RequiredItems->Set(user, missingObjects);
        ShowRequired.Set(true);
        return;
    }
    const TroopsTypeId id{type->Id};
    const bool isSpecialForces =
        id >= TroopsTypeId::SpecialForcesInfantryUnit1 && id <= TroopsTypeId::SpecialForcesInfantryUnit4;
    if (!isSpecialForces) return;
    constexpr int32_t FirstLevel = 1;
    const auto sale = type->SaleableInfo ? type->SaleableInfo->GetLevelInfo(FirstLevel) : nullptr;
    CheckLevel(user, sale ? sale->RequiredUserLevel.value_or(0) : 0);
}

/// Checks whether the player can buy these troops on the black market. This requires a player level, and there is a
/// limit of purchases for each day. Strategic units have their own level and their own limit. Missiles have their own
/// level, but share the limit with ordinary troops.
void UnitRequiredObjectsContext::CheckBlackMarket(const UserReadGuard& user, const SceneObjectType& type) {
    const auto data = StaticData::Current()->BlackMarketData;
    const bool isStrategy = type.TroopsInfo->IsStrategy();
    const bool isMissile = type.TroopsInfo->GroupId == TroopsGroupId::Missile;
    int32_t requiredLevel = data->TroopsMinimalUserLevel;
    if (isMissile) requiredLevel = data->MissilesMinimalUserLevel;
    if (isStrategy) requiredLevel = data->StrategyTroopsMinimalUserLevel;
    if (!CheckLevel(user, requiredLevel)) return;

    const auto& market = user.BlackMarket();
    const bool isLimitReached = isStrategy
                                    ? market.StrategyTroopsPurchasesCount() >= data->StrategyTroopsPurchasesDailyLimit
                                    : market.TroopsPurchasesCount() >= data->TroopsPurchasesDailyLimit;
    if (!isLimitReached) return;
    _mode = UnitInfoFormMode::DayPurchaseLimitReached;
    Level.SetLocalizedValue("forms-unitInfo-dailyPurchaseLimitReached");
}

bool UnitRequiredObjectsContext::CheckLevel(const UserReadGuard& user, int32_t requiredLevel) {
    if (user.Experience().Level() >= requiredLevel) return true;
    _mode = UnitInfoFormMode::SomeMissing;
    RequiredItems->Set(List{requiredLevel});
    ShowRequired.Set(true);
    return false;
}

}
