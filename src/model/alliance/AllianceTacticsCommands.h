/*
 * Requests around alliance tournaments: applying earned effects, paging through the ranking,
 * searching it by name and returning a captured flag. Each constructor packs its arguments into an
 * input object. After success, applied effects go to the player's tactics wrapper, and a ranking
 * page goes to the alliance notes. The search and the flag return add no handler of their own.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"
#include "model/commands/AllianceCmd.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class AllianceNote;
class RatingItem;

class ApplyEffectsInput : public Object {
    VANTREL_OBJECT(ApplyEffectsInput)
    int64_t AllianceId = 0;
    int32_t TournamentPrototypeId = 0;
    List<int64_t> EffectTypesIds;
};

/// Applies buffs to the player's own alliance, or debuffs to another alliance. `effectTypesIds` contains the type of
/// each effect. Call CanApplyEffects() first, which checks if the player can do this.
class ApplyEffectsCmd : public AllianceCmd<ApplyEffectsCmd, ApplyEffectsInput, Void> {
public:
    // The ids have to be all buffs for the own alliance and all debuffs for another, because the
    // counter to lower is chosen by `allianceId` alone.
    ApplyEffectsCmd(int64_t allianceId, int32_t tournamentPrototypeId, const List<int64_t>& effectTypesIds);

protected:
    // Lowers the earned count by the number of ids, so three ids turn 5 buffs into 2. Without an
    // unexpired bonus, nothing changes.
    void OnOkPartial() override;
};

VANTREL_ENUM(AllianceRatingDirection, int32_t, Prev = -1, Next = 1)

class TournamentRatingPageInput : public Object {
    VANTREL_OBJECT(TournamentRatingPageInput)
    int32_t PrototypeId = 0;
    std::optional<int32_t> AllianceId;  // the page starts after this alliance
    std::optional<int32_t> League;
    int32_t Count = 0;
    // `{}` gives 0, which is neither `Prev` nor `Next`.
    AllianceRatingDirection Direction{};
};
class TournamentRatingPageOutput : public Object {
    VANTREL_OBJECT(TournamentRatingPageOutput)
    List<Ref<const RatingItem>> TopItems;
    List<Ref<const RatingItem>> AdditionalItems;
    List<Ref<AllianceNote>> UserAlliances;
    List<Ref<AllianceNote>> AllianceNotes;
};
class GetNextPageAlliancesInTournamentRatingCmd
    : public GameCmd<GetNextPageAlliancesInTournamentRatingCmd, TournamentRatingPageInput, TournamentRatingPageOutput> {
public:
    GetNextPageAlliancesInTournamentRatingCmd(int32_t prototypeId, std::optional<int32_t> allianceId,
                                              std::optional<int32_t> league, int32_t count,
                                              AllianceRatingDirection direction);

protected:
    // Ignores a null output. `TopItems` and `AdditionalItems` aren't stored, so they stay only in
    // the output.
    void OnOk(const Ref<TournamentRatingPageOutput>& output) override;
};

class FindAllianceInTournamentInput : public Object {
    VANTREL_OBJECT(FindAllianceInTournamentInput)
    String Name;
    int32_t TournamentPrototypeId = 0;
    std::optional<int32_t> League;
};
// Keyed by alliance id, so one search can return several alliances.
class FindAllianceInTournamentOutput : public Object {
    VANTREL_OBJECT(FindAllianceInTournamentOutput)
    Dictionary<int64_t, int32_t> AllianceIdToLeague;
};
class FindAllianceInTournamentByNameCmd
    : public GameCmd<FindAllianceInTournamentByNameCmd, FindAllianceInTournamentInput, FindAllianceInTournamentOutput> {
public:
    FindAllianceInTournamentByNameCmd(const String& name, int32_t tournamentPrototypeId, std::optional<int32_t> league);
};

class ReturnAllianceFlagInput : public Object {
    VANTREL_OBJECT(ReturnAllianceFlagInput)
    int32_t TournamentId = 0;
    int64_t FlagOwnerCityId = 0;
    int64_t OwnCityId = 0;
};
/// Returns a captured flag to the city that owns it.
class ReturnAllianceFlagToOwnerCmd : public AllianceCmd<ReturnAllianceFlagToOwnerCmd, ReturnAllianceFlagInput, Void> {
public:
    // Both city ids have the same type, so the compiler doesn't notice if they are swapped.
    ReturnAllianceFlagToOwnerCmd(int32_t tournamentId, int64_t flagOwnerCityId, int64_t ownCityId);
};

}
