#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

/// A reward for an alliance. The alliance can strengthen itself with the buffs, and weaken other alliances with the
/// debuffs.
class AllianceTacticsBonuses : public Object {
    VANTREL_OBJECT(AllianceTacticsBonuses)
    int32_t BuffsCount = 0;
    int32_t DebuffsCount = 0;
    /// Protects the alliance: enemies can use only so many debuffs against it. Null if there is no limit.
    std::optional<int32_t> MaxDebuffsNumber;

    Ref<AllianceTacticsBonuses> Clone() const;
    bool IsNegative() const noexcept;
    /// Adds another reward to this one. Afterwards, this reward has a `MaxDebuffsNumber` only if both rewards had one.
    void Add(const Ref<const AllianceTacticsBonuses>& other);
    friend Ref<AllianceTacticsBonuses> operator+(const AllianceTacticsBonuses& a, const AllianceTacticsBonuses& b);
};

}
