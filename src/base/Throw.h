#pragma once

namespace vantrel {

// These functions keep the checks of references and collections small and fast: each check is only a comparison and a
// call.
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
