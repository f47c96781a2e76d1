/*
 * Checks the failover policy that follows FailoverSettings and counts events for a report. Its
 * state is shared, so it carries over from one test to the next.
 */
#include "json/JsonMain.h"
#include "net/HttpFailoverByGameServer.h"

namespace vantrel {
namespace {

TEST(HttpFailover, FollowsTheGameServer) {
    auto& policy = *HttpFailover::ByGameServer();
    HttpFailoverByGameServer::Initialize(
        JsonMain::FromJsonStr<FailoverSettings>(R"({"e":true,"t":[1000,2000,3000],"p":500})"));
    // Null leaves the earlier settings in force.
    HttpFailoverByGameServer::Initialize(nullptr);
    // Three timeouts mean a first attempt and 2 retries.
    EXPECT_EQ(policy.Retries(), 2);
    EXPECT_EQ(policy.Timeouts()[2], 3000);
    EXPECT_EQ(policy.RetryPause(), 500);
    EXPECT_TRUE(policy.ReadTimeoutExtending());
    EXPECT_NE(policy.GetNextRequestId(), policy.GetNextRequestId());
}

TEST(HttpFailover, ReportsWhatIsNew) {
    auto& policy = *HttpFailover::ByGameServer();
    const auto report = [] {
        Ref<FailoverStatisticsDto> statistics;
        HttpFailoverByGameServer::AutorefreshStarting(statistics);
        return JsonMain::ToJsonStr(statistics);
    };
    // Drops what earlier tests have counted, since a report resets the counts.
    report();
    EXPECT_EQ(report(), "null");
    policy.OnRetrySent();
    policy.OnTimeout();
    policy.OnTimeout();
    // Counts of zero are left out.
    EXPECT_EQ(report(), R"({"n":1,"t":2})");
    policy.OnRequestResultRestored();
    EXPECT_EQ(report(), R"({"d":1})");
    EXPECT_EQ(report(), "null");
}

}
}
