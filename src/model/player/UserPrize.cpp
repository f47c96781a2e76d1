/*
 * Adds, subtracts, scales and inspects rewards, and registers their members under short names. The
 * calculations work on a copy from Clone(), so the rewards passed in stay as they are and a shared
 * one can be used as input. The small templates and functions at the top hold the rules for null,
 * zero and negative amounts, and each calculation picks the one that suits a member. The queries
 * at the end change nothing. Only the search for a skin inside black market items also needs the
 * static market data.
 */
#include "model/player/UserPrize.h"

#include <algorithm>
#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "model/alliance/AllianceResources.h"
#include "model/army/Troops.h"
#include "model/config/AllianceTacticsBonuses.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/DrawingPart.h"
#include "model/heroes/DragonResources.h"
#include "model/heroes/EffectInfo.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/UserPrizeOrder.h"
#include "model/player/Resources.h"
#include "model/quests/QuestBonuses.h"
#include "model/sector/TemporarySkin.h"

namespace vantrel {

// Pairs each member with its short name in JSON. A renamed member can keep its string, but a
// changed string no longer matches data written with the old one.
VANTREL_TYPE(UserPrize, Object,
    FIELD(BonusesId, "i"),
    FIELD(Resources, "r"),
    FIELD(AllianceResources, "ar"),
    FIELD(AllianceTacticsBonuses, "ab"),
    FIELD(DrawingParts, "d"),
    FIELD(Troops, "t"),
    FIELD(Experience, "e"),
    FIELD(SkillPoints, "s"),
    FIELD(VipPoints, "v"),
    FIELD(ArtifactTypes, "a"),
    FIELD(SectorSkinTypes, "k"),
    FIELD(BlackMarketItems, "b"),
    FIELD(ConstructionBlocks, "c"),
    FIELD(ConstructionWorkers, "w"),
    FIELD(UpgradedConstructionWorkers, "u"),
    FIELD(InventoryItems, "ii"),
    FIELD(Mobilizers, "x"),
    FIELD(BonusMiniGameCoin, "z"),
    FIELD(DragonResources, "n"),
    FIELD(DragonPoints, "p"),
    FIELD(Dust, "du"),
    FIELD(ExternalBuildingScrews, "q"),
    FIELD(WisdomPoints, "wp"),
    FIELD(LevelUpPoints, "lu"),
    FIELD(NonItemBonuses, "nb"),
    FIELD(TemporarySkins, "f"),
    FIELD(EffectInfos, "ed"),
    FIELD(Characters, "bc"),
    FIELD(AllianceCitySkinTypeId, "acs"),
    FIELD(MinUserCollectedCount, "un"),
    FIELD(MaxUserCollectedCount, "ux"),
    FIELD(FloorBonusValue, "bz"),
    FIELD(MinBonusValue, "bn"),
    FIELD(BonusValueStep, "bs"),
    FIELD(Weights, "g"),
    FIELD(Order, "po"))

namespace {

// Creates the list only if there is something to add, so a null list stays null when `more` is
// null or empty. Changes `list` in place, so it must belong to the copy and not to a shared
// reward.
template <class T>
void Append(List<T>& list, const List<T>& more) {
    if (more.IsNullOrEmpty()) return;
    if (!list) list = List<T>::New();
    list.AddRange(more);
}

// Removes by value and ignores how often a value occurs: [5, 5, 7] without [5] leaves [7], not [5,
// 7].
template <class T>
void RemoveAllOf(List<T>& list, const List<T>& gone) {
    if (list && gone) list.RemoveAll([&](const T& item) { return gone.Contains(item); });
}

template <class T>
void KeepFraction(List<T>& list, double factor) {
    // std::round() rounds halves up here: 5 elements with a factor of 0.5 give 2.5, so the first 3
    // stay. One element with a factor of 0.4 gives 0, which leaves an empty list and not null.
    if (!list.IsNullOrEmpty()) list = list.Take(ToInt32(std::round(list.Count() * factor)));
}

template <class T>
void AddIfPositive(T& value, T more) {
    if (more > 0) value += more;
}

// Compares before it subtracts, so 8 taken from 5 gives 0. A `value` that is already negative also
// becomes 0 if `less` is 0 or more.
template <class T>
void SubtractDownToZero(T& value, T less) {
    value = value > less ? value - less : 0;
}

// Null means that there is no amount, and it stays null if both are null. Otherwise a missing
// `value` counts as 0: null plus 5 gives 5, and 3 plus null gives 3.
void AddKnown(std::optional<int32_t>& value, std::optional<int32_t> more) {
    if (more) value = value.value_or(0) + *more;
}

// A null `value` stays null and doesn't become a debt. There is no lower limit: 3 minus 5 gives
// -2. IsEmpty() treats such a remainder of `DragonPoints`, `Dust` or `ExternalBuildingScrews` as
// nothing.
void SubtractIfSet(std::optional<int32_t>& value, std::optional<int32_t> less) {
    if (value && less) *value -= *less;
}

/// Subtracts the resources `less` from `value`. Does nothing if one of them is null. Also does nothing if one of them
/// has a negative amount, because a reward with a negative amount is invalid.
template <class T>
void SubtractUnlessNegative(const Ref<T>& value, const Ref<T>& less) {
    // Subtract() changes `value` itself, so callers must pass an object that belongs to their
    // clone.
    if (value && less && !value->IsNegative() && !less->IsNegative()) value->Subtract(*less);
}

bool IsAboveZero(std::optional<int32_t> value) { return value.value_or(0) > 0; }

}

/// Copies the reward with its lists, so that the caller can change the copy. Careful: the copy has no `NonItemBonuses`,
/// `Characters` and `AllianceCitySkinTypeId`. Merge(), Subtract() and Scale() start with such a copy, so their results
/// lack these three members too.
Ref<UserPrize> UserPrize::Clone() const {
    // At first the new object shares its lists and resources with this one, because copying a
    // reference doesn't copy its target. The lines below replace whatever the other methods change
    // in place. A new member of that kind needs such a line too, or Merge() would alter the
    // original. `Weights` and `Order` stay shared, and their references are const.
    auto clone = New<UserPrize>(*this);
    if (Resources) clone->Resources = Resources->Clone();
    if (AllianceResources) clone->AllianceResources = AllianceResources->Clone();
    if (AllianceTacticsBonuses) clone->AllianceTacticsBonuses = AllianceTacticsBonuses->Clone();
    if (DragonResources) clone->DragonResources = DragonResources->Clone();
    // Inside this class, the member `Troops` hides the class of the same name, so the class needs
    // its namespace.
    if (Troops) clone->Troops = New<vantrel::Troops>(*Troops);
    clone->DrawingParts = DrawingParts.Clone();
    clone->ArtifactTypes = ArtifactTypes.Clone();
    clone->SectorSkinTypes = SectorSkinTypes.Clone();
    clone->BlackMarketItems = BlackMarketItems.Clone();
    clone->InventoryItems = InventoryItems.Clone();
    clone->TemporarySkins = TemporarySkins.Clone();
    // Copies each effect and not just the list, because Merge() and Scale() change `TimeSeconds`
    // in the effects themselves.
    if (EffectInfos)
        clone->EffectInfos = EffectInfos.Select([](const auto& effect) { return New<EffectInfo>(*effect); });
    clone->NonItemBonuses = nullptr;
    clone->Characters = nullptr;
    clone->AllianceCitySkinTypeId = std::nullopt;
    return clone;
}

/// Ignores negative amounts in `prize`.
Ref<UserPrize> UserPrize::Merge(const Ref<const UserPrize>& prize) const {
    // Members without a line below, such as `BonusesId`, `Weights` and `Order`, keep the values of
    // this reward. So the order of the two rewards matters.
    auto sum = Clone();
    if (!prize) return sum;
    // Here Add() returns the sum, which must be assigned. If this reward has no resources, clone
    // those of `prize`, so that later changes to the result don't reach `prize`.
    if (prize->Resources && !prize->Resources->IsNegative())
        sum->Resources = sum->Resources ? sum->Resources->Add(*prize->Resources) : prize->Resources->Clone();
    // This Add() changes its object, so it needs one that belongs to `sum`. The same goes for
    // AddTroops() below.
    if (prize->AllianceResources && !prize->AllianceResources->IsNegative()) {
        if (!sum->AllianceResources) sum->AllianceResources = New<vantrel::AllianceResources>();
        sum->AllianceResources->Add(prize->AllianceResources);
    }
    if (prize->AllianceTacticsBonuses && !prize->AllianceTacticsBonuses->IsNegative()) {
        // `MaxDebuffsNumber` is a limit, and null means that there is none. Add() keeps the limit only if both objects
        // have one. So if `sum` has no bonuses yet, don't add those of `prize` to a new object, because it would have
        // no limit. Clone them.
        if (sum->AllianceTacticsBonuses)
            sum->AllianceTacticsBonuses->Add(prize->AllianceTacticsBonuses);
        else
            sum->AllianceTacticsBonuses = prize->AllianceTacticsBonuses->Clone();
    }
    // Lists are joined without removing duplicates: the artifact types [1, 2] and [2] give [1, 2,
    // 2]. Subtracting [2] then removes both and leaves [1], so Subtract() doesn't undo Merge().
    Append(sum->DrawingParts, prize->DrawingParts);
    Append(sum->ArtifactTypes, prize->ArtifactTypes);
    Append(sum->SectorSkinTypes, prize->SectorSkinTypes);
    Append(sum->InventoryItems, prize->InventoryItems);
    Append(sum->TemporarySkins, prize->TemporarySkins);
    if (prize->Troops) {
        if (!sum->Troops) sum->Troops = New<vantrel::Troops>();
        sum->Troops->AddTroops(*prize->Troops);
    }
    AddIfPositive(sum->Experience, prize->Experience);
    AddIfPositive(sum->SkillPoints, prize->SkillPoints);
    AddIfPositive(sum->VipPoints, prize->VipPoints);
    AddIfPositive(sum->ConstructionBlocks, prize->ConstructionBlocks);
    AddIfPositive(sum->ConstructionWorkers, prize->ConstructionWorkers);
    AddIfPositive(sum->UpgradedConstructionWorkers, prize->UpgradedConstructionWorkers);
    AddIfPositive(sum->WisdomPoints, prize->WisdomPoints);
    AddIfPositive(sum->LevelUpPoints, prize->LevelUpPoints);
    // GetOrAdd() gives a new item a count of 0 to add to: {7: 2} and {7: 3, 9: 1} become {7: 5, 9:
    // 1}.
    if (!prize->BlackMarketItems.IsNullOrEmpty()) {
        if (!sum->BlackMarketItems) sum->BlackMarketItems = Dictionary<int32_t, int32_t>::New();
        for (const auto& item : prize->BlackMarketItems) sum->BlackMarketItems.GetOrAdd(item.Key) += item.Value;
    }
    AddKnown(sum->Mobilizers, prize->Mobilizers);
    AddKnown(sum->DragonPoints, prize->DragonPoints);
    AddKnown(sum->ExternalBuildingScrews, prize->ExternalBuildingScrews);
    AddKnown(sum->Dust, prize->Dust);
    if (prize->DragonResources && !prize->DragonResources->IsNegative())
        sum->DragonResources =
            sum->DragonResources ? sum->DragonResources->Add(*prize->DragonResources) : prize->DragonResources->Clone();
    // Effects of the same type become one effect with the total time: 60 seconds and 30 seconds of
    // one type give 90. The search covers effects added in this loop, so two of the same type
    // within `prize` are joined too. A new type is added as a copy, because a later effect may
    // extend its time.
    if (!prize->EffectInfos.IsNullOrEmpty()) {
        if (!sum->EffectInfos) sum->EffectInfos = List<Ref<EffectInfo>>::New();
        for (const auto& effect : prize->EffectInfos) {
            const auto held =
                sum->EffectInfos.FirstOrDefault([&](const auto& other) { return other->TypeId == effect->TypeId; });
            if (held)
                held->TimeSeconds += effect->TimeSeconds;
            else
                sum->EffectInfos.Add(New<EffectInfo>(*effect));
        }
    }
    return sum;
}

// If only one reward exists, the result is still a copy, never the argument itself, so the caller
// can change it.
Ref<UserPrize> UserPrize::Merge(const Ref<const UserPrize>& prize, const Ref<const UserPrize>& otherPrize) {
    if (prize) return prize->Merge(otherPrize);
    return otherPrize ? otherPrize->Clone() : nullptr;
}

/// Experience, troops and workers never fall below 0. Resources and optional amounts, such as `Dust`, can become
/// negative. Drawing parts, items and skins are removed if `prize` contains them too.
Ref<UserPrize> UserPrize::Subtract(const Ref<const UserPrize>& prize) const {
    if (!prize) return nullptr;
    auto remaining = Clone();
    // If an amount falls below 0, the remaining resources count as invalid from then on: IsEmpty()
    // ignores them, Scale() leaves them unchanged, and Merge() skips them when they are in its
    // argument.
    SubtractUnlessNegative(remaining->Resources, prize->Resources);
    SubtractUnlessNegative(remaining->AllianceResources, prize->AllianceResources);
    RemoveAllOf(remaining->DrawingParts, prize->DrawingParts);
    RemoveAllOf(remaining->InventoryItems, prize->InventoryItems);
    RemoveAllOf(remaining->ArtifactTypes, prize->ArtifactTypes);
    RemoveAllOf(remaining->SectorSkinTypes, prize->SectorSkinTypes);
    if (remaining->Troops && prize->Troops) remaining->Troops->RemoveTroopsSafe(*prize->Troops);
    SubtractDownToZero(remaining->Experience, prize->Experience);
    SubtractDownToZero(remaining->SkillPoints, prize->SkillPoints);
    SubtractDownToZero(remaining->VipPoints, prize->VipPoints);
    SubtractDownToZero(remaining->ConstructionBlocks, prize->ConstructionBlocks);
    SubtractDownToZero(remaining->ConstructionWorkers, prize->ConstructionWorkers);
    SubtractDownToZero(remaining->UpgradedConstructionWorkers, prize->UpgradedConstructionWorkers);
    // The loop reads the items of `prize` and removes from those of the clone. These are different
    // dictionaries even if a reward is subtracted from itself, so the removal doesn't disturb the
    // loop.
    if (remaining->BlackMarketItems && prize->BlackMarketItems)
        for (const auto& item : prize->BlackMarketItems) {
            int32_t* count = remaining->BlackMarketItems.Find(item.Key);
            // An item that this reward doesn't have is skipped, so no entry with a negative count
            // appears.
            if (!count) continue;
            *count -= item.Value;
            // 5 minus 2 leaves 3, but 5 minus 5 must remove the entry, because IsEmpty() and
            // ContainBlackMarketItem() look only at whether an entry exists. `count` points into
            // the dictionary, so don't use it after Remove().
            if (*count <= 0) remaining->BlackMarketItems.Remove(item.Key);
        }
    SubtractIfSet(remaining->Mobilizers, prize->Mobilizers);
    SubtractIfSet(remaining->BonusMiniGameCoin, prize->BonusMiniGameCoin);
    SubtractIfSet(remaining->DragonPoints, prize->DragonPoints);
    SubtractIfSet(remaining->ExternalBuildingScrews, prize->ExternalBuildingScrews);
    SubtractIfSet(remaining->Dust, prize->Dust);
    if (remaining->DragonResources && prize->DragonResources)
        remaining->DragonResources->Subtract(*prize->DragonResources);
    // Without this check, SubtractDownToZero() would raise a negative value to 0. The same applies
    // to `LevelUpPoints`.
    if (remaining->WisdomPoints > 0) SubtractDownToZero(remaining->WisdomPoints, prize->WisdomPoints);
    if (remaining->LevelUpPoints > 0) SubtractDownToZero(remaining->LevelUpPoints, prize->LevelUpPoints);
    return remaining;
}

/// Returns the reward with its amounts multiplied by this factor. Items, drawing parts and skins are in lists, which
/// can only become shorter. For example, a factor of 0.5 keeps the first half of each list, and a factor of 2 keeps the
/// whole list. Invalid resources, which have a negative amount, stay unchanged.
Ref<UserPrize> UserPrize::Scale(double factor) const {
    auto scaled = Clone();
    scaled->Experience = ToInt64(static_cast<double>(Experience) * factor);
    // All members in this list must be `int32_t`, because the loop uses one pointer type for them.
    // That is why the 64-bit `Experience` and `WisdomPoints` have their own lines.
    for (const auto member :
         {&UserPrize::SkillPoints, &UserPrize::VipPoints, &UserPrize::ConstructionBlocks,
          &UserPrize::ConstructionWorkers, &UserPrize::UpgradedConstructionWorkers, &UserPrize::LevelUpPoints})
        (*scaled).*member = ToInt32(this->*member * factor);
    // An amount that is null stays null and doesn't become 0.
    for (const auto member :
         {&UserPrize::Mobilizers, &UserPrize::DragonPoints, &UserPrize::ExternalBuildingScrews, &UserPrize::Dust})
        if (this->*member) (*scaled).*member = ToInt32(*(this->*member) * factor);
    // The check reads this reward, but Scale() changes the clone's own object. Clone() has created
    // that object whenever this reward has one.
    if (Resources && !Resources->IsNegative()) scaled->Resources->Scale(factor);
    if (AllianceResources && !AllianceResources->IsNegative()) scaled->AllianceResources->Scale(factor);
    KeepFraction(scaled->DrawingParts, factor);
    KeepFraction(scaled->ArtifactTypes, factor);
    KeepFraction(scaled->SectorSkinTypes, factor);
    KeepFraction(scaled->InventoryItems, factor);
    KeepFraction(scaled->TemporarySkins, factor);
    if (Troops) scaled->Troops->ScaleTroops(factor);
    // Builds a new dictionary, so that items whose count falls to 0 disappear. With a factor of
    // 0.25, a count of 8 becomes 2, while a count of 1 is dropped.
    if (!BlackMarketItems.IsNullOrEmpty()) {
        scaled->BlackMarketItems = Dictionary<int32_t, int32_t>::New();
        for (const auto& item : BlackMarketItems)
            if (const int32_t count = ToInt32(item.Value * factor); count > 0)
                scaled->BlackMarketItems.Add(item.Key, count);
    }
    if (DragonResources && !DragonResources->IsNegative()) scaled->DragonResources->Scale(factor);
    // Halves go to the even neighbor: with a factor of 0.5, 5 points become 2 and 7 points become
    // 4. A negative value isn't scaled.
    if (WisdomPoints > 0) scaled->WisdomPoints = ToInt64(RoundHalfToEven(static_cast<double>(WisdomPoints) * factor));
    // Changes the copies that Clone() made. No effect is removed, whatever the factor is. Only the
    // times change.
    if (EffectInfos)
        for (const auto& effect : scaled->EffectInfos) effect->TimeSeconds *= factor;
    return scaled;
}

// Removes the whole entry of an item, whatever its count is. The result comes from Clone(), so it
// also lacks the three members that Clone() leaves out.
Ref<UserPrize> UserPrize::ExceptBmItems(const List<int32_t>& bmItems) const {
    auto rest = Clone();
    if (rest->BlackMarketItems && bmItems)
        for (const int32_t item : bmItems) rest->BlackMarketItems.Remove(item);
    return rest;
}

/// Resources with a negative amount are invalid and don't count.
bool UserPrize::IsEmpty() const {
    const bool hasNoResources = !Resources || Resources->Capacity() < 1 || Resources->IsNegative();
    const bool hasNoAllianceResources = !AllianceResources || AllianceResources->IsEmpty();
    // Unlike the other resources, dragon resources count even if all of their amounts are 0.
    const bool hasNoDragonResources = !DragonResources || DragonResources->IsNegative();
    if (!hasNoResources || !hasNoAllianceResources || !hasNoDragonResources) return false;

    const bool hasNoTroops = !Troops || Troops->GetAllTroopsCount() == 0;
    const auto& tactics = AllianceTacticsBonuses;
    // A limit alone is enough to make the reward count as not empty, even with 0 buffs and 0
    // debuffs.
    const bool hasNoTactics =
        !tactics || (tactics->BuffsCount == 0 && tactics->DebuffsCount == 0 && !tactics->MaxDebuffsNumber);
    if (!hasNoTroops || !hasNoTactics) return false;

    // Checks only whether there are entries, not their counts or times.
    const bool hasNoItems = DrawingParts.IsNullOrEmpty() && ArtifactTypes.IsNullOrEmpty() &&
                            SectorSkinTypes.IsNullOrEmpty() && BlackMarketItems.IsNullOrEmpty() &&
                            InventoryItems.IsNullOrEmpty() && TemporarySkins.IsNullOrEmpty() &&
                            EffectInfos.IsNullOrEmpty();
    const bool hasNoPoints = Experience == 0 && SkillPoints == 0 && VipPoints == 0 && WisdomPoints == 0 &&
                             LevelUpPoints == 0 && !IsAboveZero(DragonPoints);
    const bool hasNoMaterial = ConstructionBlocks == 0 && Mobilizers.value_or(0) == 0 &&
                               !IsAboveZero(ExternalBuildingScrews) && !IsAboveZero(Dust);
    const bool hasNoWorkers = ConstructionWorkers == 0 && UpgradedConstructionWorkers == 0;
    return hasNoItems && hasNoPoints && hasNoMaterial && hasNoWorkers;
}

// Looks only at `AllianceResources`. A reward that has just `AllianceTacticsBonuses` gives false.
bool UserPrize::ContainAllianceReward() const { return AllianceResources && !AllianceResources->IsEmpty(); }

bool UserPrize::ContainBlackMarketItem(int32_t blackMarketItemId) const {
    return BlackMarketItems && BlackMarketItems.ContainsKey(blackMarketItemId);
}

// One common type is enough: troops of the types 3 and 8 match the list [8, 9].
bool UserPrize::ContainsTroops(const List<int32_t>& troopsIds) const {
    return Troops && !Troops->IsEmpty() &&
           Troops->CountByType.Any([&](const auto& entry) { return troopsIds.Contains(entry.Key); });
}

bool UserPrize::ContainsSkinInBlackMarketItems(int32_t skinTypeId) const {
    // Returns before the static data is needed, so a reward without such items works without it.
    if (BlackMarketItems.IsNullOrEmpty()) return false;
    const auto market = StaticData::Current()->BlackMarketData;
    return BlackMarketItems.Any([&](const auto& entry) {
        const auto item = market->GetType(entry.Key);
        // The order matters: an id without a market item gives null and is skipped, and
        // `TemporarySkinData` is read only after the type shows that the item is a skin.
        return item && item->ItemTypeId() == BlackMarketItemTypeId::TemporarySkin &&
               item->TemporarySkinData->SkinTypeId == skinTypeId;
    });
}

// Finds only skins that the reward contains directly. For those inside black market items, call
// ContainsSkinInBlackMarketItems() as well.
bool UserPrize::ContainsSkin(int32_t skinTypeId) const {
    return TemporarySkins && TemporarySkins.Any([&](const auto& skin) { return skin->SkinTypeId == skinTypeId; });
}

}
