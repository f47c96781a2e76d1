#pragma once

#include <atomic>
#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class RequestDto;
class ResponseDto;
class UserEditGuard;
enum class ResponseStepId : uint8_t;

/// Keeps the player's state in step with the server's: fills the envelope of each request about it and applies that of
/// each answer. From any thread; what changes the state takes the edit guard.
class RequestResponseManager : public Object {
public:
    /// Takes along what the server is owed. When that fails, `dto` holds what was taken.
    void InitRequestDto(RequestDto& dto);
    /// The request has failed: what it took along is owed again. An absent one took nothing.
    void UndoRequestDto(const Ref<RequestDto>& dto);
    /// The request was accepted, with this answer. If another one has replaced the state meanwhile, that may lack what
    /// the request took along: the next request asks for all of it. Under a guard.
    void ConfirmRequestDto(const RequestDto& dto, const Ref<ResponseDto>& answer);
    /// Applies an answer, to the player's own state only if `updateUser`. False for a partial refresh: the command must
    /// then make its change itself.
    bool ProcessResponseDto(const Ref<ResponseDto>& dto, bool updateUser);
    /// Runs a step that belongs to no envelope alone.
    static void Run(ResponseStepId step, UserEditGuard& user, const Ref<ResponseDto>& dto);

    /// The state isn't what the server's is: the next request asks for all of it.
    void SetFullRefresh() noexcept { _fullRefresh = true; }
    /// How often the whole state was replaced. Under a guard.
    int64_t UserRefreshes() const noexcept { return _userRefreshes; }

    /// How long notes of other players are good for; 0 before the server has told.
    int64_t KnownUserNotesRefreshTimeoutMs() const noexcept { return _knownUserNotesRefreshTimeoutMs; }
    bool IsRefreshKnownUserNotesNeeded(DateTime now) const;

    /// In server time, when the player signed in.
    std::optional<DateTime> SessionStartTime() const noexcept;
    void SetSessionStartTime(DateTime time) noexcept { _sessionStartTime = time; }

private:
    bool UpdateUser(UserEditGuard& user, const Ref<ResponseDto>& dto);
    void RefreshUser(UserEditGuard& user, ResponseDto& dto);

    std::atomic<bool> _fullRefresh = false;
    std::atomic<int64_t> _knownUserNotesRefreshTimeoutMs = 0;
    std::atomic<DateTime> _sessionStartTime = DateTime();
    // Under the guard.
    DateTime _knownUserNotesLastUpdateTime;
    int64_t _userRefreshes = 0;
};

}
