#include "model/config/AllianceTacticsBonuses.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(AllianceTacticsBonuses, Object, "Assets.Core.Model.Static.AllianceTacticsBonuses",
    FIELD(BuffsCount, "b"),
    FIELD(DebuffsCount, "d"),
    FIELD(MaxDebuffsNumber, "p"))

Ref<AllianceTacticsBonuses> AllianceTacticsBonuses::Clone() const { return New<AllianceTacticsBonuses>(*this); }

bool AllianceTacticsBonuses::IsNegative() const noexcept {
    return BuffsCount < 0 || DebuffsCount < 0 || MaxDebuffsNumber.value_or(0) < 0;
}

/// Adds the buffs and debuffs of another reward to this one. `MaxDebuffsNumber` limits how many debuffs enemies can use
/// against the alliance, and null means no limit. So the sum has a limit only if both rewards have one.
void AllianceTacticsBonuses::Add(const Ref<const AllianceTacticsBonuses>& other) {
    if (!other) return;
    BuffsCount += other->BuffsCount;
    DebuffsCount += other->DebuffsCount;
    if (MaxDebuffsNumber && other->MaxDebuffsNumber)
        *MaxDebuffsNumber += *other->MaxDebuffsNumber;
    else
        MaxDebuffsNumber = std::nullopt;
}

Ref<AllianceTacticsBonuses> operator+(const AllianceTacticsBonuses& a, const AllianceTacticsBonuses& b) {
    auto sum = a.Clone();
    sum->Add(&b);
    return sum;
}

}
