/*
 * Adds up prizes and treats a missing debuff limit as unlimited.
 */
#include "model/config/AllianceTacticsBonuses.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(AllianceTacticsBonuses, Object,
    FIELD(BuffsCount, "b"),
    FIELD(DebuffsCount, "d"),
    FIELD(MaxDebuffsNumber, "p"))

Ref<AllianceTacticsBonuses> AllianceTacticsBonuses::Clone() const { return New<AllianceTacticsBonuses>(*this); }

bool AllianceTacticsBonuses::IsNegative() const noexcept {
    // A missing limit counts as 0 here, so it is never negative.
    return BuffsCount < 0 || DebuffsCount < 0 || MaxDebuffsNumber.value_or(0) < 0;
}

void AllianceTacticsBonuses::Add(const Ref<const AllianceTacticsBonuses>& other) {
    if (!other) return;
    BuffsCount += other->BuffsCount;
    DebuffsCount += other->DebuffsCount;
    // Limits of 3 and 2 give 5, but 3 and null give null.
    if (MaxDebuffsNumber && other->MaxDebuffsNumber)
        *MaxDebuffsNumber += *other->MaxDebuffsNumber;
    else
        MaxDebuffsNumber = std::nullopt;
}

Ref<AllianceTacticsBonuses> operator+(const AllianceTacticsBonuses& a, const AllianceTacticsBonuses& b) {
    auto sum = a.Clone();
    // Changes only the clone, so both operands keep their values.
    sum->Add(&b);
    return sum;
}

}
