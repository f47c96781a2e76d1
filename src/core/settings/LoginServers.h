#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// The servers where players can log in. One of them is selected. The three lists have one entry for each server.
class LoginServers : public Object {
    VANTREL_OBJECT(LoginServers)
    List<String> ServerNames = {"Production"};
    List<String> AuthServerUrls = {""};
    List<String> BundleServiceUrls = {""};
    int32_t CurrentIndex = 0;

    // The values of the selected server.
    String Name() const { return ServerNames[CurrentIndex]; }
    String AuthUrl() const { return AuthServerUrls[CurrentIndex]; }
    String BundleServiceUrl() const { return BundleServiceUrls[CurrentIndex]; }
    void SetName(String name) { ServerNames[CurrentIndex] = std::move(name); }
    void SetAuthUrl(String url) { AuthServerUrls[CurrentIndex] = std::move(url); }
    void SetBundleServiceUrl(String url) { BundleServiceUrls[CurrentIndex] = std::move(url); }

    /// Returns true for a test server, for example on the player's own machine.
    bool IsLocal() const { return Name().StartsWith("Local"); }
    /// Selects the server "Local", or "Local grown" if `which` is "grown". Adds this server if it isn't in the list.
    /// Each local server needs its own name, because accounts are stored on the device by the name of their server.
    void SelectLocal(const String& which = nullptr);

    int32_t ServersCount() const { return ServerNames.Count(); }
    /// Adds a server without URLs. If `name` is null, the server is named "Server 1", "Server 2" and so on.
    void AddServer(bool select, String name = nullptr);
    /// Removes a server. Then selects the last server of the list.
    void Remove(int32_t index);
};

}
