/*
 * Checks two services of AppModel: the debug manager, whose error hits one request and comes
 * before a pause, and the A/B test groups, which are taken from the result of a sign-in.
 */
#include "model/settings/AbTestManager.h"
#include "model/settings/SignInResultDto.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "services/ServicesFixture.h"
#include "services/debug/DebugManager.h"

namespace vantrel {
namespace {

using DebugTest = ServicesFixture;

TEST_F(DebugTest, OneRequestFailsAsToldWithoutWaiting) {
    auto& debug = AppModel::Debug();
    debug.SetPauseForNextCommand();
    debug.SetNextLogicException(ErrorCode::Generic_NotEnoughResources);
    try {
        debug.CommandProcess();
        FAIL();
    } catch (const ClientLogicException& e) {
        EXPECT_EQ(e.Code, ErrorCode::Generic_NotEnoughResources);
    }
    // The error is used up, so this call must return.
    debug.CommandProcess();
}

TEST_F(DebugTest, EachSignInReplacesTheGroups) {
    auto& groups = AppModel::AbTest();
    EXPECT_FALSE(groups.IsUserInGroup(AbTestGroupId::News));
    SignInResultDto result;
    result.AbTestGroupIds = {27, 400};
    groups.Update(result);
    EXPECT_TRUE(groups.IsUserInGroup(AbTestGroupId::News) && groups.IsUserInGroup(400));
    result.AbTestGroupIds = {28};
    groups.Update(result);
    // Update() doesn't merge. The second list holds only 28, so the groups of the first are gone.
    EXPECT_FALSE(groups.IsUserInGroup(AbTestGroupId::News));
}

}
}
