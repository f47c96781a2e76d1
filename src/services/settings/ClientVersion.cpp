/*
 * Converts client versions from and to text. Parse() relies on TryParse() and only turns an empty
 * result into an exception. Text doesn't always survive a round trip: "1.20.0" becomes "1.20" in
 * ToString().
 */
#include "services/settings/ClientVersion.h"

#include "base/Exception.h"
#include "base/List.h"
#include "base/Number.h"
#include "base/text/Format.h"

namespace vantrel {

/// Parses a version such as "1.20" or "1.20.3". Returns an empty value for other texts.
std::optional<ClientVersion> ClientVersion::TryParse(const String& text) {
    if (String::IsNullOrEmpty(text)) return std::nullopt;
    const auto parts = text.Split('.');
    ClientVersion version;
    if (parts.Count() != 2 && parts.Count() != 3) return std::nullopt;
    // The namespace is needed, because the plain name would find the member function of this
    // class.
    if (!vantrel::TryParse(parts[0], version.Major) || !vantrel::TryParse(parts[1], version.Minor)) return std::nullopt;
    // Without a third part, Build stays 0, so "1.20" and "1.20.0" are equal.
    const bool hasBuild = parts.Count() == 3;
    if (hasBuild && !vantrel::TryParse(parts[2], version.Build)) return std::nullopt;
    return version;
}

ClientVersion ClientVersion::Parse(const String& text) {
    if (const auto version = TryParse(text)) return *version;
    throw FormatException("Cannot parse EngineClientVersion");
}

String ClientVersion::ToString() const { return Build ? FullStringVersion() : Format("{0}.{1}", Major, Minor); }

String ClientVersion::FullStringVersion() const { return Format("{0}.{1}.{2}", Major, Minor, Build); }

}
