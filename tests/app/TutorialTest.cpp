/*
 * Plays the tutorial on the real screens as a new player would and checks that it reaches its end
 * whichever way the player goes. A scripted beginner polls the active step's number, taps what the
 * assistant points at, and works through the recommended quests by building, training and
 * fighting. Game state changes between frames, so nearly each action is followed by a wait for a
 * condition or by a fixed number of frames. The tests steer a server by moving its clock, delaying
 * answers or preparing user data, and some quit and restart the game to check what is remembered.
 * Step numbers carry the tutorial's number in the thousands, and -1 stands for no active step.
 */
#include <gtest/gtest.h>

#include <set>

#include "app/BaseCamera.h"
#include "app/PreparedPlayer.h"
#include "model/army/Troops.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/market/UserDailyRewardData.h"
#include "model/messages/Message.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/UserQuestData.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/TroopsStates.h"
#include "screens/quests/QuestsUtils.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/wizard/WizardManager.h"
#include "screens/wizard/WizardPopupManager.h"
#include "screens/wizard/views/WizardPopup.h"
#include "screens/wizard/views/WizardQuestHints.h"
#include "support/FromNames.h"
#include "system/Preferences.h"
#include "system/System.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

// The helpers are static, so that lambdas without a capture, such as the conditions passed to
// `Await`, can call them too. `Manager()` dereferences the instance without a check, so call it
// only once the game has been entered.
class TutorialTest : public testing::Test {
protected:
    static WizardManager& Manager() { return *WizardManager::Instance(); }
    // Continues the current text directly through the manager, without a tap on a button. The step
    // is read at the moment of the call, so this has an effect on whatever step is active then.
    static void ReadOn() { Manager().MakeExplicitCall(Manager().ActiveWizardStepId()); }
    static bool IsCompleted(WizardKindId wizard) {
        return AppModel::ReadUser().Quests().IsWizardCompleted(static_cast<int32_t>(wizard));
    }
};

/// A player who only follows the tutorial.
class Beginner : public ScreenPlayer {
public:
    Beginner() : ScreenPlayer({}, true) {}

    // Can be polled even while there is no manager, for instance around a restart. The tests treat
    // -1 as "no step is active", which is also how they recognize the end of the tutorial.
    static int32_t Step() {
        const auto& manager = WizardManager::Instance();
        return manager ? manager->ActiveWizardStepId() : -1;
    }
    /// Returns true if the tutorial's speech bubble covers the middle of this node.
    static bool IsUnderTooltip(const std::string& path) {
        const auto* tooltip = RectTransform::Of(SceneNode::Find("WizardPopup/Tooltip").Get());
        // Both places are on the screen, so their difference must be compared with a size on the
        // screen, too. The size of the tooltip is therefore converted below: a quarter of its
        // width is half of its width in units of the narrower canvas. A width of 800 gives 200
        // units to each side. Subtracting the scaled origin removes any offset and leaves a pure
        // length.
        const auto distance = PlaceOf(path) - PlaceOf(*tooltip->Node());
        // The tooltip's canvas is 1080 wide, but `Scaled` expects a width of 540.
        const auto halfSize = Scaled({tooltip->Width() / 4, tooltip->Height() / 4}) - Scaled({0, 0});
        // The node is covered only if it is near enough on both axes. A node beside the bubble at
        // the same height isn't covered.
        return std::abs(distance.x) < halfSize.x && std::abs(distance.y) < halfSize.y;
    }
    /// Returns true if the player has continued the tutorial at this step.
    bool HasSeen(int32_t step) const { return _pictured.contains(step); }
    /// Follows the tutorial until this step. Continues the texts, and taps the node to which the tutorial points.
    void FollowUntil(int32_t step) {
        // A tutorial may not have started yet, so this waits for some step first. For a negative
        // target the wait ends at once, and if no step is active then, the whole method returns
        // without a tap.
        Await([step] { return Step() >= 0 || step < 0; });
        for (int32_t taps = 0; Step() != step; ++taps) {
            // Without this limit, a tutorial that moves in circles would keep the test running.
            // Reaching the target after the 60th tap is also reported as success no more than
            // before: the loop compares the step first.
            if (taps == 60) throw TimeoutException("The tutorial doesn't go on from step " + std::to_string(Step()));
            // `at` is the place seen in the latest check and `before` the one from the check
            // preceding it. Both start empty for each tap, so an old place can't be tapped again.
            std::optional<Vector2> at, before;
            // Ends when the step is reached or when the target has stopped moving. Buttons and
            // pointers can slide into place, and a tap at a place from an earlier frame could miss
            // them.
            Await([&] {
                // Called in every check, so that a tutorial's first step is seen before this
                // method taps it away.
                ExpectFirstStep();
                if (Step() == step) return true;
                // The button of the assistant takes precedence over the pointer if both are
                // visible.
                const auto* shown =
                    Shows("Assistant/Bubble/Buttons/Next") ? "Assistant/Bubble/Buttons/Next" : "WizardPopup/Pointer";
                at =
                    Shows(shown) && !AppViewModel::WaitingView()->Active ? std::optional(PlaceOf(shown)) : std::nullopt;
                // `exchange` returns the previous place and stores the new one. If the target is
                // hidden or the waiting view is active, an empty place is stored, so two further
                // sightings are needed. Places 0.3 apart count as resting; 4 apart mean that the
                // target is still moving.
                const auto last = std::exchange(before, at);
                return at && last && (*at - *last).Length() < 0.5f;
            });
            // The step can also be reached while waiting, without another tap. Tapping now would
            // lead beyond the target.
            if (Step() == step) return;
            // `insert` reports true only for a new step, so each step is pictured once per player,
            // even if the tutorial returns to it. The same set answers `HasSeen`. The step at
            // which this method stops isn't entered until a later call continues from it.
            if (_pictured.insert(Step()).second) TakePicture("Tutorial" + std::to_string(Step()));
            if (at) TapAt(*at);
            // Gives the game time to react to the tap before the next round looks for a target.
            ScreenPlayer::PlayFrames(15);
            // In this step, a second tap would close the panel that the first one has opened.
            constexpr int32_t OpenMarches = 9005;
            // Waits up to 120 frames for the tap to take effect, but goes on as soon as the step
            // changes.
            for (int32_t frames = 0; frames < 120 && Step() == OpenMarches; ++frames) Engine::Frame();
        }
    }

    // Returns 0 if the user isn't loaded or no quest is recommended. It can therefore be used as a
    // condition in `Await` at any time.
    static int32_t Quest() {
        const auto user = AppModel::TryReadUser();
        const auto quest = user ? user.Quests().GetRecommendedQuest() : nullptr;
        return quest ? quest->QuestId : 0;
    }
    /// Closes popups about new levels and battles.
    void ReadNews() {
        // Popups can come one after another and with a delay, so this looks for them over a fixed
        // number of frames instead of stopping at the first frame without one.
        for (int32_t frames = 0; frames < 150; ++frames) {
            Engine::Frame();
            for (const std::string button : {"LevelUpPopup/Box/Ok", "OpenedFeaturePopup/Box/Ok",
                                             "IntroductionClanPopup/Box/Head/Close", "BattleResultForm/Header/Close"}) {
                if (!Shows(button)) continue;
                // The picture is named after the popup, the part before the first slash:
                // "LevelUpPopup/Box/Ok" becomes "LevelUpPopup".
                Picture(button.substr(0, button.find('/')));
                Tap(button);
                // Without this wait, the next frame could find the button of a closing popup and
                // tap it again.
                AwaitGone(button);
            }
        }
    }
    void Picture(const std::string& name) { TakePicture("Quest" + std::to_string(_quest) + name); }
    /// Taps the quest on the main screen. If this moves the camera instead of opening a screen, taps the target too.
    void FollowQuest(int32_t questId, const char* screen) {
        // Must be set before the pictures are taken, as it is part of their names. `TakeReward`
        // later waits for this same quest.
        _quest = questId;
        // The next quest is recommended some time after the last reward was taken. This also
        // catches a wrong order of quests, because the wait then fails.
        Await([=] { return Quest() == questId; });
        // Popups must be gone before the tap below, or they could take it instead of the quest.
        ReadNews();
        Picture("");
        Tap("Quests/Next");
        // The camera or the opening screen needs time before it can be decided which of the two
        // the quest has led to.
        ScreenPlayer::PlayFrames(60);
        Picture("Leads");
        // After a camera move, the target is expected in the middle of the screen: 270 is half of
        // the 540 units that `Scaled` takes as the width.
        if (!Shows(screen)) TapAt(Scaled({270, 480}));
        Await(screen);
        Picture("Screen");
    }
    // Finishes the quest that `FollowQuest` has set last, so that must be called first. Returns
    // after the reward's popup was confirmed; the next quest may appear only later.
    void TakeReward() {
        Await([this] {
            // Each check moves the server's clock on by 10 seconds, so that constructions,
            // training and marches end without real waiting. A minute of building takes about six
            // checks.
            server.Post("clock", R"({"Advance": "10s"})");
            const auto user = AppModel::TryReadUser();
            const auto state = user ? user.Quests().GetStateByQuestId(_quest) : nullptr;
            return state && state->StateId == QuestStateId::Completed;
        });
        // Closing is repeated until no screen is left, because another one can appear behind the
        // closed one. The button for the reward is on the main screen.
        Await([] {
            AppViewModel::Forms()->Close();
            return !AppViewModel::Forms()->CurrentForm();
        });
        ReadNews();
        Picture("Done");
        Tap("Quests/Done/Reward");
        Tap("QuestRewardPopup/Box/Ok");
    }
    // Takes the first building that the shop offers, so it relies on the quest opening the shop
    // with the wanted building at the top.
    void Build(int32_t questId) {
        FollowQuest(questId, "BuildingShopForm/Window/Content/Buildings/0");
        Tap("BuildingShopForm/Window/Content/Buildings/0");
        Await("Construction/Buttons/Action");
        Picture("Build");
        Tap("Construction/Buttons/Action");
        TakeReward();
    }
    // Returns right after the tap. A caller who needs the troops to be gone or back must wait for
    // that itself.
    void SendAll() {
        Await("TroopsSendingForm/Window/Content/Sector/0");
        // For players below this level, the screen selects all troops by itself.
        constexpr int32_t Experienced = 6;
        // The button is a switch: tapping it when all troops are already selected would unselect
        // them. So it is tapped only from level 6 on, where nothing is selected beforehand.
        if (AppModel::ReadUser().Experience().Level() >= Experienced)
            Tap("TroopsSendingForm/Window/Content/Selection/All");
        Picture("Send");
        Tap("TroopsSendingForm/Window/Footer/Order/Send");
    }
    void Train(int32_t questId) {
        FollowQuest(questId, "Infantry/Content/Troops/0");
        // The quest may already have selected the troops. A second tap on their name would
        // unselect them and close the panel with the button for training.
        if (!Shows("UnitShopForm/Buying")) Tap("Infantry/Content/Troops/0/Card/Head/Name");
        Await("UnitShopForm/Buying/Training/Buttons/Train");
        Picture("Train");
        Tap("UnitShopForm/Buying/Training/Buttons/Train");
        TakeReward();
    }

private:
    /// Each tutorial begins with its first step.
    void ExpectFirstStep() {
        constexpr int32_t StepsPerTutorial = 1000;
        // Integer division gives the tutorial's number: step 9005 belongs to tutorial 9, whose
        // first step is 9000.
        const int32_t tutorial = Step() / StepsPerTutorial;
        // Negative values must be left out first, because -1 / 1000 is 0 and would be noted as
        // tutorial 0. Only the first sighting of a tutorial is checked, so a later return to it at
        // any step is fine.
        if (Step() < 0 || !_tutorials.insert(tutorial).second) return;
        EXPECT_EQ(Step(), tutorial * StepsPerTutorial);
    }

    // These live as long as the player object, also across `Quit` and `Start`. A tutorial that
    // continues in the middle after a restart therefore isn't expected to begin again.
    std::set<int32_t> _pictured, _tutorials;
    int32_t _quest = 0;
};

// Goes through the quests in the order in which the game recommends them, which isn't the order of
// their numbers. Each helper ends by taking the reward, and the next one waits for its quest to be
// recommended.
TEST_F(TutorialTest, ABeginnerFightsBesideOthersByFollowingHisQuests) {
    Beginner player;
    player.Enter();
    // The last tutorial is awaited before its end. Waiting for -1 alone would already succeed in a
    // moment when no step is active.
    player.FollowUntil(11000);
    player.FollowUntil(-1);
    player.Await("VipStatusForm/Pages/Chests/Content/Chests/0");  // This screen shows the first reward for beginners.
    player.Tap("VipStatusForm/Header/Close");
    player.Build(51);
    player.Train(52);
    player.FollowQuest(53, "Construction/Buttons/Action");
    player.Tap("Construction/Buttons/Action");
    player.TakeReward();
    player.Build(54);
    player.FollowQuest(55, "TechInfoForm/Window/Footer/Research/Buttons/Buy");
    player.Tap("TechInfoForm/Window/Footer/Research/Buttons/Buy");
    player.TakeReward();
    player.Build(74);
    player.Build(88);
    player.Train(73);
    player.FollowQuest(56, "RaidLocationsForm/Window/Content/Raids/List/0");
    player.Tap("RaidLocationsForm/Window/Content/Raids/List/0/Place/Buttons/Attack");
    player.SendAll();
    player.TakeReward();
    player.Build(57);
    player.FollowQuest(59, "EmbassyForm");
    player.TapCaption("forms-embassyForm-ask");
    player.Tap("AlertPopup/Box/Answers/First");
    player.TakeReward();
    player.FollowQuest(60, "EmbassyForm");
    // This is the level from which `SendAll` has to select the troops itself, which the attack
    // below relies on.
    EXPECT_GE(AppModel::ReadUser().Experience().Level(), 6);
    player.Tap("EmbassyForm/Tabs/Attacks");
    player.Tap("EmbassyForm/Pages/Attacks/Content/List/0/Buttons/Details");
    player.Tap("JointAttackDetailsForm/Window/Content/Slots/1/Slot/Buttons/Join");
    const auto army = [] { return AppModel::ReadUser().Troops().Get()->GetAllTroopsCount(); };
    // Counted before the departure, since troops on the march are missing from this number.
    const int64_t before = army();
    player.SendAll();
    player.TakeReward();
    player.Build(71);  // The player builds while the troops are away.
    player.Build(75);
    // The count rises above 0 again when the survivors are back. Each check moves the server's
    // clock on by another 10 seconds.
    player.Await([&] {
        player.server.Post("clock", R"({"Advance": "10s"})");
        return army() > 0;
    });
    // Fighting beside others must spare more than half of the army: of 100 soldiers, at least 51
    // have to return.
    EXPECT_GT(static_cast<double>(army()), 0.5 * static_cast<double>(before));
}

TEST_F(TutorialTest, ABeginnerComesToHisFirstRewardByTappingWhatIsPointedAt) {
    Beginner player;
    // Measured from before the player enters until the tutorial ends, so both restarts below count
    // towards the limit of five minutes.
    const auto start = player.clock->Elapsed();
    player.Enter();
    player.FollowUntil(1002);
    // The tutorial must survive a restart with the stored key as it is, and also with one in the
    // older form.
    for (const bool isOfOlderVersion : {false, true}) {
        const auto id = AppModel::UserId();
        player.Quit();
        if (isOfOlderVersion) {
            const String key = "StoredWizardKey";
            const auto stored = System::Preferences().GetString(key);
            // Keeps the stored text up to and including its last "#" and puts the plain user id
            // behind it. With the id 42, "abc#xyz" would become "abc#42". This happens between
            // `Quit` and `Start`, so the game reads the changed value when it starts.
            System::Preferences().SetString(key, Format("{0}{1}", stored.Remove(stored.LastIndexOf("#") + 1), id));
            player.server.Post("clock", R"({"Advance": "15m"})");
        }
        player.Start();
        player.Await([] { return Beginner::Step() >= 0; });
        // The player left at step 1002 and comes back one step earlier. Step 1000 would be the
        // welcome again.
        EXPECT_EQ(Beginner::Step(), 1001) << "The tutorial must continue without a second welcome";
    }
    player.FollowUntil(9000);
    AppViewModel::Forms()->Open(FormType::QuestsForm);  // In the journal, the tutorial points at the button "Go".
    player.Await(
        [] { return WizardPopup::Target() == SceneNode::Find("Recommended/Quest/Row/Actions/Open/Go/ForTutorial"); });
    player.FollowUntil(11000);
    player.FollowUntil(-1);
    EXPECT_LT((player.clock->Elapsed() - start).TotalMinutes(), 5);
    player.Await([] {  // The next quest must be recommended.
        const auto quest = AppModel::ReadUser().Quests().GetRecommendedQuest();
        return quest && quest->QuestId == 51;
    });
    // The end of the steps and the stored completion needn't come in the same frame, so the
    // completion is awaited rather than checked once.
    for (const auto wizard : {WizardKindId::Tutorial_09_AttackEngagementZone, WizardKindId::Tutorial_11_Outro})
        player.Await([=] { return IsCompleted(wizard); });
    player.Await("VipStatusForm/Pages/Chests/Content/Chests/0");  // This screen shows the first reward for beginners.
    ScreenPlayer::PlayFrames(60);
    player.TakePicture("FirstDailyPrize");
    player.Tap("VipStatusForm/Header/Close");
    player.AwaitGone("VipStatusForm");
    player.TakePicture("TutorialOver");

    // The tutorial shows the next step when the player returns to the base.
    player.TapCaption("mainNavigation-sector");
    // Opening and closing a screen below is what counts as returning to the base, so the base must
    // be active before that.
    player.Await([] { return MainSceneManager::Scene()->SectorActive(); });
    AppViewModel::Forms()->Open(FormType::MyItemsForm);
    player.Tap("MyItemsForm/Header/Close");
    player.Await("Quests/Next/Arrow");
}

TEST_F(TutorialTest, WhoFollowsHisQuestsFirstComesToItsEndToo) {
    Beginner player;
    player.Enter();
    // Used at two points of the tutorial. Quest 50 stays open as long as no attack has been sent,
    // so the first visit can be broken off and repeated.
    const auto chooseTroops = [&] {
        player.FollowQuest(50, "GlobalMapRaidLocationMenuPopup");
        player.Tap("GlobalMapRaidLocationMenuPopup/Box/Buttons/Attack");
        player.Await("TroopsSendingForm/Window/Footer/Order/Send");
        // The hint could appear with a delay. Checking at once would pass even if it came a moment
        // later.
        ScreenPlayer::PlayFrames(60);
        EXPECT_FALSE(player.Shows("WizardPopup")) << "The player does what the quest asks";
    };
    player.FollowUntil(1001);
    chooseTroops();
    player.Tap("TroopsSendingForm/Header/Close");
    player.FollowUntil(8000);
    chooseTroops();
    player.SendAll();
    player.TakeReward();
    player.Build(51);
    // Winning the battle and building by the quests must not move the tutorial itself. It still
    // waits at the step where the player left it.
    EXPECT_EQ(Beginner::Step(), 8000);
    player.FollowUntil(8001);
    player.FollowUntil(11000);
    // `HasSeen` knows the steps at which `FollowUntil` has tapped, so this must come after the way
    // to 11000, which would have led through 8002.
    EXPECT_FALSE(player.HasSeen(8002)) << "The assistant calls for a battle that the player has already won";
    player.FollowUntil(-1);
    player.Await([] { return IsCompleted(WizardKindId::Tutorial_11_Outro); });
}

TEST_F(TutorialTest, TheTooltipHidesNoNumbersAndLetsNoTapsThrough) {
    Beginner player;
    player.Enter();
    player.FollowUntil(1002);
    player.Await("WizardPopup/Tooltip/Text");
    ScreenPlayer::PlayFrames(30);
    ScreenPlayer::TapAt(ScreenPlayer::PlaceOf("WizardPopup/Tooltip"));  // The Senate is below the bubble.
    ScreenPlayer::PlayFrames(30);
    // If the tap reached the building below, the game would turn to that building and the list of
    // the shop would no longer be shown.
    EXPECT_TRUE(player.Shows("BuildingShopForm/Window/Content/Buildings/0")) << "The bubble lets the tap through";

    player.FollowUntil(1003);
    player.Await("WizardPopup/Tooltip/Text");
    ScreenPlayer::PlayFrames(30);
    player.TakePicture("TooltipAndCosts");
    // The name of the part is added to the message, because otherwise a failure in the loop
    // wouldn't tell which number is covered.
    for (const char* part : {"Info/SoonFree", "Footer/Construction/Buttons/Action/Cost/Price",
                             "Footer/Construction/Buttons/Action/Cost/Time"})
        EXPECT_FALSE(Beginner::IsUnderTooltip(part)) << part;

    player.FollowUntil(8001);
    player.Tap("Infantry/Content/Troops/0/Card/Head/Name");
    player.Await("WizardPopup/Tooltip/TargetHint", "Start training");
    ScreenPlayer::PlayFrames(60);
    player.TakePicture("TooltipAndNumber");
    const float distance = ScreenPlayer::PlaceOf("WizardPopup/Tooltip").y -
                           ScreenPlayer::PlaceOf("UnitShopForm/Buying/Training/Quantity/Slider").y;
    // The distance has a sign, so the bubble must be above the slider, not just away from it.
    // Subtracting the scaled origin turns 40 units into a length on the screen; at twice the size,
    // that would be 80.
    EXPECT_GT(distance, ScreenPlayer::Scaled({0, 40}).y - ScreenPlayer::Scaled({0, 0}).y);
}

TEST_F(TutorialTest, TheImpatientComeToItsEndToo) {
    Beginner player;
    player.Enter();
    player.FollowUntil(1001);
    player.Tap("Navigation/Buttons/Map");
    player.Await("WizardPopup/Tooltip/TargetHint", "Return to your base");
    player.TakePicture("TutorialOnMap");
    // Follows the hint on the map back to the base and on to the list of buildings.
    player.FollowUntil(1002);
    // The hint disappears while the player scrolls past the barracks.
    const Vector2 upper = player.Scaled({270, 800}), lower = player.Scaled({270, 200});
    for (int i = 0; i < 3; ++i) player.Swipe(lower, upper);
    player.AwaitGone("WizardPopup/Pointer");
    ScreenPlayer::PlayFrames(60);
    player.TakePicture("TutorialScrolledAway");
    EXPECT_FALSE(player.Shows("WizardPopup/Pointer") || player.Shows("WizardPopup/Tooltip"));
    EXPECT_FALSE(player.Shows("BuildingShopForm/Window/Content/OtherSlots")) << "Most buildings can stand here";
    // Twice as many swipes as before, so that the list surely arrives at its start again.
    for (int i = 0; i < 6; ++i) player.Swipe(upper, lower);
    player.Await("WizardPopup/Pointer");
    player.Tap("BuildingShopForm/Window/Content/Buildings/0");  // The player builds a warehouse first.
    player.Tap("Construction/Buttons/Action");
    // The button for cancelling shows that the construction has begun. Going back earlier would
    // test a slot that is still free.
    player.Await("Construction/Buttons/Cancel");
    player.PressBack();  // The back key returns to the list of buildings, although the slot is now occupied.
    player.FollowUntil(8000);
    // The screen of the barracks also leads to the troops.
    FormManagerExtensions::OpenBuilding([] {
        const auto user = AppModel::ReadUser();
        return UserRef(user, user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdBarracks, 1));
    }());
    player.Await("WizardPopup/Tooltip/Text");
    player.TakePicture("TutorialBarracks");
    player.FollowUntil(8001);
    // The second tap unselects the troops.
    for (int i = 0; i < 2; ++i) player.Tap("UnitShopForm/Pages/Infantry/Content/Troops/0/Card/Head/Name");
    ScreenPlayer::PlayFrames(60);
    // Choosing no troops on the right screen isn't the same as going astray, so the hint that
    // leads back must stay away.
    EXPECT_FALSE(player.Shows("WizardPopup/Tooltip/WayBack"));
    player.FollowUntil(9001);
    player.Tap("OnMap/Tools/Ways/GoTo");
    player.Tap("OnMap/Tools/GoTo/Others/Mode");  // This mode doesn't show the raiders.
    player.Await("OnMap/Tools/Ways/Mode/ToBases");
    ScreenPlayer::PlayFrames(60);
    player.Tap("OnMap/Tools/Ways/Mode");
    // The player moves the map away from the raiders.
    for (int i = 0; i < 3; ++i) player.Swipe(player.Scaled({100, 700}), player.Scaled({500, 300}));
    player.Await("OnMap/Tools/Raiders/InTutorial/ToRaiders");
    ScreenPlayer::PlayFrames(120);
    player.TakePicture("TutorialFarFromRaiders");
    // The hint brings the map back to the raiders, and the attack follows from there.
    player.FollowUntil(9005);
    player.TapAt(player.Scaled({270, 480}));  // The player taps the raiders again while the troops are on their way.
    player.Await([] { return Beginner::Step() == 9002; });
    player.PressBack();
    // Closing the menu of the raiders must bring back the step for the march, not ask for a second
    // attack.
    player.Await([] { return Beginner::Step() == 9005; });
    // The player sees how the camp falls. Then the report opens by itself, so no hint leads to the mail.
    bool hasSeenFall = false, hasSeenHint = false;
    // The fall is visible only for a while, so both flags collect what any check has seen. A
    // tooltip during step 9005 is allowed; one at a later step before the report opens would be a
    // needless hint.
    player.Await([&] {
        hasSeenFall |= player.Shows("Raids/Raid/Upright/Fall");
        hasSeenHint |= Beginner::Step() != 9005 && player.Shows("WizardPopup/Tooltip");
        return player.Shows("BattleResultForm/Header/Close");
    });
    EXPECT_TRUE(hasSeenFall && !hasSeenHint);
    player.Await([] { return Beginner::Step() == 9008; });
    // Quitting while the report is open checks that it counts as read after the restart.
    player.Quit();

    player.Start();
    player.Await([] { return Beginner::Step() == 9009; });  // The player has already read the report.
    AppViewModel::Forms()->Open(FormType::QuestsForm);      // The player can also claim the reward on this screen.
    player.Await([] {
        return WizardPopup::Target() == SceneNode::Find("Completed/Quests/0/Row/Actions/Claim/ForTutorial");
    });
    ScreenPlayer::PlayFrames(30);
    player.TakePicture("TutorialJournal");
    player.Tap("Completed/Quests/0/Row/Actions/Claim");
    player.Await([] { return Beginner::Step() == 11000; });
}

TEST_F(TutorialTest, WhoLosesHisFirstBattleMaySendTheOthersFromTheReport) {
    Beginner player;
    player.Enter();
    // Buys a single soldier, so that the whole army can be sent away below and the tutorial has to
    // cope with an empty one.
    player.FollowUntil(8001);
    player.Tap("UnitShopForm/Pages/Infantry/Content/Troops/0/Card/Head/Name");
    // The player buys a soldier for gold instead of training one.
    player.Tap("UnitShopForm/Buying/Training/Buttons/BuyNow");
    player.Await([] { return Beginner::Step() == 8002; });
    player.FollowUntil(9001);
    AppViewModel::Forms()->Open(
        FormType::TroopsSendingForm,
        New<TroopsSendingState>(
            TroopsFilterSettings::ThisUserOnSectorOrLocation(1002, {}, TroopsOrderId::Reinforcement),
            TroopsFilterCategories::ThisUserAll));
    player.Await("TroopsSendingForm/Window/Footer/Order/Send");
    EXPECT_EQ(Beginner::Step(), 9001);  // The tutorial waits for an attack on the raiders, not for reinforcements.
    player.SendAll();
    const auto army = [] { return AppModel::ReadUser().Troops().Get()->GetAllTroopsCount(); };
    // The army must really be empty before going on, because the tutorial should now lead to the
    // training.
    player.Await([=] { return army() == 0; });
    player.FollowUntil(9014);  // The menu of the raiders leads to the training.
    player.Tap("UnitShopForm/Header/Close");
    // The same lack of troops is met a second time, now from the form for the attack instead of
    // the menu.
    player.FollowUntil(9002);
    player.Tap("GlobalMapRaidLocationMenuPopup/Box/Buttons/Attack");
    player.FollowUntil(9014);  // The empty list of troops leads there, too.
    player.Tap("UnitShopForm/Pages/Infantry/Content/Troops/0/Card/Head/Name");
    player.Tap("UnitShopForm/Buying/Training/Quantity/Slider");  // half of the number that the player can pay for
    player.FollowUntil(9001);
    // The reinforcement is still under way while the tutorial is back at step 9001, so it hasn't
    // taken that march for the attack.
    EXPECT_TRUE(AppModel::ReadUser().Units().Get().Any(UnitIs::Moving)) << "The tutorial waits for the wrong march";
    // While these troops are in training, the tutorial doesn't ask for more.
    const auto ordered = [] { return AppModel::ReadUser().Troops().Factory().Orders().Sum(&TroopsOrder::TotalCount); };
    // Passes the step for training once more. The sum of the orders must stay at 34 afterwards,
    // since a second order would raise it.
    player.FollowUntil(9014);
    player.FollowUntil(9001);
    EXPECT_EQ(ordered(), 34);
    // Waits for exactly the ordered number, so the whole training must be finished.
    player.Await([&] {
        player.server.Post("clock", R"({"Advance": "10s"})");
        return army() == 34;
    });
    player.FollowUntil(9003);
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");  // This tap unselects all troops.
    // After everything was unselected, one tap adds only a few soldiers. The attack is meant to
    // fail and lead to the report of a defeat at step 9011.
    player.Tap("TroopsSendingForm/Window/Content/Sector/0/Card/Choice/Quantity/More");
    player.FollowUntil(9011);
    ReadOn();
    player.Tap("BattleResultForm/Window/Footer/Send");
    player.Await("TroopsSendingForm/Window/Footer/Order/Send");
    // Sending troops from the report must lead back to the step for choosing them, as if the
    // player had come from the map.
    player.Await([] { return Beginner::Step() == 9003; });
    player.Tap("TroopsSendingForm/Header/Close");
    player.Await([] { return Beginner::Step() == 9001; });  // The map is still open.
    // Attacks again, now with the troops that stayed at home.
    player.FollowUntil(9005);
    // While a screen is open, the report doesn't open by itself. The tutorial then leads to the report of the victory,
    // even if the player has already read it and hasn't read the report of the defeat.
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    player.Await([] { return Beginner::Step() == 9006; });
    ScreenPlayer::PlayFrames(60);
    {
        // The block ends the editing before the next frames run. Inverting the flags swaps the two
        // battles: the report of the defeat becomes unread and that of the victory read.
        const auto user = AppModel::EditUser();
        for (const auto& report : user.Messages().Repository().Messages())
            report->Header->IsRead = !report->Header->IsRead;
    }
    player.Tap("QuestsForm/Header/Close");
    player.FollowUntil(9008);
    player.TakePicture("TutorialSecondReport");
    // Proves that the hint led to the victory, although the other report is the unread one.
    EXPECT_TRUE(player.Tells("BattleResultForm", "You plundered Raider Camp"));
    player.Quit();

    // The player has already received the reward, and has other quests.
    Prepare(player, [](UserGameData& data) {
        data.QuestData->OpenedStates.RemoveAll([](const auto& quest) { return quest->PrototypeId == 1050; });
    });
    player.Start();
    // Without the quest there is no reward to claim, so the tutorial must go straight to its last
    // part instead of waiting at step 9009.
    player.Await([] { return Beginner::Step() == 11000; });
}

TEST_F(TutorialTest, WhoLeavesWithItsLastTapSeesTheFirstDailyPrizeWhenHeIsBack) {
    Beginner player;
    player.Enter();
    // 3600000 ms are one hour, so the answer can't arrive before the player leaves.
    player.server.Post("faults", R"([{"Method": "DailyReward.TrackNewDay", "DelayMs": 3600000}])");
    player.SetLatency(TimeSpan::FromMilliseconds(1));  // otherwise each frame would wait for this answer
    player.Tap("Assistant/Bubble/Buttons/Skip");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await([] { return IsCompleted(WizardKindId::Tutorial_11_Outro); });
    // The request must have reached the server before the player quits. Otherwise the test would
    // only show a day that was never reported.
    player.Await([&] { return player.server.Get("log").find("TrackNewDay") != std::string::npos; });
    player.Quit();
    player.SetLatency({});
    player.Start();
    player.Await("VipStatusForm/Pages/Chests/Content/Chests/0");
    // The chest was given automatically, but the calendar has a prize to claim.
    player.Await("VipStatusForm/Tabs/Calendar/Count/Value", "1");
    player.Tap("VipStatusForm/Tabs/Calendar");
    player.Tap("VipStatusForm/Pages/Calendar/Content/Days/0");
    // The number on the tab disappears once the prize is claimed, so the claim really went
    // through.
    player.AwaitGone("VipStatusForm/Tabs/Calendar/Count");
}

TEST_F(TutorialTest, WhoSkipsItFindsHisFirstRaidByTheQuest) {
    Beginner player;
    player.Enter();
    player.Tap("Assistant/Bubble/Buttons/Skip");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Tap("VipStatusForm/Header/Close");  // This screen shows the first reward for beginners.
    AppViewModel::Forms()->Open(FormType::FeaturesAgregatorForm);
    player.TapCaption("mainScene-radar");  // The button works even if the player has no radar.
    player.Await([] { return MainSceneManager::Scene()->MapActive(); });
    player.Await("GlobalMapRaidLocationMenuPopup");  // The menu shows why the map has moved.
    player.PressBack();
    player.AwaitGone("GlobalMapRaidLocationMenuPopup");
    // Returning home resets the scene, so that the second way, by the quest, can be seen to move
    // to the map on its own.
    player.Tap("Buttons/Home");
    player.Await([] { return !MainSceneManager::Scene()->MapActive(); });
    player.Tap("Quests/Next");
    player.Await([] { return MainSceneManager::Scene()->MapActive(); });
    player.Await("GlobalMapRaidLocationMenuPopup");
}

TEST_F(TutorialTest, TheMarkForAnUpgradeDoesntCoverTheSlotBehind) {
    constexpr int32_t FrontSlot = 19;
    Beginner player;
    // This `Build` changes the prepared data directly; it isn't the method of `Beginner` that
    // builds by tapping. The data must be ready before the player enters.
    Prepare(player, [](UserGameData& data) { Build(data, BuildingTypeId::BuildingIdBarracks, FrontSlot); });
    player.Enter();
    LookAt(player, FrontSlot);
    // The mark is awaited first. Without it, the check for the missing larger part would pass
    // simply because nothing is displayed yet.
    player.Await("Slot19/b_112/Details/Upgrade");
    player.TakePicture("UpgradeMarks");
    EXPECT_FALSE(player.Shows("Slot19/b_112/Details/Upgrade/Best"))
        << "Only small marks leave room for the slot behind";
    player.Tap("Slot21/Marker");
    // The text belongs to the slot behind, so it proves that the tap wasn't taken by the barracks
    // in front.
    player.Await("OtherSlots", "Other buildings need a different spot.");  // This slot is for a uranium mine.
}

TEST_F(TutorialTest, TheQuestScreenRecommendsTheNextQuestOnlyWhenItHasCome) {
    // Each round has a new player. In the first, quest 51 comes only after the reward is claimed;
    // in the second, it is already open beside the finished quest 50.
    for (const bool isNextAlreadyOpen : {false, true}) {
        Beginner player;
        Prepare(player, [&](UserGameData& data) {
            // A reference, so that adding a quest below changes the prepared data and not a copy.
            auto& open = data.QuestData->OpenedStates;
            const auto find = [](const List<Ref<QuestState>>& states, int32_t id) {
                return states.FirstOrDefault([id](const auto& state) { return state->QuestId == id; });
            };
            const auto first = find(open, 50);
            first->StateId = QuestStateId::Completed;
            // The state of the quest and that of its single steps are stored separately, so both
            // are set to match.
            first->Completions[0]->StateId = QuestCompletionStateId::Completed;
            if (!isNextAlreadyOpen) return;
            // Takes quest 51 from the server's own list, which spares the test from making up a
            // complete state.
            open.Add(find(JsonMain::FromJsonStr<List<Ref<QuestState>>>(player.server.Get("quests")), 51));
        });
        player.Enter();
        player.Tap("Assistant/Bubble/Buttons/Skip");
        player.Tap("AlertPopup/Box/Answers/First");
        player.Tap("VipStatusForm/Header/Close");
        AppViewModel::Forms()->Open(FormType::QuestsForm);
        const std::string recommended = "QuestsForm/Window/Content/Recommended";
        player.Await("QuestsForm/Window/Content/Completed/Quests/0/Row/Actions/Claim");
        // In the second round, quest 51 is already open, but it must not be recommended while the
        // reward of quest 50 is waiting.
        EXPECT_FALSE(ScreenPlayer::Shows(recommended));
        player.Tap("QuestsForm/Window/Content/Completed/Quests/0/Row/Actions/Claim");
        player.Await([&] { return ScreenPlayer::Shows(recommended); });
        EXPECT_EQ(Beginner::Quest(), 51);
    }
}

TEST_F(TutorialTest, WhoGoesElsewhereIsLedBackAndMaySkipIt) {
    Beginner player;
    Prepare(player, [](UserGameData& data) {
        // The date in the text is only a placeholder for one entry. The real one depends on the
        // time of the prepared data, so it is set in the next line.
        data.DailyRewardData = FromNames<UserDailyRewardData>(R"({"CurrentProgramType":2,"PrizeReceivedDates":[0]})");
        data.DailyRewardData->PrizeReceivedDates[0] = data.NormalizationTime.AddMinutes(1);
    });
    player.Enter();
    player.FollowUntil(1001);
    EXPECT_FALSE(AppViewModel::Forms()->CurrentForm());  // The daily reward is shown after the tutorial.
    player.FollowUntil(1002);
    AppViewModel::Forms()->Open(FormType::MyItemsForm);
    player.Await("MyItemsForm/Header/Close");
    player.Await("WizardPopup/Pointer/Frame");
    EXPECT_FALSE(player.Shows("WizardPopup/Tooltip/WayBack")) << "The player can read the title of the screen first";
    // Comes after the check above on purpose: the hint must be missing at first and then appear by
    // itself.
    player.Await("WizardPopup/Tooltip/WayBack");
    player.TakePicture("TutorialElsewhere");
    // The frame around the button in the corner stays on the screen.
    const auto upperRightOf = [](const char* node) {
        return RectTransform::Of(SceneNode::Find(node).Get())->WorldCorners()[2];
    };
    // Both axes grow towards this corner, so comparing it alone shows whether the frame sticks out
    // at the top or on the right.
    const auto frame = upperRightOf("WizardPopup/Pointer/Frame"), screen = upperRightOf("WizardPopup");
    // A frame that touches the edge exactly can lie slightly beyond it after the calculation with
    // floats.
    constexpr float RoundingError = 0.001f;
    EXPECT_LE(frame.x, screen.x + RoundingError);
    EXPECT_LE(frame.y, screen.y + RoundingError);
    // The tutorial's hint stays even if the player opens a help text.
    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(0));
    player.Tap("CurrentUserInfoForm/Header/Help");
    player.Await("AlertPopup/Box/Message", "Equip your hero with items you find. They strengthen your troops.");
    player.AwaitGone("WizardPopup/Pointer");  // The message covers the target, so the pointer must disappear.
    player.Tap("AlertPopup/Box/Answers/First");
    player.FollowUntil(1004);
    player.Tap("Construction/Buttons/Cancel");
    player.Tap("AlertPopup/Box/Answers/First");
    // Cancelling the construction takes the tutorial back to the step for choosing a building,
    // from which it can be followed again.
    player.Await([] { return Beginner::Step() == 1001; });
    player.FollowUntil(1004);
    player.Tap("BuildingInfoForm/Header/Close");
    const auto isAtBarracks = [] {
        // The first condition is needed because the target and the node can both be missing, and
        // two empty values would count as equal.
        return WizardPopup::Target() && WizardPopup::Target() == SceneNode::Find("b_112/Boost");
    };
    player.Await(isAtBarracks);
    {  // Another building can be finished for free, too.
        // The guard must be gone before frames are played again, hence the block.
        const auto user = AppModel::EditUser();
        const auto work = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdWarehouse, 1)->ConstructionInfo;
        work->ConstructionStartTime = user.Normalization().Time();
        work->ConstructionFinishTime = user.Normalization().Time().AddMinutes(4);
        // The times were changed directly in the data, so the event has to be raised by hand for
        // the screen to notice the construction.
        work->Constructible().OnConstructionStarted.Enqueue();
    }
    player.Await("b_108/Boost");
    // Gives the pointer time to jump to the warehouse, if it were to do so.
    ScreenPlayer::PlayFrames(10);
    EXPECT_TRUE(isAtBarracks()) << "The tutorial doesn't ask for a warehouse";

    // Asks for confirmation first. The tutorial ends only with the answer below.
    Manager().TrySkipWizard();
    player.Await("AlertPopup/Box/Answers/First");
    player.TakePicture("SkipTutorial");
    player.Tap("AlertPopup/Box/Answers/First");
    EXPECT_FALSE(Manager().HasActiveWizard());
    // Skipping one step completes the whole chain up to the last tutorial.
    EXPECT_TRUE(IsCompleted(WizardKindId::Tutorial_11_Outro));
}

TEST_F(TutorialTest, GrownPlayersGetExplanationsWhereTheyAskForThem) {
    // A plain `ScreenPlayer` instead of a `Beginner`: here the tutorial is completed without being
    // followed, so that explanations can be tested alone.
    ScreenPlayer player;
    player.isNew = true;
    player.Enter();
    player.Await([] { return IsCompleted(WizardKindId::Tutorial_11_Outro); });
    EXPECT_FALSE(Manager().HasActiveWizard());

    AppViewModel::Forms()->Open(FormType::BunkerForm);
    player.Tap("BunkerForm/Header/Help");
    // The help is available from level 1 of the bunker on.
    EXPECT_EQ(Manager().ActiveWizardId(), WizardKindId::QuestionMark_Bunker);
    ReadOn();

    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(0));
    player.Await("CurrentUserInfoForm/Header/Help");
    // The first round ends the help by reading on, the second by the back key. The second also
    // shows that help which was already read opens again.
    for (const bool byKey : {false, true}) {  // The player can read the help again.
        player.Tap("CurrentUserInfoForm/Header/Help");
        EXPECT_EQ(Manager().ActiveWizardId(), WizardKindId::QuestionMark_InventoryGear);
        EXPECT_TRUE(Manager().Popup().PopupOpened());
        player.TakePicture("QuestionMark");
        byKey ? player.PressBack() : ReadOn();
        EXPECT_FALSE(Manager().HasActiveWizard());
    }
    player.Await("CurrentUserInfoForm/Header/Help");
    AppViewModel::Forms()->Close();
    player.Await([] { return !AppViewModel::Forms()->CurrentForm(); });

    player.ClaimRewards();
    int followed = 0;
    // Declared after the counter that its handler changes, so it is destroyed before it.
    EventSubscriber subscriber;
    subscriber.Subscribe(QuestsUtils::OnClickTransfer(), [&] { ++followed; });
    ScreenPlayer::PlayFrames(5);
    EXPECT_FALSE(AppViewModel::Forms()->CurrentForm());  // no screen opens by itself during the tutorial
    const auto binding = SceneNode::Find("Quests/Next")->Get<RecommendedQuestsHelperBinding>();
    const auto pair = New<RecommendedQuestsHelperBinding::WizardQuestPair>();
    pair->WizardId = WizardKindId::QuestionMark_Bunker;
    // Binds the help to a quest number. Setting the same number on the binding below makes the
    // button open this help instead of following the quest.
    pair->QuestPrototype = 7;
    binding->Items.Add(pair);
    binding->SetNumericValue(7);
    player.Tap("Quests/Next");
    EXPECT_EQ(Manager().ActiveWizardId(), WizardKindId::QuestionMark_Bunker);
    ReadOn();
    // Without the tutorial, the button does what it normally does.
    pair->WizardId = WizardKindId::Segmented_Dragon;
    // The first tap only opened the help. The pair is shared with the binding, so the new wizard
    // in it applies to the next tap without adding it again.
    EXPECT_EQ(followed, 0);
    player.Tap("Quests/Next");
    EXPECT_EQ(followed, 1);

    // Each opening of the generals centre teaches one thing.
    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm);
    const auto awaitStep = [&](int32_t step) { player.Await([=] { return Manager().ActiveWizardStepId() == step; }); };
    awaitStep(86000);
    ReadOn();
    EXPECT_FALSE(Manager().HasActiveWizard());
    AppViewModel::Forms()->Close();
    // The next lesson starts with an opening of the screen, so it must be closed completely first.
    player.Await([] { return !AppViewModel::Forms()->CurrentForm(); });
    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm);
    awaitStep(88000);
    player.Await([] {
        return WizardPopup::Target() && WizardPopup::Target() == SceneNode::Find("GeneralsCenterForm/Tabs/Summon");
    });
    player.TakePicture("GeneralsLesson");
    // This lesson continues by tapping the tab itself; the text that follows is then read on like
    // the others.
    player.Tap("GeneralsCenterForm/Tabs/Summon");
    awaitStep(88001);
    ReadOn();
    EXPECT_TRUE(IsCompleted(WizardKindId::GeneralsSummon));
}

}
}
