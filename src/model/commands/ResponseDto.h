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

/// What comes with every answer about the player's state. Its new revision alone is a partial refresh: the client's own
/// change was all there was to it. Otherwise the whole state comes along.
class ResponseDto : public Object {
    VANTREL_OBJECT(ResponseDto)
    DateTime ServerTime;
    int64_t RefreshTimeoutMs = 0;
    int64_t RefreshUserNoteTimeoutMs = 0;
    Ref<RefreshResultsDto> RefreshResults;
    List<Ref<Quest>> Quests;
    List<Ref<Message>> Messages;
    Ref<vantrel::AllianceTacticsNormalizableData> AllianceTacticsNormalizableData;
    /// 0 when nothing has changed.
    int64_t UserRevision = 0;
    std::optional<int64_t> LastJournalClientId;
    std::optional<DateTime> UserNormalizationTime;
    List<Ref<GroupCounter>> MessagesCountByGroup;
    List<Ref<GlobalMessage>> ServiceGlobalMessages;
    Ref<vantrel::UserGameData> UserGameData;

    /// When it has replaced the whole state: which refresh that was. Not sent.
    int64_t UserRefresh = 0;
};

/// With the output of a command.
template <class T>
class ResponseDtoOf : public ResponseDto {
    VANTREL_OBJECT(ResponseDtoOf)
    Held<T> Value{};
};
VANTREL_TEMPLATE_TYPE((class T), ResponseDtoOf, (T), ResponseDto, nullptr,
    FIELD(Value, "o"))

}
