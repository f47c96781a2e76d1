/*
 * Binds two kinds of service requests to their addresses from the login settings.
 */
#include "session/login/AuthCmd.h"

#include "core/AppModel.h"
#include "services/settings/LoginSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

// The login settings must already exist, because the constructor reads the address.
AuthRequest::AuthRequest(const String& method)
    : OrvandiServiceRequest(method, AppModel::Settings().Login()->AuthUrl) {}

BundleServiceRequest::BundleServiceRequest(const String& method)
    : OrvandiServiceRequest(method, AppModel::Settings().Login()->BundleServiceUrl) {}

}
