/*
 * Copies an alliance's public data into properties and sends the player's request or immediate
 * entry to the server. Both public ways to set an alliance end in the overload that takes a note.
 * It keeps the note for the two button handlers, and `ShowJoining` decides which buttons appear.
 * When a command succeeds, its handler changes the buttons itself, without waiting for the next
 * `Set`.
 */
#include "screens/controls/AllianceNoteContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityId.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceJoinCommands.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/controls/ShowMessage.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

VANTREL_TYPE(AllianceNoteContext, Context,
    FIELD(AllianceName), FIELD(ShortName), FIELD(Logo), FIELD(MembersCount), FIELD(ClanCityName), FIELD(RequiredLevel),
    FIELD(MembersCountNumber), FIELD(RequiredLevelNumber), FIELD(CityLevel), FIELD(AllianceLanguage),
    FIELD(ShowSendRequestButton), FIELD(SendRequestButtonLocked), FIELD(ShowJoinAllianceButton),
    FIELD(JoinAllianceButtonLocked), FIELD(ShowSuccessfulRequest), FIELD(Emblem), METHOD(OnSendRequest),
    METHOD(OnEnterImmediately))

void AllianceNoteContext::Set(const UserReadGuard& user, int64_t allianceId) {
    Set(user, AppModel::AllianceNotes()[allianceId]);
}

void AllianceNoteContext::Set(const UserReadGuard& user, const Ref<const AllianceNote>& note) {
    // The same alliance can be set again with newer data, and its running command must then still
    // count. So only a different id, or a null on either side, means another alliance. The
    // comparison needs the old `_note`, which is why the assignment comes later.
    const bool isOtherAlliance = !note || !_note || note->Id != _note->Id;
    if (isOtherAlliance) ShowAnother();  // ignores commands that are still running for the previous alliance
    _note = note;
    if (!note) return Clear();
    AllianceName.Set(note->Name);
    ShortName.Set(note->ShortName);
    Logo.Set(note->Logo);
    MembersCount.SetLocalizedValue("controls-allianceInfoControl-membersSimple", note->MembersCount);
    MembersCountNumber.Set(note->MembersCount);
    AllianceLanguage.Set(note->Language);
    Emblem->Set(note->Logo, note->Id, note->Name);
    // Without a city, or without a note for it, the name is empty and the level is 0.
    const auto cityId = GetCityLocationId(note);
    const auto city = cityId ? AppModel::LocationNotes()[*cityId] : nullptr;
    ClanCityName.Set(city ? city->Name : String(""));
    CityLevel.Set(city ? city->Level() : 0);
    ShowJoining(user, *note);
}

/// Shows how the player can join the alliance, and which level this requires. If the alliance's academy for beginners
/// is open, the player can join at once. This requires only the minimum level, which is the same for all alliances. If
/// the academy is closed, the player can send a request. The alliance can demand a higher level for requests.
void AllianceNoteContext::ShowJoining(const UserReadGuard& user, const vantrel::AllianceNote& note) {
    const auto minimumLevel = StaticData::Current()->AllianceData->MinimumMemberLevel;
    // If the alliance demands no level of its own, the minimum applies. For example, the minimum
    // is 5, the alliance demands 12 and the player has level 8. With an open academy, the panel
    // shows 5 and the player can join. With a closed one, it shows 12 and the request button is
    // locked.
    const auto levelForRequest = note.RequiredMemberLevel.value_or(minimumLevel);
    const auto level = user.Experience().Level();
    const bool isAcademyOpen = note.AcademyData && note.AcademyData->IsOpen();
    const auto shownLevel = isAcademyOpen ? minimumLevel : levelForRequest;
    RequiredLevel.SetLocalizedValue("controls-allianceInfoControl-requiredLevel-levelFormat",
                                    Localized("controls-allianceInfoControl-requiredLevel"), shownLevel);
    RequiredLevelNumber.Set(shownLevel);
    _isLevelEnoughToJoin = level >= minimumLevel;  // OnEnterImmediately() checks this
    // The list can be null, which counts as no request sent.
    const auto requests = user.Alliance().UserAllianceRequests();
    const bool hasSentRequest =
        requests && requests.Any([&](const auto& request) { return request->AllianceId == note.Id; });
    ShowJoinAllianceButton.Set(isAcademyOpen);
    ShowSuccessfulRequest.Set(hasSentRequest);
    // A request sent earlier stays visible even beside the button for joining. The button for a
    // new request needs both a closed academy and no earlier request.
    ShowSendRequestButton.Set(!hasSentRequest && !isAcademyOpen);
    SendRequestButtonLocked.Set(level < levelForRequest);
}

void AllianceNoteContext::Clear() {
    for (auto* text : {&AllianceName, &ShortName, &MembersCount, &ClanCityName, &RequiredLevel}) text->Set("");
    for (auto* number : {&CityLevel, &RequiredLevelNumber}) number->Set(0);
    MembersCountNumber.Set(0);
    Logo.Set(nullptr);
    // The empty emblem isn't parsed, so its ids stay -1. The alliance id 0 sets `HasPage` to
    // false, so a tap opens nothing.
    Emblem->Set(nullptr, 0, "");
    for (auto* button : {&ShowJoinAllianceButton, &ShowSendRequestButton, &ShowSuccessfulRequest}) button->Set(false);
}

void AllianceNoteContext::OnSendRequest() {
    if (!_note) return;
    Do(New<AddAllianceRequestCmd>(_note->Id), [this] {
        ShowSendRequestButton.Set(false);
        // `_note` still has the requested id here, because `Set` makes this context ignore running
        // commands when the alliance changes.
        ShowSuccessfulRequest.Set(!AllianceInfoHelper::TellAsked(_note->Id));
    });
}

void AllianceNoteContext::OnEnterImmediately() {
    if (IsBusy || !_note) return;
    if (!_isLevelEnoughToJoin) return ShowMessage("Alliance_IncorrectLevelToJoinAcademy");
    // Raised only after the checks above, so that listeners don't hear of a start when no command
    // follows.
    OnJoinCmdStarted.Raise();
    const auto join =
        New<AllianceJoinAcademyCmd>(_note)->IfError([self = Ref(this)] { self->OnJoinCmdAborted.Raise(); });
    Do(join, [this] { ShowJoinAllianceButton.Set(false); });
}

}
