/*
 * Sends one command to a running WebServer, without the held threads and web of CmdFixture, and
 * checks the order of its callbacks.
 */
#include "net/HttpCmdOf.h"

#include "core/MainThread.h"
#include "net/HttpFailover.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"
#include "support/WebServer.h"
#include "system/WaitEvent.h"

namespace vantrel {
namespace {

class PostCmd : public HttpCmdOf<PostCmd, HttpRequest, HttpResponse> {
public:
    PostCmd(const String& url, const String& body) {
        auto request = New<HttpRequest>(url, "POST", "Post");
        request->HttpBody = body;
        SetRequest(request);
    }

    std::string steps;

protected:
    bool InitJsonOnOk() override { return true; }
    void OnOk() override { steps += "ok "; }
    void InitJsonOnError(const ExceptionRef& e) override { steps += "failed "; }
    void OnError() override { steps += "error "; }
};

class HttpCmdTest : public testing::Test {
protected:
    HttpCmdTest() { MainThread::InitOnMainThread(); }
    ~HttpCmdTest() override { MainThread::Reset(); }
};

TEST_F(HttpCmdTest, SendsARequestAndTellsOfIt) {
    const WebServer server([](const auto& request, const auto& connection) {
        return connection.Send(WebServer::Answer(request.Body));
    });
    // The test thread blocks on this and runs no frames. The callbacks therefore need sync mode:
    // if they were queued for the main thread, Wait would never return.
    WaitEvent over;
    std::string steps;
    New<PostCmd>(server.Url(), "body")
        ->IfStarting([&] { steps += "starting "; })
        ->SwitchNotifierToSyncMode()
        ->IfOk([&](const Ref<PostCmd>& cmd) { steps += cmd->steps + cmd->Response()->HttpData.CStr(); })
        ->IfError([&](const auto& cmd) { steps += cmd->Response()->Exception->ToString().CStr(); })
        ->IfFinished([&] { steps += " finished "; })
        ->IfOver([&] { steps += "over"; over.Set(); })
        ->Execute();
    // The callbacks capture `steps` and `over` by reference, so the test must not leave before the
    // last one has run.
    over.Wait();
    // "ok " comes from OnOk through the command's own `steps`, "body" from the echoed request.
    EXPECT_EQ(steps, "starting ok body finished over");
}

}
}
