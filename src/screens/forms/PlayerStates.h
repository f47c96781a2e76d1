#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "model/messages/UserContactWrapper.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for opening screens and popups about other players and alliances.

namespace vantrel {

class UserNoteContext;
enum class FavoriteUserTypeId : int32_t;

/// Opens the screen with the profile of another player.
class AnotherUserInfoState : public StateFor<FormType::AnotherUserInfoForm> {
public:
    int64_t UserId;
    explicit AnotherUserInfoState(int64_t userId) : UserId(userId) {}
};

/// Opens the screen that shows an alliance that the player could join.
class AllianceDescriptionState : public StateFor<FormType::AllianceDescriptionForm> {
public:
    int64_t AllianceId;
    explicit AllianceDescriptionState(int64_t allianceId) : AllianceId(allianceId) {}
};

/// Opens the screen that lists the members of an alliance.
class AllianceMembersState : public StateFor<FormType::AllianceMembersForm> {
public:
    int64_t AllianceId;
    explicit AllianceMembersState(int64_t allianceId) : AllianceId(allianceId) {}
};

/// Opens the popup where the player marks another player as a favourite and writes a comment.
class ContactsNoteState : public StateFor<PopupType::ContactsNotePopup> {
public:
    /// The player that the note is about.
    Ref<UserNoteContext> UserNote;
    Action<FavoriteUserTypeId> OnNoteSaved;
    Action<> OnNoteRemoved;
};

/// Opens the popup where the player adds a contact or changes it.
class UserContactsChangeState : public StateFor<PopupType::UserContactsChangePopup> {
public:
    vantrel::ContactId ContactId;
    UserContactGroupId RecommendedGroupId;
    explicit UserContactsChangeState(vantrel::ContactId id, UserContactGroupId recommended = {})
        : ContactId(id), RecommendedGroupId(recommended) {}
};

}
