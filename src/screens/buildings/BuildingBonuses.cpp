/*
 * Turns the configuration of one building level into the list of bonuses shown to the player, each
 * with a type, an optional resource and a finished text. `GetBuildingBonuses` looks up the level
 * and gives it to a temporary `Collector`, which first walks the tables that connect bonus types
 * with level fields and then handles the bonuses that need a calculation or a condition. Every
 * text passes through `Collector::Add`, which joins a text to the previous one if type and
 * resource match. Values that should share a text must therefore be added directly one after the
 * other. Sorting by type comes last.
 */
#include "screens/buildings/BuildingBonuses.h"

#include <algorithm>
#include <cmath>

#include "base/Number.h"
#include "base/TimeSpan.h"
#include "core/AppModel.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

// The localization key is built from the type, so a new bonus type also needs a text under its own
// key.
String BuildingBonus::Name() const { return Localized(Format("controls-buildingInfoControl-bonusName-{0}", Type)); }

// These are the same four types that `GetBunkerBonus` returns. If a group of troops gets its own
// bunker bonus, extend both.
bool BuildingBonus::MovesTroopsToBunker() const {
    using enum BuildingBonusType;
    return Type == InfantryMovedToBunkerAfterFinished || Type == ArtilleryMovedToBunkerAfterFinished ||
           Type == ArmouredMovedToBunkerAfterFinished || Type == AerospaceMovedToBunkerAfterFinished;
}

namespace {

using Bonus = BuildingBonusType;
using Level = BuildingLevelInfo;

// A table row that connects a bonus with the level field that holds its value. `T` is the type of
// that field, so all rows of a table can be tested for a missing value in the same way.
template <class T>
struct Source {
    Bonus Type;
    // A pointer to a member, not to a value. `Collect` applies it to the current level with
    // `_level.*value`.
    T Level::* Value;
    const char* Format = "{0}";
};
// Bonuses that are shown whenever the configuration sets them, even to 0. Null hides the bonus. A
// 0 with the format "{0}%" ends up as "-" in `Add`, while a 0 with the default format stays "0".
constexpr Source<std::optional<int32_t>> Numbers[] = {
    {Bonus::BuildingAcceleration, &Level::BuildingAcceleration, "{0}%"},
    {Bonus::ResearchAcceleration, &Level::ResearchAcceleration, "{0}%"},
    {Bonus::NumberOfAllies, &Level::NumberOfAllies},
    {Bonus::CaravanQuantity, &Level::CaravanQuantity},
    {Bonus::CaravanCapacityPercent, &Level::CaravanCapacityPercent, "{0}%"},
    {Bonus::CaravanSpeed, &Level::CaravanSpeed, "{0}%"},
    {Bonus::MineRadarRadius, &Level::MineRadarRadius},
    {Bonus::DefenceIntelligencePoints, &Level::DefenceIntelligencePoints},
    {Bonus::GemCraftLevelLimit, &Level::GemCraftLevelLimit},
};
/// Bonuses that are shown only if their value is at least 1.
constexpr Source<int32_t> Counts[] = {
    {Bonus::HeroItemsSellingDust, &Level::DustBonus, "{0}%"},
    {Bonus::BiochipConversionSpeed, &Level::BiochipConversionSpeed, "{0}%"},
    {Bonus::DynamicMinesDefenceBonus, &Level::DefenceBonusOnDynamicMines, "{0}%"},
};
/// The configuration stores these bonuses as a table from the troop type to the percentage. Each building improves only
/// one troop type, so the first entry is enough.
constexpr Source<Dictionary<int32_t, int32_t>> ByTroops[] = {
    {Bonus::TroopsAccelerationMoving, &Level::TroopsMoveSpeedBonus, "{0}%"},
    {Bonus::BattleExperienceBonusPercents, &Level::BattleExperienceBonusPercents, "{0}%"},
};
// Each of these can give several bonuses, one for each resource with a positive amount.
constexpr Source<Ref<const Resources>> Amounts[] = {
    {Bonus::ResourceProduction, &Level::Resources},
    {Bonus::ResourceProtection, &Level::ProtectedResources},
    {Bonus::ResourceStorageLimit, &Level::StorageLimit},
    {Bonus::ResourceLocalStorageLimit, &Level::LocalStorageLimit},
};

/// Returns the group of troops that the building trains, or null if it trains none.
std::optional<TroopsGroupId> GetTrainedGroup(int32_t buildingTypeId) {
    // Barracks return only `Infantry`, although they have a second limit for `Infantry2`.
    // `AddTraining` looks that one up itself.
    switch (buildingTypeId) {
    case BuildingTypeId::BuildingIdBarracks: return TroopsGroupId::Infantry;
    case BuildingTypeId::BuildingIdMotorizedInfantryFactory: return TroopsGroupId::Armoured;
    case BuildingTypeId::BuildingIdArtillerySystemsCenter: return TroopsGroupId::Artillery;
    case BuildingTypeId::BuildingIdAirbase: return TroopsGroupId::Aerospace;
    default: return {};
    }
}

/// At some levels, a building sends newly trained troops to the bunker automatically. Returns the type of this bonus
/// for a group of troops, or null if the group has none. `Infantry2` belongs to `Infantry`, so both have the same
/// bonus. The other groups with a 2 work in the same way.
std::optional<Bonus> GetBunkerBonus(int32_t troopsGroupId) {
    // The ids come from the configuration as plain numbers. One that isn't listed here gives null,
    // and `AddBunker` then skips it.
    switch (TroopsGroupId{troopsGroupId}) {
    case TroopsGroupId::Infantry:
    case TroopsGroupId::Infantry2: return Bonus::InfantryMovedToBunkerAfterFinished;
    case TroopsGroupId::Artillery:
    case TroopsGroupId::Artillery2: return Bonus::ArtilleryMovedToBunkerAfterFinished;
    case TroopsGroupId::Armoured:
    case TroopsGroupId::Armoured2: return Bonus::ArmouredMovedToBunkerAfterFinished;
    case TroopsGroupId::Aerospace:
    case TroopsGroupId::Aerospace2: return Bonus::AerospaceMovedToBunkerAfterFinished;
    default: return {};
    }
}

// Decides in `AddTroopsPower` whether attack and defence are two separate bonuses or share one
// text.
bool IsFortification(int32_t typeId) {
    const auto contains = [typeId](const auto& ids) { return std::ranges::find(ids, typeId) != ids.end(); };
    return contains(BuildingTypeId::BuildingIdsGates) || contains(BuildingTypeId::BuildingIdsTurrets) ||
           contains(BuildingTypeId::BuildingIdsMissileTurrets) || contains(BuildingTypeId::BuildingIdsWalls);
}

// Gathers the bonuses of one level. It keeps references to the player and the level, so both must
// outlive it. Use an object for one `Collect` call only, because a second call would add
// everything again to the same list.
class Collector {
public:
    // `levelNumber` counts from 1 and must belong to `level`, because `AddScrews` uses it as a
    // position in a separate list.
    Collector(const UserReadGuard& user, int32_t typeId, int32_t levelNumber, const Level& level)
        : _user(user), _typeId(typeId), _levelNumber(levelNumber), _level(level) {}

    List<BuildingBonus> Collect() {
        for (const auto& [type, value, format] : Numbers)
            if (const auto& number = _level.*value) Add(type, Format(format, *number));
        for (const auto& [type, value, format] : Counts)
            if (_level.*value > 0) Add(type, Format(format, _level.*value));
        for (const auto& [type, value, format] : ByTroops)
            if (const auto* first = First(_level.*value)) Add(type, Format(format, first->Value));
        // The limit of the local storage is shown only while that feature is enabled. The other
        // amounts don't depend on a feature.
        for (const auto& [type, value, format] : Amounts)
            if (type != Bonus::ResourceLocalStorageLimit || Features()->LocalStorage->Enabled)
                AddAmounts(type, _level.*value, 1, format);
        // `AddAmounts` skips amounts of 0, so a level with an empty protection entry would show
        // nothing. The "-" tells the player that nothing is protected. If the entry is null, there
        // is no row at all.
        if (_level.ProtectedResources && _level.ProtectedResources->IsEmpty()) Add(Bonus::ResourceProtection, "-");
        // The acceleration is stored as a fraction, so 0.15 is multiplied by 100 and shown as
        // "15%".
        AddAmounts(Bonus::ResourceMiningAcceleration, _level.MiningAcceleration, 100, "{0}%");
        if (const auto& acceleration = _level.DynamicResourceMiningSpeedBonusPercent)
            Add(Bonus::DynamicResourceMiningSpeedBonusPercent, FormatHelper::Percent(acceleration->GetAny()));
        AddConsumption();
        AddDefence();
        AddResurrection();
        AddTraining();
        AddTroopsPower();
        AddBunker();
        AddAllianceHelp();
        AddScrews();
        // The order of the values in `BuildingBonusType` decides the order on the screen. Sorting
        // can't happen earlier, because `Add` relies on the order in which texts arrive.
        return _bonuses.OrderBy(&BuildingBonus::Type);
    }

private:
    // Returns a pointer into the table instead of a copy, so it is valid only as long as the
    // level. Returns null if the table is null or empty, which callers use as "no such bonus".
    template <class T>
    static const KeyValuePair<int32_t, T>* First(const Dictionary<int32_t, T>& values) {
        return values.IsNullOrEmpty() ? nullptr : &*values.begin();
    }

    /// Adds a bonus. "0%" is shown as "-". If the bonus that was added before has the same type, both share one text.
    /// For example, "3 / 5" contains the limits for two kinds of infantry.
    void Add(Bonus type, const String& text, std::optional<ResourceTypeId> resource = {}) {
        const auto value = text == "0%" ? String("-") : text;
        // Only the last entry is compared, so equal types with another bonus in between stay
        // separate. The resource must match too, otherwise the amounts of two resources would run
        // together. A third value is appended in the same way: "3 / 5" and "7" become "3 / 5 / 7".
        if (!_bonuses.IsNullOrEmpty())
            if (auto& last = _bonuses[_bonuses.Count() - 1]; last.Type == type && last.Resource == resource) {
                last.Value = Format("{0} / {1}", last.Value, value);
                return;
            }
        _bonuses.Add({type, resource, value});
    }

    // Adds one bonus for each listed resource with a positive amount, after multiplying it by
    // `factor`. Null adds nothing. A resource that isn't in the list below never appears, so a new
    // one must be entered there.
    void AddAmounts(Bonus type, const Ref<const Resources>& resources, double factor, const char* format) {
        using enum ResourceTypeId;
        if (!resources) return;
        for (const auto resource :
             {Money, Uranium, Titanite, GoldMoney, Biochips, BlackCrystals, ConstructionItems, Topazes, FuturePlasma})
            if (const double amount = resources->FromType(resource); amount > 0)
                Add(type, Format(format, InFull(amount * factor)), resource);
    }

    /// Formats amounts below ten million with all digits, so that the player can compare two levels.
    static String InFull(double amount) {
        return amount < 1e7 ? Format(AppModel::GetCurrentCulture(), "{0:N0}", amount) : FormatHelper::Amount(amount);
    }

    // Adds the general percentage and then those of the categories, which `Add` joins into one
    // text. Values of 0 are left out, except for the financial corporation, which shows them as
    // well.
    void AddConsumption() {
        // Halves are rounded to the even neighbour, so 2.5 becomes 2 and 3.5 becomes 4. With
        // `tellsMore` false, a result of 0 or below is shown as "-". With true, a negative value
        // keeps its number.
        const auto add = [this](double percent, bool tellsMore) {
            const auto less = RoundHalfToEven(percent);
            if (percent != 0 || _typeId == BuildingTypeId::BuildingIdFinancialCorporation)
                Add(Bonus::ConsumptionBonusPercent, less > 0 || tellsMore ? FormatHelper::Percent(less) : "-");
        };
        add(_level.ConsumptionBonusPercent, false);
        if (_level.ConsumptionBonusPercents)
            for (const auto& category : _level.ConsumptionBonusPercents) add(category.Value, true);
    }

    // The names cross here. The points in `DefenceBonusPoints` of the level are converted and
    // shown as `DefenceBonusPercent`, while the bonus type `DefenceBonusPoints` shows the power of
    // the robot.
    void AddDefence() {
        if (_level.DefenceBonusPoints)
            Add(Bonus::DefenceBonusPercent, FormatHelper::Percent(DefenseCenterWrapper::ConvertDefenceBonusToPercentage(
                                                *_level.DefenceBonusPoints)));
        if (const double power = GetRobotPower(_user, _level); power > 0)
            Add(Bonus::DefenceBonusPoints, FormatHelper::Amount(power));
    }

    void AddResurrection() {
        // Must stay before the comparison below, which can leave the method early.
        if (_level.FreeLossesPowerLimit)
            Add(Bonus::FreeLossesResurrectionPower, FormatHelper::Amount(*_level.FreeLossesPowerLimit));
        const auto &attack = _level.FreeLossesResurrectionPercentAttack,
                   &defence = _level.FreeLossesResurrectionPercentDefence;
        // Equal percentages, or two of at least 100, give no row. So 30 and 30 add nothing, and
        // neither do 100 and 120.
        if (attack && defence) {
            const bool isEverythingFree = *attack >= 100 && *defence >= 100;
            if (*attack == *defence || isEverythingFree) return;
            // Both are shown together as "10 / 20%".
            Add(Bonus::FreeResurrection, Format(AppModel::GetCurrentCulture(), "{0}", *attack));
            Add(Bonus::FreeResurrection, FormatHelper::Percent(*defence));
        } else if (attack) {
            // If only one side is configured, it gets its own bonus type, so the text needs no
            // second value.
            Add(Bonus::FreeOffenseResurrection, FormatHelper::Percent(*attack));
        } else if (defence) {
            Add(Bonus::FreeDefenseResurrection, FormatHelper::Percent(*defence));
        }
    }

    void AddTraining() {
        // The limit in hours has priority. A level that has one doesn't show its training
        // acceleration, even if that is set too.
        if (const auto* hours = First(_level.TroopsQueueHoursLimit))
            Add(Bonus::TroopsQueueHoursLimit,
                FormatHelper::GetDateTimeString(TimeSpan::FromHours(hours->Value), DateFormatModes::Short,
                                                {.LongNames = true}));
        else if (const auto* acceleration = First(_level.TroopsAcceleration))
            Add(Bonus::TroopsAccelerationHiring, FormatHelper::Percent(acceleration->Value));

        const auto group = GetTrainedGroup(_typeId);
        if (!group || _level.TroopsQueueCountLimit.IsNullOrEmpty()) return;
        const auto* limit = _level.TroopsQueueCountLimit.Find(static_cast<int32_t>(*group));
        if (!limit) return;
        if (group != TroopsGroupId::Infantry) return Add(Bonus::TroopsOrderSizeLimit, FormatHelper::Amount(*limit));
        // Infantry is shown only if both limits are configured, because the text has a place for
        // each. One positive limit is enough, so 3 and 0 still give a row, but 0 and 0 don't.
        const auto* second = _level.TroopsQueueCountLimit.Find(static_cast<int32_t>(TroopsGroupId::Infantry2));
        if (!second || (*limit <= 0 && *second <= 0)) return;
        Add(Bonus::TroopsQueueCountLimit, FormatHelper::Amount(*limit));
        Add(Bonus::TroopsQueueCountLimit, FormatHelper::Amount(*second));
    }

    void AddTroopsPower() {
        const auto *attack = First(_level.TroopsAttackBonus), *defence = First(_level.TroopsDefBonus);
        if (IsFortification(_typeId)) {
            if (attack) Add(Bonus::TroopsAttackBonus, FormatHelper::Percent(attack->Value));
            if (defence) Add(Bonus::TroopsDefBonus, FormatHelper::Percent(defence->Value));
        } else if (attack || defence) {
            // The attack comes first and the defence second. A side that is missing or below 1
            // still adds "-" to keep its place: an attack of 5 without a defence gives "5% / -".
            for (const auto* side : {attack, defence})
                Add(Bonus::TroopsOffAndDefBonus, side && side->Value >= 1 ? FormatHelper::Percent(side->Value) : "-");
        }
    }

    void AddBunker() {
        if (_level.MaxHideTroopsPower) Add(Bonus::MaxHideTroopsPower, FormatHelper::Amount(*_level.MaxHideTroopsPower));
        // Two ids can lead to the same bonus, such as `Infantry` and `Infantry2`. Without the
        // search through the list, `Add` would join them to "+ / +".
        const auto add = [this](int32_t troopsGroupId) {
            const auto type = GetBunkerBonus(troopsGroupId);
            if (type && !_bonuses.Any([&](const BuildingBonus& bonus) { return bonus.Type == *type; })) Add(*type, "+");
        };
        const auto& trained = _level.TroopsMovedToBunkerAfterFinished;
        if (trained && trained.Any([](const auto& group) { return group.Value > 0; })) add(First(trained)->Key);
        if (_level.TroopsMoveToBunker)
            for (const int32_t group : _level.TroopsMoveToBunker) add(group);
    }

    void AddAllianceHelp() {
        if (!Features()->AllianceHelp->Enabled) return;
        const int32_t members = _level.AllianceHelpMaxMembersAbleToRespond,
                      seconds = _level.AllianceHelpMaxConstructionBoostSeconds;
        if (members >= 1) Add(Bonus::AllianceHelpMaxMembersAbleToRespond, ToString(members));
        // The configured seconds are multiplied by the number of members, so 60 seconds and 5
        // members are shown as 300 seconds. The conversion to double comes before the
        // multiplication, which therefore can't overflow an int.
        if (seconds >= 1)
            Add(Bonus::AllianceHelpMaxConstructionBoostSeconds,
                FormatHelper::GetDateTimeString(TimeSpan::FromSeconds(static_cast<double>(seconds) * members),
                                                DateFormatModes::Full));
    }

    void AddScrews() {
        const auto& slots = *Features()->ExternalSlots;
        if (_typeId != BuildingTypeId::BuildingIdCommandCenter || !slots.BuildingsEnabled()) return;
        const auto& limits = slots.BuildingsSettings->MaxScrewsByCommandCenterLevel;
        // The list starts with level 1 at index 0. Levels beyond its end get no row.
        if (limits && _levelNumber <= limits.Count())
            Add(Bonus::ScrewsStorage, FormatHelper::Amount(limits[_levelNumber - 1]));
    }

    const UserReadGuard& _user;
    const int32_t _typeId, _levelNumber;
    const Level& _level;
    // Created at once, so that a level without bonuses gives an empty list.
    List<BuildingBonus> _bonuses = List<BuildingBonus>::New();
};

}

// Returns 0 if the level has no robot or the static data doesn't know its type. The result depends
// on the player's own bonuses, so the same level can show different values to two players.
double GetRobotPower(const UserReadGuard& user, const BuildingLevelInfo& level) {
    const auto robot = level.TroopsTypeId ? StaticData::GetObjectType(*level.TroopsTypeId) : nullptr;
    return robot ? user.Troops().GetAverageDefenderPower(*robot, {.BonusType = TroopsBonusType::VipSectorDefenceBonus})
                 : 0;
}

// Returns an empty list if the object isn't a building or has no information for this level.
// `info` stays alive until `Collect` has finished, as the collector only refers to it.
List<BuildingBonus> GetBuildingBonuses(const UserReadGuard& user, const SceneObjectType& type, int32_t level) {
    const auto info = type.BuildingInfo ? type.BuildingInfo->GetLevelInfo(level) : nullptr;
    return info ? Collector(user, type.Id, level, *info).Collect() : List<BuildingBonus>::New();
}

}
