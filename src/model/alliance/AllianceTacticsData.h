#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Resources;

/// The buffs and debuffs that the alliance has earned in a tournament and can still apply. Buffs are for the alliance
/// itself, and debuffs are for other alliances.
class TacticsEffectsBonuses : public Object {
    VANTREL_OBJECT(TacticsEffectsBonuses)
    int32_t TournamentPrototypeId = 0;
    std::optional<int32_t> MaxDebuffsNumber;
    DateTime ExpirationDate;
    int32_t BuffsCount = 0;
    int32_t DebuffsCount = 0;
    int32_t League = 0;
};

/// A buff or debuff that was applied to an alliance.
class AllianceTacticsEffect : public Object {
    VANTREL_OBJECT(AllianceTacticsEffect)
    int64_t TypeId = 0;
    int64_t TournamentPrototypeId = 0;
    int64_t ApplierAllianceId = 0;
    DateTime FromTime;
    DateTime ToTime;

    bool IsActive(DateTime now) const noexcept { return FromTime <= now && now < ToTime; }
};

class AllianceTacticsData : public Object {
    VANTREL_OBJECT(AllianceTacticsData)
    List<int32_t> PrototypeIds;  // of tournaments; the last one is the current tournament
    List<Ref<TacticsEffectsBonuses>> EffectsBonuses;
    List<Ref<AllianceTacticsEffect>> ActiveEffects;
};

/// The bonus that the alliance's members get for their resource production. It applies from `Time` on, until the next
/// `HistoryItem` replaces it.
class HistoryItem : public Object {
    VANTREL_OBJECT(HistoryItem)
    DateTime Time;
    Ref<Resources> ResourcesProductionBonus;
};

/// A future change of the production bonus. At `Time`, this amount is added to the bonus.
class HistoryDelta : public Object {
    VANTREL_OBJECT(HistoryDelta)
    DateTime Time;
    Ref<Resources> ResourcesProductionBonus;
};

/// Buffs and debuffs of the alliance change how many resources its members produce. To compute the player's resources,
/// the client needs the bonus at each time. `HistoryItems` contains the bonuses up to now, and `HistoryDeltas` the
/// future changes.
class AllianceTacticsNormalizableData : public Object {
    VANTREL_OBJECT(AllianceTacticsNormalizableData)
    DateTime UpdateTime;
    List<Ref<HistoryItem>> HistoryItems;
    List<Ref<HistoryDelta>> HistoryDeltas;
};

}
