#pragma once

#include <exception>
#include <utility>

#include "base/String.h"

namespace vantrel {

class Exception;

/// A reference to an exception. Use it to store the exception, to pass it to another thread, or to throw it again.
class ExceptionRef {
public:
    ExceptionRef() noexcept = default;
    ExceptionRef(std::nullptr_t) noexcept {}

    /// Returns the exception that is being handled. Call this in a `catch` block. If it isn't an `Exception`, for
    /// example a `std::bad_alloc`, returns a new `Exception` that describes it.
    static ExceptionRef Current();
    /// Returns a reference to a new exception. Use this to pass an error to a callback instead of throwing it.
    template <class E>
    static ExceptionRef Of(E exception) {
        try {
            throw std::move(exception);
        } catch (const E&) {
            return Current();
        }
    }

    explicit operator bool() const noexcept { return _exception != nullptr; }
    const Exception* operator->() const {
        if (!_exception) ThrowNullReference();
        return _exception;
    }
    const Exception& operator*() const { return *operator->(); }
    /// Returns the exception as an `E`, or null if it has another type.
    template <class E>
    const E* As() const noexcept {
        return dynamic_cast<const E*>(_exception);
    }
    [[noreturn]] void Rethrow() const;

    friend bool operator==(const ExceptionRef& a, const ExceptionRef& b) noexcept {
        return a._exception == b._exception;
    }

private:
    std::exception_ptr _owner;
    const Exception* _exception = nullptr;
};

/// The base class of all exceptions. It stores a message, the exception that caused it, and the call stack. Throw
/// exceptions by value, catch them by `const` reference, and store them as an `ExceptionRef`. Each subclass uses
/// VANTREL_EXCEPTION.
class Exception : public std::exception {
public:
    explicit Exception(String message, ExceptionRef inner = nullptr);

    const String& Message() const noexcept { return _message; }
    const ExceptionRef& Inner() const noexcept { return _inner; }
    /// The name of the type in logs and reports. The common exceptions have their names from .NET, such as
    /// "System.Exception".
    virtual const char* TypeName() const noexcept { return "System.Exception"; }
    /// The call stack, with one line for each frame.
    String StackText() const;
    /// The type, the message, the causes and the call stack, for the log.
    virtual String ToString() const;
    const char* what() const noexcept override { return _message.IsNull() ? "" : _message.CStr(); }

private:
    static constexpr int MaxFrames = 24;

    String _message;
    ExceptionRef _inner;
    int _frameCount;
    void* _frames[MaxFrames];
};

/// Sets the name that `TypeName()` returns for an exception class. Put it into the public part of the class.
#define VANTREL_EXCEPTION(fullName) \
    const char* TypeName() const noexcept override { return fullName; }

class ArgumentException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.ArgumentException")
};
class ArgumentNullException : public ArgumentException {
public:
    using ArgumentException::ArgumentException;
    VANTREL_EXCEPTION("System.ArgumentNullException")
};
class ArgumentOutOfRangeException : public ArgumentException {
public:
    using ArgumentException::ArgumentException;
    VANTREL_EXCEPTION("System.ArgumentOutOfRangeException")
};
class IndexOutOfRangeException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.IndexOutOfRangeException")
};
class InvalidOperationException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.InvalidOperationException")
};
class ObjectDisposedException : public InvalidOperationException {
public:
    using InvalidOperationException::InvalidOperationException;
    VANTREL_EXCEPTION("System.ObjectDisposedException")
};
class NullReferenceException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.NullReferenceException")
};
class KeyNotFoundException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.Collections.Generic.KeyNotFoundException")
};
class InvalidCastException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.InvalidCastException")
};
class FormatException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.FormatException")
};
class OverflowException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.OverflowException")
};
class DivideByZeroException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.DivideByZeroException")
};
class NotSupportedException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.NotSupportedException")
};
class NotImplementedException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.NotImplementedException")
};
class TimeoutException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.TimeoutException")
};
class IOException : public Exception {
public:
    using Exception::Exception;
    VANTREL_EXCEPTION("System.IO.IOException")
};

/// Returns the call stack of the caller, with one line for each frame. Leaves out the innermost `skip` frames.
String CurrentStackText(int skip = 0);

}
