#include "model/army/HospitalCommands.h"

#include <algorithm>

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/army/HospitalNotifications.h"
#include "model/army/LossesType.h"
#include "model/army/TroopsAddUndoState.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserHospitalData.h"
#include "model/army/UserTroopsData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticHospitalData.h"
#include "model/economy/Payment.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/TournamentStatistics.h"
#include "model/quests/TournamentStatsType.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(BuyResurrectionTypeInput, Object,
    FIELD(Troops, "t"),
    FIELD(UseDiscount, "d"),
    FIELD(LossesType, "l"),
    FIELD(UseInsurance, "i"))

VANTREL_TYPE(BuyResurrectionTypeOutput, Object,
    FIELD(Price, "p"),
    FIELD(TournamentUserPointsDiff, "g"))

VANTREL_TYPE(StartHealingInput, Object,
    FIELD(Troops, "t"),
    FIELD(Instant, "i"))

VANTREL_TYPE(StartHealingOutput, Object, FIELD(StartedHealing, "t"))

VANTREL_TYPE(EndHealingInput, Object, FIELD(Id, "i"))

VANTREL_TYPE(EndHealingOutput, Object, FIELD(NextStarted, "h"))

VANTREL_TYPE(RemoveHealingInput, Object, FIELD(TroopsTypes, "g"))

VANTREL_TYPE(RemoveHealingOutput, Object,
    FIELD(RemovedTroops, "p"),
    FIELD(PaidKit, "k"))

static void NotifyLossesChanged(UserEditGuard& user) { user.Hospital().OnLossesChanged.Enqueue(); }

// AddToArmy() and StartNextHealing() make their change at once, and return a function that undoes it.

static Action<UserEditGuard&> AddToArmy(UserEditGuard& user, const Troops& troops) {
    const auto added = user.Troops().AddTroops(troops, Features()->HideTroopsToBunker);
    return [added](UserEditGuard& user) { user.Troops().RemoveTroops(*added); };
}

/// The hospital heals one group of troops after the other. Starts to heal the next group and stores this group in
/// `started`. Stores null if the queue is empty or another group is still being healed.
static Action<UserEditGuard&> StartNextHealing(UserEditGuard& user, Ref<TroopsHealing>& started) {
    started = user.Hospital().StartHealing();
    return [started](UserEditGuard&) {
        if (started) started->ConstructionInfo = nullptr;
    };
}

/// Creates a command that brings back troops that were lost in fights. `lossesType` says which list of losses contains
/// the troops. If `useInsurance` is true, the insurance of the player's subscription pays. `useDiscount` is only sent
/// to the server, and doesn't change the price that the client computes.
BuyResurrectionTypeCmd::BuyResurrectionTypeCmd(const Ref<Troops>& troops, LossesType lossesType, bool useDiscount,
                                               std::optional<bool> useInsurance)
    : UserEditCmd("BuyResurrectionType", MakeInput<BuyResurrectionTypeInput>([&](auto& input) {
                      input.Troops = troops;
                      input.UseDiscount = useDiscount;
                      input.LossesType = lossesType;
                      input.UseInsurance = useInsurance;
                  })) {
    EventCategory = vantrel::EventCategory::Hospital;
}

/// Returns the price for bringing lost troops back, or null if the client knows no price. Then the player pays only
/// what the server charges in its answer. Losses of the type `Paid` always have a price. Losses in the tower tournament
/// (`Massacre`) have a price only while this tournament runs.
static Ref<Resources> GetPrice(const UserReadGuard& user, const BuyResurrectionTypeInput& input) {
    switch (input.LossesType) {
    case LossesType::Massacre:
        if (!user.GlobalEvents().GetFirstTournament(TournamentStatsType::TowerMassacre, /*onlyRunning=*/true))
            return nullptr;
        return user.Shop().GetResurrectionPrice(*input.Troops, input.LossesType);
    case LossesType::Paid:
        return user.Shop().GetResurrectionPrice(*input.Troops, input.LossesType, input.UseInsurance == true);
    default: return nullptr;
    }
}

/// Checks if the player has an active subscription whose insurance can pay this price. The insurance only pays gold.
static void RequireInsurance(const UserReadGuard& user, const Resources& price) {
    if (!user.Subscriptions().IsActive())
        throw ClientLogicException("Cannot use insurance without active subscription.");
    const bool costsOnlyGold = price.Capacity() <= price.GoldMoney;  // Capacity() is the sum of all resources
    if (!costsOnlyGold) throw ClientLogicException("Invalid price.");
    if (!user.Subscriptions().HasEnoughInsurance(price.GoldMoney))
        throw ClientLogicException(ErrorCode::Generic_NotEnoughResources,
                                   "Not enough insurance crystals to resurrect troops.");
}

/// Checks if the player can bring back these troops, which were lost in fights. The player pays with resources or, if
/// `UseInsurance` is true, with the insurance of a subscription. Losses of the type `PvPSubscription` are the
/// exception: only the insurance covers them.
void BuyResurrectionTypeCmd::Validate(const UserReadGuard& user, const Ref<BuyResurrectionTypeInput>& input) {
    if (!Features()->Hospital->Enabled) throw ClientLogicException("Not supported.");
    if (input->Troops->IsEmpty())
        throw ClientLogicException(ErrorCode::Hospital_WrongTroopsPassed, "Empty troops passed.");
    for (const auto& [typeId, count] : input->Troops->CountByType)
        if (!user.Shop().ContainsResurrectionPrice(typeId))
            throw ClientLogicException(ErrorCode::Hospital_WrongTroopsPassed,
                                       Format("There are no price for troops resurrection. TypeId: {0}", typeId));
    const bool isInsured = input->UseInsurance == true;
    if (!isInsured && input->LossesType == LossesType::PvPSubscription)
        throw ClientLogicException("Subscription losses can be bought only for insurance.");
    _price = GetPrice(user, *input);
    if (!_price) return;  // if the server charges a price nevertheless, Edit() subtracts it
    if (isInsured) return RequireInsurance(user, *_price);
    if (!user.Resources().IsEnough(_price))
        throw ClientLogicException(ErrorCode::Generic_NotEnoughResources, "Not enough resources to resurrect troops.");
}

/// Adds the troops to the army at once, so that the player doesn't have to wait for the server's answer. Also removes
/// the troops from the lists of losses, and takes the price.
void BuyResurrectionTypeCmd::PreEdit(UserEditGuard& user, const Ref<BuyResurrectionTypeInput>& input) {
    const bool isInsured = input->UseInsurance == true;
    AddUndo(AddToArmy(user, *input->Troops));
    // The insurance covers losses against other players, and these can be of several types. So RemoveInsuranceLosses()
    // doesn't look only for losses of the type `LossesType`.
    const auto changes = isInsured ? user.Hospital().RemoveInsuranceLosses(*input->Troops)
                                   : user.Hospital().RemoveLosses(*input->Troops, input->LossesType);
    AddUndo([changes](UserEditGuard& user) {
        user.Hospital().UndoRemoveLosses(changes);
        NotifyLossesChanged(user);
    });
    NotifyLossesChanged(user);
    if (!_price) return;
    if (isInsured) {
        user.Subscriptions().UseInsurance(_price->GoldMoney);
        AddUndo([price = _price](UserEditGuard& user) { user.Subscriptions().UndoUseInsurance(price->GoldMoney); });
    } else {
        AddUndo(Payment::Pay(user, _price));
    }
}

/// Called when the server has accepted the command. Corrects the payment if the server has charged another price than
/// the client. Also adds the tournament points that the player gets for bringing troops back.
void BuyResurrectionTypeCmd::Edit(UserEditGuard& user, const Ref<BuyResurrectionTypeInput>& input,
                                  const Ref<BuyResurrectionTypeOutput>& output) {
    if (!output) return;
    // The difference is negative if the server has charged less than the client. Then the player gets money back.
    if (const auto difference = output->Price ? output->Price - _price : nullptr) {
        if (input->UseInsurance == true)
            user.Subscriptions().UseInsurance(difference->GoldMoney);
        else
            user.Resources().Subtract(*difference);
    }
    _price = output->Price;  // Finish() reports it to the analytics
    user.GlobalEvents().ApplyTournamentStatistics(output->TournamentUserPointsDiff);
}

void BuyResurrectionTypeCmd::Finish(UserEditGuard& user, const Ref<BuyResurrectionTypeInput>&,
                                    const Ref<BuyResurrectionTypeOutput>&) {
    constexpr int64_t NoItem = -1;
    // The name of this category doesn't fit, but the analytics expect it for this purchase.
    AppModel::Advertising().FirebaseVirtualCurrency(FirebaseItemCategory::BuyExtraFavoriteUsers, _price, NoItem);
    user.Notifications().Enqueue(New<TroopsResurrectedNotification>());
}

/// Creates a command that heals lost troops in the hospital. If `instant` is true, the player pays gold to get the
/// troops back at once.
StartHealingCmd::StartHealingCmd(const Ref<Troops>& troops, bool instant)
    : UserEditCmd("StartHealing", MakeInput<StartHealingInput>([&](auto& input) {
                      input.Troops = troops;
                      input.Instant = instant;
                  })),
      _payment(FirebaseItemCategory::StartHealing) {}

/// Checks if the hospital can heal these troops and if the player can pay for this. The healing queue is limited, but
/// an instant healing doesn't need it. In spite of its name, `LossesType::Free` contains the troops that the hospital
/// heals for a price.
void StartHealingCmd::Validate(const UserReadGuard& user, const Ref<StartHealingInput>& input) {
    if (!Features()->Hospital->HealingEnabled) throw ClientLogicException("Feature disabled");
    const auto& troops = *input->Troops;
    if (!user.Hospital().GetLossesByType(LossesType::Free)->CanRemove(troops))
        throw ClientLogicException(ErrorCode::Hospital_WrongTroopsPassed, "Wrong troops count passed");
    _payment.Require(user, user.Shop().GetHealingPrice(troops, input->Instant), "Not enought resources");
    if (input->Instant) return;

    if (user.Hospital().IsHealingQueueFull())
        throw ClientLogicException(ErrorCode::Hospital_HealingQueueLimitReached, "Healing queue limit reached (count)");
    const auto queueTime = user.Hospital().GetHealingQueueTime() + user.Hospital().GetHealingTime(troops);
    if (queueTime > user.Technologies().GetHospitalHealingQueueLimit())
        throw ClientLogicException(ErrorCode::Hospital_HealingQueueLimitReached, "Healing queue limit reached (time)");
}

/// Takes the price and adds the troops to the queue of the hospital. If the player has chosen an instant healing, adds
/// them directly to the army.
void StartHealingCmd::PreEdit(UserEditGuard& user, const Ref<StartHealingInput>& input) {
    AddUndo(_payment.Pay(user));
    if (input->Instant) {
        AddUndo(AddToArmy(user, *input->Troops));
    } else {
        const auto addedHealing = user.Hospital().AddHealing(input->Troops);
        AddUndo([addedHealing](UserEditGuard& user) { user.Hospital().UndoAddHealing(addedHealing); });
        AddUndo(StartNextHealing(user, _startedHealing));
    }
    // `LossesType::Free` contains the lost troops that the hospital can heal. These troops are no longer lost, so
    // remove them.
    const auto changes = user.Hospital().RemoveLosses(*input->Troops, LossesType::Free);
    AddUndo([changes](UserEditGuard& user) {
        user.Hospital().UndoRemoveLosses(changes);
        NotifyLossesChanged(user);
    });
    NotifyLossesChanged(user);
}

void StartHealingCmd::Edit(UserEditGuard& user, const Ref<StartHealingInput>&, const Ref<StartHealingOutput>& output) {
    if (_startedHealing && output && output->StartedHealing) _startedHealing->Update(user, output->StartedHealing);
}

EndHealingCmd::EndHealingCmd(int64_t id)
    : UserEditCmd("EndHealing", MakeInput<EndHealingInput>([&](auto& input) { input.Id = id; })) {}

EndHealingCmd::EndHealingCmd(const UserRef<TroopsHealing>& healing)
    : EndHealingCmd(healing.Get(AppModel::ReadUser())->Id) {}

/// Checks that the hospital has finished healing this group, so that the troops can return to the army.
void EndHealingCmd::Validate(const UserReadGuard& user, const Ref<EndHealingInput>& input) {
    _healing = user.Hospital().GetHealing(input->Id);
    if (!_healing) throw ClientLogicException(ErrorCode::Hospital_HealingTroopsNotFound, "Healing troops not found");
    const auto finish = ConstructionObjInfo::FinishTimeOf(*_healing);
    if (!finish || *finish > user.Normalization().Time())
        throw ClientLogicException(ErrorCode::Hospital_TroopsNotHealedYet, "Troops not healed yet");
}

void EndHealingCmd::PreEdit(UserEditGuard& user, const Ref<EndHealingInput>&) {
    AddUndo(Take(user.RawGameData()->TroopsData->HealingTroops, _healing));
    AddUndo(AddToArmy(user, *_healing->Troops));
    AddUndo(StartNextHealing(user, _startedHealing));
}

void EndHealingCmd::Edit(UserEditGuard& user, const Ref<EndHealingInput>&, const Ref<EndHealingOutput>& output) {
    if (_startedHealing && output && output->NextStarted) _startedHealing->Update(user, output->NextStarted);
}

RemoveHealingCmd::RemoveHealingCmd(const List<int32_t>& troopsTypes)
    : UserEditCmd("RemoveHealing",
                  MakeInput<RemoveHealingInput>([&](auto& input) { input.TroopsTypes = troopsTypes; })) {}

/// Lost troops are stored in kits. Creates a kit for troops that the player can bring back for gold. The kit expires
/// after some days.
static Ref<ResurrectionKit> MakePaidKit(const Ref<Troops>& losses, DateTime now) {
    auto kit = New<ResurrectionKit>();
    kit->LossesLocation = TargetObjectTypeId::Undefined;
    kit->LossesDate = now;
    kit->ExpirationDate = now.AddDays(StaticData::Current()->HospitalData->TroopsResurrectionDaysLimit);
    kit->Losses = losses;
    kit->LossesType = LossesType::Paid;
    return kit;
}

/// Removes lost troops from the hospital, which has limited room. The hospital can no longer heal these troops, but the
/// player can still bring them back for gold. So they move from `LossesType::Free` to `LossesType::Paid`.
void RemoveHealingCmd::PreEdit(UserEditGuard& user, const Ref<RemoveHealingInput>& input) {
    auto& hospital = user.Hospital();
    const auto freeLosses = hospital.GetLossesByType(LossesType::Free);
    const auto removedTroops = New<Troops>();
    for (const int32_t typeId : input->TroopsTypes) removedTroops->AddTroops(typeId, freeLosses->Get(typeId));
    _lossChanges = hospital.RemoveLosses(*removedTroops, LossesType::Free);

    // Troops that leave the hospital at the same time share one kit. So if there is already a kit with this date,
    // replace it by a new one that also contains its troops.
    const DateTime now = user.Normalization().Time();
    const auto oldKit = hospital.GetResurrectionKitsByType(LossesType::Paid).FirstOrDefault([&](const auto& kit) {
        // Don't replace a kit from a fight between players (`IsPvP`), because an insurance can still pay for its
        // troops.
        return kit->LossesDate == now && !kit->IsPvP;
    });
    if (oldKit) {
        hospital.Remove(oldKit);
        removedTroops->AddTroops(*oldKit->Losses);
    }
    _paidKit = MakePaidKit(removedTroops, now);
    hospital.Add(_paidKit);
    NotifyLossesChanged(user);
    AddUndo([changes = _lossChanges, added = _paidKit, oldKit](UserEditGuard& user) {
        user.Hospital().Remove(added);
        if (oldKit) user.Hospital().Add(oldKit);
        user.Hospital().UndoRemoveLosses(changes);
        NotifyLossesChanged(user);
    });
}

/// PreEdit() has already moved the troops out of the hospital and into a kit. Undoes this, and uses the troops and the
/// kit from the server's answer instead. Keeps the result of PreEdit() if the answer is incomplete.
void RemoveHealingCmd::Edit(UserEditGuard& user, const Ref<RemoveHealingInput>&,
                            const Ref<RemoveHealingOutput>& output) {
    if (!output || !output->RemovedTroops || !output->PaidKit) return;
    auto& hospital = user.Hospital();
    hospital.UndoRemoveLosses(_lossChanges);
    hospital.RemoveLosses(*output->RemovedTroops, LossesType::Free);
    hospital.Remove(_paidKit);
    hospital.Add(output->PaidKit);
}

}
