#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/TimeSpan.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ApplyItemUndoState;
class BlackMarketItem;
class LevelUpUndoState;
class RequiredObject;
class Resources;
class SceneObjectType;
class TroopsAddUndoState;
class UserPrize;
class VipUndoState;
enum class BoostTypeId : int32_t;

/// What a prize changed beside its own amounts, to take it back.
class RewardUndoState : public Object {
public:
    Ref<LevelUpUndoState> LevelUpState;
    Ref<VipUndoState> VipState;
    Ref<TroopsAddUndoState> Troops;
    List<Ref<ApplyItemUndoState>> AppliedItemStates = List<Ref<ApplyItemUndoState>>::New();
    double AddedExternalBuidlingScrews = 0;
};

/// What everything costs. A null price means that it isn't offered; every price is the caller's own.
class ShopWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Of reaching that level.
    Ref<Resources> GetPrice(const SceneObjectType& sot, int32_t level, bool withDiscount) const;
    /// As the player pays it now: with the discount of an event, in whole numbers.
    Ref<Resources> GetPriceWithDiscount(const SceneObjectType& sot, int32_t level, bool withDiscount) const;
    static int32_t GetConstructionBlockPrice(const SceneObjectType& sot, int32_t level);
    bool HasRequiredObject(const RequiredObject& ro) const;

    /// Of reaching that level at once.
    Ref<Resources> GetInstantPrice(const SceneObjectType& sot, int32_t nextLevel) const;
    Ref<Resources> GetInstantPrice(const SceneObjectType& sot, int32_t nextLevel, TimeSpan constructionTime) const;
    /// So much time costs nothing.
    TimeSpan GetFreeBoostMinutes() const;
    /// What a construction would take without the player's effects, whose help isn't to lower a price.
    TimeSpan RemoveAdditionalEffectBonusesIfNeeded(std::optional<BoostTypeId> typeId, TimeSpan duration,
                                                   int32_t troopsTypeId) const;
    /// Gold for an hour of a wait that long.
    static double CalcPricePerHourSquare(double timeInHours);
    /// Within the limits, in steps of 5.
    static double NormalizePrice(double price, bool upperBoundOff);
    static double CalcBoostPrice(double timeInHours, bool upperBoundOff) {
        return NormalizePrice(CalcPricePerHourSquare(timeInHours) * timeInHours, upperBoundOff);
    }

    Ref<Resources> GetBlackMarketItemPrice(const Ref<const BlackMarketItem>& type) const;
    Ref<Resources> GetBlackMarketItemPrice(int32_t typeId) const;
};

class ShopWrapper : public ShopWrapperReadOnly {
public:
    using ShopWrapperReadOnly::ShopWrapperReadOnly;

    /// Resources, drawing parts, experience, skill points and level-up points at once; the rest comes with the server's
    /// next state. Gives what to undo it with.
    Ref<RewardUndoState> GivePrize(const UserPrize& prize);
    void UndoGivePrize(const RewardUndoState& rewardState, const UserPrize& prize);
};

}
