#include "model/commands/RequestResponseManager.h"

#include <algorithm>
#include <span>

#include "base/Exception.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "core/ModelManager.h"
#include "model/commands/RequestField.h"
#include "model/commands/ResponseDto.h"
#include "model/commands/ResponseStep.h"
#include "model/commands/WaitForUser.h"
#include "model/player/Normalizer.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

static constinit Logger Log("RequestResponseManager");

namespace {

using enum RequestFieldId;

constexpr RequestFieldId UndoOrder[] = {
    MessagesMarkAsReadIds,
    ReadAchievementDtos,
    MessagesRemoveIds,
    ClickedResourceBuildingIds,
    GlobalMessagesMarkAsReadIds,
    FavoriteUsers,
    FavoriteLocations,
    DragonHitsMade,
    OpenedBoxes,
    MarkedQuestsAsRead,
    UpdatedSettings,
    UpdatedChatSettings,
    LastVipChatMessageId,
};
constexpr RequestFieldId ApplyOrder[] = {
    MessagesMarkAsReadIds,
    MessagesRemoveIds,
    GlobalMessagesMarkAsReadIds,
    FavoriteUsers,
    FavoriteLocations,
    ClickedResourceBuildingIds,
    UpdatedSettings,
    UpdatedChatSettings,
    LastVipChatMessageId,
    DragonHitsMade,
    OpenedBoxes,
    ReadAchievementDtos,
    MarkedQuestsAsRead,
};

constexpr const char* Names[] = {
#define X(Name) #Name,
    VANTREL_REQUEST_FIELDS(X)
#undef X
};

/// Throws if a feature has registered an `Undo` or `Apply` function for a field of `RequestDto`, but `UndoOrder` or
/// `ApplyOrder` doesn't list this field. Without this check, nobody would notice that the function is never called.
void CheckOrders() {
    const auto check = [](const RequestField& field, bool hasStep, const char* step,
                          std::span<const RequestFieldId> order) {
        if (hasStep && std::ranges::count(order, field.Id) == 0)
            throw InvalidOperationException(Format("RequestResponseManager.cpp must list {0} in {1}Order",
                                                   Names[static_cast<size_t>(field.Id)], step));
    };
    for (const auto* field : Registered<RequestField>()) {
        check(*field, field->HasUndo(), "Undo", UndoOrder);
        check(*field, field->Apply != nullptr, "Apply", ApplyOrder);
    }
}

/// Returns the registered functions for a field of a request. Returns null if the program was linked without the
/// feature that registers them.
const RequestField* Find(RequestFieldId id) {
    for (const auto* field : Registered<RequestField>())
        if (field->Id == id) return field;
    return nullptr;
}

/// Calls `step` for each field in `fields`. If `step` throws, logs the exception with `tag` and continues with the next
/// field. Skips fields that no feature has registered.
template <class Step>
void ForEach(std::span<const RequestFieldId> fields, const char* tag, Step step) {
    for (const auto id : fields) {
        const auto* field = Find(id);
        if (!field) continue;
        try {
            step(*field);
        } catch (...) {
            Log.Error(tag, ExceptionRef::Current());
        }
    }
}

void RunSteps(std::initializer_list<ResponseStepId> steps, UserEditGuard& user, const Ref<ResponseDto>& dto) {
    for (const auto step : steps) RequestResponseManager::Run(step, user, dto);
}

Ref<RequestResponseManager> Make() {
    CheckOrders();
    return New<RequestResponseManager>();
}

}

VANTREL_MANAGER(ServerRequestResponse, RequestResponseManager, .Make = &Make)

void RequestResponseManager::Run(ResponseStepId step, UserEditGuard& user, const Ref<ResponseDto>& dto) {
    for (const auto* each : Registered<ResponseStep>())
        if (each->Id == step) each->Run(user, dto);
}

/// Fills the data that all requests have in common: the version of the player's state that the client knows, and the
/// player's small actions since the last request, such as reading a message.
void RequestResponseManager::InitRequestDto(RequestDto& dto) {
    auto user = AppModel::EditUser();
    const DateTime now = AppModel::ServerTime().UtcNow();
    dto.KnownUserRevision = user.Revision();
    dto.KnownServerTime = now;
    dto.UserRefreshes = _userRefreshes;
    // The client stores the names and other public data of players. The data can change, so request it again from time
    // to time.
    if (IsRefreshKnownUserNotesNeeded(now)) {
        _knownUserNotesLastUpdateTime = now;
        dto.RefreshRequests = New<RefreshRequestsDto>();
        dto.RefreshRequests->RefreshKnownUserNotes = true;
    }
    if (const auto start = SessionStartTime()) {
        dto.CurrentUserSessionStartTime = start;
        dto.CurrentUserSessionInGameTimeMs = (now - *start).Ticks() / TimeSpan::TicksPerMillisecond;
    }
    // Each feature stores the player's small actions until the next request. Purge() moves them to `dto`, so that they
    // aren't sent twice. If the request fails, UndoRequestDto() moves them back.
    for (size_t i = 0; i < static_cast<size_t>(RequestFieldId::Count); ++i)
        if (const auto* field = Find(static_cast<RequestFieldId>(i))) field->Purge(user, dto);
    dto.IsForceRefresh = _fullRefresh;
}

void RequestResponseManager::UndoRequestDto(const Ref<RequestDto>& dto) {
    if (!dto || !AppModel::IsActive()) return;
    auto user = WaitForUser();
    const bool isNewState = dto->UserRefreshes != _userRefreshes;
    ForEach(UndoOrder, "UndoRequestDto", [&](const RequestField& field) { field.TakeBack(user, *dto, isNewState); });
}

void RequestResponseManager::ConfirmRequestDto(const RequestDto& dto, const Ref<ResponseDto>& answer) {
    // `_userRefreshes` counts how often the state was replaced. `dto` contains the count from before the request was
    // sent. If `answer` has replaced the state, it contains the count from after that.
    const bool isReplaced = dto.UserRefreshes != _userRefreshes;
    const bool isReplacedByAnswer = answer && answer->UserRefresh == _userRefreshes;
    if (!isReplaced || isReplacedByAnswer) return;  // the state contains the actions
    const bool hasActions = std::ranges::any_of(UndoOrder, [&](RequestFieldId id) {
        const auto* field = Find(id);
        return field && field->HasActions(dto);
    });
    if (hasActions) SetFullRefresh();
}

bool RequestResponseManager::IsRefreshKnownUserNotesNeeded(DateTime now) const {
    const int64_t elapsed = (now - _knownUserNotesLastUpdateTime).Ticks();
    return elapsed < 0 || elapsed / TimeSpan::TicksPerMillisecond >= _knownUserNotesRefreshTimeoutMs;
}

std::optional<DateTime> RequestResponseManager::SessionStartTime() const noexcept {
    const DateTime time = _sessionStartTime;
    return time.IsSet() ? std::optional(time) : std::nullopt;
}

/// Each response can contain messages, quests and the public data of players (`UserNotes`). Automatic refreshes pass
/// false for `updateUser` while a command of the player is running, because the response to the command will contain
/// the new state.
bool RequestResponseManager::ProcessResponseDto(const Ref<ResponseDto>& dto, bool updateUser) {
    if (!dto || !AppModel::IsActive()) return true;
    AppModel::ServerTime().SetUtcNow(dto->ServerTime);
    _knownUserNotesRefreshTimeoutMs = dto->RefreshUserNoteTimeoutMs;

    auto user = WaitForUser();
    if (dto->RefreshResults && dto->RefreshResults->UserNotes) _knownUserNotesLastUpdateTime = dto->ServerTime;
    using enum ResponseStepId;
    RunSteps({UserNotes, Quests, AllianceTactics, Messages, ServiceMessages}, user, dto);
    if (!updateUser) return false;
    try {
        return UpdateUser(user, dto);
    } catch (...) {
        SetFullRefresh();  // a part of the response may already have been applied
        throw;
    }
}

/// Updates the player's state after a response. Usually the server only confirms the command and sends the number of
/// the new revision. Then returns false, and the command must apply its change itself. Returns true if the state
/// already contains the change.
bool RequestResponseManager::UpdateUser(UserEditGuard& user, const Ref<ResponseDto>& dto) {
    const bool isRequestedState = _fullRefresh && dto->UserGameData;
    const bool isNewer = dto->UserRevision != 0 && user.Revision() < dto->UserRevision;
    if (!isRequestedState && !isNewer) return true;  // the client already has this version or a later one

    using enum ResponseStepId;
    // Usually the server doesn't send the player's state, but only its new revision and the server's time. Then
    // UpdateOnPartialUserRefresh() stores the revision and returns true, and the client advances its own state to the
    // present. The server can also leave out the time. Then the code below runs as after a complete state.
    if (!dto->UserGameData &&
        user.RawGameData()->UpdateOnPartialUserRefresh(dto->UserRevision, dto->UserNormalizationTime)) {
        Normalizer::Normalize(user);
        return false;
    }
    RunSteps({AllianceRank}, user, dto);
    if (dto->UserGameData) {
        RefreshUser(user, *dto);
        RunSteps({OwnNote, Journal}, user, dto);
    }
    Normalizer::Normalize(user);
    RunSteps({KnownNotes, CooperativeAttack}, user, dto);
    return true;
}

/// Replaces the player's state by the complete one from the server. Then applies the small actions of the player again
/// that the server doesn't know yet, such as reading a message.
void RequestResponseManager::RefreshUser(UserEditGuard& user, ResponseDto& dto) {
    _fullRefresh = false;
    dto.UserRefresh = ++_userRefreshes;
    // While a command is running, the client only estimates the resources (`Light`), and keeps the exact ones of the
    // old state. The new state contains exact resources. So end the estimation, but don't restore the old ones.
    Normalizer::SetMode(user, NormalizationMode::Full, /*restore=*/false);
    user.UpdateOnFullUserRefresh(dto.UserGameData);
    ForEach(ApplyOrder, "RefreshUser", [&](const RequestField& field) {
        if (field.Apply) field.Apply(user);
    });
    Log.Warn("Full User Refresh");
}

}
