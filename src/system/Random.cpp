#include "system/Random.h"

#include <mutex>
#include <random>

#include "base/Exception.h"
#include "system/Usual.h"

namespace vantrel {

namespace {

class Generator : public Implements<Object, IRandom> {
public:
    explicit Generator(uint64_t seed) : _engine(seed) {}

    uint64_t NextBits() override {
        const std::lock_guard lock(_mutex);
        return _engine();
    }

private:
    std::mutex _mutex;
    std::mt19937_64 _engine;
};

}

int32_t IRandom::Next(int32_t from, int32_t to) {
    if (to < from) throw ArgumentOutOfRangeException("to");
    const uint64_t range = static_cast<uint64_t>(int64_t{to} - from);
    // Multiply 32 random bits by the range and keep the upper half of the product. This distributes the numbers evenly.
    return static_cast<int32_t>(from + static_cast<int64_t>((NextBits() >> 32) * range >> 32));
}

Ref<IRandom> SeededRandom(uint64_t seed) { return New<Generator>(seed); }

Ref<IRandom> UsualRandom() {
    std::random_device device;
    return SeededRandom(uint64_t{device()} << 32 | device());
}

}
