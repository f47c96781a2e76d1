#include "screens/troops/training/UnitRequiredObjectsContext.h"

#include "base/Register.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/TroopsTypeId.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

VANTREL_TYPE(UnitRequiredObjectsContext, Context,
    "Assets.Mobile.ViewModel.Base.Forms.UnitInfo.UnitRequiredObjectsContext",
    FIELD(RequiredItems), FIELD(ShowRequired), FIELD(Level))

void UnitRequiredObjectsContext::Clear() {
    _mode = UnitInfoFormMode::NonBuyUnits;
    RequiredItems->Clear();
    ShowRequired.Set(false);
    Level.Set("");
}

/// Finds out whether the player can get this troop type now, and shows what is missing.
void UnitRequiredObjectsContext::Set(const UserReadGuard& user, const Ref<const SceneObjectType>& type,
                                     UnitSource source, bool hasTechs) {
    Clear();
    if (source == UnitSource::NonBuyingSource) return;
    _mode = UnitInfoFormMode::CanBuy;
    if (source != UnitSource::BlackMarket || hasTechs) CheckObjects(user, type);
    if (source == UnitSource::BlackMarket && _mode == UnitInfoFormMode::CanBuy) CheckBlackMarket(user, *type);
}

/// Shows the buildings and technologies that this troop type requires and the player lacks.
void UnitRequiredObjectsContext::CheckObjects(const UserReadGuard& user, const Ref<const SceneObjectType>& type) {
    const auto object = user.Buying().GetBuyingObject(type);
    if (const auto missing = object ? object->Buyable().MissingObjects : nullptr; !missing.IsNullOrEmpty()) {
        _mode = UnitInfoFormMode::SomeMissing;
        RequiredItems->Set(user, missing);
        ShowRequired.Set(true);
        return;
    }
    const TroopsTypeId id{type->Id};
    if (id < TroopsTypeId::SpecialForcesInfantryUnit1 || id > TroopsTypeId::SpecialForcesInfantryUnit4) return;
    const auto sale = type->SaleableInfo ? type->SaleableInfo->GetLevelInfo(1) : nullptr;
    CheckLevel(user, sale ? sale->RequiredUserLevel.value_or(0) : 0);
}

/// Checks the player's level and today's number of purchases for troops from the black market.
void UnitRequiredObjectsContext::CheckBlackMarket(const UserReadGuard& user, const SceneObjectType& type) {
    const auto data = StaticData::Current()->BlackMarketData;
    const bool isStrategy = type.TroopsInfo->IsStrategy();
    const bool isMissile = type.TroopsInfo->GroupId == TroopsGroupId::Missile;
    if (!CheckLevel(user, isStrategy  ? data->StrategyTroopsMinimalUserLevel
                          : isMissile ? data->MissilesMinimalUserLevel
                                      : data->TroopsMinimalUserLevel))
        return;
    const auto& market = user.BlackMarket();
    const bool isOver = isStrategy ? market.StrategyTroopsPurchasesCount() >= data->StrategyTroopsPurchasesDailyLimit
                                   : market.TroopsPurchasesCount() >= data->TroopsPurchasesDailyLimit;
    if (!isOver) return;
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
