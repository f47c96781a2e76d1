#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Register.h"

namespace vantrel {

class AllianceTacticsNormalizableData;
class GlobalMessage;
class GroupCounter;
class Message;
class Quest;
class UserGameData;
class UserNote;

class RefreshResultsDto : public Object {
    VANTREL_OBJECT(RefreshResultsDto)
    List<Ref<UserNote>> UserNotes;
};

/// The data that each response about the player's state contains. Usually it has only the new revision, because the
/// client can apply the command's change itself. This is called a partial refresh. If the client has missed other
/// changes too, the response contains the complete state.
class ResponseDto : public Object {
    VANTREL_OBJECT(ResponseDto)
    DateTime ServerTime;
    int64_t RefreshTimeoutMs = 0;
    int64_t RefreshUserNoteTimeoutMs = 0;
    Ref<RefreshResultsDto> RefreshResults;
    List<Ref<Quest>> Quests;
    List<Ref<Message>> Messages;
    Ref<vantrel::AllianceTacticsNormalizableData> AllianceTacticsNormalizableData;
    /// The new revision of the player's state, or 0 if nothing has changed.
    int64_t UserRevision = 0;
    std::optional<int64_t> LastJournalClientId;
    std::optional<DateTime> UserNormalizationTime;
    List<Ref<GroupCounter>> MessagesCountByGroup;
    List<Ref<GlobalMessage>> ServiceGlobalMessages;
    Ref<vantrel::UserGameData> UserGameData;

    /// Set by the client, not by the server. The client counts how often responses have replaced the player's complete
    /// state. If this response has done so, this is the new count. Otherwise it is 0.
    int64_t UserRefresh = 0;
};

/// The data of a response to a command. `Value` is the command's output, for example whether a gift code was correct.
template <class T>
class ResponseDtoOf : public ResponseDto {
    VANTREL_OBJECT(ResponseDtoOf)
    Held<T> Value{};
};
VANTREL_TEMPLATE_TYPE((class T), ResponseDtoOf, (T), ResponseDto,
    FIELD(Value, "o"))

}
