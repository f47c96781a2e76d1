/*
 * Registers the configured values of troops under short keys and calculates figures from them.
 * BattleParameters sums up the defence against different groups of attackers. SupportParameters
 * keeps three lists of bonuses, any of which can be null, and its methods either join these lists
 * or pick one. To count groups, it relies on TroopsTypeIdExtensions, which maps a type to its
 * group.
 */
#include "model/army/TroopsTypeInfo.h"

#include <algorithm>

#include "base/Exception.h"
#include "base/HashSet.h"
#include "base/Register.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/player/Resources.h"

namespace vantrel {

// A key has a meaning only within its own type: "d" is `Defence` here, but `AbsoluteLosses` in
// BattleBehaviour.
VANTREL_TYPE(DefenceItem, Object,
    FIELD(TroopsGroupId, "g"),
    FIELD(Defence, "d"))

VANTREL_TYPE(BattleParameters, Object,
    FIELD(Attack, "a"),
    FIELD(Defence, "d"))

VANTREL_TYPE(BattleBehaviour, Object,
    FIELD(AbsoluteLosses, "d"),
    FIELD(CivilUnit, "c"))

VANTREL_TYPE(SupportItem, Object,
    FIELD(TroopsTypeId, "t"),
    FIELD(Bonus, "b"))

VANTREL_TYPE(SupportParameters, Object,
    FIELD(Capacity, "c"),
    FIELD(Attack, "a"),
    FIELD(Intelligence, "i"),
    FIELD(Defence, "d"))

VANTREL_TYPE(MissileInfo, Object,
    FIELD(AllowedTargetTypes, "t"),
    FIELD(Hidden, "s"))

VANTREL_TYPE(TroopsLevelInfo, Object,
    FIELD(Resources, "r"),
    FIELD(BattleParameters, "b"),
    FIELD(BattleBehaviour, "h"),
    FIELD(Speed, "s"),
    FIELD(ResourcesCapacity, "c"),
    FIELD(Antigen, "a"),
    FIELD(DefencePoints, "z"),
    FIELD(AttackPoints, "n"))

VANTREL_TYPE(TroopsTypeInfo, Object,
    FIELD(LevelInfos, "lc"),
    FIELD(GroupId, "g"),
    FIELD(KindId, "k"),
    FIELD(SupportParameters, "s"),
    FIELD(DiePriority, "p"),
    FIELD(MissileInfo, "m"))

double BattleParameters::GetDefence(vantrel::TroopsGroupId group) const {
    if (!Defence) return 0;
    // If a group is listed twice, the first item counts. A group that isn't listed has the defence
    // 0.
    const auto item = Defence.FirstOrDefault([group](const auto& each) { return each->TroopsGroupId == group; });
    return item ? item->Defence : 0;
}

double BattleParameters::GetAverageDefence() const {
    // Averages only the listed groups: 10, 20 and 60 give 30, however many other groups exist. The
    // check for an empty list also prevents a division by zero.
    return Defence.IsNullOrEmpty() ? 0 : Defence.Sum(&DefenceItem::Defence) / Defence.Count();
}

double BattleParameters::GetTopDefence() const {
    return Defence.IsNullOrEmpty() ? 0 : std::max(Defence.Max(&DefenceItem::Defence), 0.0);
}

// Drops null lists but keeps empty ones, so GetSupportedGroupsCount() counts an empty list too,
// while Supports() ignores it.
List<List<Ref<const SupportItem>>> SupportParameters::GetSupportGroupLists() const {
    return List<List<Ref<const SupportItem>>>{Attack, Defence, Intelligence}.Where(
        [](const auto& items) { return !items.IsNull(); });
}

List<Ref<const SupportItem>> SupportParameters::GetAllSupportedGroups() const {
    // Doesn't remove duplicates: a type with both an attack and a defence bonus appears twice.
    return GetSupportGroupLists().SelectMany([](const auto& items) { return items; });
}

/// Returns the types of troops that this strategic unit makes stronger. `kind` selects what the unit improves: the
/// attack, the defence or the reconnaissance of these troops.
List<vantrel::TroopsTypeId> SupportParameters::GetSupportedGroup(TroopsKindId kind) const {
    const auto getTypeIds = [](const List<Ref<const SupportItem>>& items) {
        // Turns a null list into an empty one, so a missing bonus list gives a result without
        // entries.
        return items ? items.Select(&SupportItem::TroopsTypeId) : List<vantrel::TroopsTypeId>::New();
    };
    switch (kind) {
    case TroopsKindId::Attacking: return getTypeIds(Attack);
    case TroopsKindId::Defensive: return getTypeIds(Defence);
    case TroopsKindId::Recon: return getTypeIds(Intelligence);
    default: throw ArgumentException("Invalid TroopsKindId");
    }
}

bool SupportParameters::Supports(vantrel::TroopsTypeId) const {
    return !Attack.IsNullOrEmpty() || !Defence.IsNullOrEmpty() || !Intelligence.IsNullOrEmpty();
}

/// Returns how many groups of troops this strategic unit makes stronger, for example 2 for infantry and artillery.
/// Troops without a known group are counted as infantry.
int32_t SupportParameters::GetSupportersGroupIdsCount() const {
    return GetAllSupportedGroups()
        .Select([](const auto& item) {
            // GetGroupId() keeps `Infantry` and `Infantry2` apart, so Distinct() counts them as
            // two. A gold form and its regular form count once.
            return TroopsTypeIdExtensions::GetGroupId(static_cast<int32_t>(item->TroopsTypeId))
                .value_or(vantrel::TroopsGroupId::Infantry);
        })
        .Distinct()
        .Count();
}

double SupportParameters::Max(const List<Ref<const SupportItem>>& items) const {
    double most = 0;
    if (items)
        for (const auto& item : items)
            if (item) most = std::max(most, item->Bonus);
    // Only the highest bonus counts, not the sum. With the capacity 100 and the bonuses 0.1 and
    // 0.25, the result is 25. Without a positive bonus, it is 0.
    return Capacity * most;
}

bool TroopsTypeInfo::IsFutureTroop() const noexcept {
    // Depends on the order of the values in TroopsGroupId: a group that is inserted between these
    // two counts as a future troop too.
    return GroupId >= TroopsGroupId::FutureInfantry && GroupId <= TroopsGroupId::FutureAerospace;
}

}
