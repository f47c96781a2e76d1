/*
 * Opens the second emitter of alliance 501 and makes one purchase there: a part given for the next
 * level, or one more place for defenders. Sign-in parameters turn on what each test needs. Both
 * tests end by checking that player.errors is empty, so an error on a page that is merely opened
 * for a picture also fails the test.
 */
#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "screens/forms/AllianceStates.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

TEST(EmittersScreensTest, ThePlayerHelpsToImproveATowerOfHisAlliance) {
    // The 100 here is the total in "1 of 100 parts" below, so the two must change together.
    ScreenPlayer player({"towers_fortification_enabled", "tower_resources_sendings_count:100"});
    player.Enter();
    AppViewModel::Forms()->Open(FormType::AllianceEmittersForm, New<AllianceFormState>(501));
    player.Await("AllianceEmittersForm/Window/Content/List/1");
    player.TakePicture("AllianceEmitters");

    player.Tap("AllianceEmittersForm/Window/Content/List/1");
    player.Await("EmitterInfoForm/Pages/Info/Content/Upgrade/Next/Part/Buttons/Give");
    player.TakePicture("Emitter");
    player.Tap("EmitterInfoForm/Pages/Info/Content/Upgrade/Next/Part/Buttons/Give");
    player.Await("PurchaseConfirmationPopup/Box/Ok");
    player.TakePicture("EmitterGive");
    player.Tap("PurchaseConfirmationPopup/Box/Ok");
    // A single gift moves the count from 0 to 1.
    player.Await("Upgrade/Next/Giving/Given", "Given for the next level: 1 of 100 parts");

    for (const auto* tab : {"Units", "Conversion", "Antigen", "History"}) {
        player.Tap(std::string("EmitterInfoForm/Tabs/") + tab);
        player.Await(std::string("EmitterInfoForm/Pages/") + tab);
        player.TakePicture(std::string("Emitter") + tab);
    }
    // The loop ends with History, so that page is still open and its first row can be checked.
    EXPECT_TRUE(player.Shows("EmitterInfoForm/Pages/History/Content/List/0"));

    player.Tap("EmitterInfoForm/Tabs/Info");
    player.Tap("EmitterInfoForm/Pages/Info/Content/Fortifications/List/1");
    player.Await("FortificationInfoForm/Window/Content/Requirements/List/0");
    player.TakePicture("Fortification");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

TEST(EmittersScreensTest, WhereDefendersAreLimitedThePlayerBuysThemMorePlaces) {
    ScreenPlayer player({"defender_limit_enabled"});
    player.Enter();
    AppViewModel::Forms()->Open(FormType::AllianceEmittersForm, New<AllianceFormState>(501));
    player.Tap("AllianceEmittersForm/Window/Content/List/1");
    player.Await("EmitterInfoForm/Pages/Info/Content");
    player.Tap("EmitterInfoForm/Tabs/Units");
    const std::string places = "Pages/Units/Content/Places/";
    player.Await(places + "2/Place/Buttons/Buy");
    player.TakePicture("EmitterPlaces");
    player.Tap(places + "2/Place/Buttons/Buy");
    player.Tap("PurchaseConfirmationPopup/Box/Ok");
    // One place is bought and one is the limit, hence 1/1.
    player.Await(places + "2/Heading", "Additional places (1/1)");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
