#include "model/player/NEvent.h"

#include <algorithm>
#include <limits>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/TypeName.h"
#include "core/LogManager.h"
#include "model/army/Troops.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/SectorResources.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"

namespace vantrel {

static constinit Logger Log("NEvent");

/// Computes the player's resources up to the time of this event, and then applies the event. For example, it finishes a
/// construction. `fromTime` is the time up to which the resources are already computed.
void NEventBase::Process(UserEditGuard& user, DateTime fromTime) {
    if (fromTime > _time) {  // the resources are already computed beyond this event, so process it late
        Log.WarnFormat(
            "Normalization event is processed with time less than current user's normalization time:\r\n"
            "{0} < {1}\r\n\t{2}'\r\n\t{3}",
            _time, fromTime, user.Id(), ShortNameOf(typeid(*this)));
        _time = fromTime;
    }
    PreProcess(user, fromTime);
    try {
        NormalizeResources(user, fromTime, _time);
    } catch (...) {
        // Report the error and continue. PostProcess() must still apply the event, or the event would occur again.
        user.Normalization().Report("Resources don't go on", ExceptionRef::Current());
    }
    PostProcess(user, fromTime);
}

namespace {

constexpr double Endless = std::numeric_limits<double>::max();

/// Updates the player's resources over a period of time. The rates are constant in this period, except when the player
/// can't pay the upkeep and loses troops.
class Accrual {
public:
    Accrual(UserEditGuard& user, DateTime toTime)
        : _user(user),
          _features(Features()),
          _hasLocalStorages(_features->LocalStorage->Enabled),
          _account(user.Resources().Raw()),
          _sector(NEventBase::CalculateSectorResources(user, toTime, _hasLocalStorages)),
          _upkeep(NEventBase::CalculateTroopsResources(user)) {
        _sector->RealPerHour->Add(*_upkeep);
        _sector->RealPerHourWithoutStorage->Add(*_upkeep);
    }

    /// Adds the production of the given number of hours and subtracts the upkeep. Doesn't check if the money is used
    /// up.
    void Advance(double hours) {
        UpdateLocalStorages(hours);
        UpdateAccount(hours);
    }

    /// Like Advance(), but dismisses troops when the money is used up, one type after the other, until the player can
    /// pay the upkeep for the rest.
    void AdvanceWithTroops(double hours, DateTime time) {
        while (hours > 0) {
            // With `AllowTroopsStarvation`, troops stay even if the player can't pay their upkeep.
            double hoursWithMoney = _features->AllowTroopsStarvation ? hours : CalculateZeroHour();
            if (hoursWithMoney <= 0) {
                const bool areTroopsDismissed = DismissTroops();
                // There are no troops left to dismiss, so the rates don't change any more. Compute the remaining hours
                // in one step.
                if (!areTroopsDismissed) hoursWithMoney = Endless;
            }
            const double step = std::min(hoursWithMoney, hours);
            if (step <= 0) continue;
            _user.Generals().Monsters().ProcessEnergyMining(step, time);  // monsters recover energy over time
            Advance(step);
            hours -= hoursWithMoney;
        }
    }

    /// Reduces the resources to what fits into the storages. Returns what the player has produced, without the part
    /// that didn't fit.
    Resources& Finish() {
        // With `IncomingLimitDisabled`, the player can own more than fits into the storage, for example after a reward.
        // Only the production stops at the limit, see UpdateAccount().
        const auto& max =
            _features->Resources->IncomingLimitDisabled ? *Resources::HugeExceptGoldMoney() : *_sector->Limit;
        SubtractLost(*_user.Resources().Threshold(max), *_account);
        if (_hasLocalStorages)
            for (const auto& stored : _sector->LocalStorageBuildings) {
                const auto& storage = stored->Building->BuildingInfo->LocalStorage;
                if (!storage) continue;
                const auto before = storage->Clone();
                storage->Threshold(*Resources::Empty(), *stored->Limit);
                SubtractLost(*before, *storage);
            }
        Cache();
        return *_mined;
    }

    void Cache() { _user.Resources().Cache(*_sector, _upkeep); }

private:
    /// Returns after how many hours the money will be used up.
    double CalculateZeroHour() const {
        if (_account->Money <= 0) return 0;
        const double rate = _sector->RealPerHour->Money;
        return rate >= 0 ? Endless : _account->Money / -rate;
    }

    /// Adds what the buildings have produced in this time to their own storages. The player collects it there.
    void UpdateLocalStorages(double hours) {
        if (!_hasLocalStorages) return;
        for (const auto& stored : _sector->LocalStorageBuildings) {
            const auto produced = Resources::Scale(*stored->MiningPerHour, hours);
            auto& storage = stored->Building->BuildingInfo->LocalStorage;
            if (!storage) storage = New<Resources>();
            storage->Add(*produced);
            _mined->Add(*produced);
        }
    }

    /// Adds the production of the given number of hours to the player's resources. `RealPerHour` already takes the
    /// upkeep of the troops into account.
    void UpdateAccount(double hours) {
        const auto gain = Resources::Scale(*_sector->RealPerHour, hours);
        if (_features->Resources->IncomingLimitDisabled) {
            const auto freeStorage = _sector->Limit->Clone()->Withhold(*_account);
            gain->ThresholdMax(*freeStorage);
        }
        _account->Add(*gain);
        gain->Money = std::max(gain->Money, 0.0);  // negative if the upkeep is higher than the production
        _mined->Add(*gain);
    }

    /// Dismisses troops of one type, and gives the player a compensation for them. Dismisses as many as are needed to
    /// pay the player's debt. Returns false if there are no troops to dismiss.
    bool DismissTroops() {
        const auto& data = _user.RawGameData()->TroopsData;
        const auto troopsAtHome = data ? data->Troops : nullptr;
        if (!_typesToDismiss)
            _typesToDismiss = troopsAtHome ? GetTroopsTypes(*troopsAtHome) : List<Ref<const SceneObjectType>>::New();
        if (_typesToDismiss.Count() == 0) return false;

        const auto type = _typesToDismiss[0];
        const int64_t countAtHome = troopsAtHome->Get(type->Id);
        const auto compensation = CalculateTroopsCompensation(*type);
        // If the compensation contains no money, it can't pay the debt. Then dismiss all troops of this type, which at
        // least lowers the upkeep.
        int64_t count = std::numeric_limits<int64_t>::max();
        if (std::trunc(compensation->Money) != 0) count = ToInt64(std::ceil(-_account->Money / compensation->Money));
        count = std::min(std::max<int64_t>(count, 1), countAtHome);
        troopsAtHome->RemoveTroopsSafe(type->Id, count);
        if (count >= countAtHome) _typesToDismiss.RemoveAt(0);
        _user.Troops().OnTroopsChanged.Enqueue();

        _account->Add(*compensation->Scale(static_cast<double>(count)));
        // `upkeep` is negative, so subtracting it raises the rates.
        const double upkeep = MoneyPerHour(*type) * static_cast<double>(count);
        _sector->RealPerHour->Money -= upkeep;
        _sector->RealPerHourWithoutStorage->Money -= upkeep;
        return true;
    }

    /// Returns the types of the troops in the base, in the order in which they are dismissed. Cyborgs are never
    /// dismissed.
    static List<Ref<const SceneObjectType>> GetTroopsTypes(const Troops& home) {
        constexpr auto Cyborgs = static_cast<int32_t>(TroopsTypeId::CyborgUnit1);
        auto types = List<Ref<const SceneObjectType>>::New();
        for (const auto& [typeId, count] : home.CountByType) {
            const auto type = StaticData::GetObjectType(typeId);
            if (typeId != Cyborgs && type && type->TroopsInfo) types.Add(type);
        }
        return types.OrderBy([](const auto& type) { return type->TroopsInfo->DiePriority; });
    }

    /// Returns what the player gets for one dismissed soldier. This is half of the price, but gold isn't returned. For
    /// a price in biochips, the player gets other resources: 10 biochips give 5 titanite, 5 uranium and 5 money. If the
    /// result would contain no money, the player also gets as much money as the soldier's upkeep costs in one hour.
    static Ref<Resources> CalculateTroopsCompensation(const SceneObjectType& type) {
        const auto level = StaticData::GetTroopsSaleableLevelInfo(type);
        auto price = level && level->Price ? level->Price->Clone() : New<Resources>();
        if (price->Biochips > 0) price = Resources::FromTUM(price->Biochips, price->Biochips, price->Biochips);
        price->Scale(0.5);
        price->GoldMoney = 0;
        if (std::trunc(price->Money) == 0) price->Money = -MoneyPerHour(type);
        return price;
    }

    /// Returns the upkeep of one soldier per hour, as a negative amount of money.
    static double MoneyPerHour(const SceneObjectType& type) {
        const auto level = type.TroopsInfo->Stats();
        return level && level->Resources ? level->Resources->Money : 0;
    }

    /// Subtracts from `_mined` what didn't fit into a storage. `before` and `after` are the contents of the storage
    /// before and after they were reduced to the limit.
    void SubtractLost(const Resources& before, const Resources& after) {
        if (before.Capacity() <= after.Capacity()) return;  // the total amount is the same, so nothing was lost
        for (auto resource : {&Resources::Money, &Resources::Uranium, &Resources::Titanite, &Resources::FuturePlasma})
            (*_mined).*resource -= std::max(before.*resource - after.*resource, 0.0);
    }

    UserEditGuard& _user;
    const Ref<const FeatureSettings> _features;
    const bool _hasLocalStorages;
    const Ref<Resources> _account;
    const Ref<SectorResources> _sector;
    const Ref<Resources> _upkeep;
    const Ref<Resources> _mined = New<Resources>();
    List<Ref<const SceneObjectType>> _typesToDismiss;  // null until troops have to be dismissed
};

double HoursBetween(DateTime from, DateTime to) {
    return static_cast<double>((to - from).Ticks()) / TimeSpan::TicksPerHour;
}

}

void NEventBase::CacheRates(UserEditGuard& user) { Accrual(user, user.Normalization().Time()).Cache(); }

void NEvent::NormalizeResources(UserEditGuard& user, DateTime fromTime, DateTime toTime) {
    Accrual accrual(user, toTime);
    accrual.AdvanceWithTroops(HoursBetween(fromTime, toTime), Time());
    user.Stats().MinedResources(accrual.Finish());
}

void NEventLight::NormalizeResources(UserEditGuard& user, DateTime fromTime, DateTime toTime) {
    Accrual accrual(user, toTime);
    if (const double hours = HoursBetween(fromTime, toTime); hours > 0) accrual.Advance(hours);
    accrual.Finish();
}

}
