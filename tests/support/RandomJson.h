#pragma once

#include <random>
#include <string>
#include <vector>

#include "base/DateTime.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// Writes records of any registered type, whose members are there or not and have any value that their type allows.
/// The same seed gives the same texts.
class RandomJson {
public:
    explicit RandomJson(uint32_t seed) : _random(seed) {}

    /// Whole numbers are mostly of these, so that they refer to one another.
    std::vector<int32_t> Ids = {0, 1, 2, 3};
    /// Dates are within some days of it.
    DateTime Now;

    std::string Write(const TypeInfo& type) { return Value(type, 0); }
    /// From 0 to below `count`.
    int64_t Pick(int64_t count) { return std::uniform_int_distribution<int64_t>(0, count - 1)(_random); }
    bool Chance(int percent) { return Pick(100) < percent; }

private:
    std::string Value(const TypeInfo& type, int depth);
    std::string Members(const TypeInfo& type, int depth);

    std::mt19937 _random;
    int64_t _lastId = 0;
};

}
