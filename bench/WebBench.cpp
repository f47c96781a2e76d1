// Sends small requests and commands one after another to a server on this machine. Compares this to a blocking call of
// libcurl.
#include <benchmark/benchmark.h>
#include <curl/curl.h>

#include "core/MainThread.h"
#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"
#include "support/WebServer.h"
#include "system/Clock.h"
#include "system/System.h"
#include "system/Threads.h"
#include "system/WaitEvent.h"
#include "system/Web.h"

namespace vantrel {
namespace {

// `TouchCmd::InitJsonOnOk` compares the size of the received body with these 300 characters, so
// both numbers must change together.
const std::string Answer = WebServer::Answer(std::string(300, 'x'), "200 OK", "Content-Type: text/html\r\n");
const String Body = std::string(500, 'x');

bool Serve(const WebServer::Request&, const WebServer::Connection& connection) { return connection.Send(Answer); }

/// Sends each request when the previous one has finished, like a queue of commands.
class Chain : public Object {
public:
    Chain(const String& url, int64_t count, bool fromPool) : _url(url), _left(count), _fromPool(fromPool) {}

    // The callback counts a request and then calls this method again, so a chain has only one
    // request under way at a time. `count` must be at least 1: with 0, the first answer would
    // bring `_left` to -1, and `ended` would never be set.
    void Next() {
        const auto request = New<WebRequest>();
        request->Url = _url;
        request->Method = "POST";
        request->Body = Body;
        request->Headers.Add("server-method", "Touch");
        // The callback holds only a plain pointer to the chain. `Fetch()` therefore keeps its
        // reference until `ended` is set.
        request->OnFinished = [this](const Ref<WebResponse>& response, const ExceptionRef&) {
            // A failed request doesn't break the chain. It is counted like the others, so that
            // `ended` is still set and `Fetch()` can report the failure.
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
    // A whole chain counts as 1,000 iterations, so the reported time is that of one request: 50 ms
    // for a chain are shown as 50 microseconds.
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

/// Executes each command when the previous one has finished.
class CmdChain : public Object {
public:
    CmdChain(const String& url, int64_t count) : _url(url), _left(count) {}

    void Next() {
        // The callbacks must not depend on the main thread's queues. In `WebCommands`, the main
        // thread is the one that blocks in `SendCommands()`, so it dispatches nothing until the
        // chain has ended.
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

void SendCommands(const String& url, int64_t count) {
    const auto chain = New<CmdChain>(url, count);
    chain->Next();
    chain->ended.Wait();
    // A command that hasn't run its `IfOk` callback is missing here: 999 of 1,000 are enough to
    // throw.
    if (chain->succeeded != count) throw InvalidOperationException("A command failed");
}

/// Sends equal requests with a blocking call of libcurl on this thread.
class PlainCurl {
public:
    explicit PlainCurl(const String& url) : _url(url) {}

    void Send(int64_t count) {
        for (int64_t i = 0; i < count; ++i) {
            _answer.clear();
            // Clears the options of the previous request but keeps the open connection, so the
            // next request can use it again. All options must therefore be set anew in each round.
            curl_easy_reset(_curl.get());
            curl_easy_setopt(_curl.get(), CURLOPT_URL, _url.CStr());
            // This option also turns the request into a POST. libcurl doesn't copy the text, so it
            // must exist until the transfer is over.
            curl_easy_setopt(_curl.get(), CURLOPT_POSTFIELDS, Body.CStr());
            curl_easy_setopt(_curl.get(), CURLOPT_HTTPHEADER, _headers.get());
            // The plus sign turns the lambda into a plain function pointer, because a variadic
            // function such as `curl_easy_setopt` can't do this conversion. Returning a smaller
            // number than was received would abort the transfer.
            curl_easy_setopt(
                _curl.get(), CURLOPT_WRITEFUNCTION, +[](char* data, size_t size, size_t parts, void* to) {
                    static_cast<std::string*>(to)->append(data, size * parts);
                    return size * parts;
                });
            curl_easy_setopt(_curl.get(), CURLOPT_WRITEDATA, &_answer);
            // Notices failures of the transfer only. An answer with an HTTP error status also
            // gives `CURLE_OK`.
            if (curl_easy_perform(_curl.get()) != CURLE_OK) throw InvalidOperationException("A request failed");
        }
    }

private:
    static curl_slist* MakeHeaders() {
        // Appending to null creates the list. "Expect:" has no value, which tells libcurl to leave
        // out this header where it would otherwise add it.
        curl_slist* headers = nullptr;
        for (const char* header :
             {"server-method: Touch", "Content-Type: text/html", "Accept: */*", "Accept-Encoding: gzip", "Expect:"})
            headers = curl_slist_append(headers, header);
        return headers;
    }

    const String _url;
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> _curl{curl_easy_init(), &curl_easy_cleanup};
    const std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> _headers{MakeHeaders(), &curl_slist_free_all};
    std::string _answer;
};

/// Executes 1,000 commands in each round, then sends 1,000 requests with libcurl. Both therefore run under equal
/// conditions. `to_libcurl` says how many times longer the commands took (median).
void WebCommands(benchmark::State& state) {
    constexpr int64_t Count = 1000;
    MainThread::Reset();
    MainThread::InitOnMainThread();
    const WebServer server(&Serve);
    const auto url = server.Url("/segment.ashx");
    PlainCurl curl(url);
    std::vector<double> ratios;
    while (state.KeepRunningBatch(Count)) {
        const auto start = System::Clock().Elapsed();
        SendCommands(url, Count);
        const auto middle = System::Clock().Elapsed();
        // The requests of libcurl count only for the ratio. The reported time is that of the
        // commands alone.
        state.PauseTiming();
        curl.Send(Count);
        const auto end = System::Clock().Elapsed();
        // If the commands take 0.3 seconds and libcurl takes 0.2, the ratio is 1.5.
        ratios.push_back((middle - start).TotalSeconds() / (end - middle).TotalSeconds());
        state.ResumeTiming();
    }
    // Sorts only as far as the median needs. For an even count, this is the upper of the two
    // middle values: of 4 ratios, the third smallest.
    std::ranges::nth_element(ratios, ratios.begin() + static_cast<ptrdiff_t>(ratios.size() / 2));
    state.counters["to_libcurl"] = ratios[ratios.size() / 2];
}
void WebSend(benchmark::State& state) { Fetch(state, false); }
/// Sends each request from a pool thread, as commands do.
void WebSendFromPool(benchmark::State& state) { Fetch(state, true); }
void WebLibcurl(benchmark::State& state) {
    const WebServer server(&Serve);
    PlainCurl curl(server.Url("/segment.ashx"));
    for (auto _ : state) curl.Send(1);
}
// Real time is needed because this thread mostly waits while other threads work. Its own CPU time
// would leave out most of what a command costs.
BENCHMARK(WebCommands)->Unit(benchmark::kMicrosecond)->UseRealTime()->MinTime(1);
BENCHMARK(WebSend)->Unit(benchmark::kMicrosecond)->UseRealTime();
BENCHMARK(WebSendFromPool)->Unit(benchmark::kMicrosecond)->UseRealTime();
BENCHMARK(WebLibcurl)->Unit(benchmark::kMicrosecond)->UseRealTime();

}
}
