#include "screens/contacts/ContactNotesContext.h"

#include <tuple>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/config/StaticKnownUsersData.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapPos.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/UserContactData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/player/UserResourceFlow.h"
#include "screens/alliance/AllianceHelpRequestsHelper.h"
#include "screens/contacts/MissingNotes.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/PlayerStates.h"
#include "screens/mail/MailHelper.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/MapHelper.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

using enum UserContactInteractionTypeId;
using Group = UserContactGroupId;

VANTREL_TYPE(NotesItemContext, RefreshableContext,
    FIELD(AvatarContext), FIELD(Name), FIELD(Distance), FIELD(Comment), FIELD(AllianceName), FIELD(IsAllianceAlly),
    FIELD(DynamicText), FIELD(DynamicTextColorIndex), FIELD(LastInteraction), FIELD(Resources), FIELD(LimitReachedText),
    FIELD(IsSelected), FIELD(HasHistory), FIELD(HasLosses), FIELD(WonBattlesCount), FIELD(LostBattlesCount),
    FIELD(OwnLossesCount), FIELD(EnemyLossesCount), FIELD(Panel), FIELD(CanRequestAttack), FIELD(IsForHelp),
    FIELD(IsForLetter), METHOD(OnRequestAttack), METHOD(OnWrite), METHOD(OnClick), METHOD(OnActions),
    METHOD(OnPinClicked))
VANTREL_TYPE(NotesSubTabContext, RefreshableContext,
    FIELD(Items), FIELD(OrderTypeDropDown), FIELD(FilterTypeDropDown), FIELD(IsEmpty), FIELD(EmptyText),
    FIELD(FocusItemIndex), METHOD(InvertSortingOrder))

ContactEntry ContactEntry::Of(const Ref<UserContactItem>& contact) {
    ContactEntry entry{.Id = contact->UserId, .Contact = contact};
    if (contact->GroupId == Group::Robbery) {
        entry.Interaction = contact->ResourcesInteractionTypeId;
        entry.Date = contact->ResourcesTimeAddition;
        return entry;
    }
    entry.Interaction = contact->InteractionTypeId;
    entry.Date = contact->InteractionDate;
    entry.UserWon = UserContactWrapper::GetUserWon(*contact);
    return entry;
}

ContactEntry ContactEntry::Of(const UserContactInteractionItem& item) {
    return {
        .Id = item.UserId, .Interaction = item.InteractionType, .Date = item.InteractionDate, .UserWon = item.UserWon};
}

/// Returns the sum of the numbers, or 0 if the list is null.
static int32_t SumOf(const List<int32_t>& counts) {
    return counts ? counts.Sum([](int32_t count) { return count; }) : 0;
}

/// Returns the place with this id, or null if the id belongs to a player. Places have negative ids.
static Ref<const LocationNote> GetLocation(int64_t id) { return AppModel::LocationNotes().GetByTargetId(id); }

static Ref<MapPos> GetPosition(int64_t id) {
    if (id < 0) return GetLocation(id) ? GetLocation(id)->MapPos : nullptr;
    const auto note = AppModel::UserNotes()[id];
    return note && !note->IsInactiveV2() ? note->MapPos : nullptr;
}

/// Returns true if the client has a note about this player or place. The server sends none if they don't exist any
/// more.
static bool IsKnown(int64_t id) { return id < 0 ? GetLocation(id) != nullptr : AppModel::UserNotes()[id] != nullptr; }

/// Returns true for a mine with resources. The player can send troops to mines but can't add them to the contacts.
static bool IsResourceMine(const ContactEntry& entry) {
    return GetLocation(entry.Id) && GetLocation(entry.Id)->IsMine();
}

static std::optional<int64_t> GetAllianceId(int64_t id) {
    if (id < 0) return GetLocation(id) ? GetLocation(id)->OccupantAllianceId : std::nullopt;
    const auto note = AppModel::UserNotes()[id];
    return note ? note->AllianceId : std::nullopt;
}

static NotesSubTabContext::FilterType GetKind(int64_t id) {
    using enum NotesSubTabContext::FilterType;
    const auto location = GetLocation(id);
    if (location && location->IsCity()) return AllianceCity;
    return location && location->IsTower() ? Tower : Sector;
}

/// The player can ask the alliance to attack a contact. Returns the type of this request, which depends on whether the
/// contact is a city, a tower or a player.
static AllianceHelpRequestTypeId GetHelpRequestType(int64_t id) {
    using enum NotesSubTabContext::FilterType;
    switch (GetKind(id)) {
    case AllianceCity: return AllianceHelpRequestTypeId::AttackAllianceCity;
    case Tower: return AllianceHelpRequestTypeId::AttackTower;
    default: return AllianceHelpRequestTypeId::AttackSector;
    }
}

void NotesItemContext::Set(const UserReadGuard&, const State& state) {
    _state = state;
    MarkAsDirtyAndResubscribe();
}

void NotesItemContext::Select(bool isSelected) {
    IsSelected.Set(isSelected);
    Panel->Set(isSelected ? Id() : 0, _state.Entry.Contact ? _state.Entry.Contact->GroupId : Group::Interaction);
}

void NotesItemContext::Subscribe(const UserReadGuard& user) { Subscriber.EnableOnNormalized(user); }

void NotesItemContext::Refresh(const UserReadGuard& user) {
    ShowTarget(user);
    ShowInteraction();
    ShowBattles();
    const auto& contact = _state.Entry.Contact;
    Comment.Set(contact ? contact->Comment.ViewOrEmpty() : std::string_view());
    RefreshOnNormalized(user);
}

/// Shows the name, distance and alliance of the contact, and the buttons that are possible for it.
void NotesItemContext::ShowTarget(const UserReadGuard& user) {
    const auto pos = GetPosition(Id());
    Distance.Set(user.MapPos() && pos ? MapHelper::GetDistanceString(*user.MapPos(), *pos) : String(""));
    const auto allianceId = GetAllianceId(Id());
    const auto alliance = allianceId ? AppModel::AllianceNotes()[*allianceId] : nullptr;
    if (allianceId && !alliance) MissingNotes::AwaitAlliance(*allianceId, {this, &NotesItemContext::MarkAsDirty});
    AllianceName.Set(alliance ? alliance->ShortName.ViewOrEmpty() : std::string_view());
    IsAllianceAlly.Set(allianceId && allianceId == user.Alliance().UserAllianceId());
    CanRequestAttack.Set(!IsAllianceAlly && user.Alliance().HasAlliance() && user.Alliance().Help().IsEnabled());
    // `IsForHelp` shows a button if the player is choosing a target for the alliance's attack. `IsForLetter` shows one
    // if the player is choosing somebody to write to.
    IsForHelp.Set(_state.IsForHelp && !IsAllianceAlly);
    IsForLetter.Set(_state.IsForLetter && Id() > 0);
    if (const auto location = GetLocation(Id())) {
        AvatarContext->Set(user, location);
        Name.Set(location->Name);
    } else if (const auto note = AppModel::UserNotes()[Id()]) {
        AvatarContext->Set(user, note);
        Name.Set(note->SectorName);
    }
}

/// Describes the last interaction and colours the text by its result. For robberies, also shows the resources that were
/// found.
void NotesItemContext::ShowInteraction() {
    const auto& [id, type, date, won, contact] = _state.Entry;
    const auto show = [this](const char* key, InteractionResultId result) {
        DynamicText.SetLocalizedValue(key);
        DynamicTextColorIndex.Set(result);
    };
    const bool isForRobbery = contact && contact->GroupId == Group::Robbery;
    const bool isAttackOrScouting = type == OutgoingAttack || type == OutgoingIntelligence;
    const bool hasResources = isForRobbery && isAttackOrScouting && contact->Resources;
    if (hasResources)  // amounts of 0 are visible, too
        Resources->Set(contact->Resources, {.VisibleEmptyTypes = {ResourceTypeId::Money, ResourceTypeId::Uranium,
                                                                  ResourceTypeId::Titanite}});
    else
        Resources->Set(nullptr);
    if (isForRobbery && isAttackOrScouting) {
        if (type == OutgoingAttack)
            return show(hasResources ? "form-pvpContacts-notes-robbery-outcomingAttack-suckses"
                                     : "form-pvpContacts-notes-robbery-outcomingAttack-faild",
                        InteractionResultId::RaidedResource);
        return show(hasResources ? "form-pvpContacts-notes-robbery-outgoingIntelligence-suckses"
                                 : "form-pvpContacts-notes-robbery-outgoingIntelligence-faild",
                    InteractionResultId::ScoutedResource);
    }
    // The texts are in the order of `UserContactInteractionTypeId`.
    static constexpr const char* Keys[] = {
        "form-pvpContacts-notesItem-noInteractions",       "form-pvpContacts-notesItem-incomingAttack",
        "form-pvpContacts-notesItem-outgoingAttack",       "form-pvpContacts-notesItem-incomingIntelligence",
        "form-pvpContacts-notesItem-outgoingIntelligence", "form-pvpContacts-notesItem-sentReinforcements",
        "form-pvpContacts-notesItem-gotReinforcements",    "form-pvpContacts-notesItem-sentResources",
        "form-pvpContacts-notesItem-gotResources",         "form-pvpContacts-notesItem-facebookFriend"};
    const bool isFight = type >= IncomingAttack && type <= OutgoingIntelligence;
    // In the group `Robbery`, only the player's own attacks and scouting count. The code above has already shown them,
    // so show any other interaction as "no interactions".
    const auto shownType = isForRobbery ? None : type;
    auto result = InteractionResultId::PositiveResult;
    if (shownType == None)
        result = InteractionResultId::Normal;
    else if (isFight && !won.value_or(false))
        result = InteractionResultId::NegativeResult;
    show(Keys[static_cast<int32_t>(shownType)], result);
}

/// Shows how many battles the player has won and lost against this contact, and the losses of both sides.
void NotesItemContext::ShowBattles() {
    const auto& contact = _state.Entry.Contact;
    const auto battleResults = contact && contact->UserWon ? contact->UserWon : List<std::optional<bool>>::New();
    const int32_t ownLosses = SumOf(contact ? contact->UserLosses : nullptr);
    const int32_t enemyLosses = SumOf(contact ? contact->OpponentUserLosses : nullptr);
    HasHistory.Set(contact != nullptr);
    HasLosses.Set(ownLosses + enemyLosses > 0);  // losses are counted only after the player has added the contact
    WonBattlesCount.Set(battleResults.Count([](const auto& result) { return result == true; }));
    LostBattlesCount.Set(battleResults.Count([](const auto& result) { return result == false; }));
    OwnLossesCount.Set(FormatHelper::FormatNumber(ownLosses));
    EnemyLossesCount.Set(FormatHelper::FormatNumber(enemyLosses));
}

/// Shows the time since the last interaction. The player can rob only a limited amount of resources from another player
/// within some days. If this limit is reached, also shows how long the player must wait.
void NotesItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto now = user.Normalization().Time();
    const auto& entry = _state.Entry;
    const auto timeSinceInteraction = entry.Date ? now - *entry.Date : TimeSpan();
    // Show no time if there was no interaction. A friendship on Facebook isn't an interaction in the game.
    if (!entry.Date || entry.Interaction == None || entry.Interaction == FacebookFriend)
        LastInteraction.Set("");
    else if (timeSinceInteraction < TimeSpan::FromMinutes(1))
        LastInteraction.SetLocalizedValue("form-pvpContacts-notesItem-timeLessThanMinut");
    else if (timeSinceInteraction > TimeSpan::FromDays(14))
        LastInteraction.SetLocalizedValue("form-pvpContacts-notesItem-timeMoreThen14Days");
    else
        LastInteraction.SetLocalizedValue(
            "form-pvpContacts-notesItem-timeFormat",
            FormatHelper::GetDateTimeString(timeSinceInteraction, DateFormatModes::Single));
    const bool isForRobbery = entry.Contact && entry.Contact->GroupId == Group::Robbery;
    const auto limitRenewal = isForRobbery ? user.Units().GetResourcesFlowRobberyRenewDate(Id()) : std::nullopt;
    if (limitRenewal && *limitRenewal > now)
        LimitReachedText.SetLocalizedValue(
            "form-pvpContacts-notes-robbery-limitRiched",
            FormatHelper::GetDateTimeString(*limitRenewal - now, DateFormatModes::Short));
    else
        LimitReachedText.Set("");
}

void NotesItemContext::OnActions() {
    const auto open = [](PopupType menu, const Object& note) {
        AppViewModel::Popups()->Open(menu, const_cast<Object*>(&note));  // the menu only reads the note
    };
    if (const auto location = GetLocation(Id()))
        open(location->IsCity() ? PopupType::GlobalMapAllianceCityMenuPopup : PopupType::GlobalMapTowerMenuPopup,
             *location);
    else if (const auto note = AppModel::UserNotes()[Id()])
        open(PopupType::GlobalMapSectorMenuPopup, *note);
}

void NotesItemContext::OnRequestAttack() {
    AllianceHelpRequestsHelper::RequestAttackAndReturn(GetHelpRequestType(Id()), std::abs(Id()));
}

void NotesItemContext::OnWrite() { MailHelper::OpenDialog(Id()); }

void NotesItemContext::OnPinClicked() {
    AppViewModel::Popups()->Open(New<UserContactsChangeState>(ContactId(Id(), Id() < 0)));
}

List<NotesSubTabContext::OrderType> NotesSubTabContext::Orders() const {
    using enum OrderType;
    switch (_group) {
    case Group::Robbery: return {Recommendation, LastInteractionDate, Distance};
    case Group::Attack: return {LastInteractionDate, Distance, Losses, AmountOfBattles};
    default: return {Distance, TypeOfInteraction, LastInteractionDate};
    }
}

/// Fills the lists for sorting and filtering. Only players can be robbed, so the group `Robbery` has no filter for
/// cities and towers.
void NotesSubTabContext::Initialize(const UserReadGuard&) {
    static constexpr const char* OrderKeys[] = {
        "form-pvpContacts-notes-orderType-lastInteraction", "form-pvpContacts-notes-orderType-distance",
        "form-pvpContacts-notes-orderType-recomendation",   "form-pvpContacts-notes-orderType-loses",
        "form-pvpContacts-notes-orderType-amountOfBattles", "form-pvpContacts-notes-orderType-typeOfInteraction"};
    OrderTypeDropDown->SetLocalized(
        Orders().Select([](OrderType order) { return String(OrderKeys[static_cast<int32_t>(order)]); }));
    List<String> kinds{"form-pvpContacts-notes-filter-sector"};
    if (_group != Group::Robbery)
        kinds.AddRange(List<String>{"form-pvpContacts-notes-filter-clanCity", "form-pvpContacts-notes-filter-beacon"});
    FilterTypeDropDown->SetLocalized(kinds, static_cast<int32_t>(GetKind(_selected)));
    OrderTypeDropDown->OnItemSelected.Subscribe({this, &NotesSubTabContext::OnFilterOrOrder});
    FilterTypeDropDown->OnItemSelected.Subscribe({this, &NotesSubTabContext::OnFilterOrOrder});
    _isDescending = IsDescendingFirst();  // for example, the latest interaction comes first, and the nearest contact
}

void NotesSubTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Contacts().OnChanged);
    // A note contains the public data of a player or a location. Another screen may have requested the notes that are
    // missing in this list. So refresh the list whenever notes arrive, as long as some are missing.
    Subscriber.Enable(AppModel::UserNotes().NotesChanged, [this] { return _areSomeUnknown; });
    Subscriber.Enable(AppModel::LocationNotes().NotesChanged, [this] { return _areSomeUnknown; });
}

void NotesSubTabContext::Show(bool isDescending) {
    _isDescending = isDescending;
    Select(0);
    MarkAsDirty();
}

void NotesSubTabContext::Set(const PvpContactsState& state) {
    const auto& contact = state.ContactToSelect;
    _isForHelp = state.NeedRequestAttack;
    _isForLetter = state.IsForLetter;
    _mustScrollToSelected = contact.has_value();
    Select(contact ? contact->Id : 0);
    MarkAsDirty();
}

void NotesSubTabContext::Select(int64_t id) {
    _selected = id;
    for (int32_t i = 0; i < Items->Count(); ++i) (*Items)[i]->Select((*Items)[i]->Id() == id);
}

List<ContactEntry> NotesSubTabContext::GetEntries(const UserReadGuard& user) const {
    const auto toEntry = [](const auto& each) { return ContactEntry::Of(each); };
    if (_group == Group::Interaction) return user.Contacts().GetInteractions().Select(toEntry);
    return user.Contacts().GetContacts(_group).Select(toEntry);
}

/// The ids of locations are negative.
bool NotesSubTabContext::LoadNotes(const List<ContactEntry>& entries) {
    auto users = List<int64_t>::New(), locations = List<int64_t>::New();
    for (const auto& entry : entries) (entry.Id < 0 ? locations : users).Add(std::abs(entry.Id));
    const auto cmd = GetNotesCmd::ForUnknown(users, /*allianceIds=*/nullptr, locations);
    if (!cmd) return false;
    cmd->IfFinished([self = Ref(this)] { self->MarkAsDirty(); })->Execute();
    return true;
}

/// The sort key of an entry. The first member that differs decides, and the lower value comes first.
struct EntryRank {
    bool HasNoPlace = false;  // not on the map, only set if the order depends on the distance
    bool IsAlly = false;      // in the player's alliance, only set for the order `Recommendation`
    double Value = 0;
    double Distance = 0;
    auto operator<=>(const EntryRank&) const = default;
};

/// Returns the key for sorting the entry. Entries with a lower key come first. `direction` is -1 for descending order
/// and 1 for ascending order.
static EntryRank GetRank(const UserReadGuard& user, const ContactEntry& entry, NotesSubTabContext::OrderType order,
                         double direction) {
    using enum NotesSubTabContext::OrderType;
    const auto pos = GetPosition(entry.Id);
    const double distance = pos && user.MapPos() ? user.MapPos()->DistanceTo(*pos) : 0;
    const auto& contact = entry.Contact;
    switch (order) {
    case LastInteractionDate: return {.Value = entry.Date ? direction * entry.Date->Ticks() : 0};
    case Distance: return {.HasNoPlace = !pos, .Value = direction * distance};
    case Recommendation: {  // how much the player can still rob from the contact, so allies are last
        const auto flow = user.Units().GetResourcesFlow(entry.Id);
        const double robbedAmount = flow ? flow->LimitAndGetBalance(user.Normalization().Time()) : 0;
        // The more the player has already robbed, the less is left. So sort by the robbed amount with the opposite
        // sign.
        return {.HasNoPlace = !pos,
                .IsAlly = GetAllianceId(entry.Id) == user.Alliance().UserAllianceId(),
                .Value = -direction * robbedAmount,
                .Distance = distance};
    }
    case Losses: {
        const int32_t losses = contact ? SumOf(contact->UserLosses) + SumOf(contact->OpponentUserLosses) : 0;
        return {.Value = direction * losses};
    }
    case AmountOfBattles: {
        const auto isBattle = [](const auto& won) { return won.has_value(); };
        const int32_t battles = contact && contact->UserWon ? contact->UserWon.Count(isBattle) : 0;
        return {.Value = direction * battles};
    }
    case TypeOfInteraction: return {.Value = direction * static_cast<int32_t>(entry.Interaction)};
    }
    return {};
}

/// Lists the contacts that match the filter. If the client doesn't know the names of all contacts yet, requests them
/// first and leaves the list unchanged.
void NotesSubTabContext::Refresh(const UserReadGuard& user) {
    auto entries = GetEntries(user);
    if (LoadNotes(entries)) return;
    entries.RemoveAll(&IsResourceMine);  // the player can't add mines to the contacts
    const FilterType selectedKind{FilterTypeDropDown->Index()};
    _areSomeUnknown = entries.Any([](const ContactEntry& entry) { return !IsKnown(entry.Id); });
    const bool hasOtherKinds =
        entries.Any([&](const ContactEntry& entry) { return IsKnown(entry.Id) && GetKind(entry.Id) != selectedKind; });
    // If the filter hides all entries, the text for the empty list suggests another filter.
    const bool isRecent = _group == Group::Interaction;
    if (hasOtherKinds)
        EmptyText.SetLocalizedValue(isRecent ? "form-pvpContacts-notes-emptyRecentKind"
                                             : "form-pvpContacts-notes-emptyKind");
    else
        EmptyText.SetLocalizedValue(isRecent ? "form-pvpContacts-notes-emptyRecent" : "form-pvpContacts-notes-empty");
    entries =
        entries.Where([&](const ContactEntry& entry) { return IsKnown(entry.Id) && GetKind(entry.Id) == selectedKind; })
            .OrderBy([&](const ContactEntry& entry) { return GetRank(user, entry, Order(), _isDescending ? -1 : 1); });
    Items->Set(user, entries.Select([this](const ContactEntry& entry) {
        return NotesItemContext::State{entry, {this, &NotesSubTabContext::OnItemClicked}, _isForHelp,
                                       _isForLetter};
    }));
    IsEmpty.Set(entries.Count() == 0);
    Select(_selected);  // marks the row of the selected contact again
    if (!_mustScrollToSelected) return;
    _mustScrollToSelected = false;
    FocusItemIndex.Set(entries.FindIndex([this](const ContactEntry& entry) { return entry.Id == _selected; }));
}

}
