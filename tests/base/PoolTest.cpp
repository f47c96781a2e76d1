/*
 * Stresses the pool with threads that allocate blocks and release blocks made by others. Each
 * block is filled with a mark that is checked before release, so overlapping blocks show up as
 * damaged bytes.
 */
#include "base/Pool.h"

#include <mutex>
#include <random>
#include <thread>
#include <vector>

namespace vantrel {
namespace {

struct Held {
    unsigned char* block;
    size_t size;
    unsigned char mark;
};

/// Memory blocks that any thread may release.
struct Shared {
    std::mutex lock;
    std::vector<Held> held;
};

// The size must match the one given to Allocate. A wrong byte ends the function before the block
// is released.
void Drop(const Held& held) {
    for (size_t i = 0; i < held.size; ++i) ASSERT_EQ(held.block[i], held.mark);
    Pool::Free(held.block, held.size);
}

TEST(Pool, BlocksStayApartWhileThreadsExchangeThem) {
    Shared shared;
    const auto work = [&shared](unsigned seed) {
        std::mt19937 random(seed);
        for (int i = 0; i < 30'000; ++i) {
            Held held = {nullptr, 1 + random() % 300, static_cast<unsigned char>(random())};
            held.block = static_cast<unsigned char*>(Pool::Allocate(held.size));
            ASSERT_EQ(reinterpret_cast<uintptr_t>(held.block) % 16, 0u);
            std::memset(held.block, held.mark, held.size);
            // The lock lasts until the end of the pass, so it also covers the releases below. With
            // seed % 4 == 0 nothing is dropped; with 3, up to three blocks are.
            const std::lock_guard guard(shared.lock);
            shared.held.push_back(held);
            // Some threads allocate more than they release. Others release more.
            for (auto drop = random() % (1 + seed % 4); drop > 0 && !shared.held.empty(); --drop) {
                // Swapping with the last element lets a random block be removed without moving the
                // others.
                std::swap(shared.held[random() % shared.held.size()], shared.held.back());
                Drop(shared.held.back());
                shared.held.pop_back();
            }
        }
    };
    for (unsigned round = 0; round < 2; ++round) {  // the second round reuses memory of ended threads
        std::vector<std::thread> threads;
        for (unsigned i = 0; i < 4; ++i) threads.emplace_back(work, round * 4 + i);
        for (auto& thread : threads) thread.join();
    }
    for (const auto& held : shared.held) Drop(held);
}

}
}
