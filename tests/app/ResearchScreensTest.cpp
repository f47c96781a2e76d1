/*
 * Walks through the technology trees, the page of one technology and its levels, and starts,
 * cancels, boosts and announces research. The tests tap like a player and wait for a node path or
 * a caption, and such a wait doubles as the check that the client got there. States that taps
 * reach slowly are made directly: Prepare changes the user data before Enter, while edits of the
 * client's model or configuration come after Enter and before the page is opened by its state
 * object. Keep that order, so that a screen opens on the changed values.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "base/Clone.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/TechnologyCenter.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "screens/forms/BuildingStates.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

TEST(ResearchScreensTest, ThePlayerImprovesATechnology) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/More");
    player.TapCaption("forms-featuresAgregator-Research");
    player.Await("Battle/Content/Tree/Rows/0");
    player.TakePicture("TechTree");
    player.Tap("Tabs/Info");
    player.Await("Pages/Info/Footer/Construction");
    player.TakePicture("ScientificCenter");

    player.Tap("Tabs/Economy");
    player.Await("Economy/Content/Tree/Rows/0");
    player.TakePicture("TechTreeEconomy");
    player.Tap("Economy/Content/Tree/Rows/0/1/Box");
    player.Await("TechInfoForm");
    player.TakePicture("TechResearched");
    player.Tap("TechInfoForm/Header/Back");
    player.Tap("Tabs/Battle");
    player.Tap("Battle/Content/Tree/Rows/1/0/Box");
    player.Await("TechInfoForm");
    player.TakePicture("TechInfo");
    player.Tap("TechInfoForm/Window/Content/Values/Levels");
    player.Await("TechLevelsInfoForm");
    player.TakePicture("TechLevels");
    player.Tap("TechLevelsInfoForm/Header/Back");
    // An instant research asks for confirmation first. After it, the test expects the tree form
    // again, not the page of the technology.
    player.Tap("TechInfoForm/Window/Footer/Research/Buttons/Instant");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await("ScientificCenterForm");
    player.TakePicture("TechTreeAfter");

    // The next level of this technology has the longest value: "15,000 · instant start".
    constexpr auto ArmyOrganisation = static_cast<int32_t>(TechnologyTypeId::Barracks);
    // Level 2 is set in the client's model without a purchase. The page then compares levels 2 and
    // 3, so the wait below expects 12,000 as the value before the step.
    AppModel::EditUser().Technologies()[ArmyOrganisation]->ConstructionInfo->Level = 2;
    AppViewModel::Forms()->Open(New<TechInfoState>(ArmyOrganisation, false));
    player.Await("TechInfoForm/Window/Content/Values/Next/Bonuses/Bonuses/1/Before", "12,000");
    player.TakePicture("TechArmy");
}

TEST(ResearchScreensTest, ATechnologyTellsWhichPartsOfItsDrawingThePlayerLacks) {
    ScreenPlayer player;
    player.Enter();
    constexpr auto Fury = static_cast<int32_t>(TechnologyTypeId::Fury);
    // The configuration, the technology and its sale info are copied one by one, and the changes
    // go into the copies. The objects that StaticData handed out keep their values until
    // SetCurrent installs the finished configuration.
    const auto configuration = Clone(StaticData::Current());
    const auto technology = Clone(StaticData::GetObjectType(Fury));
    const auto sale = Clone(technology->SaleableInfo);
    // Type 1161 is the drawing, which is added to the types below with three parts. Type 108 must
    // reach level 6.
    sale->RequiredObjects = FromNames<List<Ref<const RequiredObject>>>(
        R"([{"RequiredType":1,"TypeId":1161,"Level":1,"Count":1},
            {"RequiredType":1,"TypeId":108,"Level":6,"Count":1}])");
    technology->SaleableInfo = sale;
    // The old entry is filtered out before the changed copy is added, otherwise the list would
    // hold two types with the same id.
    auto types = configuration->SceneObjectTypes.Where([](const auto& type) { return type->Id != Fury; });
    types.Add(technology);
    types.Add(FromNames<SceneObjectType>(
        R"({"Id": 1161, "DrawingInfo": {"PartsCount": 3, "PricePerPart": {"BlackCrystals": 2}}})"));
    configuration->SceneObjectTypes = types;
    StaticData::SetCurrent(configuration, {});
    // The loaded user's technology refers to its type by itself, so it's given the changed one in
    // addition to the new configuration.
    AppModel::EditUser().Technologies()[Fury]->SetType(technology);
    AppViewModel::Forms()->Open(New<TechInfoState>(Fury, false));
    // Indexes begin at 0, so List/2 is the third part, as PartsCount demands.
    player.Await("TechInfoForm/Window/Content/Drawing/List/2/Price");
    // The player can speed up running work.
    player.Await("TechInfoForm/Window/Content/Requirements/List/0/Boost");
    player.TakePicture("TechDrawing");
    player.Tap("TechInfoForm/Window/Content/Drawing/List/1");
    player.Await("MissingResourcesAdvancedPopup");

    // The first research uses up the drawing.
    AppViewModel::CloseAllPopups();
    AppModel::EditUser().Technologies()[Fury]->ConstructionInfo->Level = 1;
    AppViewModel::Forms()->Open(New<TechInfoState>(Fury, false));
    // This wait makes sure that the new page is shown. Without it, the check that the drawing is
    // absent could look at the page opened before.
    player.Await("TechInfoForm/Window/Content/Head/Plate/Level", "Level 1 / 5");
    EXPECT_FALSE(player.Shows("TechInfoForm/Window/Content/Drawing"));

    // The screen opens the tree of the technology, even if another tree was requested.
    const auto state = New<ScientificCenterState>(ScientificCenterTab::TechTree1);
    state->WantedTechnologyId = static_cast<int32_t>(TechnologyTypeId::UraniumProduction);
    AppViewModel::Forms()->Open(state);
    player.Await("Economy/Content/Tree/Rows/0");
}

TEST(ResearchScreensTest, WhatIsCancelledCanBeBegunAgainAlsoAfterABreak) {
    ScreenPlayer player;
    player.Enter();
    player.clock->Advance(TimeSpan::FromMinutes(50));  // The researcher is free now.
    player.Tap("PeriodicQuestCompletePopup/Box/Answers/Ok");  // Troops are ready too.
    const std::string footer = "TechInfoForm/Window/Footer/";
    // Leads to the same technology before and after the restart, because the restart doesn't bring
    // back the page that was open.
    const auto open = [&] {
        AppViewModel::Forms()->Open(New<ScientificCenterState>(ScientificCenterTab::TechTree1));
        player.Tap("Tabs/Battle");
        player.Tap("Battle/Content/Tree/Rows/1/1/Box");  // The player hasn't researched this technology yet.
    };
    open();
    player.Tap(footer + "Research/Buttons/Buy");
    player.Await(footer + "Progress/Buttons/Cancel");
    player.Quit();
    player.Start();
    player.AwaitScene(SceneId::Main);
    open();
    // The button exists only if the research has outlasted the restart, so this tap also checks
    // that.
    player.Tap(footer + "Progress/Buttons/Cancel");
    player.Tap("AlertPopup/Box/Answers/First");
    // The player leaves the screen and cancels the research before the server has received the purchase.
    player.Await(footer + "Research/Buttons/Buy");
    // The delay begins only after the first cancellation is through. From here on, the taps run
    // ahead of answers that take three seconds.
    player.SetLatency(TimeSpan::FromSeconds(3));
    player.Tap(footer + "Research/Buttons/Buy");
    player.Tap("TechInfoForm/Header/Back");
    player.Tap("Battle/Content/Tree/Rows/1/1/Box");
    player.Tap(footer + "Progress/Buttons/Cancel");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await(footer + "Research/Buttons/Buy");
}

TEST(ResearchScreensTest, AResearchThatThePlayerFinishesEarlyIsAnnounced) {
    constexpr auto Uranium = static_cast<int32_t>(TechnologyTypeId::UraniumProduction);
    ScreenPlayer player;
    // Two minutes remain, few enough for the boost to be free. The loop relies on uranium being
    // among the researched technologies of the prepared data. Otherwise nothing changes and the
    // wait for the caption fails.
    Prepare(player, [](UserGameData& data) {
        for (const auto& technology : data.TechnologyCenter->ResearchedTechnologies)
            if (technology->TypeId == Uranium)
                technology->ConstructionInfo->ConstructionFinishTime = data.NormalizationTime.AddMinutes(2);
    });
    player.Enter();
    AppViewModel::Forms()->Open(New<TechInfoState>(Uranium, false));
    const std::string footer = "TechInfoForm/Window/Footer/", banner = "TopNotificationPopup/Banner/Line/Text";
    player.Await(footer + "Progress/Buttons/Boost/Caption", "Finish for free");
    player.Tap(footer + "Progress/Buttons/Boost");
    // The banner joins the word and the number with a no-break space, so the expected text needs
    // the same character.
    player.Await(banner, "Research complete: Uranium Enrichment, level\u00a02");
    // Both announcements use the same banner, so the first one has to end before the next
    // research.
    player.AwaitGone("TopNotificationPopup");
    // The next level is bought at once.
    AppViewModel::Forms()->Open(New<TechInfoState>(Uranium, false));
    player.Tap(footer + "Research/Buttons/Instant");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await(banner, "Research complete: Uranium Enrichment, level\u00a03");
}

TEST(ResearchScreensTest, NobodyHiresAResearcherBeforeThereIsAResearchCentre) {
    // The second argument asks for a beginner's account. Clearing isNew spares the test the
    // tutorial.
    ScreenPlayer player({}, true);
    player.isNew = false;
    Prepare(player, [](UserGameData& data) {
        // The first scene object is taken for the command centre. A construction of one hour keeps
        // it busy, which the last check reads in the line of worker 0.
        auto& commandCenter = *data.Sector->SectorScene->SceneObjects[0]->ConstructionInfo;
        commandCenter.ConstructionStartTime = data.NormalizationTime;
        commandCenter.ConstructionFinishTime = data.NormalizationTime.AddHours(1);
    });
    player.Enter();
    player.Tap("ActionPanel/Buttons/More");  // No research is running.
    player.Tap("ActionPanel/Buttons/ResearchButton");
    player.Await("Pages/Research/0");
    // The research page has a single line, so it has no second one that could offer a hire. The
    // build page, by contrast, offers one in its third line.
    EXPECT_FALSE(player.Shows("Pages/Research/1"));
    player.Tap("ActionPanel/Buttons/BuildButton");
    player.Await("Pages/Build/Workers/2/Hire");
    EXPECT_TRUE(player.Tells("Pages/Build/Workers/0", "Command Centre, now level 1 of 10"));
}

}
}
