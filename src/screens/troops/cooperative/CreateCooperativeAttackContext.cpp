#include "screens/troops/cooperative/CreateCooperativeAttackContext.h"

#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackTroopsCommands.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/UnitLimits.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/LocationNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/controls/ShowMessage.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "screens/troops/sending/TroopsDispatch.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(CooperativeAttackBonusContext, RefreshableContext,
    FIELD(HasActiveEffect), FIELD(HasOtherBonuses), FIELD(BonusPower), FIELD(EffectDuration), METHOD(OnGetBonusClick))
VANTREL_TYPE(CreateCooperativeAttackContext, TroopsSendingContext,
    FIELD(AttackDescription), FIELD(AttackDescriptionLimit), FIELD(AttackBonus), FIELD(AttackConsumption),
    FIELD(SingleConsumption), FIELD(TroopsCollectingDuration))

/// Returns the active effect that makes all of the player's joint attacks stronger, or null.
static Ref<EffectItem> FindBonusEffect(const UserReadGuard& user) {
    return user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::CooperativeAttackOffenceBonus);
}

std::optional<TimeSpan> CooperativeAttackBonusContext::EffectTimeLeft(const UserReadGuard& user) const {
    // An attack can have only one bonus. If the player has selected an item for this attack, the effect doesn't count.
    const auto effect = SimpleItemId > 0 ? nullptr : FindBonusEffect(user);
    if (!effect) return {};
    const auto remainingTime = effect->ActiveState->Until - user.Normalization().Time();
    return remainingTime > TimeSpan() ? std::optional(remainingTime) : std::nullopt;
}

void CooperativeAttackBonusContext::SetItemsIdAndRefresh(int32_t itemId) {
    SimpleItemId = itemId;
    MarkAsDirty();
}

void CooperativeAttackBonusContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Shows the bonus for the new joint attack. If the player has selected an item for this attack (`SimpleItemId`), shows
/// the item's bonus. Otherwise shows the bonus of the effect that strengthens all of the player's joint attacks.
void CooperativeAttackBonusContext::Refresh(const UserReadGuard& user) {
    std::optional<BlackMarketItemId> itemId;
    if (SimpleItemId > 0)
        itemId = BlackMarketItemId{SimpleItemId};
    else if (const auto effect = FindBonusEffect(user))
        itemId = effect->ActiveState->BlackMarketItemTypeId;
    const auto bonus = CooperativeAttacksHelper::GetOffenceBonusValue(itemId);
    // Also find items that strengthen all attacks.
    _otherBonuses = CooperativeAttacksHelper::FindBonuses(user, /*withEffects=*/true, SimpleItemId);
    HasOtherBonuses.Set(_otherBonuses.Count() > 0);
    HasActiveEffect.Set(bonus.has_value());
    BonusPower.Set(ToWhole<int32_t>(bonus.value_or(0)));
    RefreshOnNormalized(user);
}

void CooperativeAttackBonusContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto remainingTime = EffectTimeLeft(user);
    EffectDuration.Set(remainingTime ? FormatHelper::GetDateTimeString(*remainingTime, DateFormatModes::Full,
                                                                       {.IgnoreWeeks = true})
                                     : String(""));
}

/// Offers the items that make the new joint attack stronger. The attack can have only one bonus. So if another item is
/// already active, asks the player whether to replace it.
void CooperativeAttackBonusContext::OnGetBonusClick() {
    const auto confirm = [self = Ref(this)](const Ref<const BlackMarketItem>& item, const Action<>& useItem) {
        // Don't ask here in two cases:
        // - The chosen item strengthens all attacks (`EffectData`). Use() then asks the question.
        // - The player has already selected another item for this attack, and has answered the question then.
        const bool canSkipQuestion = item->EffectData || self->SimpleItemId > 0;
        const auto replacedItem =
            canSkipQuestion ? nullptr : CooperativeAttacksHelper::FindActiveBoost(AppModel::ReadUser());
        constexpr int32_t OneAttack = 1;
        if (replacedItem)
            CooperativeAttacksHelper::ConfirmReplacement(replacedItem, item, OneAttack, useItem);
        else
            useItem();
    };
    CooperativeAttacksHelper::OpenMiniBank(_otherBonuses, confirm,
                                           [self = Ref(this)](const auto& item) { self->Use(item); });
}

/// Uses the chosen item. If it strengthens all joint attacks (`EffectData`), activates it at once. If it strengthens
/// only one attack, stores its id. The server then uses up the item when the player starts the attack.
void CooperativeAttackBonusContext::Use(const Ref<const BlackMarketItem>& item) {
    if (item->EffectData)
        return CooperativeAttacksHelper::ActivateContinuousItem(item,
                                                                {this, &CooperativeAttackBonusContext::ResetBonus});
    SetItemsIdAndRefresh(static_cast<int32_t>(item->Id));
}

/// Lets the player choose how much time the allies have for joining the attack. At first, the shortest time is
/// selected.
void CreateCooperativeAttackContext::Initialize(const UserReadGuard& user) {
    TroopsSendingContext::Initialize(user);
    const auto& data = *StaticData::Current()->CooperativeAttackData;
    AttackDescriptionLimit.Set(data.MaxAttackCommentLength);
    const auto durations = data.AttackSchedulingIntervals.Select([](int32_t minutes) {
        return FormatHelper::GetDateTimeString(TimeSpan::FromMinutes(minutes), DateFormatModes::Full);
    });
    constexpr int32_t SelectedIndex = 0;
    TroopsCollectingDuration->Set(durations, SelectedIndex);
}

/// The player may no longer attack after leaving the alliance or losing the permission for joint attacks, or if the
/// alliance has conquered the target in the meantime.
bool CreateCooperativeAttackContext::CloseIfForbidden(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    const auto target = AppModel::LocationNotes().GetByTargetId(Settings().TargetId.value_or(0));
    const char* reason = nullptr;
    if (!alliance.HasAlliance())
        reason = "forms-createJointAttack-alert-userWasExcludedFromClan";
    else if (!alliance.Permissions().HasPermission(AlliancePermissionType::CooperativeAttackInitiation))
        reason = "forms-createJointAttack-alert-NoPermissionsForOperation";
    else if (target && target->IsTower() && target->OccupantAllianceId == alliance.UserAllianceId())
        reason = "forms-createJointAttack-alert-CannotAttackOwnTower";
    if (!reason) return false;
    ShowMessage(reason);
    Close();
    return true;
}

void CreateCooperativeAttackContext::Refresh(const UserReadGuard& user) {
    if (CloseIfForbidden(user)) return;
    TroopsSendingContext::Refresh(user);
    TitleText.SetLocalizedValue("forms-createJointAttack-title");
    ButtonText.SetLocalizedValue("forms-createJointAttack-create");
}

/// The size of an army is limited by its upkeep (`consumption`), which is the money that the troops cost per hour.
/// Shows the upkeep of the selected troops with two limits: `AttackConsumption` has the limit for the troops of all
/// members together, and `SingleConsumption` the limit for the player's own troops. A text is "" if there is no such
/// limit.
void CreateCooperativeAttackContext::RefreshParameters(const UserReadGuard& user, const Ref<TroopsPayload>& payload,
                                                       const Ref<Troops>& bunkerTroops, double consumption) {
    TroopsSendingContext::RefreshParameters(user, payload, bunkerTroops, consumption);
    const auto limits = user.Technologies().GetArmySizeLimit();
    const auto show = [upkeep = std::ceil(consumption)](StringProperty& text, const Limit& limit) {
        text.Set(limit ? TroopsBattleParametersContext::UpkeepWithin(upkeep, limit) : String(""));
    };
    show(AttackConsumption, limits.CooperativeAttackLimit);
    show(SingleConsumption, limits.SinglePvpLimit);
}

int32_t CreateCooperativeAttackContext::CollectingMinutes() const {
    return StaticData::Current()->CooperativeAttackData->AttackSchedulingIntervals[TroopsCollectingDuration->Index()];
}

/// Starts the joint attack with the selected troops. The player's effect on all attacks can expire before the troops
/// reach the target. Then they fight without this bonus, so the player has to confirm this first.
void CreateCooperativeAttackContext::OnClickSendTroops() {
    const auto user = AppModel::ReadUser();
    if (CloseIfForbidden(user)) return;
    if (const auto alert = CooperativeAttacksHelper::GetCreationAlert(user); !alert.IsNull())
        return AppViewModel::Dialogs()->OpenMessageBox(alert);
    if (!ValidateTroops()) return;
    const auto create = [self = Ref(this), attack = New<ScheduleCooperativeAttackCmd>(DescribeAttack())] {
        // If the attack would end the player's shield, `ConfirmJointAttack` warns the player first.
        TroopsDispatch::ConfirmJointAttack([=] {
            self->Execute(attack->BlockUi(), {self.Get(), &CreateCooperativeAttackContext::OnSuccessfulAttackCreation});
        });
    };
    // The troops first wait for the allies (`CollectingMinutes`), and then march to the target (`travelTime`).
    const auto bonusTime = AttackBonus->EffectTimeLeft(user);
    const auto travelTime = BattlesParameters->TroopsTravelTime();
    const bool endsBonusTooEarly =
        bonusTime && travelTime && *bonusTime < *travelTime + TimeSpan::FromMinutes(CollectingMinutes());
    if (!endsBonusTooEarly) return create();
    AppViewModel::Dialogs()->OpenMessageBox(Localized("forms-createJointAttack-bonusEarlyExpire"), create);
}

/// Puts the player's selection into a request for the server.
Ref<ScheduleCooperativeAttackInput> CreateCooperativeAttackContext::DescribeAttack() const {
    const TroopsDispatch army(*CurrentState);
    const auto input = New<ScheduleCooperativeAttackInput>();
    input->TargetSectorId = *Settings().TargetId;
    input->ScheduledMinutes = CollectingMinutes();
    if (AttackBonus->SimpleItemId > 0) input->ItemId = BlackMarketItemId{AttackBonus->SimpleItemId};
    input->Troops = army.TroopsPayload->Troops;
    input->BunkerTroops = army.BunkerTroops;
    input->Generals = army.TroopsPayload->GeneralsSquad;
    input->Comment = AttackDescription.Value().IsNull() ? String("") : AttackDescription.Value();
    return input;
}

/// Replaces this screen by the details of the new joint attack. This is the last one in the list of the player's
/// attacks that haven't left yet.
void CreateCooperativeAttackContext::OnSuccessfulAttackCreation() {
    const auto user = AppModel::ReadUser();
    const auto waitingAttacks = user.Alliance().CooperativeAttack().GetUserCooperativeAttacks().Where(
        [&](const auto& attack) { return attack->DepartureTime > user.Normalization().Time(); });
    if (waitingAttacks.Count() == 0) return;
    const auto newAttack = waitingAttacks.Last();
    Close();
    AppViewModel::Forms()->Open(New<JointAttackDetailsState>(UserRef(user, newAttack)));
}

}
