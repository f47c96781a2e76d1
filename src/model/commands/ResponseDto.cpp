/*
 * Registers both response types, so that the generic JSON code can fill them from the server's
 * text. A key such as "t" must match what the server sends. `UserRefresh` isn't listed, because
 * the client sets it itself.
 */
#include "model/commands/ResponseDto.h"

#include "model/alliance/AllianceTacticsData.h"
#include "model/map/UserNote.h"
#include "model/messages/GlobalMessage.h"
#include "model/messages/Message.h"
#include "model/messages/UserMessageData.h"
#include "model/player/UserGameData.h"
#include "model/quests/Quest.h"

namespace vantrel {

// The key "n" belongs to `UserNormalizationTime` in `ResponseDto`. Each type has its own keys.
VANTREL_TYPE(RefreshResultsDto, Object,
    FIELD(UserNotes, "n"))

VANTREL_TYPE(ResponseDto, Object,
    FIELD(ServerTime, "t"),
    FIELD(RefreshTimeoutMs, "e"),
    FIELD(RefreshUserNoteTimeoutMs, "f"),
    FIELD(RefreshResults, "r"),
    FIELD(Quests, "q"),
    FIELD(Messages, "m"),
    FIELD(AllianceTacticsNormalizableData, "an"),
    FIELD(UserRevision, "v"),
    FIELD(LastJournalClientId, "j"),
    FIELD(UserNormalizationTime, "n"),
    FIELD(MessagesCountByGroup, "s"),
    FIELD(ServiceGlobalMessages, "z"),
    FIELD(UserGameData, "g"))

}
