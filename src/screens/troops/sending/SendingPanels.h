#pragma once

#include "model/economy/FutureCityIds.h"
#include "screens/generals/GeneralCardContext.h"
#include "screens/rules/TroopsPowerInfo.h"
#include "viewmodel/RefreshableContext.h"
#include "viewmodel/containers/ContextList.h"

/// \file
/// The parts of the screen that sends troops.

namespace vantrel {

class EffectItem;
enum class ResourceTypeId : int32_t;

/// What an army is up to: its way, its strength, its upkeep and its load.
class TroopsBattlePrametersContext : public SimpleContext {
    VANTREL_OBJECT(TroopsBattlePrametersContext)
public:
    StringProperty FormatedTotalAttack, FormatedTotalDefense, FormatedTotalIntelligence;
    /// Of the way there; "??" when the place isn't known.
    StringProperty Time;
    /// Of what is allowed.
    StringProperty TotalConsumption, TotalPower, TroopsCapacity;
    BoolProperty ConsumptionVisibility, OverPowerLimit;
    /// The bunker is full.
    BoolProperty IsPowerLimitReached;
    /// They rob a player: what they carry matters.
    BoolProperty IsRobbery;
    /// What robbers carry, or the number of troops, and what that is.
    StringProperty ResourceCapacity, ResourceCapacityTitle;
    LongProperty TroopsCount;
    // Of a dynamic mine: what they can carry, at most what there is, and how long that takes.
    IntProperty Capacity, ClampedCapacity;
    StringProperty FillingTime;

    struct March {
        TroopsOrderId Order{};
        MapObjectTypeId TargetType{};
        int64_t TargetId = 0;
        int64_t StartId = 0;
        int64_t OwnerId = 0;
        std::optional<int32_t> TargetExternalSlotId = {};
        /// Into the bunker or out of it.
        bool IsBunker = false;
        bool IsDynamicMine = false;
    };
    struct Params {
        Ref<TroopsPayload> Payload;
        double Consumption = 0;
        std::optional<double> ConsumptionLimit;
        TroopsPower Power;
        // Of a dynamic mine.
        double ResourceCount = 0;
        double MiningSpeed = 1;
        ResourceTypeId ResourceType{};
        /// Asks for places that aren't known.
        Action<> LoadLocations;
    };
    void Set(const March& march);
    void RefreshParameters(const UserReadGuard& user, const Params& params);
    /// As of the last refresh; absent when it isn't known.
    std::optional<TimeSpan> TroopsTravelTime() const noexcept { return _travelTime; }

    /// Throws when the player has no place on the map.
    static std::optional<TimeSpan> GetTroopsTravelTime(const UserReadGuard& user, const Ref<TroopsPayload>& payload, const March& march,
                                                       const Action<>& loadLocations);

private:
    March _march;
    std::optional<TimeSpan> _travelTime;
};

/// The items that make this march stronger, or mine more.
class TroopsSendingBonusContext : public RefreshableContext {
    VANTREL_OBJECT(TroopsSendingBonusContext)
public:
    VANTREL_NESTED_ENUM(EffectItemStates, int32_t, None = 0, AttackEffect = 1, DeffenceEffect = 2)

    /// Which of them counts.
    IntProperty EffectState;
    BoolProperty HasActiveEffect;
    /// Of the active one.
    IntProperty EffectIcon;
    IntProperty BonusPower, MiningBonusPower;
    StringProperty BonusTime;
    BoolProperty ShowDynamicMineBonuses;

    void Set(TroopsOrderId order, std::optional<int64_t> targetId);
    void OnBonusClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    Ref<EffectItem> _bonus, _loyaltyBonus, _mineBonus;
    TroopsOrderId _order{};
    std::optional<int64_t> _targetId;
};

/// The general who goes with the march.
class GeneralSelectContext : public SimpleContext {
    VANTREL_OBJECT(GeneralSelectContext)
public:
    BoolProperty IsSelected, IsAvailable, CanChoose;
    /// Why none can be chosen; "" when one can.
    StringProperty DisableMessage;
    StringProperty UnselectedInfo;
    Child<GeneralItemContext> General;

    struct Params {
        Ref<TroopsSendingState> State;
        std::optional<int64_t> GeneralId;
        /// Marches whose generals come home; may be absent.
        List<Ref<Unit>> UnitList;
        Action<std::optional<int64_t>> OnSelectGeneralsCallback;
    };
    /// Absent where none may go.
    void Set(const UserReadGuard& user, const std::optional<Params>& params);
    /// Chooses one, or sends him away again.
    void OnSelectClick();

private:
    std::optional<Params> _params;
};

/// A mine that troops are sent to, and what those there have gathered.
class TroopsSendingDynamicMineContext : public RefreshableContext {
    VANTREL_OBJECT(TroopsSendingDynamicMineContext)
public:
    BoolProperty ShowProgress, IsDynamicMine, IsOccupied;
    /// How many more the player can mine at once.
    IntProperty HarvestersCount;
    StringProperty DynamicMineInfoText;
    /// What is left there for others.
    IntProperty TotalCapacity;
    IntProperty CollectedCount;
    // From 0 to 1: what is gathered, and what the troops can carry.
    FloatProperty FullProgress, SelectedProgress;

    void Set(const UserReadGuard& user, const Ref<DynamicMineInfo>& mine, TroopsOrderId order, std::optional<int64_t> ownerId);
    void SetTroops(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& troops);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<DynamicMineInfo> _mine = New<DynamicMineInfo>();
};

/// Which resource a robbery takes first, where an effect lets the player choose.
class PriorityResourcesContext : public RefreshableContext {
    VANTREL_OBJECT(PriorityResourcesContext)
public:
    BoolProperty IsAvaliable;
    /// A `ResourceTypeId`, or -1 for any.
    IntProperty SelectedItemId{-1};

    void Set(MapObjectTypeId target);
    std::optional<ResourceTypeId> PrioritizedResourceTypeId() const;
    void SelectPriorityResource(int32_t id) { SelectedItemId.Set(id); }

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool _isCorrectTarget = false;
};

/// What future troops can do in a fight, and how likely they will.
class FutureUnitAbilityContext : public SimpleContext {
    VANTREL_OBJECT(FutureUnitAbilityContext)
public:
    struct Params {
        SpecialAbilityTypeId AbilityType{};
        /// Absent where chance decides.
        std::optional<bool> AbilityActive = {};
        bool AbilityAvailable = false;
        double Value = 0;
        double Probability = 0;
    };
    IntProperty AbilityType;
    BoolProperty AbilityActive, AbilityAvailable;
    StringProperty Value, Probability;

    void Set(const Params& params);
    static String GetFormattedAbilityValue(SpecialAbilityTypeId type, double value);
    /// Of these troops, by their types.
    static List<Params> GetSpecialAbilitiesParams(const UserReadGuard& user, const Dictionary<int32_t, int64_t>& troops,
                                                  SpecialAbilityEvent event);
};

/// The same for a march, if wanted with troops that are there already.
class FutureAbilitiesContext : public SimpleContext {
    VANTREL_OBJECT(FutureAbilitiesContext)
public:
    Child<ContextList<FutureUnitAbilityContext>> Abilities;
    BoolProperty AreAdditionalTroopsAvailable, AreAdditionalAbilitiesIncluded, IsDescriptionTooltipOpened;
    StringProperty AdditionalAbilitiesDescription;

    void Set(const UserReadGuard& user, const TroopsFilterSettings& settings, SpecialAbilityEvent event,
             const Dictionary<int32_t, int64_t>& selected);
    void ClickReinforcementAbilitiesIncluded();
    void SwitchAbilitiesTooltip() { IsDescriptionTooltipOpened.Set(!IsDescriptionTooltipOpened); }

private:
    void Show(const UserReadGuard& user);

    SpecialAbilityEvent _event{};
    Dictionary<int32_t, int64_t> _selected, _additional;
};

}
