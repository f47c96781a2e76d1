#include "model/army/TroopsTypeInfoHelper.h"

#include "model/army/TroopsTypeInfo.h"
#include "services/text/Localized.h"

namespace vantrel {

/// Returns the key of the text that names the kind of these troops, for example "attacking". Returns null if the kind
/// has no name. The troops of the future city attack and defend, so they are called "universal".
static const char* GetKindTextKey(const TroopsTypeInfo& info) {
    if (info.IsFutureTroop()) return "forms-unitInfo-troopsKindUniversal";
    switch (info.KindId) {
    case TroopsKindId::Attacking: return "forms-unitInfo-troopsKindAttacking";
    case TroopsKindId::Defensive: return "forms-unitInfo-troopsKindDefensice";
    case TroopsKindId::Recon: return "forms-unitInfo-troopsKindRecon";
    default: return nullptr;
    }
}

/// Returns the key of the text that names a group of troops, or null if the group has no name. Some keys still contain
/// older names of the groups, for example "Cavalery" for armoured troops.
static const char* GetGroupTextKey(TroopsGroupId groupId) {
    switch (groupId) {
    case TroopsGroupId::Infantry:
    case TroopsGroupId::Infantry2: return "forms-unitInfo-troopsGroupInfantry";
    case TroopsGroupId::Artillery:
    case TroopsGroupId::Artillery2: return "forms-unitInfo-troopsGroupMagistrate";
    case TroopsGroupId::Armoured:
    case TroopsGroupId::Armoured2: return "forms-unitInfo-troopsGroupCavalery";
    case TroopsGroupId::Aerospace:
    case TroopsGroupId::Aerospace2: return "forms-unitInfo-troopsGroupBestiary";
    case TroopsGroupId::Robots:
    case TroopsGroupId::FutureRobots: return "forms-unitInfo-unitKindRobots";
    case TroopsGroupId::Missile: return "forms-common-troopsGroupIdMissile";
    case TroopsGroupId::Traps: return "forms-unitInfo-troopsGroupTraps";
    case TroopsGroupId::FutureInfantry: return "forms-unitInfo-troopsGroupFutureInfantry";
    case TroopsGroupId::FutureArmoured: return "forms-unitInfo-troopsGroupFutureCavalery";
    case TroopsGroupId::FutureArtillery: return "forms-unitInfo-troopsGroupFutureMagistrate";
    case TroopsGroupId::FutureAerospace: return "forms-unitInfo-troopsGroupFutureBestiary";
    case TroopsGroupId::FutureUnits1: return "forms-unitInfo-troopsGroupFutureUnits";
    default: return nullptr;
    }
}

static String TextOf(const char* key) { return key ? Localized(key) : String(""); }

String TroopsTypeInfoHelper::GetUnitKind(const TroopsTypeInfo& info) { return TextOf(GetKindTextKey(info)); }

String TroopsTypeInfoHelper::GetUnitGroupString(std::optional<TroopsKindId> kind, TroopsGroupId groupId) {
    if (kind == TroopsKindId::Recon) return Localized("forms-unitInfo-troopsGroupInfantry2");
    if (groupId == TroopsGroupId::Bugs) return "Bugs";  // not translated
    return TextOf(GetGroupTextKey(groupId));
}

}
