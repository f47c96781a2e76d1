/*
 * Compares server certificates, matches their names with a host, and warns about the one that
 * expires first. The name comes from the "CN=" part of the subject, and may start with "*." as a
 * wildcard.
 */
#include "net/HttpsHandler.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

VANTREL_TYPE(ClientCertificate, Object, FIELD(Issuer), FIELD(Subject), FIELD(DateTo), FIELD(CertHash))

VANTREL_TYPE(HttpsHandler, Object, FIELD(Certificates))

/// Returns "play.example.com" for "CN=play.example.com, O=Example".
static String DnsNameOf(const String& subject) {
    for (const auto& part : subject.Split(','))
        if (const auto name = part.Trim(); name.StartsWith("CN=")) return name.Substring(3);
    // Without a name, ValidateHost() rejects every host that isn't empty.
    return "";
}

bool ClientCertificate::Check(const String& requestHost, const ClientCertificate& certificate) const {
    return String::EqualsIgnoreCase(Issuer, certificate.Issuer) &&
           String::EqualsIgnoreCase(Subject, certificate.Subject) &&
           String::EqualsIgnoreCase(CertHash, certificate.CertHash) &&
           ValidateHost(requestHost, DnsNameOf(certificate.Subject));
}

bool ClientCertificate::ValidateHost(const String& requestHost, const String& commonName) {
    if (!commonName.StartsWith("*.")) return String::EqualsIgnoreCase(requestHost, commonName);
    const auto name = commonName.Substring(2);
    // Without this check, the name "*." would match a host that ends with its only dot, because
    // both rests would be empty.
    if (requestHost.Size() == 0 || name.Size() == 0) return false;
    // Only the first label is removed: "a.play.example.com" becomes "play.example.com", which
    // differs from "example.com". So the wildcard covers one level.
    const int32_t dot = requestHost.IndexOf(".");
    return String::EqualsIgnoreCase(requestHost, name) ||
           (dot >= 0 && String::EqualsIgnoreCase(requestHost.Substring(dot + 1), name));
}

String HttpsHandler::GetExpiringCertificates() {
    const auto handler = Instance();
    // Min() needs at least one certificate.
    if (!handler || handler->Certificates.IsNullOrEmpty()) return nullptr;
    const auto earliest = handler->Certificates.Min([](const auto& certificate) { return certificate->DateTo; });
    // If the earliest date is June 10, the warning starts right after the same time on March 10.
    // It also appears for a date in the past.
    if (System::Clock().UtcNow().AddMonths(3) <= earliest) return nullptr;
    return Format(Culture::Device(), "SSL certificate will expire at {0:d}", earliest);
}

}
