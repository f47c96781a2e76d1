/*
 * Registers the mine types, finds them by id and derives what a mine contains from its optional
 * resource type. Both lookups report unknown input with an exception instead of a default value.
 */
#include "model/config/StaticMineData.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "model/map/MineKindId.h"
#include "model/player/Resources.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(MineType, Object,
    FIELD(TypeId, "i"),
    FIELD(Level, "l"),
    FIELD(TypeName, "n"),
    FIELD(ResourceType, "r"),
    FIELD(Url, "u"),
    FIELD(SmallUrl, "s"))

VANTREL_TYPE(StaticMineData, Object,
    FIELD(MineTypes, "t"))

/// Returns what the mine contains. A mine without a resource contains an artifact.
MineKindId MineType::Kind() const {
    // This check must come first, because the switch reads the value of the optional.
    if (!ResourceType) return MineKindId::Artifact;
    switch (*ResourceType) {
    case ResourceTypeId::Money: return MineKindId::Money;
    case ResourceTypeId::Uranium: return MineKindId::Uranium;
    case ResourceTypeId::Titanite: return MineKindId::Titanite;
    case ResourceTypeId::GoldMoney: return MineKindId::GoldMoney;
    case ResourceTypeId::Biochips: return MineKindId::Biochips;
    // A resource type without a case ends here, so a new kind of mine needs its own case above.
    default: throw ArgumentException("Unknown mine type kind");
    }
}

Ref<const MineType> StaticMineData::GetMineType(int32_t typeId) const {
    // Searches the list in order, so the first entry wins if an id occurs twice.
    auto type = MineTypes.FirstOrDefault([typeId](const auto& each) { return each->TypeId == typeId; });
    if (!type) throw KeyNotFoundException(Format("Mine type {0} isn't in the configuration", typeId));
    return type;
}

}
