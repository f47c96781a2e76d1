#pragma once

#include "base/Action.h"
#include "base/Exception.h"
#include "system/WebHeaders.h"

namespace vantrel {

/// A plain download, apart from the commands: fill in, give to `Loader::Load`.
class Download : public Object {
public:
    explicit Download(String url) : Url(std::move(url)) {}

    const String Url;
    /// Bytes; makes it a POST.
    String PostData;
    WebHeaders Headers;

    // What came of it.
    String Data;
    ExceptionRef Failure;
    /// Absent on success.
    String Error() const { return Failure ? Failure->Message() : nullptr; }
};

/// Downloads images and other files for the screens. Called on the main thread, and answers there in a later frame.
class Loader {
public:
    using Handler = Action<const Ref<Download>&>;

    /// Starts with the next frame, in the order of the calls. Either handler may be absent.
    static void Load(const Ref<Download>& download, Handler onOk, Handler onError);
};

}
