#pragma once

namespace vantrel {

// References and collections call these functions when a check fails. So the code of each check is small and fast: only
// a comparison and a call.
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
