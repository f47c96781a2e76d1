#pragma once

#include "net/CmdRecords.h"
#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/JsonRequestOf.h"
#include "net/JsonResponse.h"

namespace vantrel {

class BillingRequest : public HttpRequest {
public:
    explicit BillingRequest(const String& apiUrl) : HttpRequest(apiUrl, "POST", apiUrl) {}

    /// Does nothing, so the URL from the constructor can't be changed. A purchase must use the same URL from start to
    /// end.
    void SetUrl(String) override {}
    String ContentType() const override { return "application/json"; }

    String Json;

protected:
    void OnPreBuildWebRequest() override;
};

class BillingResponse : public JsonResponse {
public:
    /// Reads the body of the response. Returns false if the HTTP status isn't 200. The body then contains the fault.
    bool InitJsonOnOk();
    void InitJsonOnError(const ExceptionRef& e);
};

class BaseBillingCmd : public NotifyingCmd {
public:
    Ref<BillingResponse> Response() const noexcept;

protected:
    /// Opens the error popup. Not called if the popup is disabled.
    virtual void HandleError(const Ref<FaultDto>& faultDto);

    bool InitJsonOnOk() override { return Response()->InitJsonOnOk(); }
    void InitJsonOnError(const ExceptionRef& e) override { Response()->InitJsonOnError(e); }
    void OnError() override;

    bool _errorPopupEnabled = true;
};

/// A command to the payment service, for example to start a purchase. The constructor takes the URL of the command.
template <class Self, class TIn, class TOut>
class BillingCmd
    : public CmdRecords<TIn, TOut, JsonRequestOf<TIn, BillingRequest>,
                        HttpCmdOf<Self, JsonRequestOf<TIn, BillingRequest>, JsonResponseOf<TOut, BillingResponse>,
                                  BaseBillingCmd>> {
public:
    Ref<Self> DisableErrorPopup() { return this->_errorPopupEnabled = false, this->This(); }

protected:
    using BillingCmd::CmdRecords::CmdRecords;
};

}
