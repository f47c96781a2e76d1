#pragma once

#include "base/DateTime.h"
#include "base/List.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

/// The certificate of one of our servers.
class ClientCertificate : public Object {
    VANTREL_OBJECT(ClientCertificate)
    String Issuer;
    String Subject;
    DateTime DateTo;
    /// SHA-1 in hexadecimal digits.
    String CertHash;

    /// Whether a certificate, given by the same values, is this one and that of the host.
    bool Check(const String& requestHost, const ClientCertificate& certificate) const;
    /// The name may begin with "*.", which stands for one more label or for none. Letter case doesn't matter.
    static bool ValidateHost(const String& requestHost, const String& commonName);
};

/// The certificates of our servers, in data/Config/HttpsHandler.json. They only serve to warn of their end: whom to
/// trust is decided by the machine's own check, which no request can do without.
class HttpsHandler : public ProjectConfigurationObject<HttpsHandler> {
    VANTREL_OBJECT(HttpsHandler)
    List<Ref<ClientCertificate>> Certificates = List<Ref<ClientCertificate>>::New();

    /// A warning when one of them ends within three months; otherwise absent.
    static String GetExpiringCertificates();
};

}
