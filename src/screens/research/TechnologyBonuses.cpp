/*
 * Turns the configuration of one technology level into display rows, each with a localized name
 * and a formatted value, and copies such a row into the properties of its context.
 * `GetTechnologyBonuses` builds a short-lived `Collector`, whose `Collect` runs the helpers in a
 * fixed order; they all append to one shared list. Bonuses that differ only in field, text and
 * format come from tables, and the others have their own code. The order of the calls is the order
 * of the rows, and `TechLevelInfoItemContext::Set` depends on it when it pairs rows of the same
 * name at two levels.
 */
#include "screens/research/TechnologyBonuses.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UnitLimits.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/player/Resources.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(TechnologyBonusContext, Context,
    FIELD(IsResource), FIELD(ResourceType), FIELD(BonusName), FIELD(Bonus), FIELD(Before))

namespace {

// Expects a number that is already in percent. Callers that hold a fraction, such as
// `AddDailyQuests`, multiply it by 100 first.
String More(const FormatArg& percent) { return "+" + FormatHelper::Percent(percent); }

/// A bonus for troops. The configuration can contain a value for each type of troops. But each technology improves only
/// one type, so only the first value is shown.
template <class T>
struct ByTroops {
    // A pointer to a member, so a table entry names the dictionary and `AddEach` reads it from the
    // level at hand.
    Dictionary<int32_t, T> TechnologyLevelInfo::* Values;
    const char* Key;
    // {0} is the scaled value. {1} is the localized speed unit, which `AddEach` passes for every
    // entry and most formats ignore.
    const char* Format;
    // With 100, a stored fraction of 0.25 is shown as 25. With 1, the value is shown as it is
    // stored.
    double Factor = 1;
};
using Level = TechnologyLevelInfo;

// `IsAboutAbilityOrRevival` tests these same four dictionaries at level 1 to decide whether zero
// attack and defence bonuses are hidden. Consider both places when you add an entry.
constexpr ByTroops<double> Probabilities[] = {
    {&Level::SpecialAbilityDefenceProbabilityBonusBySpecialAbilityTypeId,
     "forms-techLevelsInfo-specialAbility-defProbability", "{0}%", 100},
    {&Level::SpecialAbilityOffenceProbabilityBonusBySpecialAbilityTypeId,
     "forms-techLevelsInfo-specialAbility-offProbability", "{0}%", 100},
    {&Level::ResurrectionPriceDiscountByTroopsTypeId, "forms-techLevelsInfo-resurrectionPriceDiscount", "-{0}%", 100},
    {&Level::ResurrectionCapacityBonusByTroopsTypeId, "forms-techLevelsInfo-resurrectionCapacityBonus", "{0}%", 100},
};
// Separate from `Probabilities` because `Collect` puts the row for sudden attacks between the two
// tables.
constexpr ByTroops<double> Abilities[] = {
    {&Level::DefenceBuildingsBonusByTroopsTypeId, "forms-techLevelsInfo-specialAbility-defIncrease", "{0}%", 100},
    {&Level::UnitSpeedDeterminedByTroopsTypeId, "forms-techLevelsInfo-specialAbility-speed", "{0} {1}"},
    {&Level::InvulnerabilityAgainstMissilesByTroopsTypeId, "forms-techLevelsInfo-specialAbility-missiles", "{0}%", 100},
    {&Level::BunkerResourcesRobberyPercentByTroopsTypeId, "forms-techLevelsInfo-specialAbility-bunkerRaidResources",
     "{0}"},
    {&Level::InvisibilityForReconPercentByTroopsTypeId, "forms-techLevelsInfo-specialAbility-invisibility", "{0}%",
     100},
    {&Level::EnemyDefenceBuildingsWeakeningPercentByTroopsTypeId, "forms-techLevelsInfo-specialAbility-defDecrease",
     "{0}%", 100},
    {&Level::FreeResurrectionPercentByTroopsTypeId, "forms-techLevelsInfo-specialAbility-freeHospital", "{0}%", 100},
};
// These values are stored as whole percents, so they keep the default factor of 1. The sign comes
// from the format, so a consumption bonus of 10 is shown as a reduction.
constexpr ByTroops<int32_t> TroopsBonuses[] = {
    {&Level::TroopsMoveSpeedBonus, "forms-techLevelsInfo-TroopsMoveSpeedBonusName", "+{0}%"},
    {&Level::TroopsConstructionSpeedBonus, "forms-TroopsConstructionSpeedBonusName", "+{0}%"},
    {&Level::TroopsCreditsConsumptionBonus, "forms-techLevelsInfo-TroopsCreditsConsumptionBonusName", "-{0}%"},
};

/// Technologies that improve scouting. Their attack bonus is shown under the name of the scouting bonus.
constexpr TechnologyTypeId EspionageTechnologies[] = {TechnologyTypeId::Airbase, TechnologyTypeId::IncubatorTroops1,
                                                      TechnologyTypeId::IncubatorTroops3};

// Keeps references to the level and its info, so it must not outlive them.
class Collector {
public:
    // `level.Info` is dereferenced here and must not be null. `GetTechnologyBonuses` checks it
    // first.
    explicit Collector(const TechnologyLevel& level) : _level(level), _info(*level.Info) {}

    // Call this once per object. The list isn't cleared, so a second call would append all rows
    // again.
    List<TechnologyBonus> Collect() {
        AddEach(Probabilities);
        // The value here is an object that holds the factor, not a plain number, so `AddEach`
        // can't multiply it.
        if (const auto* sudden = First(_info.SuddenAttackTimeValuesByTroopsTypeId))
            Add("forms-techLevelsInfo-specialAbility-abruptness",
                FormatHelper::Percent(sudden->Value->Factor * 100));
        AddEach(Abilities);
        if (_info.ArmySizeLimitBonus) AddArmySize(*_info.ArmySizeLimitBonus);
        AddCaravans();
        AddDailyQuests();
        if (_info.HospitalHealingQueueHours > 0)
            Add("forms-TechLevelsInfo-bonus-HospitalHealingQueueHours",
                Localized("forms-TechLevelsInfo-bonus-HospitalHealingQueueHours-hours",
                          _info.HospitalHealingQueueHours));
        if (const auto& count = _info.UnitCountLimitBonus) {
            AddMarches("forms-techLevelsInfo-movingUnitCountAttackBonus", count->AttackCount);
            AddMarches("forms-techLevelsInfo-movingUnitCountCaravansBonus", count->CaravansCount);
            AddMarches("forms-techLevelsInfo-movingUnitCountReconBonus", count->ReconCount);
        }
        AddProduction();
        AddTroops();
        AddInventory(_info.InventoryDismantlingSpeedBonus, "forms-techLevelsInfo-inventoryPowderSpeedBonusBonusName");
        AddInventory(_info.InventoryDustBonus, "forms-techLevelsInfo-inventoryDustBonusName");
        return _bonuses;
    }

private:
    // Returns null for a null dictionary and for an empty one, so callers need a single check. The
    // result points into the dictionary and is valid only as long as that entry is.
    template <class T>
    static const KeyValuePair<int32_t, T>* First(const Dictionary<int32_t, T>& values) {
        return values && values.Count() > 0 ? &*values.begin() : nullptr;
    }
    // Leaves `Resource` unset. Rows that belong to a resource are added to the list directly in
    // `AddProduction`.
    void Add(const char* key, String value) { _bonuses.Add({Localized(key), std::move(value)}); }

    // A dictionary without entries gives no row, but a stored zero does. `HidesZeroBonus` has no
    // effect here.
    template <class T, size_t N>
    void AddEach(const ByTroops<T> (&kinds)[N]) {
        for (const auto& kind : kinds)
            if (const auto* first = First(_info.*kind.Values))
                Add(kind.Key, Format(kind.Format, first->Value * kind.Factor, Localized("forms-unitInfo-speedKmHour")));
    }

    void AddArmySize(const ArmySize& size) {
        const auto add = [this](const char* key, int32_t limit) {
            if (limit != 0) Add(key, FormatHelper::Amount(limit));
        };
        add("forms-techInfo-specific-orderSize-forSector", size.SinglePvpLimit);
        add("forms-techInfo-specific-orderSize-forLocation", size.SinglePveLimit);
        // This row comes before the one for joint attacks, so it has to test `HidesSpecialTargets`
        // itself instead of relying on the early return below.
        const bool hasMines = !_level.HidesSpecialTargets && Features()->DynamicMines->Enabled;
        // Players fight against each other (PvP) for temporary mines. So an army at such a mine can be as large as in
        // an attack on a player.
        if (hasMines) add("forms-techInfo-specific-dynamicMine", size.SinglePvpLimit);
        if (size.CooperativeAttackLimit != 0)
            Add("forms-techLevelsInfo-armySizeForJointAttackBonusName", JointAttackLimit(size.CooperativeAttackLimit));
        if (_level.HidesSpecialTargets) return;
        // The position in the list gives the number in the name: three limits give rows 1, 2 and
        // 3.
        if (size.TowerLimits)
            for (int32_t i = 0; i < size.TowerLimits.Count(); ++i)
                _bonuses.Add({Localized("forms-techInfo-specific-orderSize-forEmitters", i + 1),
                              FormatHelper::Amount(size.TowerLimits[i])});
        if (const auto limit = ArmyLimits(size).AllianceCityLimit)
            Add("forms-techInfo-specific-orderSize-forAllianceCity", FormatHelper::Amount(*limit));
    }
    // The first matching case wins. A level that both adds slots and allows instant sending
    // therefore announces only the slots.
    String JointAttackLimit(int32_t limit) const {
        if (_level.HidesWhatIsNew) return FormatHelper::Amount(limit);
        if (_info.AdditionalCoopAttackSlots > 0)
            return Localized("forms-techInfo-levelsInfo-cooperativeAttackSlotsOpening", FormatHelper::Amount(limit),
                        _info.AdditionalCoopAttackSlots);
        const auto& attacks = StaticData::Current()->CooperativeAttackData;
        // Compares for equality, so only the level that introduces instant sending announces it,
        // and higher levels don't.
        if (attacks && _level.Level == attacks->InstantSendAttackTechnologyLevel)
            return Localized("forms-techInfo-levelsInfo-cooperativeAttackInstantSend", FormatHelper::Amount(limit));
        return FormatHelper::Amount(limit);
    }

    /// Shows by how much the technology increases the allowed number of marches. The total isn't shown, because several
    /// technologies increase it.
    void AddMarches(const char* key, int32_t count) {
        if (count != 0) Add(key, Format("+{0}", count));
    }

    void AddCaravans() {
        if (_info.CaravanQuantity) Add("forms-TechLevelsInfo-bonus-quantity", ToString(*_info.CaravanQuantity));
        // Shows the total, not the increase. The bonus is added to the base in spite of its name:
        // a base of 1000 and a bonus of 200 give 1200.
        if (_info.CaravanCapacityPercent)
            Add("forms-TechLevelsInfo-bonus-capacity",
                Format("{0}", StaticData::Current()->CaravanCapacity + *_info.CaravanCapacityPercent));
        if (_info.CaravanSpeed) Add("forms-TechLevelsInfo-bonus-speed", More(*_info.CaravanSpeed));
    }
    void AddDailyQuests() {
        // Both daily quest values are stored as fractions, so 0.05 becomes 5 percent.
        if (_info.DailyQuestsResourceBonuses != 0)
            Add("forms-TechLevelsInfo-bonus-DailyQuestsResourceBonuses",
                More(_info.DailyQuestsResourceBonuses * 100));
        if (_info.DailyQuestsGemDropRate != 0)
            Add("forms-TechLevelsInfo-bonus-DailyQuestsGemDropRate",
                More(_info.DailyQuestsGemDropRate * 100));
    }

    void AddProduction() {
        using enum ResourceTypeId;
        // Adds one row for each resource with an amount other than zero. The name is empty, so
        // only `Resource` tells these rows apart when two levels are compared.
        if (const auto& mining = _info.DynamicResourceMiningSpeedPerHour)
            for (const auto type : {Uranium, Titanite, Money, Biochips, ResourceTypeId::GoldMoney})
                if (const double amount = mining->FromType(type); amount != 0)
                    _bonuses.Add({"", Localized("forms-userInfo-perHour", amount), type});
        // Unlike mining, this gives a single row, with one amount and the resource type that
        // `production` reports.
        if (const auto& production = _info.ResourceProductionBonusPerHour; production && production->GetAny() > 0)
            _bonuses.Add({Localized("forms-TechLevelsInfo-bonus-productionBonus"),
                          Localized("forms-TechLevelsInfo-bonus-productionBonusPerHour", production->GetAny()),
                          production->GetResourceTypeId()});
    }

    void AddTroops() {
        const auto add = [this](const Dictionary<int32_t, int32_t>& values, const char* key) {
            const auto* first = First(values);
            // A zero is listed unless the level hides it. `TechLevelsInfoContext::Refresh` sets
            // that flag for technologies about abilities or revival.
            if (first && (first->Value != 0 || !_level.HidesZeroBonus)) Add(key, More(first->Value));
        };
        // The scouting name is the same text that `Collect` uses for additional scouting marches,
        // so a change to it affects both rows.
        add(_info.TroopsAttackBonus,
            std::ranges::find(EspionageTechnologies, TechnologyTypeId{_level.TypeId}) != std::end(EspionageTechnologies)
                ? "forms-techLevelsInfo-movingUnitCountReconBonus"
                : "forms-techLevelsInfo-TroopsAttackBonusName");
        add(_info.TroopsDefBonus, "forms-techLevelsInfo-TroopsDefBonusName");
        AddEach(TroopsBonuses);
        // The key is the troop type and selects its base limit. A base of 10 and a bonus of 5 are
        // shown as 15.
        if (const auto* count = First(_info.TroopsMaxCountBonus))
            Add("forms-techLevelsInfo-TroopsMaxCountBonusName",
                ToString(TroopsWrapper::GetTroopsLimitPure(count->Key) + count->Value));
        const auto* power = First(_info.TroopsBonus);
        if (const auto trap = power ? StaticData::GetObjectType(power->Key) : nullptr) {
            // Shows the resulting power, not the percentage: a base of 250 and a bonus of 10 give
            // 250 + 25 = 275. `pure` is a double, so the fraction is kept until the final
            // conversion.
            const double pure = TroopsWrapper::GetTrapPowerPure(*trap);
            Add("forms-techLevelsInfo-TrapsPowerBonusName", ToString(ToInt32(pure + pure * power->Value / 100)));
        }
    }
    // Bonuses of 10, 10 and 20 for three tiers give two rows with the same name.
    // `TechLevelInfoItemContext::Set` can match such rows only by their order.
    void AddInventory(const Dictionary<int32_t, double>& values, const char* key) {
        if (!values) return;
        // The keys are tiers of equipment. Tiers with the same bonus share a row.
        for (const double percent : values.Values().Distinct()) Add(key, More(percent));
    }

    const TechnologyLevel& _level;
    const TechnologyLevelInfo& _info;
    List<TechnologyBonus> _bonuses = List<TechnologyBonus>::New();
};

}

// Without `Info` the result is an empty list, not null. `TechLevelInfoItemContext::Set` can then
// search it directly and treats every bonus as new.
List<TechnologyBonus> GetTechnologyBonuses(const TechnologyLevel& level) {
    return level.Info ? Collector(level).Collect() : List<TechnologyBonus>::New();
}

void TechnologyBonusContext::Set(const TechnologyBonus& bonus) {
    IsResource.Set(bonus.Resource.has_value());
    // The 0 only fills the property when there is no resource. Check `IsResource` before using it.
    ResourceType.Set(bonus.Resource ? static_cast<int32_t>(*bonus.Resource) : 0);
    BonusName.Set(bonus.Name);
    Bonus.Set(bonus.Value);
    // Assigned even when the bonus has no earlier value, so that none remains from a bonus shown
    // before.
    Before.Set(bonus.Before);
}

}
