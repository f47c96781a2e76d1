#pragma once

#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/JsonResponse.h"

namespace vantrel {

/// A request to the authentication service or the bundle service. The login needs both before it knows the game server.
class OrvandiServiceRequest : public HttpRequest {
public:
    OrvandiServiceRequest(const String& method, const String& url)
        : HttpRequest(url, "POST", method), ServerMethod(method) {}

    String ServerMethod;
    /// The body of the request, or null if it is empty.
    String Json;

protected:
    void OnPreBuildWebRequest() override;
    /// Called once, before the request is sent. Subclasses can set `Json` here.
    virtual void OnSending() {}

private:
    bool _built = false;
};

class OrvandiServiceResponse : public JsonResponse {
public:
    /// Reads the body of the response. Returns false if it contains a fault.
    bool InitJsonOnOk();
    void InitJsonOnError(const ExceptionRef& e);

protected:
    virtual void OnJsonError() {}
    /// Returns true, because the responses can contain keys of accounts.
    bool IsSecret() const noexcept override { return true; }
};

/// Opens the error popup for a fault of the authentication service or the bundle service.
void ShowServiceFault(const String& tag, const Ref<FaultDto>& fault);

class BaseOrvandiServiceCmd : public NotifyingCmd {
public:
    Ref<OrvandiServiceRequest> Request() const noexcept;
    Ref<OrvandiServiceResponse> Response() const noexcept;

protected:
    /// Called with the reason of a failure. The default implementation opens the error popup.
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
