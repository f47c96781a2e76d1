#pragma once

#include "base/DateTime.h"
#include "base/List.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

/// The client's data about the certificate of one of our servers.
class ClientCertificate : public Object {
    VANTREL_OBJECT(ClientCertificate)
    String Issuer;
    String Subject;
    DateTime DateTo;
    /// The SHA-1 hash in hexadecimal digits.
    String CertHash;

    /// Returns true if `certificate` has the same issuer, subject and hash as this one, and is valid for the host.
    bool Check(const String& requestHost, const ClientCertificate& certificate) const;
    /// Returns true if a certificate for `commonName` is valid for the host. For example, "*.example.com" is valid for
    /// "play.example.com" and "example.com", but not for "a.play.example.com". Upper and lower case are ignored.
    static bool ValidateHost(const String& requestHost, const String& commonName);
};

/// The certificates of our servers, from data/Config/HttpsHandler.json. They are only used to warn before a certificate
/// expires. Requests don't use them: the operating system checks the certificate of each server.
class HttpsHandler : public ProjectConfigurationObject<HttpsHandler> {
    VANTREL_OBJECT(HttpsHandler)
    List<Ref<ClientCertificate>> Certificates = List<Ref<ClientCertificate>>::New();

    /// Returns a warning if a certificate expires within three months, otherwise null.
    static String GetExpiringCertificates();
};

}
