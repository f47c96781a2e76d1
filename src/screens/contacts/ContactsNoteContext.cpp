#include "screens/contacts/ContactsNoteContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/KnownUsersData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserReadGuard.h"
#include "services/text/Localized.h"
#include "viewmodel/Ask.h"

namespace vantrel {

VANTREL_TYPE(ContactsNoteContext, PopupContextBase,
             FIELD(PopupState), FIELD(Title), FIELD(Comment), FIELD(Player), FIELD(FavoriteUserTypesList),
             FIELD(DeleteButtonVisibility), METHOD(OnSubmit), METHOD(OnDelete), METHOD(ClosePopup))

static constexpr FavoriteUserTypeId Types[] = {FavoriteUserTypeId::Info, FavoriteUserTypeId::Robbery,
                                               FavoriteUserTypeId::Revenge, FavoriteUserTypeId::Intelligence,
                                               FavoriteUserTypeId::Cooperation};

/// Shows why the user has marked this player as a favourite, for example for revenge, and the user's comment. If the
/// player isn't marked yet, the popup adds a new mark.
void ContactsNoteContext::Set() {
    const auto& note = *CurrentState()->UserNote;
    Player->Set(note.UserId());
    const auto mark = AppModel::ReadUser().KnownUsers().GetFavoriteUser(note.UserId());
    const auto* type = mark ? std::ranges::find(Types, mark->TypeId) : std::begin(Types);
    // The texts are in the order of `Types`.
    FavoriteUserTypesList->SetLocalized(
        {"popups-contactsNote-noteTypeInfo", "popups-contactsNote-noteTypeAttack",
         "popups-contactsNote-noteTypeRevenge", "popups-contactsNote-noteTypeIntelligence",
         "popups-contactsNote-noteTypeFriend"},
        type == std::end(Types) ? 0 : static_cast<int32_t>(type - Types));
    // The input field has only one line, so replace line breaks by spaces.
    Comment.Set(mark && !mark->Comment.IsNull() ? mark->Comment.Replace("\r", " ").Replace("\n", " ") : String(""));
    Title.SetLocalizedValue(mark ? "popups-contactsNote-titleEditNote" : "popups-contactsNote-titleAddNote");
    DeleteButtonVisibility.Set(mark != nullptr);
}

void ContactsNoteContext::OnSubmit() {
    const auto type = Types[FavoriteUserTypesList->Index()];
    // Use the player that this popup shows. The row that has opened the popup may show another player by now.
    AppModel::EditUser().KnownUsers().MarkFavoriteUser(Player->UserId(), type, Comment.Value().Trim());
    CurrentState()->OnNoteSaved.SafeInvoke(type);
    ClosePopup();
}

void ContactsNoteContext::OnDelete() {
    const auto remove = [self = Ref(this), userId = Player->UserId(), onRemoved = CurrentState()->OnNoteRemoved] {
        AppModel::EditUser().KnownUsers().MarkFavoriteUser(userId, FavoriteUserTypeId::Removed, "");
        onRemoved.SafeInvoke();
        self->ClosePopup();
    };
    vantrel::Ask(Warning(Localized("popup-userContacts-removeQuestion")), remove);
}

}
