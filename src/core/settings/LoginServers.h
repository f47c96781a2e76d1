#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// The servers where players can log in. One of them is selected. The three lists contain the names and URLs of the
/// servers, so each list has one entry for each server.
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

    /// Returns true if the selected server is for trying out the game. Its name then starts with "Local". Such a server
    /// usually runs on the player's own machine.
    bool IsLocal() const { return Name().StartsWith("Local"); }
    /// Selects the server "Local", or "Local grown" if `which` is "grown". Adds the server if it isn't in the list.
    /// `which` can also be a URL. The device then stores the accounts of this URL separately.
    void SelectLocal(const String& which = nullptr);

    int32_t ServersCount() const { return ServerNames.Count(); }
    /// Adds a server and selects it if `select` is true. Its URLs are empty until SetAuthUrl() and
    /// SetBundleServiceUrl() are called. If `name` is null, the server is named "Server 1", "Server 2" and so on.
    void AddServer(bool select, String name = nullptr);
    /// Removes the server with this index. Then selects the last server of the list, even if the removed server wasn't
    /// selected.
    void Remove(int32_t index);
};

}
