#pragma once

#include <cstdint>
#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/TimeSpan.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Ability;
class AbilityImprovementPrice;
class AbilityType;
class AllianceCityTechnology;
class AllianceCityTechnologyType;
class AllianceResources;
class BlackMarketItem;
class ExternalBuilding;
class LevelUpUndoState;
class Location;
class QuestState;
class RequiredObject;
class Resources;
class SceneObject;
class SceneObjectType;
class SectorSkinType;
class Skill;
class TowerFortification;
class Troops;
class TroopsAddUndoState;
class TroopsHealing;
class TroopsOrder;
class TroopsTierObjLevelInfo;
class Unit;
class UserEditGuard;
class UserPrize;
class VipUndoState;
enum class BoostTypeId : int32_t;
enum class LossesType : int32_t;

/// What a prize changed beside its own amounts, to take it back.
class RewardUndoState : public Object {
public:
    Ref<LevelUpUndoState> LevelUpState;
    Ref<VipUndoState> VipState;
    Ref<TroopsAddUndoState> Troops;
    List<Action<UserEditGuard&>> AppliedItems = List<Action<UserEditGuard&>>::New();
    double AddedExternalBuidlingScrews = 0;
};

/// What everything costs. A null price means that it isn't offered; every price is the caller's own.
class ShopWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Of reaching that level, as long as the player doesn't have the building `without`.
    Ref<Resources> GetPrice(const SceneObjectType& sot, int32_t level, bool withDiscount,
                            const SceneObject* without = nullptr) const;
    /// What comes back when its construction is cancelled.
    Ref<Resources> GetCompensation(const SceneObject& object) const;
    /// As the player pays it now: with the discount of an event, in whole numbers.
    Ref<Resources> GetPriceWithDiscount(const SceneObjectType& sot, int32_t level, bool withDiscount) const;
    static int32_t GetConstructionBlockPrice(const SceneObjectType& sot, int32_t level);
    /// How many of each `BlackMarketPackType` the level takes; absent for none.
    static Dictionary<int32_t, int32_t> GetBlackMarketPacksPrice(const SceneObjectType& sot, int32_t level);
    bool HasRequiredObject(const RequiredObject& ro) const;
    /// The drawing that the player's next object of the type takes; null for none.
    Ref<const SceneObjectType> GetRequiredDrawingType(const SceneObjectType& sot) const;
    /// How many buildings of the type the player may have, with what other buildings add.
    int32_t LimitWithBonuses(const SceneObjectType& type) const;
    /// A construction can be cancelled so long after its start.
    static constexpr TimeSpan CancellationPeriod = TimeSpan(TimeSpan::TicksPerMinute);
    /// How many seconds of that time have passed; absent when it is over, or nothing is under construction.
    static std::optional<int32_t> GetCancelTimeLeftSeconds(const SceneObject& obj);
    static std::optional<int32_t> GetCancelTimeLeftSeconds(const Ability& obj);

    // Getting something at once, in `InstantPrices.cpp`.

    /// Of reaching that level.
    Ref<Resources> GetInstantPrice(const SceneObjectType& sot, int32_t nextLevel) const;
    Ref<Resources> GetInstantPrice(const SceneObjectType& sot, int32_t nextLevel, TimeSpan constructionTime) const;
    Ref<Resources> GetInstantTroopsPrice(const SceneObjectType& troopsType, int64_t count) const;
    Ref<AbilityImprovementPrice> GetInstantAbilityPrice(const AbilityType& type, int32_t level) const;

    /// Of finishing what runs. Technologies, skills and abilities go by their types, queues of troops by their groups.
    Ref<Resources> GetInstantObjectPrice(BoostTypeId typeId, std::optional<int64_t> objectId) const;
    /// Also of an object that could be begun; `useAcceleration` takes the player's bonuses into account then.
    Ref<Resources> GetInstantObjectBoostPrice(const Ref<SceneObject>& sceneObject, bool useAcceleration) const;
    Ref<Resources> GetInstantTroopsOrderPrice(const Ref<TroopsOrder>& order) const;
    Ref<Resources> GetInstantTroopsQueuePrice(const List<Ref<TroopsOrder>>& orders) const;
    Ref<Resources> GetInstantDailyQuestPrice(const QuestState& state) const;
    Ref<Resources> GetInstantSkillBoostPrice(const Skill& skill) const;
    Ref<Resources> GetInstantDragonAbilityBoostPrice(const Ability& ability) const;
    Ref<Resources> GetInstantHealingBoostPrice(const TroopsHealing& healing) const;
    Ref<Resources> GetInstantExternalBuildingBoostPrice(const ExternalBuilding& building) const;
    /// In screws.
    double GetInstantExternalBuildingBoostScrewsPrice(DateTime finishTime) const;
    Ref<Resources> GetInstantTroopsTierPrice(const TroopsTierObjLevelInfo& tierObjLevelInfo) const;
    Ref<Resources> GetInstantUnitReturnPrice(const Unit& unit) const;
    Ref<Resources> GetInstantAllianceTechPrice(const AllianceCityTechnology& technology) const;
    Ref<Resources> GetInstantAllianceCityPrice(DateTime upgradeFinishTime) const;

    Ref<Resources> GetInstantBoostPrice(TimeSpan timeToFinish, bool freeBoostEnabled) const;
    Ref<Resources> GetInstantBoostPrice(BoostTypeId typeId, DateTime finishTime, bool removeAdditionalEffectBonuses,
                                        bool freeBoostEnabled) const;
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

    // Of other buildings and the market, in `ServicePrices.cpp`.

    Ref<Resources> GetHealingPrice(const Troops& troops, bool instant) const;
    Ref<Resources> GetResurrectionPrice(const Troops& troops, LossesType lossesType, bool useInsurance,
                                        bool withDiscount = true) const;
    /// Without any discount.
    Ref<Resources> GetPureResurrectionPrice(int32_t troopsTypeId) const;
    bool ContainsResurrectionPrice(int32_t troopsTypeId) const;
    /// In gold, where each of the troops costs a whole number; `discount` is the part that stays.
    double GetCeilingRoundedResurrectionPriceByTroops(int32_t troopsTypeId, int64_t count, double discount) const;

    /// Troops, drawing parts and buildings by their types.
    Ref<Resources> GetBlackMarketPrice(int32_t typeId, int32_t count) const;
    Ref<Resources> GetBlackMarketItemPrice(const Ref<const BlackMarketItem>& type) const;
    Ref<Resources> GetBlackMarketItemPrice(int32_t typeId) const;
    Ref<Resources> GetSectorSkinPrice(const SectorSkinType& skinType) const;
    /// Up to some level it is.
    bool IsExperienceForSale() const;
    /// Of the experience up to the next level.
    Ref<Resources> GetExperiencePrice() const;
    /// Throws when no such general is dead.
    Ref<Resources> GetGeneralRevivePrice(int64_t generalId) const;

    /// Of the next level at once. Throws when the location isn't a tower.
    Ref<Resources> GetTowerBoostUpgradePrice(const Location& location) const;
    Ref<Resources> GetTowerFortificationBoostPrice(const TowerFortification& fortification) const;
    static Ref<AllianceResources> GetAllianceTechPrice(const Ref<const AllianceCityTechnologyType>& type,
                                                       int32_t level);
    static Ref<AllianceResources> GetAllianceCityPrice(int32_t level);

protected:
    /// Gold for each of the regular troops.
    Dictionary<int32_t, double> _resurrectionPrices;

private:
    /// Gold for what is left of a training, not rounded.
    double GetTrainingPrice(TroopsOrder& order) const;
    /// Minutes until then, by the time up to which the state is advanced.
    double MinutesUntil(DateTime time) const;
};

class ShopWrapper : public ShopWrapperReadOnly {
public:
    using ShopWrapperReadOnly::ShopWrapperReadOnly;

    /// In gold, by regular troops type. An absent dictionary has none.
    void SetRessurectionPrices(const Dictionary<int32_t, double>& prices) { _resurrectionPrices = prices; }

    /// Gives what to undo it with.
    Ref<RewardUndoState> GivePrize(const UserPrize& prize);
    void UndoGivePrize(const RewardUndoState& rewardState, const UserPrize& prize);
};

}
