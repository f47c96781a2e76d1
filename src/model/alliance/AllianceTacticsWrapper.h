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

class AllianceTacticsWrapper : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceTacticsWrapper.OnChanged"};

    void Initialize(const Ref<vantrel::Alliance>& alliance) override;

    // An alliance earns effects in a tournament: buffs for itself, and debuffs for other alliances. It must apply them
    // before a certain date. Return what the player's alliance, or the given alliance, has earned and can still apply.
    // Return null if it has earned nothing, or if the date has passed.
    Ref<TacticsEffectsBonuses> EffectsBonus() const;
    Ref<TacticsEffectsBonuses> GetEffectsBonus(int64_t allianceId) const;
    /// Returns how many effects from the latest tournament the player's alliance can still apply: buffs if
    /// `isPositiveEffects` is true, and debuffs otherwise.
    int32_t GetEffectsCount(bool isPositiveEffects) const;
    /// Returns the latest tournament in which the player's alliance could earn effects, or null if there is none.
    std::optional<int32_t> GetTacticsTournamentPrototypeId() const;
    bool HasTacticsPermissions() const;
    /// Returns true if the player can apply an effect to this alliance now. The player's own alliance gets buffs, and
    /// others get debuffs.
    bool CanApplyEffects(const Ref<const AllianceNote>& note) const;

    // The buffs and debuffs that were applied to an alliance. The following functions treat null as an empty list.
    using Effects = List<Ref<AllianceTacticsEffect>>;
    /// Returns the effects that are active now, or null if the client has no data about this alliance's effects.
    Effects GetActiveEffects(int64_t allianceId) const;
    static int32_t GetActiveEffectsCount(const Effects& effects, AllianceEffectApplyingType applyingType);
    // Return the bonus of this type that an alliance has from its active effects, in percent. Debuffs are subtracted.
    static int32_t GetActiveBonusesValueByType(const Effects& effects, AllianceEffectBonusType bonusType);
    int32_t GetActiveBonusesValueByType(int64_t allianceId, AllianceEffectBonusType bonusType) const;
    /// Returns the bonus of this type that the player's own alliance has from its active effects, in percent.
    int32_t GetActiveBonusesValueByType(AllianceEffectBonusType bonusType) const;
    // Return the alliance's bonus for the player's troops of this type, in percent. New members of an alliance have a
    // trial period. They get no bonus during this time, so the result is 0.
    int32_t GetMoveSpeedBonus(const SceneObjectType& troopsType) const;
    int32_t GetAttackBonus(const SceneObjectType& troopsType) const;
    int32_t GetDefenceBonus(const SceneObjectType& troopsType) const;
    int32_t GetAirAttackBonus(const SceneObjectType& troopsType) const;
    int32_t GetAirDefenceBonus(const SceneObjectType& troopsType) const;
    int32_t GetArtilleryAttackBonus(const SceneObjectType& troopsType) const;
    int32_t GetArtilleryDefenceBonus(const SceneObjectType& troopsType) const;
    /// Returns the bonus for a group of troops: the defence bonus for defensive troops, and the attack bonus for all
    /// other kinds.
    int32_t GetActiveBonusesValueByType(TroopsGroupId groupId, TroopsKindId kindId) const;
    /// Returns by how many percent the alliance's effects increase the player's production of each resource, or null if
    /// there is no bonus. The result is a copy, so the caller can change it.
    Ref<Resources> GetResourcesProductionBonus() const;
    /// Returns when the server last sent the history of the alliance's production bonus. Requests contain this time, so
    /// that the server sends only newer changes.
    std::optional<DateTime> KnownAllianceEffectsUpdateTime() const noexcept { return _updateTime; }

    void Clear() override;

    // Functions for the tournament in which cities capture flags, in `AllianceFlagsTournament.cpp`. If there is no such
    // tournament, they return null, 0 or an empty list. Leagues start at 1, and are null for alliances without a
    // league.

    Ref<QuestState> GetTournamentQuestState() const;
    std::optional<int32_t> GetActiveTournamentPrototypeId() const;
    using City = Ref<const LocationNote>;
    bool IsAllianceCityInTournament(const City& city) const;
    /// In the tournament, a city can be protected from attacks for some time. Returns when the player's alliance can
    /// attack this city, or null if it can attack the city now.
    std::optional<DateTime> GetCooloffExpiration(const City& city) const;

    // In the tournament, alliances capture each other's flags and get points for them. League 1 is the highest, and
    // its index is 0.

    /// Returns how many points the flag of an alliance in this league is worth.
    static int32_t GetFlagPointsByLeagueIndex(int32_t leagueIndex);
    static List<int32_t> GetUniqueAllianceFlagWeights();
    static int32_t GetFlagPointsWeightByCategoryId(int32_t categoryId);
    static int32_t GetFlagCategoryByPoints(int32_t points);
    static int32_t GetFlagCategoryByLeagueIndex(int32_t leagueIndex) {
        return GetFlagCategoryByPoints(GetFlagPointsByLeagueIndex(leagueIndex));
    }

    double GetOwnTournamentPoints(int32_t tournamentId) const;
    double GetTournamentPoints(const City& city, std::optional<int32_t> leagueIndex) const;
    double GetTournamentPoints(int64_t allianceId, std::optional<int32_t> leagueIndex) const;
    int32_t GetFlagsAmount(int64_t allianceId) const;
    int32_t GetLocationFlagsAmount(const City& city) const;
    static int32_t GetLocationFlagsAmount(const City& city, int32_t tournamentId);
    /// Returns the flags that the player's alliance can take from this city. `leagueId` is the league of the alliance
    /// that owns the city. Pass null if the league is unknown. Then the result can lack this alliance's own flag,
    /// because the flag's points depend on the league. Returns null if no tournament is running or the city has no
    /// alliance.
    List<Ref<AllianceCityFlag>> GetAvailableFlagsToSnatch(const City& city, std::optional<int32_t> leagueId) const;
    std::optional<int32_t> GetMinLeagueToSnatchFlags() const;

    // Functions that change the player's state.

    /// Call this after the server has applied the effects that the player has chosen for this alliance. Stores the
    /// changes, so that screens show them before the next refresh of the alliance.
    void Apply(int64_t allianceId, const List<int64_t>& effectTypeIds);
    /// Stores the past and future production bonuses that the server has sent at sign-in or with a response.
    void Update(const AllianceTacticsNormalizableData& data);
    /// Adds the changes of the production bonus that are due at `time` to the history, and removes them from `_deltas`.
    /// Returns the history.
    const List<Ref<HistoryItem>>& NormalizeHistory(DateTime time);

private:
    /// Returns the effects that the player's alliance has earned, and those that are active. Returns null if the player
    /// has no alliance.
    Ref<AllianceTacticsData> TacticsData() const;
    bool IsAvailable(const SceneObjectType& troopsType) const;
    /// Returns the active bonus of this type for the troops, in percent. Returns 0 if the troops don't belong to this
    /// group.
    int32_t GetBonus(const SceneObjectType& troopsType, TroopsGroupId groupId, AllianceEffectBonusType bonusType) const;

    // Past bonuses and the times from which they applied.
    List<Ref<HistoryItem>> _history = List<Ref<HistoryItem>>::New();
    List<Ref<HistoryDelta>> _deltas;  // changes in the future
    std::optional<DateTime> _updateTime;
};

}
