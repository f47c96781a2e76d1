#include "screens/alliance/AllianceHelpRequestsHelper.h"

#include <cstdlib>

#include "core/AppModel.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/UnitWrapper.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MapStates.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// Returns the key of a text that explains why the player can't help other members with constructions and research, or
/// "" if nothing prevents it. The player can help only a limited number of times per day.
static const char* GetReasonAgainstHelping(const AllianceHelpWrapper& help) {
    return help.CheckResponsesGivenLimitReached()
               ? "forms-embassyForm-constructionHelpRequests-perDayResponsesLimitReached"
               : "";
}

/// Returns the key of a text that explains why the player can't ask the alliance for help of this type, or "" if
/// nothing prevents it. `target` is the place to attack, or null if the player hasn't chosen it yet.
static const char* GetReasonAgainstAsking(const UserReadGuard& user, AllianceHelpRequestTypeId type,
                                          AllianceHelpRequestsHelper::Target target) {
    using enum AllianceHelpRequestTypeId;
    const auto& help = user.Alliance().Help();
    const bool isAttack = type == AttackSector || type == AttackTower || type == AttackAllianceCity;
    if (isAttack && help.CheckAttackRequestsLimitReached())
        return "popup-globalMapMenu-allianceHelpRequest-cannotSendRequest-requestsLimitPerDayWasReached";
    if (type == AttackAllianceCity && target &&
        AppModel::LocationNotes().IsAllianceCitiesUnderNoviceProtection({*target}))
        return "popup-globalMapMenu-allianceHelpRequest-cannotSendRequest-targetAllianceCityInNewbie";
    if (type == AttackSector && target) {
        const auto note = AppModel::UserNotes()[*target];
        if (!note || !user.Units().CanAttack(note))
            return "popup-globalMapMenu-allianceHelpRequest-cannotSendRequest-targetUserInNewbie";
    }
    if (help.IsLimitReached(type, target)) {
        // The limit includes requests of other members for the same target. If it isn't reached without this target, a
        // member has already asked for this attack. Then show a text that says so.
        const bool hasSameTarget = !help.IsLimitReached(type, /*targetId=*/std::nullopt);
        return hasSameTarget ? AllianceHelpRequestsHelper::GetSameTargetKey(help, type, *target)
                             : "popup-globalMapMenu-allianceHelpRequest-cannotSendRequest-limitIsReahed";
    }
    return help.HasRequestPermissions(type) ? ""
                                            : "popup-globalMapMenu-allianceHelpRequest-cannotSendRequest-noPermission";
}

/// The player's own request stays in the list after its end, until the player closes it.
const char* AllianceHelpRequestsHelper::GetSameTargetKey(const AllianceHelpWrapper& help, TypeId type, int64_t target) {
    const auto own = help.GetUserRequestsByTypeId(type, /*returnCompleted=*/true);
    const bool hasOwnEnded = own.Any([target](const auto& request) {
        return request->State == AllianceHelpRequestState::Completed && request->AttackInfo &&
               std::abs(request->AttackInfo->EntityId) == std::abs(target);  // ids of towers and cities are negative
    });
    return hasOwnEnded ? "clanHelp-requestItem-alertText-sameTargetEnded"
                       : "clanHelp-requestItem-alertText-hasSameTarget";
}

const char* AllianceHelpRequestsHelper::GetWarningMessageKey(const UserReadGuard& user, TypeId type, Target target) {
    // The player can help other members with constructions and research only a limited number of times per day.
    // `ExternalBuildings` (outposts) isn't checked for this limit, although IsDevelopmentRequest() includes it.
    const bool isHelpLimitedPerDay =
        EmbassyNavigation::IsDevelopmentRequest(type) && type != AllianceHelpRequestTypeId::ExternalBuildings;
    return isHelpLimitedPerDay ? GetReasonAgainstHelping(user.Alliance().Help())
                               : GetReasonAgainstAsking(user, type, target);
}

bool AllianceHelpRequestsHelper::TryOpenAllianceHelpRequestAlert(TypeId type, Target target) {
    const auto key = GetWarningMessageKey(AppModel::ReadUser(), type, target);
    if (!*key) return false;
    OfferSolution(Localized(key), "popup-allianceHelpRequst-validation-button-goToRequests",
                  [type] { Embassy::OpenRequests(type); });
    return true;
}

void AllianceHelpRequestsHelper::OpenAllianceHelpRequestPopup(TypeId type, Target target, Action<> onOk) {
    using enum AllianceHelpRequestTypeId;
    if (TryOpenAllianceHelpRequestAlert(type, target)) return;
    auto popup = PopupType::AttackAllianceHelpPopup;
    if (type == Reinforcement) popup = PopupType::ReinforcementAllianceHelpPopup;
    if (type == Resources) popup = PopupType::ResourcesAllianceHelpPopup;
    AppViewModel::Popups()->Open(popup, New<AllianceHelpPopupState>(type, target, std::move(onOk)));
}

void AllianceHelpRequestsHelper::RequestAttackAndReturn(TypeId type, int64_t target) {
    AppViewModel::CloseAllPopups();
    OpenAllianceHelpRequestPopup(type, target, [] { AppViewModel::Forms()->OpenPrevious(); });
}

}
