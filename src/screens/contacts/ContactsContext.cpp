#include "screens/contacts/ContactsContext.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/UserContactData.h"
#include "model/messages/UserContactWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceHelpRequestsHelper.h"
#include "screens/controls/AvatarHelper.h"
#include "screens/mail/MailHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(ContactItemContext, Context,
    FIELD(User), FIELD(Comment), FIELD(IsFriend), FIELD(IsFavoriteUser), FIELD(FavUserTypeId), FIELD(IsForHelp),
    METHOD(OnActions), METHOD(OpenNotePopup), METHOD(OpenDialogWithIndex), METHOD(OnRequestAttack))
VANTREL_TYPE(ContactsContext, RefreshableContext,
    FIELD(ContactsList), FIELD(IsEmpty), FIELD(EmptyText), FIELD(DropDownMenu), FIELD(FavoritesFilterOn),
    FIELD(FavoriteUsersCount), FIELD(SearchText), METHOD(OnCheckBoxClick), METHOD(SearchFriends))
VANTREL_TYPE(MailFriendsContext, FormContextBase, FIELD(Contacts))

void ContactItemContext::Set(const UserReadGuard& user, const Params& contact) {
    const auto& [userId, mark] = contact;
    User->Set(userId);
    IsFriend.Set(user.KnownUsers().IsFriend(userId));
    IsFavoriteUser.Set(mark != nullptr);
    // Favourites that are older than the notes have a comment of their own.
    const auto note = user.Contacts().GetContact(userId);
    const String comment = mark ? mark->Comment : note ? note->Comment : String();
    Comment.Set(comment.IsNull() ? String("") : comment);
    if (mark) FavUserTypeId.Set(AvatarHelper::GetFavoriteUserIconTypeId(mark->TypeId));
}

void ContactItemContext::OnActions() {
    if (const auto note = AppModel::UserNotes()[User->UserId()])
        AppViewModel::Popups()->Open(PopupType::GlobalMapSectorMenuPopup, const_cast<UserNote*>(note.Get()));
}

/// On servers with contacts, opens the contact's note. Favourites that are older than this feature have a separate
/// note, which can still be changed.
void ContactItemContext::OpenNotePopup() {
    if (User->IsContactsAvailable && !IsFavoriteUser)
        User->UserContactsContext->OnClick();
    else
        User->OnNoteAddClick();
}

void ContactItemContext::OpenDialogWithIndex() { MailHelper::OpenDialog(User->UserId()); }

void ContactItemContext::OnRequestAttack() {
    AllianceHelpRequestsHelper::RequestAttackAndReturn(AllianceHelpRequestTypeId::AttackSector, User->UserId());
}

void MailFriendsContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-commandCenter-contactsTitle");
    Contacts->ShowFavoritesFirst();
    if (NotEmptyState()->AllianceHelpModeEnabled) Contacts->SetForHelp();
}

void ContactsContext::Initialize(const UserReadGuard&) {
    DropDownMenu->SetLocalized({"forms-commandCenter-contactsFilterAll", "forms-commandCenter-contactsFilterFriends",
                                "forms-commandCenter-contactsFilterEnemies"});
    DropDownMenu->OnItemSelected.Subscribe({this, &ContactsContext::MarkAsDirty});
}

void ContactsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.KnownUsers().OnContactsChanged);
    Subscriber.Enable(user.KnownUsers().OnFavoriteUsersChanged);
    Subscriber.Enable(user.Contacts().OnChanged);
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);  // players are shown only after their notes have arrived
}

void ContactsContext::OnCheckBoxClick() {
    FavoritesFilterOn.Set(!FavoritesFilterOn);
    MarkAsDirty();
}

/// Returns the ids of the contacts that match the filter, without duplicates.
static List<int64_t> GetContacts(const KnownUserWrapper& known, ContactsContext::ContactsFilter filter) {
    auto ids = List<int64_t>::New();
    const auto add = [&](const List<int64_t>& group) {
        if (group) ids.AddRange(group);
    };
    if (filter != ContactsContext::ContactsFilter::Enemies) {
        add(known.FriendUserIds());
        add(known.MateUserIds());
    }
    if (filter != ContactsContext::ContactsFilter::Friends) {
        if (const auto& enemies = known.EnemyUserData()) add(enemies.Select(&KnownUser::UserId));
        add(known.ClanEnemyUserIds());
    }
    return ids.Distinct();
}

bool ContactsContext::PassesFilters(const UserReadGuard& user, int64_t userId) const {
    const auto note = AppModel::UserNotes()[userId];
    const auto searchText = SearchText.Value().Trim().ToLower();
    // While the player chooses a target for the alliance's attack, the list doesn't contain members of this alliance.
    const bool isAlly = note && note->AllianceId && note->AllianceId == user.Alliance().UserAllianceId();
    if (!note || note->IsInactiveV2() || (_isForHelp && isAlly)) return false;
    return searchText == "" || note->SectorName.ToLower().Contains(searchText.View());
}

/// The player can mark others as favourites and choose a reason, for example `Revenge`. Returns true if there is an
/// icon for this reason. Marks without an icon aren't shown in the list.
static bool HasIcon(const Ref<FavoriteUser>& mark) {
    return mark && AvatarHelper::GetFavoriteUserIconTypeId(mark->TypeId) >= 0;
}

/// Lists the contacts that match the filter and the search text. Players that the user has marked as favourites come
/// last, or first after `ShowFavoritesFirst`. They are sorted by the reason of the mark, for example `Revenge`.
void ContactsContext::Refresh(const UserReadGuard& user) {
    const auto& known = user.KnownUsers();
    const auto filter = ContactsFilter{DropDownMenu->Index()};
    const auto contacts = GetContacts(known, filter);
    const auto matchesFilter = [&](const Ref<FavoriteUser>& mark) {
        return HasIcon(mark) && (filter == ContactsFilter::All || contacts.Contains(mark->UserId));
    };
    auto marked = List<Ref<FavoriteUser>>::New();
    if (known.FavoriteUsers()) marked = known.FavoriteUsers().Where(matchesFilter).OrderBy(&FavoriteUser::TypeId);
    std::vector<ContactItemContext::Params> entries;
    // Leave out marked players, because they are added below. Also leave out players whose letters the user has
    // blocked.
    const auto& blocked = user.Messages().BlackList();
    if (!FavoritesFilterOn)
        for (const auto id : contacts) {
            const bool isMarked = HasIcon(known.GetFavoriteUser(id));
            const bool isBlocked = blocked && blocked.Contains(id);
            if (!isMarked && !isBlocked && PassesFilters(user, id)) entries.push_back({id, nullptr});
        }
    const auto contactCount = std::ssize(entries);
    for (const auto& mark : marked)
        if (PassesFilters(user, mark->UserId)) entries.push_back({mark->UserId, mark});
    if (_showsFavoritesFirst) std::ranges::rotate(entries, entries.begin() + contactCount);
    ContactsList->Fill<ContactItemContext>(entries, [&](ContactItemContext& row, const auto& entry) {
        row.Set(user, entry);
        row.IsForHelp.Set(_isForHelp);
    });
    FavoriteUsersCount.SetFormat("{0} / {1}", known.FavoriteUsers() ? known.FavoriteUsers().Count() : 0,
                                 known.FavoriteUsersCurrentLimit());
    IsEmpty.Set(entries.empty());
    const bool isSearch = SearchText.Value().Trim() != "";
    EmptyText.SetLocalizedValue(isSearch ? "form-pvpContacts-contact-unknown" : "form-pvpContacts-contact-empty");
}

}
