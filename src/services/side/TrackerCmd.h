#pragma once

#include "net/CmdRecords.h"
#include "net/HttpCmdOf.h"
#include "net/HttpRequest.h"
#include "net/JsonResponse.h"

namespace vantrel {

/// Asks the tracking service about a device, for example whether its owner uses Viber. The service identifies the
/// device by its advertising id. So the caller must set `Aid` or `Ifa`.
class TrackerRequest : public HttpRequest {
public:
    /// Creates a request to the tracking service. Throws if this build has none.
    TrackerRequest();

    /// An advertising id that is sent as the parameter "ifa". The game doesn't set it at the moment, but uses `Aid`.
    String Ifa;
    /// The advertising id from DeviceManager::AdvertisingId(). It is sent as the parameter "aid", but only if `Ifa`
    /// isn't set.
    String Aid;

protected:
    void OnPreBuildWebRequest() override;
    virtual void OnSending() {}

private:
    bool _built = false;
};

class TrackerResponse : public JsonResponse {
public:
    /// Reads the body of the response. Returns false if it contains a fault.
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
