#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceCityFlag;
class AllianceNote;
class AllianceTacticsData;
class AllianceTacticsEffect;
class AllianceTacticsNormalizableData;
class HistoryDelta;
class HistoryItem;
class LocationNote;
class QuestState;
class Resources;
class SceneObjectType;
class TacticsEffectsBonuses;
enum class AllianceEffectApplyingType : int32_t;
enum class AllianceEffectBonusType : int32_t;
enum class TroopsGroupId : int32_t;
enum class TroopsKindId : int32_t;

class AllianceTacticsWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceTacticsWrapper.OnChanged"};

    void Initialize(const Ref<vantrel::Alliance>& alliance) override;

    // What an alliance may still apply. Null when that is nothing.
    Ref<TacticsEffectsBonuses> EffectsBonus() const;
    Ref<TacticsEffectsBonuses> GetEffectsBonus(int64_t allianceId) const;
    /// Of the player's alliance, in the current tournament: buffs, or debuffs.
    int32_t GetEffectsCount(bool isPositiveEffects) const;
    /// The one in which the alliance earns effects; absent without any.
    std::optional<int32_t> GetTacticsTournamentPrototypeId() const;
    bool HasTacticsPermissions() const;
    /// Whether the player may apply some to that alliance now: buffs to his own, debuffs to others.
    bool CanApplyEffects(const Ref<const AllianceNote>& note) const;

    // Effects on alliances. Absent lists have none.
    using Effects = List<Ref<AllianceTacticsEffect>>;
    /// Those in force now; absent when nothing is known of the alliance.
    Effects GetActiveEffects(int64_t allianceId) const;
    static int32_t GetActiveEffectsCount(const Effects& effects, AllianceEffectApplyingType applyingType);
    // What they add up to now, in percent; debuffs take away.
    static int32_t GetActiveBonusesValueByType(const Effects& effects, AllianceEffectBonusType bonusType);
    int32_t GetActiveBonusesValueByType(int64_t allianceId, AllianceEffectBonusType bonusType) const;
    /// On the player's alliance.
    int32_t GetActiveBonusesValueByType(AllianceEffectBonusType bonusType) const;
    /// For such troops of the player; nothing while he is on trial.
    int32_t GetMoveSpeedBonus(const SceneObjectType& troopsType) const;
    int32_t GetAttackBonus(const SceneObjectType& troopsType) const;
    int32_t GetDefenceBonus(const SceneObjectType& troopsType) const;
    int32_t GetAirAttackBonus(const SceneObjectType& troopsType) const;
    int32_t GetAirDefenceBonus(const SceneObjectType& troopsType) const;
    int32_t GetArtileryAttackBonus(const SceneObjectType& troopsType) const;
    int32_t GetArtileryDefenceBonus(const SceneObjectType& troopsType) const;
    /// Of a group of either age: the defence of defensive troops, the attack of all others.
    int32_t GetActiveBonusesValueByType(TroopsGroupId groupId, TroopsKindId kindId) const;
    /// More production, in percent, up to which the state is advanced; the caller's own. Null for nothing.
    Ref<Resources> GetResourcesProductionBonus() const;
    /// When the server last told the history of that bonus. It wants to know.
    std::optional<DateTime> KnownAllianceEffectsUpdateTime() const noexcept { return _updateTime; }

    void Clear() override;

    // The tournament for the flags of alliance cities, in `AllianceFlagsTournament.cpp`. While there is none, nothing
    // is there and everything is 0. Leagues count from 1, and are absent for those who are in none.

    Ref<QuestState> GetTournamentQuestState() const;
    std::optional<int32_t> GetActiveTournamentPrototypeId() const;
    using City = Ref<const LocationNote>;
    bool IsAllianceCityInTournament(const City& city) const;
    /// Until when the player's alliance can't attack the city; absent when it can.
    std::optional<DateTime> GetCooloffExpiration(const City& city) const;

    // Points of a flag by its league, and the categories of flags with equal points.
    static int32_t GetFlagPointsWeightByLeagueId(int32_t leagueId);
    static int32_t GetFlagWeightByLeagueId(int32_t leagueId);
    static List<int32_t> GetUniqueAllianceFlagWeights();
    static int32_t GetFlagPointsWeightByCategoryId(int32_t categoryId);
    static int32_t GetFlagCategoryByPoints(int32_t points);
    static int32_t GetFlagCategoryByLeagueId(int32_t leagueId) {
        return GetFlagCategoryByPoints(GetFlagPointsWeightByLeagueId(leagueId));
    }

    double GetOwnTournamentPoints(int32_t tournamentId) const;
    double GetTournamentPoints(const City& city, std::optional<int32_t> leagueId) const;
    double GetTournamentPoints(int64_t allianceId, std::optional<int32_t> leagueId) const;
    int32_t GetFlagsAmount(int64_t allianceId) const;
    int32_t GetLocationFlagsAmount(const City& city) const;
    static int32_t GetLocationFlagsAmount(const City& city, int32_t tournamentId);
    /// Flags that the player's alliance may take from the city: all, or those up to a league.
    List<Ref<AllianceCityFlag>> GetAvailableFlagsToSnatch(const City& city, std::optional<int32_t> leagueId) const;
    std::optional<int32_t> GetMinLeagueToSnatchFlags() const;

protected:
    /// Null without an alliance.
    Ref<AllianceTacticsData> TacticsData() const;
    List<Ref<HistoryItem>> _history;  // what held from each time on
    List<Ref<HistoryDelta>> _deltas;  // still to come
    std::optional<DateTime> _updateTime;

private:
    bool IsAvailable(const SceneObjectType& troopsType) const;
    /// Nothing for troops of other groups.
    int32_t GetBonus(const SceneObjectType& troopsType, TroopsGroupId groupId, AllianceEffectBonusType bonusType) const;
};

class AllianceTacticsWrapper : public AllianceTacticsWrapperReadOnly {
public:
    using AllianceTacticsWrapperReadOnly::AllianceTacticsWrapperReadOnly;

    /// What the player's alliance has just put on one, out of what it won. The alliance's next data tells the same.
    void Apply(int64_t allianceId, const List<int64_t>& effectTypeIds) const;
    /// With the sign-in and with answers that bring it.
    void Update(const AllianceTacticsNormalizableData& data);
    /// Makes the changes until `time` history. Gives it all; may be absent.
    const List<Ref<HistoryItem>>& NormalizeHistory(DateTime time);
};

}
