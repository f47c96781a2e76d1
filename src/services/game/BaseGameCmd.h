#pragma once

#include <atomic>
#include <optional>

#include "net/HttpCmdOf.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/game/EventCategory.h"

namespace vantrel {

class GameCluster;
class GameRequest;
class GameResponse;
enum class ErrorSource : int32_t;

/// A command to the game server. It belongs to the session of the player in which it was started: an answer that comes
/// after the session has ended reaches nobody.
class BaseGameCmd : public NotifyingCmd {
public:
    BaseGameCmd();

    /// Drops the command, with no callback but the last, while the commands of a session are being aborted.
    void Execute() override;
    bool IsCurrentSession() const override;

    Ref<GameRequest> Request() const noexcept;
    Ref<GameResponse> Response() const noexcept;
    /// For the analytics, which hear of commands that have one.
    vantrel::EventCategory Category() const noexcept { return EventCategory; }
    std::optional<int64_t> EventValue() const noexcept { return _eventValue; }
    bool IsSessionIgnored() const noexcept { return _ignoreSession; }

protected:
    /// Why the command failed. The base opens the error popup.
    virtual void OnError(const Ref<FaultDto>& faultDto);
    /// Reacts to a fault and opens the popup, of one that needs a new login only if told so.
    void HandleError(const Ref<FaultDto>& faultDto, ErrorSource source, bool handleIfReloginOnly);

    void LogFault() const;

    void SetAddress(const String& address);
    void SetCluster(const GameCluster& cluster);
    /// Throws when it isn't known.
    void SetCluster(int32_t clusterId);

    bool OnHttpStarting() override;
    void OnHttpOk(bool fromCommandCache) override;
    void OnHttpError(const ExceptionRef& e) override;
    void OnHttpFinished() override;
    bool InitJsonOnOk() override;
    void InitJsonOnError(const ExceptionRef& e) override;
    void OnError() override;

    /// A command with a category sets it in its constructor.
    vantrel::EventCategory EventCategory = vantrel::EventCategory::None;
    /// What the analytics hear beside the command's name, such as the id of a quest.
    std::optional<int64_t> _eventValue;
    bool _ignoreSession = false;
    bool _errorPopupEnabled = true;

private:
    friend class GameCmdCoordinator;

    std::atomic<bool> _isExecuted = false;
    /// In which it was started; until then the one in which it was made.
    int32_t _session;
};

struct GlobalEventGameCmdError : GlobalEventCmdError {
    Ref<BaseGameCmd> Command;

    /// Absent without a command.
    String Tag() const;
    Ref<vantrel::FaultDto> FaultDto() const;
};

/// Gives a game command its types and the calls that chain; see `HttpCmdOf`.
template <class Self, class TRequest, class TResponse, class Base = BaseGameCmd>
class GameCmdOf : public HttpCmdOf<Self, TRequest, TResponse, Base> {
public:
    using HttpCmdOf<Self, TRequest, TResponse, Base>::HttpCmdOf;

    /// Belongs to no session: always starts, and always hears its answer.
    Ref<Self> IgnoreSession() { return this->_ignoreSession = true, this->This(); }
    Ref<Self> DisableErrorPopup() { return this->_errorPopupEnabled = false, this->This(); }
    // In place of the player's own segment.
    Ref<Self> SetAddress(const String& address) { return Base::SetAddress(address), this->This(); }
    Ref<Self> SetCluster(const GameCluster& cluster) { return Base::SetCluster(cluster), this->This(); }
    Ref<Self> SetCluster(int32_t clusterId) { return Base::SetCluster(clusterId), this->This(); }
};

}
