#include "base/Pool.h"

#include <cstddef>
#include <mutex>
#include <new>
#include <utility>

#if defined(__has_feature)
#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
#define VANTREL_SANITIZED
#endif
#endif
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
#define VANTREL_SANITIZED
#endif

namespace vantrel {

namespace {

constexpr size_t Step = 16;      // block sizes are multiples of this
constexpr size_t MaxSize = 256;  // larger blocks don't come from the pool
constexpr size_t Kinds = MaxSize / Step;
constexpr int BatchSize = 64;    // each thread can keep two batches of each size, so large ones would waste memory

/// A free block of memory.
struct Block {
    Block* next;
    Block* nextBatch;  // only used in the first block of a batch
};
static_assert(sizeof(Block) <= Step);

/// The free blocks of one size that no thread keeps for itself. They are in batches of up to `BatchSize` blocks. A
/// thread with too many free blocks puts a batch here, and a thread without free blocks takes one.
struct Depot {
    std::mutex lock;
    Block* batches = nullptr;

    void Put(Block* batch) noexcept {
        if (!batch) return;
        const std::lock_guard guard(lock);
        batch->nextBatch = std::exchange(batches, batch);
    }
    Block* Take() noexcept {
        const std::lock_guard guard(lock);
        return batches ? std::exchange(batches, batches->nextBatch) : nullptr;
    }
};
constinit Depot depots[Kinds];

/// The free blocks of one size that one thread keeps for itself. It uses `blocks`. `full` is a second batch as a
/// reserve, or null. Without this reserve, a thread that alternately frees and allocates blocks would often need the
/// depot. This is slower, because all threads share the depot and must lock it.
struct Stock {
    Block* blocks = nullptr;
    Block* full = nullptr;
    // The number of `blocks`. Initially it is wrong on purpose: `blocks` is empty, but `count` has the maximum. So the
    // thread's first Free() calls MoveBatchToDepot(), which corrects the number and also creates the `ThreadEnd`.
    // Without a `ThreadEnd`, the blocks would be lost when the thread ends.
    int count = BatchSize;
};
constinit thread_local Stock stocks[Kinds];

/// When a thread ends, moves its free blocks to the depots, so that other threads can use them.
struct ThreadEnd {
    ~ThreadEnd() {
        for (size_t kind = 0; kind < Kinds; ++kind) {
            const Stock stock = std::exchange(stocks[kind], {});
            depots[kind].Put(stock.blocks);
            depots[kind].Put(stock.full);
        }
    }
};

void WatchThreadEnd() noexcept {
    static thread_local ThreadEnd end;
    static_cast<void>(&end);
}

Block* NewBatch(size_t size) {
    auto* memory = static_cast<std::byte*>(::operator new(size * BatchSize));
    Block* next = nullptr;
    for (int i = BatchSize; i-- > 0;) next = new (memory + size * static_cast<size_t>(i)) Block{next, nullptr};
    return next;
}

[[gnu::noinline]] void Refill(size_t kind) {
    WatchThreadEnd();
    auto& stock = stocks[kind];
    stock.blocks = std::exchange(stock.full, nullptr);
    if (!stock.blocks) stock.blocks = depots[kind].Take();
    if (!stock.blocks) stock.blocks = NewBatch((kind + 1) * Step);
    stock.count = BatchSize;
}

[[gnu::noinline]] void MoveBatchToDepot(size_t kind) noexcept {
    WatchThreadEnd();
    auto& stock = stocks[kind];
    depots[kind].Put(std::exchange(stock.full, std::exchange(stock.blocks, nullptr)));
    stock.count = 0;
}

}

void* Pool::Allocate(size_t size) {
    if (size > MaxSize || size == 0) return ::operator new(size);
    const size_t kind = (size - 1) / Step;
    auto& stock = stocks[kind];
    if (!stock.blocks) Refill(kind);
    --stock.count;
    return std::exchange(stock.blocks, stock.blocks->next);
}

void Pool::Free(void* block, size_t size) noexcept {
    if (size > MaxSize || size == 0) return ::operator delete(block);
    const size_t kind = (size - 1) / Step;
    auto& stock = stocks[kind];
    if (stock.count >= BatchSize) MoveBatchToDepot(kind);
    stock.blocks = new (block) Block{stock.blocks, nullptr};
    ++stock.count;
}

#ifdef VANTREL_SANITIZED
void* AllocateBlock(size_t size) { return ::operator new(size); }
void FreeBlock(void* block, size_t) noexcept { ::operator delete(block); }
#else
void* AllocateBlock(size_t size) { return Pool::Allocate(size); }
void FreeBlock(void* block, size_t size) noexcept { Pool::Free(block, size); }
#endif

}
