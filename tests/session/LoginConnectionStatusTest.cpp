/*
 * Checks when failures make the login pause. Answers and downloads are counted apart, so a good
 * answer doesn't wipe out failed downloads.
 */
#include "session/login/LoginConnectionStatus.h"

#include <gtest/gtest.h>

#include "support/SteppedClock.h"
#include "system/System.h"

namespace vantrel {
namespace {

TEST(LoginConnectionStatus, AnswersInBetweenLeaveFailedDownloadsAlone) {
    using enum LoginConnectionStatus::Kind;
    const auto clock = New<SteppedClock>();
    const Using usingClock(clock);
    const auto failFourTimes = [](LoginConnectionStatus::Kind kind) {
        for (int i = 0; i < 4; ++i) {
            LoginConnectionStatus::OnOk();
            // During the downloads, this shows that three failures cause no pause yet. The fourth
            // does.
            EXPECT_EQ(LoginConnectionStatus::GetTimeout(), 0);
            LoginConnectionStatus::OnError(kind);
        }
    };
    failFourTimes(Answer);
    EXPECT_EQ(LoginConnectionStatus::GetTimeout(), 0);
    failFourTimes(Download);
    EXPECT_GT(LoginConnectionStatus::GetTimeout(), 0);
    LoginConnectionStatus::OnOk(Download);
    EXPECT_EQ(LoginConnectionStatus::GetTimeout(), 0);
    failFourTimes(Download);
    // The pause ends by itself, without a successful download.
    clock->Advance(TimeSpan::FromMinutes(6));
    EXPECT_EQ(LoginConnectionStatus::GetTimeout(), 0);
}

}
}
