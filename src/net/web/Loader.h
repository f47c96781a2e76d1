#pragma once

#include "base/Action.h"
#include "base/Exception.h"
#include "system/WebHeaders.h"

namespace vantrel {

/// A request to a URL, and its result. Set the URL, the headers and the data to send, and pass the object to
/// Loader::Load(). This sets the result.
class Download : public Object {
public:
    explicit Download(String url) : Url(std::move(url)) {}

    const String Url;
    /// The bytes to send. If it isn't null, the request is a POST.
    String PostData;
    WebHeaders Headers;

    // The result of the download.
    String Data;
    ExceptionRef Failure;
    /// Returns the error message, or null if the download has succeeded.
    String Error() const { return Failure ? Failure->Message() : nullptr; }
};

/// Downloads images and other files for the screens. Can only be used on the main thread. The handlers are called there
/// in a later frame.
class Loader {
public:
    using Handler = Action<const Ref<Download>&>;

    /// Starts the download in the next frame. Both handlers may be null.
    static void Load(const Ref<Download>& download, Handler onOk, Handler onError);
};

}
