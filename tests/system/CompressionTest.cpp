/*
 * Packs texts and checks that they come back unchanged, in one call and in small pieces, and that
 * broken or oversized input throws `InvalidDataException`.
 */
#include "system/Compression.h"

namespace vantrel {
namespace {

// Gives 57,800 digits that start with 0, 919, 838 and repeat after 1000 numbers, so they can be
// compressed but aren't trivial.
std::string Sample() {
    std::string text;
    for (int i = 0; i < 20'000; ++i) text += std::to_string(i * 7919 % 1000);
    return text;
}

TEST(Compression, GivesBackWhatWasPacked) {
    for (const auto packing : {Packing::GZip, Packing::Deflate})
        for (const auto& text : {std::string(), std::string("x"), Sample()}) {
            const auto packed = Pack(text, packing);
            EXPECT_EQ(Unpack(packed, packing), text);
            Unpacker unpacker(packing);
            std::string inPieces;
            // Pieces of 7 bytes split even the header of gzip, which has at least 10.
            for (size_t i = 0; i < packed.size(); i += 7) unpacker.Add(std::string_view(packed).substr(i, 7), inPieces);
            unpacker.Finish();
            EXPECT_EQ(inPieces, text);
        }
    // Some servers send several compressed parts after each other, or add zeros at the end.
    EXPECT_EQ(Unpack(Pack("ab") + Pack("c") + std::string(100, '\0')), "abc");
}

TEST(Compression, RefusesWhatIsDamagedCutOffOrTooLarge) {
    const auto packed = Pack(Sample());
    // Only the last byte of the checksum and length at the end is missing, so all the data is
    // there and the cut must still be noticed.
    EXPECT_THROW(Unpack(packed.substr(0, packed.size() - 1)), InvalidDataException);
    EXPECT_THROW(Unpack(""), InvalidDataException);
    EXPECT_THROW(Unpack("no gzip at all"), InvalidDataException);
    auto damaged = packed;
    damaged[damaged.size() / 2] ^= 0x55;
    EXPECT_THROW(Unpack(damaged), InvalidDataException);
    // Zeros pack very small, so the limit has to count unpacked bytes. A text of exactly the limit
    // passes, as the last check shows.
    const auto bomb = Pack(std::string(50'000'000, '\0'));
    EXPECT_THROW(Unpack(bomb, Packing::GZip, 1'000'000), InvalidDataException);
    EXPECT_EQ(Unpack(Pack("12345"), Packing::GZip, 5), "12345");
}

}
}
