/*
 * Sells parts of a drawing from a small archive written in the test, and checks the parts and
 * resources that are left or the message of the refusal.
 */
#include "extras/commands/DrawingCommands.h"

#include "base/text/Format.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/DrawingWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "support/ActionSteps.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using DrawingCommandsTest = PlayerFixture;

TEST_F(DrawingCommandsTest, SellsPartsOfDrawings) {
    Configure(R"("SceneObjectTypes":[{"Id":101,"DrawingInfo":{"PartsCount":2,"MiningPerHourSellFactor":2}}])");
    SignIn(
        R"({"Account":{"Resources":{}},
            "DrawingArchive":{"Drawings":[{"TypeId":101,"DrawingInfo":{"DrawingParts":[2,1]}}]}})");
    // Two parts at a sell factor of 2 bring four hours of mining: 50 titanite an hour give 200,
    // and 30 uranium give 120.
    AppModel::EditUser().Resources().ResourcesPerHour = Resources::FromTUM(50, 30, 10);
    // An index may be repeated to sell several copies of the same part. The archive starts with
    // two copies of part 0 and one of part 1.
    const auto sell = [](std::initializer_list<int32_t> indexes) {
        auto parts = List<Ref<DrawingPart>>::New();
        for (const int32_t index : indexes) {
            parts.Add(New<DrawingPart>());
            parts.Last()->TypeId = 101;
            parts.Last()->Part = index;
        }
        return New<ActionSteps<SellDrawingCmd>>(parts)->Try([] {
            const auto user = AppModel::ReadUser();
            const auto& parts = user.Drawings().GetDrawing(101)->DrawingInfo->DrawingParts;
            const auto& has = *user.Resources().Raw();
            return Format("{0}+{1} {2} {3} {4}", parts[0], parts[1], has.Money, has.Uranium, has.Titanite);
        });
    };
    EXPECT_EQ(sell({0, 0}), "0+1 120 120 200");
    EXPECT_EQ(sell({0, 0, 0}), "Drawing part not found");
    // Part 1 is there once, so asking for it twice is refused as a whole, although the first copy
    // could be sold.
    EXPECT_EQ(sell({1, 1}), "Drawing part not found");
}

}
}
