#pragma once

#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/JsonResponse.h"

namespace vantrel {

/// A call of one of the services that a login needs before there is a game server.
class OrvandiServiceRequest : public HttpRequest {
public:
    OrvandiServiceRequest(const String& method, const String& url)
        : HttpRequest(url, "POST", method), ServerMethod(method) {}

    String ServerMethod;
    /// What is sent; absent for an empty body.
    String Json;

protected:
    void OnPreBuildWebRequest() override;
    /// Once: the last chance to fill in `Json`.
    virtual void OnSending() {}

private:
    bool _built = false;
};

class OrvandiServiceResponse : public JsonResponse {
public:
    /// False for a fault.
    bool InitJsonOnOk();
    void InitJsonOnError(const ExceptionRef& e);

protected:
    virtual void OnJsonError() {}
    /// Keys of accounts are among what these services answer.
    bool IsSecret() const noexcept override { return true; }
};

/// Opens the error popup for what one of these services was asked.
void TellServiceFault(const String& tag, const Ref<FaultDto>& fault);

class BaseOrvandiServiceCmd : public NotifyingCmd {
public:
    Ref<OrvandiServiceRequest> Request() const noexcept;
    Ref<OrvandiServiceResponse> Response() const noexcept;

protected:
    /// Why the command failed. The base opens the error popup.
    virtual void OnError(const Ref<FaultDto>& faultDto);

    bool InitJsonOnOk() override { return Response()->InitJsonOnOk(); }
    void InitJsonOnError(const ExceptionRef& e) override { Response()->InitJsonOnError(e); }
    void OnError() override { OnError(Response()->FaultDto); }

    bool _errorPopupEnabled = true;
};

template <class Self, class TRequest, class TResponse>
class OrvandiServiceCmdOf : public HttpCmdOf<Self, TRequest, TResponse, BaseOrvandiServiceCmd> {
public:
    Ref<Self> DisableErrorPopup() { return this->_errorPopupEnabled = false, this->This(); }
};

}
