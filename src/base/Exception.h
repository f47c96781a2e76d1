#pragma once

#include <exception>
#include <utility>

#include "base/String.h"

namespace vantrel {

class Exception;

/// Keeps a thrown exception: to store it, to pass it between threads, to throw the very same object again.
class ExceptionRef {
public:
    ExceptionRef() noexcept = default;
    ExceptionRef(std::nullptr_t) noexcept {}

    /// What is being caught, for use in any catch block. A foreign exception arrives wrapped in an `Exception`.
    static ExceptionRef Current();
    /// An exception that was never thrown.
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
    /// The exception as an E, or null.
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

/// Base of every failure: a message, the failure behind it and the stack of the place that made it. Thrown by value,
/// caught by `const` reference, kept as an `ExceptionRef`. A subclass names itself with `VANTREL_EXCEPTION`.
class Exception : public std::exception {
public:
    explicit Exception(String message, ExceptionRef inner = nullptr);

    const String& Message() const noexcept { return _message; }
    const ExceptionRef& Inner() const noexcept { return _inner; }
    /// Full dotted type name.
    virtual const char* TypeName() const noexcept { return "System.Exception"; }
    /// One line a frame.
    String StackText() const;
    /// Type, message, the inner ones, the stack: what goes to a log.
    virtual String ToString() const;
    const char* what() const noexcept override { return _message.IsNull() ? "" : _message.CStr(); }

private:
    static constexpr int MaxFrames = 24;

    String _message;
    ExceptionRef _inner;
    int _frameCount;
    void* _frames[MaxFrames];
};

/// The name an exception shows, in the public part of its class.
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

/// Stack of the caller as text, one line a frame, leaving out the innermost `skip`.
String CurrentStackText(int skip = 0);

}
