/*
 * Drives the screens for contacts and notes by tapping and typing at element paths, then checks
 * what the screens show or what the model holds. Two kinds of notes appear. Where contacts are on,
 * a note is written in UserContactsChangePopup and read through Contacts(). Where they are off,
 * and for old marks, it belongs to a favourite, is edited in ContactsNotePopup and is read through
 * KnownUsers(). Tests call Enter() before they touch AppModel or AppViewModel, and later steps of
 * a test rely on the notes and open forms that earlier steps left.
 */
#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "model/army/Unit.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "model/messages/UserContactData.h"
#include "model/messages/UserContactWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/MapSettings.h"
#include "screens/forms/ContactStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/PlayerStates.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

/// Marks a player as a favourite, as servers without contacts do. Favourites have a separate note.
void MarkFavorite() {
    // Edits the model directly, without a screen. The edit guard is a temporary and ends with this
    // statement, so no edit is still open when the screens are used next.
    AppModel::EditUser().KnownUsers().MarkFavoriteUser(1003, FavoriteUserTypeId::Intelligence, "Keeps scouting us");
}

// Gives each test a new ScreenPlayer without sign-in parameters. Tests that need other parameters
// use plain TEST and create their own player.
class ContactsScreensTest : public testing::Test {
protected:
    // Lets ten frames pass before the picture, so that what the last tap started has time to
    // appear.
    void Look(const char* name) {
        ScreenPlayer::PlayFrames(10);
        player.TakePicture(name);
    }
    ScreenPlayer player;
};

TEST_F(ContactsScreensTest, ThePlayerFindsOthersAndKeepsNotesOfThem) {
    player.Enter();
    MarkFavorite();
    // Help at a mine adds no entry to the contacts.
    AppModel::EditUser().Contacts().UpdateOnUnitSent(*FromNames<Unit>(
        R"({"UnitId":900,"OwnerUserId":1001,"TargetUserId":-2003,
            "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":20}}}})"));
    AppViewModel::Forms()->Open(New<PvpContactsState>());
    player.Await("PvpContactsForm/Pages/Search/Content/List/0");
    Look("ContactsSearch");
    player.Tap("PvpContactsForm/Tabs/Mines");
    Look("ContactsMines");
    player.Tap("PvpContactsForm/Tabs/Notes");
    player.Tap("PvpContactsForm/Pages/Notes/Content/Groups/Interaction");
    // The row must be tapped first, because the Note button and the ways to act are in its More
    // part.
    player.Tap("PvpContactsForm/Pages/Notes/Content/Interaction/List/0");
    player.Await("PvpContactsForm/Pages/Notes/Content/Interaction/List/0/More/Buttons/Note");
    // The unit above went to -2003, so an entry for it would show the name of location 2003 here.
    // The check follows the wait for a row's button, because a list that is still empty would pass
    // without proving anything.
    EXPECT_FALSE(
        player.Tells("PvpContactsForm/Pages/Notes/Content/Interaction", AppModel::LocationNotes()[2003]->Name.View()));
    player.Await("PvpContactsForm/Pages/Notes/Content/Interaction/List/0/More/Panel/Ways/Write");
    Look("ContactsNotes");
    player.Tap("PvpContactsForm/Pages/Notes/Content/Interaction/List/0/More/Buttons/Note");
    player.Await("UserContactsChangePopup/Box/Answers/Save");
    player.Type("UserContactsChangePopup/Box/Comment", "Rich and asleep");
    Look("ContactsNote");
    player.Tap("UserContactsChangePopup/Box/Answers/Save");
    player.Tap("PvpContactsForm/Pages/Notes/Content/Groups/Robbery");
    player.Await("PvpContactsForm/Pages/Notes/Content/Robbery/List/0");
    Look("ContactsRobbery");

    // The list contains a friend, and an enemy that the player has marked.
    player.Tap("PvpContactsForm/Tabs/Contacts");
    const std::string people = "PvpContactsForm/Pages/Contacts/Content/People/";
    // Row 1 is the marked enemy, so its Comment shows that the favourite's note has reached this
    // list too.
    player.Await(people + "List/1/Comment");
    Look("Contacts");
    player.Tap(people + "Search/Find");  // Taking the picture has filtered the list.
    // A new note appears in this list and under "Notes", and the button then leads there. The old note about the enemy
    // can still be removed.
    player.Tap(people + "List/0/Buttons/Note");
    player.Type("UserContactsChangePopup/Box/Comment", "Always helps");
    player.Tap("UserContactsChangePopup/Box/Answers/Save");
    player.Await(people + "List/0/Comment", "Always helps");
    player.Tap(people + "List/0/Buttons/Note");
    // The same button opened the popup a moment ago. Now that the contact has a note, it leads to
    // the notes. The test chose no group in the popup, yet it expects the text under Robbery. It
    // searches the whole list, so the note may be in any row.
    player.Await([&] { return player.Tells("PvpContactsForm/Pages/Notes/Content/Robbery/List", "Always helps"); });
    player.Tap("PvpContactsForm/Tabs/Contacts");
    player.Tap(people + "List/1/Buttons/Note");
    // The old note opens in ContactsNotePopup, not in the popup for contacts. The test only waits
    // for Remove and then goes back, so the note stays.
    player.Await("ContactsNotePopup/Box/Remove");
    ScreenPlayer::PressBack();
    player.Tap(people + "List/1/Buttons/Actions");
    player.Await("GlobalMapSectorMenuPopup/Box/Buttons/Robbery");
    Look("ContactsActions");
}

TEST_F(ContactsScreensTest, WhoWantsToWriteFindsSomebodyToWriteTo) {
    player.Enter();
    ChooseContact(UserContactGroupId::Interaction, /*isForHelp=*/false);
    player.Tap("PvpContactsForm/Tabs/Contacts");
    const std::string people = "PvpContactsForm/Pages/Contacts/Content/People/";
    player.Type(people + "Search/Name", "Nobody of that name");
    player.Tap(people + "Search/Find");
    // A search without a match must explain itself with this exact sentence, so a change of the
    // wording has to be made here too.
    player.Await(people + "Empty/Sentence", "None of the players you know has this name.");
    player.Tap("PvpContactsForm/Tabs/Search");
    const std::string row = "PvpContactsForm/Pages/Search/Content/List/0/Buttons/";
    player.Await(row + "WriteTo");
    // The wait for WriteTo comes first. Before the row exists, Recon and Rob would be absent in
    // any case.
    EXPECT_FALSE(player.Shows(row + "Recon"));
    EXPECT_FALSE(player.Shows(row + "Rob"));
    Look("ContactsForLetter");
    player.Tap(row + "WriteTo");
    player.Await("MailDialogForm/Answer/Text");
}

// BaseCells is 0, so the player starts without room for a note and the first Save leads to a
// purchase instead of storing the text.
TEST(ContactsScreensFullTest, WhoBuysRoomForANoteHasTheNote) {
    ScreenPlayer player({SignInParameter<UserContactSettings>(
        "user_contact_settings",
        R"({"Enabled":1,"BaseCells":0,"MaxCellsLimit":40,"InteractionsCellsLimit":10,"LossesHistorySize":5,
            "MaxCommentSize":200})")});
    // The crystals are given before Enter, so the player already has them when signing in and can
    // pay for the room.
    player.server.Post("give", R"({"BlackCrystals": 50})");
    player.Enter();
    AppViewModel::Popups()->Open(New<UserContactsChangeState>(ContactId(1003, false)));
    player.Type("UserContactsChangePopup/Box/Comment", "Rich and asleep");
    player.Tap("UserContactsChangePopup/Box/Answers/Save");
    player.Tap("ResourceSpecifiedPurchaseConfirmationPopup/Box/Answers/Cancel");
    // Cancelling must close only the purchase. The popup with the note stays open below it, and
    // the next tap needs it.
    player.AwaitGone("ResourceSpecifiedPurchaseConfirmationPopup");
    player.Tap("UserContactsChangePopup/Box/Answers/Save");  // The player's text is still in the field.
    player.Tap("ResourceSpecifiedPurchaseConfirmationPopup/Box/Answers/Ok");
    // Polls the model until the note is there. The contact may not exist before that, so it is
    // tested before its comment is read.
    player.Await([] {
        const auto contact = AppModel::ReadUser().Contacts().GetContact({1003, false});
        return contact && contact->Comment == "Rich and asleep";
    });
}

TEST(ContactsOffScreensTest, ANoteTellsWhoItIsAbout) {
    ScreenPlayer player({"-user_contact_settings"});
    player.Enter();
    AppViewModel::Forms()->Open(New<AnotherUserInfoState>(1004));
    player.Tap("AnotherUserInfoForm/Tabs/Profile");
    player.Tap("AnotherUserInfoForm/Pages/Profile/Content/Buttons/Note");
    player.Await("ContactsNotePopup/Box/Player/Name");
    player.TakePicture("ContactsOffNote");
    // Saves without typing. A note without text still counts, because hasNote looks at the type
    // and not at the comment.
    player.Tap("ContactsNotePopup/Box/Save");
    player.AwaitGone("ContactsNotePopup");
    // A favourite can still be found after its removal, with the type Removed, so finding one is
    // not enough.
    const auto hasNote = [] {
        const auto note = AppModel::ReadUser().KnownUsers().GetFavoriteUser(1004);
        return note && note->TypeId != FavoriteUserTypeId::Removed;
    };
    player.Tap("AnotherUserInfoForm/Pages/Profile/Content/Buttons/Note");
    player.Tap("ContactsNotePopup/Box/Remove");
    player.Await("AlertPopup/Box/Message", "Delete this note?");
    player.Tap("AlertPopup/Box/Answers/Second");
    player.AwaitGone("AlertPopup");
    // The second answer declines. The note must survive, and its popup must still be open for the
    // next tap on Remove.
    EXPECT_TRUE(hasNote());
    player.Tap("ContactsNotePopup/Box/Remove");
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("ContactsNotePopup");
    EXPECT_FALSE(hasNote());
}

TEST(ContactsOffScreensTest, ANoteStaysWithItsPlayerWhileTheListChanges) {
    ScreenPlayer player({"-user_contact_settings"});
    player.Enter();
    MarkFavorite();
    AppViewModel::Forms()->Open(FormType::MailFriendsForm);
    const std::string rows = "MailFriendsForm/Window/Content/People/List/";
    player.Await(rows + "1");
    // The name is kept to find the contact and to notice when the row changes. Read ends the text
    // with a line break, which is why the search below adds one to SectorName.
    const auto name = player.Read(rows + "1/Player/Name");
    player.Tap(rows + "1/Buttons/Note");
    player.Type("ContactsNotePopup/Box/Comment", "Rich and asleep");
    // The player marks the same contact on another device, which moves it to the top of the list.
    const auto contact =
        AppModel::UserNotes().Find([&](const auto& note) { return note->SectorName + "\n" == name.c_str(); });
    AppModel::EditUser().KnownUsers().MarkFavoriteUser(contact->Id, FavoriteUserTypeId::Robbery, "");
    // Waits until row 1 shows somebody else. If Save came earlier, the test would pass even with a
    // popup that remembers the row instead of the player.
    player.Await([&] { return player.Read(rows + "1/Player/Name") != name; });
    player.Tap("ContactsNotePopup/Box/Save");
    player.AwaitGone("ContactsNotePopup");
    EXPECT_EQ(AppModel::ReadUser().KnownUsers().GetFavoriteUser(contact->Id)->Comment, "Rich and asleep");
}

TEST_F(ContactsScreensTest, WhoIsNotedInHisProfileHasTheSignThereAtOnce) {
    player.Enter();
    AppViewModel::Forms()->Open(New<AnotherUserInfoState>(1004));
    player.Tap("AnotherUserInfoForm/Tabs/Profile");
    const std::string profile = "AnotherUserInfoForm/Pages/Profile/Content/";
    player.Tap(profile + "Buttons/Contact");
    // The popup is open but nothing is saved yet, so the sign must still be missing.
    EXPECT_FALSE(player.Shows(profile + "Player/Avatar/Contact"));
    player.Tap("UserContactsChangePopup/Box/Answers/Save");
    player.Await(profile + "Player/Avatar/Contact");
    AppViewModel::Popups()->Open(New<UserContactsChangeState>(ContactId(1004, false)));
    player.Tap("UserContactsChangePopup/Box/Remove");
    player.Await("AlertPopup/Box/Message", "Delete this note?");
    Look("ContactsDelete");
    // The question alone removes nothing.
    EXPECT_TRUE(player.Shows(profile + "Player/Avatar/Contact"));
    // The delay is set only now, so that saving the note above was not slowed. With the answer so
    // far away, the sign below must go through the client's own change.
    player.SetLatency(TimeSpan::FromMinutes(10));  // The popup closes before the server answers.
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("UserContactsChangePopup");
    player.AwaitGone(profile + "Player/Avatar/Contact");
}

}
}
