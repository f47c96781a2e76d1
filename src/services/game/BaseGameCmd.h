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

/// A command to the game server. It belongs to the player's session in which it was started. If the session has ended,
/// the response is ignored.
class BaseGameCmd : public NotifyingCmd {
public:
    BaseGameCmd();

    /// Sends the command. While the player's session is ending, sends nothing and only calls the callback that was set
    /// with IfOver().
    void Execute() override;
    bool IsCurrentSession() const override;

    Ref<GameRequest> Request() const noexcept;
    Ref<GameResponse> Response() const noexcept;
    /// The category under which the analytics report this command. Commands without a category aren't reported.
    vantrel::EventCategory Category() const noexcept { return EventCategory; }
    std::optional<int64_t> EventValue() const noexcept { return _eventValue; }
    bool IsSessionIgnored() const noexcept { return _ignoreSession; }

protected:
    /// Called if the command has failed. `faultDto` contains the reason. The default implementation opens the error
    /// popup.
    virtual void OnError(const Ref<FaultDto>& faultDto);
    /// Opens the error popup. If `handleIfReloginOnly` is true, opens it only if the player must log in again.
    void HandleError(const Ref<FaultDto>& faultDto, ErrorSource source, bool handleIfReloginOnly);

    void LogFault() const;

    void SetAddress(const String& address);
    void SetCluster(const GameCluster& cluster);
    /// Selects the world (cluster) to which the command is sent. Throws if the client doesn't know this world.
    void SetCluster(int32_t clusterId);

    bool OnHttpStarting() override;
    void OnHttpOk(bool fromCommandCache) override;
    void OnHttpError(const ExceptionRef& e) override;
    void OnHttpFinished() override;
    bool InitJsonOnOk() override;
    void InitJsonOnError(const ExceptionRef& e) override;
    void OnError() override;

    /// The category of this command in the analytics. Commands set it in their constructor.
    vantrel::EventCategory EventCategory = vantrel::EventCategory::None;
    /// Additional value for the analytics, such as the id of a quest.
    std::optional<int64_t> _eventValue;
    bool _ignoreSession = false;
    bool _errorPopupEnabled = true;

private:
    friend class GameCmdCoordinator;

    std::atomic<bool> _isExecuted = false;
    /// The number of the player's session to which the command belongs. This is the session in which the command was
    /// created. The start of the command sets it again, because a new session may have begun since then.
    int32_t _session;
};

struct GlobalEventGameCmdError : GlobalEventCmdError {
    Ref<BaseGameCmd> Command;

    /// Returns the name of the command that has failed. Returns null if the error doesn't belong to a command. For
    /// example, the server can refuse a request for help some time after the player has sent it.
    String Tag() const;
    Ref<vantrel::FaultDto> FaultDto() const;
};

/// Adds the types of the request and the response to a game command, and functions that set its options. They return
/// the command, so that their calls can be chained.
template <class Self, class TRequest, class TResponse, class Base = BaseGameCmd>
class GameCmdOf : public HttpCmdOf<Self, TRequest, TResponse, Base> {
public:
    using HttpCmdOf<Self, TRequest, TResponse, Base>::HttpCmdOf;

    /// Makes the command independent of the player's session: it can always start, and its response is always
    /// processed.
    Ref<Self> IgnoreSession() { return this->_ignoreSession = true, this->This(); }
    Ref<Self> DisableErrorPopup() { return this->_errorPopupEnabled = false, this->This(); }
    // Normally, a command is sent to the server that manages the player. SetAddress() and SetCluster() select another
    // server, for example to get data about players in another world.
    Ref<Self> SetAddress(const String& address) { return Base::SetAddress(address), this->This(); }
    Ref<Self> SetCluster(const GameCluster& cluster) { return Base::SetCluster(cluster), this->This(); }
    Ref<Self> SetCluster(int32_t clusterId) { return Base::SetCluster(clusterId), this->This(); }
};

}
