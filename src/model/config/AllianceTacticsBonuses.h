#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

/// A prize that an alliance can win, for example in the flag tournament. The prize contains buffs, with which the
/// alliance can strengthen itself, and debuffs, with which it can weaken other alliances.
class AllianceTacticsBonuses : public Object {
    VANTREL_OBJECT(AllianceTacticsBonuses)
    int32_t BuffsCount = 0;
    int32_t DebuffsCount = 0;
    /// Limits how many debuffs other alliances can use against the winner. So a prize with this limit protects the
    /// alliance. Null means that there is no limit.
    std::optional<int32_t> MaxDebuffsNumber;

    Ref<AllianceTacticsBonuses> Clone() const;
    bool IsNegative() const noexcept;
    /// Adds another prize to this one. The sum has a `MaxDebuffsNumber` only if both prizes have one, because null
    /// means that there is no limit.
    void Add(const Ref<const AllianceTacticsBonuses>& other);
    friend Ref<AllianceTacticsBonuses> operator+(const AllianceTacticsBonuses& a, const AllianceTacticsBonuses& b);
};

}
