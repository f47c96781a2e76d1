/*
 * Registers the configuration of alliance effects, compares effect types by what they do, and
 * indexes them by id, because an applied effect stores only its type's id.
 */
#include "model/alliance/AllianceTacticsStaticData.h"

#include "base/Register.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(AllianceTacticsEffectType, Object,
    FIELD(Id, "i"),
    FIELD(ApplyingType, "a"),
    FIELD(BonusType, "t"),
    FIELD(Value, "v"),
    FIELD(Name, "n"))

VANTREL_TYPE(AllianceTacticsStaticData, Object,
    FIELD(AllianceBuffsTotal, "b"),
    FIELD(AllianceDebuffsTotal, "d"),
    FIELD(BuffsOfSameTypeTotal, "q"),
    FIELD(DebuffsOfSameTypeTotal, "w"),
    FIELD(AllianceEffectTypes, "t"))

bool AllianceTacticsEffectType::Equals(const Object& other) const {
    // The cast below is valid only for exactly this type.
    if (&other.GetType() != &ThisType) return false;
    const auto& type = static_cast<const AllianceTacticsEffectType&>(other);
    return ApplyingType == type.ApplyingType && BonusType == type.BonusType && Value == type.Value;
}

// Uses the same fields as Equals(), so equal types get equal hashes.
int32_t AllianceTacticsEffectType::GetHashCode() const {
    return (static_cast<int32_t>(ApplyingType) * 397 ^ static_cast<int32_t>(BonusType)) * 397 ^ Value;
}

void AllianceTacticsStaticData::Cache() {
    // Without configured types, the dictionary is empty, so a lookup finds nothing.
    _effectTypesById = AllianceEffectTypes ? AllianceEffectTypes.ToDictionary(&AllianceTacticsEffectType::Id)
                                           : Dictionary<int64_t, Ref<const AllianceTacticsEffectType>>::New();
}

}
