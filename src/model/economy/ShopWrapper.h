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

/// The data that is needed to undo a reward. It contains what the reward has caused, for example a new level of the
/// player.
class RewardUndoState : public Object {
public:
    Ref<LevelUpUndoState> LevelUpState;
    Ref<VipUndoState> VipState;
    Ref<TroopsAddUndoState> Troops;
    List<Action<UserEditGuard&>> UndoSteps = List<Action<UserEditGuard&>>::New();
    double AddedExternalBuildingScrews = 0;
};

/// Computes prices, and gives the player rewards. A price is null if the object isn't for sale. The returned objects
/// are new, so the caller can change them.
class ShopWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Returns the price of a level of a building or technology, or of one unit of troops. If `withDiscount` is true,
    /// the player's first robot and first gun turret are cheaper. A second warehouse or bank is more expensive than the
    /// first one. If `cancelled` isn't null, returns the price that the player has paid for the work on this object. So
    /// new buildings that were started later don't count. Returns null if the level has no price.
    Ref<Resources> GetPrice(const SceneObjectType& type, int32_t level, bool withDiscount,
                            const SceneObject* cancelled = nullptr) const;
    /// Returns what the player gets back if the construction of the object's next level is cancelled.
    Ref<Resources> GetCompensation(const SceneObject& object) const;
    /// Returns the rounded price after discounts. Events can make buildings cheaper. The player's first robot and first
    /// gun turret are always cheaper.
    Ref<Resources> GetPriceWithDiscount(const SceneObjectType& type, int32_t level) const;
    static int32_t GetConstructionBlockPrice(const SceneObjectType& type, int32_t level);
    /// Some levels cost special items besides resources. Returns how many items of each `BlackMarketPackType` the level
    /// costs, or null if it costs none.
    static Dictionary<int32_t, int32_t> GetBlackMarketPacksPrice(const SceneObjectType& type, int32_t level);
    bool HasRequiredObject(const RequiredObject& ro) const;
    /// Returns the drawing that the player needs for the next level of a building, or for a new technology. Returns
    /// null if no drawing is needed. A player who has already researched a technology needs no drawing for its higher
    /// levels.
    Ref<const SceneObjectType> GetRequiredDrawingType(const SceneObjectType& type) const;
    /// Returns how many buildings of this type the player can have, including the bonuses of other buildings.
    int32_t LimitWithBonuses(const SceneObjectType& type) const;
    /// A construction can be cancelled for this time after its start.
    static constexpr TimeSpan CancellationPeriod = TimeSpan(TimeSpan::TicksPerMinute);
    // Return true if the object is under construction or research and this can still be cancelled.
    static bool CanStillCancel(const SceneObject& obj);
    static bool CanStillCancel(const Ability& obj);

    // Prices for getting something at once, in `InstantPrices.cpp`.

    /// Returns the price in gold for getting a level at once. The gold replaces the construction time and most
    /// resources that the level costs. Returns null if the level can't be bought at once.
    Ref<Resources> GetInstantPrice(const SceneObjectType& type, int32_t nextLevel) const;
    Ref<Resources> GetInstantPrice(const SceneObjectType& type, int32_t nextLevel, TimeSpan constructionTime) const;
    Ref<Resources> GetInstantTroopsPrice(const SceneObjectType& troopsType, int64_t count) const;
    Ref<AbilityImprovementPrice> GetInstantAbilityPrice(const AbilityType& type, int32_t level) const;

    /// Returns the price in gold for finishing work at once. `typeId` is the kind of work, for example
    /// `InstantBuilding`. `objectId` identifies what is worked on: the type id of a technology, skill or ability, the
    /// group of a training queue, or otherwise the object's own id. Returns null if there is nothing to pay for.
    Ref<Resources> GetInstantObjectPrice(BoostTypeId typeId, std::optional<int64_t> objectId) const;
    /// Returns the price in gold for finishing the current work on this object. If there is no work, returns the price
    /// for skipping the construction time of the next level. This time is shorter, and so cheaper, with the player's
    /// permanent bonuses. `useAcceleration` says if they count. The price is empty if the work takes so little time
    /// that the player can finish it for free. Returns null if there is neither work nor a next level.
    Ref<Resources> GetInstantObjectBoostPrice(const Ref<SceneObject>& sceneObject, bool useAcceleration = false) const;
    Ref<Resources> GetInstantTroopsOrderPrice(const Ref<TroopsOrder>& order) const;
    Ref<Resources> GetInstantTroopsQueuePrice(const List<Ref<TroopsOrder>>& orders) const;
    Ref<Resources> GetInstantDailyQuestPrice(const QuestState& state) const;
    Ref<Resources> GetInstantSkillBoostPrice(const Skill& skill) const;
    Ref<Resources> GetInstantDragonAbilityBoostPrice(const Ability& ability) const;
    Ref<Resources> GetInstantHealingBoostPrice(const TroopsHealing& healing) const;
    Ref<Resources> GetInstantExternalBuildingBoostPrice(const ExternalBuilding& building) const;
    /// Outposts cost screws. For more screws, the player can finish the work on an outpost at once. Returns how many
    /// screws this costs if the work would otherwise end at `finishTime`.
    double GetInstantExternalBuildingBoostScrewsPrice(DateTime finishTime) const;
    Ref<Resources> GetInstantTroopsTierPrice(const TroopsTierObjLevelInfo& tierObjLevelInfo) const;
    Ref<Resources> GetInstantUnitReturnPrice(const Unit& unit) const;
    Ref<Resources> GetInstantAllianceTechPrice(const AllianceCityTechnology& technology) const;
    Ref<Resources> GetInstantAllianceCityPrice(DateTime upgradeFinishTime) const;

    /// Returns the price for finishing work that would still take this long. The last minutes are free if
    /// `freeBoostEnabled` is true.
    Ref<Resources> GetInstantBoostPrice(TimeSpan timeToFinish, bool freeBoostEnabled) const;
    Ref<Resources> GetInstantBoostPrice(BoostTypeId typeId, DateTime finishTime, bool removeAdditionalEffectBonuses,
                                        bool freeBoostEnabled) const;
    /// Work that takes at most this time can be finished for free.
    TimeSpan GetFreeBoostMinutes() const;
    /// Returns how long work would take without the player's temporary effects. `duration` is the time that it takes
    /// with them. Effects make work faster, but must not make it cheaper to finish the work at once. So the price is
    /// computed from the returned time. `troopsTypeId` is the type of the trained troops, or -1 for other work.
    TimeSpan RemoveAdditionalEffectBonusesIfNeeded(std::optional<BoostTypeId> typeId, TimeSpan duration,
                                                   int32_t troopsTypeId) const;
    /// Returns how much gold each saved hour costs if work takes `timeInHours`. The price per hour depends on the
    /// length of the work.
    static double CalcPricePerHour(double timeInHours);
    /// Rounds a price in gold up to a multiple of 5. Then keeps it between the lowest and the highest price of the
    /// configuration. If `upperBoundOff` is true, there is no highest price.
    static double NormalizePrice(double price, bool upperBoundOff);
    static double CalcBoostPrice(double timeInHours, bool upperBoundOff) {
        return NormalizePrice(CalcPricePerHour(timeInHours) * timeInHours, upperBoundOff);
    }

    // Other prices, in `ServicePrices.cpp`.

    Ref<Resources> GetHealingPrice(const Troops& troops, bool instant) const;
    Ref<Resources> GetResurrectionPrice(const Troops& troops, LossesType lossesType, bool useInsurance = false,
                                        bool withDiscount = true) const;
    /// Returns the price for bringing back lost troops of this type, without discounts.
    Ref<Resources> GetPureResurrectionPrice(int32_t troopsTypeId) const;
    bool ContainsResurrectionPrice(int32_t troopsTypeId) const;
    /// Returns the price in gold for bringing back lost troops, rounded up for each soldier. `priceFactor` is 0.8 if
    /// there is a discount of 20 percent.
    double GetCeilingRoundedResurrectionPriceByTroops(int32_t troopsTypeId, int64_t count, double priceFactor) const;

    /// Returns the price of an object on the black market: troops, a part of a drawing or a building. Returns null if
    /// the black market doesn't sell the object.
    Ref<Resources> GetBlackMarketPrice(int32_t typeId, int32_t count) const;
    Ref<Resources> GetBlackMarketItemPrice(const Ref<const BlackMarketItem>& type) const;
    Ref<Resources> GetBlackMarketItemPrice(int32_t typeId) const;
    Ref<Resources> GetSectorSkinPrice(const SectorSkinType& skinType) const;
    /// Returns true if the player's level is low enough to buy experience.
    bool IsExperienceForSale() const;
    /// Returns the price of the experience that is missing for the next level.
    Ref<Resources> GetExperiencePrice() const;
    /// Returns the price for reviving a general. Throws if the player has no dead general with this id.
    Ref<Resources> GetGeneralRevivePrice(int64_t generalId) const;

    /// Returns the price for getting the tower's next level at once. Throws if the location isn't a tower.
    Ref<Resources> GetTowerBoostUpgradePrice(const Location& location) const;
    Ref<Resources> GetTowerFortificationBoostPrice(const TowerFortification& fortification) const;
    static Ref<AllianceResources> GetAllianceTechPrice(const Ref<const AllianceCityTechnologyType>& type,
                                                       int32_t level);
    static Ref<AllianceResources> GetAllianceCityPrice(int32_t level);

    // Functions that change the player's state.

    /// Sets the prices in gold for bringing back lost troops. The keys are the regular types of troops, not their gold
    /// or mutant forms. If `prices` is null, the price of all troops is 0.
    void SetResurrectionPrices(const Dictionary<int32_t, double>& prices) { _resurrectionPrices = prices; }

    /// Adds the reward to the player's state. Returns the data that is needed to undo this.
    Ref<RewardUndoState> GivePrize(const UserPrize& prize);
    void UndoGivePrize(const RewardUndoState& rewardState, const UserPrize& prize);

private:
    /// Returns the price in gold for the remaining training, without rounding.
    double GetTrainingPrice(TroopsOrder& order) const;
    /// Returns the number of minutes from `NormalizationTime` to `time`. `NormalizationTime` is the time for which the
    /// player's state was last computed.
    double MinutesUntil(DateTime time) const;

    /// The prices in gold for bringing back lost troops. The keys are types of troops. The gold and mutant forms of a
    /// type have no key, because they cost as much as its regular form.
    Dictionary<int32_t, double> _resurrectionPrices;
};

}
