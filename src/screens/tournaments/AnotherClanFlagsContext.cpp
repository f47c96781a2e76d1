#include "screens/tournaments/AnotherClanFlagsContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityId.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/map/LocationNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/controls/FollowNote.h"

namespace vantrel {

VANTREL_TYPE(AnotherClanFlagsContext, FormContextBase, FIELD(Flags), FIELD(IsEmpty))

void AnotherClanFlagsContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-anotherClanFlags-title");
    HelpText.SetLocalizedValue("forms-anotherClanFlags-helperText");
}

void AnotherClanFlagsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().City().OnChanged);
    if (const auto city = GetCityLocationId(AppModel::AllianceNotes()[NotEmptyState()->AllianceId]))
        FollowNote(Subscriber, AppModel::LocationNotes(), *city);
}

/// Lists the flags that another alliance holds in its city during the flag tournament.
void AnotherClanFlagsContext::Refresh(const UserReadGuard& user) {
    const auto city = AllianceCityHelper::Find(AppModel::AllianceNotes()[NotEmptyState()->AllianceId]);
    const auto tournamentId = user.Alliance().Tactics().GetActiveTournamentPrototypeId();
    auto rows = List<AllianceFlagsItemContext::Params>::New();
    if (tournamentId && city && city->CityInfo && city->CityInfo->TournamentFlags)
        for (const auto& flag : city->CityInfo->TournamentFlags)
            if (flag->TournamentId == *tournamentId)
                rows.Add({.AllianceId = flag->OwnerAllianceId,
                          .FlagPoints = static_cast<int32_t>(flag->Points),
                          .TournamentId = *tournamentId});
    // Sort the flags by their points, highest first. If a flag of the player's own alliance has as many points as
    // another flag, it comes after the other flag.
    const auto ownAllianceId = user.Alliance().UserAllianceId();
    const auto orderOf = [&](const auto& row) { return std::tuple(-*row.FlagPoints, row.AllianceId == ownAllianceId); };
    rows.Sort([&](const auto& a, const auto& b) { return orderOf(a) < orderOf(b); });
    Flags->Set(user, rows);
    IsEmpty.Set(rows.Count() == 0);
    // Each row also shows the city of the alliance that owns the flag. The client may not know these cities yet, so
    // request them once and then refresh the rows.
    if (rows.Count() == 0 || _areCitiesRequested) return;
    _areCitiesRequested = true;
    AllianceCityHelper::FetchNotes(rows.Select([](const auto& row) { return row.AllianceId; }),
                                   [self = Ref(this)] { self->MarkAsDirty(); });
}

}
