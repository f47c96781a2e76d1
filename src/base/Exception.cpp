#include "base/Exception.h"

#include <cxxabi.h>
#include <execinfo.h>

#include <cstdlib>
#include <typeinfo>

#include "base/FunctionName.h"

namespace vantrel {

namespace {

std::string Demangled(const char* name) {
    int status = 0;
    char* text = abi::__cxa_demangle(name, nullptr, nullptr, &status);
    std::string result = text ? text : name;
    std::free(text);
    return result;
}

/// Returns the name of the function that has made a call. If the name isn't known, returns the file of the program or
/// library and the position in it, such as "/lib/libc.so.6(+0x2724a)".
std::string DescribeCall(void* returnAddress) {
    if (const char* name = FunctionName(returnAddress)) return Demangled(name);
    char** text = backtrace_symbols(&returnAddress, 1);
    const std::string result = text ? *text : "?";
    std::free(text);
    return result.substr(0, result.find(" ["));  // leaves out the address, which differs at each start
}

/// Returns a call stack as text, with one function per line.
String FramesText(void* const* frames, int count) {
    std::string text;
    for (int i = 0; i < count; ++i) {
        if (i) text += '\n';
        text.append("  at ").append(DescribeCall(frames[i]));
    }
    return text;
}

}

Exception::Exception(String message, ExceptionRef inner)
    : _message(std::move(message)), _inner(std::move(inner)), _frameCount(backtrace(_frames, MaxFrames)) {}

String Exception::StackText() const { return FramesText(_frames + 1, _frameCount > 1 ? _frameCount - 1 : 0); }

String Exception::ToString() const {
    std::string text = TypeName();
    text.append(": ").append(_message.ViewOrEmpty());
    if (_inner)
        text.append(" ---> ").append(_inner->ToString()).append("\n  --- End of inner exception stack trace ---");
    const auto stack = StackText();
    if (stack.Size()) text.append("\n").append(stack.View());
    return text;
}

ExceptionRef ExceptionRef::Current() {
    ExceptionRef result;
    result._owner = std::current_exception();
    if (!result._owner) throw InvalidOperationException("No exception is being handled");
    try {
        throw;  // only a `catch` can find out the type of the exception
    } catch (const Exception& e) {
        result._exception = &e;  // `_owner` keeps the exception alive
        return result;
    } catch (const std::bad_alloc&) {
        return Of(Exception("Out of memory"));
    } catch (const std::exception& e) {
        return Of(Exception(String::Concat({Demangled(typeid(e).name()), ": ", e.what()})));
    } catch (...) {
        return Of(Exception("Unknown exception"));
    }
}

void ExceptionRef::Rethrow() const {
    if (!_owner) ThrowNullReference();
    std::rethrow_exception(_owner);
}

String CurrentStackText(int skip) {
    void* frames[64];
    const int count = backtrace(frames, 64);
    const int from = std::min(count, skip + 1);
    return FramesText(frames + from, count - from);
}

void ThrowNullReference() { throw NullReferenceException("Object reference not set to an instance of an object"); }
void ThrowInvalidCast() { throw InvalidCastException("Specified cast is not valid"); }
void ThrowIndexOutOfRange() {
    throw ArgumentOutOfRangeException(
        "Index was out of range. Must be non-negative and less than the size of the collection");
}
void ThrowKeyNotFound() { throw KeyNotFoundException("The given key was not present in the dictionary"); }
void ThrowDuplicateKey() { throw ArgumentException("An item with the same key has already been added"); }
void ThrowCollectionModified() {
    throw InvalidOperationException("Collection was modified; enumeration operation may not execute");
}
void ThrowEmptySequence() { throw InvalidOperationException("Sequence contains no elements"); }
void ThrowDivideByZero() { throw DivideByZeroException("Attempted to divide by zero"); }
void ThrowNoValue() { throw InvalidOperationException("Nullable object must have a value"); }

}
