#include "extras/platforms/StandaloneCommands.h"

#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "extras/platforms/Pipe.h"
#include "json/JsonMain.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel::standalone {

static constinit Logger Log("StandaloneResponse");

VANTREL_TYPE(StandaloneRequest, Object,
    FIELD(Method, "method"),
    FIELD(Data, "data"))

VANTREL_TYPE(StandaloneResponse, Object,
    FIELD(Data, "s"))

StandaloneRequest::StandaloneRequest(CmdMethod method, Dictionary<String, String> data)
    : Method(Format("{0}", method).ToLower()), Data(std::move(data)) {}

String StandaloneResponse::GetData(const String& name) const { return Data ? Data.GetValueOrDefault(name) : nullptr; }

int64_t StandaloneResponse::GetGameId() const {
    int64_t id;
    if (TryParse(GetData("gameId").ViewOrEmpty(), id)) return id;
    Log.Error("Can not get gameId");
    return 0;
}

PipeRequestCmd::PipeRequestCmd(const String& tag, Ref<const Object> request)
    : WrapperCmd(tag), _request(std::move(request)) {}

void PipeRequestCmd::Execute() {
    Notifier.OnStarting();
    System::Threads().Run([self = Ref(this)] { self->Ask(); });
}

/// Sends the request to the launcher, which has started the game, and waits for its answer. A pipe connects the game
/// with the launcher. The request fails if the game was started without a launcher.
void PipeRequestCmd::Ask() {
    ResultDto = nullptr;
    try {
        const auto pipe = PipeManager::GetPlatformPipe();
        if (pipe->IsValid()) {
            Notifier.OnRequestStart();
            pipe->Write(JsonMain::ToJsonStr(_request));
            ResultDto = JsonMain::FromJsonStr<StandaloneResponse>(pipe->Read());
        }
    } catch (...) {
        Log.Error("Failed to read from pipe", ExceptionRef::Current());
    }
    if (ResultDto)
        Notifier.OnOk();
    else
        Notifier.OnError();
    Notifier.OnFinished();
}

StandaloneGetLoginCmd::StandaloneGetLoginCmd()
    : PipeRequestCmd("StandaloneGetLoginCmd", New<StandaloneRequest>(CmdMethod::Login_token,
                                                                     Dictionary<String, String>{{"appId", "qel"}})) {}

StandaloneShutdownCmd::StandaloneShutdownCmd()
    : PipeRequestCmd("StandaloneShutdownCmd", New<StandaloneRequest>(CmdMethod::Shutdown)) {}

}
