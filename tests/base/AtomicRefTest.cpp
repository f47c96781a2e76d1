/*
 * One thread keeps replacing a shared object while three others read it, and a count of living
 * objects shows that replaced ones are freed.
 */
#include "base/AtomicRef.h"

#include <thread>

namespace vantrel {
namespace {

class Counted : public Object {
public:
    explicit Counted(int32_t value) : First(value), Second(value) { ++Alive; }
    ~Counted() override {
        // Makes the two fields differ, so a reader holding a destroyed object can notice it.
        First = -1;
        --Alive;
    }

    static inline std::atomic<int32_t> Alive{0};
    int32_t First;
    int32_t Second;
};

TEST(AtomicRef, GivesReadersAWholeObjectWhileItIsReplaced) {
    {
        AtomicRef<const Counted> published;
        EXPECT_FALSE(published.Load());
        // Readers use what they load without a null check, so an object must be there before they
        // start.
        published.Store(New<Counted>(0));
        std::atomic<bool> done{false};
        std::vector<std::thread> readers;
        for (int i = 0; i < 3; ++i)
            readers.emplace_back([&] {
                int32_t last = 0;
                while (!done) {
                    const auto seen = published.Load();
                    ASSERT_EQ(seen->First, seen->Second);
                    ASSERT_GE(seen->First, last);
                    last = seen->First;
                }
            });
        for (int32_t i = 1; i <= 2000; ++i) published.Store(New<Counted>(i));
        done = true;
        for (auto& reader : readers) reader.join();
        // The joined readers have released their references, leaving only the last object.
        EXPECT_EQ(Counted::Alive, 1);
    }
    EXPECT_EQ(Counted::Alive, 0);
}

}
}
