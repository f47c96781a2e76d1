#include "screens/troops/sending/GeneralSelectContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/Unit.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/player/UserReadGuard.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(GeneralSelectContext, Context,
    FIELD(IsSelected), FIELD(IsAvailable), FIELD(CanChoose), FIELD(DisableMessage), FIELD(UnselectedInfo),
    FIELD(General), METHOD(OnSelectClick))

/// If no general is selected, shows whether the player can select one, or the reason why not.
void GeneralSelectContext::Set(const UserReadGuard& user, const std::optional<Params>& params) {
    _params = params;
    IsAvailable.Set(params.has_value());
    DisableMessage.Set("");
    IsSelected.Set(params && params->GeneralId);
    General->Set(user, IsSelected ? user.Generals().Get(*params->GeneralId) : nullptr);
    if (!params) return;
    // If the player sends an ally's troops home, the selected general belongs to the ally. So look for this general in
    // the ally's marches.
    if (IsSelected && params->UnitList)
        for (const auto& general : GeneralsHelper::GetGeneralsOf(user, params->UnitList))
            if (general->Id == *params->GeneralId) General->ShowLooks(user, *general);
    const auto& state = *params->State;
    const auto& settings = state.FilterSettings;
    const bool leavesBase = state.Filter.CategoryFilter == TroopsFilterCategories::ThisUserAll && settings.TargetId;
    // The player can send only a limited number of generals to one target. A new joint attack contains no generals yet,
    // so this limit doesn't matter for it.
    const bool createsJointAttack = settings.IsCooperativeAttack && !settings.CooperativeAttackId;
    const bool isTargetFull =
        leavesBase && !createsJointAttack && GeneralsHelper::IsMaxGeneralsOnTarget(user, settings);
    CanChoose.Set(!IsSelected && !isTargetFull);
    if (isTargetFull)
        DisableMessage.SetLocalizedValue(
            "forms-troopsSending-selectGeneral-disableMessage-allAvailableGeneralsAtLocation",
            GeneralsHelper::GetMaxGeneralsOnTarget(settings));
    // `Reinforcement` can mean two things: the player sends troops to an ally, or calls back troops that are already
    // there. If the player calls them back, the text says that the general can return with them.
    const bool isRecall = state.FilterSettings.OrderId == TroopsOrderId::Reinforcement &&
                          state.Filter.CategoryFilter == TroopsFilterCategories::ThisUserInOtherSector;
    UnselectedInfo.SetLocalizedValue(isRecall ? "forms-troopsSending-selectGeneral-recall-label"
                                              : "forms-troopsSending-selectGeneral-info-label");
}

/// If no general can lead the march, shows a message instead.
void GeneralSelectContext::OnSelectClick() {
    if (!_params) return;
    constexpr std::optional<int64_t> NoGeneral = std::nullopt;
    if (IsSelected) return _params->OnSelectGeneralsCallback(NoGeneral);
    const auto& settings = _params->State->FilterSettings;
    const auto user = AppModel::ReadUser();
    const auto battleType = static_cast<int32_t>(GeneralsHelper::GetGeneralBattleType(user, settings));
    const bool hasGeneralAtHome =
        !GeneralsHelper::GetAvailableGenerals(user, battleType, settings.OrderId, settings.IsCooperativeAttack)
             .IsNullOrEmpty();
    // If troops return home, the list contains the generals who are with these troops. So the player doesn't need a
    // general at home.
    const bool returnsHome = !_params->UnitList.IsNullOrEmpty() || GeneralsHelper::IsRecall(*_params->State);
    if (!hasGeneralAtHome && !returnsHome) return GeneralsHelper::OpenNoFittingGeneralAlert(user, settings);
    AppViewModel::Forms()->Open(
        New<SendGeneralSelectState>(_params->State, _params->UnitList, _params->OnSelectGeneralsCallback));
}

}
