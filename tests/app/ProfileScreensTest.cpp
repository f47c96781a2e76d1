#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/CharacterWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/PlayerStates.h"
#include "screens/profile/WisdomContexts.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {
namespace {

class ProfileScreensTest : public testing::Test {
protected:
    ~ProfileScreensTest() override { EXPECT_EQ(player.errors, std::vector<std::string>()); }

    void Look(const char* name) {
        for (int i = 0; i < 10; ++i) Engine::Frame();
        player.TakePicture(name);
    }
    ScreenPlayer player;
};

TEST_F(ProfileScreensTest, ThePlayerChangesHisNameAndPortrait) {
    player.Enter();
    Look("ProfileBadge");
    player.Tap("Navigation/Hero/Portrait");
    player.Await([&] { return player.Shows("CurrentUserInfoForm/Pages/Profile/Content/Rating/Ratings/0"); });
    Look("Profile");
    player.Tap("CurrentUserInfoForm/Pages/Profile/Content/Buttons/Rename");
    player.Await([&] { return player.Shows("ChangeNamePopup/Box/Name"); });
    player.Tap("ChangeNamePopup/Box/Name");
    Input::TellText("Fort Delta");
    Look("ProfileName");
    player.Tap("ChangeNamePopup/Box/Usage/Use");
    player.Await([&] { return player.Shows("CurrentUserInfoForm/Pages/Profile/Content/Player/Name", "Fort Delta"); });
    player.Tap("CurrentUserInfoForm/Pages/Profile/Content/Buttons/Avatar");
    player.Await([&] { return player.Shows("SelectAvatarPopup/Box/Avatars/1"); });
    player.Tap("SelectAvatarPopup/Box/Avatars/1");
    Look("ProfileAvatar");
    player.Tap("SelectAvatarPopup/Box/Usage/Use");
    player.Tap("CurrentUserInfoForm/Pages/Profile/Content/Rating/Period/Chosen");
    Look("ProfileChanged");
    AppViewModel::Forms()->Open(FormType::AnotherUserInfoForm, New<AnotherUserInfoState>(1002));
    player.Await([&] { return player.Shows("AnotherUserInfoForm/Window/Content/Rating/Ratings/0"); });
    Look("ProfileAnother");
}

TEST_F(ProfileScreensTest, TheHeroWearsWhatHeHasFound) {
    player.Enter();
    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(0));
    const std::string page = "CurrentUserInfoForm/Pages/Inventory/Content/Inventory/";
    player.Await([&] { return player.Shows((page + "Store/0").c_str()); });
    player.Tap((page + "Store/0").c_str());
    Look("InventoryItem");
    player.Tap((page + "Item/Buttons/Use").c_str());
    player.Await([&] { return player.Shows((page + "Worn/0/Inner/Name").c_str(), "Officer's cap"); });
    player.Tap((page + "Store/1").c_str());
    Look("InventorySealed");
    player.Tap((page + "Item/Buttons/Open").c_str());
    player.Await([&] { return player.Shows((page + "Store/1/Inner/Name").c_str(), "Scout's cap"); });
    Look("InventoryOpened");
    player.Tap((page + "Sort").c_str());
    player.Await([&] { return player.server.Get("log").find("ReorderInventory") != std::string::npos; });
    player.Tap("CurrentUserInfoForm/Tabs/Wisdom");
    player.Await([&] { return player.Shows("CurrentUserInfoForm/Pages/Wisdom/Content/Levels/1"); });
    player.Tap("CurrentUserInfoForm/Pages/Wisdom/Content/Levels/1/Skills/0");
    Look("Wisdom");
}

TEST_F(ProfileScreensTest, ThePlayerChoosesHisHeroAndFlag) {
    player.Enter();
    AppViewModel::Forms()->Open(FormType::ChooseCharacterForm);
    const std::string page = "ChooseCharacterForm/Window/Content/";
    player.Await([&] { return player.Shows((page + "Characters/2").c_str()); });
    player.Tap((page + "Characters/2").c_str());
    player.Await([&] { return player.Shows((page + "Name").c_str(), "Colonel Sato"); });
    Look("Hero");
    player.Tap((page + "Buy").c_str());
    player.Await([&] { return player.Shows("PurchaseConfirmationPopup/Box/Ok"); });
    player.Tap("PurchaseConfirmationPopup/Box/Ok");
    player.Await([] { return AppModel::ReadUserOrUseCurrent().Character().CharacterTypeId() == 3; });

    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(2));
    player.Await([&] { return player.Shows("CurrentUserInfoForm/Pages/Profile/Content/Facts/Flag"); });
    player.Tap("CurrentUserInfoForm/Pages/Profile/Content/Facts/Flag");
    player.Await([&] { return player.Shows("FlagSelectionPopup/Box/Countries/0"); });
    Look("Flags");
    player.Tap("FlagSelectionPopup/Box/Countries/1");  // none
    player.Tap("FlagSelectionPopup/Box/Save");
    player.Await([] { return String::IsNullOrEmpty(AppModel::ReadUserOrUseCurrent().Sector().CountryCode()); });

    // What comes next can be bought.
    AppViewModel::Popups()->Open(PopupType::WisdomPopup, New<WisdomPopupState>(5));
    player.Await([&] { return player.Shows("WisdomPopup/Box/Bonuses/0"); });
    Look("WisdomNext");
    AppViewModel::Popups()->Close(PopupType::WisdomPopup);
    AppViewModel::Popups()->Open(PopupType::GlobalMapIntroductionPopup);
    player.Await([&] { return player.Shows("GlobalMapIntroductionPopup/Box/Title", "The world map"); });
    player.Tap("GlobalMapIntroductionPopup/Box/Turn/Previous");
    player.Await([&] { return player.Shows("GlobalMapIntroductionPopup/Box/Title", "Outposts"); });
    Look("MapIntroduction");
}

}
}
