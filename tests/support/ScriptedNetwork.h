/*
 * Answers the calls of `IFacebookSdk` at once and on the caller's thread, from public members that
 * a test sets beforehand. Queries, events and app requests are recorded in `calls`, `lastForm` and
 * `requests`, where the test can check them. Only `Init` answers later: it stores its callback
 * until the test calls `BecomeReady`.
 */
#pragma once

#include <string>
#include <vector>

#include "base/Exception.h"
#include "base/Number.h"
#include "platform/social/FacebookPluginWrapper.h"

namespace vantrel {

/// Replaces the social network. The public members define its answers.
class ScriptedNetwork : public Implements<Object, IFacebookSdk> {
public:
    String UserId() const override { return user; }
    String Token() const override { return user.IsNull() ? user : String("token of " + user); }
    bool IsLoggedIn() const override { return !user.IsNull(); }
    bool IsInitialized() const override { return isReady; }
    void Init(const String&, const String&, Action<> onInitComplete) override { whenReady = onInitComplete; }
    void LogIn(const List<String>&, bool, FbLoginCallback callback) override {
        // A refusal goes before a cancellation, and both leave `user` as it was.
        if (!refusal.IsNull()) return callback({.Error = refusal});
        if (!isCancelling) user = "77";
        callback({.Cancelled = isCancelling});
    }
    void LogOut() override { user = nullptr; }
    void ActivateApp() override { calls.emplace_back("activate"); }
    void Api(const String& query, FbHttpMethod method, const Dictionary<String, String>& form,
             FbGraphCallback callback) override {
        // Thrown before anything is recorded, so a failed query leaves no trace in `calls` or
        // `lastForm`, and its callback doesn't run.
        if (isBroken) throw IOException("The network is gone");
        calls.push_back(std::string(vantrel::ToString(method).View()) + " " + query.CStr());
        lastForm = form;
        callback({.RawResult = answers.GetValueOrDefault(query)});
    }
    void AppRequest(const FacebookAppRequest& request, FbAppRequestCallback callback) override {
        // Recorded even if the answer is a cancellation. The count after adding is the request's
        // ID, so the first one gets "1".
        requests.Add(New<Boxed>(request));
        callback({.RequestId = vantrel::ToString(requests.Count()), .To = request.Recipients, .RawResult = "{}",
                  .Cancelled = isCancelling});
    }
    void LogAppEvent(const String& name, std::optional<float>, const Dictionary<String, Value>&) override {
        calls.push_back(std::string("event ") + name.CStr());
    }

    void BecomeReady() {
        // Set first, so that the callback already sees `IsInitialized` return true.
        isReady = true;
        whenReady();
    }

    // Keeps its own copy of the request, in an object that `Ref` can hold.
    struct Boxed : Object {
        explicit Boxed(const FacebookAppRequest& request) : Request(request) {}
        const FacebookAppRequest Request;
    };

    String user, refusal;
    bool isReady = false, isCancelling = false, isBroken = false;
    Action<> whenReady;
    Dictionary<String, String> answers = Dictionary<String, String>::New(), lastForm;
    List<Ref<Boxed>> requests = List<Ref<Boxed>>::New();
    std::vector<std::string> calls;
};

}
