// Small requests and commands one after another to a server on this machine, against libcurl's own blocking call.
#include <benchmark/benchmark.h>
#include <curl/curl.h>

#include "core/MainThread.h"
#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"
#include "support/WebServer.h"
#include "system/System.h"
#include "system/Threads.h"
#include "system/WaitEvent.h"
#include "system/Web.h"

namespace vantrel {
namespace {

const std::string Answer = WebServer::Answer(std::string(300, 'x'), "200 OK", "Content-Type: text/html\r\n");
const String Body = std::string(500, 'x');

bool Serve(const WebServer::Request&, const WebServer::Connection& connection) { return connection.Send(Answer); }

/// Sends the next request when the last has ended, as a queue of commands does.
class Chain : public Object {
public:
    Chain(const String& url, int64_t count, bool fromPool) : _url(url), _left(count), _fromPool(fromPool) {}

    void Next() {
        const auto request = New<WebRequest>();
        request->Url = _url;
        request->Method = "POST";
        request->Body = Body;
        request->Headers.Add("server-method", "Touch");
        request->OnFinished = [this](const Ref<WebResponse>& response, const ExceptionRef&) {
            failed |= !response;
            if (--_left == 0) return ended.Set();
            if (!_fromPool) return Next();
            System::Threads().Run([this] { Next(); });
        };
        if (_fromPool)
            System::Web().SendHere(request);
        else
            System::Web().Send(request);
    }

    bool failed = false;
    WaitEvent ended;

private:
    const String _url;
    int64_t _left;
    const bool _fromPool;
};

void Fetch(benchmark::State& state, bool fromPool) {
    constexpr int64_t Count = 1000;
    const WebServer server(&Serve);
    while (state.KeepRunningBatch(Count)) {
        const auto chain = New<Chain>(server.Url("/segment.ashx"), Count, fromPool);
        chain->Next();
        chain->ended.Wait();
        if (chain->failed) state.SkipWithError("A request failed");
    }
}

class TouchCmd : public HttpCmdOf<TouchCmd, HttpRequest, HttpResponse> {
public:
    explicit TouchCmd(const String& url) {
        const auto request = New<HttpRequest>(url, "POST", "Touch");
        request->HttpHeaders.Add("server-method", "Touch");
        request->HttpBody = Body;
        SetRequest(request);
    }

protected:
    bool InitJsonOnOk() override { return Response()->HttpData.Size() == 300; }
    void OnOk() override {}
    void InitJsonOnError(const ExceptionRef&) override {}
};

/// Executes the next command when the last is over.
class CmdChain : public Object {
public:
    CmdChain(const String& url, int64_t count) : _url(url), _left(count) {}

    void Next() {
        New<TouchCmd>(_url)
            ->SwitchNotifierToSyncMode()
            ->IfOk([this] { ++succeeded; })
            ->IfOver([this] {
                if (--_left == 0) return ended.Set();
                Next();
            })
            ->Execute();
    }

    int64_t succeeded = 0;
    WaitEvent ended;

private:
    const String _url;
    int64_t _left;
};

void WebCommands(benchmark::State& state) {
    constexpr int64_t Count = 1000;
    MainThread::Reset();
    MainThread::InitOnMainThread();
    const WebServer server(&Serve);
    while (state.KeepRunningBatch(Count)) {
        const auto chain = New<CmdChain>(server.Url("/segment.ashx"), Count);
        chain->Next();
        chain->ended.Wait();
        if (chain->succeeded != Count) state.SkipWithError("A command failed");
    }
}
void WebSend(benchmark::State& state) { Fetch(state, false); }
/// As commands do, which prepare their request on a pool thread.
void WebSendFromPool(benchmark::State& state) { Fetch(state, true); }
void WebLibcurl(benchmark::State& state) {
    const WebServer server(&Serve);
    const auto url = server.Url("/segment.ashx");
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(), &curl_easy_cleanup);
    const std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers(
        curl_slist_append(nullptr, "server-method: Touch"), &curl_slist_free_all);
    std::string answer;
    const auto write = +[](char* data, size_t size, size_t count, void* to) {
        static_cast<std::string*>(to)->append(data, size * count);
        return size * count;
    };
    for (auto _ : state) {
        answer.clear();
        curl_easy_reset(curl.get());
        curl_easy_setopt(curl.get(), CURLOPT_URL, url.CStr());
        curl_easy_setopt(curl.get(), CURLOPT_POSTFIELDS, Body.CStr());
        curl_easy_setopt(curl.get(), CURLOPT_HTTPHEADER, headers.get());
        curl_easy_setopt(curl.get(), CURLOPT_WRITEFUNCTION, write);
        curl_easy_setopt(curl.get(), CURLOPT_WRITEDATA, &answer);
        if (curl_easy_perform(curl.get()) != CURLE_OK) state.SkipWithError("The request failed");
    }
}
BENCHMARK(WebCommands)->Unit(benchmark::kMicrosecond)->UseRealTime();
BENCHMARK(WebSend)->Unit(benchmark::kMicrosecond)->UseRealTime();
BENCHMARK(WebSendFromPool)->Unit(benchmark::kMicrosecond)->UseRealTime();
BENCHMARK(WebLibcurl)->Unit(benchmark::kMicrosecond)->UseRealTime();

}
}
