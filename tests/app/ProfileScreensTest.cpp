/*
 * Plays through the profile, inventory, Wisdom, protection, hero and flag screens as a player
 * would, addressing controls by slash-separated paths. A test enters the game, opens a form by a
 * tap or directly through the view model, then taps nodes and waits for others to appear or go.
 * What the screen alone doesn't prove is read from the user's state or from the server's log.
 * Steps within a test build on each other, because slots, panels and popups keep what earlier taps
 * left, so moving or removing a step can break later ones. Tests that need special user data
 * change it before they enter.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserInventoryData.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/ConstructionData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/CharacterWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/PlayerStates.h"
#include "screens/profile/WisdomContexts.h"
#include "screens/purchase/ItemPurchase.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

// GoogleTest builds a new fixture object for every TEST_F, so each test gets its own player and
// none can rely on what another test bought, wore or opened.
class ProfileScreensTest : public testing::Test {
protected:
    // Lets ten frames pass first, so that the picture shows the effect of the preceding tap and
    // not the moment before it. It holds no expectation of its own; the checks are in the tests.
    // The picture names in these tests are all different.
    void Look(const char* name) {
        ScreenPlayer::PlayFrames(10);
        player.TakePicture(name);
    }
    ScreenPlayer player;
};

TEST_F(ProfileScreensTest, ThePlayerChangesHisNameAndPortrait) {
    player.Enter();
    Look("ProfileBadge");
    player.Tap("Navigation/Hero/Portrait");
    player.Tap("CurrentUserInfoForm/Tabs/Profile");
    player.Await("CurrentUserInfoForm/Pages/Profile/Content/Rating/Ratings/0");
    Look("Profile");
    player.Tap("CurrentUserInfoForm/Pages/Profile/Content/Buttons/Rename");
    // The typed text ends in a space, yet the name awaited below has a single space before its
    // number. A suggestion that kept this space and added another would fail there.
    player.Type("ChangeNamePopup/Box/Name", "Major Okafor ");
    player.Tap("ChangeNamePopup/Box/Usage/Answers/Use");
    player.Await("ChangeNamePopup/Box/Names/1");  // The name is taken, so the game suggests others.
    Look("ProfileName");
    // Indices in paths count from 0, so this is the second suggestion. Picking it doesn't submit
    // it: Use has to be tapped again, and the name on the profile page then proves that the change
    // went through.
    player.Tap("ChangeNamePopup/Box/Names/1");
    player.Tap("ChangeNamePopup/Box/Usage/Answers/Use");
    player.Await("CurrentUserInfoForm/Pages/Profile/Content/Player/Name", "Major Okafor 3");
    player.Tap("CurrentUserInfoForm/Pages/Profile/Content/Buttons/Avatar");
    player.Tap("SelectAvatarPopup/Box/Avatars/1");
    Look("ProfileAvatar");
    player.Tap("SelectAvatarPopup/Box/Usage/Answers/Use");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Tap("CurrentUserInfoForm/Pages/Profile/Content/Rating/Period/Chosen");
    player.Await("CurrentUserInfoForm/Pages/Profile/Content/Rating/Period/Choice/0");
    ScreenPlayer::PressBack();  // The back key only closes the list.
    player.AwaitGone("CurrentUserInfoForm/Pages/Profile/Content/Rating/Period/Choice");
    // The list is opened a second time so that the next picture shows it open, together with the
    // new name and portrait.
    player.Tap("CurrentUserInfoForm/Pages/Profile/Content/Rating/Period/Chosen");
    Look("ProfileChanged");
    // Opens the profile of user 1002 on top of the player's own. The back key below must return to
    // the own profile, since the next tap is on CurrentUserInfoForm again.
    AppViewModel::Forms()->Open(New<AnotherUserInfoState>(1002));
    player.Tap("AnotherUserInfoForm/Tabs/Profile");
    player.Await("AnotherUserInfoForm/Pages/Profile/Content/Rating/Ratings/0");
    Look("ProfileAnother");
    ScreenPlayer::PressBack();
    player.Tap("CurrentUserInfoForm/Pages/Profile/Content/Player/Level/BuyLevel");
    player.Tap("PurchaseLevelUpPopup/Box/Answers/Buy");
    player.Await("LevelUpPopup/Box/Rewards/0");
}

TEST_F(ProfileScreensTest, TheHeroWearsWhatHeHasFound) {
    player.Enter();
    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(0));
    // The two prefixes are separate branches of the same page: one holds the slots and supplies,
    // the other the panel for the tapped item or chest. Both end in a slash so that a node's name
    // can be appended directly.
    const std::string page = "CurrentUserInfoForm/Pages/Inventory/Content/Inventory/",
                      tapped = "CurrentUserInfoForm/Pages/Inventory/Tapped/";
    player.Tap(page + "Store/0");
    Look("InventoryItem");
    ScreenPlayer::PressBack();  // The back key only closes the item.
    player.AwaitGone(tapped + "Item");
    player.Tap(page + "Store/0");
    player.Tap(tapped + "Item/Buttons/Use");
    player.Await(page + "Hero/Things/Worn/0/Inner/Name", "Officer's cap");
    player.Tap(page + "Hero/Things/Worn/0");
    player.Tap(tapped + "Item/Buttons/TakeOff");
    // The cap was taken from Store/0 but comes back in Store/3. The panel still belongs to it
    // after the move, which is why Use can be tapped next without tapping the new slot.
    player.Await(page + "Store/3/Inner/Name", "Officer's cap");
    player.Tap(tapped + "Item/Buttons/Use");
    player.Await(page + "Hero/Things/Worn/0/Inner/Name", "Officer's cap");
    player.Tap(page + "Store/1");
    Look("InventorySealed");
    // The chest's panel stays usable while the keys are listed, so Open below still acts on the
    // chest from Store/1.
    player.Tap(page + "Supplies/Keys");
    player.Await(page + "AllKeys/0");
    player.Tap(tapped + "Chest/Buttons/Open");
    // The player already has a cap, so the server gives another item.
    player.Await(page + "Store/1/Inner/Name", "Scout's rifle");
    Look("InventoryOpened");
    // The rifle leaves an empty slot, which sorting would fill. If the server refuses this, the rifle can return there.
    player.Tap(tapped + "Item/Buttons/Use");
    player.Await(page + "Hero/Things/Worn/2/Inner/Name", "Scout's rifle");
    // Must be posted before the tap on Sort, so that the server answers that ReorderInventory
    // request with an error and the game shows ErrorPopup.
    player.server.Post("faults", R"([{"Method": "ReorderInventory", "Code": 1, "Message": "Not now"}])");
    player.Tap(page + "Ways/Sort");
    player.Tap("ErrorPopup/Box/Buttons/0");
    player.AwaitGone("ErrorPopup");
    player.Tap(page + "Hero/Things/Worn/2");
    player.Tap(tapped + "Item/Buttons/TakeOff");
    player.Await(page + "Store/1/Inner/Name", "Scout's rifle");
    player.Tap((page + "Ways/Sort").c_str());
    player.Await([&] { return player.server.Get("log").find("ReorderInventory") != std::string::npos; });
    player.Tap("CurrentUserInfoForm/Tabs/Wisdom");
    player.Await("CurrentUserInfoForm/Pages/Wisdom/Content/Levels/1");
    player.Tap("CurrentUserInfoForm/Header/Help");
    player.Await("Assistant/Bubble/Text",
                 "Your Wisdom grows with your experience. Choose a bonus for your hero at each Wisdom level.");
    player.Tap("Assistant/Bubble/Buttons/Close");
    player.Tap("CurrentUserInfoForm/Pages/Wisdom/Content/Levels/1/Skills/0");
    Look("Wisdom");
    player.Tap("AlertPopup/Box/Answers/First");
    const std::string firstLevel = "CurrentUserInfoForm/Pages/Wisdom/Content/Levels/0/Skills/";
    player.Tap(firstLevel + "0");
    player.Tap("AlertPopup/Box/Answers/First");
    // The next question appears under the same AlertPopup path. Without this wait, the tap on its
    // answer could find the old popup.
    player.AwaitGone("AlertPopup");
    player.Tap(firstLevel + "1/Bonuses");  // would replace the chosen bonus
    // First accepts and Second declines in these questions, so the bonus chosen just above stays.
    player.Tap("AlertPopup/Box/Answers/Second");

    player.Tap("CurrentUserInfoForm/Tabs/Inventory");
    // The cap is upgraded while it is worn. The warnings further down, about taking it off or
    // replacing it, depend on that.
    player.Tap(page + "Hero/Things/Worn/0");
    player.Tap(tapped + "Item/Buttons/Upgrade");
    player.Await("InventoryActionConfirmationPopup/Box/Dust");
    EXPECT_TRUE(player.Tells("InventoryActionConfirmationPopup",
                             "If this item isn't equipped, you can't use it during the upgrade. Costs 25 dust."));
    Look("InventoryUpgrade");
    player.Tap("InventoryActionConfirmationPopup/Box/Answers/Ok");
    // The request is looked for in the server's log, so that the cap is taken off only after the
    // upgrade has reached the server.
    player.Await([&] { return player.server.Get("log").find("UpgradeInventoryItem") != std::string::npos; });
    player.Tap(tapped + "Item/Buttons/TakeOff");
    player.Tap("AlertPopup/Box/Answers/Second");
    EXPECT_TRUE(player.Shows(page + "Hero/Things/Worn/0/Inner/Name", "Officer's cap"));
    // The scout's cap would replace the cap that is being upgraded.
    player.Tap(page + "Store/0");
    player.Tap(tapped + "Item/Buttons/Use");
    player.Await("AlertPopup/Box/Message",
                 "You can't equip “Officer's cap” again until its upgrade is finished. Unequip it?");
    player.Tap("AlertPopup/Box/Answers/Second");
    player.AwaitGone("AlertPopup");
    EXPECT_TRUE(player.Shows(page + "Hero/Things/Worn/0/Inner/Name", "Officer's cap"));
    // The panel still shows the item from Store/0, because declining the swap changed nothing. It
    // is this item that gets destroyed, not the worn cap.
    player.Tap(tapped + "Item/Buttons/Destroy");
    Look("InventoryPowdering");
    player.Tap("InventoryActionConfirmationPopup/Box/Answers/Ok");
    player.Await([&] { return player.server.Get("log").find("PowderInventoryItem") != std::string::npos; });
    player.Tap(page + "Store/1");
    // The upgrade and the first destruction are both under way by now, so another destruction
    // finds no free worker and the game offers to hire one.
    player.Tap(tapped + "Item/Buttons/Destroy");
    player.Await("ConstructionAvailabilityPopup/Box/Workers/0");
    Look("InventoryNobodyIsFree");
    player.Tap("ConstructionAvailabilityPopup/Box/Answers/Worker");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.AwaitGone(page + "Helper/Hire");
    // Hiring only makes the job possible. Cancelling here leaves the item from Store/1 in place,
    // so just one item is being destroyed when the state is read below.
    player.Tap("InventoryActionConfirmationPopup/Box/Answers/Cancel");  // The game asks before it destroys an item.

    // The player is told that the upgrade is finished, also after paying for its end.
    UserRef<SceneObject> cap;
    {
        // The inner block ends the read guard's life before the boost form opens and the purchase
        // changes the user. Only the reference in cap outlives it.
        const auto user = AppModel::ReadUser();
        // Two items can be in progress here: the cap being upgraded and the item being destroyed.
        // The second condition rules out the latter, whichever comes first in the list.
        cap.Set(user, user.Inventory().Items().FirstOrDefault(
                          [](const auto& item) { return item->InProgress() && !item->DestructionInProgress(); }));
    }
    BoostsHelper::OpenBoostForm(cap);
    player.Tap("InventoryItemBoostForm/Window/Footer/Now");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    // The space before the number is a non-breaking one (U+00A0); an ordinary space wouldn't
    // match.
    player.Await("TopNotificationPopup/Banner/Line/Text", "Officer's cap has reached level\u00a01");

    // The profile of another player shows the items that they wear.
    AppViewModel::Forms()->Open(New<AnotherUserInfoState>(1002));
    // Another player's page is laid out differently: worn items sit directly under Content, and so
    // does the panel for the tapped item.
    const std::string other = "AnotherUserInfoForm/Pages/Inventory/Content/";
    player.Await(other + "Worn/0/Inner/Name", "Officer's cap");
    player.Tap(other + "Worn/0");
    player.Await(other + "Item/Name", "Officer's cap");
    Look("InventoryAnother");
}

TEST_F(ProfileScreensTest, AFindWithoutRoomInTheStoreExpires) {
    // The data has to be changed before Enter, so that the game starts with the find already close
    // to its end.
    Prepare(player, [](UserGameData& data) {
        constexpr int64_t Find = 5;
        // Makes the find 8 days old less 3 minutes, that is 7 days, 23 hours and 57 minutes. It is
        // therefore still there on entering and reaches 8 days when the clock moves on by 3
        // minutes below.
        data.InventoryData->InventoryItemsById[Find]->InventoryItemInfo->IssueTime =
            data.NormalizationTime - TimeSpan::FromDays(8) + TimeSpan::FromMinutes(3);
    });
    player.Enter();
    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(0));
    const std::string page = "CurrentUserInfoForm/Pages/Inventory/Content/Inventory/",
                      chest = "CurrentUserInfoForm/Pages/Inventory/Tapped/Chest";
    player.Tap(page + "Temporary/0");
    player.Await(chest + "/Thing/Facts/Hint", "Keep this chest to open it with a key.");
    Look("InventoryExpiring");
    EXPECT_FALSE(player.Shows(page + "Temporary/1/Inner/Picture"));  // The other item has already expired.
    player.clock->AdvanceMilliseconds(3 * 60'000);
    // The chest's panel is open when the find expires, so it has to close by itself. As this was
    // the last temporary find, the whole Temporary section goes too, not just its slot.
    player.AwaitGone(chest);
    player.AwaitGone(page + "Temporary");
}

TEST_F(ProfileScreensTest, AFindOpensWithTheKeyThatIsSoldWithIt) {
    player.Enter();
    constexpr int32_t FindWithKey = 9001;
    ItemPurchase::Buy(StaticData::Current()->BlackMarketData->GetType(FindWithKey), nullptr);
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await([] { return ScreenPlayer::Tells("", "Purchased! You'll find it in your hero's storage"); });
    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(0));
    // The same slot is used before and after opening: the bought chest lies in Store/3, and its
    // content takes its place there.
    const std::string bought = "CurrentUserInfoForm/Pages/Inventory/Content/Inventory/Store/3";
    player.Tap(bought);
    player.Tap("CurrentUserInfoForm/Pages/Inventory/Tapped/Chest/Buttons/Open");
    player.Await(bought + "/Inner/Name", "Scout's rifle");
}

TEST_F(ProfileScreensTest, TheCommandCentreTellsWhatProtectsAndFeedsTheBase) {
    player.Enter();
    AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::ProtectionAndResources));
    const std::string page = "CommandCenter/Pages/Protection/Content/";
    player.Await(page + "Generals/Generals/0");
    player.Tap(page + "Income/3/Resource");
    player.Await(page + "Income/3/Bonuses/3/Name", "Upkeep: Infantry");
    Look("Protection");
    player.Tap(page + "ToDefence");
    player.Await("DefenseCenterForm/Pages/Stats");
    // Returns from the defence centre to the command centre, where the next tap expects the list
    // of generals.
    AppViewModel::Forms()->OpenPrevious();
    player.Tap(page + "Generals/Generals/0");
    player.Await("Pages/Dislocations/Content/All/Generals/0");
}

TEST(IncomeTest, HiddenTechnologiesStillCountAsABonus) {
    // Even if the server hides the line for technologies, their bonus isn't part of the mines' own production.
    std::string mines;
    // The minus sign turns the feature off. The first pass stores the text of the line and
    // compares it with itself; the real check is the second pass, which must read the same text
    // with the feature off.
    for (const std::string feature : {"production_technologies_enabled", "-production_technologies_enabled"}) {
        // A plain TEST is used because each pass needs a player with other features. This one is
        // destroyed at the end of the pass, before the next is created.
        ScreenPlayer player({feature});
        Prepare(player, [](UserGameData& data) { data.ConstructionData->FreeTechnologiesResearched = true; });
        player.Enter();
        AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::ProtectionAndResources));
        const std::string uranium = "CommandCenter/Pages/Protection/Content/Income/1/";
        player.Tap(uranium + "Resource");
        player.Await(uranium + "Bonuses/0/Value");
        const auto shown = ScreenPlayer::Read(uranium + "Bonuses/0");
        if (mines.empty()) mines = shown;
        EXPECT_EQ(shown, mines);
    }
}

TEST_F(ProfileScreensTest, ThePlayerChoosesHisHeroAndFlag) {
    player.Enter();
    AppViewModel::Forms()->Open(FormType::ChooseCharacterForm);
    const std::string page = "ChooseCharacterForm/Window/Content/";
    player.Await(page + "Name", "Captain Idris");  // the default hero
    EXPECT_FALSE(player.Shows("ChooseCharacterForm/Window/Footer/Buy"));  // the player already has this hero
    player.Tap(page + "Characters/2");
    player.Await(page + "Name", "Colonel Sato");
    player.Tap(page + "Story/More");
    player.Await(page + "Story/Info/Less");
    Look("Hero");
    // Reads the state anew on each call and returns a copy of the number, so no read guard is held
    // while the player taps.
    const auto gold = [] { return AppModel::ReadUser().Resources().Raw()->GoldMoney; };
    const double before = gold();
    player.Tap("ChooseCharacterForm/Window/Footer/Buy");
    player.Await([] {
        return ScreenPlayer::Tells(
            "PurchaseConfirmationPopup/Box",
            "Replace Captain Idris with Colonel Sato? Switching back will cost another 70 gold.");
    });
    Look("HeroQuestion");
    ScreenPlayer::PressBack();
    player.AwaitGone("PurchaseConfirmationPopup");
    // Leaving the question with the back key must cost nothing, so the amount is compared exactly.
    EXPECT_EQ(gold(), before);
    player.Tap("ChooseCharacterForm/Window/Footer/Buy");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    // Characters/2 is the third hero in a list counted from 0, and its type id is 3.
    player.Await([] { return AppModel::ReadUser().Character().CharacterTypeId() == 3; });
    // Checked without another wait, so the avatar must already have changed when the new hero type
    // becomes visible in the state.
    EXPECT_EQ(AppModel::ReadUser().Sector().Avatar(), "3") << "The portrait shows the new hero";

    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(2));
    player.Await("CurrentUserInfoForm/Pages/Profile/Content/Bonuses/0");
    Look("HeroProfile");
    player.Tap("CurrentUserInfoForm/Pages/Profile/Content/Facts/Flag");
    player.Await("FlagSelectionPopup/Box/Page/Scroll/Content/Countries/0");
    Look("CountryFlags");
    player.TapCaption("popup-VantrelFlagSelectionPopup-noFlag");
    player.Tap("FlagSelectionPopup/Box/Regions/Chosen");  // Showing another region doesn't change the selected flag.
    Look("FlagRegions");
    player.TapCaption("flags-countryRegion-Africa");
    player.Tap("FlagSelectionPopup/Box/Answers/Save");
    // An empty country code shows that the choice of no flag was saved, and that looking at Africa
    // in between didn't select a country.
    player.Await([] { return String::IsNullOrEmpty(AppModel::ReadUser().Sector().CountryCode()); });
    player.AwaitGone("CurrentUserInfoForm/Pages/Profile/Content/Facts/Flag/Picture");

    // The player can buy the next level.
    AppViewModel::Popups()->Open(New<WisdomPopupState>(5));
    player.Await("WisdomPopup/Box/Bonuses/0");
    Look("WisdomNext");
    AppViewModel::Popups()->Close(PopupType::WisdomPopup);
    AppViewModel::Popups()->Open(PopupType::GlobalMapIntroductionPopup);
    player.Await("GlobalMapIntroductionPopup/Box/Head/Title", "The world map");
    EXPECT_FALSE(ScreenPlayer::Shows("GlobalMapIntroductionPopup/Box/Answers/Previous")) << "This is the first page";
    player.Tap("GlobalMapIntroductionPopup/Box/Answers/Next");
    player.Await("GlobalMapIntroductionPopup/Box/Answers/Previous");
    Look("MapIntroduction");
    player.Tap("GlobalMapIntroductionPopup/Box/Answers/Previous");
    player.Await("GlobalMapIntroductionPopup/Box/Head/Title", "The world map");
    // The player can turn all pages without moving the finger.
    const auto finger = ScreenPlayer::PlaceOf("GlobalMapIntroductionPopup/Box/Answers/Next");
    for (const char* page : {"2 / 6", "3 / 6", "4 / 6", "5 / 6", "6 / 6"}) {
        ScreenPlayer::TapAt(finger);
        // Waiting for the number between taps makes sure that one page has turned before the next
        // tap lands.
        player.Await("GlobalMapIntroductionPopup/Box/Place", page);
    }
}

}
}
