#pragma once

namespace vantrel {

// Out of line and without arguments, so that the checks of every reference and collection stay one compare and a
// call that is never taken.
[[noreturn]] void ThrowNullReference();
[[noreturn]] void ThrowInvalidCast();
[[noreturn]] void ThrowIndexOutOfRange();
[[noreturn]] void ThrowKeyNotFound();
[[noreturn]] void ThrowDuplicateKey();
[[noreturn]] void ThrowCollectionModified();
[[noreturn]] void ThrowEmptySequence();
[[noreturn]] void ThrowDivideByZero();
[[noreturn]] void ThrowNoValue();

}
