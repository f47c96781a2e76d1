#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "model/messages/UserContactWrapper.h"

/// \file
/// What the screens and popups about other players and alliances are opened with.

namespace vantrel {

class UserNoteContext;
enum class FavoriteUserTypeId : int32_t;

/// `FormType::AnotherUserInfoForm`
class AnotherUserInfoState : public Object {
public:
    int64_t UserId;
    explicit AnotherUserInfoState(int64_t userId) : UserId(userId) {}
};

/// `FormType::AllianceDescriptionForm`
class AllianceDescriptionState : public Object {
public:
    int64_t AllianceId;
    explicit AllianceDescriptionState(int64_t allianceId) : AllianceId(allianceId) {}
};

/// `FormType::AllianceMembersForm`
class AllianceMembersState : public Object {
public:
    int64_t AllianceId;
    explicit AllianceMembersState(int64_t allianceId) : AllianceId(allianceId) {}
};

/// `PopupType::ContactsNotePopup`
class ContactsNoteState : public Object {
public:
    /// The card that it was opened from.
    Ref<UserNoteContext> UserNote;
    Action<FavoriteUserTypeId> OnNoteSaved;
    Action<> OnNoteRemoved;
};

/// `PopupType::UserContactsChangePopup`
class UserContactsChangeState : public Object {
public:
    vantrel::ContactId ContactId;
    UserContactGroupId RecommendedGroupId;
    explicit UserContactsChangeState(vantrel::ContactId id, UserContactGroupId recommended = {})
        : ContactId(id), RecommendedGroupId(recommended) {}
};

}
