#include "model/messages/JournalManager.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "core/LogManager.h"
#include "core/ModelManager.h"
#include "json/JsonMain.h"
#include "model/commands/RequestResponseManager.h"
#include "model/commands/ResponseDto.h"
#include "model/commands/ResponseStep.h"
#include "model/messages/JournalRecord.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

static constinit Logger Log("JournalManager");

VANTREL_MANAGER(Journal, JournalManager)

VANTREL_TYPE(JournalRefreshInput, Object,
    FIELD(LastKnownClientJournalRecordId, "i"))
VANTREL_TYPE(JournalRefreshOutput, Object, FIELD(Records, "r"))

void JournalManager::SetLastJournalId(std::optional<int64_t> id) {
    const std::lock_guard lock(_lock);
    _lastJournalId = id;
}

std::optional<int64_t> JournalManager::LastJournalId() const {
    const std::lock_guard lock(_lock);
    return _lastJournalId;
}

Ref<JournalRefreshInput> JournalManager::AutorefreshStarting() const {
    const auto last = LastJournalId();
    if (!last) return nullptr;
    auto input = New<JournalRefreshInput>();
    input->LastKnownClientJournalRecordId = *last;
    return input;
}

/// Other players can change this player's state on the server, for example when they help with a construction. The
/// server writes a record of each such change to a journal. If a change fails, requests the whole state from the
/// server.
void JournalManager::AutorefreshSucceeded(const Ref<JournalRefreshOutput>& response) {
    if (!response || response->Records.IsNullOrEmpty()) return;
    auto user = AppModel::EditUser();
    // Read the id while the player's state is locked, so that no other thread applies journal records in the meantime.
    const auto lastAppliedId = LastJournalId();
    if (!lastAppliedId) return;
    const auto records = response->Records.Where([&](const auto& record) { return record->ClientId > *lastAppliedId; })
                             .OrderBy([](const auto& record) { return record->ClientId; });
    for (const auto& record : records) {
        // The revision is the version number of the player's state. A state with a higher revision than the record
        // already contains the change. If the record's revision is below 1, the server hasn't set it, so make the
        // change.
        const bool isAlreadyInState = record->Revision >= 1 && record->Revision < user.Revision();
        if (isAlreadyInState) continue;
        SetLastJournalId(record->ClientId);
        try {
            ApplyEvent(user, record);
        } catch (...) {
            Log.Error(Format("Record {0}", record->ClientId), ExceptionRef::Current());
            // The id of this record is already stored as the last one, so the server won't send the record again.
            // Request the whole state instead, because it contains the change.
            AppModel::ServerRequestResponse().SetFullRefresh();
            return;
        }
    }
}

void JournalManager::ApplyEvent(UserEditGuard& user, const Ref<JournalRecord>& record) {
    if (!record) throw ArgumentNullException("record");
    if (const auto event = record->GetEvent())
        event->Apply(user);
    else
        Log.ErrorFormat("Event not found. Record: {0}", JsonMain::ToJsonStr(record));
}

VANTREL_RESPONSE_STEP(Journal, [](UserEditGuard&, const Ref<ResponseDto>& dto) {
    if (dto->LastJournalClientId) AppModel::Journal().SetLastJournalId(dto->LastJournalClientId);
})

}
