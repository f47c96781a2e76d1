#include "model/alliance/AllianceLoader.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/EditAlliance.h"
#include "model/alliance/GetAllianceCmd.h"
#include "model/alliance/UserAllianceData.h"
#include "model/commands/AllianceCmd.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/HttpFailover.h"

namespace vantrel {

namespace {

/// Loads the latest changes of the alliance. The command needs no output of its own, because the response to any
/// alliance command contains the changes.
class AllianceRefreshCmd : public AllianceCmd<AllianceRefreshCmd, Void, Void> {
public:
    AllianceRefreshCmd() : AllianceCmd("Alliance.Refresh") {
        EventCategory = EventCategory::None;  // don't report the refreshes to the analytics
        SetFailover(HttpFailover::Disabled());  // no retry is needed, because the next refresh follows soon
    }

protected:
    /// Only logs the error, because the player hasn't triggered this request. A request that the client has aborted
    /// itself isn't an error.
    void OnError(const Ref<vantrel::FaultDto>&) override {
        if (!ExplicitlyAborted()) LogFault();
    }
};

}

/// Called after each refresh of the alliance. After the player has answered a request for help, the server may still
/// send the request as open. So the client hides the request for two refreshes, and counts them here.
static void CountRefreshForHiddenRequests() {
    try {
        EditAlliance([](UserEditGuard& user) { user.Alliance().Help().ProcessTemporaryResponses(); });
    } catch (const InvalidOperationException&) {
        if (AppModel::IsActive()) throw;  // otherwise the player has signed out meanwhile
    }
}

/// Keeps the alliance's data up to date. After the player has joined an alliance, `_load` loads the whole alliance
/// once. Then `_update` requests its changes regularly. After the player has left the alliance, its data is removed.
void AllianceLoader::Refresh(const UserEditGuard& user) {
    if (_load->IsRunning() || _update->IsRunning()) return;
    const auto& data = user.RawGameData()->AllianceData;
    const auto allianceId = data ? data->AllianceId : std::nullopt;
    if (_allianceId != allianceId) {
        if (_allianceId) user.Alliance().Clear();
        _allianceId = allianceId;
        _load = New<QuietRequest>(Interval);  // a new `QuietRequest` can send at once, without the interval
    }
    if (!allianceId) return;
    if (user.Alliance().HasAlliance()) {
        // CountRefreshForHiddenRequests() is called at the end of each refresh, even if the refresh has failed.
        if (_update->CanSend())
            _update->Send(New<AllianceRefreshCmd>()->SwitchNotifierToSyncMode(), &CountRefreshForHiddenRequests);
        return;
    }
    const bool isOnlyInvited = data->RankId == AllianceMemberRankId::Invited;
    if (isOnlyInvited || !_load->CanSend()) return;
    // The public data of an alliance says which game server stores the alliance. If this data isn't cached yet, send
    // nothing now. The next call of Refresh() tries again.
    if (const auto note = AppModel::AllianceNotes()[*allianceId])
        _load->Send(New<GetAllianceCmd>(note)->SwitchNotifierToSyncMode());
}

void AllianceLoader::Update() {
    New<QuietRequest>()->Send(New<AllianceRefreshCmd>()->SwitchNotifierToSyncMode());
}

}
