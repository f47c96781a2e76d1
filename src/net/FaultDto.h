#pragma once

#include "base/Exception.h"
#include "base/Ref.h"

namespace vantrel {

enum class ErrorCode : int32_t;
class LogCommandResult;

/// The reason why a call to a server has failed. It was either sent by the server, or created from an exception.
class FaultDto : public Object {
    VANTREL_OBJECT(FaultDto)
    int32_t Code = 0;
    String Message;
    /// The exception that has caused the fault. Null if the server has sent the fault.
    ExceptionRef Exception;
    /// Details of the call for the log service.
    Ref<vantrel::LogCommandResult> LogResult;

    FaultDto() noexcept;
    explicit FaultDto(int32_t code) noexcept;
    explicit FaultDto(const ExceptionRef& exception, Ref<vantrel::LogCommandResult> logResult = nullptr);
    ~FaultDto() override;

    vantrel::ErrorCode ErrorCode() const noexcept { return static_cast<vantrel::ErrorCode>(Code); }
    String ToString() const override;
};

}
