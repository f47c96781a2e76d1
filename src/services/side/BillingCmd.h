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

    /// The address stays the one the purchase began with.
    void SetUrl(String) override {}
    String ContentType() const override { return "application/json"; }

    String Json;

protected:
    void OnPreBuildWebRequest() override;
};

class BillingResponse : public JsonResponse {
public:
    /// False for any status but 200.
    bool InitJsonOnOk();
};

class BaseBillingCmd : public NotifyingCmd {
public:
    Ref<BillingResponse> Response() const noexcept;

protected:
    /// Opens the error popup; not called when that is off.
    virtual void HandleError(const Ref<FaultDto>& faultDto);

    bool InitJsonOnOk() override { return Response()->InitJsonOnOk(); }
    void InitJsonOnError(const ExceptionRef& e) override { Response()->FaultDto = New<FaultDto>(e); }
    void OnError() override;

    bool _errorPopupEnabled = true;
};

/// A command to the store's billing service, made with its address.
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
