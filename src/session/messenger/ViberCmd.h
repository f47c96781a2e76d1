#pragma once

#include "base/Enum.h"
#include "net/CmdRecords.h"
#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/JsonRequestOf.h"
#include "net/JsonResponse.h"

namespace vantrel {

VANTREL_ENUM(ViberErrorCode, int32_t,
    Success = 0,
    InternalFailure = 1,
    BadAppId = 2,
    NotPermitted = 3,
    NotRegistered = 4,
    NotAuthenticated = 5,
    ReceiverNotReg = 6,
    InvalidData = 7,
    InvalidMessageType = 8,
    InvalidDestination = 9,
    NoSuitableDevice = 10,
    AppsApiBadParameters = 11,
    AppsApiAppBlocked = 12,
    AppsApiTimeout = 13,
    AppsApiMessageTypeBlocked = 14,
    RestStatusNoPostData = -200)

/// Base class of Viber's responses.
class ViberDto : public Object {
    VANTREL_OBJECT(ViberDto)
    ViberErrorCode Status = ViberErrorCode::Success;
};

class ViberRequest : public HttpRequest {
public:
    /// Creates a request to Viber. Throws if Viber isn't configured in this build.
    explicit ViberRequest(const String& method);

    String Json;

protected:
    void OnPreBuildWebRequest() override { HttpBody = Json; }
};

class ViberResponse : public JsonResponse {
public:
    /// The error code that Viber has sent. If there was no response, it stays `Success`, although the command has
    /// failed.
    ViberErrorCode ErrorCode = ViberErrorCode::Success;

    bool InitJsonOnOk();

protected:
    virtual ViberErrorCode GetStatus() const = 0;
    /// Returns true, because the responses contain data about the player's contacts.
    bool IsSecret() const noexcept override { return true; }
};

template <class T>
class ViberResponseOf : public JsonResponseOf<T, ViberResponse> {
protected:
    ViberErrorCode GetStatus() const override { return this->Dto->Status; }
};

class BaseViberCmd : public NotifyingCmd {
public:
    Ref<ViberResponse> Response() const noexcept;

protected:
    virtual void OnError(ViberErrorCode errorCode) {}

    bool InitJsonOnOk() override { return Response()->InitJsonOnOk(); }
    void InitJsonOnError(const ExceptionRef& e) override {}
    void OnError() override;

    bool _logoutEnabled = true;
};

/// A command to Viber. `TOut` must be a `ViberDto`.
template <class Self, class TIn, class TOut>
class ViberCmd
    : public CmdRecords<TIn, TOut, JsonRequestOf<TIn, ViberRequest>,
                        HttpCmdOf<Self, JsonRequestOf<TIn, ViberRequest>, ViberResponseOf<TOut>, BaseViberCmd>> {
public:
    /// Viber can report that the player isn't registered there. By default, the game then logs the player out of Viber.
    /// This function disables that.
    Ref<Self> DisableLogoutIfError() { return this->_logoutEnabled = false, this->This(); }

protected:
    using ViberCmd::CmdRecords::CmdRecords;
};
}
