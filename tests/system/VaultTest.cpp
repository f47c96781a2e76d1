/*
 * Seals text with a key kept in a file and opens it again under the same, another or a renewed
 * key. A failed Open returns null, which differs from an empty secret. The digests are compared
 * with published values.
 */
#include "system/Vault.h"

#include "support/TestFolder.h"
#include "system/Digest.h"

namespace vantrel {
namespace {

TEST(Vault, OpensOnlyWhatItSealedForThatPurpose) {
    const TestFolder folder;
    const String path = folder.Path() + "/key";
    const String secret = "secret \xff text";
    // This vault creates the key file and the next one reads it, so the key must have been stored.
    const auto sealed = New<Vault>(path)->Seal(secret, "AuthKey");
    const auto vault = New<Vault>(path);
    EXPECT_EQ(vault->Open(sealed, "AuthKey"), secret);
    EXPECT_EQ(vault->Open(vault->Seal("", "AuthKey"), "AuthKey"), "");
    // Sealing the same text twice gives different results.
    EXPECT_FALSE(vault->Seal(secret, "AuthKey") == sealed);

    EXPECT_TRUE(vault->Open(sealed, "Other").IsNull());
    EXPECT_TRUE(New<Vault>(folder.Path() + "/key2")->Open(sealed, "AuthKey").IsNull());
    for (int32_t i = 0; i < sealed.Size(); ++i) {
        // Each character in turn is replaced by a different one, and each shorter prefix is tried
        // as well.
        std::string changed(sealed);
        changed[static_cast<size_t>(i)] = changed[static_cast<size_t>(i)] == 'A' ? 'B' : 'A';
        EXPECT_FALSE(vault->Open(changed, "AuthKey") == secret) << i;
        EXPECT_TRUE(vault->Open(sealed.Substring(0, i), "AuthKey").IsNull()) << i;
    }
    EXPECT_EQ(std::filesystem::status(path.CStr()).permissions(), std::filesystem::perms(0600));
    std::filesystem::resize_file(path.CStr(), 31);
    // A key file of the wrong length is set aside and a new key is made, so what the old key
    // sealed no longer opens.
    const auto renewed = New<Vault>(path);
    EXPECT_TRUE(renewed->Open(sealed, "AuthKey").IsNull());
    EXPECT_EQ(New<Vault>(path)->Open(renewed->Seal(secret, "AuthKey"), "AuthKey"), secret);
    EXPECT_EQ(std::filesystem::file_size((path + ".damaged").CStr()), 31u);
}

TEST(Digest, GivesTheKnownValues) {
    EXPECT_EQ(DigestHex(DigestKind::Md5, "abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(DigestHex(DigestKind::Sha1, "abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(DigestHex(DigestKind::Sha512, "").Substring(0, 32), "cf83e1357eefb8bdf1542850d66d8007");
    // Splitting the input, even with an empty piece, doesn't change the digest.
    EXPECT_EQ(ToHex(Digest(DigestKind::Md5).Add("a").Add("").Add("bc").Finish()), "900150983cd24fb0d6963f7d28e17f72");
}

}
}
