// Small requests one after another to a server on this machine, against libcurl's own blocking call.
#include <benchmark/benchmark.h>
#include <curl/curl.h>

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

template <class Send>
void Fetch(benchmark::State& state, Send send) {
    const WebServer server(&Serve);
    const auto url = server.Url("/segment.ashx");
    for (auto _ : state) {
        WaitEvent ended;
        bool failed = false;
        const auto request = New<WebRequest>();
        request->Url = url;
        request->Method = "POST";
        request->Body = Body;
        request->Headers.Add("server-method", "Touch");
        request->OnFinished = [&](const Ref<WebResponse>& response, const ExceptionRef&) {
            failed = !response;
            ended.Set();
        };
        send(request);
        ended.Wait();
        if (failed) state.SkipWithError("The request failed");
    }
}

void WebSend(benchmark::State& state) {
    Fetch(state, [](const Ref<WebRequest>& request) { System::Web().Send(request); });
}
/// As commands do, which prepare their request on a pool thread.
void WebSendFromPool(benchmark::State& state) {
    Fetch(state, [](const Ref<WebRequest>& request) {
        System::Threads().Run([request] { System::Web().SendHere(request); });
    });
}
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
BENCHMARK(WebSend)->Unit(benchmark::kMicrosecond)->UseRealTime();
BENCHMARK(WebSendFromPool)->Unit(benchmark::kMicrosecond)->UseRealTime();
BENCHMARK(WebLibcurl)->Unit(benchmark::kMicrosecond)->UseRealTime();

}
}
