#pragma once

#include "net/CmdRecords.h"
#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/JsonResponse.h"

namespace vantrel {

/// Requests the content of an advertisement.
class PromoRequest : public HttpRequest {
public:
    /// The URL contains the placeholders "{0}", "{1}" and so on for the arguments.
    PromoRequest(const String& urlWithParams, const List<String>& args);
    void SetUrl(String) override {}
};

class PromoResponse : public JsonResponse {
public:
    /// Reads the body of the response. Returns false if there is none.
    bool InitJsonOnOk();
};

class BasePromoCmd : public NotifyingCmd {
public:
    Ref<PromoResponse> Response() const noexcept;

protected:
    bool InitJsonOnOk() override { return Response()->InitJsonOnOk(); }
    void InitJsonOnError(const ExceptionRef& e) override {}
};

template <class Self, class TOut>
class PromoCmd
    : public CmdOutput<TOut, HttpCmdOf<Self, PromoRequest, JsonResponseOf<TOut, PromoResponse>, BasePromoCmd>> {
protected:
    PromoCmd(const String& urlWithParams, const List<String>& args) {
        this->SetRequest(New<PromoRequest>(urlWithParams, args));
    }
};
}
