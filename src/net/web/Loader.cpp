#include "net/web/Loader.h"

#include "core/MainThread.h"
#include "system/System.h"
#include "system/Web.h"

namespace vantrel {

/// Sends a request to the URL of the download, and stores the response in the download. Then calls `onOk` or `onError`
/// on the main thread.
static void Start(const Ref<Download>& download, const Loader::Handler& onOk, const Loader::Handler& onError) {
    const auto request = New<WebRequest>();
    request->Url = download->Url;
    request->Headers = download->Headers;
    if (!download->PostData.IsNull()) {
        request->Method = "POST";
        request->Body = download->PostData;
    }
    request->OnFinished = [=](const Ref<WebResponse>& response, const ExceptionRef& failure) {
        download->Failure = failure;
        if (response) download->Data = response->Body;
        MainThread::Enqueue("Loader", [=] { (download->Failure ? onError : onOk).SafeInvoke(download); });
    };
    System::Web().Send(request);
}

void Loader::Load(const Ref<Download>& download, Handler onOk, Handler onError) {
    MainThread::CheckCurrent();
    MainThread::Enqueue("Loader.Load", [download, onOk = std::move(onOk), onError = std::move(onError)] {
        Start(download, onOk, onError);
    });
}

}
