#pragma once

#include <random>
#include <string>
#include <vector>

#include "base/DateTime.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// Writes JSON texts of records with random members. Members may be missing, and have any value that fits their type.
/// The same seed produces the same texts.
class RandomJson {
public:
    explicit RandomJson(uint32_t seed) : _random(seed) {}

    /// Most whole numbers are taken from this list, so that records refer to each other.
    std::vector<int32_t> Ids = {0, 1, 2, 3};
    /// All dates are between 2 days before and 12 days after this time.
    DateTime Now;

    std::string Write(const TypeInfo& type) { return Value(type, 0); }
    /// Returns a random number from 0 to `count` - 1.
    int64_t Pick(int64_t count) { return std::uniform_int_distribution<int64_t>(0, count - 1)(_random); }
    bool Chance(int percent) { return Pick(100) < percent; }

private:
    std::string Value(const TypeInfo& type, int depth);
    std::string Members(const TypeInfo& type, int depth);

    std::mt19937 _random;
    int64_t _lastId = 0;
};

}
