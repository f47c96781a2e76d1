/*
 * Turns the player's Viber contacts into a sorted, searchable list of rows, and sends an
 * invitation when a row is clicked. Each row gets a callback to its popup, which runs after a
 * successful invitation, clears the search and requests a new list. A contact who can't be invited
 * yet leads to a second popup with the remaining waiting time.
 */
#include "screens/login/ViberFriendsPopups.h"

#include "base/Register.h"
#include "base/text/Collation.h"
#include "core/AppModel.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/login/ViberHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localizer.h"
#include "session/messenger/ViberCommands.h"
#include "session/messenger/ViberManager.h"
#include "session/social/SocialManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/BlockScreenDuring.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(ViberFriendsListItem, Context, FIELD(Name), FIELD(CanSendingInvite), METHOD(OnInvite))
VANTREL_TYPE(ViberFriendsListPopupContext, PopupContextRefreshableBase,
    FIELD(Friends), FIELD(SearchString), METHOD(OnSearch), METHOD(ClosePopup))
VANTREL_TYPE(ViberInvitationAlertPopupContext, PopupContextRefreshableBase, FIELD(Time), METHOD(ClosePopup))

void ViberFriendsListItem::Set(const State& state) {
    _state = state;
    Name.Set(state.Note->Name);
    // This value is computed only when the row is set. `OnInvite` therefore checks the time again
    // through `TryInviteFriend`.
    CanSendingInvite.Set(ViberHelper::CanInvite(*state.Note));
}

void ViberFriendsListItem::OnInvite() {
    ViberHelper::TryInviteFriend(_state.Note, {this, &ViberFriendsListItem::Send});
}

void ViberFriendsListItem::Send() {
    // The success handler holds its own copy of `OnInvited`, so it doesn't read the row's state
    // after the response.
    BlockScreenDuring(New<AddViberInvitationCmd>(_state.Note->Id))
        ->IfOk([onInvited = _state.OnInvited] {
            AppViewModel::Dialogs()->OpenMessageBox(Localizer::SafeLocalize("controls-viberFriendItem-inviteSuccess"));
            onInvited.SafeInvoke();
        })
        ->Execute();
}

/// Lists the player's Viber contacts who don't have the game yet. Shows only those whose name contains the search text.
void ViberFriendsListPopupContext::Refresh(const UserReadGuard&) {
    // Both sides are compared in lower case: " Bob " becomes "bob" and finds "Bobby".
    const auto wanted = SearchString.Value().Trim().ToLower();
    const Action<> onInvited(this, &ViberFriendsListPopupContext::OnInvited);
    auto items = List<ViberFriendsListItem::State>::New();
    auto notes = AppModel::Social().Viber->Notes->Get([&](const Ref<const ViberNote>& note) {
        const bool hasGame = note->Has;
        return !hasGame && !String::IsNullOrEmpty(note->Name) && note->Name.ToLower().Contains(wanted);
    });
    const Collation collation(AppModel::GetCurrentCulture(), Collation::Case::Ignore);
    // The order follows the rules of the player's language, not the character codes.
    notes.Sort([&](const auto& a, const auto& b) { return collation.Compare(a->Name, b->Name); });
    for (const auto& note : notes) items.Add({note, onInvited});
    Friends->Set(items);
}

void ViberFriendsListPopupContext::OnInvited() {
    SearchString.Set("");
    MarkAsDirty();
}

void ViberInvitationAlertPopupContext::Refresh(const UserReadGuard& user) {
    // Uses the same clock as `ViberHelper::CanInvite`. With 12:00 as the next possible time, 11:45
    // leaves 15 minutes.
    const auto left = CurrentState->NextInvitationAvailable - user.Normalization().Time();
    // Without this exit, the popup would show a zero or negative time.
    if (left <= TimeSpan()) return CloseInNextFrame();
    Time.Set(FormatHelper::GetDateTimeString(left, DateFormatModes::Full));
}

}
