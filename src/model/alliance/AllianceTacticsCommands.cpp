#include "model/alliance/AllianceTacticsCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/EditAlliance.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/RatingWinners.h"

namespace vantrel {

VANTREL_TYPE(ApplyEffectsInput, Object,
    FIELD(AllianceId, "a"),
    FIELD(TournamentPrototypeId, "t"),
    FIELD(EffectTypesIds, "e"))

VANTREL_TYPE(TournamentRatingPageInput, Object,
    FIELD(PrototypeId, "p"),
    FIELD(AllianceId, "a"),
    FIELD(League, "l"),
    FIELD(Count, "c"),
    FIELD(Direction, "d"))

VANTREL_TYPE(TournamentRatingPageOutput, Object,
    FIELD(TopItems, "t"),
    FIELD(AdditionalItems, "d"),
    FIELD(UserAlliances, "x"),
    FIELD(AllianceNotes, "a"))

VANTREL_TYPE(FindAllianceInTournamentInput, Object,
    FIELD(Name, "n"),
    FIELD(TournamentPrototypeId, "p"),
    FIELD(League, "l"))

VANTREL_TYPE(FindAllianceInTournamentOutput, Object,
    FIELD(AllianceIdToLeague, "i"))

VANTREL_TYPE(ReturnAllianceFlagInput, Object,
    FIELD(TournamentId, "t"),
    FIELD(FlagOwnerCityId, "o"),
    FIELD(OwnCityId, "c"))

/// Creates the command that applies effects to an alliance. The player's alliance earns these effects in a tournament.
/// It can strengthen itself with buffs, for example faster marches, or weaken another alliance with debuffs.
ApplyEffectsCmd::ApplyEffectsCmd(int64_t allianceId, int32_t tournamentPrototypeId, const List<int64_t>& effectTypesIds)
    : AllianceCmd("Alliance.ApplyEffects", MakeInput<ApplyEffectsInput>([&](auto& input) {
                      input.AllianceId = allianceId;
                      input.TournamentPrototypeId = tournamentPrototypeId;
                      input.EffectTypesIds = effectTypesIds;
                  })) {}

/// Stores that the player has applied these buffs or debuffs to an alliance.
void ApplyEffectsCmd::OnOkPartial() {
    const auto& input = *Request()->Value;
    EditAlliance([&](UserEditGuard& user) { user.Alliance().Tactics().Apply(input.AllianceId, input.EffectTypesIds); });
}

/// Creates the request for one page of the ranking of alliances in a tournament. A page has up to `count` alliances. If
/// `allianceId` is null, the page is the top of the ranking. Otherwise, the direction `Next` requests the alliances
/// after this one, and `Prev` requests those before it. If `league` is set, only this league is ranked.
GetNextPageAlliancesInTournamentRatingCmd::GetNextPageAlliancesInTournamentRatingCmd(
    int32_t prototypeId, std::optional<int32_t> allianceId, std::optional<int32_t> league, int32_t count,
    AllianceRatingDirection direction)
    : GameCmd("Rating.GetNextPageAlliancesInTournamentRating", MakeInput<TournamentRatingPageInput>([&](auto& input) {
                  input.PrototypeId = prototypeId;
                  input.AllianceId = allianceId;
                  input.League = league;
                  input.Count = count;
                  input.Direction = direction;
              })) {}

/// Stores the public data of the alliances in the rating, so that the screen can show their names.
void GetNextPageAlliancesInTournamentRatingCmd::OnOk(const Ref<TournamentRatingPageOutput>& output) {
    if (!output) return;
    AppModel::AllianceNotes().Update(output->UserAlliances);
    AppModel::AllianceNotes().Update(output->AllianceNotes);
}

/// Creates the command to search for alliances with this name in a tournament. If `league` isn't null, the server only
/// searches in this league.
FindAllianceInTournamentByNameCmd::FindAllianceInTournamentByNameCmd(const String& name, int32_t tournamentPrototypeId,
                                                                     std::optional<int32_t> league)
    : GameCmd("FindAllianceInTournamentByName", MakeInput<FindAllianceInTournamentInput>([&](auto& input) {
                  input.Name = name;
                  input.TournamentPrototypeId = tournamentPrototypeId;
                  input.League = league;
              })) {}

/// Creates the command that returns a captured flag to its owner. In the tournament, alliances capture the flags of
/// each other's cities. `ownCityId` is the city of the player's alliance, which has the flag now. `flagOwnerCityId` is
/// the city that gets it back.
ReturnAllianceFlagToOwnerCmd::ReturnAllianceFlagToOwnerCmd(int32_t tournamentId, int64_t flagOwnerCityId,
                                                           int64_t ownCityId)
    : AllianceCmd("Tournament.ReturnAllianceFlagToOwner", MakeInput<ReturnAllianceFlagInput>([&](auto& input) {
                      input.TournamentId = tournamentId;
                      input.FlagOwnerCityId = flagOwnerCityId;
                      input.OwnCityId = ownCityId;
                  })) {}

}
