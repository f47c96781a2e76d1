#pragma once

#include "net/CmdRecords.h"
#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/JsonResponse.h"

namespace vantrel {

/// Asks the tracking service about a device, which the caller names by one of its identifiers.
class TrackerRequest : public HttpRequest {
public:
    /// Throws when this build has no such service.
    TrackerRequest();

    /// For advertisements.
    String Ifa;
    /// Sent only without the other.
    String Aid;

protected:
    void OnPreBuildWebRequest() override;
    virtual void OnSending() {}

private:
    bool _built = false;
};

class TrackerResponse : public JsonResponse {
public:
    /// False for a fault.
    bool InitJsonOnOk();
};

class BaseTrackerCmd : public NotifyingCmd {
public:
    Ref<TrackerResponse> Response() const noexcept;

protected:
    bool InitJsonOnOk() override { return Response()->InitJsonOnOk(); }
    void InitJsonOnError(const ExceptionRef& e) override { Response()->FaultDto = New<FaultDto>(e); }
    void OnError() override;
};

template <class Self, class TOut>
class TrackerCmd
    : public CmdOutput<TOut, HttpCmdOf<Self, TrackerRequest, JsonResponseOf<TOut, TrackerResponse>, BaseTrackerCmd>> {
protected:
    TrackerCmd() { this->SetRequest(New<TrackerRequest>()); }
};

}
