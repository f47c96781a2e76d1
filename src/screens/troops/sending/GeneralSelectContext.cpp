#include "screens/troops/sending/GeneralSelectContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/Unit.h"
#include "model/player/UserReadGuard.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GeneralSelectContext, Context, nullptr,
    FIELD(IsSelected), FIELD(IsAvailable), FIELD(CanChoose), FIELD(DisableMessage), FIELD(UnselectedInfo),
    FIELD(General), METHOD(OnSelectClick))

/// Shows the general who goes with the troops, or whether the player can choose one.
void GeneralSelectContext::Set(const UserReadGuard& user, const std::optional<Params>& params) {
    _params = params;
    IsAvailable.Set(params.has_value());
    DisableMessage.Set("");
    IsSelected.Set(params && params->GeneralId);
    General->Set(user, IsSelected ? user.Generals().Get(*params->GeneralId) : nullptr);
    if (!params) return;
    if (IsSelected && params->UnitList)
        for (const auto& general : GeneralsHelper::GetGeneralsOf(user, params->UnitList))
            if (general->Id == *params->GeneralId) General->ShowLooks(user, *general);
    const auto& state = *params->State;
    const auto& settings = state.FilterSettings;
    // A joint attack that is still being planned has no generals yet.
    const bool isPlanned = settings.IsCooperativeAttack && !settings.CooperativeAttackId;
    const bool isFull = state.Filter.CategoryFilter == TroopsFilterCategories::ThisUserAll && settings.TargetId &&
                        !isPlanned && GeneralsHelper::IsMaxGeneralsOnTarget(user, settings);
    CanChoose.Set(!IsSelected && !isFull);
    if (isFull)
        DisableMessage.SetLocalizedValue(
            "forms-troopsSending-selectGeneral-disableMessage-allAvailableGeneralsAtLocation",
            GeneralsHelper::GetMaxGeneralsOnTarget(settings));
    const bool isRecall = state.FilterSettings.OrderId == TroopsOrderId::Reinforcement &&
                          state.Filter.CategoryFilter == TroopsFilterCategories::ThisUserInOtherSector;
    UnselectedInfo.SetLocalizedValue(isRecall ? "forms-troopsSending-selectGeneral-recall-label"
                                              : "forms-troopsSending-selectGeneral-info-label");
}

/// Removes the chosen general, or opens the list of generals who can go.
void GeneralSelectContext::OnSelectClick() {
    if (!_params) return;
    if (IsSelected) return _params->OnSelectGeneralsCallback(std::nullopt);
    const auto& settings = _params->State->FilterSettings;
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto target = static_cast<int32_t>(GeneralsHelper::GetGeneralBattleType(user, settings));
    const bool hasAny =
        !GeneralsHelper::GetAvailableGenerals(user, target, settings.OrderId, settings.IsCooperativeAttack)
             .IsNullOrEmpty();
    if (!hasAny && _params->UnitList.IsNullOrEmpty() && !GeneralsHelper::IsRecall(*_params->State))
        return GeneralsHelper::OpenNoFittingGeneralAlert(user, settings);
    AppViewModel::Forms()->Open(
        FormType::SendGeneralSelectForm,
        New<SendGeneralSelectState>(_params->State, _params->UnitList, _params->OnSelectGeneralsCallback));
}

}
