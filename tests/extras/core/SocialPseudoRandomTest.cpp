/*
 * Pins the numbers produced for fixed arguments, and checks that a second argument of 0 yields 0.
 */
#include "extras/core/SocialPseudoRandom.h"

#include "gtest/gtest.h"

namespace vantrel {
namespace {

TEST(SocialPseudoRandom, GivesTheNumbersThatTheServerGets) {
    SocialPseudoRandom bounded(1, 32768);
    EXPECT_EQ(bounded.Next(), 16838u);
    EXPECT_EQ(bounded.Next(), 5758u);
    EXPECT_EQ(SocialPseudoRandom(0, 0).Next(), 0u);
}

}
}
