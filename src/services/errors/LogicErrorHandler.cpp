#include "base/text/Culture.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/config/UnitLimits.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/UserReadGuard.h"
#include "net/CmdErrorMessage.h"
#include "net/FaultDto.h"
#include "services/errors/ErrorCode.h"
#include "services/errors/ErrorHandler.h"
#include "services/text/Localizer.h"
#include "services/text/StringResourcesManager.h"

namespace vantrel {

using enum ErrorDialogResult;

bool LogicErrorHandler::CanProcess(const FaultDto& fault) const {
    return AppModel::StringResources().FindErrorKey(fault.Code) != nullptr;
}

/// While the player is being authenticated the store's general error means parameters that don't fit.
static String TextOf(int32_t code, ErrorSource source) {
    const auto& resources = AppModel::StringResources();
    const String* key = nullptr;
    if (source == ErrorSource::Auth && static_cast<ErrorCode>(code) == ErrorCode::InAppPurchaseError)
        key = resources.FindErrorKey(static_cast<int32_t>(ErrorCode::InvalidAuthParametersEngine));
    if (!key) key = resources.FindErrorKey(code);
    return key ? Localizer::SafeLocalize(*key) : String("");
}

/// Tells the limit of marches that the player has reached, and whether research can still raise it.
static void TellMovingLimit(CmdErrorMessage& message, ErrorCode code) {
    int32_t MovingUnitCount::*limit;
    const char* lastLevelKey = "model-logic-errorManager-attackMovingLimitReachedTechMaxLevel";
    switch (code) {
    case ErrorCode::Unit_CaravanMovingLimitReached:
        limit = &MovingUnitCount::CaravansCount;
        lastLevelKey = "model-logic-errorManager-caravanMovingLimitReachedTechMaxLevel";
        break;
    case ErrorCode::Unit_AttackMovingLimitReached: limit = &MovingUnitCount::AttackCount; break;
    case ErrorCode::Unit_ReconMovingLimitReached: limit = &MovingUnitCount::ReconCount; break;
    default: return;
    }
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto& technologies = user.Technologies();
    constexpr auto armies = static_cast<int32_t>(TechnologyTypeId::NumberOfArmies);
    const auto type = StaticData::GetObjectType(armies);
    if (type && technologies.HasActiveTechnology(armies, type->TechnologyInfo->LevelsCount()))
        message.MainMessage = Localizer::SafeLocalize(lastLevelKey);
    message.MainMessage =
        Format(AppModel::GetCurrentCulture(), message.MainMessage, (*technologies.GetMovingUnitCountLimit()).*limit);
}

Ref<CmdErrorMessage> LogicErrorHandler::GetMessage(const FaultDto& fault, ErrorSource source) const {
    const auto text = TextOf(fault.Code, source);
    Ref<CmdErrorMessage> message;
    switch (source) {
    case ErrorSource::Bundles:
        message = MakeMessage(ErrorType::Logic, "model-logic-errorManager-requiredBundlesError",
                              "model-logic-errorManager-errorDuringSingIn-caption");
        break;
    case ErrorSource::SignIn:
        message = MakeMessage(ErrorType::Logic, "model-logic-errorManager-logicErrorDuringSingIn",
                              "model-logic-errorManager-errorDuringSingIn-caption");
        message->MainMessage = message->MainMessage + "\n" + text;
        break;
    case ErrorSource::Auth:
        message = MakeMessage(ErrorType::Logic, "model-logic-errorManager-logicErrorDuringAuthentication",
                              "model-logic-errorManager-errorDuringAuthentication-caption");
        message->MainMessage = message->MainMessage + "\n" + text;
        break;
    default:
        message = New<CmdErrorMessage>();
        message->ErrorMessageType = ErrorType::Logic;
        message->MainMessage = text;
    }
    TellMovingLimit(*message, fault.ErrorCode());
    message->ExceptionMessage = String::Concat({GetTag(source), "\n", ErrorManager::GetUserInfo()});
    return message;
}

ErrorDialogResult LogicErrorHandler::GetButtons(const FaultDto&, ErrorSource source, bool forceRelogin) const {
    if (forceRelogin) return Support | Relogin;
    const auto buttons = GetLoginButtons(source);
    return buttons != ErrorDialogResult{} ? buttons : Continue;
}

}
