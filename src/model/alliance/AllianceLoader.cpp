#include "model/alliance/AllianceLoader.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/EditAlliance.h"
#include "model/alliance/GetAllianceCmd.h"
#include "model/alliance/UserAllianceData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/HttpFailover.h"
#include "net/alliance/AllianceCmd.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

namespace {

constexpr TimeSpan Interval(30 * TimeSpan::TicksPerSecond);

/// The answer's envelope brings what has changed.
class AllianceRefreshCmd : public AllianceCmd<AllianceRefreshCmd, Void, Void> {
public:
    AllianceRefreshCmd() : AllianceCmd("Alliance.Refresh") {
        EventCategory = EventCategory::None;
        SetFailover(HttpFailover::Disabled());  // the next one comes soon anyway
    }

protected:
    void OnError(const Ref<vantrel::FaultDto>&) override {
        if (!ExplicitlyAborted()) LogFault();
    }
};

}

void AllianceLoader::Refresh(const UserEditGuard& user) {
    if (_isBusy) return;
    const auto& data = user.RawGameData()->AllianceData;
    const auto allianceId = data ? data->AllianceId : std::nullopt;
    if (_allianceId != allianceId) {
        if (_allianceId) user.Alliance().Clear();
        _allianceId = allianceId;
    }
    if (!allianceId) return;
    if (user.Alliance().HasAlliance())
        Update();
    else if (data->RankId != AllianceMemberRankId::Invited)
        Load(*allianceId);
}

bool AllianceLoader::IsTooEarly(std::optional<TimeSpan>& last) {
    const TimeSpan now = System::Clock().Elapsed();
    if (last && now - *last < Interval) return true;
    last = now;
    return false;
}

void AllianceLoader::Load(int64_t allianceId) {
    const auto note = AppModel::AllianceNotes()[allianceId];  // tells the segment
    if (!note || IsTooEarly(_loadTime)) return;
    _isBusy = true;
    New<GetAllianceCmd>(note)
        ->SwitchNotifierToSyncMode()
        ->IfOver([held = Ref(this)] { held->_isBusy = false; })
        ->Execute();
}

void AllianceLoader::Update() {
    if (IsTooEarly(_updateTime)) return;
    _isBusy = true;
    New<AllianceRefreshCmd>()
        ->SwitchNotifierToSyncMode()
        ->IfOver([held = Ref(this)] {
            held->_isBusy = false;
            if (!AppModel::IsActive()) return;
            EditAlliance([](UserEditGuard& user) { user.Alliance().Help().ProcessTemporaryResponses(); });
        })
        ->Execute();
}

}
