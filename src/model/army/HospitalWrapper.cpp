/*
 * Manages the player's lost troops and the queue of troops that are being healed. Lost troops are
 * stored in the kits of `HospitalData`, and the queue is stored in `TroopsData`. Methods that
 * change them return what their undo needs: `RemoveLosses()` returns changes for
 * `UndoRemoveLosses()`, and `AddHealing()` returns the group for `UndoAddHealing()`. A new group
 * only waits in the queue until `StartHealing()` gives it a finish time, so call this after adding
 * a group or taking a healed one out. Kits that expire are handled by the event from
 * `EventSources::Hospital()`.
 */
#include "model/army/HospitalWrapper.h"

#include <algorithm>
#include <cmath>

#include "base/Exception.h"
#include "base/Number.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserHospitalData.h"
#include "model/army/UserTroopsData.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticHospitalData.h"
#include "model/economy/FutureCityIds.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

VANTREL_USER_PART(HospitalWrapper, HospitalData)

namespace {

/// Happens when a kit expires. A kit contains the troops that were lost in one battle.
class NEventResurrectionKitExpired : public NEvent {
public:
    NEventResurrectionKitExpired(const Ref<ResurrectionKit>& kit, DateTime time)
        : NEvent(time, {kit, kit->ExpirationDate, static_cast<int64_t>(kit->LossesType)}), _kit(kit) {}

protected:
    /// Removes the expired kit, so its troops are lost for good. There is one exception: the hospital can heal the
    /// troops in a kit of the type `Free`. If `MoveFreeToPaidOnLossesExpire` is on, such a kit becomes a kit of the
    /// type `Paid`. So the player has some more days to buy its troops back.
    void PostProcess(UserEditGuard& user, DateTime fromTime) override {
        if (_kit->LossesType == LossesType::Free && Features()->Hospital->MoveFreeToPaidOnLossesExpire) {
            // From now on the kit counts as `Paid`, so the next time it expires, the other branch
            // removes it.
            _kit->LossesType = LossesType::Paid;
            // The new period starts at `fromTime`, not at the old expiration date. With a limit of
            // 3 days and `fromTime` on day 10, the kit lasts until day 13.
            _kit->ExpirationDate = fromTime.AddDays(StaticData::Current()->HospitalData->TroopsResurrectionDaysLimit);
        } else {
            user.Hospital().Remove(_kit);
        }
        // Both branches change the losses of at least one type, so listeners are told in either
        // case.
        user.Hospital().OnLossesChanged.Enqueue();
    }

private:
    const Ref<ResurrectionKit> _kit;
};

}

Ref<INEvent> EventSources::Hospital(UserEditGuard& user, DateTime time) {
    const auto& data = user.RawGameData()->HospitalData;
    if (!data || time == DateTime()) return nullptr;
    DateTime due(time.Ticks() - 1);  // a kit that expires exactly at `time` is still valid
    const auto kit = FindNextDueAndTime(user, data->ResurrectionKits, &ResurrectionKit::ExpirationDate, due);
    return kit ? New<NEventResurrectionKitExpired>(kit, time) : nullptr;
}

// Without stored kits, the result is a new empty list that doesn't belong to the player's data.
// That is why `Add()` creates the stored list itself instead of calling this method.
List<Ref<ResurrectionKit>> HospitalWrapper::Kits() const {
    const auto& data = GameData().HospitalData;
    return data && data->ResurrectionKits ? data->ResurrectionKits : List<Ref<ResurrectionKit>>::New();
}

List<Ref<ResurrectionKit>> HospitalWrapper::GetResurrectionKitsByType(LossesType lossesType) const {
    return Kits().Where([&](const auto& kit) { return kit->LossesType == lossesType; });
}

static Ref<Troops> Sum(const List<Ref<ResurrectionKit>>& kits) {
    return Troops::SumTroops(kits.Select(&ResurrectionKit::Losses));
}

Ref<Troops> HospitalWrapper::GetLossesByType(LossesType lossesType) const {
    return Sum(GetResurrectionKitsByType(lossesType));
}

// Sums the losses that an insurance can pay for. They must come from a fight between players.
// `Free` losses aren't included, because the hospital can still heal them.
Ref<Troops> HospitalWrapper::GetSubscriptionLosses() const {
    return Sum(Kits().Where([](const auto& kit) {
        return kit->IsPvP && (kit->LossesType == LossesType::Paid || kit->LossesType == LossesType::PvPSubscription);
    }));
}

int64_t HospitalWrapper::GetTotalTroopsLossesCount() const {
    return Kits().Sum([](const auto& kit) { return kit->Losses->GetAllTroopsCount(); });
}

// One troop type on the layer is enough. `SceneLayer::All` matches even an empty kit. Types
// without static data or graphics info match no specific layer.
bool HospitalWrapper::ContainsLossesOf(const ResurrectionKit& kit, SceneLayer layer) {
    return layer == SceneLayer::All || kit.Losses->CountByType.Any([&](const auto& losses) {
        const auto type = StaticData::GetObjectType(losses.Key);
        return type && type->GraphicsInfo && type->GraphicsInfo->Layer == layer;
    });
}

std::optional<DateTime> HospitalWrapper::GetMinExpirationTime(LossesType lossesType, SceneLayer layer) const {
    const auto kit = GetResurrectionKitsByType(lossesType)
                         .Where([&](const auto& kit) { return ContainsLossesOf(*kit, layer); })
                         .FindMin(&ResurrectionKit::ExpirationDate);
    return kit ? std::optional(kit->ExpirationDate) : std::nullopt;
}

std::optional<DateTime> HospitalWrapper::GetMinExpirationTime(bool includeFree, SceneLayer layer) const {
    const auto paid = GetMinExpirationTime(LossesType::Paid, layer);
    return includeFree ? std::max(paid, GetMinExpirationTime(LossesType::Free, layer)) : paid;
}

// Returns 0 if there is no hospital, no info about its level, or no percentage for this kind of
// battle.
double HospitalWrapper::GetFreeResurrectionPercent(bool forAttack) const {
    const auto hospital = Owner().Sector().GetBuildingWithMaxLevel(BuildingTypeId::BuildingIdHospital, 1, {});
    const auto level = hospital ? hospital->GetBuildingLevelInfo() : nullptr;
    if (!level) return 0;
    return (forAttack ? level->FreeLossesResurrectionPercentAttack : level->FreeLossesResurrectionPercentDefence)
        .value_or(0);
}

double HospitalWrapper::GetFreeLossesPurePower() const {
    return GetResurrectionKitsByType(LossesType::Free).Sum([](const auto& kit) {
        return TroopsWrapper::GetPureTroopsPower(kit->Losses->CountByType);
    });
}

// Every building can add to the limit, not just the hospital. Other objects, and levels without a
// limit, add 0. The bonus is a percentage on top: a sum of 1000 and a bonus of 100 give 2000.
double HospitalWrapper::GetFreeLossesPowerLimit() const {
    const double limit = Owner().Sector().Buildings().Sum([](const auto& building) {
        const auto level = building->IsBuilding() ? building->GetBuildingLevelInfo() : nullptr;
        return level ? level->FreeLossesPowerLimit.value_or(0) : 0;
    });
    return limit * (1 + Owner().Wisdom().GetBonus(WisdomSkillBonusType::HospitalHealingPower) / 100);
}

/// Returns how long the hospital needs to heal these troops. The time is a percentage of the time that the training of
/// new troops would take. Infantry has its own percentage.
TimeSpan HospitalWrapper::GetHealingTime(const Troops& troops) const {
    constexpr int32_t FirstLevel = 1;  // contains the training time
    const auto settings = Features()->Hospital;
    int64_t totalTicks = 0;
    // Each type must have static data with sale info, a first level and troops info, because these
    // are used without a test.
    for (const auto& [typeId, count] : troops.CountByType) {
        const auto type = StaticData::GetObjectType(typeId);
        const auto levelInfo = type->SaleableInfo->GetLevelInfo(FirstLevel);
        const int64_t trainingTicks =  // shortened by the player's bonuses
            GameData().ConstructionData->GetConstructionTicks2(*type, levelInfo->ConstructionSeconds);
        // Groups that `ToRegular()` maps to `Infantry` get the infantry percentage as well.
        const bool isInfantry = TroopsTypeIdExtensions::ToRegular(type->TroopsInfo->GroupId) == TroopsGroupId::Infantry;
        const double percent = isInfantry ? settings->HealingTimePercentsInfantry : settings->HealingTimePercents;
        // For example, 4 troops with a training time of 10 seconds each and a percentage of 50 add
        // 20 seconds.
        totalTicks += ToInt64(percent * static_cast<double>(trainingTicks * count) / 100);
    }
    const double bonus = Owner().Wisdom().GetBonus(WisdomSkillBonusType::HospitalHealingSpeed);
    // The bonus raises the speed, so it divides the time instead of being subtracted. A bonus of
    // 25 turns 100 seconds into 80, and a bonus of 100 halves the time.
    return TimeSpan(ToInt64(std::floor(static_cast<double>(totalTicks) / (1 + bonus / 100))));
}

// Healed groups count too, as they stay in the queue until `EndHealingCmd` takes them out.
bool HospitalWrapper::IsHealingQueueFull() const {
    const auto& data = GameData().TroopsData;
    return data && data->HealingTroops && data->HealingTroops.Count() >= Features()->Hospital->MaxHealingQueueSize;
}

/// If a group is already being healed, only its remaining time counts.
TimeSpan HospitalWrapper::GetHealingQueueTime() const {
    TimeSpan totalTime;
    const auto& data = GameData().TroopsData;
    if (!data || !data->HealingTroops) return totalTime;
    for (const auto& healing : data->HealingTroops) {
        // A healed group that still waits in the queue has a finish time in the past. It counts as
        // zero, because a negative time would shorten the total. If the first group finished 40
        // seconds ago and the second needs 60, the result is 60 seconds.
        if (const auto finish = ConstructionObjInfo::FinishTimeOf(*healing))
            totalTime += std::max(*finish - GameData().NormalizationTime, TimeSpan());
        else
            totalTime += GetHealingTime(*healing->Troops);
    }
    return totalTime;
}

Ref<TroopsHealing> HospitalWrapper::GetHealing(int64_t id) const {
    const auto& data = GameData().TroopsData;
    const auto& all = data ? data->HealingTroops : nullptr;
    return all ? all.FirstOrDefault([&](const auto& each) { return each->Id == id; }) : nullptr;
}

// Looks just at the first group, because `StartHealing()` starts groups from the front of the
// queue. A group that finishes exactly now is already healed, which agrees with
// `EndHealingCmd::Validate()`.
Ref<TroopsHealing> HospitalWrapper::GetHealedGroup() const {
    const auto& data = GameData().TroopsData;
    const auto first = data && data->HealingTroops ? data->HealingTroops.FirstOrDefault() : nullptr;
    const auto finish = first ? ConstructionObjInfo::FinishTimeOf(*first) : std::nullopt;
    return finish && *finish <= GameData().NormalizationTime ? first : nullptr;
}

// Doesn't look for duplicates. A kit that is added twice would also be counted twice in the sums.
void HospitalWrapper::Add(const Ref<ResurrectionKit>& kit) {
    auto& data = GameData().HospitalData;
    if (!data) data = New<UserHospitalData>();
    if (!data->ResurrectionKits) data->ResurrectionKits = List<Ref<ResurrectionKit>>::New();
    data->ResurrectionKits.Add(kit);
}

bool HospitalWrapper::Remove(const Ref<ResurrectionKit>& kit) { return Kits().Remove(kit); }

/// Removes lost troops from these kits, and returns the changes for an undo. A kit contains the losses of one fight and
/// expires after some time, so the kits that expire first are used first. Empty kits are deleted.
List<HospitalWrapper::Change> HospitalWrapper::RemoveLosses(const Troops& troops,
                                                            const List<Ref<ResurrectionKit>>& kits) {
    auto changes = List<Change>::New();
    const auto kitsByExpiration = kits.OrderBy(&ResurrectionKit::ExpirationDate);
    // If the kits contain fewer troops than requested, the rest is ignored without an error, so
    // callers have to check the counts before. Example: 8 troops are requested, the first kit has
    // 5 and the second has 10. The first kit loses 5 and is deleted if it has no other troops, and
    // the second loses 3.
    for (const auto& [typeId, requestedCount] : troops.CountByType) {
        int64_t remainingCount = requestedCount;
        for (const auto& kit : kitsByExpiration) {
            const int64_t availableCount = kit->Losses->Get(typeId);
            const int64_t removedCount = std::min(availableCount, remainingCount);
            if (removedCount <= 0) continue;
            // Stores the count from before the removal, not the number of removed troops.
            // `UndoRemoveLosses()` can then simply set it again.
            changes.Add({kit, typeId, availableCount});
            kit->Losses->RemoveTroops(typeId, removedCount);
            if (kit->Losses->IsEmpty()) Remove(kit);
            remainingCount -= removedCount;
        }
    }
    return changes;
}

List<HospitalWrapper::Change> HospitalWrapper::RemoveLosses(const Troops& troops, LossesType lossesType) {
    return RemoveLosses(troops, GetResurrectionKitsByType(lossesType));
}

List<HospitalWrapper::Change> HospitalWrapper::RemoveInsuranceLosses(const Troops& troops) {
    return RemoveLosses(troops, Kits().Where([](const auto& kit) {
        // This names the types to leave out, while `GetSubscriptionLosses()` names the types to
        // include. Consider both filters when you add a type of losses.
        return kit->IsPvP && kit->LossesType != LossesType::Free && kit->LossesType != LossesType::Massacre;
    }));
}

// Sets the old counts, so it would overwrite changes that were made to these kits in the meantime.
// Undo later changes first.
void HospitalWrapper::UndoRemoveLosses(const List<Change>& changes) {
    for (const auto& [kit, typeId, count] : changes) {
        // An empty kit was deleted by `RemoveLosses()`, so it has to return to the list. Test this
        // before setting the count: if a kit lost two types, it is no longer empty at the second
        // change and isn't added twice.
        if (kit->Losses->IsEmpty()) Add(kit);
        kit->Losses->CountByType.Set(typeId, count);
    }
}

// Needs existing `TroopsData`. The group has no `ConstructionInfo` yet, which marks it as waiting.
Ref<TroopsHealing> HospitalWrapper::AddHealing(const Ref<Troops>& troops) {
    auto& data = *GameData().TroopsData;
    if (!data.HealingTroops) data.HealingTroops = List<Ref<TroopsHealing>>::New();
    auto newHealing = New<TroopsHealing>();
    newHealing->Id = data.NextHealingTroopsId++;
    newHealing->Troops = troops;
    data.HealingTroops.Add(newHealing);
    return newHealing;
}

void HospitalWrapper::UndoAddHealing(const Ref<TroopsHealing>& healing) {
    auto& data = *GameData().TroopsData;
    // Only the group that was added last can be undone. If its ID is 7, the next ID must still be
    // 8. The ID is compared first, so the queue stays as it is if the comparison fails.
    if (data.NextHealingTroopsId != healing->Id + 1 || !data.HealingTroops.Remove(healing))
        throw InvalidOperationException("Other troops came to be healed since");
    // Makes the ID available again, so the next group gets the same one.
    --data.NextHealingTroopsId;
}

Ref<TroopsHealing> HospitalWrapper::StartHealing() {
    const auto& queue = GameData().TroopsData->HealingTroops;
    // A group with `ConstructionInfo` blocks the queue even when its time is over. It must be
    // taken out before the next one can start.
    if (queue.IsNullOrEmpty() || queue.Any([](const auto& each) { return each->ConstructionInfo != nullptr; }))
        return nullptr;
    const auto& nextHealing = queue.First();
    nextHealing->ConstructionInfo = New<ConstructionObjInfo>();
    nextHealing->ConstructionInfo->ConstructionStartTime = GameData().NormalizationTime;
    // The duration is fixed here with the current bonuses. Until then, `GetHealingQueueTime()`
    // calculates it anew at each call.
    nextHealing->ConstructionInfo->ConstructionFinishTime =
        GameData().NormalizationTime + GetHealingTime(*nextHealing->Troops);
    // The kits don't change here, but listeners of this event also learn that a healing has
    // started.
    OnLossesChanged.Enqueue();
    return nextHealing;
}

}
