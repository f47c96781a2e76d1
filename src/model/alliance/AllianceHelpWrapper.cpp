#include "model/alliance/AllianceHelpWrapper.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/UserAllianceData.h"
#include "model/player/UserGameData.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/AllianceSettings.h"

namespace vantrel {

Ref<UserAllianceHelpData> AllianceHelpWrapperReadOnly::UserHelpData() const {
    const auto features = AppModel::Settings().Features();
    const auto& alliance = GameData().AllianceData;
    return features && features->AllianceHelp->Enabled && alliance ? alliance->AllianceHelpData : nullptr;
}

List<Ref<UserAllianceHelpRequest>> AllianceHelpWrapperReadOnly::GetUserRequests() const {
    const auto data = Alliance() ? UserHelpData() : nullptr;
    return data ? data->Requests : nullptr;
}

/// The first request that has this id and isn't further than allowed.
static Ref<UserAllianceHelpRequest> Find(const List<Ref<UserAllianceHelpRequest>>& requests,
                                         int64_t UserAllianceHelpRequest::*member, int64_t id, bool returnCompleted) {
    const auto last = returnCompleted ? AllianceHelpRequestState::Completed : AllianceHelpRequestState::Approved;
    if (!requests) return nullptr;
    return requests.FirstOrDefault(
        [&](const auto& request) { return (*request).*member == id && request->State <= last; });
}

Ref<UserAllianceHelpRequest> AllianceHelpWrapperReadOnly::GetUserRequest(int64_t requestId, bool returnCompleted) const {
    return Find(GetUserRequests(), &UserAllianceHelpRequest::Id, requestId, returnCompleted);
}

Ref<UserAllianceHelpRequest> AllianceHelpWrapperReadOnly::GetUserRequestByPersonalId(int64_t personalRequestId,
                                                                                     bool returnCompleted) const {
    return Find(GetUserRequests(), &UserAllianceHelpRequest::PersonalRequestId, personalRequestId, returnCompleted);
}

}
