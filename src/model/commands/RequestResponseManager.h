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

/// Keeps the player's state up to date with the server. Adds the common data to each request, and applies the data of
/// each response. The class is thread-safe.
class RequestResponseManager : public Object {
public:
    /// Fills the data that all requests contain. This includes small actions of the player, such as reading a message.
    /// They are moved from the player's state to `dto`, so that they aren't sent twice. If the request fails, call
    /// UndoRequestDto() to move them back.
    void InitRequestDto(RequestDto& dto);
    /// Call this if a request has failed. Moves the small actions of the player from `dto` back to the player's state,
    /// so that the next request contains them. `dto` may be null.
    void UndoRequestDto(const Ref<RequestDto>& dto);
    /// Call this if the server has accepted a request. Checks if the player's state contains the small actions that
    /// were reported in `dto`. They may be missing if another response has replaced the complete state meanwhile. Then
    /// the next request asks for the complete state again. The caller must hold a `UserEditGuard`.
    void ConfirmRequestDto(const RequestDto& dto, const Ref<ResponseDto>& answer);
    /// Applies the data of a response. Pass false for `updateUser` to leave the player's own state as it is, for
    /// example while another command is changing it. Returns false if the command must still apply its change to the
    /// state, because the response doesn't contain the complete state.
    bool ProcessResponseDto(const Ref<ResponseDto>& dto, bool updateUser);
    /// Calls the functions that features have registered for `step`, for example to store new messages.
    static void Run(ResponseStepId step, UserEditGuard& user, const Ref<ResponseDto>& dto);

    /// Call this if the client's state may differ from the server's. The next request asks for the complete state.
    void SetFullRefresh() noexcept { _fullRefresh = true; }
    /// Returns how often the complete state was replaced. The caller must hold a `UserReadGuard`.
    int64_t UserRefreshes() const noexcept { return _userRefreshes; }

    /// Returns for how many milliseconds the public data of other players is valid. Returns 0 until the server has sent
    /// the value.
    int64_t KnownUserNotesRefreshTimeoutMs() const noexcept { return _knownUserNotesRefreshTimeoutMs; }
    bool IsRefreshKnownUserNotesNeeded(DateTime now) const;

    /// Returns when the player has signed in, in server time.
    std::optional<DateTime> SessionStartTime() const noexcept;
    void SetSessionStartTime(DateTime time) noexcept { _sessionStartTime = time; }

private:
    bool UpdateUser(UserEditGuard& user, const Ref<ResponseDto>& dto);
    void RefreshUser(UserEditGuard& user, ResponseDto& dto);

    std::atomic<bool> _fullRefresh = false;
    std::atomic<int64_t> _knownUserNotesRefreshTimeoutMs = 0;
    std::atomic<DateTime> _sessionStartTime = DateTime();
    // Use these members only while you hold a `UserEditGuard`.
    DateTime _knownUserNotesLastUpdateTime;
    int64_t _userRefreshes = 0;
};

}
