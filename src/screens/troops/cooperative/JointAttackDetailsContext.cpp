#include "screens/troops/cooperative/JointAttackDetailsContext.h"

#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackCommands.h"
#include "model/alliance/CooperativeAttackTroopsCommands.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/UnitLimits.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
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

VANTREL_TYPE(JointAttackSlotItemContext, RefreshableContext, nullptr,
    FIELD(TroopsOwner), FIELD(CanSeeTroopsInfo), FIELD(CanJoinAttack), FIELD(CanRemoveTroops), FIELD(SlotNumber),
    FIELD(SlotState), FIELD(SlotUnlockPrice), FIELD(TroopsArrivalTime), FIELD(ActionText), FIELD(TotalOffense),
    FIELD(TotalDefense), FIELD(Element), METHOD(UnlockSlot), METHOD(JoinAttack), METHOD(OpenTroopsInfo),
    METHOD(RemoveTroopsFromSlot))
VANTREL_TYPE(JointAttackDetailsFormContext, FormContextBase, nullptr,
    FIELD(Slots), FIELD(AllianceEmblem), FIELD(TargetNote), FIELD(AllianceEmblemVisibility), FIELD(CanRemoveAttack),
    FIELD(IsInitiator), FIELD(CanSendNow), FIELD(EnemyIsNPC), FIELD(BonusButtonText), FIELD(HasOtherBonuses),
    FIELD(BonusItemText), FIELD(BonusEffectTime), FIELD(Description), FIELD(TimeTillAttack), FIELD(TravelTime),
    FIELD(OwnConsumptionCapacity), FIELD(TotalConsumptionCapacity), FIELD(TotalOffense), FIELD(TotalDefense),
    FIELD(IsGeneralsAvailable), FIELD(Rocks), FIELD(Papers), FIELD(Scissors), METHOD(RemoveAttack), METHOD(SendAttack),
    METHOD(ApplyPowerBonus))
VANTREL_TYPE(CooperativeAttackSlotOpenContext, PopupContextRefreshableBase, nullptr,
    FIELD(SlotOpenerItemContext), FIELD(SlotNumber), FIELD(UnlockPrice), METHOD(OnUnlock), METHOD(OnUnlockAll))

using Helper = CooperativeAttacksHelper;

namespace {

constexpr auto AllSlotsOpener = static_cast<int32_t>(BlackMarketItemId::CooperativeAttackAllSlotsOpener);

/// Formats a power with its bonus. Large numbers are shortened.
String PowerText(double power, double bonusPercent = 0) {
    return FormatHelper::Amount(RoundHalfToEven(power * (1 + bonusPercent / 100)));
}

String TimeText(TimeSpan time) { return FormatHelper::GetDateTimeString(time, DateFormatModes::Full); }

/// Returns the price of a slot, or null if it isn't for sale.
Ref<Resources> SlotPrice(int32_t index) {
    const auto& prices = StaticData::Current()->CooperativeAttackData->SlotsPrices;
    return index < prices.Count() ? Resources::FromGoldMoney(prices[index]) : nullptr;
}

}

void JointAttackSlotItemContext::Set(const UserReadGuard&, const Ref<JointAttackSlotState>& data) {
    _data = data;
    MarkAsDirty();
}

Ref<Unit> JointAttackSlotItemContext::FindArrivedUnit(const UserReadGuard& user) const {
    return user.Units().Get().FirstOrDefault(UnitIs::InCooperativeAttack(_data->AttackId) &&
                                             UnitIs::WithTarget(_data->AttackInitiatorId) && UnitIs::InTargetSector &&
                                             UnitIs::WithOwner(_data->Slot->UserId.value_or(0)));
}

bool JointAttackSlotItemContext::AreTroopsOnTheWay(const UserReadGuard& user) const {
    const auto& troops = _data->Slot->TroopsInfo;
    return troops && troops->ArrivalTime && *troops->ArrivalTime > user.Normalization().Time();
}

/// Shows one slot of a joint attack: locked, for sale, empty, or occupied by a player's troops.
void JointAttackSlotItemContext::Refresh(const UserReadGuard& user) {
    const auto& slot = *_data->Slot;
    const bool takesPart = Helper::CheckIfUserInAttack(user, _data->AttackInitiatorId, _data->AttackId);
    const bool isInitiator = _data->AttackInitiatorId == user.Id();
    const auto price = SlotPrice(_data->Index);
    auto state = SlotStates::Locked;
    if (slot.OpenerId)
        state = slot.UserId.value_or(0) > 0 ? SlotStates::Occupied : SlotStates::Empty;
    else if (_data->Buyable && price)
        state = SlotStates::Buyable;
    const char* action = "";
    if (state == SlotStates::Empty && !takesPart && !isInitiator)
        action = "forms-jointAttackDetails-listItem-emptySlotCallToAction";
    if (!slot.OpenerId)
        action = takesPart || isInitiator ? "forms-jointAttackDetails-listItem-lockedSlotParticipantCallToAction"
                                          : "forms-jointAttackDetails-listItem-lockedSlotCallToAction";
    if (state == SlotStates::Occupied) TroopsOwner->Set(*slot.UserId);
    SlotNumber.Set(_data->Index + 1);
    SlotState.Set(static_cast<int32_t>(state));
    ContainsOwnTroops.Set(slot.UserId == user.Id());
    CanJoinAttack.Set(state == SlotStates::Empty && !takesPart);
    ActionText.SetLocalizedValue(action);
    SlotUnlockPrice.Set(!price || user.BlackMarket().HasItems(AllSlotsOpener) ? String("")
                                                                              : Format("{0}", price->GoldMoney));

    const auto& troops = slot.TroopsInfo;
    TotalOffense.Set(troops ? PowerText(troops->AttackPower, _data->OffenceBonus) : String(""));
    TotalDefense.Set(troops ? PowerText(troops->DefensePower) : String(""));
    const auto& generals = StaticData::Current()->GeneralsData;
    Element.Set(troops && troops->Element && generals
                    ? generals->Elements().IndexOf(static_cast<int32_t>(*troops->Element))
                    : -1);
    const bool hasArrived = troops && troops->ArrivalTime && !AreTroopsOnTheWay(user);
    const bool isHisOwn = ContainsOwnTroops || (state == SlotStates::Occupied && isInitiator);
    CanSeeTroopsInfo.Set(isHisOwn && (hasArrived || FindArrivedUnit(user)));
    // The player who started the attack can't remove their own troops. They can only cancel the attack.
    CanRemoveTroops.Set(isHisOwn && ContainsOwnTroops != isInitiator);
    _isOnTheWay = AreTroopsOnTheWay(user);
    RefreshOnNormalized(user);
}

void JointAttackSlotItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    const bool isOnTheWay = AreTroopsOnTheWay(user);
    TroopsArrivalTime.Set(isOnTheWay ? TimeText(*_data->Slot->TroopsInfo->ArrivalTime - user.Normalization().Time())
                                     : String(""));
    if (_isOnTheWay && !isOnTheWay) MarkAsDirty();
}

void JointAttackSlotItemContext::UnlockSlot() {
    if (AppModel::ReadUserOrUseCurrent().BlackMarket().HasItems(AllSlotsOpener))
        return AppViewModel::Popups()->Open(PopupType::CooperativeAttackSlotOpenPopup, _data);
    Helper::ValidateAndOpenSlot(_data->AttackInitiatorId, _data->AttackId, _data->Index,
                                SlotPrice(_data->Index));
}

void JointAttackSlotItemContext::JoinAttack() {
    if (!AppModel::ReadUserOrUseCurrent().MapPos()) return ShowMessage("controls-messageBox-youCantGoToMapNow");
    const auto settings = TroopsFilterSettings::CooperativeAttack(
        AppModel::UserId(), _data->AttackInitiatorId, {}, _data->AttackId, TroopsOrderId::Attack, _data->Index);
    TroopsSendingHelper::Open(New<TroopsSendingState>(settings, TroopsFilterCategories::ThisUserAll));
}

/// Opens the list of the troops in this slot.
void JointAttackSlotItemContext::OpenTroopsInfo() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const int64_t owner = _data->Slot->UserId.value_or(0);
    const bool isOwn = owner == user.Id();
    const auto unit = FindArrivedUnit(user);
    const auto settings = TroopsFilterSettings::CooperativeAttack(
        owner, _data->AttackInitiatorId, unit ? std::optional(unit->UnitId) : std::nullopt, _data->AttackId,
        TroopsOrderId::Reinforcement);
    AppViewModel::Forms()->Open(
        FormType::TroopsInfo, New<TroopsInfoState>(settings, isOwn ? TroopsFilterCategories::ThisUserInCooperativeAttack
                                                                   : TroopsFilterCategories::AllyInCooperativeAttack));
}

void JointAttackSlotItemContext::RemoveTroopsFromSlot() {
    if (_data->Slot->UserId)
        Ask(Warning(Localized(ContainsOwnTroops ? "popup-alert-removeOwnTroopsFromJointAttack"
                                                : "popup-alert-removeForeignTroopsFromJointAttack")),
            New<ExcludeUserFromAttackCmd>(_data->AttackInitiatorId, _data->AttackId, *_data->Slot->UserId));
}

/// Returns the shown joint attack. The player's own attacks and those of allies are stored in different types.
std::optional<JointAttackDetailsFormContext::Attack> JointAttackDetailsFormContext::GetAttack(
    const UserReadGuard& user) const {
    const auto describe = [](const auto& attack, int64_t id, int64_t initiator) {
        return Attack{id,
                      initiator,
                      attack.TargetSectorId,
                      attack.BuffUsed,
                      attack.BuffExpirationTime,
                      attack.DepartureTime,
                      attack.MovingToTargetTime,
                      attack.Slots,
                      attack.MaxConsuption,
                      attack.Comment};
    };
    if (!CurrentState) return {};
    if (const auto attack = CurrentState->AllianceAttack.Get(user))
        return describe(*attack, attack->AttackId, attack->InitiatorUserId);
    if (const auto attack = CurrentState->UserAttack.Get(user)) return describe(*attack, attack->Id, user.Id());
    return {};
}

void JointAttackDetailsFormContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    Subscriber.Enable(AppModel::LocationNotes().NotesChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.EnableOnNormalized(user);
}

static bool MaySendNow(const UserReadGuard& user) {
    const auto& data = *StaticData::Current()->CooperativeAttackData;
    const auto technology = user.Technologies().Get().FirstOrDefault(
        [&](const auto& each) { return each->TypeId == data.CooperativeAttackLimitTechnology; });
    return (technology ? technology->Level() : 0) >= data.InstantSendAttackTechnologyLevel;
}

/// Shows a joint attack that gathers its troops: target, bonus, total power and slots. Closes the screen if it has
/// left.
void JointAttackDetailsFormContext::Refresh(const UserReadGuard& user) {
    // While the player's own command is running, the attack may be missing for a moment.
    if (IsBusy) return;
    TitleText.SetLocalizedValue("forms-jointAttackDetails-title");
    const auto rank = user.Alliance().UserRankId();
    if (!user.Alliance().HasAlliance() || !rank || *rank >= AllianceMemberRankId::Trainee) return Close();
    const auto attack = GetAttack(user);
    if (attack) {
        _attackId = attack->Id;
        _initiatorId = attack->InitiatorId;
    }
    if (Helper::CheckIfAttackDisappeared(user, _initiatorId, _attackId) || !attack) {
        // Close popups that would buy something for this attack.
        AppViewModel::Popups()->Close(PopupType::BuyAndUseItemPopup);
        AppViewModel::Popups()->Close(PopupType::PurchaseConfirmationPopup);
        return AppViewModel::Forms()->OpenPrevious();
    }
    const auto note = AppModel::LocationNotes()[-attack->TargetSectorId];
    const auto troops = Helper::GetCooperativeAttackData(attack->Slots);
    const double bonus = Helper::GetOffenseBonusValue(attack->Buff).value_or(0);
    const bool isBuffValid = !attack->BuffUntil || *attack->BuffUntil > user.Normalization().Time();
    TargetNote->Set(user, note);
    const auto holder = note ? note->OccupantAllianceId : std::nullopt;
    AllianceEmblemVisibility.Set(holder && Helper::SetAllianceEmblem(*note, *AllianceEmblem));
    if (holder && !AllianceEmblemVisibility)
        MissingNotes::AwaitAlliance(*holder, [self = Weak(this)] {
            if (const auto screen = self.Lock()) screen->MarkAsDirty();
        });
    EnemyIsNPC.Set(note && !holder);
    IsInitiator.Set(attack->InitiatorId == user.Id());
    CanSendNow.Set(MaySendNow(user));
    CanRemoveAttack.Set(Helper::CheckIfCanRemoveAttack(user, attack->InitiatorId));
    Description.Set(attack->Comment);
    _bonusItemId = isBuffValid && attack->Buff ? static_cast<int32_t>(*attack->Buff) : 0;
    BonusItemText.Set(isBuffValid
                          ? Helper::GetBonusText(attack->Buff, "forms-jointAttackDetails-offenseBonusFormat", false)
                          : String(""));
    BonusButtonText.SetLocalizedValue(_bonusItemId > 0 ? "forms-jointAttackDetails-bonusBatton-replaceBonus"
                                                      : "forms-jointAttackDetails-bonusBatton-getBonus");
    _bonuses = Helper::FindBonuses(user, IsInitiator, _bonusItemId);
    HasOtherBonuses.Set(_bonuses.Count() > 0);
    TravelTime.Set(TimeText(attack->Travel));
    TotalOffense.Set(PowerText(troops.Offense, bonus));
    TotalDefense.Set(PowerText(troops.Defense));
    TotalConsumptionCapacity.Set(
        FormatHelper::AmountWithin(std::ceil(troops.Consumption), Limit::From(attack->MaxConsumption)));
    const double own =
        std::ceil(-user.Alliance().CooperativeAttack().GetOwnUnitsAttackConsumption(attack->InitiatorId, attack->Id));
    const auto limit = user.Technologies().GetArmySizeLimit().SinglePvpLimit;
    OwnConsumptionCapacity.Set(own > 0 ? FormatHelper::AmountWithin(own, limit) : String(""));
    IsGeneralsAvailable.Set(Features()->Generals->Enabled);
    Rocks.Set(troops.Rocks);
    Papers.Set(troops.Papers);
    Scissors.Set(troops.Scissors);

    auto slots = List<Ref<JointAttackSlotState>>::New();
    bool isOpen = true;
    for (const auto& slot : attack->Slots) {
        const auto state = New<JointAttackSlotState>();
        state->Slot = slot;
        state->Index = slots.Count();
        state->AttackId = attack->Id;
        state->AttackInitiatorId = attack->InitiatorId;
        state->Buyable = isOpen && !slot->OpenerId;
        state->OffenceBonus = bonus;
        isOpen &= slot->OpenerId.has_value();
        slots.Add(state);
    }
    Slots->Set(user, slots);
    RefreshOnNormalized(user);
}

/// Updates the countdown until the joint attack leaves.
void JointAttackDetailsFormContext::RefreshOnNormalized(const UserReadGuard& user) {
    constexpr double NonCancelableTime = 3;  // seconds
    const auto attack = GetAttack(user);
    if (!attack) return MarkAsDirty();
    const auto now = user.Normalization().Time();
    const auto left = attack->Departure - now;
    if (left.TotalSeconds() <= NonCancelableTime) CanRemoveAttack.Set(false);
    if (left <= TimeSpan()) return Close();
    TimeTillAttack.Set(TimeText(left));
    // The bonus may end before the attack leaves.
    const auto effect = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::CooperativeAttackOffenceBonus);
    const bool isEffect = effect && IsInitiator && _bonusItemId > 0 &&
                          static_cast<int32_t>(effect->ActiveState->BlackMarketItemTypeId) == _bonusItemId;
    BonusEffectTime.Set(isEffect
                            ? FormatHelper::GetDateTimeString(effect->ActiveState->Until - now, DateFormatModes::Short)
                            : String(""));
}

/// Runs a command that ends the attack. The next refresh then closes the screen.
template <class TCmd>
Action<> JointAttackDetailsFormContext::EndBy(const Ref<TCmd>& cmd) {
    return Agreed(
        cmd->Follow(CmdEvent::Starting,
                    [initiator = *_initiatorId, attack = *_attackId] { Helper::ExpectEnd(initiator, attack); })
            ->Follow(CmdEvent::Finished, {this, &JointAttackDetailsFormContext::MarkAsDirty}));
}

/// Cancels the joint attack, after a question.
void JointAttackDetailsFormContext::RemoveAttack() {
    if (!CanRemoveAttack) return;
    // The attack may leave while the question is open.
    vantrel::Ask(Warning(Localized("forms-jointAttackDetails-cancelAttackNowConfirmation")),
        [self = Ref(this), cancel = EndBy(New<CancelCooperativeAttackCmd>(*_initiatorId, *_attackId))] {
            if (self->CanRemoveAttack) cancel();
        });
}

/// Sends the joint attack before its time. This needs a technology.
void JointAttackDetailsFormContext::SendAttack() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto attack = GetAttack(user);
    if (!attack) return;
    if (!MaySendNow(user)) {
        const auto& data = *StaticData::Current()->CooperativeAttackData;
        const int32_t typeId = data.CooperativeAttackLimitTechnology, level = data.InstantSendAttackTechnologyLevel;
        const auto type = StaticData::GetObjectType(typeId);
        const auto message = Localized("forms-jointAttackDetails-techHasLowLevel-upgradeVantrelTech",
                                       type ? LocalizedText::TextOf(type->Name) : String(""), level);
        return vantrel::Ask(
            Choice(message, nullptr, Localized("forms-troopsSending-alertButton-upgradeTechnology")), nullptr,
            [typeId] { AppViewModel::Forms()->Open(FormType::TechInfoForm, New<TechInfoState>(typeId, false)); });
    }
    const bool isAnyOnTheWay = attack->Slots.Any([&](const auto& slot) {
        return slot->TroopsInfo && slot->TroopsInfo->ArrivalTime &&
               *slot->TroopsInfo->ArrivalTime > user.Normalization().Time();
    });
    const auto question =
        Localized(isAnyOnTheWay ? "forms-jointAttackDetails-sendAttackNowConfirmation-withTroopsInTransit"
                                : "forms-jointAttackDetails-sendAttackNowConfirmation");
    // The player may have activated a shield since the attack was planned.
    TroopsDispatch::ConfirmJointAttack(
        [question, send = EndBy(New<SendCooperativeAttackCmd>(attack->Id))] { vantrel::Ask(question, send); });
}

void JointAttackDetailsFormContext::ApplyPowerBonus() {
    if (_attackId) Helper::OpenMiniBankForAttack(*_initiatorId, *_attackId, _bonuses);
}

void CooperativeAttackSlotOpenContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
}

/// Shows the price of a slot, and the item that opens all slots.
void CooperativeAttackSlotOpenContext::Refresh(const UserReadGuard& user) {
    const auto& slot = *CurrentState;
    if (Helper::CheckIfAttackDisappeared(user, slot.AttackInitiatorId, slot.AttackId)) return ClosePopup();
    if (Helper::CheckIfOpenedMeanwhile(user, slot.AttackInitiatorId, slot.AttackId, slot.Index)) return ClosePopup();
    SlotOpenerItemContext->Set(
        TrophyDataFactory::Get(user, {{AllSlotsOpener, user.BlackMarket().GetItemsCount(AllSlotsOpener)}},
                               {.CountVisibilityThreshold = 1})
            .FirstOrDefault());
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
