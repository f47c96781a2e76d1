/*
 * Checks that an id is requested once, and again only if its answer fails to come within a minute.
 */
#include "model/map/AskedNotes.h"

#include <set>

#include <gtest/gtest.h>

#include "support/SteppedClock.h"
#include "system/System.h"

namespace vantrel {
namespace {

TEST(AskedNotesTest, AsksForEachOnceUnlessNoAnswerCame) {
    const auto clock = New<SteppedClock>();
    const Using<IClock> usingClock(clock);
    using Ids = std::set<int64_t>;
    const auto asked = New<AskedNotes>();
    const auto take = [&](std::initializer_list<int64_t> ids) {
        // A sorted set makes the comparison independent of the order in which the ids are
        // returned.
        Ids taken;
        for (const int64_t id : asked->Alliances.SelectForRequest(List<int64_t>(ids).ToHashSet())) taken.insert(id);
        return taken;
    };
    EXPECT_EQ(take({1, 2}), (Ids{1, 2}));
    EXPECT_EQ(take({1, 2, 3}), Ids{3});
    asked->Alliances.Answered({1, 2});
    clock->Advance(TimeSpan(0, 1, 0));
    // Ids 1 and 2 were answered and stay out, while 3 has waited a whole minute and is asked for
    // again.
    EXPECT_EQ(take({1, 2, 3}), Ids{3});
}

}
}
