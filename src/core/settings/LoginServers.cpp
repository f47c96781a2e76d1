/*
 * Edits three parallel lists in step, so that one index finds a server's name and both its URLs.
 */
#include "core/settings/LoginServers.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/EngineConsole.h"

namespace vantrel {

VANTREL_TYPE(LoginServers, Object,
    FIELD(ServerNames),
    FIELD(AuthServerUrls),
    FIELD(BundleServiceUrls),
    FIELD(CurrentIndex))

void LoginServers::AddServer(bool select, String name) {
    // Taken before the lists grow: with one server present, the new one gets index 1 and the
    // default name "Server 1".
    const int32_t index = ServersCount();
    ServerNames.Add(!name.IsNull() ? std::move(name) : Format("Server {0}", index));
    AuthServerUrls.Add("");
    BundleServiceUrls.Add("");
    if (select) CurrentIndex = index;
}

void LoginServers::SelectLocal(const String& which) {
    const String name = which.IsNull() ? String("Local") : "Local " + which;
    const int32_t index = ServerNames.IndexOf(name);
    if (index < 0) return AddServer(/*select=*/true, name);
    CurrentIndex = index;
}

void LoginServers::Remove(int32_t index) {
    if (index < 0 || index >= ServersCount()) return EngineConsole::Write("Index is out of range");
    ServerNames.RemoveAt(index);
    AuthServerUrls.RemoveAt(index);
    BundleServiceUrls.RemoveAt(index);
    // This is -1 once the list is empty, until AddServer() selects a new server.
    CurrentIndex = ServersCount() - 1;
}

}
