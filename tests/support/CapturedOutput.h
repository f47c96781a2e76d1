#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

namespace vantrel {

/// Captures the standard output until `Take` is called. If the test fails before that, the destructor prints the
/// output.
class CapturedOutput {
public:
    CapturedOutput() { testing::internal::CaptureStdout(); }
    ~CapturedOutput() {
        if (!_isTaken) std::fputs(Take().c_str(), stdout);
    }
    CapturedOutput(const CapturedOutput&) = delete;
    CapturedOutput& operator=(const CapturedOutput&) = delete;

    /// Ends the capture and returns the output. Call it only once.
    std::string Take() {
        _isTaken = true;
        return testing::internal::GetCapturedStdout();
    }

private:
    bool _isTaken = false;
};

}
