#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// The places where a player can log in, one of them selected. The three lists go side by side.
class LoginServers : public Object {
    VANTREL_OBJECT(LoginServers)
    List<String> ServerNames = {"Production"};
    List<String> AuthServerUrls = {""};
    List<String> BundleServiceUrls = {""};
    int32_t CurrentIndex = 0;

    // Of the selected one.
    String Name() const { return ServerNames[CurrentIndex]; }
    String AuthUrl() const { return AuthServerUrls[CurrentIndex]; }
    String BundleServiceUrl() const { return BundleServiceUrls[CurrentIndex]; }
    void SetName(String name) { ServerNames[CurrentIndex] = std::move(name); }
    void SetAuthUrl(String url) { AuthServerUrls[CurrentIndex] = std::move(url); }
    void SetBundleServiceUrl(String url) { BundleServiceUrls[CurrentIndex] = std::move(url); }

    /// For trials, as on the player's own machine.
    bool IsLocal() const { return Name().StartsWith("Local"); }
    /// `which` tells it from others of the kind, as "grown" or an address.
    void SelectLocal(const String& which = nullptr);

    int32_t ServersCount() const { return ServerNames.Count(); }
    /// Without addresses yet; an absent name becomes "Server 1" and so on.
    void AddServer(bool select, String name = nullptr);
    /// The last one left is selected then.
    void Remove(int32_t index);
};

}
