/*
 * Checks that handlers added or removed while a scope is open take effect only when the outermost
 * scope closes, so a running iteration sees a stable list.
 */
#include "extras/core/EventHandlerCollectionNoSync.h"

namespace vantrel {
namespace {

TEST(EventHandlerCollectionNoSync, ChangesWaitForTheEndOfTheOutermostScope) {
    EventHandlerCollectionNoSync<int> handlers;
    const auto is = [](int wanted) {
        return Func<bool(const int&)>([wanted](int handler) { return handler == wanted; });
    };
    for (const int handler : {1, 2, 3}) handlers.Add(handler);
    handlers.Remove(is(1));
    {
        const auto scope = handlers.OpenScope();
        handlers.Remove(is(2));
        {
            const auto inner = handlers.OpenScope();
            handlers.Add(4);
            handlers.Add(5);
            handlers.Remove(is(4));
        }
        // The inner scope has closed, but the outer one still holds back the changes.
        EXPECT_THAT(scope.Handlers(), testing::ElementsAre(2, 3));
    }
    // Applied in order: 2 goes, 4 and 5 come, 4 goes again.
    EXPECT_THAT(handlers.OpenScope().Handlers(), testing::ElementsAre(3, 5));
}

}
}
