/*
 * Checks how the error manager turns a fault into a dialog. The helpers build faults in three
 * ways: from an exception, from an HTTP status and from an error code with a message. Each fault
 * then goes to GetMessage, which gives the kind of error and its texts, or to GetButtons, which
 * gives the choices as bit flags. Both take the source of the error as well, because the same
 * fault leads to other texts and buttons during a login than during play. The manager and its text
 * table belong to the shared AppModel, so the tests change global state.
 */
#include "json/JsonMain.h"
#include "model/config/StaticData.h"
#include "model/player/User.h"
#include "net/ClientLogicException.h"
#include "net/CmdErrorMessage.h"
#include "net/ErrorCode.h"
#include "net/FaultDto.h"
#include "net/ServerTimeManager.h"
#include "services/ServicesFixture.h"
#include "services/errors/ErrorManager.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/text/StringResourcesManager.h"
#include "system/SocketException.h"
#include "system/Web.h"
#include "system/WebException.h"

namespace vantrel {
namespace {

using enum ErrorDialogResult;

/// There is no language, so each text is shown as its key.
class ErrorManagerTest : public ServicesFixture {
protected:
    ErrorManagerTest() {
        // Each code has a text of its own, so an expected text also tells which entry was used.
        // For example, "poor" can only come from entry 5, the value of Generic_NotEnoughResources.
        AppModel::StringResources().ErrorCodes = {{5, "poor"}, {99, "old"}, {-222, "refused"}, {-1000, "shop"}};
    }

    // Makes a fault for a request that ended with an exception. The exception is moved into a
    // reference, so it can have others nested in it.
    template <class E>
    static Ref<FaultDto> Failed(E exception) {
        return New<FaultDto>(ExceptionRef::Of(std::move(exception)));
    }
    // A status reaches the client as a ProtocolError exception with the response attached. The
    // manager has to read the number from that response, as the exception has the same text for
    // each status.
    static Ref<FaultDto> Answered(int32_t status) {
        const auto response = New<WebResponse>();
        response->StatusCode = status;
        return Failed(WebException("status", WebExceptionStatus::ProtocolError, nullptr, response));
    }
    // Makes a fault as the game server reports it: a code and a message, without an exception.
    static Ref<FaultDto> Refused(ErrorCode code, const char* message = "") {
        auto fault = New<FaultDto>(static_cast<int32_t>(code));
        fault->Message = message;
        return fault;
    }
    // The last argument names the buttons that the caller can handle. With all bits set nothing is
    // left over, so these calls report no unprocessed buttons.
    ErrorDialogResult Buttons(const Ref<FaultDto>& fault, ErrorSource source, bool forceRelogin = false) const {
        return manager.GetButtons(*fault, source, forceRelogin, ~ErrorDialogResult{});
    }

    ErrorManager& manager = AppModel::Errors();
};

// The kind depends on the type of the exception, its place in the chain, the HTTP status or the
// error code, so there is one case for each of these.
TEST_F(ErrorManagerTest, FindsTheKindOfAFault) {
    const auto kind = [&](const Ref<FaultDto>& fault) {
        return manager.GetMessage(*fault, ErrorSource::GameCommand)->ErrorMessageType;
    };
    EXPECT_EQ(kind(Failed(WebException("late", WebExceptionStatus::Timeout))), ErrorType::Connection);
    // A socket error counts as a connection problem even when another exception wraps it. A
    // wrapped WebException does not: the next case has the same timeout as the first one, but one
    // level deeper, and is Unknown.
    EXPECT_EQ(kind(Failed(Exception("over", ExceptionRef::Of(SocketException(SocketError::ConnectionReset))))),
              ErrorType::Connection);
    EXPECT_EQ(kind(Failed(Exception("over", ExceptionRef::Of(WebException("late", WebExceptionStatus::Timeout))))),
              ErrorType::Unknown);
    // Not every status from 500 up is a server error: 503 is one, but 502 is Unknown.
    EXPECT_EQ(kind(Answered(503)), ErrorType::Server);
    EXPECT_EQ(kind(Answered(502)), ErrorType::Unknown);
    EXPECT_EQ(kind(Refused(ErrorCode::Generic_InvalidClientVersion)), ErrorType::Specific);
    // A logic error found by the client itself arrives as an exception, and its code still decides
    // the kind.
    EXPECT_EQ(kind(Failed(ClientLogicException(ErrorCode::Generic_NotEnoughResources, "poor"))), ErrorType::Logic);
    // This code has no text in the table of the constructor.
    EXPECT_EQ(kind(Refused(ErrorCode::Skill_Disabled)), ErrorType::Unknown);
}

TEST_F(ErrorManagerTest, OffersTheButtonsOfEachStage) {
    const auto connection = Failed(WebException("late", WebExceptionStatus::Timeout));
    const auto server = Answered(500);
    const auto logic = Refused(ErrorCode::Generic_NotEnoughResources);
    const auto unknown = Refused(ErrorCode::Unknown);
    // Each row has the expected flags for the four kinds of faults at one source. The numbers are
    // sums of bits: 400 is 256 + 128 + 16, and 296 is 256 + 32 + 8. Bit 8 is Continue, as the
    // Billing check below the loop shows.
    const struct {
        ErrorSource source;
        int connection, server, logic, unknown;
    } table[] = {
        {ErrorSource::Bundles, 16, 272, 272, 272},  {ErrorSource::Auth, 144, 400, 400, 400},
        {ErrorSource::SignIn, 144, 400, 400, 400},  {ErrorSource::AutoRefresh, 32, 32, 8, 296},
        {ErrorSource::GameCommand, 40, 40, 8, 296}, {ErrorSource::Billing, 40, 40, 8, 264},
    };
    for (const auto& row : table) {
        // Names the source in the message of a failed check, since all rows share the same lines.
        SCOPED_TRACE(ToString(row.source).CStr());
        EXPECT_EQ(static_cast<int>(Buttons(connection, row.source)), row.connection);
        EXPECT_EQ(static_cast<int>(Buttons(server, row.source)), row.server);
        EXPECT_EQ(static_cast<int>(Buttons(logic, row.source)), row.logic);
        EXPECT_EQ(static_cast<int>(Buttons(unknown, row.source)), row.unknown);
        // A forced new login replaces the buttons of the table. Connection errors then offer
        // nothing but Relogin. Logic errors offer Support too, even in the rows where the table
        // has 8, which is Continue alone.
        EXPECT_EQ(Buttons(connection, row.source, true), Relogin);
        EXPECT_EQ(Buttons(logic, row.source, true), Support | Relogin);
    }
    // A ban has its own set of buttons, which differs from the 8 that another logic error gets
    // from a game command.
    EXPECT_EQ(Buttons(Refused(ErrorCode::UserIsBanned), ErrorSource::GameCommand), Support | LogOut | Retry);

    // The caller handles only Support here. The logic error brings Continue and the last argument
    // adds Ok. Both stay in the result although the caller can't process them, and the manager
    // logs an error that names them with the source and the code.
    EXPECT_EQ(manager.GetButtons(*logic, ErrorSource::Billing, false, Support, Ok), Continue | Ok);
    EXPECT_EQ(errors.back(), "Not processed buttons detected: Continue, Ok. ErrorSource - Billing. ErrorCode - 5");
}

TEST_F(ErrorManagerTest, TreatsAMissingNetworkOnItsOwn) {
    // The socket error is two levels deep, so the manager must follow the whole chain of inner
    // exceptions to find it.
    const auto fault = Failed(Exception(
        "outer",
        ExceptionRef::Of(Exception("inner", ExceptionRef::Of(SocketException(SocketError::NetworkUnreachable))))));
    // This fault needs the native popup, while a server that answers with status 500, at the end
    // of this test, does not.
    EXPECT_TRUE(manager.NeedNativePopup(*fault, ErrorSource::SignIn));
    EXPECT_EQ(Buttons(fault, ErrorSource::SignIn), Retry);
    // The client has undone the action, so the player can't try it again.
    EXPECT_EQ(manager.GetButtons(*fault, ErrorSource::GameCommand, false, Continue | Relogin), Continue);
    // The state changes the choice for the same fault: Retry becomes Relogin in the wizard. The
    // manager keeps the state until Clear, which brings Retry back.
    manager.SetState(ErrorManagerState::Wizard);
    EXPECT_EQ(Buttons(fault, ErrorSource::SignIn), Relogin);
    manager.Clear();
    EXPECT_EQ(Buttons(fault, ErrorSource::SignIn), Retry);
    // A missing network gives no technical report, so the text is null and not just empty.
    EXPECT_TRUE(manager.GetMessage(*fault, ErrorSource::SignIn)->ExceptionMessage.IsNull());
    EXPECT_FALSE(manager.NeedNativePopup(*Answered(500), ErrorSource::SignIn));
}

// The main message is for the player and the exception message is the technical report. Both come
// from the same GetMessage call.
TEST_F(ErrorManagerTest, SaysWhatHappened) {
    const auto text = [&](const Ref<FaultDto>& fault, ErrorSource source) {
        return manager.GetMessage(*fault, source)->MainMessage;
    };
    EXPECT_EQ(text(Refused(ErrorCode::Generic_NotEnoughResources), ErrorSource::GameCommand), "poor");
    // The same code takes its second line from entry -222 at Auth, but from entry -1000 at SignIn.
    // The first line is a heading for the step of the login that failed.
    EXPECT_EQ(text(Refused(ErrorCode::InAppPurchaseError), ErrorSource::Auth),
              "model-logic-errorManager-logicErrorDuringAuthentication\nrefused");
    EXPECT_EQ(text(Refused(ErrorCode::InAppPurchaseError), ErrorSource::SignIn),
              "model-logic-errorManager-logicErrorDuringSingIn\nshop");

    // The message of a ban is JSON: "r" is the reason and "d" the end in milliseconds since 1970.
    // The reason follows the heading after an empty line.
    const auto ban = [&](const char* json) { return text(Refused(ErrorCode::UserIsBanned, json), ErrorSource::Auth); };
    // A ban until 2100 has no visible end.
    EXPECT_EQ(ban(R"({"r":"spam","d":4102444800000})"), "model-logic-errorManager-accountBlocked\n\nspam");
    // 1800000000000 is in January 2027, so the text names the end. Only its beginning is compared,
    // as the rest is a formatted time.
    EXPECT_THAT(std::string(ban(R"({"d":1800000000000})")),
                testing::StartsWith("model-logic-errorManager-accountBlockedTill "));
    // A message that isn't JSON is no error here. The player gets the plain heading, and the text
    // of the server is left out.
    EXPECT_EQ(ban("You are banned"), "model-logic-errorManager-accountBlocked");
    EXPECT_EQ(text(Refused(ErrorCode::AnotherUserSessionIsActive, "Elsewhere"), ErrorSource::GameCommand),
              "model-logic-errorManager-otherDevice");

    const auto report = [&](const Ref<FaultDto>& fault) {
        return std::string(manager.GetMessage(*fault, ErrorSource::GameCommand)->ExceptionMessage);
    };
    // The report starts with the source and the number of the code, so it can be read without the
    // translated texts.
    EXPECT_THAT(report(Refused(ErrorCode::Skill_Disabled)), testing::StartsWith("[GameCommand] LogicCode:2510\n"));
    // The report has the message of the innermost exception, "inner", and not the one that wraps
    // it. The dots in the pattern stand for the digits of the current time.
    EXPECT_THAT(report(Failed(Exception("outer", ExceptionRef::Of(Exception("inner"))))),
                testing::MatchesRegex(R"(\[GameCommand\] inner
....-..-.. ..:..:.. UTC \(client\)
 -)"));
}

TEST_F(ErrorManagerTest, TellsHowManyArmiesMayMarch) {
    // The two entries of "lc" are the levels of technology 1098. At level 1, "a" allows 2 armies
    // and "c" allows 5 caravans.
    StaticData::SetCurrent(JsonMain::FromJsonStr<StaticData>(R"({"yd":{},"ku":{},"sot":[
        {"i":1098,"ci":{"lc":[{"u":{"a":2,"c":5}},{"u":{"a":3,"c":7}}]}}]})"),
                           {});
    // This replaces the whole table of the constructor. The manager puts the limit in place of
    // {0}.
    AppModel::StringResources().ErrorCodes = {{1508, "caravans: {0}"}, {1509, "armies: {0}"}};
    AppModel::ServerTime().SetUtcNow(DateTime(2026, 1, 1));
    AppModel::Settings().SetGameServer(New<GameServerSettings>("150", "en-US"));
    // Starts a session for a player who has technology 1098 at this level. The doubled braces are
    // literal ones for Format, and only {0} is filled in.
    const auto play = [](const char* level) {
        AppModel::InitUser(JsonMain::FromJsonStr<User>(Format(
                               R"({{"i":5,"g":{{"hd":{{"tl":[{{"t":1098,"h":{{}},"c":{{"l":{0}}}}}]}}}}}})", level)),
                           List<int64_t>::New());
    };
    const auto text = [&](ErrorCode code) {
        return manager.GetMessage(*Refused(code), ErrorSource::GameCommand)->MainMessage;
    };
    play("1");
    EXPECT_EQ(text(ErrorCode::Unit_CaravanMovingLimitReached), "caravans: 5");
    EXPECT_EQ(text(ErrorCode::Unit_AttackMovingLimitReached), "armies: 2");
    // The first session must end before the next player is set.
    AppModel::Stop();
    play("2");
    // Level 2 is the last one in the data, so the limit can't grow any more. The text is then
    // another one, without a number.
    EXPECT_EQ(text(ErrorCode::Unit_AttackMovingLimitReached),
              "model-logic-errorManager-attackMovingLimitReachedTechMaxLevel");
    AppModel::Stop();
    // The static data is global, so it is removed here and other tests start without it.
    StaticData::SetCurrent(nullptr, {});
}

}
}
