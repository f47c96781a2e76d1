/*
 * Turns requests for the embassy into a navigation state and passes it to `Enter`, which opens the
 * screen only if the player has built the embassy. `OpenPage` skips this check for a foreign
 * alliance, whose page is a separate screen.
 */
#include "screens/forms/Embassy.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/PlayerStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/FormNavigation.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

static void Enter(const Ref<FormNavigationState>& state) {
    FormManagerExtensions::OpenIfBuilt(BuildingTypeId::BuildingIdConsulate, {FormType::EmbassyForm, state});
}

void Embassy::Open(EmbassyTab tab, std::optional<int32_t> subtab) {
    const auto state = FormNavigation::OpenTab(tab);
    Enter(subtab ? FormNavigation::ThenSubtab(state, *subtab) : state);
}

void Embassy::OpenAlliance() {
    // The temporary guard from `ReadUser` ends with this statement, so the player's state is
    // released before the screen opens.
    const bool isMember = AppModel::ReadUser().Alliance().HasAlliance();
    Open(isMember ? EmbassyTab::AllianceInfo : EmbassyTab::Alliances);
}

void Embassy::OpenPage(int64_t allianceId) {
    if (AppModel::ReadUser().Alliance().UserAllianceId() == allianceId)
        Open(EmbassyTab::AllianceInfo);
    else
        AppViewModel::Forms()->Open(New<AllianceDescriptionState>(allianceId));
}

void Embassy::OpenRequests(AllianceHelpRequestTypeId type) { Enter(EmbassyNavigation::ForRequests(type)); }

}
