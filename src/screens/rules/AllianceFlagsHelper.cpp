/*
 * Finds out what speaks against attacking an alliance's city for its flags, and warns the player
 * before the attack starts. ValidateAttack looks up the city and gets a localized text from
 * GetAlert under a read guard. It then attacks at once, opens the waiting popup or asks the
 * player. An empty text means that there is no objection.
 */
#include "screens/rules/AllianceFlagsHelper.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestState.h"
#include "model/quests/TournamentStatsType.h"
#include "screens/forms/TournamentStates.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/AllianceSettings.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

static String Text(const char* key) { return Localizer::Instance()->Localize(key); }

String AllianceFlagsHelper::GetAlert(const UserReadGuard& user, const Ref<const LocationNote>& city) {
    const auto tournament = user.GlobalEvents().GetFirstTournament(TournamentStatsType::AllianceCityFlags, false);
    // The null checks have to come before `city->Id` is read. A null city gives no alert, so
    // ValidateAttack goes straight on to the attack.
    if (!city || !city->CityInfo || !AppModel::Settings().Features()->AllianceCityFlag->Enabled || !tournament ||
        tournament->StateId == QuestStateId::Completed || user.Alliance().City().Id() == city->Id)
        return "";
    const auto& tactics = user.Alliance().Tactics();
    // The first reason that applies wins: a city outside the tournament gets this text even if a
    // cooloff is running too.
    if (!tactics.IsAllianceCityInTournament(city)) return Text("popups-globalMapAllianceCityMenuPopup-reconquestFlag");
    if (tactics.GetCooloffExpiration(city)) return Text("popups-globalMapAllianceCityMenuPopup-protectionAction");
    if (city->CityInfo->ShouldHaveDummyFlag(city->Id, tournament->PrototypeId) && city->CityInfo->TournamentFlags.IsNullOrEmpty())
        return Text("popups-globalMapAllianceCityMenuPopup-noFlag");
    const auto league = city->CityInfo->GetLeagueByTournamentId(tournament->PrototypeId);
    // Without a league there is no alert. With one, the player is warned only if no flag is left
    // to snatch.
    if (!league || !tactics.GetAvailableFlagsToSnatch(city, league).IsNullOrEmpty()) return "";
    return Text("popups-globalMapAllianceCityMenuPopup-lowerFlags");
}

void AllianceFlagsHelper::ValidateAttack(int64_t cityId, Action<> attack) {
    const auto city = AppModel::LocationNotes()[cityId];
    String alert;
    bool hasToWait = false;
    {
        // The guard lives only in this block, so it is released before the attack or a popup runs.
        const auto user = AppModel::ReadUserOrUseCurrent();
        alert = GetAlert(user, city);
        // The text doesn't tell which reason it stands for, so the cooloff is looked up again.
        hasToWait = alert != "" && user.Alliance().Tactics().GetCooloffExpiration(city);
    }
    if (alert == "") return attack();
    if (hasToWait) return AppViewModel::Popups()->Open(PopupType::CooloffAlertPopup, New<CooloffAlertState>(city));
    // The handler owns `attack` from here on. With an answer other than Yes it isn't called.
    AppViewModel::Dialogs()->OpenMessageBox(alert + " " + Text("popups-alertPopup-questionAttack"), DialogResult::Yes | DialogResult::No,
                                            [attack = std::move(attack)](DialogResult answer) {
                                                if (answer == DialogResult::Yes) attack();
                                            });
}

}
