#include "net/SignatureUtils.h"

#include "core/settings/BuildSettings.h"
#include "system/Digest.h"

namespace vantrel {

String SignatureUtils::GenerateRequestSignature(const String& data, const String& seed) {
    return ToHex(Digest(DigestKind::Md5)
                     .Add(BuildSettingsConfig::RequestSignaturePreSeed())
                     .Add(data.ViewOrEmpty())
                     .Add(seed.ViewOrEmpty())
                     .Finish());
}

String SignatureUtils::GetMd5Hash(std::string_view data) { return DigestHex(DigestKind::Md5, data); }
String SignatureUtils::GetSha512Hash(std::string_view data) { return DigestHex(DigestKind::Sha512, data); }

}
