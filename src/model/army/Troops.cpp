/*
 * Does the arithmetic on troop counts, which are kept by type id: adding, removing, scaling,
 * filtering and comparing. Bulk additions end in AddTroops() for one type, and removals by count
 * end in RemoveTroopsSafe() for one type, so the rules about which entries may exist sit in these
 * two places. The static forms that combine or scale work on a new object and leave their
 * arguments unchanged. Questions about kind, group or capacity look up each type in the static
 * configuration, and types that it doesn't know contribute nothing.
 */
#include "model/army/Troops.h"

#include <algorithm>
#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/player/Resources.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(Troops, Object,
    FIELD(CountByType, "t"))

namespace {

// The largest count that IsHuge() still accepts. The comparison is strict, so exactly 999,999,999
// passes and 1,000,000,000 doesn't.
constexpr int64_t HugeCount = 999'999'999;

// Returns null if the id is unknown or belongs to an object type without troop data, so callers
// must check the result.
Ref<const TroopsTypeInfo> GetTroopsInfo(int32_t typeId) {
    const auto type = StaticData::GetObjectType(typeId);
    return type ? type->TroopsInfo : nullptr;
}

}

int64_t Troops::Get(int32_t troopsTypeId) const {
    return CountByType ? CountByType.GetValueOrDefault(troopsTypeId) : 0;
}

int64_t Troops::GetAllTroopsCount() const { return CountByType ? CountByType.Sum(&Counts::Pair::Value) : 0; }

// AddTroops() ignores counts below 1, so a negative count can only come from code that writes to
// the public CountByType directly.
bool Troops::IsNegative() const {
    return CountByType && CountByType.Any([](const auto& entry) { return entry.Value < 0; });
}

bool Troops::IsHuge() const {
    return CountByType && CountByType.Any([](const auto& entry) { return entry.Value > HugeCount; });
}

bool Troops::Equals(const Troops& troops) const {
    if (IsEmpty() || troops.IsEmpty()) return IsEmpty() && troops.IsEmpty();
    // Comparing the number of types first makes a check in one direction enough. For example,
    // {1:5} and {1:5, 2:3} already differ here with 1 and 2 types.
    return CountByType.Count() == troops.CountByType.Count() &&
           troops.CountByType.All([this](const auto& entry) { return Get(entry.Key) == entry.Value; });
}

bool Troops::CanRemove(const Troops& troops) const {
    // Entries below 1 ask for nothing, so they pass even if this object lacks the type.
    return this == &troops || troops.IsEmpty() || troops.CountByType.All([this](const auto& entry) {
        return entry.Value < 1 || Get(entry.Key) >= entry.Value;
    });
}

bool Troops::HasTroopsOfType(TroopsKindId kind) const {
    // Looks only at which types are present, not at their counts.
    return !IsEmpty() && CountByType.Any([kind](const auto& entry) {
        const auto info = GetTroopsInfo(entry.Key);
        return info && info->KindId == kind;
    });
}

bool Troops::HasAttack() const { return HasTroopsOfType(TroopsKindId::Attacking); }
bool Troops::HasDefence() const { return HasTroopsOfType(TroopsKindId::Defensive); }

/// Returns only the troops whose type passes `test`. Leaves out types that the game's configuration doesn't contain.
template <class Test>
Ref<Troops> Troops::Filter(Test test) const {
    // The result is a new object, so callers can change it without affecting this one.
    auto result = New<Troops>();
    if (CountByType)
        for (const auto& entry : CountByType)
            if (const auto info = GetTroopsInfo(entry.Key); info && test(*info))
                result->AddTroops(entry.Key, entry.Value);
    return result;
}

Ref<Troops> Troops::GetTroopsOfKind(TroopsKindId kind) const {
    return Filter([kind](const TroopsTypeInfo& info) { return info.KindId == kind; });
}

Ref<Troops> Troops::GetTroopsOfGroup(TroopsGroupId group) const {
    return Filter(
        [group](const TroopsTypeInfo& info) { return TroopsTypeIdExtensions::ToRegular(info.GroupId) == group; });
}

/// Returns how much of this resource the troops can carry home. `capacityBonusByTroopsTypeId` contains bonuses in
/// percent. `resourceFactor` contains a factor for each resource, because troops can carry more of some resources. Both
/// may be null.
double Troops::GetTroopsCapacity(const Counts& counts, const Dictionary<int32_t, double>& capacityBonusByTroopsTypeId,
                                 ResourceTypeId resourceTypeId, const Ref<const Resources>& resourceFactor) {
    if (counts.IsNullOrEmpty()) return 0;
    const double factor = resourceFactor ? resourceFactor->FromType(resourceTypeId) : 1;
    return counts.Sum([&](const auto& entry) {
        const auto troopsInfo = GetTroopsInfo(entry.Key);
        const auto levelInfo = troopsInfo ? troopsInfo->Stats() : nullptr;
        // A type without level data carries nothing, but the other types still count.
        if (!levelInfo) return 0.0;
        const double bonus = capacityBonusByTroopsTypeId ? capacityBonusByTroopsTypeId.GetValueOrDefault(entry.Key) : 0;
        // With a factor of 2, a capacity of 20, a bonus of 50 percent and 10 troops, this gives 2
        // * (20 * 1.5 * 10) = 600.
        return factor * (levelInfo->ResourcesCapacity * (bonus * 0.01 + 1) * static_cast<double>(entry.Value));
    });
}

Ref<Troops> Troops::AddTroops(int32_t typeId, int64_t count) {
    // The copy constructor also ends up here, so a copy leaves out entries whose count is 0 or
    // negative.
    if (count > 0) {
        if (!CountByType) CountByType = Counts::New();
        CountByType.GetOrAdd(typeId) += count;
    }
    return this;
}

void Troops::AddTroops(const List<Ref<Troops>>& troops) {
    // Each element is dereferenced, so the list must not contain null.
    for (const auto& each : troops) AddTroops(*each);
}

Ref<Troops> Troops::AddTroopsSequence(const Counts& counts) {
    // Null counts give null instead of this object, so check the result before chaining calls on
    // it.
    if (!counts) return nullptr;
    // Iterate over a copy, because `counts` may belong to this object, which AddTroops() changes.
    for (const auto& entry : counts.Clone()) AddTroops(entry.Key, entry.Value);
    return this;
}

Ref<Troops> Troops::AddTroops(const Troops& initial, const Troops& added) {
    auto sum = New<Troops>(initial);
    sum->AddTroops(added);
    return sum;
}

Ref<Troops> Troops::SumTroops(const List<Ref<Troops>>& troops) {
    auto sum = New<Troops>();
    sum->AddTroops(troops);
    return sum;
}

void Troops::RemoveTroops(int32_t typeId, int64_t count) {
    const int64_t* availableCount = CountByType ? CountByType.Find(typeId) : nullptr;
    // The check comes before any change, so a failed call leaves the count of this type as it was.
    if (!availableCount || *availableCount < count)
        throw ClientLogicException(
            ErrorCode::Generic_TroopsWrongCount,
            Format("Unable to remove more troops than exists (needed {0} of {1} type, found {2})", count, typeId,
                   availableCount ? *availableCount : 0));
    // The count is now known to be available, so the safe variant removes exactly this many and
    // also drops the entry if none remain.
    RemoveTroopsSafe(typeId, count);
}

void Troops::RemoveTroops(const Troops& troops) {
    if (troops.IsEmpty()) return;
    // Iterates over a copy because `troops` may be this object, whose entries disappear during the
    // loop.
    for (const auto& entry : troops.CountByType.Clone()) RemoveTroops(entry.Key, entry.Value);
}

Ref<Troops> Troops::RemoveTroops(const Troops& initial, const Troops& removed) {
    auto remainingTroops = New<Troops>(initial);
    remainingTroops->RemoveTroops(removed);
    return remainingTroops;
}

void Troops::RemoveTroopsSafe(int32_t typeId, int64_t count) {
    int64_t* availableCount = CountByType ? CountByType.Find(typeId) : nullptr;
    if (!availableCount) return;
    // Drops the whole entry when nothing would remain, so that no count of 0 is stored. With 5
    // available, removing 5 or 7 deletes the type, and removing 3 leaves 2.
    if (count >= *availableCount)
        CountByType.Remove(typeId);
    else
        *availableCount -= count;
}

void Troops::RemoveTroopsSafe(const Troops& troops) {
    if (troops.IsEmpty()) return;
    for (const auto& entry : troops.CountByType.Clone()) RemoveTroopsSafe(entry.Key, entry.Value);
}

Ref<Troops> Troops::RemoveTroopsSafe(const Troops& initial, const Troops& removed) {
    auto remainingTroops = New<Troops>(initial);
    remainingTroops->RemoveTroopsSafe(removed);
    return remainingTroops;
}

void Troops::RemoveStrategyTroops() {
    if (IsEmpty()) return;
    // The body removes entries, so the loop relies on Keys() being a separate list and not a live
    // view of the dictionary.
    for (const int32_t typeId : CountByType.Keys())
        if (TroopsTypeIdExtensions::IsStrategyUnit(typeId)) CountByType.Remove(typeId);
}

/// Multiplies the number of troops of each type by this factor. `round` is a function that rounds each result. Types of
/// which no troops remain are removed.
template <class Round>
void Troops::Scale(double factor, Round round) {
    // A factor of 1 skips the conversion to double, which can't represent every count above 2^53
    // exactly.
    if (factor == 1 || IsEmpty()) return;
    for (const int32_t typeId : CountByType.Keys()) {
        int64_t& count = CountByType[typeId];
        // Each type is rounded on its own, so the total can shrink by more than the factor says.
        // Two types with 5 and 1 troops scaled by 0.5 become 2 and 0, which leaves 2 of 6 troops,
        // and the second type is removed.
        count = ToInt64(round(static_cast<double>(count) * factor));
        if (count == 0) CountByType.Remove(typeId);
    }
}

void Troops::ScaleTroops(double factor) { Scale(factor, [](double count) { return std::floor(count); }); }
// For a count of -3 and a factor of 0.5, this gives -1, while ScaleTroops() gives -2.
void Troops::ScaleTroopsNoRound(double factor) { Scale(factor, [](double count) { return std::trunc(count); }); }

Ref<Troops> Troops::ScaleTroops(const Troops& troops, double factor) {
    auto scaled = New<Troops>(troops);
    scaled->ScaleTroops(factor);
    return scaled;
}

Ref<Troops> Troops::ScaleTroopsNoRound(const Troops& troops, double factor) {
    auto scaled = New<Troops>(troops);
    scaled->ScaleTroopsNoRound(factor);
    return scaled;
}

String Troops::ToString() const {
    std::string text;
    if (CountByType)
        for (const auto& entry : CountByType) {
            text += '[';
            // The qualifier is needed because the member ToString() hides the free function of the
            // same name here.
            text += vantrel::ToString(entry.Key);
            text += ':';
            text += vantrel::ToString(entry.Value);
            text += ']';
        }
    return text;
}

}
