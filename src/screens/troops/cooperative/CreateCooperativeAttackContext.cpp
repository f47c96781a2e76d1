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
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticData.h"
#include "model/config/UnitLimits.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/TroopsPayload.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/Troops.h"
#include "screens/controls/ShowMessage.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "screens/troops/sending/TroopsDispatch.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(CooperativeAttackBonusContext, RefreshableContext, nullptr,
    FIELD(HasActiveEffect), FIELD(HasOtherBonuses), FIELD(BonusPower), FIELD(EffectDuartion), METHOD(OnGetBonusClick))
VANTREL_TYPE(CreateCooperativeAttackContext, TroopsSendingContext, nullptr,
    FIELD(AttackDescription), FIELD(AttackDescriptionLimit), FIELD(AttackBonus), FIELD(AttackConsumption),
    FIELD(SingleConsumption), FIELD(TroopsCollectingDuration))

static Ref<EffectItem> FindBonusEffect(const UserReadGuard& user) {
    return user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::CooperativeAttackOffenceBonus);
}

std::optional<TimeSpan> CooperativeAttackBonusContext::EffectTimeLeft(const UserReadGuard& user) const {
    const auto effect = SimpleItemId > 0 ? nullptr : FindBonusEffect(user);
    if (!effect) return {};
    const auto left = effect->ActiveState->Until - user.Normalization().Time();
    return left > TimeSpan() ? std::optional(left) : std::nullopt;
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

/// Shows the bonus that strengthens the new joint attack.
void CooperativeAttackBonusContext::Refresh(const UserReadGuard& user) {
    const auto effect = FindBonusEffect(user);
    const auto bonus = CooperativeAttacksHelper::GetOffenseBonusValue(
        SimpleItemId > 0 ? std::optional(BlackMarketItemId{SimpleItemId})
        : effect         ? std::optional(effect->ActiveState->BlackMarketItemTypeId)
                         : std::nullopt);
    _bonuses = CooperativeAttacksHelper::FindBonuses(user, true, SimpleItemId);
    HasOtherBonuses.Set(_bonuses.Count() > 0);
    HasActiveEffect.Set(bonus.has_value());
    BonusPower.Set(ToWhole<int32_t>(bonus.value_or(0)));
    RefreshOnNormalized(user);
}

void CooperativeAttackBonusContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto left = EffectTimeLeft(user);
    EffectDuartion.Set(left ? FormatHelper::GetDateTimeString(*left, DateFormatModes::Full, {.IgnoreWeeks = true})
                            : String(""));
}

/// Offers the items that strengthen the new joint attack.
void CooperativeAttackBonusContext::OnGetBonusClick() {
    // An item for this attack replaces the effect that strengthens all joint attacks.
    const auto confirm = [self = Ref(this)](const Ref<const BlackMarketItem>& item, const Action<>& goOn) {
        const bool isChosen = item->EffectData || self->SimpleItemId > 0;
        const auto active =
            isChosen ? nullptr : CooperativeAttacksHelper::FindActiveBoost(AppModel::ReadUserOrUseCurrent());
        active ? CooperativeAttacksHelper::ConfirmReplacement(active, item, 1, goOn) : goOn();
    };
    CooperativeAttacksHelper::OpenMiniBank(_bonuses, confirm,
                                           [self = Ref(this)](const auto& item) { self->Use(item); });
}

void CooperativeAttackBonusContext::Use(const Ref<const BlackMarketItem>& item) {
    if (item->EffectData)
        return CooperativeAttacksHelper::ActivateContinuousItem(item,
                                                                {this, &CooperativeAttackBonusContext::ResetBonus});
    SetItemsIdAndRefresh(static_cast<int32_t>(item->Id));
}

/// Fills the list of times that the allies may get to join the attack.
void CreateCooperativeAttackContext::Initialize(const UserReadGuard& user) {
    TroopsSendingContext::Initialize(user);
    const auto& data = *StaticData::Current()->CooperativeAttackData;
    AttackDescriptionLimit.Set(data.MaxAttackCommentLength);
    TroopsCollectingDuration->Set(data.AttackSchedulingIntervals.Select([](int32_t minutes) {
        return FormatHelper::GetDateTimeString(TimeSpan::FromMinutes(minutes), DateFormatModes::Full);
    }), 0);
}

/// Closes the screen with a message if the player may no longer start this joint attack.
bool CreateCooperativeAttackContext::CloseIfForbidden(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    const auto note = AppModel::LocationNotes()[-Settings().TargetId.value_or(0)];
    const char* refusal = nullptr;
    if (!alliance.HasAlliance())
        refusal = "forms-createJointAttack-alert-userWasExcludedFromClan";
    else if (!alliance.Permissions().HasPermission(AlliancePermissionType::CooperativeAttackInitiation))
        refusal = "forms-createJointAttack-alert-NoPermissionsForOperation";
    else if (note && note->IsTower() && note->OccupantAllianceId == alliance.UserAllianceId())
        refusal = "forms-createJointAttack-alert-CannotAttackOwnTower";
    if (!refusal) return false;
    ShowMessage(refusal);
    Close();
    return true;
}

void CreateCooperativeAttackContext::Refresh(const UserReadGuard& user) {
    if (CloseIfForbidden(user)) return;
    TroopsSendingContext::Refresh(user);
    TitleText.SetLocalizedValue("forms-createJointAttack-title");
    ButtonText.SetLocalizedValue("forms-createJointAttack-create");
}

/// Shows the upkeep of the chosen troops beside the two limits that hold for them.
void CreateCooperativeAttackContext::RefreshParameters(const UserReadGuard& user, const Ref<TroopsPayload>& payload,
                                                       const Ref<Troops>& bunkerTroops, double consumption) {
    TroopsSendingContext::RefreshParameters(user, payload, bunkerTroops, consumption);
    const auto limits = user.Technologies().GetArmySizeLimit();
    const auto show = [used = std::ceil(consumption)](StringProperty& text, const Limit& limit) {
        text.Set(limit ? TroopsBattlePrametersContext::UpkeepWithin(used, limit) : String(""));
    };
    show(AttackConsumption, limits.CooperativeAttackLimit);
    show(SingleConsumption, limits.SinglePvpLimit);
}

int32_t CreateCooperativeAttackContext::CollectingMinutes() const {
    return StaticData::Current()->CooperativeAttackData->AttackSchedulingIntervals[TroopsCollectingDuration->Index()];
}

/// Starts the joint attack. Warns first if the bonus would end before the troops arrive.
void CreateCooperativeAttackContext::OnClickSendTroops() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    if (CloseIfForbidden(user)) return;
    if (const auto alert = CooperativeAttacksHelper::GetCreationAlert(user); !alert.IsNull())
        return AppViewModel::Dialogs()->OpenMessageBox(alert);
    if (!ValidateTroops()) return;
    const auto create = [self = Ref(this), attack = New<ScheduleCooperativeAttackCmd>(DescribeAttack())] {
        TroopsDispatch::ConfirmJointAttack([=] {
            self->Execute(attack, {self.Get(), &CreateCooperativeAttackContext::OnSuccessfulAttackCreation});
        });
    };
    const auto bonus = AttackBonus->EffectTimeLeft(user);
    const auto travel = BattlesParameters->TroopsTravelTime();
    if (!bonus || !travel || *bonus >= *travel + TimeSpan::FromMinutes(CollectingMinutes())) return create();
    AppViewModel::Dialogs()->OpenMessageBox(Localized("forms-createJointAttack-bonusEarlyExpire"), create);
}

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

/// Opens the details of the joint attack that was just created.
void CreateCooperativeAttackContext::OnSuccessfulAttackCreation() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto waiting = user.Alliance().CooperativeAttack().GetUserCooperativeAttacks().Where(
        [&](const auto& attack) { return attack->DepartureTime > user.Normalization().Time(); });
    if (waiting.Count() == 0) return;
    Close();
    AppViewModel::Forms()->Open(FormType::JointAttackDetailsForm,
                                New<JointAttackDetailsState>(UserRef(user, waiting.Last())));
}

}
