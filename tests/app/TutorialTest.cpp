#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestWrapper.h"
#include "screens/rules/QuestsUtils.h"
#include "screens/wizard/WizardManager.h"
#include "screens/wizard/WizardPopupManager.h"
#include "screens/wizard/views/WizardPopup.h"
#include "screens/wizard/views/WizardQuestHints.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

class TutorialTest : public testing::Test {
protected:
    TutorialTest() { player.isNew = true; }

    static WizardManager& Manager() { return *WizardManager::Instance(); }
    void AwaitStep(int32_t step) {
        player.Await([=] { return WizardManager::Instance() && Manager().ActiveWizardStepId() == step; });
    }
    /// The assistant shows it to the player.
    void AwaitPointerAt(const char* node) {
        player.Await([=] {
            return ScreenPlayer::Shows("WizardPopup/Pointer") && WizardPopup::Target() &&
                   WizardPopup::Target() == SceneNode::Find(node);
        });
    }
    static void ReadOn() { Manager().MakeExplicitCall(Manager().ActiveWizardStepId()); }
    static bool IsCompleted(WizardKindId wizard) {
        return AppModel::ReadUser().Quests().IsWizardCompleted(static_cast<int32_t>(wizard));
    }

    ScreenPlayer player;
};

TEST_F(TutorialTest, ANewPlayerIsLedThroughTheGameAndGoesOnWhereHeWas) {
    player.Enter();
    AwaitStep(1000);
    EXPECT_TRUE(Manager().IsWizardAssistantShown());
    player.TakePicture("TutorialWelcome");
    player.Tap("Assistant/Bubble/Buttons/Next");
    EXPECT_EQ(Manager().ActiveWizardStepId(), 1001);
    AwaitPointerAt("Slot10");
    player.TakePicture("TutorialPlace");
    player.Quit();

    player.Start();
    AwaitStep(1001);
    player.Tap("Slot5/b_108/Boost");  // its worker is needed
    player.Await("Slot5/b_108/Normal");
    player.Tap("Slot10/Marker");
    AwaitStep(1002);
    AppViewModel::Forms()->Close();
    AwaitStep(1001);
    player.Tap("Slot10/Marker");
    AwaitStep(1002);
    player.Await("BuildingShopForm/Window/Content/Buildings/0");
    AwaitPointerAt("Buildings/0/Senate");
    player.TakePicture("TutorialChoose");
    player.Tap("BuildingShopForm/Window/Content/Buildings/0");
    AwaitStep(1003);
    AwaitPointerAt("Construction/Upgrade/Action");
    player.TakePicture("TutorialBuild");
    player.Tap("Construction/Upgrade/Action");
    AwaitStep(1004);
    ReadOn();
    EXPECT_TRUE(IsCompleted(WizardKindId::Tutorial_01_BuildDropZone));

    // One lesson follows the other.
    AwaitStep(8000);
    ReadOn();
    AppViewModel::Forms()->Close();
    AppViewModel::Forms()->Open(FormType::UnitShopForm);
    AwaitStep(8002);
    AppViewModel::Forms()->Close();
    AwaitStep(8001);
    // Who goes elsewhere is led out again, and hears nothing of what he can't see.
    AppViewModel::Forms()->Open(FormType::MyItemsForm);
    player.Await("MyItemsForm/Header/Close");
    player.Await([] { return ScreenPlayer::Shows("WizardPopup/Pointer") && !ScreenPlayer::Shows("WizardPopup/Tooltip"); });
    player.TakePicture("TutorialElsewhere");
    AppViewModel::Forms()->Close();
    player.Await("WizardPopup/Tooltip");
    Manager().MakeForceStepCall(8003, true);
    ReadOn();
    AwaitPointerAt("ActionPanel/Buttons/TrainingButton");
    player.TakePicture("TutorialPanel");
    player.Tap("ActionPanel/Buttons/TrainingButton");
    AwaitStep(9000);
    AwaitPointerAt("Buttons/Map");
    player.TakePicture("TutorialMap");
    player.Tap("Buttons/Map");
    AwaitStep(9001);
    ReadOn();
    AwaitStep(11000);
    ReadOn();
    EXPECT_FALSE(Manager().HasActiveWizard());
    player.Await(
        [&] { return player.server.Get("state").find("     1,\n     8,\n     9,\n     11\n") != std::string::npos; });
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

TEST_F(TutorialTest, WhoSkipsTheTutorialStillGetsExplanationsWhereHeAsksForThem) {
    player.Enter();
    AwaitStep(1000);
    // He has played before.
    Manager().TrySkipWizard();
    player.Await("AlertPopup/Box/First");
    player.TakePicture("SkipTutorial");
    player.Tap("AlertPopup/Box/First");
    EXPECT_FALSE(Manager().HasActiveWizard());
    EXPECT_TRUE(IsCompleted(WizardKindId::Tutorial_11_Outro));

    AppViewModel::Forms()->Open(FormType::BunkerForm);
    player.Tap("BunkerForm/Header/Help");
    player.Await("AlertPopup");  // the bunker is too small to teach anything
    AppViewModel::CloseAllPopups();
    player.AwaitGone("AlertPopup");

    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(0));
    player.Await("CurrentUserInfoForm/Header/Help");
    for (int i = 0; i < 2; ++i) {  // he may have forgotten
        player.Tap("CurrentUserInfoForm/Header/Help");
        EXPECT_EQ(Manager().ActiveWizardId(), WizardKindId::QuestionMark_InventoryGear);
        EXPECT_TRUE(Manager().Popup().PopupOpened());
        player.TakePicture("QuestionMark");
        ReadOn();
        EXPECT_FALSE(Manager().HasActiveWizard());
    }
    AppViewModel::Forms()->Close();
    player.Await([] { return !AppViewModel::Forms()->CurrentForm(); });

    int followed = 0;
    EventSubscriber subscriber;
    subscriber.Subscribe(QuestsUtils::OnClickTransfer(), [&] { ++followed; });
    for (int i = 0; i < 5; ++i) Engine::Frame();
    EXPECT_FALSE(AppViewModel::Forms()->CurrentForm());  // the tutorial has kept away what opens by itself
    const auto binding = SceneNode::Find("Quests/Next")->Get<RecommendedQuestsHelperBinding>();
    const auto pair = New<RecommendedQuestsHelperBinding::WizardQuestPair>();
    pair->WizardId = WizardKindId::QuestionMark_Bunker;
    pair->QuestPrototype = 7;
    binding->Items.Add(pair);
    binding->SetNumericValue(7);
    player.Tap("Quests/Next");
    EXPECT_EQ(Manager().ActiveWizardId(), WizardKindId::QuestionMark_Bunker);
    ReadOn();
    // A tutorial that isn't to be had leaves the button to what it does otherwise.
    pair->WizardId = WizardKindId::Segmented_Dragon;
    EXPECT_EQ(followed, 0);
    player.Tap("Quests/Next");
    EXPECT_EQ(followed, 1);

    // Each opening of the generals centre teaches one thing.
    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm);
    AwaitStep(86000);
    ReadOn();
    EXPECT_FALSE(Manager().HasActiveWizard());
    AppViewModel::Forms()->Close();
    player.Await([] { return !AppViewModel::Forms()->CurrentForm(); });
    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm);
    AwaitStep(88000);
    AwaitPointerAt("GeneralsCenterForm/Tabs/Summon");
    player.TakePicture("GeneralsLesson");
    player.Tap("GeneralsCenterForm/Tabs/Summon");
    AwaitStep(88001);
    ReadOn();
    EXPECT_TRUE(IsCompleted(WizardKindId::GeneralsSummon));
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
