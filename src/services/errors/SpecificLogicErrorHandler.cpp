#include <optional>

#include "base/DateTime.h"
#include "base/Register.h"
#include "base/text/Culture.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "json/JsonMain.h"
#include "net/CmdErrorMessage.h"
#include "net/ErrorCode.h"
#include "net/FaultDto.h"
#include "services/errors/ErrorHandler.h"
#include "services/text/Localizer.h"

namespace vantrel {

static constinit Logger Log("SpecificLogicErrorHandler");

namespace {

using enum ErrorDialogResult;

// Data that the server sends as JSON in the message of these faults.

class BanMessageDto : public Object {
    VANTREL_OBJECT(BanMessageDto)
    String BanReason;
    std::optional<DateTime> BannedUntil;

    bool IsPermanent() const { return !BannedUntil || BannedUntil->Year() > 2099; }
};
VANTREL_TYPE(BanMessageDto, Object,
    FIELD(BanReason, "r"),
    FIELD(BannedUntil, "d"))

class MultipleClientsDto : public Object {
    VANTREL_OBJECT(MultipleClientsDto)
    String LastClientHostAddress;
    DateTime SessionOpenedTime;
};
VANTREL_TYPE(MultipleClientsDto, Object,
    FIELD(LastClientHostAddress, "i"),
    FIELD(SessionOpenedTime, "d"))

/// Returns a text about the ban of the player's account or, if `isAccount` is false, of the player's network address.
/// The text contains the end of the ban and the reason, if the server has sent them.
String DescribeBan(const FaultDto& fault, bool isAccount) {
    Ref<BanMessageDto> ban;
    try {
        ban = JsonMain::FromJsonStr<BanMessageDto>(fault.Message);
    } catch (const Exception&) {
        // Show the ban even if its details can't be read.
        Log.Warn("Unreadable ban", ExceptionRef::Current());
    }
    if (!ban) ban = New<BanMessageDto>();

    String text;
    if (ban->IsPermanent())
        text = Localizer::SafeLocalize(isAccount ? "model-logic-errorManager-accountBlocked"
                                                 : "model-logic-errorManager-ipBlocked");
    else
        text = String::Concat({Localizer::SafeLocalize(isAccount ? "model-logic-errorManager-accountBlockedTill"
                                                                 : "model-logic-errorManager-ipBlockedTill"),
                               " ", ToString(*ban->BannedUntil, "G", AppModel::GetCurrentCulture())});
    return String::IsNullOrEmpty(ban->BanReason) ? text : text + "\n\n" + ban->BanReason;
}

/// Returns a text that says when another device has logged in to the player's account, and from which IP address. The
/// server sends these details as JSON. If they can't be read, the text only mentions the other device.
String DescribeOtherSession(const FaultDto& fault) {
    const String text = Localizer::SafeLocalize("model-logic-errorManager-moreThanOneClient");
    try {
        const auto session = JsonMain::FromJsonStr<MultipleClientsDto>(fault.Message);
        const auto& culture = AppModel::GetCurrentCulture();
        const auto date = ToString(session->SessionOpenedTime, "d", culture);
        const auto time = ToString(session->SessionOpenedTime, "t", culture);
        return Format(text, date, time, session->LastClientHostAddress);
    } catch (const Exception&) {
        Log.Warn("Unreadable session", ExceptionRef::Current());
        return Localizer::SafeLocalize("model-logic-errorManager-otherDevice");
    }
}

}

bool SpecificLogicErrorHandler::CanProcess(const FaultDto& fault) const {
    switch (fault.ErrorCode()) {
    case ErrorCode::Generic_InvalidClientVersion:
    case ErrorCode::AnotherUserSessionIsActive:
    case ErrorCode::IpAddressIsBanned:
    case ErrorCode::UserIsBanned: return true;
    default: return false;
    }
}

/// Returns the message for an outdated client, a login on another device, or a ban.
Ref<CmdErrorMessage> SpecificLogicErrorHandler::GetMessage(const FaultDto& fault, ErrorSource source) const {
    auto message = New<CmdErrorMessage>();
    message->ErrorMessageType = ErrorType::Specific;
    if (fault.ErrorCode() == ErrorCode::Generic_InvalidClientVersion) {
        message->MainMessage = Localizer::SafeLocalize("model-logic-errorManager-invalidClientVersion");
        message->ExceptionMessage = GetTag(source);
        return message;
    }
    message->MainMessage = fault.ErrorCode() == ErrorCode::AnotherUserSessionIsActive
                               ? DescribeOtherSession(fault)
                               : DescribeBan(fault, fault.ErrorCode() == ErrorCode::UserIsBanned);
    message->ExceptionMessage = String::Concat({GetTag(source), "\n", ErrorManager::GetUserInfo()});
    return message;
}

ErrorDialogResult SpecificLogicErrorHandler::GetButtons(const FaultDto& fault, ErrorSource, bool forceRelogin) const {
    const bool isBan =
        fault.ErrorCode() == ErrorCode::UserIsBanned || fault.ErrorCode() == ErrorCode::IpAddressIsBanned;
    return isBan && !forceRelogin ? Support | LogOut | Retry : Support | Relogin;
}

}
