#include "screens/contacts/UserContactsChangePopupContext.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNote.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/messages/ContactCommands.h"
#include "model/messages/UserContactData.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/contacts/MissingNotes.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/PurchaseStates.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(UserContactsChangePopupContext, PopupContextRefreshableBase,
    FIELD(AvatarContext), FIELD(Name), FIELD(Groups), FIELD(Comment), FIELD(MaxCommentSize), FIELD(AvailableNotes),
    FIELD(IsAlreadyInContacts), METHOD(SaveClick), METHOD(RemoveClick), METHOD(ClosePopup))

UserContactGroupId UserContactsChangePopupContext::FirstGroup() const {
    return CurrentState->ContactId.IsLocation() ? UserContactGroupId::Attack : UserContactGroupId::Robbery;
}

/// Fills the list of groups and selects the contact's current group, or the recommended group for a new contact.
/// Players can rob other players, but not a tower or a city. So the list for such a location doesn't contain the group
/// for robberies.
void UserContactsChangePopupContext::Initialize(const UserReadGuard& user) {
    const auto contact = user.Contacts().GetContact(CurrentState->ContactId);
    auto groups = List<String>{"form-pvpContacts-notes-robbery", "form-pvpContacts-notes-attack",
                               "form-pvpContacts-notes-acquaintance"};
    constexpr int32_t RobberyIndex = 0;
    if (CurrentState->ContactId.IsLocation()) groups.RemoveAt(RobberyIndex);
    const auto group = contact ? contact->GroupId : CurrentState->RecommendedGroupId;
    // The list begins with `FirstGroup`, and the numbers of the groups are consecutive. So the index of a group is the
    // difference between its number and the number of `FirstGroup`.
    const int32_t index = static_cast<int32_t>(group) - static_cast<int32_t>(FirstGroup());
    // If the recommended group isn't in the list, select the first group.
    Groups->SetLocalized(groups, index < groups.Count() ? std::max(0, index) : 0);
    MaxCommentSize.Set(Features()->UserContact->MaxCommentSize);
    Comment.Set(contact ? contact->Comment.ViewOrEmpty() : std::string_view());
}

/// Shows the name and the picture of the contact, and how many contacts the player has. The contact can be a location
/// or another player.
void UserContactsChangePopupContext::Refresh(const UserReadGuard& user) {
    const auto id = CurrentState->ContactId;
    const auto& contacts = user.Contacts();
    IsAlreadyInContacts.Set(contacts.GetContact(id) != nullptr);
    AvailableNotes.SetFormat("{0}/{1}", contacts.CellsCount(), contacts.CurrentCellsLimit());
    if (const auto location = AppModel::LocationNotes().GetByTargetId(id.Id)) {
        ShowName(location->Name, location->OccupantAllianceId);
        AvatarContext->Set(user, location);
    } else if (const auto note = AppModel::UserNotes()[id.Id]) {
        ShowName(note->SectorName, note->AllianceId);
        AvatarContext->Set(user, note);
    }
}

void UserContactsChangePopupContext::ShowName(const String& name, std::optional<int64_t> allianceId) {
    const auto alliance = allianceId ? AppModel::AllianceNotes()[*allianceId] : nullptr;
    Name.SetFormat("{0:[*] }{1}", alliance ? alliance->ShortName : String(), name);
    if (allianceId && !alliance)
        MissingNotes::AwaitAlliance(*allianceId, [self = Weak(this)] {
            if (const auto popup = self.Lock()) popup->MarkAsDirty();
        });
}

/// Adds the contact to the selected group or moves it there, and saves the player's comment.
void UserContactsChangePopupContext::SaveClick() {
    const UserContactGroupId group{Groups->Index() + static_cast<int32_t>(FirstGroup())};
    // Closes the popup and sends the contact to the server. If the list of contacts is full, `CheckRoom` first offers
    // to make it longer. The popup stays open until then, so that the player doesn't lose the comment.
    const Action<> save = [self = Ref(this), id = CurrentState->ContactId, group, comment = Comment.Value().Trim()] {
        self->ClosePopup();
        New<AddOrMoveContactCmd>(id, group)
            ->IfOk([id, comment] { New<UpdateContactCmd>(id, comment)->Execute(); })
            ->Execute();
    };
    if (IsAlreadyInContacts || CheckRoom(save)) save();
}

/// Shows a message that the player has reached the highest possible number of contacts. Has a button that opens the
/// contacts, so that the player can remove some.
static void ShowLimitReached(int32_t limit) {
    const String ok = nullptr;  // `Choice` uses the text "OK" for null
    const auto box = Choice(Localized("alert-userContacts-notesEnded-description", limit), ok,
                            Localized("alert-userContacts-notesEnded-button-toNotes"));
    box->Title = Localized("alert-userContacts-notesEnded-title");
    const auto openContacts = [] {
        AppViewModel::CloseAllPopups();
        AppViewModel::Forms()->Open(New<PvpContactsState>(PvpContactsTab::Notes));
    };
    Ask(box, /*onYes=*/nullptr, /*onNo=*/openContacts);  // `onNo` belongs to the second button
}

bool UserContactsChangePopupContext::CheckRoom(const Action<>& save) {
    const auto user = AppModel::ReadUser();
    const auto& contacts = user.Contacts();
    const auto maxCells = Features()->UserContact->MaxCellsLimit;
    const auto usedCells = contacts.CellsCount();
    const auto ownCells = std::min(maxCells, contacts.CurrentCellsLimit());
    if (usedCells < ownCells) return true;
    if (usedCells >= maxCells)
        ShowLimitReached(maxCells);
    else
        OfferMoreRoom(save);
    return false;
}

void UserContactsChangePopupContext::OfferMoreRoom(const Action<>& save) {
    const auto boostId = static_cast<int32_t>(ExtraFavoriteUsersBoostTypeId::BoostValue1);
    const auto boost = StaticData::Current()->BlackMarketData->GetExtraFavoriteUsersBoost(boostId);
    if (!boost) return;
    const auto offer = New<PurchaseOfferState>();
    offer->Title = Localized("alert-userContacts-notesEnded-title");
    // A purchase adds `BoostValue` cells. Near the maximum number of cells, it adds only those that are still allowed.
    const auto cellsUntilMaximum =
        Features()->UserContact->MaxCellsLimit - AppModel::ReadUser().Contacts().CurrentCellsLimit();
    offer->Text = Localized("popup-userContacts-moreNotes", std::min(boost->BoostValue, cellsUntilMaximum));
    offer->Price = New<Resources>(*boost->Price);
    offer->OnBuy = [boostId, save] { New<BuyExtensionCellsCmd>(boostId)->IfOk(save)->Execute(); };
    AppViewModel::Popups()->Open(PopupType::ResourceSpecifiedPurchaseConfirmationPopup, offer);
}

void UserContactsChangePopupContext::RemoveClick() {
    const auto remove = [self = Ref(this), id = CurrentState->ContactId] {
        New<RemoveContactCmd>(id)->Execute();
        self->ClosePopup();
    };
    vantrel::Ask(Warning(Localized("popup-userContacts-removeQuestion")), remove);
}

}
