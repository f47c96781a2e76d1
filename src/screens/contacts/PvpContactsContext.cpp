/*
 * Runs a screen whose open tab, open group and selected contact live in one shared
 * `PvpContactsState`. `Initialize` hands this state to the notes tab and opens the stored tab.
 * Later, each tab that the player chooses is written back to the state, and the selected contact
 * is dropped.
 */
#include "screens/contacts/PvpContactsContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/RadarCommands.h"

namespace vantrel {

VANTREL_TYPE(NotesTabContext, Context, FIELD(Tabs))
VANTREL_TYPE(PvpContactsContext, FormContextBase, FIELD(DynamicLocationsCount), FIELD(Tabs))

void NotesTabContext::Set(const Ref<PvpContactsState>& state) {
    _state = state;
    // Groups are numbered from 1 and tabs from 0, so group 2 opens the tab with index 1. `Reset`
    // adds the 1 again.
    const auto tab = static_cast<int32_t>(state->GroupToOpen.value_or(UserContactGroupId::Robbery)) - 1;
    (*Tabs)[tab].As<NotesSubTabContext>()->Set(*state);
    Tabs->SetTab(tab);
    Tabs->OnTabIndexChangeByUser.Subscribe({this, &NotesTabContext::Reset});
}

void NotesTabContext::Reset() {
    _state->GroupToOpen = UserContactGroupId{Tabs->Index() + 1};
    _state->ContactToSelect.reset();
    _state->NeedRequestAttack = false;
    (*Tabs)[Tabs->Index()].As<NotesSubTabContext>()->Set(*_state);
}

void PvpContactsContext::Initialize(const UserReadGuard&) {
    const auto state = NotEmptyState();
    TitleText.SetLocalizedValue(state->IsForLetter ? "form-pvpContacts-captionForLetter" : "form-pvpContacts-caption");
    if (state->IsForLetter) Pvp->SetForLetter();
    // Must run before the subscription below, because `OnTabChosen` calls `Notes->Reset()`, which
    // uses the state stored here.
    Notes->Set(state);
    Tabs->SetTab(state->TabToOpen);
    Tabs->OnTabIndexChangeByUser.Subscribe({this, &PvpContactsContext::OnTabChosen});
}

void PvpContactsContext::OnTabChosen() {
    NotEmptyState()->TabToOpen = PvpContactsTab{Tabs->Index()};
    Notes->Reset();
    MarkAsDirty();
}

void PvpContactsContext::Refresh(const UserReadGuard&) {
    DynamicLocationsCount.Set(AppModel::LocationNotes().GetAvailableMines().Count(
        [](const auto& note) { return note && note->IsDynamicMine(); }));
}

/// Whenever the screen opens, requests the places that the player's radar has found. The tab `ResourceCaches` lists
/// them.
void PvpContactsContext::OnEnabled() {
    FormContext::OnEnabled();
    ResourceCaches->IsLoading.Set(true);
    // The callback holds a `Ref`, so this context still exists when the command finishes, even if
    // the screen has closed.
    New<GetLocationsCmd>()->DisableErrorPopup()->IfFinished([self = Ref(this)] {
        self->ResourceCaches->IsLoading.Set(false);
        self->ResourceCaches->MarkAsDirty();
        self->MarkAsDirty();
    })->Execute();
}

}
