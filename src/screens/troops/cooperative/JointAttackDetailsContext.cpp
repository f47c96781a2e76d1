#include "screens/troops/cooperative/JointAttackDetailsContext.h"

#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackCommands.h"
#include "model/alliance/CooperativeAttackTroopsCommands.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitLimits.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/LocationNoteManager.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/contacts/MissingNotes.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/BuildingStates.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "screens/troops/sending/TroopsDispatch.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(JointAttackSlotItemContext, RefreshableContext,
    FIELD(TroopsOwner), FIELD(CanSeeTroopsInfo), FIELD(CanJoinAttack), FIELD(CanRemoveTroops), FIELD(SlotNumber),
    FIELD(SlotState), FIELD(MustUnlockPrevious), FIELD(SlotUnlockPrice), FIELD(TroopsArrivalTime), FIELD(ActionText),
    FIELD(TotalOffence), FIELD(TotalDefence), FIELD(Element), METHOD(UnlockSlot), METHOD(JoinAttack),
    METHOD(OpenTroopsInfo), METHOD(RemoveTroopsFromSlot))
VANTREL_TYPE(JointAttackDetailsFormContext, FormContextBase,
    FIELD(Slots), FIELD(AllianceEmblem), FIELD(TargetNote), FIELD(AllianceEmblemVisibility), FIELD(CanRemoveAttack),
    FIELD(IsInitiator), FIELD(CanSendNow), FIELD(EnemyIsNPC), FIELD(BonusButtonText), FIELD(HasOtherBonuses),
    FIELD(BonusItemText), FIELD(BonusEffectTime), FIELD(Description), FIELD(TimeTillAttack), FIELD(TravelTime),
    FIELD(OwnConsumptionCapacity), FIELD(TotalConsumptionCapacity), FIELD(TotalOffence), FIELD(TotalDefence),
    FIELD(IsGeneralsAvailable), FIELD(Rocks), FIELD(Papers), FIELD(Scissors), METHOD(RemoveAttack), METHOD(SendAttack),
    METHOD(ApplyPowerBonus))
VANTREL_TYPE(CooperativeAttackSlotOpenContext, PopupContextRefreshableBase,
    FIELD(SlotOpenerItemContext), FIELD(SlotNumber), FIELD(UnlockPrice), METHOD(OnUnlock), METHOD(OnUnlockAll))

using Helper = CooperativeAttacksHelper;

namespace {

constexpr auto AllSlotsOpener = static_cast<int32_t>(BlackMarketItemId::CooperativeAttackAllSlotsOpener);

/// Returns the power of troops as a short text. Adds `bonusPercent` to the power first.
String PowerText(double power, double bonusPercent = 0) {
    return FormatHelper::Amount(RoundHalfToEven(power * (1 + bonusPercent / 100)));
}

String TimeText(TimeSpan time) { return FormatHelper::GetDateTimeString(time, DateFormatModes::Full); }

/// Returns the price of the slot with this index, or null if this slot isn't for sale.
Ref<Resources> SlotPrice(int32_t index) {
    const auto& prices = StaticData::Current()->CooperativeAttackData->SlotsPrices;
    return index < prices.Count() ? Resources::FromGoldMoney(prices[index]) : nullptr;
}

}

void JointAttackSlotItemContext::Set(const UserReadGuard&, const Ref<JointAttackSlotState>& data) {
    _data = data;
    MarkAsDirty();
}

/// Returns the troops of this slot if they have arrived at the base of the player who has started the attack. Otherwise
/// returns null.
Ref<Unit> JointAttackSlotItemContext::FindArrivedUnit(const UserReadGuard& user) const {
    return user.Units().Get().FirstOrDefault(UnitIs::InCooperativeAttack(_data->AttackId) &&
                                             UnitIs::WithTarget(_data->AttackInitiatorId) && UnitIs::InTargetSector &&
                                             UnitIs::WithOwner(_data->Slot->UserId.value_or(0)));
}

bool JointAttackSlotItemContext::AreTroopsOnTheWay(const UserReadGuard& user) const {
    const auto& troops = _data->Slot->TroopsInfo;
    return troops && troops->ArrivalTime && *troops->ArrivalTime > user.Normalization().Time();
}

/// Returns whether the slot is open, and whether it is occupied or for sale.
JointAttackSlotItemContext::SlotStates JointAttackSlotItemContext::GetState() const {
    const auto& slot = *_data->Slot;
    if (slot.OpenerId) return slot.UserId.value_or(0) > 0 ? SlotStates::Occupied : SlotStates::Empty;
    return _data->Buyable && SlotPrice(_data->Index) ? SlotStates::Buyable : SlotStates::Locked;
}

/// Returns the localization key of a text that says what the player can do with the slot:
/// - A closed slot: open it, for the player's own troops or for an ally. If nobody needs the slot, the text says this.
/// - An empty slot: send troops. Players who already take part in the attack can't do this, so they get no text ("").
/// - An occupied slot: nothing ("").
String JointAttackSlotItemContext::GetActionText(const UserReadGuard& user) const {
    const bool takesPart = _data->AttackInitiatorId == user.Id() ||
                           Helper::CheckIfUserInAttack(user, _data->AttackInitiatorId, _data->AttackId);
    if (!_data->IsNeeded) return "forms-jointAttackDetails-enoughSlots";
    const bool isClosed = !_data->Slot->OpenerId;
    if (isClosed)
        return takesPart ? "forms-jointAttackDetails-listItem-lockedSlotParticipantCallToAction"
                         : "forms-jointAttackDetails-listItem-lockedSlotCallToAction";
    return GetState() == SlotStates::Empty && !takesPart ? "forms-jointAttackDetails-listItem-emptySlotCallToAction"
                                                         : "";
}

/// Shows one slot of a joint attack: its state, its price, the troops in it, and whether the player can see or remove
/// them.
void JointAttackSlotItemContext::Refresh(const UserReadGuard& user) {
    const auto& slot = *_data->Slot;
    const auto state = GetState();
    const bool hasTroopsInAttack = Helper::CheckIfUserInAttack(user, _data->AttackInitiatorId, _data->AttackId);
    if (state == SlotStates::Occupied) TroopsOwner->Set(*slot.UserId);
    SlotNumber.Set(_data->Index + 1);
    SlotState.Set(state);
    MustUnlockPrevious.Set(state == SlotStates::Locked && _data->IsNeeded);
    ContainsOwnTroops.Set(slot.UserId == user.Id());
    CanJoinAttack.Set(state == SlotStates::Empty && !hasTroopsInAttack);
    ActionText.SetLocalizedValue(GetActionText(user));
    const auto price = SlotPrice(_data->Index);
    // A player who has an item that opens all slots doesn't pay gold.
    const bool isForGold = price && !user.BlackMarket().HasItems(AllSlotsOpener);
    SlotUnlockPrice.Set(isForGold ? Format("{0}", price->GoldMoney) : String(""));

    const auto& troops = slot.TroopsInfo;
    TotalOffence.Set(troops ? PowerText(troops->AttackPower, _data->OffenceBonus) : String(""));
    TotalDefence.Set(troops ? PowerText(troops->DefencePower) : String(""));
    const auto& generals = StaticData::Current()->GeneralsData;
    constexpr int32_t NoElement = -1;
    const bool hasElement = troops && troops->Element && generals;
    Element.Set(hasElement ? generals->Elements().IndexOf(static_cast<int32_t>(*troops->Element)) : NoElement);
    ShowPermissions(user);
    _isOnTheWay = AreTroopsOnTheWay(user);
    RefreshOnNormalized(user);
}

/// Shows whether the player can see the troops in this slot, and whether the player can remove them from the attack:
/// - The player who has started the attack can see all troops, but remove only those of other members.
/// - All other members can see and remove only their own troops.
/// Troops can only be seen after they have arrived in the base of the player who has started the attack.
void JointAttackSlotItemContext::ShowPermissions(const UserReadGuard& user) {
    const bool isInitiator = _data->AttackInitiatorId == user.Id();
    const bool containsTroopsOfOther = GetState() == SlotStates::Occupied && !ContainsOwnTroops;
    const auto& troops = _data->Slot->TroopsInfo;
    const bool hasArrived = troops && troops->ArrivalTime && !AreTroopsOnTheWay(user);
    const bool isResponsible = ContainsOwnTroops || (containsTroopsOfOther && isInitiator);
    // The server may not have sent the arrival time (`ArrivalTime`). Then FindArrivedUnit() checks whether the troops
    // are already in the base.
    CanSeeTroopsInfo.Set(isResponsible && (hasArrived || FindArrivedUnit(user)));
    CanRemoveTroops.Set(isInitiator ? containsTroopsOfOther : ContainsOwnTroops.Value());
}

/// Counts down the time until the troops arrive. Refreshes the slot when they arrive, because the player can then see
/// them.
void JointAttackSlotItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    const bool isOnTheWay = AreTroopsOnTheWay(user);
    TroopsArrivalTime.Set(isOnTheWay ? TimeText(*_data->Slot->TroopsInfo->ArrivalTime - user.Normalization().Time())
                                     : String(""));
    if (_isOnTheWay && !isOnTheWay) MarkAsDirty();
}

/// Opens the slot for its price. If the player has an item that opens all slots, first asks whether to use the item
/// instead.
void JointAttackSlotItemContext::UnlockSlot() {
    if (AppModel::ReadUser().BlackMarket().HasItems(AllSlotsOpener)) return AppViewModel::Popups()->Open(_data);
    Helper::ValidateAndOpenSlot(_data->AttackInitiatorId, _data->AttackId, _data->Index,
                                SlotPrice(_data->Index));
}

/// Opens the screen where the player selects troops for this slot. The troops go to the base of the player who has
/// started the attack.
void JointAttackSlotItemContext::JoinAttack() {
    if (!AppModel::ReadUser().MapPos()) return ShowMessage("controls-messageBox-youCantGoToMapNow");
    const auto settings = TroopsFilterSettings::CooperativeAttack(
        AppModel::UserId(), _data->AttackInitiatorId, {}, _data->AttackId, TroopsOrderId::Attack, _data->Index);
    TroopsSendingHelper::Open(New<TroopsSendingState>(settings, TroopsFilterCategories::ThisUserAll));
}

/// Opens the list of the troops in this slot.
void JointAttackSlotItemContext::OpenTroopsInfo() {
    const auto user = AppModel::ReadUser();
    const int64_t owner = _data->Slot->UserId.value_or(0);
    const bool isOwn = owner == user.Id();
    const auto unit = FindArrivedUnit(user);
    // Until the attack leaves, the troops are reinforcements in the base of the player who has started it.
    const auto settings = TroopsFilterSettings::CooperativeAttack(
        owner, _data->AttackInitiatorId, unit ? std::optional(unit->UnitId) : std::nullopt, _data->AttackId,
        TroopsOrderId::Reinforcement);
    const auto category = isOwn ? TroopsFilterCategories::ThisUserInCooperativeAttack
                                : TroopsFilterCategories::AllyInCooperativeAttack;
    AppViewModel::Forms()->Open(New<TroopsInfoState>(settings, category));
}

void JointAttackSlotItemContext::RemoveTroopsFromSlot() {
    if (_data->Slot->UserId)
        Ask(Warning(Localized(ContainsOwnTroops ? "popup-alert-removeOwnTroopsFromJointAttack"
                                                : "popup-alert-removeForeignTroopsFromJointAttack")),
            New<ExcludeUserFromAttackCmd>(_data->AttackInitiatorId, _data->AttackId, *_data->Slot->UserId));
}

/// Returns the attack that the screen shows, or null if it has left or was cancelled. The player's own attacks and
/// those of allies are objects of different types, so copies the data to an `Attack`.
std::optional<JointAttackDetailsFormContext::Attack> JointAttackDetailsFormContext::GetAttack(
    const UserReadGuard& user) const {
    const auto describe = [](const auto& attack, int64_t id, int64_t initiator) {
        return Attack{.Id = id,
                      .InitiatorId = initiator,
                      .TargetSectorId = attack.TargetSectorId,
                      .Buff = attack.BuffUsed,
                      .BuffUntil = attack.BuffExpirationTime,
                      .Departure = attack.DepartureTime,
                      .Travel = attack.MovingToTargetTime,
                      .Slots = attack.Slots,
                      .MaxConsumption = attack.MaxConsumption,
                      .Comment = attack.Comment};
    };
    if (!CurrentState) return {};
    if (const auto attack = CurrentState->AllianceAttack.Get(user))
        return describe(*attack, attack->AttackId, attack->InitiatorUserId);
    if (const auto attack = CurrentState->UserAttack.Get(user)) return describe(*attack, attack->Id, user.Id());
    return {};
}

void JointAttackDetailsFormContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    Subscriber.Enable(user.Alliance().Membership().MembersChanged);
    Subscriber.Enable(AppModel::LocationNotes().NotesChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Returns true if the player's technology level allows to send a joint attack before its planned time.
static bool MaySendNow(const UserReadGuard& user) {
    const auto& data = *StaticData::Current()->CooperativeAttackData;
    const auto technology = user.Technologies().Get().FirstOrDefault(
        [&](const auto& each) { return each->TypeId == data.CooperativeAttackLimitTechnology; });
    return (technology ? technology->Level() : 0) >= data.InstantSendAttackTechnologyLevel;
}

/// Shows a joint attack that waits for its troops. Closes the screen if the attack has left or was cancelled, or if the
/// player may no longer see the alliance's attacks.
void JointAttackDetailsFormContext::Refresh(const UserReadGuard& user) {
    // When the player sends or cancels the attack, the client removes the attack before the server has answered. If the
    // server refuses the command, the attack comes back. So don't close the screen until the command has finished.
    if (IsBusy) return;
    TitleText.SetLocalizedValue("forms-jointAttackDetails-title");
    // Trainees can't see the alliance's joint attacks. Higher ranks have lower numbers.
    const auto rank = user.Alliance().UserRankId();
    const bool isFullMember = user.Alliance().HasAlliance() && rank && *rank < AllianceMemberRankId::Trainee;
    if (!isFullMember) return Close();
    const auto attack = GetAttack(user);
    if (attack) {
        _attackId = attack->Id;
        _initiatorId = attack->InitiatorId;
    }
    if (Helper::CheckIfAttackDisappeared(user, _initiatorId, _attackId) || !attack) {
        // The attack has ended, so close popups that sell something for it.
        AppViewModel::Popups()->Close(PopupType::BuyAndUseItemPopup);
        AppViewModel::Alerts()->Close(PopupType::PurchaseConfirmationPopup);
        return AppViewModel::Forms()->OpenPrevious();
    }
    IsInitiator.Set(attack->InitiatorId == user.Id());
    CanSendNow.Set(MaySendNow(user));
    CanRemoveAttack.Set(Helper::CheckIfCanRemoveAttack(user, attack->InitiatorId));
    Description.Set(attack->Comment);
    TravelTime.Set(TimeText(attack->Travel));
    ShowTarget(user, attack->TargetSectorId);
    ShowBonus(user, *attack);
    ShowTotals(user, *attack);
    ShowSlots(user, *attack);
    RefreshOnNormalized(user);
}

/// Shows the location that will be attacked, and the emblem of the alliance that holds it. If the data of this alliance
/// isn't loaded yet, shows the emblem after it has arrived.
void JointAttackDetailsFormContext::ShowTarget(const UserReadGuard& user, int64_t targetId) {
    const auto target = AppModel::LocationNotes().GetByTargetId(targetId);
    TargetNote->Set(user, target);
    const auto holderId = target ? target->OccupantAllianceId : std::nullopt;
    EnemyIsNPC.Set(target && !holderId);
    AllianceEmblemVisibility.Set(holderId && Helper::SetAllianceEmblem(*target, *AllianceEmblem));
    const bool isHolderUnknown = holderId && !AllianceEmblemVisibility;
    if (isHolderUnknown)
        MissingNotes::AwaitAlliance(*holderId, [self = Weak(this)] {
            if (const auto screen = self.Lock()) screen->MarkAsDirty();
        });
}

/// Shows the item that makes the attack stronger, and whether the player can select another one.
void JointAttackDetailsFormContext::ShowBonus(const UserReadGuard& user, const Attack& attack) {
    // An item for a single attack has no expiration time (`BuffUntil`). An effect on all attacks has one.
    const bool isBonusActive = !attack.BuffUntil || *attack.BuffUntil > user.Normalization().Time();
    _bonusItemId = isBonusActive && attack.Buff ? static_cast<int32_t>(*attack.Buff) : 0;
    String bonus = "";
    if (isBonusActive)
        bonus = Helper::GetBonusText(attack.Buff, "forms-jointAttackDetails-offenseBonusFormat",
                                     /*acceptEmptyResult=*/false);  // without an item, the text says "0%"
    BonusItemText.Set(bonus);
    BonusButtonText.SetLocalizedValue(_bonusItemId > 0 ? "forms-jointAttackDetails-bonusBatton-replaceBonus"
                                                       : "forms-jointAttackDetails-bonusBatton-getBonus");
    // Only the player who has started the attack can use an item that strengthens all of their attacks.
    const bool withEffects = IsInitiator;
    _otherBonuses = Helper::FindBonuses(user, withEffects, _bonusItemId);
    HasOtherBonuses.Set(_otherBonuses.Count() > 0);
}

/// Shows the power of all troops in the attack, and their upkeep in money per hour, which is limited. Also shows the
/// upkeep of the player's own troops. Each general has an element, which is rock, paper or scissors, so also shows how
/// many generals of each element take part.
void JointAttackDetailsFormContext::ShowTotals(const UserReadGuard& user, const Attack& attack) {
    const auto troops = Helper::GetCooperativeAttackData(attack.Slots);
    TotalOffence.Set(PowerText(troops.Offence, Helper::GetActiveBonus(user, attack.Buff, attack.BuffUntil)));
    TotalDefence.Set(PowerText(troops.Defence));
    TotalConsumptionCapacity.Set(
        FormatHelper::AmountWithin(std::ceil(troops.Consumption), Limit::From(attack.MaxConsumption)));
    // `GetOwnUnitsAttackConsumption` returns the upkeep as a negative number.
    const double ownUpkeep =
        std::ceil(-user.Alliance().CooperativeAttack().GetOwnUnitsAttackConsumption(attack.InitiatorId, attack.Id));
    const auto ownLimit = user.Technologies().GetArmySizeLimit().SinglePvpLimit;
    OwnConsumptionCapacity.Set(ownUpkeep > 0 ? FormatHelper::AmountWithin(ownUpkeep, ownLimit) : String(""));
    IsGeneralsAvailable.Set(Features()->Generals->Enabled);
    Rocks.Set(troops.Rocks);
    Papers.Set(troops.Papers);
    Scissors.Set(troops.Scissors);
}

/// Returns true if the alliance has members who can see the attack but wouldn't find a slot in it.
static bool IsAnotherSlotNeeded(const UserReadGuard& user, const List<Ref<CooperativeAttackSlot>>& slots) {
    const int32_t membersCount = user.Alliance().Membership().Members().Count(
        [](const auto& member) { return member->RankId < AllianceMemberRankId::Trainee; });
    return membersCount > slots.Count([](const auto& slot) { return slot->OpenerId.has_value(); });
}

/// Lists the slots of the attack. Slots must be opened one after another, so only the first closed slot is for sale. If
/// nobody could use another slot, none is for sale, and only the first closed slot is listed.
void JointAttackDetailsFormContext::ShowSlots(const UserReadGuard& user, const Attack& attack) {
    const double bonus = Helper::GetActiveBonus(user, attack.Buff, attack.BuffUntil);
    auto slots = List<Ref<JointAttackSlotState>>::New();
    const bool isAnotherNeeded = IsAnotherSlotNeeded(user, attack.Slots);
    bool areAllBeforeOpen = true;
    for (const auto& slot : attack.Slots) {
        const bool isOpen = slot->OpenerId.has_value();
        const auto state = New<JointAttackSlotState>();
        state->Slot = slot;
        state->Index = slots.Count();
        state->AttackId = attack.Id;
        state->AttackInitiatorId = attack.InitiatorId;
        state->IsNeeded = isOpen || isAnotherNeeded;
        state->Buyable = isAnotherNeeded && areAllBeforeOpen && !isOpen;
        state->OffenceBonus = bonus;
        slots.Add(state);
        if (!state->IsNeeded) break;  // the other closed slots aren't needed either
        areAllBeforeOpen = areAllBeforeOpen && isOpen;
    }
    Slots->Set(user, slots);
}

/// Counts down the time until the joint attack leaves, and the time until its bonus ends. Closes the screen when the
/// attack leaves. If the attack or its bonus has ended, calls MarkAsDirty(), and Refresh() then updates the screen.
void JointAttackDetailsFormContext::RefreshOnNormalized(const UserReadGuard& user) {
    // In the last seconds, the command for cancelling the attack would reach the server too late.
    constexpr double NonCancellableSeconds = 3;
    const auto attack = GetAttack(user);
    if (!attack) return MarkAsDirty();
    const auto now = user.Normalization().Time();
    const auto untilDeparture = attack->Departure - now;
    if (untilDeparture.TotalSeconds() <= NonCancellableSeconds) CanRemoveAttack.Set(false);
    if (untilDeparture <= TimeSpan()) return Close();
    TimeTillAttack.Set(TimeText(untilDeparture));
    const bool hasBonusExpired = _bonusItemId > 0 && attack->BuffUntil && *attack->BuffUntil <= now;
    if (hasBonusExpired) return MarkAsDirty();
    ShowBonusTime(user);
}

/// Shows how long the attack's bonus lasts. An item that strengthens all joint attacks of a player has an effect for a
/// limited time. An item for a single attack doesn't expire, so shows "" for it. Also shows "" if another member has
/// started the attack, because the player's own effect doesn't count for it.
void JointAttackDetailsFormContext::ShowBonusTime(const UserReadGuard& user) {
    const auto effect = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::CooperativeAttackOffenceBonus);
    const bool isBonusFromEffect = effect && IsInitiator && _bonusItemId > 0 &&
                                   static_cast<int32_t>(effect->ActiveState->BlackMarketItemTypeId) == _bonusItemId;
    BonusEffectTime.Set(isBonusFromEffect
                            ? FormatHelper::GetDateTimeString(effect->ActiveState->Until - user.Normalization().Time(),
                                                              DateFormatModes::Short)
                            : String(""));
}

/// Returns an action that runs `cmd`, which sends or cancels the attack, and then closes the screen. Usually, the
/// player gets a message when an attack disappears. ExpectEnd() prevents this message, because the player has ended
/// this attack themselves.
template <class TCmd>
Action<> JointAttackDetailsFormContext::EndBy(const Ref<TCmd>& cmd) {
    return DoLater(
        cmd->Follow(CmdEvent::Starting,
                    [initiator = *_initiatorId, attack = *_attackId] { Helper::ExpectEnd(initiator, attack); })
            ->Follow(CmdEvent::Finished, {this, &JointAttackDetailsFormContext::MarkAsDirty}),
        [] { AppViewModel::Forms()->OpenPrevious(); });
}

/// Asks the player, and then cancels the joint attack.
void JointAttackDetailsFormContext::RemoveAttack() {
    if (!CanRemoveAttack) return;
    // The attack may leave while the question is open, so check `CanRemoveAttack` again.
    vantrel::Ask(Warning(Localized("forms-jointAttackDetails-cancelAttackNowConfirmation")),
        [self = Ref(this), cancel = EndBy(New<CancelCooperativeAttackCmd>(*_initiatorId, *_attackId))] {
            if (self->CanRemoveAttack) cancel();
        });
}

/// Informs the player that a technology has to be upgraded before the attack can leave early. The player can open the
/// screen of the technology from the message.
static void OfferTechnologyForSending() {
    const auto& data = *StaticData::Current()->CooperativeAttackData;
    const int32_t typeId = data.CooperativeAttackLimitTechnology, level = data.InstantSendAttackTechnologyLevel;
    const auto type = StaticData::GetObjectType(typeId);
    const auto message = Localized("forms-jointAttackDetails-techHasLowLevel-upgradeVantrelTech",
                                   type ? LocalizedText::TextOf(type->Name) : String(""), level);
    OfferSolution(message, "forms-troopsSending-alertButton-upgradeTechnology", [typeId] {
        AppViewModel::Forms()->Open(New<TechInfoState>(typeId, /*openPreviousAfterResearch=*/false));
    });
}

/// Asks the player, and then sends the joint attack before its planned time. Troops that haven't arrived yet stay
/// behind, so the question mentions them. If the player's technology doesn't allow this, offers to upgrade it.
void JointAttackDetailsFormContext::SendAttack() {
    const auto user = AppModel::ReadUser();
    const auto attack = GetAttack(user);
    if (!attack) return;
    if (!MaySendNow(user)) return OfferTechnologyForSending();
    const bool isAnyOnTheWay = attack->Slots.Any([&](const auto& slot) {
        return slot->TroopsInfo && slot->TroopsInfo->ArrivalTime &&
               *slot->TroopsInfo->ArrivalTime > user.Normalization().Time();
    });
    const auto question =
        Localized(isAnyOnTheWay ? "forms-jointAttackDetails-sendAttackNowConfirmation-withTroopsInTransit"
                                : "forms-jointAttackDetails-sendAttackNowConfirmation");
    // The attack can end the player's shield. `ConfirmJointAttack` warns the player about this before the question.
    TroopsDispatch::ConfirmJointAttack(
        [question, send = EndBy(New<SendCooperativeAttackCmd>(attack->Id))] { vantrel::Ask(question, send); });
}

void JointAttackDetailsFormContext::ApplyPowerBonus() {
    if (_attackId) Helper::OpenMiniBankForAttack(*_initiatorId, *_attackId, _otherBonuses);
}

void CooperativeAttackSlotOpenContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
}

/// Shows the price of a slot, and the item that opens all slots. Closes the popup if the attack has disappeared, or if
/// another member has opened the slot meanwhile.
void CooperativeAttackSlotOpenContext::Refresh(const UserReadGuard& user) {
    const auto& slot = *CurrentState;
    if (Helper::CheckIfAttackDisappeared(user, slot.AttackInitiatorId, slot.AttackId)) return ClosePopup();
    if (Helper::CheckIfOpenedMeanwhile(user, slot.AttackInitiatorId, slot.AttackId, slot.Index)) return ClosePopup();
    // `CountVisibilityThreshold` hides the number of items if the player has only one.
    const auto opener = TrophyDataFactory::Get(
        user, {{AllSlotsOpener, user.BlackMarket().GetItemsCount(AllSlotsOpener)}}, {.CountVisibilityThreshold = 1});
    SlotOpenerItemContext->Set(opener.FirstOrDefault());
    SlotNumber.Set(slot.Index + 1);
    UnlockPrice.Set(StaticData::Current()->CooperativeAttackData->SlotsPrices[slot.Index]);
}

void CooperativeAttackSlotOpenContext::OnUnlock() {
    const auto slot = CurrentState;
    ClosePopup();
    Helper::ValidateAndOpenSlot(slot->AttackInitiatorId, slot->AttackId, slot->Index,
                                SlotPrice(slot->Index));
}

void CooperativeAttackSlotOpenContext::OnUnlockAll() {
    const auto slot = CurrentState;
    ClosePopup();
    Helper::AnswerAndOpenSlot(slot->AttackInitiatorId, slot->AttackId, CooperativeAttackRules::AllSlots);
}

}
