#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

/// Tactics buffs and debuffs of an alliance, as prizes grant them.
class AllianceTacticsBonuses : public Object {
    VANTREL_OBJECT(AllianceTacticsBonuses)
    int32_t BuffsCount = 0;
    int32_t DebuffsCount = 0;
    std::optional<int32_t> MaxDebuffsNumber;

    Ref<AllianceTacticsBonuses> Clone() const;
    bool IsNegative() const noexcept;
    /// The sum has a maximum only where both have one.
    void Add(const Ref<const AllianceTacticsBonuses>& other);
    friend Ref<AllianceTacticsBonuses> operator+(const AllianceTacticsBonuses& a, const AllianceTacticsBonuses& b);
};

}
