/*
 * Checks that positions wrap around at the edges of the map and that distances are cut, not
 * rounded, when they are written.
 */
#include "viewmodel/MapHelper.h"

#include "base/text/Culture.h"
#include "core/CoreFixture.h"
#include "services/text/LocalizerWrapper.h"

namespace vantrel {
namespace {

class MapHelperTest : public CoreFixture {};

TEST_F(MapHelperTest, TheMapRepeats) {
    EXPECT_EQ(MapHelper::RestrictOnMap({256, 300}, 256), MapPosStruct(0, 44));
    // One step left of 0 is 255, and -256 is a whole map. The % operator alone would give -1 for
    // the first.
    EXPECT_EQ(MapHelper::RestrictOnMap({-1, -256}, 256), MapPosStruct(255, 0));
}

TEST_F(MapHelperTest, DistancesAreCut) {
    const auto english = New<LocalizerWrapper>(Culture::Of("en-US"));
    english->Init("en");
    Localizer::Init(english);
    EXPECT_EQ(MapHelper::GetDistanceString({1, 1}, {4, 5}), "5 km");
    // Rounding would give 100.0 here, and 1.3K for the 1250 below.
    EXPECT_EQ(MapHelper::GetDistanceString(99.99), "99.9 km");
    EXPECT_EQ(MapHelper::GetDistanceString(999.9), "999 km");
    EXPECT_EQ(MapHelper::GetDistanceString(1250), "1.2K km");
    Localizer::Init(nullptr);
}

}
}
