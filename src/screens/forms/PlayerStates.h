#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "model/messages/UserContactWrapper.h"

/// \file
/// Parameters for opening screens and popups about other players and alliances.

namespace vantrel {

class UserNoteContext;
enum class FavoriteUserTypeId : int32_t;

/// Parameters for opening `FormType::AnotherUserInfoForm`, the screen with the profile of another player.
class AnotherUserInfoState : public Object {
public:
    int64_t UserId;
    explicit AnotherUserInfoState(int64_t userId) : UserId(userId) {}
};

/// Parameters for opening `FormType::AllianceDescriptionForm`. It shows an alliance that the player could join.
class AllianceDescriptionState : public Object {
public:
    int64_t AllianceId;
    explicit AllianceDescriptionState(int64_t allianceId) : AllianceId(allianceId) {}
};

/// Parameters for opening `FormType::AllianceMembersForm`. It lists the members of an alliance.
class AllianceMembersState : public Object {
public:
    int64_t AllianceId;
    explicit AllianceMembersState(int64_t allianceId) : AllianceId(allianceId) {}
};

/// Parameters for opening `PopupType::ContactsNotePopup`, where the player marks another player as a favourite and
/// writes a comment.
class ContactsNoteState : public Object {
public:
    /// The player that the note is about.
    Ref<UserNoteContext> UserNote;
    Action<FavoriteUserTypeId> OnNoteSaved;
    Action<> OnNoteRemoved;
};

/// Parameters for opening `PopupType::UserContactsChangePopup`, where the player adds a contact or changes it.
class UserContactsChangeState : public Object {
public:
    vantrel::ContactId ContactId;
    UserContactGroupId RecommendedGroupId;
    explicit UserContactsChangeState(vantrel::ContactId id, UserContactGroupId recommended = {})
        : ContactId(id), RecommendedGroupId(recommended) {}
};

}
