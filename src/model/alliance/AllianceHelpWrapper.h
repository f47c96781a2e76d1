#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class UserAllianceHelpData;
class UserAllianceHelpRequest;

class AllianceHelpWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceHelpWrapper.OnChanged"};

    /// Absent where the alliance's members can't help one another.
    Ref<UserAllianceHelpData> UserHelpData() const;
    /// The player's own; absent without an alliance.
    List<Ref<UserAllianceHelpRequest>> GetUserRequests() const;
    // With the completed ones, which only wait for the player to close them, or without.
    Ref<UserAllianceHelpRequest> GetUserRequest(int64_t requestId, bool returnCompleted) const;
    Ref<UserAllianceHelpRequest> GetUserRequestByPersonalId(int64_t personalRequestId, bool returnCompleted) const;
};

class AllianceHelpWrapper : public AllianceHelpWrapperReadOnly {
public:
    using AllianceHelpWrapperReadOnly::AllianceHelpWrapperReadOnly;
};

}
