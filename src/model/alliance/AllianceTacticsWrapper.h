#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceTacticsNormalizableData;
class HistoryDelta;
class HistoryItem;
class Resources;
enum class AllianceEffectBonusType : int32_t;

class AllianceTacticsWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceTacticsWrapper.OnChanged"};

    /// What the effects on the player's alliance add up to now.
    int32_t GetActiveBonusesValueByType(AllianceEffectBonusType bonusType) const;
    /// More production, in percent, up to which the state is advanced; the caller's own. Null for nothing.
    Ref<Resources> GetResourcesProductionBonus() const;
    /// When the server last told the history of that bonus. It wants to know.
    std::optional<DateTime> KnownAllianceEffectsUpdateTime() const noexcept { return _updateTime; }

    void Clear() override;

protected:
    List<Ref<HistoryItem>> _history;  // what held from each time on
    List<Ref<HistoryDelta>> _deltas;  // still to come
    std::optional<DateTime> _updateTime;
};

class AllianceTacticsWrapper : public AllianceTacticsWrapperReadOnly {
public:
    using AllianceTacticsWrapperReadOnly::AllianceTacticsWrapperReadOnly;

    /// With the sign-in and with answers that bring it.
    void Update(const AllianceTacticsNormalizableData& data);
    /// Makes the changes until `time` history. Gives it all; may be absent.
    const List<Ref<HistoryItem>>& NormalizeHistory(DateTime time);
};

}
