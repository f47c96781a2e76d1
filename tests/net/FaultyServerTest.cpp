#include <gtest/gtest.h>

#include <map>
#include <mutex>
#include <random>
#include <set>
#include <thread>

#include "core/CoreFixture.h"
#include "net/HttpCmdOf.h"
#include "net/HttpFailoverByGameServer.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"
#include "support/SteppedClock.h"
#include "support/WebServer.h"
#include "system/Compression.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel {
namespace {

/// A server that returns the body of the request, or fails. The request and its attempt determine the kind of failure.
class FaultyServer {
public:
    String Url() const { return _server.Url(); }
    /// Returns the number of requests that arrived twice although the client sent them once.
    int Doubled() const { return _doubled; }
    /// Returns the number of requests that are waiting for an answer but never get one.
    int Unanswered() const { return _unanswered; }

private:
    bool Serve(const WebServer::Request& request, const WebServer::Connection& connection) {
        const auto attempt = request.Header("request-id") + "/" + request.Header("retry-number");
        {
            const std::lock_guard lock(_mutex);
            if (!_seen.insert(attempt).second) ++_doubled;
        }
        const auto answer = WebServer::Answer(request.Body);
        const auto packed = Pack(request.Body);
        switch (std::hash<std::string>()(attempt) % 16) {
        case 0: return false;
        case 1: connection.Reset(); return false;
        case 2: connection.Send(answer.substr(0, answer.size() - 3)); return false;
        case 3: connection.Send("no answer at all\r\n\r\n"); return false;
        case 4:
            ++_unanswered;
            connection.AwaitClose();
            --_unanswered;
            return connection.Send(answer);
        case 5: return connection.Send(WebServer::Answer("busy", "503 Busy"));
        case 6: return connection.Send(WebServer::Answer("corrupt" + packed, "200 OK", "Content-Encoding: gzip\r\n"));
        case 7: return connection.Send(WebServer::Answer(packed, "200 OK", "Content-Encoding: gzip\r\n"));
        case 8:
            for (const char c : answer)
                if (!connection.Send({&c, 1})) return false;
            return true;
        default: return connection.Send(answer);
        }
    }

    std::mutex _mutex;
    std::set<std::string> _seen;
    int _doubled = 0;
    std::atomic<int> _unanswered = 0;
    const WebServer _server{[this](const auto& request, const auto& connection) { return Serve(request, connection); }};
};

/// A command that records its callbacks, and whether they ran on the main thread.
class NotingCmd : public HttpCmdOf<NotingCmd, HttpRequest, HttpResponse> {
public:
    NotingCmd(const String& url, const std::string& body, std::atomic<int>& left)
        : isOfMainThread(MainThread::IsCurrent()) {
        const auto request = New<HttpRequest>(url, "POST", "Noting");
        request->HttpBody = body;
        SetRequest(request);
        SetFailover(HttpFailover::ByGameServer());
        IfStarting([this] { Note('s'); });
        IfOk([this] { Note(Response()->HttpData == Request()->HttpBody ? 'o' : '!'); });
        IfError([this] { Note(Response()->Exception ? 'e' : '!'); });
        IfFinished([this] { Note('f'); });
        IfOver([this, &left] {
            Note('v');
            --left;
        });
    }

    const bool isOfMainThread;
    std::string told;

protected:
    bool InitJsonOnOk() override { return true; }
    void OnOk() override {}
    void InitJsonOnError(const ExceptionRef&) override {}

private:
    void Note(char event) {
        told += event;
        if (MainThread::IsCurrent() != isOfMainThread) told += '?';
    }
};

using FaultyServerTest = CoreFixture;

TEST_F(FaultyServerTest, EveryCommandEndsOnceAndOnItsThread) {
    constexpr int Count = 400, AtOnce = 20, ConnectionsPerServer = 10;
    const auto settings = New<FailoverSettings>();
    // On a busy machine, the simulated clock runs faster than the server.
    constexpr int Timeout = 80'000;
    settings->Timeouts = {Timeout, Timeout, Timeout};
    HttpFailoverByGameServer::Initialize(settings);
    const auto clock = New<SteppedClock>();
    const Using usingClock(clock);
    FaultyServer server;
    std::minstd_rand random(1);

    std::vector<Ref<NotingCmd>> cmds(Count);
    std::atomic<int> left = 0;
    for (int started = 0; started < Count || left > 0;) {
        while (started < Count && left < AtOnce) {
            ++left;
            const auto start = [&, &cmd = cmds[started], body = std::to_string(started),
                                isAborted = random() % 8 == 0] {
                cmd = New<NotingCmd>(server.Url(), body, left);
                cmd->Execute();
                if (isAborted) System::Threads().Run([cmd] { cmd->Abort(); });
            };
            if (started++ % 2)
                start();
            else
                System::Threads().Run(start);
        }
        Frame();
        // If all open connections wait for answers that never come, let them time out at once. Small steps would take
        // minutes on a busy machine.
        const bool areAllStuck = server.Unanswered() >= std::min<int>(left, ConnectionsPerServer);
        clock->AdvanceMilliseconds(areAllStuck ? Timeout : 1);
        std::this_thread::yield();
    }

    std::map<std::string, int> ends;
    for (const auto& cmd : cmds) ++ends[cmd->told];
    EXPECT_EQ(ends["sofv"] + ends["sefv"], Count) << testing::PrintToString(ends);
    EXPECT_GT(ends["sofv"], Count / 2);
    EXPECT_GT(ends["sefv"], 0);
    EXPECT_EQ(server.Doubled(), 0);
}

}
}
