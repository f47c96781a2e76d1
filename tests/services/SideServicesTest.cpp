/*
 * Runs commands for the services beside the game server: bundles, billing, logs, promotions,
 * tracking and the messenger. Small command classes supply an input and a result type. Most of
 * them send to a local web server that records the request and returns a prepared answer. A test
 * sets the answer and the status, runs a command, and then checks both the recorded request and
 * the result or fault. Some services get their address from global settings, which a test must
 * fill before it creates the command.
 */
#include "base/Register.h"
#include "core/EventSubscriber.h"
#include "core/GlobalEvents.h"
#include "core/MainThread.h"
#include "core/settings/BuildSettings.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/side/BillingCmd.h"
#include "services/side/LogCmd.h"
#include "services/side/LogServiceSettings.h"
#include "services/side/PromoCmd.h"
#include "services/side/TrackerCmd.h"
#include "session/messenger/ViberCmd.h"
#include "session/messenger/ViberConfig.h"
#include "support/GameServerFixture.h"
#include "support/WebServer.h"

namespace vantrel {
namespace {

// One result type serves all services here. It derives from ViberDto because the messenger needs a
// status in its answers, while the others just don't send one.
class Record : public ViberDto {
    VANTREL_OBJECT(Record)
    int32_t Count = 0;
};
// The JSON has short names, so {"n":7} sets Count to 7.
VANTREL_TYPE(Record, ViberDto,
    FIELD(Count, "n"))

class Manifest : public Object {
    VANTREL_OBJECT(Manifest)
    String Text;
};
VANTREL_TYPE(Manifest, Object,
    FIELD(Text, "m"))

using Input = Dictionary<String, String>;

class GetManifestCmd : public BundleServiceCmd<GetManifestCmd, Dictionary<String, int32_t>, Manifest> {
public:
    GetManifestCmd() : BundleServiceCmd("GetBundlesManifest", {{"a", 25}}) {}
};
class BillCmd : public BillingCmd<BillCmd, Input, Record> {
public:
    explicit BillCmd(const String& url) : BillingCmd(url, {{"sku", "gold"}}) {}
};
class SendLogsCmd : public LogCmd<SendLogsCmd, Input, Void> {
public:
    SendLogsCmd() : LogCmd("SendLogs", {{"i", "device"}}) {}
};
class GetPromoCmd : public PromoCmd<GetPromoCmd, Record> {
public:
    // The two values fill {0} and {1} in the address, in this order.
    explicit GetPromoCmd(const String& url) : PromoCmd(url, {"25", "[\"a&b\"]"}) {}
};
class CheckCmd : public TrackerCmd<CheckCmd, Record> {};
class ContactsCmd : public ViberCmd<ContactsCmd, Input, Record> {
public:
    ContactsCmd() : ViberCmd("get_contacts", {{"id", "5"}}) {}

    // Keeps its zero value unless OnError is called.
    ViberErrorCode failure = {};

protected:
    void OnError(ViberErrorCode errorCode) override { failure = errorCode; }
};

/// A test with a web server for the other services. It records the requests.
class SideServicesTest : public GameServerFixture {
protected:
    // Both configurations are single global instances, and tests write addresses into them.
    // Without the reset a later test would not see the exception for a missing address.
    ~SideServicesTest() override {
        ViberConfig::ResetInstance();
        BuildSettings::ResetInstance();
    }

    std::string answer = R"({"n":7})", status = "200 OK";
    WebServer::Request request;
    // The handler uses the three members above, so the server must be declared after them. It is
    // then destroyed first and can't answer with members that are already gone.
    const WebServer service{[this](const auto& received, const auto& connection) {
        request = received;
        return connection.Send(WebServer::Answer(answer, status));
    }};
};

TEST_F(SideServicesTest, BundleServiceTellsItsManifest) {
    const auto response = Run(New<GetManifestCmd>())->Response();
    ASSERT_FALSE(response->FaultDto) << response->FaultDto->ToString().View();
    EXPECT_TRUE(response->Dto->Text.Contains("base"));
}

TEST_F(SideServicesTest, BillingSendsJsonAndOpensAPopupForFaults) {
    const auto paid = Run(New<BillCmd>(service.Url("/pay")));
    EXPECT_EQ(paid->Response()->Dto->Count, 7);
    EXPECT_EQ(request.Header("content-type"), "application/json");
    EXPECT_EQ(request.Body, R"({"sku":"gold"})");

    int popups = 0, logins = 0;
    EventSubscriber subscriber;
    // The handler plays the part of the player: it counts the popup and presses a button at once.
    subscriber.SubscribeSync<GlobalEventHttpCmdError>("test", [&](const GlobalEventHttpCmdError& error) {
        ++popups;
        error.ResultProcessingAction(ErrorDialogResult::Relogin);  // The popup for failed connections has this button.
    });
    subscriber.SubscribeSync<GlobalEventRestartRequest>("test", [&](const auto&) { ++logins; });
    // The status is still 200, but a body that can't be parsed is a fault too.
    answer = "no JSON";
    EXPECT_TRUE(Run(New<BillCmd>(service.Url("/pay")))->Response()->FaultDto);
    EXPECT_EQ(popups, 1);
    // The button only queues the request for a restart. It arrives when the queues of the main
    // thread are dispatched, so this must come before the check.
    MainThread::TryDispatchEventQueuesOnMainThread(TimeSpan::FromSeconds(10));
    EXPECT_EQ(logins, 1);
    // The same fault without the popup leaves the count at 1.
    Run(New<BillCmd>(service.Url("/pay"))->DisableErrorPopup());
    EXPECT_EQ(popups, 1);

    status = "400 Bad Request";
    // A refusal is an "e" followed by JSON with the code and the message. "error page" also starts
    // with that letter but has no JSON, so its code is 0, as for an empty body.
    for (const auto& [refusal, code] : {std::pair(R"(e{"c":1301,"m":"Sold out"})", 1301), {"error page", 0}, {"", 0}}) {
        answer = refusal;
        EXPECT_EQ(Run(New<BillCmd>(service.Url("/pay")))->Response()->FaultDto->Code, code) << refusal;
    }
}

// The address of the log service is not part of the command. It comes from the settings, so these
// must be set first.
TEST_F(SideServicesTest, LogGoesWhereTheSignInTold) {
    const auto settings = New<LogServiceSettings>();
    settings->ServiceUrl = service.Url("/log");
    AppModel::Settings().SetLogService(settings);
    EXPECT_FALSE(Run(New<SendLogsCmd>())->Response()->FaultDto);
    EXPECT_EQ(request.Path, "/log");
    EXPECT_EQ(request.Header("client-ver"), "1");
    EXPECT_EQ(request.Header("server-method"), "SendLogs");
    EXPECT_EQ(request.Body, R"({"i":"device"})");

    // The status is 200 here, so the leading "e" alone marks the answer as a fault.
    answer = R"(e{"c":5,"m":"full"})";
    EXPECT_EQ(Run(New<SendLogsCmd>())->Response()->FaultDto->Code, 5);
}

TEST_F(SideServicesTest, AddressesKeepWhatTheyAreFilledWithInPlace) {
    // The values are encoded when they are put into the address. The & in the second one becomes
    // %26 and can't start another parameter.
    EXPECT_EQ(Run(New<GetPromoCmd>(service.Url("/promo?app={0}&ids={1}")))->Response()->Dto->Count, 7);
    EXPECT_EQ(request.Path, "/promo?app=25&ids=%5B%22a%26b%22%5D");

    // The address is needed when the command is created, so a missing one is reported there and
    // not when the command runs.
    EXPECT_THROW(New<CheckCmd>(), InvalidOperationException);
    BuildSettingsConfig::CurrentConfig()->TrackerUrlTest = service.Url("/track");
    auto check = New<CheckCmd>();
    // This value tries to look like another parameter. After encoding it stays inside "ifa", and
    // "t" remains 1. Aid doesn't appear in the address at all.
    check->Request()->Ifa = "a&t=2";
    check->Request()->Aid = "not sent";
    EXPECT_EQ(Run(check)->Response()->Dto->Count, 7);
    EXPECT_EQ(request.Path, "/track?&t=1&app=25&ifa=a%26t%3D2");
}

TEST_F(SideServicesTest, MessengerAnswersWithAStatus) {
    EXPECT_THROW(New<ContactsCmd>(), InvalidOperationException);
    // The name of the method is added right behind this address, so it ends with a slash.
    ViberConfig::Instance()->ViberApiUrl = service.Url("/api/");
    answer = R"({"status":0,"n":7})";
    const auto contacts = Run(New<ContactsCmd>());
    EXPECT_EQ(request.Path, "/api/get_contacts");
    EXPECT_EQ(contacts->Response()->Dto->Count, 7);
    EXPECT_EQ(contacts->failure, ViberErrorCode::Success);

    // The messenger reports its errors in the body of a normal answer. Status 4 becomes
    // NotRegistered and reaches the command through OnError.
    answer = R"({"status":4})";
    EXPECT_EQ(Run(New<ContactsCmd>())->failure, ViberErrorCode::NotRegistered);
}

}
}
