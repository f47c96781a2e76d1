/*
 * Checks that old part flags are translated to new ones, that the unknown bit 512 gives none, and
 * that `LeftIn` alone isn't `Left`.
 */
#include "extras/records/OldRecords.h"

#include "gtest/gtest.h"

namespace vantrel {
namespace {

TEST(PartUtils, TranslatesOldPieces) {
    EXPECT_EQ(PartUtils::OldToNew(PartOld::Left | PartOld::Bottom), Part(195));
    EXPECT_EQ(PartUtils::OldToNew(PartOld(512)), Part(0));
    EXPECT_FALSE(PartUtils::IsExists(Part::LeftIn, Part::Left));
    EXPECT_TRUE(PartUtils::IsExists(Part::Left | Part::Top, Part::Left));
}

}
}
