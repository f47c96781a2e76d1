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

/// The data that each response about the player's state contains. If the client's state only lacks the command's own
/// change, the server sends just a new revision. This is called a partial refresh. Otherwise it sends the complete
/// state.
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

    /// Set by the client, which counts how often the server has replaced the player's complete state. This is the count
    /// after this response, or 0 if this response hasn't replaced the state.
    int64_t UserRefresh = 0;
};

/// The data of a response, with the output of a command.
template <class T>
class ResponseDtoOf : public ResponseDto {
    VANTREL_OBJECT(ResponseDtoOf)
    Held<T> Value{};
};
VANTREL_TEMPLATE_TYPE((class T), ResponseDtoOf, (T), ResponseDto, nullptr,
    FIELD(Value, "o"))

}
