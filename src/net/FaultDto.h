#pragma once

#include "base/Exception.h"
#include "base/Ref.h"

namespace vantrel {

enum class ErrorCode : int32_t;
class LogCommandResult;

/// Why a call to a server failed: as the server told, or made from what went wrong on the way.
class FaultDto : public Object {
    VANTREL_OBJECT(FaultDto)
    int32_t Code = 0;
    String Message;
    /// Absent when the server told the fault.
    ExceptionRef Exception;
    /// How the call went, for the client's log.
    Ref<vantrel::LogCommandResult> LogResult;

    FaultDto() noexcept;
    explicit FaultDto(int32_t code) noexcept;
    explicit FaultDto(const ExceptionRef& exception, Ref<vantrel::LogCommandResult> logResult = nullptr);
    ~FaultDto() override;

    vantrel::ErrorCode ErrorCode() const noexcept { return static_cast<vantrel::ErrorCode>(Code); }
    String ToString() const override;
};

}
