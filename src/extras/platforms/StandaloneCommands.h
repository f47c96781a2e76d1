#pragma once

#include <optional>

#include "base/Dictionary.h"
#include "base/Guid.h"
#include "base/List.h"
#include "net/WrapperCmd.h"

/// Requests from a desktop build to its launcher.
namespace vantrel::standalone {

VANTREL_ENUM(CmdMethod, int32_t, Login_token = 0, Shutdown = 1, Billing = 2)

class StandaloneRequest : public Object {
    VANTREL_OBJECT(StandaloneRequest)
    String Method;
    Dictionary<String, String> Data;

    StandaloneRequest() noexcept = default;
    explicit StandaloneRequest(CmdMethod method, Dictionary<String, String> data = nullptr);
};

class StandaloneResponse : public Object {
    VANTREL_OBJECT(StandaloneResponse)
    Dictionary<String, String> Data;

    /// Returns the value with this name from the launcher's answer, or null if there is none.
    String GetData(const String& name) const;
    String GetToken() const { return GetData("token"); }
    /// Returns the value `gameId` from the launcher's answer, or 0 if it is missing or isn't a number.
    int64_t GetGameId() const;
};

class PipeRequestCmd : public WrapperCmd<PipeRequestCmd, Void, StandaloneResponse> {
public:
    /// `request` can be any object that can be converted to JSON.
    PipeRequestCmd(const String& tag, Ref<const Object> request);
    void Execute() override;

private:
    void Ask();

    const Ref<const Object> _request;
};

class StandaloneGetLoginCmd : public PipeRequestCmd {
public:
    StandaloneGetLoginCmd();
};

class StandaloneShutdownCmd : public PipeRequestCmd {
public:
    StandaloneShutdownCmd();
};

}
