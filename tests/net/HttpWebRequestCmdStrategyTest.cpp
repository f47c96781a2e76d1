/*
 * Follows a command from Execute to its end over the held web: what is sent, when an attempt times
 * out or is retried, and how answers, aborts and the cache end it. The fixture's Execute also runs
 * the queued work, so the request is waiting in `web->sent` when it returns. The test then moves
 * the clock and calls Answer or Fail. A timeout or an abort just marks a request that was sent;
 * the command goes on when Fail delivers the cancellation.
 */
#include "net/ClientLogicException.h"
#include "net/CmdFixture.h"
#include "net/HttpCache.h"
#include "net/HttpFailover.h"
#include "net/HttpGetCmd.h"
#include "net/HttpWebRequestCmdStrategy.h"
#include "support/TestFolder.h"
#include "system/Compression.h"

namespace vantrel {
namespace {

// Records the reported events in order. The list holds one timeout per attempt, so {1000, 2000,
// 3000} allows 2 retries.
class CountingFailover : public Implements<Object, IHttpFailover> {
public:
    explicit CountingFailover(List<int32_t> timeouts) : _timeouts(std::move(timeouts)) {}
    bool ReadTimeoutExtending() const override { return false; }
    int32_t Retries() const override { return _timeouts.Count() - 1; }
    List<int32_t> Timeouts() const override { return _timeouts; }
    int32_t RetryPause() const override { return pause; }
    // Gives a new id on each call, so a test notices if a retry asks for another one.
    String GetNextRequestId() override { return "id" + std::to_string(++_id); }
    void OnRetrySent() override { events += "sent "; }
    void OnTimeout() override { events += "timeout "; }
    void OnTimeoutOnRead() override { events += "on-read "; }
    void OnExtendedTimeoutReadDone() override {}
    void OnRequestResultNotFound() override { events += "lost "; }
    void OnRequestResultRestored() override { events += "restored "; }
    std::string events;
    int32_t pause = 0;

private:
    const List<int32_t> _timeouts;
    int _id = 0;
};

class TransportTest : public CmdFixture {
protected:
    Ref<StepsCmd> Execute(const Ref<IHttpFailover>& failover = HttpFailover::Disabled()) {
        const auto cmd = New<StepsCmd>();
        cmd->SetFailover(failover);
        cmd->Execute();
        // Runs the queued work on this thread, which sends the request.
        threads->RunAll();
        return cmd;
    }
    static WebHeaders Headers(const char* name, const char* value) {
        WebHeaders headers;
        headers.Add(name, value);
        return headers;
    }
};

TEST_F(TransportTest, SendsWhatTheRequestTells) {
    const auto cmd = New<StepsCmd>();
    cmd->Request()->HttpHeaders.Add("server-method", "Touch");
    cmd->Request()->HttpBody = "body";
    cmd->Execute();
    EXPECT_TRUE(web->sent.empty());  // The request isn't sent on the caller's thread.
    threads->RunAll();
    const auto& request = *web->sent.at(0);
    EXPECT_EQ(request.Url, "http://game/");
    EXPECT_EQ(request.Method, "POST");
    EXPECT_EQ(request.Body, "body");
    std::string headers;
    for (const auto& header : request.Headers.All())
        headers += std::string(header.Name) + ": " + std::string(request.Headers.Get(header.Name)) + "\n";
    // The test sets just server-method; the other three headers are added on the way to the web.
    EXPECT_EQ(headers, "server-method: Touch\nContent-Type: text/html\nAccept: */*\nAccept-Encoding: gzip\n");
    web->Answer(200);
}

TEST_F(TransportTest, RetriesConnectionFailuresUnderOneId) {
    const auto failover = New<CountingFailover>(List<int32_t>{1000, 2000, 3000});
    const auto cmd = Execute(failover);
    const auto heads = [&] {
        const auto& headers = web->sent.back()->Headers;
        return std::string(headers.Get("request-id")) + "/" + std::string(headers.Get("retry-number").ViewOrEmpty());
    };
    // The first attempt carries no retry-number, hence the empty part after the slash.
    EXPECT_EQ(heads(), "id1/");
    clock->AdvanceMilliseconds(999);
    EXPECT_FALSE(web->sent.back()->Aborted);
    // Bytes have arrived before the timeout at 1000 ms, so it is also reported as on-read.
    web->sent.back()->BytesReceived = 1;
    clock->AdvanceMilliseconds(1);
    EXPECT_TRUE(web->sent.back()->Aborted);
    EXPECT_TRUE(cmd->ExplicitlyAbortedWithRetry());
    web->Fail(WebExceptionStatus::RequestCancelled);

    EXPECT_EQ(heads(), "id1/1");
    // The abort by the timeout belonged to the first attempt. The retry clears it, or the command
    // would look aborted while it is still running.
    EXPECT_TRUE(cmd->IsStartedAndNotAborted());
    EXPECT_FALSE(cmd->ExplicitlyAbortedWithRetry());
    // The second attempt has its own timeout of 2000 ms, counted from its own start.
    clock->AdvanceMilliseconds(1999);
    EXPECT_FALSE(web->sent.back()->Aborted);
    clock->AdvanceMilliseconds(1);
    web->Fail(WebExceptionStatus::RequestCancelled);

    EXPECT_EQ(heads(), "id1/2");
    // A retry doesn't repeat OnStarting.
    EXPECT_EQ(cmd->steps, "starting ");
    web->Answer(200, "{}");
    EXPECT_EQ(cmd->steps, "starting read ok finished ");
    // Two attempts timed out and two retries went out, yet each event is reported once for the
    // command.
    EXPECT_EQ(failover->events, "timeout on-read sent restored ");
    EXPECT_EQ(web->sent.size(), 3u);
}

TEST_F(TransportTest, WaitsBeforeARetryUntilTheConnectionMayBeBack) {
    const auto failover = New<CountingFailover>(List<int32_t>{1000, 5000, 5000});
    failover->pause = 2000;
    const auto cmd = Execute(failover);
    clock->AdvanceMilliseconds(1000);
    web->Fail(WebExceptionStatus::RequestCancelled);
    EXPECT_EQ(web->sent.size(), 2u);  // There is no pause after a timeout.
    web->Fail(WebExceptionStatus::ConnectFailure);
    // A failed connection does start the pause: at 1999 ms there are still 2 requests, at 2000 ms
    // the third goes out.
    clock->AdvanceMilliseconds(1999);
    EXPECT_EQ(web->sent.size(), 2u);
    clock->AdvanceMilliseconds(1);
    EXPECT_EQ(web->sent.size(), 3u);
    web->Answer(200);
    EXPECT_EQ(cmd->steps, "starting read ok finished ");

    const auto aborted = Execute(failover);
    web->Fail(WebExceptionStatus::ConnectFailure);
    aborted->Abort();
    // No request is open during the pause, so no Fail is needed. Moving the clock by 0 is enough
    // for the command to end.
    clock->AdvanceMilliseconds(0);
    EXPECT_EQ(aborted->steps, "starting fault error finished ");
    clock->AdvanceMilliseconds(9000);
    // Three requests of the first command and one of the aborted one. The 9000 ms are well past
    // the pause, so the abort has also cancelled the retry.
    EXPECT_EQ(web->sent.size(), 4u);
}

TEST_F(TransportTest, GivesUpWhereARetryCannotHelp) {
    struct Case {
        std::function<void(HeldWeb&)> End;
        // The number of attempts expected, and so also how often End is called.
        size_t Sent;
        // Stays 0 without a usable answer, even if a status of 200 came with a body that can't be
        // unpacked.
        int32_t Code = 0;
    };
    const auto packed = Headers("Content-Encoding", "gzip");
    // A failed connection and a broken gzip body use up all 3 attempts. A trust failure, an error
    // status and an unknown encoding end the command after the first.
    for (const auto& [end, sent, code] : std::vector<Case>{
             {[](auto& web) { web.Fail(WebExceptionStatus::ConnectFailure); }, 3},
             {[](auto& web) { web.Fail(WebExceptionStatus::TrustFailure); }, 1},
             {[](auto& web) { web.Answer(500); }, 1, 500},
             {[&](auto& web) { web.Answer(200, "no gzip", packed); }, 3},
             {[&](auto& web) { web.Answer(200, Pack("cut off").substr(0, 15), packed); }, 3},
             {[&](auto& web) { web.Answer(200, "", TransportTest::Headers("Content-Encoding", "br")); }, 1},
         }) {
        web->sent.clear();
        const auto cmd = Execute(New<CountingFailover>(List<int32_t>{1000, 1000, 1000}));
        // Answer and Fail take the newest request, and the pause is 0, so each call ends one
        // attempt and meets the retry that the call before it caused.
        for (size_t i = 0; i < sent; ++i) end(*web);
        EXPECT_EQ(web->sent.size(), sent);
        EXPECT_EQ(cmd->steps, "starting fault error finished ");
        EXPECT_EQ(cmd->Response()->HttpCode, code);
        EXPECT_TRUE(cmd->Response()->Exception);
    }
}

TEST_F(TransportTest, AnAbortIsTheEndInEveryState) {
    const auto failover = New<CountingFailover>(List<int32_t>{1000, 1000, 1000});
    const auto abortBefore = New<StepsCmd>();
    abortBefore->Abort();
    // An abort before Execute leaves no mark on the command.
    EXPECT_FALSE(abortBefore->ExplicitlyAborted());

    // The command still waits for a thread, so nothing is sent.
    const auto queued = New<StepsCmd>();
    queued->SetFailover(failover);
    queued->Execute();
    queued->Abort();
    threads->RunAll();
    EXPECT_EQ(queued->steps, "starting fault error finished ");
    EXPECT_TRUE(web->sent.empty());

    // The request has been sent.
    const auto sent = Execute(failover);
    sent->Abort();
    EXPECT_TRUE(web->sent.back()->Aborted);
    // The command ends with this failure. Retries are left, but the abort rules them out.
    web->Fail(WebExceptionStatus::RequestCancelled);
    EXPECT_EQ(sent->steps, "starting fault error finished ");

    // The request has timed out, and the next attempt hasn't started.
    const auto timedOut = Execute(failover);
    clock->AdvanceMilliseconds(1000);
    // The timeout has already aborted the request with a retry to follow. The explicit abort takes
    // precedence, so the cancellation ends the command instead of starting the next attempt.
    timedOut->Abort();
    EXPECT_TRUE(timedOut->ExplicitlyAborted());
    web->Fail(WebExceptionStatus::RequestCancelled);
    EXPECT_EQ(timedOut->steps, "starting fault error finished ");
    // One request of `sent` and one of `timedOut`: neither was retried.
    EXPECT_EQ(web->sent.size(), 2u);
    EXPECT_TRUE(errors.empty());
}

TEST_F(TransportTest, ATimeoutThatComesLateHitsNobody) {
    const auto cmd = Execute(New<CountingFailover>(List<int32_t>{1000, 5000, 5000}));
    web->Fail(WebExceptionStatus::ConnectionClosed);
    // The first attempt failed at 0 ms, so its timeout at 1000 ms must not hit the second, which
    // has 5000 ms of its own.
    clock->AdvanceMilliseconds(4999);
    EXPECT_FALSE(web->sent.back()->Aborted);
    web->Answer(200);
    // Goes past the timeout of the second attempt, which has been answered and must not be aborted
    // any more.
    clock->AdvanceMilliseconds(5000);
    EXPECT_FALSE(web->sent.back()->Aborted);
    EXPECT_EQ(cmd->steps, "starting read ok finished ");
}

TEST_F(TransportTest, ReadsTheAnswer) {
    // The charset ends at the next semicolon and loses its spaces: "utf-16 ;x" gives "utf-16".
    auto headers = Headers("Content-Type", "text/html; charset=utf-16 ;x");
    headers.Add("Content-Encoding", "gzip");
    auto cmd = Execute();
    web->Answer(200, Pack("body"), headers);
    const auto& response = *cmd->Response();
    EXPECT_EQ(response.HttpCode, 200);
    EXPECT_EQ(response.HttpData, "body");
    EXPECT_EQ(response.HttpContentType, "text/html");
    EXPECT_EQ(response.HttpCharset, "utf-16");

    cmd = Execute();
    // The headers still name gzip, but an empty body with status 204 isn't a broken one: the
    // command ends well and HttpData is null.
    web->Answer(204, "", headers);
    EXPECT_EQ(cmd->Response()->HttpCode, 204);
    EXPECT_TRUE(cmd->Response()->HttpData.IsNull());
    EXPECT_EQ(cmd->steps, "starting read ok finished ");
}

TEST_F(TransportTest, RefusesWhatCannotBeExecuted) {
    const auto cmd = Execute();
    EXPECT_THROW(cmd->Execute(), InvalidOperationException);
    EXPECT_THROW(cmd->SetFailover(HttpFailover::Disabled()), InvalidOperationException);
    web->Answer(200);
    EXPECT_THROW(cmd->Execute(), InvalidOperationException);
    // The refused calls have left no trace in the steps.
    EXPECT_EQ(cmd->steps, "starting read ok finished ");

    const auto nowhere = New<StepsCmd>(nullptr);
    // Execute doesn't throw for a null URL; the error arrives in the response.
    nowhere->Execute();
    threads->RunAll();
    EXPECT_EQ(nowhere->Response()->Exception->Message(), "Url must be set");
}

TEST_F(TransportTest, AnswersFromTheCache) {
    const TestFolder folder;
    HttpCache::Clear();
    // If the cache has no answer, the request is left in `web->sent`, and the caller has to answer
    // it.
    const auto fetch = [&] {
        const auto cmd = New<HttpGetCmd>("http://game/cached");
        cmd->SetUseHttpCache(true);
        cmd->Execute();
        threads->RunAll();
        return cmd;
    };
    fetch();
    web->Answer(200, "body", Headers("Content-Type", "image/png"));
    auto cmd = fetch();
    // Still 1, so the second fetch was served from the cache, content type included.
    EXPECT_EQ(web->sent.size(), 1u);
    EXPECT_EQ(cmd->Response()->HttpData, "body");
    EXPECT_EQ(cmd->Response()->HttpContentType, "image/png");

    // The cache still knows the entry after its file is gone. The next fetch fails instead of
    // asking the server, until Clear removes the entry.
    HttpCache::Get("http://game/cached")->Delete();
    cmd = fetch();
    EXPECT_EQ(cmd->Response()->Exception->Message(), "Cached file was not found");
    HttpCache::Clear();
    fetch();
    EXPECT_EQ(web->sent.size(), 2u);
    web->Answer(200);
    HttpCache::Clear();
    EXPECT_EQ(folder.Files->FilesIn(folder.Files->CacheFolder()).Count(), 0);
}

}
}
