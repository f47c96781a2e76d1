/*
 * Checks that CommandProcess() throws the error set for the next request, even if a pause is set
 * too.
 */
#include "services/debug/DebugManager.h"

#include <gtest/gtest.h>

#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {
namespace {

TEST(DebugManager, FailsTheNextRequestAtOnceAndLeavesTheOthersAlone) {
    const auto debug = New<DebugManager>();
    debug->SetNextLogicException(ErrorCode::UserIsBanned);
    debug->SetPauseForNextCommand();
    try {
        debug->CommandProcess();
        ADD_FAILURE();
    } catch (const ClientLogicException& e) {
        EXPECT_EQ(e.Code, ErrorCode::UserIsBanned);
    }
    // The first call has used up the error.
    debug->CommandProcess();
}

}
}
