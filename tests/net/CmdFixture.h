/*
 * Lets a test drive a command step by step: its work waits in `threads` until RunAll, its request
 * then lands in HeldWeb, and Answer or Fail ends that request on the calling thread. StepsCmd
 * notes in `steps` which of its hooks ran, and its flags choose the way it takes. Execute the
 * command and run the threads before answering, since Answer and Fail need a request in `sent`.
 */
#pragma once

#include "core/CoreFixture.h"
#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"
#include "support/HeldThreads.h"
#include "support/SteppedClock.h"
#include "system/System.h"
#include "system/Web.h"
#include "system/WebException.h"

namespace vantrel {

/// Replaces the web. Keeps the requests until the test answers them on its own thread.
class HeldWeb : public Implements<Object, IWeb> {
public:
    void Send(const Ref<WebRequest>& request) override { sent.push_back(request); }
    void SendHere(const Ref<WebRequest>& request) override { sent.push_back(request); }
    // Just marks the request. OnFinished waits until the test calls Fail, so a test can look at
    // the time between an abort and its end.
    void Abort(const Ref<WebRequest>& request) override { request->Aborted = true; }

    // Ends the newest request and leaves it in `sent`. A status of 399 reaches OnFinished as a
    // response, 400 as a ProtocolError that carries the response.
    void Answer(int32_t status, std::string body = "", const WebHeaders& headers = {}) {
        const auto response = New<WebResponse>();
        response->StatusCode = status;
        response->Headers = headers;
        response->Body = std::move(body);
        // A copy of the Ref, because OnFinished may push a retry into `sent` and move its
        // elements.
        const auto request = sent.back();
        request->OnSending.SafeInvoke();
        if (status < 400)
            request->OnFinished(response, nullptr);
        else
            Fail(WebException("The server answered with an error", WebExceptionStatus::ProtocolError, nullptr,
                              response));
    }
    template <class E>
    void Fail(E exception) {
        const auto request = sent.back();
        request->OnFinished(nullptr, ExceptionRef::Of(std::move(exception)));
    }
    void Fail(WebExceptionStatus status) { Fail(WebException("failed", status)); }

    std::vector<Ref<WebRequest>> sent;
};

/// A command that records its steps in `steps`. It throws in the step that `throwsIn` names.
class StepsCmd : public HttpCmdOf<StepsCmd, HttpRequest, HttpResponse> {
public:
    explicit StepsCmd(const String& url = "http://game/") { SetRequest(New<HttpRequest>(url, "POST", "Steps")); }

    std::string steps;
    std::string throwsIn;
    bool isDoneOnStarting = false;
    bool isFault = false;
    bool isCurrentSession = true;

    bool IsCurrentSession() const override { return isCurrentSession; }
    using HttpCmd::OnOver;
    using NotifyingCmd::Notifier;

    /// Adds callbacks that record their names in capital letters.
    Ref<StepsCmd> Noting() {
        return IfStarting([this] { steps += "STARTING "; })
            ->IfOk([this] { steps += "OK "; })
            ->IfError([this] { steps += "ERROR "; })
            ->IfFinished([this] { steps += "FINISHED "; })
            ->IfOver([this] { steps += "OVER"; });
    }

protected:
    // The comma operator records the step, or throws, before the flag is returned.
    bool OnStarting() override { return Step("starting"), isDoneOnStarting; }
    bool InitJsonOnOk() override { return Step("read"), !isFault; }
    void OnOk() override { Step("ok"); }
    void InitJsonOnError(const ExceptionRef& e) override { Step("fault"); }
    void OnError() override { Step("error"); }
    void OnFinished() override { Step("finished"); }

private:
    void Step(const std::string& name) {
        steps += name + ' ';
        // Comes after the recording, so a step that throws still shows in `steps`.
        if (name == throwsIn) throw InvalidOperationException("from " + name);
    }
};

/// A test that controls the clock, the thread pool and the web.
class CmdFixture : public CoreFixture {
protected:
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Ref<HeldThreads> threads = New<HeldThreads>();
    const Ref<HeldWeb> web = New<HeldWeb>();

private:
    // Members are destroyed in reverse order, so these go before the objects they were given.
    const Using<IClock> _usingClock{clock};
    const Using<IThreads> _usingThreads{threads};
    const Using<IWeb> _usingWeb{web};
};

}
