#pragma once

#include "net/CmdRecords.h"
#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/JsonRequestOf.h"
#include "net/JsonResponse.h"

namespace vantrel {

/// A request to the log service. The sign-in has sent the URL of this service.
class LogRequest : public HttpRequest {
public:
    explicit LogRequest(const String& method);

    String ServerMethod;
    String Json;

protected:
    void OnPreBuildWebRequest() override;

private:
    bool _built = false;
};

class LogResponse : public JsonResponse {
public:
    /// Reads the body of the response. Returns false if it contains a fault.
    bool InitJsonOnOk();
    void InitJsonOnError(const ExceptionRef& e);

protected:
    virtual void OnJsonError() {}
};

class BaseLogCmd : public NotifyingCmd {
public:
    Ref<LogResponse> Response() const noexcept;

protected:
    virtual void OnError(const Ref<FaultDto>& faultDto) {}

    bool InitJsonOnOk() override { return Response()->InitJsonOnOk(); }
    void InitJsonOnError(const ExceptionRef& e) override { Response()->InitJsonOnError(e); }
    void OnError() override { OnError(Response()->FaultDto); }
};

/// A command to the log service.
template <class Self, class TIn, class TOut>
class LogCmd : public CmdRecords<TIn, TOut, JsonRequestOf<TIn, LogRequest>,
                                 HttpCmdOf<Self, JsonRequestOf<TIn, LogRequest>, JsonResponseOf<TOut, LogResponse>,
                                           BaseLogCmd>> {
protected:
    using LogCmd::CmdRecords::CmdRecords;
};

}
